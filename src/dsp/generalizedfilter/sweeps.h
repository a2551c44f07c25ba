#pragma once
#include "dsp/generalizedfilter/filter_factory.h"

namespace RGeneralizedFilter {

/// The settings of one block at its update points.
class Sweeps {
public:
    explicit Sweeps(const FilterBlockJob& job);
    /// Positions follow each other in steps of the interval.
    void Get(int position, FilterSettings& settings);
    /// Otherwise the settings of the first position hold for the whole block.
    bool AnyMoves() const {
        return rangesMove || frequency.moves || resonance.moves || gain.moves || character.moves;
    }

private:
    static constexpr int kBatch = 64;  // update points that are worked out together

    struct Sweep {
        SweepRange range;
        bool moves = false;
        float values[kBatch];
    };

    float ControlAt(int position) const;
    void StepRanges(int position);
    void FillBatch(int position);

    const FilterBlockJob& job;
    FilterSettings resting;  // holds for what does not move
    Sweep frequency, resonance, gain, character;
    bool rangesMove;
    int reached = 0;    // position that the ranges stand for
    int next = kBatch;  // in the batch
};

}  // namespace RGeneralizedFilter
