/*
 * Turns one value from 0 to 1 into parameter changes for a list of targets. They reach the plug-in
 * in `MoveTargets`, which takes the control, either the value itself or the position of a glide,
 * and maps it for each enabled target. For a switch, `FollowSwitch` compares the value with where
 * the glide is heading, and `ProcessSwitching` advances the position by one block. Texts use the
 * same mapping, forwards to show a value and backwards to read one. Edits that rearrange banks
 * move the targets again under the same hold of the processing lock.
 */
#include "effect/modulation/multiparameter.h"

#include <cmath>
#include <numeric>

#include "core/string_format.h"
#include "plugin/parameters/parameter_base.h"

RMultiParameter::RMultiParameter(RAudioPlugin& plugin, int index)
    : index(index), targets(plugin), plugin(plugin) {
    enabled.SetSwitch("Enabled", "", "", false);
    value.SetFloat("MultiParameter " + RString::FromInteger(index + 1), "", "", 0, 1, 0.5);
    value.show = [this](double position) { return FormatValue(position); };
    value.read = [this](const RString& text) { return ParseValue(text); };
    switchTime.SetFloat("Switch time", "", "", 0, 60, 1, kMilliseconds);
    switchTime.taper = RScale::Square;
}

RMultiParameter& RMultiParameter::operator=(const RMultiParameter& other) {
    // Both locks are held for the whole copy, so neither the texts nor a glide can be seen half
    // taken over.
    const RLocker state(plugin.stateLock), processing(plugin.processingLock);
    targets = other.targets;
    name = other.name, group = other.group, info = other.info;
    enabled.value = other.enabled.value;
    value.value = other.value.value, value.standard = other.value.standard;
    switchTime.value = other.switchTime.value;
    mode = other.mode, valueMode = other.valueMode, bankCount = other.bankCount;
    isSwitching = other.isSwitching, position = other.position, direction = other.direction;
    return *this;
}

void RMultiParameter::SetDefaults() {
    targets.Clear();
    enabled.value = false;
    value.value = value.standard = 0.5;
    switchTime.value = switchTime.standard;
    mode = RMultiParameterMode::Normal;
    valueMode = RMultiParameterValueMode::Percents;
    bankCount = 4;
    isSwitching = false;
    position = 0;
    name = group = info = {};
}

void RMultiParameter::ReadWriteXML(const RXmlContext& xml) {
    if (xml.IsSaving()) {
        const RLocker processing(plugin.processingLock);
        FollowSwitch();  // no block may have run since the value was moved
    }
    xml.Sparse("Name", name, {});
    xml.Sparse("Group", group, {});
    xml.Sparse("Info", info, {});
    xml.Sparse("Enabled", enabled.value, 0, 0, 1);
    xml.Name("Mode", mode, kMultiParameterModes, {});
    xml.Name("ValueMode", valueMode, kMultiParameterValueModes, {});
    xml.Sparse("SwitchTime", switchTime.value, 1, 0, 60);
    xml.Keep("Value", value.value, 0, 1);
    xml.Sparse("DefaultValue", value.standard, 0.5, 0, 1);

    // Mode and bank count are read before the targets, because they decide in which form a target
    // is stored and how many banks it has.
    const bool hasBanks = mode == RMultiParameterMode::Banks;
    if (hasBanks) xml.Sparse("BankCount", bankCount, 4, 2, RTargetParameter::kMaxBanks);
    targets.ReadWriteTargetsXML(xml, [&](RTargetParameter& target, const RXmlContext& item) {
        if (hasBanks)
            target.StoreWithInterpolate(item, plugin, bankCount);
        else
            target.Store(item, plugin);
    });
    // Only a switch can glide, so a flag left over from another mode is not stored.
    bool isGliding = IsSwitch() && isSwitching;
    xml.Sparse("Switching", isGliding, false);
    if (!xml.IsSaving()) {
        isSwitching = isGliding;
        // Without a stored glide the position is one of the ends: a value of 0.7 gives position 1
        // and direction 1, while 0.2 gives 0 and -1.
        position = value.value >= 0.5;
        direction = position > 0 ? 1 : -1;
    }
    if (!isGliding) return;
    // The targets are on their way, and go on from there. In older songs they jump to its end.
    xml.Keep("SwitchPosition", position, 0, 1);
    bool isFalling = direction < 0;
    xml.Keep("SwitchFalling", isFalling);
    if (!xml.IsSaving()) direction = isFalling ? -1 : 1;
}

bool RMultiParameter::IsInUse() const {
    return targets.IsInUse() || !name.IsEmpty() || !group.IsEmpty() || !info.IsEmpty();
}

// --- Moving the targets ---

double RMultiParameter::MapTo(const RTargetParameter& target, double control) const {
    return mode == RMultiParameterMode::Banks ? target.MapBanks(control, bankCount)
                                              : target.Map(control, targets.GetFirst());
}

void RMultiParameter::UpdateTargets(bool sendAutomation) {
    {
        // This lock ends before the host is told, so sending automation does not prolong it.
        const RLocker processing(plugin.processingLock);
        MoveTargets();
    }
    if (sendAutomation && value.adapter) value.adapter->SendAllAutomation();
}

void RMultiParameter::MoveTargets() {
    // Setting a parameter may lead back here, and `isUpdating` ends that after one round. While
    // learning, the parameters are left alone.
    if (targets.IsLearning() || isUpdating) return;
    isUpdating = true;
    if (mode != RMultiParameterMode::Banks) targets.SyncTargetParameterValues();
    const double control = GetControl();
    for (int i = 0; i < targets.GetCount(); i++) {
        const RTargetParameter& target = targets.Get(i);
        if (target.enabled) plugin.SetParameter(target.parameterIndex, MapTo(target, control), false);
    }
    isUpdating = false;
}

// --- Switching ---

void RMultiParameter::ToggleSwitch() {
    // From rest the glide heads for the far end: position 0 goes up, 1 goes down.
    if (!isSwitching) {
        isSwitching = true;
        direction = position < 0.5 ? 1 : -1;
    } else if (mode == RMultiParameterMode::Switch || direction < 0) {
        // A trigger that is still rising ignores another start, while one on its way back rises
        // again. A switch turns round in both cases.
        direction = -direction;
    }
    // The value shows where a switch is heading. For a trigger it drops to 0 at once, so that the
    // next press can be noticed.
    value.value = mode == RMultiParameterMode::Switch && direction > 0;
}

bool RMultiParameter::FollowSwitch() {
    if (!IsSwitch()) return false;
    // Where the switch is heading, or where it rests. This is false for a trigger, so a value of
    // 0.5 or more counts as a press, and `ToggleSwitch` clears it so that it counts once.
    const bool isOn = mode == RMultiParameterMode::Switch && (isSwitching ? direction > 0 : position >= 0.5);
    if (isOn != (value.value >= 0.5)) ToggleSwitch();
    // While learning, a glide is reported as not running, but its state stays.
    return isSwitching && !targets.IsLearning();
}

void RMultiParameter::ProcessSwitching(int count) {
    const double samples = switchTime.GetSoundingValue() * sampleRate;
    // With 1 second at 44100 Hz, a block of 441 samples moves the position by 0.01. Without a
    // switch time the step is 2, which passes the end from any position, so one block is enough.
    double next = position + direction * (samples > 0 ? count / samples : 2);
    // An end counts once it is passed, so a position of exactly 1 goes on for another block. A
    // switch stops at either end; a trigger turns round at 1 and stops at 0.
    if (next < 0) {
        next = 0;
        isSwitching = false;
    } else if (next > 1) {
        next = 1;
        if (mode == RMultiParameterMode::Switch)
            isSwitching = false;
        else
            direction = -direction;
    }
    position = next;
    UpdateTargets(false);
}

// --- Texts ---

RString RMultiParameter::FormatValue(double control) const {
    // Banks count from 1 in texts: with 4 banks, a control of 0.5 reads as 2.5. The plain number
    // also ends the loop when the first target's text leads back to this value.
    const bool hasBanks = mode == RMultiParameterMode::Banks;
    if (valueMode == RMultiParameterValueMode::Percents || RTextRecursion::IsRunning(this))
        return hasBanks ? (RStringFormat("{0;.2}") << (bankCount - 1) * control + 1)
                        : kPercentsFrom01.show(control);
    const RTextRecursion running(this);
    double place;
    {
        // Held for the mapping alone and let go before the plug-in is asked for the text.
        const RLocker list(plugin.modulationLock);
        place = MapTo(targets.GetFirst(), control);
    }
    return plugin.GetParameterValueNameFrom01(targets.GetFirst().parameterIndex, place);
}

std::optional<double> RMultiParameter::ParseValue(const RString& text) const {
    const double steps = bankCount - 1;
    // Undoes the plain form of `FormatValue`: with 4 banks, 2.5 gives 1.5 / 3 = 0.5, and without
    // banks 50 gives 0.5.
    if (valueMode == RMultiParameterValueMode::Percents || RTextRecursion::IsRunning(this))
        return mode == RMultiParameterMode::Banks ? (text.ToDouble() - 1) / steps : text.ToDouble() * 0.01;
    const RTextRecursion running(this);
    const double wanted = plugin.ParseParameterValueName(targets.GetFirst().parameterIndex, text);
    const RLocker list(plugin.modulationLock);
    if (mode != RMultiParameterMode::Banks) return FindFirstTargetValue(wanted);

    // Between which neighbouring banks?
    const auto& banks = targets.Get(0).bankValues;
    // The first pair that encloses the wanted value wins. With 4 banks that begin with 0.2 and
    // 0.6, a wanted 0.3 lies a quarter of the way along the first pair, which gives 0.25 / 3,
    // about 0.083.
    for (int i = 1; i <= steps; i++) {
        const double from = banks[i - 1], to = banks[i];
        if (wanted < std::min(from, to) || wanted > std::max(from, to)) continue;
        // Equal neighbours would divide by zero, so the earlier bank is taken.
        return (i - 1 + (from == to ? 0 : (wanted - from) / (to - from))) / steps;
    }
    return std::nullopt;
}

std::optional<double> RMultiParameter::FindFirstTargetValue(double wanted) const {
    const auto distance = [&](double control) { return MapTo(targets.GetFirst(), control) - wanted; };
    double low = 0, high = 1;
    const double atLow = distance(low);
    if (std::abs(atLow) <= 1e-10) return low;
    // Halves the interval up to 60 times. `low` stays on the side where the distance has the sign
    // it had at 0, so this works for mappings that rise and for ones that fall.
    for (int i = 0; i < 60 && std::abs(distance(low)) > 1e-10; i++) {
        const double middle = (low + high) / 2;
        ((distance(middle) > 0) == (atLow > 0) ? low : high) = middle;
    }
    // If the target never gets to the wanted value, `low` has crept towards 1 and is still too far
    // off. The limit is looser than in the loop, so a search that ran out of steps close by still
    // counts.
    if (std::abs(distance(low)) < 1e-8) return low;
    return std::nullopt;
}

// --- Banks ---

template <class Change>
void RMultiParameter::ChangeBanks(Change&& change) {
    // One hold of the lock covers the change and the move, so new banks are never left with old
    // parameters in between. `UpdateTargets` takes the lock again, so a thread must be able to
    // hold it twice.
    const RLocker processing(plugin.processingLock);
    change();
    UpdateTargets(false);
}

void RMultiParameter::LoadBank(int bank) {
    // Bank 1 of 4 gives 1 / 3, and a bank past the end gives the last one.
    ChangeBanks([&] { value.value = std::clamp(bank / (bankCount - 1.0), 0.0, 1.0); });
}

void RMultiParameter::SaveBank(int bank) {
    // The limit is the room for banks, not `bankCount`, so a bank that is not in use can be filled
    // too.
    if (bank < 0 || bank >= RTargetParameter::kMaxBanks) return;
    const RLocker processing(plugin.processingLock);
    for (int i = 0; i < targets.GetCount(); i++)
        targets.Get(i).bankValues[bank] =
            static_cast<float>(plugin.GetParameter(targets.Get(i).parameterIndex));
}

void RMultiParameter::ReverseBanks() {
    ChangeBanks([&] {
        for (int i = 0; i < targets.GetCount(); i++) {
            auto& banks = targets.Get(i).bankValues;
            // Only the banks in use are mirrored. The value stays, so at 0 the targets now get
            // what was the last bank.
            std::reverse(banks.begin(), banks.begin() + bankCount);
        }
    });
}

void RMultiParameter::MoveBank(int from, int to) {
    const int last = bankCount - 1;
    if (from < 0 || from > last || to < 0 || to > last) return;
    ChangeBanks([&] {
        for (int i = 0; i < targets.GetCount(); i++) {
            const auto banks = targets.Get(i).bankValues.begin();
            // From A B C D, moving 0 to 2 gives B C A D, and moving 2 to 0 gives C A B D.
            if (from < to)
                std::rotate(banks + from, banks + from + 1, banks + to + 1);
            else
                std::rotate(banks + to, banks + from, banks + from + 1);
        }
        // The value goes along, so the targets end up at the moved bank.
        value.value = to / static_cast<double>(last);
    });
}

void RMultiParameter::SortBanks(int target, bool decreasing) {
    const RLocker processing(plugin.processingLock);
    if (target < 0 || target >= targets.GetCount()) return;
    ChangeBanks([&] {
        const auto keys = targets.Get(target).bankValues;
        std::vector<int> order(bankCount);
        std::iota(order.begin(), order.end(), 0);
        // `order` names the old bank for each new place: rising keys of 0.9, 0.1 and 0.5 give 1,
        // 2, 0. Equal keys keep their order in both directions.
        std::stable_sort(order.begin(), order.end(),
                         [&](int a, int b) { return decreasing ? keys[a] > keys[b] : keys[a] < keys[b]; });
        for (int i = 0; i < targets.GetCount(); i++) {
            // The copy is needed as a source, because places are overwritten that later ones still
            // have to read.
            const auto before = targets.Get(i).bankValues;
            for (size_t place = 0; place < order.size(); place++)
                targets.Get(i).bankValues[place] = before[order[place]];
        }
    });
}
