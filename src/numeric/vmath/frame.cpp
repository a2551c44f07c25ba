#include "numeric/vmath/frame.h"

#include <limits>

void VecMathRaiseCondition(DspStatus code) {
    using Limits = std::numeric_limits<double>;
    // Volatile, or the compiler would remove operations whose results nobody reads.
    volatile double zero = 0, one = 1, large = Limits::max(), small = Limits::min(), result;
    if (code == DspOutsideDomain) result = zero / zero;
    if (code == DspSingularity) result = one / zero;
    if (code == DspOverflow) result = large * large;
    if (code == DspUnderflow) result = small * small;
    (void)result;
}
