/*
 * Keeps changes in preallocated atomic slots that Take empties, so a parameter that moves many
 * times between two takes comes out once.
 */
#include "editor/editor_notes.h"

#include "plugin/parameters/automation_adapter.h"

void REditorNotes::NeedUpdateEditor(RAudioPlugin::AutomationAdapter& parameter) {
    if (static_cast<size_t>(parameter.firstIndex) >= parameters.size()) return Refresh();
    parameters[parameter.firstIndex].store(&parameter, std::memory_order_release);
    // Set after the slot, so that a Take which sees the flag also finds the parameter.
    anyParameter.store(true, std::memory_order_release);
}

void REditorNotes::ForgetParameters() {
    for (auto& parameter : parameters) parameter = nullptr;
}

void REditorNotes::ForgetTargets(const RParameterToEditContainer& owner) {
    for (const auto& place : targets)
        if (place == &owner) return;
    // Claims the first free place. When all 16 are taken by other lists, Refresh reports
    // everything as changed instead.
    for (auto& place : targets)
        if (const RParameterToEditContainer* none = nullptr; place.compare_exchange_strong(none, &owner))
            return;
    Refresh();
}

REditorNotes::Taken REditorNotes::Take() {
    Taken taken{everything.exchange(false)};
    for (auto& place : targets)
        if (place) taken.targets.push_back(place.exchange(nullptr));
    if (!anyParameter.exchange(false)) return taken;
    for (auto& place : parameters)
        if (auto* parameter = place ? place.exchange(nullptr) : nullptr)
            taken.parameters.push_back(parameter);
    return taken;
}
