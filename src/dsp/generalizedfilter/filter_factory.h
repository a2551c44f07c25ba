#pragma once
#include <variant>

#include "core/name_table.h"
#include "dsp/generalizedfilter/filter_formant.h"
#include "dsp/generalizedfilter/filter_peaks.h"
#include "dsp/generalizedfilter/filter_polymorph.h"

namespace RGeneralizedFilter {

/// All types of a filter slot. Settings store the names, hosts automate the positions.
extern const RNameTable kGeneralizedFilterTypes;

/// Which settings a type has besides its frequency.
struct FilterTypeUses {
    bool resonance, gain, character;
    bool steadyCharacter;  // the character picks the filter, so it holds still through a block
    bool isComb;           // remembers nothing but a delay line
};
FilterTypeUses UsesOf(int type);

/// The filter of one channel of one slot. It lives in place, so that changing the type allocates nothing.
class FilterHolder {
public:
    FilterHolder() = default;
    FilterHolder(const FilterHolder&) = delete;
    FilterHolder& operator=(const FilterHolder&) = delete;

    /// Makes a new filter when the type differs from the one that it was made for; says whether it did.
    bool CreateFilter(int type);
    FilterBase& GetFilter() const { return *filter; }
    /// Tells this filter from all others that ever were.
    uint32_t GetNumber() const { return number; }

    FilterSettings designed;  // what the filter last got

private:
    template <class Filter, class... Arguments>
    void Make(Arguments... arguments) {
        filter = &place.emplace<Filter>(arguments...);
    }

    std::variant<std::monostate, Filter_BiQuad, Filter_Steep, Filter_Harmonics, Filter_Scream,
                 Filter_BandScream, Filter_Formant, Filter_Comb, Filter_Polymorph, Filter_PolymorphComb>
        place;
    FilterBase* filter = nullptr;
    int type = -1;
    uint32_t number = 0;
};

}  // namespace RGeneralizedFilter
