/*
 * Keeps a list of targets, together with the records through which a host can move the later ones.
 * These records belong to places in the list, not to targets: `SyncTargetParameterValues` carries
 * a host's move to the target in that place, and `FollowTargets` sets the records again after the
 * list has changed. Edits of the list run inside `ChangeList`, which takes the locks and puts
 * these two steps around the edit. The list always holds at least one target, and `first` keeps
 * referring to the same object, so its contents are replaced instead.
 */
#include "effect/modulation/target_container.h"

#include <cmath>

#include "core/random.h"
#include "plugin/editor_listener.h"

thread_local RTextRecursion* RTextRecursion::innermost = nullptr;

// Goes through the texts under way on this thread from the inside out, so a loop over several
// owners is found too. Each thread has its own chain, so a text on another thread does not count.
bool RTextRecursion::IsRunning(const void* owner) {
    for (const RTextRecursion* r = innermost; r; r = r->outer)
        if (r->owner == owner) return true;
    return false;
}

// `first` refers to the object that `AddTarget` puts into the list, so the list has to be
// constructed before it.
RParameterToEditContainer::RParameterToEditContainer(RAudioPlugin& plugin)
    : plugin(plugin), first(AddTarget()) {
    first.enabled = false;
    for (int i = 0; i < kAutomatedTargets - 1; i++)
        for (int r = 0; r < RTargetParameter::kRecords; r++) {
            const RPluginParameterInfo& own = first.records[r];
            EditRecord& edit = editRecords[i][r];
            // The first target needs no such record, so these begin with the second:
            // `editRecords[0]` belongs to `targets[1]` and is called "Parameter 2".
            edit.record.SetFloat("Parameter " + RString::FromInteger(i + 2) + " " + own.name, "", "", 0, 1,
                                 own.standard, kPercentsFrom01);
            // Equal to the record, so the first sync finds no move by the host.
            edit.lastCopied = own.standard;
        }
}

RPluginParameterInfo& RParameterToEditContainer::GetRecord(int target, RTargetParameter::Record record) {
    // Later targets can be erased, so a separate record stands in front of them. The first target
    // is never erased and gives its own.
    return target == 0 ? first.records[record] : editRecords[target - 1][record].record;
}

void RParameterToEditContainer::SyncTargetParameterValues() {
    for (int i = 1; i < std::min(kAutomatedTargets, GetCount()); i++)
        for (int r = 0; r < RTargetParameter::kRecords; r++) {
            // A target that was changed in another way keeps its value until the host moves the record again.
            EditRecord& edit = editRecords[i - 1][r];
            const double value = edit.record.GetSoundingValue();
            // The last copied value tells whether the host moved the record, not the target's
            // value: after 0.5 was copied, a record at 0.7 goes to the target, and 0.7 is
            // remembered.
            if (std::abs(value - edit.lastCopied) < 1e-50) continue;
            targets[i]->records[r].value = edit.lastCopied = value;
        }
}

void RParameterToEditContainer::MoveTargets(double control) {
    // The host's moves come first, so the mapping below already uses them.
    SyncTargetParameterValues();
    for (const auto& target : targets)
        if (target->enabled) plugin.SetParameter(target->parameterIndex, target->Map(control, first), false);
}

bool RParameterToEditContainer::IsInUse() const {
    const RLocker list(plugin.modulationLock);
    // A single disabled target without a name is what `Clear` leaves, and counts as nothing.
    return GetCount() > 1 || first.enabled || !first.parameterName.IsEmpty();
}

// --- The list ---

template <class Change>
void RParameterToEditContainer::ChangeList(Change&& change) {
    // The processing lock comes before the modulation lock; taking them the other way round
    // elsewhere could make two threads wait for each other. Edits nest, so a thread must be able
    // to hold both more than once.
    const RLocker processing(plugin.processingLock);
    // The editor has to let go of the targets before the change may destroy them.
    if (plugin.editorListener) plugin.editorListener->ForgetTargets(*this);
    const RLocker list(plugin.modulationLock);
    // Moves by the host that are still waiting go to the targets in their old places. After the
    // edit they would reach the wrong target or be overwritten by `FollowTargets`.
    SyncTargetParameterValues();
    change();
    FollowTargets();
}

void RParameterToEditContainer::FollowTargets() {
    for (int i = 1; i < kAutomatedTargets; i++)
        for (int r = 0; r < RTargetParameter::kRecords; r++) {
            EditRecord& edit = editRecords[i - 1][r];
            // A record without a target keeps its value but counts as copied, so it is not taken
            // for a new move by the host.
            if (i < GetCount()) edit.record.value = targets[i]->records[r].value;
            edit.lastCopied = edit.record.value;
        }
}

RTargetParameter& RParameterToEditContainer::AddTarget() {
    // The list holds pointers, so references such as `first` stay valid when it grows.
    RTargetParameter& target = *targets.emplace_back(std::make_unique<RTargetParameter>());
    for (int r : {RTargetParameter::Value, RTargetParameter::MaxValue}) {
        target.records[r].show = [this](double value) { return FormatValueAsFirstTarget(value); };
        target.records[r].read = [this](const RString& text) { return ParseValueAsFirstTarget(text); };
    }
    return target;
}

RParameterToEditContainer& RParameterToEditContainer::operator=(const RParameterToEditContainer& other) {
    // Shortening the list below would otherwise destroy the targets that are to be copied.
    if (this == &other) return *this;
    ChangeList([&] {
        targets.resize(1);
        for (int i = 0; i < other.GetCount(); i++) (i == 0 ? first : AddTarget()) = other.Get(i);
        for (int i = 0; i < kAutomatedTargets - 1; i++)
            for (int r = 0; r < RTargetParameter::kRecords; r++) {
                // Value and last copied value are taken over separately, so a move that is still
                // waiting in the other container is waiting here too.
                editRecords[i][r].record.value = other.editRecords[i][r].record.value;
                editRecords[i][r].lastCopied = other.editRecords[i][r].lastCopied;
            }
        SyncTargetParameterValues();  // what the host has moved of the other one
        isLearning = other.isLearning;
    });
    return *this;
}

void RParameterToEditContainer::Clear() {
    ChangeList([&] {
        targets.resize(1);
        first.enabled = false;
        // Index 0 is a real parameter, so it is the empty name that marks the target as not
        // assigned.
        first.parameterIndex = 0;
        first.parameterName = {};
        isLearning = false;
    });
}

bool RParameterToEditContainer::InsertTarget(int index, const RTargetParameter& target) {
    // Held from the check on, so the count cannot change before the target is added.
    const RLocker processing(plugin.processingLock);
    if (GetCount() >= kMostTargets) return false;
    ChangeList([&] {
        AddTarget();
        // Clamped after the list has grown, so the old count is a valid index and appends.
        // Inserting X at 1 into A B C gives A B B C after the shift, then A X B C.
        index = std::clamp(index, 0, GetCount() - 1);
        // The first object stays the first, so contents move instead of objects.
        for (int i = GetCount() - 1; i > index; i--) *targets[i] = *targets[i - 1];
        *targets[index] = target;
    });
    return true;
}

void RParameterToEditContainer::AssignParameter(int index, int parameter) {
    ChangeList([&] { targets[index]->AssignParameter(plugin, parameter); });
}

void RParameterToEditContainer::RemoveTarget(int index) {
    ChangeList([&] {
        // The list must not get empty, so the only target is switched off instead.
        if (GetCount() == 1) {
            first.enabled = false;
        } else if (index == 0) {
            // The second target's contents move into the first object, and the second object goes.
            // Erasing the first one would leave `first` referring to nothing.
            first = *targets[1];
            targets.erase(targets.begin() + 1);
        } else {
            targets.erase(targets.begin() + index);
        }
    });
}

template <class Keep>
void RParameterToEditContainer::KeepTargets(Keep&& keep) {
    // After a removal the next target has moved to the same index, so `i` advances only past
    // targets that stay.
    for (int i = 0; i < GetCount();) {
        if (keep(*targets[i])) {
            i++;
            continue;
        }
        // Removing the only target leaves it in the list, so going on would test it forever. This
        // is read before the removal, because a count of 1 afterwards may also mean a second
        // target that is still to be tested.
        const bool isLast = GetCount() == 1;
        RemoveTarget(i);
        if (isLast) return;
    }
}

void RParameterToEditContainer::ResolveTargetsByName() {
    ChangeList([&] {
        KeepTargets([&](RTargetParameter& target) {
            const int index = plugin.FindParameterByNameExact(target.parameterName);
            target.parameterIndex = std::max(index, 0);
            // This matters when the only target is rejected, since it stays in the list, disabled:
            // it then points to parameter 0 and bears its ID.
            if (index < 0) target.parameterName = plugin.GetParameterID(0);
            return index >= 0;
        });
    });
}

void RParameterToEditContainer::RandomizeTargets() {
    // This looks through all names, so blocks go on meanwhile.
    std::vector<int> chosen{RTargetParameter::PickRandomParameter(plugin)};
    // The fourth root of a number from 0 to 255 favours larger counts: 10 gives 1, 50 gives 2 and
    // 100 gives 3. It stays below 4, and the parameter already chosen makes 1 the least.
    const int wanted = static_cast<int>(std::pow(RRandom::Next() & 255, 0.25));
    for (int i = 1; i < wanted; i++) {
        const int index = RTargetParameter::PickRandomParameter(plugin);
        // A parameter drawn twice is taken once, so there may be fewer than wanted.
        if (std::find(chosen.begin(), chosen.end(), index) == chosen.end()) chosen.push_back(index);
    }
    ChangeList([&] {
        targets.resize(1);
        for (int index : chosen) {
            // `chosen` has no duplicates, so only its first entry goes into the existing target.
            RTargetParameter& target = index == chosen.front() ? first : AddTarget();
            if (index >= 0) target.AssignParameter(plugin, index);
            target.enabled = true;
        }
    });
}

void RParameterToEditContainer::BackUpValues() {
    const RLocker processing(plugin.processingLock);
    for (const auto& target : targets) target->valueBackup = plugin.GetParameter(target->parameterIndex);
}

void RParameterToEditContainer::RestoreValues() {
    // `RestoreValue` takes the lock too, but holding it here brings all targets back in one go.
    const RLocker processing(plugin.processingLock);
    for (int i = 0; i < GetCount(); i++)
        if (targets[i]->enabled) RestoreValue(i);
}

void RParameterToEditContainer::RestoreValue(int index) {
    const RLocker processing(plugin.processingLock);
    const RTargetParameter& target = *targets[index];
    // A new modulator has a disabled target without a name, which stands for no parameter.
    if (target.valueBackup >= 0 && (target.enabled || !target.parameterName.IsEmpty()))
        plugin.SetParameter(target.parameterIndex, target.valueBackup, false);
}

void RParameterToEditContainer::ReadWriteTargetsXML(const RXmlContext& xml,
                                                    const std::function<StoreTarget>& store) {
    // Saving gives each target an item of its own, and `store` decides what goes into it.
    if (xml.IsSaving()) {
        const RLocker list(plugin.modulationLock);
        for (const auto& target : targets)
            store(*target, RXmlContext::Store(xml.GetItem().AddSubItem("Parameter")));
        return;
    }
    // Held beyond `ChangeList` until the records below are read, so the new list is not used with
    // records that are still to be loaded.
    const RLocker processing(plugin.processingLock);
    ChangeList([&] {
        isLearning = false;
        targets.resize(1);
        // Without such items, a single target is read from the parent item itself.
        if (xml.GetItem().FindSubItem("Parameter")) {
            first = RTargetParameter();
            bool isFirst = true;
            for (RXmlItem& item : xml.GetItem().GetSubItems()) {
                // Items beyond the limit are skipped, so the list keeps to the size that
                // `InsertTarget` allows.
                if (!item.GetName().EqualsNoCase("Parameter") || GetCount() >= kMostTargets) continue;
                store(isFirst ? first : AddTarget(), RXmlContext::Load(item));
                isFirst = false;
            }
        } else {
            store(first, xml);
        }
    });
    // A host may know another range than the target's, which stays until the host moves it again.
    for (int i = 1; i < kAutomatedTargets; i++)
        for (int r = 0; r < RTargetParameter::kRecords; r++) {
            EditRecord& edit = editRecords[i - 1][r];
            xml.Keep(GetRecordKey(i, r), edit.record.value, 0, 1);
            // Marks the loaded value as seen. Otherwise the next sync would take it for a move by
            // the host and put it over the target's own value.
            edit.lastCopied = edit.record.value;
        }
}

RString RParameterToEditContainer::GetRecordKey(int target, int record) const {
    // `target` counts from 0, so the keys of `targets[1]` begin with "Parameter2". The record's
    // name is part of the key, so values stored under an old name are not found after renaming it.
    return "Parameter" + RString::FromInteger(target + 1) + first.records[record].name;
}

void RParameterToEditContainer::StoreUnused(RXmlItem& item) const {
    const RLocker list(plugin.modulationLock);
    for (int i = 1; i < kAutomatedTargets; i++)
        for (int r = 0; r < RTargetParameter::kRecords; r++) {
            const RPluginParameterInfo& record = editRecords[i - 1][r].record;
            const double value = record.value;
            // A record is written only if it differs from its target, or from its standard where
            // there is no target.
            if (value != (i < GetCount() ? targets[i]->records[r].value : record.standard))
                item.SetAttribute(GetRecordKey(i, r), value);
        }
}

// --- Learning ---

void RParameterToEditContainer::StartLearning(bool clear) {
    ChangeList([&] {
        isLearning = true;
        if (clear) targets.resize(1);
        for (const auto& target : targets) {
            // A value of -1 means that nothing has been heard of the parameter yet, as real values
            // begin at 0.
            target->learnedMinimum = target->learnedMaximum = -1;
            // A placeholder has to be moved to outlast `StopLearning`, while a target that was
            // already assigned may also stay untouched.
            target->isPlaceholder = clear || target->parameterName.IsEmpty();
        }
    });
}

void RParameterToEditContainer::StopLearning() {
    ChangeList([&] {
        isLearning = false;
        KeepTargets([](RTargetParameter& target) {
            const auto& records = target.records;
            const bool moved = target.learnedMaximum - 1e-20 > target.learnedMinimum;
            const bool hasRange =
                records[RTargetParameter::Value].value != records[RTargetParameter::MaxValue].value;
            // A target heard at 0.3 and 0.6 has moved and stays. One heard only at 0.3 goes,
            // unless it was assigned before and its two values differ. An assigned one that was
            // never heard stays as well.
            const bool stays = moved || (!target.isPlaceholder && (target.learnedMinimum < 0 || hasRange));
            if (stays) target.enabled = true;
            return stays;
        });
    });
}

void RParameterToEditContainer::LearnParameterChange(int index, double value) {
    if (!isLearning) return;
    ChangeList([&] {
        const auto found = std::find_if(targets.begin(), targets.end(),
                                        [&](const auto& target) { return target->parameterIndex == index; });
        // A full list still learns for the targets it has, but takes no new ones.
        if (found == targets.end() && GetCount() >= kMostTargets) return;
        RTargetParameter& target = found != targets.end() ? **found : AddTarget();
        // Also the first one, which points to the host's first parameter before anybody chose it.
        if (target.parameterName.IsEmpty()) target.AssignParameter(plugin, index);

        // The first value only sets both limits, since one point makes no range. The records are
        // written from the second value on.
        const bool isFirst = target.learnedMinimum < 0;
        if (!isFirst && value == target.learnedMinimum && value == target.learnedMaximum) return;
        target.learnedMinimum = isFirst ? value : std::min(target.learnedMinimum, value);
        target.learnedMaximum = isFirst ? value : std::max(target.learnedMaximum, value);
        if (isFirst) return;
        // After 0.3, 0.6 and 0.4 the limits are 0.3 and 0.6, with a range of 0.3. The last value
        // lies between them and changes nothing.
        target.records[RTargetParameter::Value].value = target.learnedMinimum;
        target.records[RTargetParameter::MaxValue].value = target.learnedMaximum;
        target.records[RTargetParameter::Range].value = target.learnedMaximum - target.learnedMinimum;
        target.rangeMode = RRangeMode::Interval;
    });
}

// --- Texts ---

RString RParameterToEditContainer::FormatValueAsFirstTarget(double position) const {
    // The first target's text may lead back to this container, and plain percents then end the
    // loop.
    if (RTextRecursion::IsRunning(this)) return kPercentsFrom01.show(position);
    const RTextRecursion running(this);
    return plugin.GetParameterValueNameFrom01(first.parameterIndex, position);
}

std::optional<double> RParameterToEditContainer::ParseValueAsFirstTarget(const RString& text) const {
    // Uses percents in the same case as `FormatValueAsFirstTarget`, so a text is read in the units
    // it was shown in.
    if (RTextRecursion::IsRunning(this)) return kPercentsFrom01.read(text);
    const RTextRecursion running(this);
    return plugin.ParseParameterValueName(first.parameterIndex, text);
}
