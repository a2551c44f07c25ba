#pragma once
#include "xml/xml_context.h"

// Rows of numbers in one element, stored under a prefix and their index: "Item0", "Item1" and so on.

/// Written with six decimals; a missing entry reads as 0.
void ReadWriteIndexedFloats(const RXmlContext& xml, float* values, int count, const RString& prefix,
                            float lowest, float highest);
/// Only what is not 0 is written.
void ReadWriteIndexedBytes(const RXmlContext& xml, int8_t* values, int count, const RString& prefix,
                           int8_t highest);
