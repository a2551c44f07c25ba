/*
 * Presents an ADSR envelope and the first points of a drawn curve as flat lists of special fields.
 * The envelope's fields point straight at its settings, so a change is followed by the envelope's
 * Update. The curve's points come and go, so its fields have no target: index arithmetic finds the
 * point and its part, and a field whose point is missing does not exist.
 */
#include "plugin/parameters/envelope_parameters.h"

#include <algorithm>
#include <cmath>

#include "core/random.h"
#include "core/string_format.h"

namespace {
constexpr RRange signedRange{-1, 1};
constexpr RRange stageTimes{0, 10, RScale::FourthPower};

constexpr RUnit plainNumber = {
    [](double value) { return RString::FromDouble(value, 6); },
    [](const RString& text) -> std::optional<double> { return text.ToDouble(); },
};
// Position of the Reserved entry in the constructor's list, counted from 0 with ten entries in
// front. A field inserted before it shifts this number.
constexpr int reservedIndex = 10;

// The order is the index layout that PointFields, Read and Write share: index / 4 is the point and
// index % 4 the part, so 6 is the curvature of the second point.
enum PointPart { PointX, PointY, PointCurvature, PointSmoothness, kPointParts };

std::vector<RSpecialField> PointFields() {
    constexpr int points = 5;
    constexpr const char* names[] = {"Point {0} X", "Point {0} Y", "Point {0} curvature",
                                     "Point {0} smoothness"};
    std::vector<RSpecialField> fields;
    for (int i = 0; i < points * kPointParts; i++) {
        const int part = i % kPointParts;
        fields.push_back({RStringFormat(names[part]) << i / kPointParts + 1, {}, {}});
        if (part == PointCurvature) fields.back().range = signedRange;
    }
    return fields;
}
}  // namespace

// --- ADSR ---

ParameterADSR::ParameterADSR(RADSR& adsr)
    : ParameterSpecial({
          {"Delay", &adsr.delay, stageTimes, &kMilliseconds},
          {"Attack", &adsr.attack, stageTimes, &kMilliseconds},
          {"Hold", &adsr.hold, stageTimes, &kMilliseconds},
          {"Decay", &adsr.decay, stageTimes, &kMilliseconds},
          {"Release", &adsr.release, stageTimes, &kMilliseconds},
          {"Sustain", &adsr.sustain, {}},
          {"Smoothing", &adsr.smoothing, {}},
          {"Attack shape", &adsr.attackShape, signedRange},
          {"Decay shape", &adsr.decayShape, signedRange},
          {"Release shape", &adsr.releaseShape, signedRange},
          {"Reserved", &reserved, {}, &plainNumber},
      }),
      adsr(adsr) {}

bool ParameterADSR::Apply(int index) {
    if (index == reservedIndex) return false;
    adsr.Update();
    return true;
}

// The amount is ignored: settings are drawn anew, while delay and the reserved field keep their
// values. Update runs once, after the last write and still under the lock.
void ParameterADSR::Randomize(double) {
    const RLocker processing(plugin->processingLock);
    // Squares favour short stages and gentle shapes.
    const auto draw = [] { return std::pow(RRandom::NextUnit(), 2); };
    // A unit draw of 0.5 squares to 0.25, which gives an attack of 0.025 but a release of 2.5.
    WriteWhole(adsr.attack, draw() * 0.1);
    WriteWhole(adsr.hold, draw() * 0.01);
    WriteWhole(adsr.decay, draw() * 0.1);
    WriteWhole(adsr.release, draw() * 10);
    WriteWhole(adsr.sustain, RRandom::NextUnit());
    WriteWhole(adsr.smoothing, draw());
    for (double* shape : {&adsr.attackShape, &adsr.decayShape, &adsr.releaseShape}) {
        // Squaring leaves no negative values, so the sign is drawn separately.
        const double bend = draw();
        WriteWhole(*shape, RRandom::NextBit() ? -bend : bend);
    }
    adsr.Update();
    Changed(false);
}

// --- Drawn curves ---

ParameterEnvelope::ParameterEnvelope(RControlPointList& list) : ParameterSpecial(PointFields()), list(list) {}

double ParameterEnvelope::GetParameter(int index) const {
    const RLocker processing(plugin->processingLock);
    return ParameterSpecial::GetParameter(index);
}

RString ParameterEnvelope::GetParameterValueName(int index) const {
    const RLocker processing(plugin->processingLock);
    return ParameterSpecial::GetParameterValueName(index);
}

// With three points, indexes 0 to 11 exist and 12 to 19 do not, although PointFields names all
// twenty.
bool ParameterEnvelope::Exists(int index) const {
    return index / kPointParts < list.points.Count();
}

double ParameterEnvelope::Read(int index) const {
    const RGraphPoint& point = list.points[index / kPointParts];
    switch (index % kPointParts) {
        case PointX:
            return RRange{list.minX, list.maxX}.PositionOf(point.x);
        case PointY:
            return RRange{list.minY, list.maxY}.PositionOf(point.y);
        case PointCurvature:
            return point.c;
        default:
            return point.smoothX1;
    }
}

void ParameterEnvelope::Write(int index, double value) {
    const int number = index / kPointParts;
    RGraphPoint& point = list.points[number];
    if (point.flags & RGraphPoint::Excluded) return;
    switch (index % kPointParts) {
        case PointX: {
            if (point.flags & RGraphPoint::XLocked) return;
            // A point never passes its neighbours.
            constexpr double distance = 1e-10;
            // With neighbours at 0.2 and 0.6, a request for 0.9 ends at 0.6 - 1e-10. The end
            // points lack a neighbour on one side, hence the two checks.
            point.x = RRange{list.minX, list.maxX}.At(value);
            if (number > 0) point.x = std::max(point.x, list.points[number - 1].x + distance);
            if (number < list.points.Count() - 1)
                point.x = std::min(point.x, list.points[number + 1].x - distance);
            list.ValidatePoints();
            break;
        }
        case PointY:
            if (!(point.flags & RGraphPoint::YLocked)) point.y = RRange{list.minY, list.maxY}.At(value);
            break;
        case PointCurvature:
            point.c = value;
            break;
        default:
            // Both values are set alike, while Read reports smoothX1 alone.
            point.smoothX1 = point.smoothX2 = value;
            break;
    }
}
