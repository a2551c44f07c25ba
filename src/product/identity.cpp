/*
 * Defines the constant that carries the product's name, version and plug-in identifiers.
 */
#include "core/product.h"

const RProduct kProduct = {
    .name = "Brivokel",
    .maker = "Sundrel",
    .version = "7.10",
    .vst2Id = 'L' << 24 | 'o' << 16 | 'r' << 8 | 'p',
    .vst3Id = "TqvnHexuLorpLorp",
    .vst3Categories = "Fx|Filter",
};
