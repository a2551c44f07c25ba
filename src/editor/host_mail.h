#pragma once
#include <deque>
#include <functional>
#include <memory>
#include <set>

#include "plugin/host_adapter.h"

/// Stands in for the host while the editor's code runs, and keeps what it is told until the host may be
/// called.
class RHostMail final : public RAudioPluginAdapter {
public:
    RHostMail() = default;
    RHostMail(const RHostMail&) = delete;
    /// Also ends a delivery that is under way.
    ~RHostMail() { Clear(); }

    void SendAutomation(int index, double value) override;
    void SendBypassAutomation(bool bypass) override;
    void ReportLatency() override;
    /// Notes belong to blocks.
    void GenerateMIDIEvent(int, const uint8_t*) override {}

    bool HasAnythingFor(bool isDragging) const;
    /// A function for the host's stack. Gestures stay open while the user is dragging. The host may close or
    /// destroy the editor in any of its calls.
    std::function<void()> MakeDelivery(RAudioPluginAdapter& host, bool isDragging);
    void Clear();

private:
    struct Box {
        std::deque<std::function<void(RAudioPluginAdapter& host)>> letters;
        std::set<int> gestures;  // that have a beginning and no end among the letters so far
    };
    std::shared_ptr<Box> box = std::make_shared<Box>();
};
