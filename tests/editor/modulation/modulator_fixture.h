/*
 * Gives the modulator tests short names for what a user does and reads. Most helpers go through
 * the editor by clicks, while Aim(), Get() and NamesOf() work on the plug-in directly. Choose()
 * and Pick() act on the window in front, so the menu or chooser has to be opened first; with
 * another window there, their casts throw.
 */
#pragma once
#include "../editor_fixture.h"
#include "gui/controls/button.h"
#include "gui/lists/grouped_selector.h"
#include "gui/lists/menu.h"

/// The editor, and somebody who works with its modulators.
class ModulatorFixture : public EditorFixture {
public:
    // Counts from 0, whereas captions and parameter names count from 1: index 0 is "Modulator 1"
    // and "LFO 1".
    RButton& ModulatorButton(int index) {
        return Find<RButton>(Editor(), "lfo" + RString::FromInteger(index));
    }
    RControl& OpenWindow(int index = 0) {
        Click(ModulatorButton(index));
        return Top();
    }
    void ClickRow(RListBox& list, int row) { Click(list, CenterOf(list.GetVisibleItemRect(row))); }
    /// In the menu in front.
    void Choose(int row) { ClickRow(dynamic_cast<RMenu&>(Top()), row); }
    /// In the chooser in front.
    void Pick(const char* parameter) {
        dynamic_cast<RStringListBoxWithTreeWindow&>(Top()).selector.SelectItem(IndexOf(parameter));
        Click("okbutton");
    }
    static RPoint CenterOf(const RRect& rect) {
        return {(rect.left + rect.right) / 2, (rect.top + rect.bottom) / 2};
    }

    double Get(const char* parameter) const { return plugin.GetParameter(IndexOf(parameter)); }
    /// Replaces the targets of the first modulator.
    void Aim(std::initializer_list<const char*> parameters) {
        // A cleared list still holds one empty target. The new ones go behind it, and it is
        // removed last: for two names the count goes 1, 2, 3 and back to 2.
        lfo.targets.Clear();
        for (const char* parameter : parameters) {
            RTargetParameter target;
            target.AssignParameter(plugin, IndexOf(parameter));
            lfo.targets.InsertTarget(lfo.targets.GetCount(), target);
        }
        lfo.targets.RemoveTarget(0);
        Idle();
    }
    static std::string NamesOf(const RLFO& modulator) {
        std::string names;
        for (int i = 0; i < modulator.targets.GetCount(); i++)
            names += (i ? ", " : "") + modulator.targets.Get(i).parameterName.ToUTF8();
        return names;
    }

    // Refers into the plug-in of the base class, which is constructed before this member.
    RLFO& lfo = plugin.modulation.modulators[0];
};
