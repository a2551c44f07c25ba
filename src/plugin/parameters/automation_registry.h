#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "plugin/parameters/automation_adapter.h"

/// The flat list of parameters that a host sees: which adapter answers for an index, and how a parameter that
/// moved between two blocks glides to its new value within the next one.
class RAutomationRegistry {
public:
    using Adapter = RAudioPlugin::AutomationAdapter;

    /// A parameter as its adapter knows it; empty for an index that does not exist.
    struct Place {
        Adapter* adapter = nullptr;
        int index = 0;
        explicit operator bool() const { return adapter != nullptr; }
    };
    Place Find(int index) const;
    /// The value that the parameter had when it was first numbered.
    double GetInitialValue(int index) const;

    void Add(Adapter& adapter, std::unique_ptr<Adapter> owner);
    void Rebuild(bool sorted);
    void Clear();
    void RemoveTemporary();

    void Randomize(double amount);
    /// Calls `action` for every lasting parameter that has left its initial value.
    void ForEachMoved(const std::function<void(Place place, double initialValue)>& action) const;

    int GetParameterCount() const { return parameterCount; }
    int GetTotalCount() const { return totalCount; }

    /// Sets a value from outside. It ends a glide: what was chosen last counts.
    void Set(int index, Place place, double value, bool silent);

    // A block prepares and, when that is true, processes after every sub-block but the last and finishes at
    // its end. Otherwise it remembers the values at its end, or the next long block would start from old
    // ones.
    bool InterpolationPrepare(int count);
    void InterpolationProcess(int count);
    void InterpolationFinish();
    void Remember();
    void Reset() { reset = true; }

private:
    struct Entry {
        Adapter* adapter;
        std::unique_ptr<Adapter> owner;  // empty for an adapter that stays its maker's
        std::vector<double> initialValues = {};
    };
    struct Glide {
        Place place;
        int index;
        double previous = 0, target = 0, current = 0, step = 0;
        bool active = false;
        bool watched = true;  // may have moved since the last block
    };

    /// The last adapter that starts at or before an index that exists.
    const Entry& FindEntry(int index) const;
    /// Numbers a list from `first` on and returns the next index.
    int Number(std::vector<Entry>& list, int first, bool sorted);

    // Hosts read the first list without a lock, so changes of the second one leave it untouched.
    std::vector<Entry> adapters, temporaryAdapters;
    std::vector<Glide> glides;  // ascending by index
    RAtomicValue<int> parameterCount = 0, totalCount = 0;
    RAtomicValue<bool> reset = true;
};
