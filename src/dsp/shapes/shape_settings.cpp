/*
 * Sets up the curves and step levels that a new shape starts with, and resets the settings without
 * touching what was drawn.
 */
#include "dsp/shapes/shape_settings.h"

RShapeSettings::RShapeSettings() {
    envelope.AddEndPoints(0, 0);
    // Done while the list holds only its end points, so the two inner points inserted below do not
    // get this lock.
    for (RGraphPoint& point : envelope.points) point.flags |= RGraphPoint::YLocked;
    envelope.minY = -1;
    envelope.points.Insert(1, {.x = 0.25, .y = 1});
    envelope.points.Insert(2, {.x = 0.75, .y = -1});
    for (int i = 0; i < Steps::kCapacity; ++i) steps.levels[i] = i % 2 ? -1 : 1;
    transform.AddEndPoints(0, 1);
    amplitudeTransform.minX = amplitudeTransform.minY = -1;
    amplitudeTransform.AddEndPoints(-1, 1);
}

void RShapeSettings::SetDefaults() {
    mode = Normal;
    smoothness = 0;
    envelopeDepth = 0;
    steps.depth = 0;
    steps.baseLowest = true;
    custom.inUse = false;
    custom.depth = 0;
    operations = {};
    static_cast<RHarmonicsSettings&>(harmonics) = {};
}
