/*
 * Serves as the frame that a VST3 view talks to: requests for a new size go to the plug-in's
 * `onEditorSize`, and the run loop that the view may ask for is a small object inside. That loop
 * does not run by itself; its timer fires whenever the host calls Idle.
 */
#pragma once
#include "host/hosted_plugin.h"
#include "host/vst3_lent.h"

/// The host's side of an open editor: it resizes the window, and lends its thread.
class Vst3Frame final : public Lent<vst3::PlugFrame> {
public:
    explicit Vst3Frame(HostedPlugin& plugin) : plugin(plugin) {}

    vst3::Result queryInterface(const vst3::Id* id, void** out) override {
        return *id == vst3::RunLoop::kId ? loop.queryInterface(id, out) : Lent::queryInterface(id, out);
    }
    // The host is asked first. Only if it agrees does the view learn its new size, and its own
    // answer is passed on.
    vst3::Result resizeView(vst3::PlugView* view, vst3::ViewRectangle* size) override {
        if (!plugin.onEditorSize({size->right - size->left, size->bottom - size->top})) return vst3::kFalse;
        return view->onSize(size);
    }
    /// Comes often enough to stand for the descriptor, too.
    void Idle() {
        if (loop.timer) loop.timer->onTimer();
    }

private:
    struct Loop final : Lent<vst3::RunLoop> {
        vst3::Result registerEventHandler(vst3::EventHandler*, int) override { return vst3::kOk; }
        vst3::Result unregisterEventHandler(vst3::EventHandler*) override { return vst3::kOk; }
        // The interval is dropped, since the pace of Idle decides. The handler registered last is
        // the one that gets called.
        vst3::Result registerTimer(vst3::TimerHandler* handler, uint64_t) override {
            timer = handler;
            return vst3::kOk;
        }
        vst3::Result unregisterTimer(vst3::TimerHandler*) override {
            timer = nullptr;
            return vst3::kOk;
        }
        vst3::TimerHandler* timer = nullptr;
    } loop;
    HostedPlugin& plugin;
};
