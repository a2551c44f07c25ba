/*
 * Queues calls for the host as letters in a shared box, which the function from MakeDelivery later
 * empties in order.
 */
#include "editor/host_mail.h"

#include <utility>

void RHostMail::SendAutomation(int index, double value) {
    // Only the first value of a gesture puts a BeginEdit ahead of itself.
    if (box->gestures.insert(index).second)
        box->letters.push_back([=](auto& host) { host.BeginEdit(index); });
    box->letters.push_back([=](auto& host) { host.SendAutomation(index, value); });
}

void RHostMail::SendBypassAutomation(bool bypass) {
    box->letters.push_back([=](auto& host) { host.SendBypassAutomation(bypass); });
}

void RHostMail::ReportLatency() {
    box->letters.push_back([](auto& host) { host.ReportLatency(); });
}

bool RHostMail::HasAnythingFor(bool isDragging) const {
    return !box->letters.empty() || (!isDragging && !box->gestures.empty());
}

std::function<void()> RHostMail::MakeDelivery(RAudioPluginAdapter& host, bool isDragging) {
    if (!isDragging)
        for (const int index : std::exchange(box->gestures, {}))
            box->letters.push_back([=](auto& host) { host.EndEdit(index); });
    // Shares the box, so the function can outlive the mail, and its loop ends once Clear has
    // emptied the box.
    return [&host, box = box] {
        while (!box->letters.empty()) {
            // Taken out before the call, so a nested delivery does not send it twice.
            const auto letter = std::move(box->letters.front());
            box->letters.pop_front();
            letter(host);
        }
    };
}

void RHostMail::Clear() {
    *box = {};
}
