/*
 * Checks the lists of parameters that modulators and multiparameters move: how they are learned,
 * found by name, drawn by chance, automated by the host and loaded. The fixture writes a list as
 * one short line, so most tests change the targets and compare that text. The others move the
 * multiparameter and read the parameters it drives, which shows ranges, inversion and shapes at
 * work.
 */
#include "core/random.h"
#include "modulation_fixture.h"

namespace {

class Targets : public ModulationTest {
protected:
    /// "Rate 0.2-0.8, -Smoothness": the range of an interval, and a dash in front of a disabled target.
    static std::string List(const RParameterToEditContainer& targets) {
        std::string list;
        for (int i = 0; i < targets.GetCount(); i++) {
            const RTargetParameter& target = targets.Get(i);
            list += (i ? ", " : "") + std::string(target.enabled ? "" : "-") + target.parameterName.ToUTF8();
            // A target learned from a single value has no interval and is listed by its name
            // alone.
            if (target.rangeMode != RRangeMode::Interval) continue;
            const auto end = [&](auto record) {
                return RString::FromDouble(target.records[record].value, 1);
            };
            list += " " + (end(RTargetParameter::Value) + "-" + end(RTargetParameter::MaxValue)).ToUTF8();
        }
        return list;
    }
    /// As an editor's control does.
    void Move(const char* id, std::initializer_list<double> values) {
        for (double value : values) plugin->SendAutomation(Find(id), value);
    }
};

TEST_F(Targets, LearnWhatTheUserMoves) {
    RParameterToEditContainer& targets = lfo.targets;
    Move("Rate", {0.1, 0.9});
    // Moves before learning starts are ignored. The dash is the disabled target without a name
    // that an empty list holds.
    EXPECT_EQ(List(targets), "-");

    targets.StartLearning(true);
    // The interval runs from the lowest to the highest value, so the 0.5 at the end changes
    // nothing.
    Move("Rate", {0.2, 0.8, 0.5});
    Move("Smoothness", {0.4});
    EXPECT_EQ(List(targets), "-, Rate 0.2-0.8, Smoothness");
    targets.StopLearning();
    // Stopping drops the unused first target and also Smoothness, as one value makes no range to
    // move through.
    EXPECT_EQ(List(targets), "Rate 0.2-0.8");
    EXPECT_EQ(List(knob.targets), "-") << "it did not learn";

    // Learning more keeps what is there, also untouched.
    targets.StartLearning(false);
    Move("Output gain", {0, 1});
    targets.StopLearning();
    EXPECT_EQ(List(targets), "Rate 0.2-0.8, Output gain 0.0-1.0");

    targets.StartLearning(true);
    targets.StopLearning();
    // A fresh start without any move keeps the old target but disables it.
    EXPECT_EQ(List(targets), "-Rate 0.2-0.8") << "nothing was moved";

    // The host's first parameter is what a new target points to anyway.
    knob.targets.StartLearning(true);
    plugin->SendAutomation(0, 0.2), plugin->SendAutomation(0, 0.8);
    knob.targets.StopLearning();
    EXPECT_EQ(List(knob.targets), plugin->GetParameterID(0).ToUTF8() + " 0.2-0.8");

    // Where nothing was chosen, learning more has nothing to keep.
    knob.targets.Clear();
    knob.targets.StartLearning(false);
    Move("Rate", {0.2, 0.8});
    knob.targets.StopLearning();
    EXPECT_EQ(List(knob.targets), "Rate 0.2-0.8");
}

TEST_F(Targets, AreFoundByTheirNames) {
    Aim(lfo.targets, "Rate");
    Aim(lfo.targets, "Smoothness");
    Aim(lfo.targets, "Output gain");
    const RPluginParameterInfo* const record = &lfo.targets.GetRecord(0, RTargetParameter::Value);
    // The index still fits, but the name decides, so this target is dropped. The next one has a
    // wrong index and is found again by its name.
    lfo.targets.Get(0).parameterName = "Gone";
    lfo.targets.Get(1).parameterIndex = 999;
    lfo.targets.ResolveTargetsByName();
    EXPECT_EQ(List(lfo.targets), "Smoothness 0.0-1.0, Output gain 0.0-1.0");
    EXPECT_EQ(lfo.targets.Get(0).parameterIndex, Find("Smoothness"));
    // The contents move up into the first slot while the slot itself stays where it is, as hosts
    // hold on to the record.
    EXPECT_EQ(record, &lfo.targets.GetRecord(0, RTargetParameter::Value)) << "hosts know this one";

    for (int i : {0, 1}) lfo.targets.Get(i).parameterName = "Gone";
    lfo.targets.ResolveTargetsByName();
    // With no name found one target is left, disabled and named after the parameter its index
    // still points to.
    EXPECT_EQ(List(lfo.targets), "-Output gain 0.0-1.0");
}

TEST_F(Targets, ChanceTakesOneToThree) {
    std::map<int, int> counts;
    for (int seed = 0; seed < 200; seed++) {
        RRandom::Seed(seed * 7919);
        lfo.targets.RandomizeTargets();
        counts[lfo.targets.GetCount()]++;
        std::set<int> different;
        for (int i = 0; i < lfo.targets.GetCount(); i++) {
            EXPECT_TRUE(lfo.targets.Get(i).enabled);
            different.insert(lfo.targets.Get(i).parameterIndex);
        }
        // The set drops repeated indices, so equal sizes mean that no parameter was drawn twice.
        EXPECT_EQ(different.size(), lfo.targets.GetCount());
    }
    EXPECT_EQ(counts.size(), 3u);
}

TEST_F(Targets, HostsAutomateTheFirstFour) {
    for (const char* id : {"Rate", "Smoothness", "Output gain"}) Aim(knob.targets, id);
    // Sets the lower end of the first target, which is what Rate gets when the multiparameter is
    // at 0.
    Set("MultiParameter 1 - Value", 0.25);
    Set("MultiParameter 1 - Parameter 3 MaxValue", 0.75);
    Set("MultiParameter 1", 0);
    EXPECT_EQ(Get("Rate"), 0.25);
    Set("MultiParameter 1", 1);
    EXPECT_EQ(Get("Output gain"), 0.75);

    // What is changed otherwise stays until the host moves the same again.
    knob.targets.Get(2).records[RTargetParameter::MaxValue].value = 0.5;
    Set("MultiParameter 1", 1);
    EXPECT_EQ(Get("Output gain"), 0.5);

    // Their ranges are shown as the first target's parameter shows them.
    Set("MultiParameter 1 - MaxValue", 0.5);
    EXPECT_EQ(plugin->GetParameterValueName(Find("MultiParameter 1 - MaxValue")),
              plugin->GetParameterValueNameFrom01(Find("Rate"), 0.5));
    // 200 Hz is the top of Rate's range and therefore 1.
    EXPECT_NEAR(plugin->ParseParameterValueName(Find("MultiParameter 1 - MaxValue"), "200 Hz"), 1, 1e-9);
}

TEST_F(Targets, TakeNoMovesFromBeforeALoad) {
    const char* const second = "MultiParameter 1 - Parameter 2 Value";
    Set(second, 0.9);  // while there is no such target
    RXmlItem state = Parse(
        "<settings><MultiParameters><MultiParameter0><Parameter ParameterName='Rate'/>"
        "<Parameter ParameterName='Output gain' FullRange='4' Value='0.25'/></MultiParameter0>"
        "</MultiParameters></settings>");
    // The first move repeats the 0.9 sent before the load and still has to count as new. In the
    // second round that 0.9 is in turn older than the load, which must bring back 0.25.
    for (double move : {0.9, 0.75}) {
        Load(*plugin, state);
        EXPECT_EQ(Get(second), 0.25);
        // At 0 the multiparameter puts the target at its Value, which makes the end in use
        // visible.
        Set("MultiParameter 1", 0);
        EXPECT_EQ(Get("Output gain"), 0.25);
        Set(second, move);
        Set("MultiParameter 1", 0);
        EXPECT_EQ(Get("Output gain"), move);
    }
}

TEST_F(Targets, ShareTheFirstRangeAndBendTheControl) {
    Aim(knob.targets, "Rate").records[RTargetParameter::MaxValue].value = 0.5;
    RTargetParameter& second = Aim(knob.targets, "Smoothness");
    // Uses the 0 to 0.5 of Rate from the other side: (1 - 0.25) * 0.5 = 0.375, while Rate itself
    // gets 0.25 * 0.5 = 0.125.
    second.useFirstRange = second.invert = true;
    RTargetParameter& third = Aim(knob.targets, "Output gain");
    // A line falling from 1 to 0 turns 0.25 into 0.75.
    third.shape.points = {{.x = 0, .y = 1}, {.x = 1, .y = 0}};
    third.shapeEnabled = true;
    // Needed after the points are edited directly, so that the new shape is used.
    third.UpdateShape();
    Set("MultiParameter 1", 0.25);
    EXPECT_NEAR(Get("Rate"), 0.125, 1e-9);
    EXPECT_NEAR(Get("Smoothness"), 0.375, 1e-9);
    EXPECT_NEAR(Get("Output gain"), 0.75, 1e-9);
}

}  // namespace
