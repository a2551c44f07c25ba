/*
 * Numbers the adapters' parameters into one list, finds them by index, and lets values glide
 * across a block instead of jumping. Permanent adapters come first and temporary ones after them,
 * so the latter never shift an index the host knows. Adding only stores an adapter; `Rebuild`
 * gives it its indices, initial values and glides. For each block `InterpolationPrepare` starts
 * the glides, `InterpolationProcess` advances them and `InterpolationFinish` lands on the targets.
 * The plug-in's own operations below look up an adapter here, and those that change values or the
 * list take the processing lock.
 */
#include "plugin/parameters/automation_registry.h"

#include <algorithm>
#include <cmath>

#include "core/random.h"
#include "plugin/editor_listener.h"
#include "plugin/parameters/parameter_lookup.h"
#include "values/units.h"

namespace {
// Measured over the whole block, not per step; smaller moves take effect at once.
constexpr double kSmallestGlide = 1e-5;
constexpr double kSmallestChange = 1e-7;
}  // namespace

// Needs an index from 0 to below `totalCount`. The search finds the first adapter that starts
// behind the index and steps back one. With counts 2, 0 and 3 the starts are 0, 2 and 2, so index
// 2 leads to the third adapter, past the empty one.
const RAutomationRegistry::Entry& RAutomationRegistry::FindEntry(int index) const {
    const std::vector<Entry>& list = index < parameterCount ? adapters : temporaryAdapters;
    // One without parameters starts where the next does.
    return *std::prev(std::upper_bound(list.begin(), list.end(), index, [](int i, const Entry& entry) {
        return i < entry.adapter->firstIndex;
    }));
}

RAutomationRegistry::Place RAutomationRegistry::Find(int index) const {
    if (index < 0 || index >= totalCount) return {};
    Adapter* adapter = FindEntry(index).adapter;
    const int local = index - adapter->firstIndex;
    return local < adapter->count ? Place{adapter, local} : Place{};
}

double RAutomationRegistry::GetInitialValue(int index) const {
    const Place place = Find(index);
    return place ? FindEntry(index).initialValues[place.index] : 0.5;
}

void RAutomationRegistry::Add(Adapter& adapter, std::unique_ptr<Adapter> owner) {
    (adapter.temporary ? temporaryAdapters : adapters).push_back({&adapter, std::move(owner)});
}

void RAutomationRegistry::Rebuild(bool sorted) {
    // Glides hold indices and adapter pointers that the new numbering makes stale.
    glides.clear();
    parameterCount = Number(adapters, 0, sorted);
    totalCount = Number(temporaryAdapters, parameterCount, sorted);
}

int RAutomationRegistry::Number(std::vector<Entry>& list, int first, bool sorted) {
    const auto key = [](const Entry& entry) { return entry.adapter->orderKey; };
    // Stable, so adapters with the same key stay in the order in which they were added.
    if (sorted && !std::ranges::is_sorted(list, {}, key)) std::ranges::stable_sort(list, {}, key);
    for (Entry& entry : list) {
        Adapter& adapter = *entry.adapter;
        // Only values not recorded yet are read. A later rebuild therefore keeps the first ones,
        // even if the parameter has moved since.
        for (int i = static_cast<int>(entry.initialValues.size()); i < adapter.count; i++)
            entry.initialValues.push_back(adapter.GetParameter(i));
        if (adapter.firstIndex != first) adapter.firstIndex = first;
        for (int i = 0; i < adapter.count; i++)
            if (adapter.IsInterpolated(i)) {
                Glide glide{{&adapter, i}, first + i};
                glide.previous = adapter.GetParameter(i);
                glide.watched = !adapter.GlidesWhenSetOnly();
                // Appended in ascending index order, which the binary search in `Set` relies on.
                glides.push_back(glide);
            }
        first += adapter.count;
    }
    return first;
}

void RAutomationRegistry::Clear() {
    // Zeroed first, so that `RemoveTemporary` sets the total to 0 and drops every glide before the
    // adapters they point to go.
    parameterCount = 0;
    RemoveTemporary();
    adapters.clear();
}

void RAutomationRegistry::RemoveTemporary() {
    totalCount = parameterCount;
    // Has to precede the clearing below, which destroys owned adapters that glides still point to.
    std::erase_if(glides, [&](const Glide& glide) { return glide.index >= totalCount; });
    temporaryAdapters.clear();
}

// Goes straight to the adapters and not through `Set`, so by itself it does not mark a glide as
// watched.
void RAutomationRegistry::Randomize(double amount) {
    for (const auto* list : {&adapters, &temporaryAdapters})
        for (const Entry& entry : *list) entry.adapter->Randomize(amount);
}

// Covers permanent adapters only and hands over the initial value, not the present one. The action
// must not add or remove adapters, as the list is being walked.
void RAutomationRegistry::ForEachMoved(const std::function<void(Place, double)>& action) const {
    constexpr double kRounding = 1e-10;  // of stored numbers
    for (const Entry& entry : adapters)
        for (int i = 0; i < static_cast<int>(entry.initialValues.size()); i++)
            if (std::abs(entry.adapter->GetParameter(i) - entry.initialValues[i]) > kRounding)
                action({entry.adapter, i}, entry.initialValues[i]);
}

void RAutomationRegistry::Set(int index, Place place, double value, bool silent) {
    const auto glide = std::lower_bound(glides.begin(), glides.end(), index,
                                        [](const Glide& g, int i) { return g.index < i; });
    if (glide != glides.end() && glide->index == index) {
        // The first change since the last `Remember` records the old value as the start of the
        // glide; further ones keep that start. It must be read before `SetParameter` overwrites
        // it.
        if (!std::exchange(glide->watched, true)) glide->previous = place.adapter->GetParameter(place.index);
        // Ends a running glide, so that the new value becomes the parameter's own and
        // `InterpolationFinish` does not replace it with the old target.
        if (std::exchange(glide->active, false)) place.adapter->SetInterpolating(place.index, false);
    }
    place.adapter->SetParameter(place.index, value, silent);
}

// Returns whether anything glides. `count` is the length that the later `InterpolationProcess`
// calls add up to. From 0.2 to 0.6 with a count of 4, the step is 0.1 and the values after each
// unit are 0.3, 0.4, 0.5 and 0.6.
bool RAutomationRegistry::InterpolationPrepare(int count) {
    if (reset) {
        reset = false;
        // After a reset the present values become the starting points, so nothing glides from
        // older ones.
        Remember();
        return false;
    }
    bool any = false;
    for (Glide& glide : glides) {
        if (!glide.watched) continue;
        glide.target = glide.place.adapter->GetParameter(glide.place.index);
        glide.step = glide.target - glide.previous;
        glide.active = std::abs(glide.step) > kSmallestGlide && count > 1;
        any |= glide.active;
    }
    if (!any) return false;
    for (Glide& glide : glides) {
        if (!glide.active) continue;
        glide.step /= count;
        glide.current = glide.previous;
        // Switched on before the old value is set, so that this value goes only to the sound and
        // `GetParameter` keeps the target.
        glide.place.adapter->SetInterpolating(glide.place.index, true);
        glide.place.adapter->SetParameter(glide.place.index, glide.current, true);
    }
    return true;
}

void RAutomationRegistry::InterpolationProcess(int count) {
    for (Glide& glide : glides) {
        if (!glide.active) continue;
        glide.current += glide.step * count;
        // Bypasses `Set`, which would end the glide.
        glide.place.adapter->SetParameter(glide.place.index, glide.current, true);
    }
}

void RAutomationRegistry::InterpolationFinish() {
    for (Glide& glide : glides) {
        if (!glide.active) continue;
        glide.active = false;
        // Switched off first, so that the target is stored as the parameter's value. Setting it
        // exactly also removes the rounding of the added steps.
        glide.place.adapter->SetInterpolating(glide.place.index, false);
        glide.place.adapter->SetParameter(glide.place.index, glide.target, true);
    }
    Remember();
}

void RAutomationRegistry::Remember() {
    for (Glide& glide : glides) {
        if (!glide.watched) continue;
        glide.previous = glide.place.adapter->GetParameter(glide.place.index);
        // Adapters that glide only when set are unwatched again until the next `Set`, which spares
        // comparing their values in each block.
        glide.watched = !glide.place.adapter->GlidesWhenSetOnly();
    }
}

// --- The parameter operations of the plug-in object ---

namespace {
/// Asks the adapter of a parameter; an unknown index and a failure give the neutral result.
template <class Result, class Ask>
Result AskAdapter(const RAutomationRegistry& registry, const char* operation, int index, Result neutral,
                  Ask&& ask) {
    return Guarded(operation, neutral, [&] {
        const RAutomationRegistry::Place place = registry.Find(index);
        // The conversion gives both branches the same type, whatever the adapter's method returns.
        return place ? Result(ask(*place.adapter, place.index)) : neutral;
    });
}
}  // namespace

int RAudioPlugin::GetParameterCount() const {
    return parameters->GetParameterCount();
}
int RAudioPlugin::GetTotalParameterCount() const {
    return parameters->GetTotalCount();
}

void RAudioPlugin::SetParameter(int index, double value, bool silent) {
    Guarded("RAudioPlugin::SetParameter", [&] {
        const RLocker processing(processingLock);
        const auto place = parameters->Find(index);
        // NaN has to be refused here, since every comparison with it fails and `std::clamp` would
        // let it through.
        if (!place || std::isnan(value)) return;
        parameters->Set(index, place, std::clamp(value, 0.0, 1.0), silent);
    });
}

void RAudioPlugin::SetParameterIfChanged(int index, double value, bool silent) {
    Guarded("RAudioPlugin::SetParameterIfChanged", [&] {
        const auto place = parameters->Find(index);
        // A NaN fails this comparison, too, and is ignored like a change of up to 1e-7.
        if (place && std::abs(value - place.adapter->GetParameter(place.index)) > kSmallestChange)
            SetParameter(index, value, silent);
    });
}

double RAudioPlugin::GetParameter(int index) const {
    return AskAdapter(*parameters, "RAudioPlugin::GetParameter", index, 0.0,
                      [](auto& adapter, int i) { return adapter.GetParameter(i); });
}

RString RAudioPlugin::GetParameterName(int index) const {
    return AskAdapter(*parameters, "RAudioPlugin::GetParameterName", index, RString(),
                      [](auto& adapter, int i) { return adapter.GetParameterName(i); });
}

// Built from tag, group and name, not from the index, so reordering leaves it alone while renaming
// any of these parts changes it.
RString RAudioPlugin::GetParameterID(int index) const {
    return AskAdapter(*parameters, "RAudioPlugin::GetParameterID", index, RString(),
                      [](auto& adapter, int i) {
                          return JoinWithDash(JoinWithDash(adapter.tag, adapter.GetParameterGroup(i)),
                                              adapter.GetParameterName(i));
                      });
}

RString RAudioPlugin::GetParameterValueName(int index) const {
    return AskAdapter(*parameters, "RAudioPlugin::GetParameterValueName", index, RString(),
                      [](auto& adapter, int i) { return adapter.GetParameterValueName(i); });
}

RString RAudioPlugin::GetParameterValueNameFrom01(int index, double value) const {
    return AskAdapter(*parameters, "RAudioPlugin::GetParameterValueNameFrom01", index, RString(),
                      [&](auto& adapter, int i) { return adapter.GetParameterValueNameFrom01(i, value); });
}

double RAudioPlugin::ParseParameterValueName(int index, const RString& text) const {
    return AskAdapter(*parameters, "RAudioPlugin::ParseParameterValueName", index, 0.0,
                      [&](auto& adapter, int i) {
                          // A text that the host hands back as it was shown must not round the value.
                          return text == adapter.GetParameterValueName(i)
                                     ? adapter.GetParameter(i)
                                     : adapter.ParseParameterValueName(i, ReadDecimalComma(text));
                      });
}

RString RAudioPlugin::GetParameterUnitsName(int index) const {
    return AskAdapter(*parameters, "RAudioPlugin::GetParameterUnitsName", index, RString(),
                      [](auto& adapter, int i) { return adapter.GetParameterUnitsName(i); });
}

int RAudioPlugin::GetParameterType(int index) const {
    return AskAdapter(*parameters, "RAudioPlugin::GetParameterType", index, 0,
                      [](auto& adapter, int i) { return adapter.GetParameterType(i); });
}

// The value recorded when the parameter was first numbered; 0.5 for an unknown index.
double RAudioPlugin::GetParameterDefaultValue(int index) const {
    return parameters->GetInitialValue(index);
}

bool RAudioPlugin::IsParameterRandomizable(int index) const {
    const auto place = parameters->Find(index);
    return place && place.adapter->CanRandomize();
}

// Picks evenly among the parameters that are left, temporary ones included. An exclusion matches
// anywhere within an ID. Returns -1 if no candidate remains.
int RAudioPlugin::GetRandomParameter(const RArray<RString>& excluded) {
    std::vector<int> candidates;
    for (int i = 0; i < GetTotalParameterCount(); i++) {
        if (!IsParameterRandomizable(i)) continue;
        const std::u16string id = GetParameterID(i).ToWide();
        const bool isExcluded = std::any_of(excluded.begin(), excluded.end(), [&](const RString& text) {
            return id.find(text.ToWide()) != std::u16string::npos;
        });
        if (!isExcluded && CanRandomizeParameter(i)) candidates.push_back(i);
    }
    if (candidates.empty()) return -1;
    return candidates[RRandom::NextBelow(static_cast<int>(candidates.size()))];
}

void RAudioPlugin::RandomizeParameters(double amount) {
    const RLocker processing(processingLock);
    parameters->Randomize(amount);
}

void RAudioPlugin::RestoreInitialValues() {
    const RLocker processing(processingLock);
    parameters->ForEachMoved([&](RAutomationRegistry::Place place, double value) {
        // Takes the processing lock again while it is held here, so the lock must let its own
        // thread re-enter. Going through `SetParameter` also lets the restored values glide.
        SetParameter(place.adapter->firstIndex + place.index, value, true);
    });
}

void RAudioPlugin::SendAutomation(int index, double value) {
    if (index < 0 || index >= GetParameterCount()) return;  // the host knows no temporary parameter
    if (RAudioPluginAdapter* host = GetHost()) host->SendAutomation(index, value);
}

void RAudioPlugin::ResendAllAutomation() {
    RAudioPluginAdapter* host = GetHost();
    for (int i = 0; host && i < GetParameterCount(); i++) host->SendAutomation(i, GetParameter(i));
}

void RAudioPlugin::AddAutomationAdapter(std::unique_ptr<AutomationAdapter> parameter) {
    // Taken before the pointer is moved; the object itself stays where it is, so the reference
    // remains valid.
    AutomationAdapter& added = *parameter;
    added.plugin = this;
    parameters->Add(added, std::move(parameter));
}
void RAudioPlugin::AddAutomationAdapter(AutomationAdapter& parameter) {
    // The caller keeps ownership and must keep the adapter alive for as long as it is registered.
    parameter.plugin = this;
    parameters->Add(parameter, nullptr);
}
void RAudioPlugin::ResetInterpolation() {
    parameters->Reset();
}

void RAudioPlugin::RebuildAutomationMap() {
    const RLocker processing(processingLock);
    // Indices may change with the rebuild, so names looked up before no longer fit.
    parameterNames->Forget();
    parameters->Rebuild(sortAdapters);
}

void RAudioPlugin::ClearAutomationAdapters() {
    // The listener is told while the adapters still exist, because `Clear` destroys the owned
    // ones.
    if (editorListener) editorListener->ForgetParameters();
    const RLocker processing(processingLock);
    parameterNames->Forget();
    parameters->Clear();
}

void RAudioPlugin::DestroyTemporaryAutomationAdapters() {
    const RLocker processing(processingLock);
    if (editorListener) {
        editorListener->ForgetParameters();
        editorListener->Refresh();  // it has forgotten the changes of the others, too
    }
    parameterNames->Forget();
    parameters->RemoveTemporary();
}

// Jumps from one adapter's first index to the next, so each is tested once and the first match in
// list order wins. Adapters without parameters have no index of their own and are not tested.
RAudioPlugin::AutomationAdapter* RAudioPlugin::FindAutomationAdapter(
    const std::function<bool(const AutomationAdapter&)>& test) const {
    for (int index = 0; index < GetTotalParameterCount();) {
        AutomationAdapter* candidate = parameters->Find(index).adapter;
        if (test(*candidate)) return candidate;
        index += candidate->count;
    }
    return nullptr;
}

void RAudioPlugin::NeedUpdateEditor(AutomationAdapter& parameter) {
    if (editorListener) editorListener->NeedUpdateEditor(parameter);
}
