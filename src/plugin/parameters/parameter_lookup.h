#pragma once
#include <functional>
#include <vector>

#include "core/lock.h"
#include "core/string.h"

class RAudioPlugin;

/// Finds parameters by the names that stored settings use, also by names of older versions.
class RParameterNames {
public:
    explicit RParameterNames(const RAudioPlugin& plugin) : plugin(plugin) {}
    /// The parameters are other ones from now on.
    void Forget();

    /// -1 when no parameter has the name.
    int FindExact(const RString& name);
    /// The parameter that matches best; `found` receives its ID unless it has exactly the name.
    int Find(const RString& name, RString* found);

private:
    struct Entry {
        RString name;
        int index;
    };
    using Index = std::vector<Entry>;  // sorted by name
    void Build(Index& index, const std::function<RString(RString)>& change) const;
    static int Search(const Index& index, const RString& name);
    int FindOlder(const RString& name);
    int FindSimilar(const RString& name) const;

    const RAudioPlugin& plugin;
    RLock lock;  // presets are loaded on a thread of their own, while the user attaches controllers
    Index exact, normalized;
};
