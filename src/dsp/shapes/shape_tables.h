#pragma once
#include <array>

#include "core/name_table.h"

constexpr int kShapeLength = 8192;  // values of one cycle, everywhere
using RShape = std::array<float, kShapeLength>;

/// The shapes and step curves that are built in. Their names as shapes are `kSignalGeneratorShapes`.
struct RShapeTables {
    static constexpr int kShapeCount = 16;
    static constexpr int kStepTypeCount = 37;
    static constexpr int kStepTypeLength = 1024;

    std::array<RShape, kShapeCount> shapes;
    /// How a step of the step sequence gets to its level, 0 to 1.
    std::array<std::array<float, kStepTypeLength>, kStepTypeCount> stepTypes;

    /// Made when they are first asked for, and there to the end: hosts may still play while they exit.
    static const RShapeTables& Get();

private:
    RShapeTables();
};

extern const RNameTable kStepTypeNames;
