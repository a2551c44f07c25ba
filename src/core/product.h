#pragma once
#include <cstdint>

/// Who the plug-in is: for hosts, for the maker's service and in the names of the user's folders.
struct RProduct {
    const char *name, *maker, *version;

    // Songs find the plug-in by these.
    int32_t vst2Id;
    char vst3Id[17];

    const char* vst3Categories;
};

/// Written down in `product`; every program is linked with it.
extern const RProduct kProduct;
