/*
 * Draws the next gesture by weighted chance. Choosing walks the tree of controls, gathers all that
 * can be hit as named targets, lowers or raises their weights by what is remembered under those
 * names, and picks one. The result noted afterwards goes to the name of that last choice, so a
 * choice and its result have to alternate. As memory hangs on names alone, the same thing must get
 * the same name whenever it is shown.
 */
#include "aim.h"

#include <cxxabi.h>

#include <memory>

#include "editor/shapes/equalizer_editor.h"
#include "gui/controls/button.h"
#include "gui/controls/edit.h"
#include "gui/controls/static.h"
#include "gui/controls/tab_set.h"
#include "gui/controls/value_control.h"
#include "gui/lists/menu.h"

namespace {

using enum Gesture;
using Habits = std::vector<std::pair<Gesture, double>>;

/// How much each gesture is worth on a kind of control.
const Habits& HabitsFor(const RControl& control) {
    static const Habits kBackground{{Click, 0.02}, {RightClick, 0.02}, {Drag, 0.02}, {DoubleClick, 0.01}},
        kButton{{Click, 1}, {RightClick, 0.05}, {DoubleClick, 0.03}, {Key, 0.03}},
        kValue{{Click, 0.2},        {Drag, 0.1},   {RightClick, 0.03},
               {DoubleClick, 0.03}, {Wheel, 0.03}, {Key, 0.03}},
        kField{{Text, 3}, {Key, 0.5}, {Drag, 0.1}, {RightClick, 0.1}, {DoubleClick, 0.1}},
        kMenu{{Key, 0.3}, {Wheel, 0.05}},
        kSurface{{Click, 1}, {Drag, 2}, {RightClick, 1}, {DoubleClick, 1}, {Wheel, 0.5}, {Key, 1}};
    // Asked before the casts, so that a check box gets the weights of a value even if its class
    // also counts as a button.
    if (control.GetControlType() == RControlType::CheckBox) return kValue;
    if (dynamic_cast<const RButton*>(&control)) return kButton;
    if (dynamic_cast<const RControlValue*>(&control)) return kValue;
    if (dynamic_cast<const REdit*>(&control)) return kField;
    if (dynamic_cast<const RMenu*>(&control)) return kMenu;
    if (dynamic_cast<const RStatic*>(&control)) return kBackground;
    const RControlType type = control.GetControlType();
    if (type == RControlType::HScrollBar || type == RControlType::VScrollBar) return kValue;
    // This relies on the order of the enum: whatever comes up to Panel counts as a frame. A frame
    // with children is mere background, since they are collected themselves. A childless one gets
    // the high weights of a surface, like any type not recognised above.
    const bool isFrame = type <= RControlType::Panel || type == RControlType::TabSet;
    return isFrame && control.GetChildren().Count() > 0 ? kBackground : kSurface;
}

/// Without numbers: one modulator is as good as another.
std::string Plain(const RString& text) {
    std::string plain = text.ToUTF8().substr(0, 40);
    // Where char is signed, as on x86-64, the bytes of non-ASCII characters are negative and go
    // too, among them a character that the cut at 40 bytes has split. "LFO 12" becomes "LFO ".
    std::erase_if(plain, [](char c) { return (c >= '0' && c <= '9') || c < ' '; });
    return plain;
}

std::string ClassOf(const RControl& control) {
    const std::unique_ptr<char, void (*)(void*)> name(
        abi::__cxa_demangle(typeid(control).name(), nullptr, nullptr, nullptr), std::free);
    const std::string text = name.get();
    // Without a colon rfind gives npos, and npos + 1 is 0, so the whole name stays.
    return text.substr(text.rfind(':') + 1);
}

bool IsIn(const Aim::Target& target, const char* key) {
    return target.name.find(key) != std::string::npos;
}

}  // namespace

std::string Aim::NameOfWindow(const RControl& window) {
    const auto* menu = dynamic_cast<const RMenu*>(&window);
    if (!menu) return ClassOf(window) + " \"" + Plain(window.GetCaption()) + "\"";
    // Menus of equal length under the same class of window share one name, and so one memory.
    const std::string owner = menu->GetOwner() ? ClassOf(menu->GetOwner()->GetRoot()) : "nothing";
    return "menu of " + std::to_string(menu->GetCount()) + " in " + owner;
}

void Aim::Collect(const RControl& control, const std::string& name, std::vector<Target>& targets) {
    // Ends the descent as well: children of a hidden or fully clipped control are not looked at.
    if (!control.IsShown() || control.GetVisibleRect().IsEmpty()) return;
    // Areas come in the control's own coordinates and are moved into the window's. Part -1 stands
    // for the whole control, so a click on it is called "name -1 0". Disabled controls keep a
    // hundredth of their weight, to be tried now and then.
    const auto add = [&](Gesture gesture, const RRect& area, int part, double weight) {
        targets.push_back({gesture, RRect::FromSize(area.TopLeft() + control.GetWindowOrigin(), area.Size()),
                           name + " " + std::to_string(part) + " " + std::to_string(int(gesture)),
                           control.IsEnabled() ? weight : weight / 100});
    };
    for (const auto& [gesture, weight] : HabitsFor(control))
        add(gesture, control.GetVisibleRect(), -1, weight);
    if (const auto* list = dynamic_cast<const RListBox*>(&control)) {
        // A long list holds things of one kind, a short one commands.
        constexpr int kLongList = 30;
        // Up to 30 items weigh 1 each. Longer lists share a weight of 3 over all items, scrolled
        // out of view or not: with 60 items each gets 0.05.
        for (int i = 0, count = list->GetCount(); i < count; i++)
            if (!list->GetVisibleItemRect(i).IsEmpty() && list->GetItem(i)->enabled)
                add(Click, list->GetVisibleItemRect(i), i, count > kLongList ? 3.0 / count : 1);
    }
    if (const auto* tabs = dynamic_cast<const RTabSet*>(&control))
        for (int i = 0; i < tabs->GetItemCount(); i++) add(Click, tabs->GetTabRect(i), i, 2);
    if (const auto* equalizer = dynamic_cast<const REqualizerEditor*>(&control))
        for (int i = 0; i < REqualizerProcessor::kBands; i++) {
            // Where a band's point starts; chance would seldom hit it.
            const RPoint at =
                equalizer->bandGraph.ToHitPixel({REqualizerProcessor::DefaultFrequencyOf(i), 0});
            for (const Gesture gesture : {RightClick, DoubleClick, Drag})
                add(gesture, RRect::FromSize(at, {1, 1}), i, 1);
        }
    // The index counts hidden children too, so a control keeps its name when a sibling before it
    // disappears.
    for (int index = 0; const RControl& child : control.GetChildren()) {
        // Nameless controls get another number each time, and all "?" buttons do the same.
        const std::string key = Plain(child.GetName());
        Collect(child, key == "Help" ? key : name + "/" + key + std::to_string(index), targets);
        index++;
    }
}

double Aim::Weigh(const Target& target) const {
    constexpr double kMostPromise = 10, kLeaving = 0.3;
    // Comes before any memory, so repeated clicks on the way to the ADSR editor do not lose weight
    // until it has been used.
    if (!hasUsedADSR && target.gesture == Click && (IsIn(target, "/lfo") || IsIn(target, "ADSR")))
        return kMostPromise;
    const auto known = memories.find(target.name);
    if (known == memories.end()) return target.weight;
    const Memory& memory = known->second;
    // Runs 1, 1/2, 1/3 and so on with each use.
    const double fresh = 1.0 / (1 + memory.uses);
    // The floor keeps a way out of a window that is used up: after two uses 1/9 would be left, but
    // 0.3 counts.
    if (memory.closes) return std::min(target.weight, 1.0) * std::max(fresh * fresh, kLeaving);
    const auto beyond = leftToDo.find(memory.opens);
    // Half of what was left in the window behind the target, at most 10. It fades with fresh, not
    // with its square. A target of weight 1, used once, that opens a window with 12 left gets 0.25
    // + 1 * 6 * 0.5 = 3.25.
    const double promise = beyond == leftToDo.end() ? 0 : std::min(beyond->second / 2, kMostPromise);
    return target.weight * fresh * fresh + std::min(target.weight, 1.0) * promise * fresh;
}

Aim::Target Aim::Choose(const RControl& window, Dice& dice) {
    const std::string name = NameOfWindow(window);
    // The window's own key target comes first, so the list is not empty and the draw below has
    // something to point at.
    std::vector<Target> targets{{Key, window.GetOwnRect(), name, 0.2}};
    Collect(window, name, targets);
    double sum = 0;
    for (Target& target : targets) sum += target.weight = Weigh(target);
    // Targets elsewhere that open this window draw their promise from this sum.
    leftToDo[name] = sum;

    auto chosen = targets.begin();
    // With weights 0.2, 1 and 2 and a fraction of 0.5, left starts at 1.6, drops to 1.4, then to
    // 0.4, and the third is chosen. The test for the last target comes first, so rounding cannot
    // carry the search past the end.
    for (double left = dice.Fraction() * sum; chosen + 1 != targets.end() && (left -= chosen->weight) > 0;)
        ++chosen;
    memories[lastChoice = chosen->name].uses++;
    hasUsedADSR |= IsIn(*chosen, "ADSR");
    return *chosen;
}

void Aim::NoteResult(const RControl& front, int windowsOpened) {
    Memory& memory = memories[lastChoice];
    memory.closes = windowsOpened < 0;
    // A use that opens nothing leaves the earlier window in place, while closes is set anew each
    // time.
    if (windowsOpened > 0) memory.opens = NameOfWindow(front);
}
