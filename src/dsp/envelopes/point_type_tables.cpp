/*
 * Answers five yes-or-no questions about a point type by searching a short fixed list of graph
 * constants for each. A type outside a list gives false. The fourth list is empty, so that answer
 * is false for every type.
 */
#include <algorithm>

#include "dsp/envelopes/envelope_computer.h"

static bool IsAmong(int type, std::initializer_list<int> types) {
    return std::ranges::find(types, type) != types.end();
}

bool REnvelopeComputer::PointTypeTable1(int type) {
    return IsAmong(type, {GraphMode1, GraphMode2, GraphMode3});
}
bool REnvelopeComputer::PointTypeTable2(int type) {
    return IsAmong(type, {GraphFree1, GraphDouble1, GraphSmooth1, GraphSmooth2, GraphSaw, GraphTriangles});
}
bool REnvelopeComputer::PointTypeTable3(int type) {
    return IsAmong(type, {GraphMode1, GraphMode2, GraphMode3, GraphFree1, GraphDouble1, GraphStairs,
                          GraphPulses, GraphSaw});
}
bool REnvelopeComputer::PointTypeTable4(int type) {
    return IsAmong(type, {});
}
bool REnvelopeComputer::PointTypeTable5(int type) {
    return IsAmong(type, {GraphMode1, GraphMode2, GraphFree1, GraphSmooth1, GraphStairs, GraphSaw});
}
