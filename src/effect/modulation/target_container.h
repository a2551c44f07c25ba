#pragma once
#include <memory>

#include "effect/modulation/target_parameter.h"

/// Marks the computation of a text while it asks for another one, which may depend on it in turn.
class RTextRecursion {
public:
    explicit RTextRecursion(const void* owner) : owner(owner), outer(innermost) { innermost = this; }
    ~RTextRecursion() { innermost = outer; }
    RTextRecursion(const RTextRecursion&) = delete;
    RTextRecursion& operator=(const RTextRecursion&) = delete;
    /// Whether this thread already computes the owner's text.
    static bool IsRunning(const void* owner);

private:
    const void* const owner;
    RTextRecursion* const outer;
    static thread_local RTextRecursion* innermost;
};

/// The parameters that a modulator or a multiparameter moves. There is always a first one.
///
/// Only the operations here change the list. They hold the processing lock and the modulation lock, so either
/// is enough to read it: a block holds the first and never waits for a reader. Others address a target by its
/// index, for the objects change places.
class RParameterToEditContainer {
public:
    static constexpr int kAutomatedTargets = 4;
    static constexpr int kMostTargets = 2048;  // more than there are parameters; files come from strangers

    /// The first target is disabled.
    explicit RParameterToEditContainer(RAudioPlugin& plugin);
    /// Takes over the targets of another list of the same plug-in, and whether it learns.
    RParameterToEditContainer& operator=(const RParameterToEditContainer& other);

    int GetCount() const { return static_cast<int>(targets.size()); }
    /// Whether there is anything to store.
    bool IsInUse() const;
    RTargetParameter& Get(int index) const { return *targets[index]; }
    /// The only one that needs no lock, for it is always the same object.
    const RTargetParameter& GetFirst() const { return first; }

    /// What hosts automate of the first four targets. Those of the first are its own; for the others the
    /// host's changes are carried over by `SyncTargetParameterValues`, and those of the list at once.
    RPluginParameterInfo& GetRecord(int target, RTargetParameter::Record record);
    void SyncTargetParameterValues();
    /// Writes every enabled target's parameter. Called with the processing lock held.
    void MoveTargets(double control);

    /// Back to one disabled target that stands for no parameter.
    void Clear();
    /// False when the list is full.
    bool InsertTarget(int index, const RTargetParameter& target);
    /// The target keeps its range and moves another parameter from now on.
    void AssignParameter(int index, int parameter);
    /// The last one stays, disabled.
    void RemoveTarget(int index);
    /// Finds the parameters again after the plug-in's set has changed, and drops targets without one.
    void ResolveTargetsByName();
    /// One to three random parameters; the first keeps its range.
    void RandomizeTargets();

    void BackUpValues();
    /// Of the enabled targets.
    void RestoreValues();
    void RestoreValue(int index);

    // --- Learning: the parameters that the user moves become targets, with the range they went through ---

    bool IsLearning() const { return isLearning; }
    void StartLearning(bool clear);
    void StopLearning();
    /// Stops and keeps all targets as they are.
    void CancelLearning() { isLearning = false; }
    void LearnParameterChange(int index, double value);

    /// Stores each target as an item of that name. An item without any is of an older form, which held one
    /// target in its own attributes.
    using StoreTarget = void(RTargetParameter&, const RXmlContext&);
    void ReadWriteTargetsXML(const RXmlContext& xml, const std::function<StoreTarget>& store);
    /// Adds the host's records that no stored target brings back.
    void StoreUnused(RXmlItem& item) const;

    /// A position in the terms of the first target's parameter.
    RString FormatValueAsFirstTarget(double position) const;
    std::optional<double> ParseValueAsFirstTarget(const RString& text) const;

    RAudioPlugin& plugin;

private:
    RTargetParameter& AddTarget();
    RString GetRecordKey(int target, int record) const;
    /// Runs `change`, after which the records show the range of whatever target stands in their place.
    template <class Change>
    void ChangeList(Change&& change);
    void FollowTargets();
    /// Removes what `keep` refuses.
    template <class Keep>
    void KeepTargets(Keep&& keep);

    std::vector<std::unique_ptr<RTargetParameter>> targets;
    RTargetParameter& first;  // stays the same object, for hosts know its records
    struct EditRecord {
        RPluginParameterInfo record;
        double lastCopied;
    };
    std::array<std::array<EditRecord, RTargetParameter::kRecords>, kAutomatedTargets - 1> editRecords;
    RAtomicValue<bool> isLearning = false;
};
