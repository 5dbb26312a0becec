#include "ai/traffic/lateral_gap_set.h"

#include "ai/ai_driver_tuning.h"

namespace corvanta {

void LateralGapSet::Gap::KeepRightOf(f32 lateral) {
    lo = std::max(lo, lateral);
    valid = valid && hi >= lateral;
    hi = std::max(hi, lateral);
}

void LateralGapSet::Gap::KeepLeftOf(f32 lateral) {
    hi = std::min(hi, lateral);
    valid = valid && lo <= lateral;
    lo = std::min(lo, lateral);
}

void LateralGapSet::Init(LateralRange band) {
    bounds = band;
    gaps[NegativeSide] = {band.negative, 0, true};
    gaps[PositiveSide] = {0, band.positive, true};
    gaps[FullWidth] = {band.negative, band.positive, true};
}

void LateralGapSet::Subtract(LateralRange obstacle) {
    const auto [left, right] = obstacle;
    const bool coversLeft = left <= bounds.negative, coversRight = right >= bounds.positive;
    if (coversLeft && coversRight) {
        for (Gap& gap : gaps)
            gap.valid = false;
    } else if (left <= 0 && coversRight) {
        gaps[NegativeSide].KeepLeftOf(left);
        gaps[FullWidth].KeepLeftOf(left);
        gaps[PositiveSide].valid = false;
    } else if (coversLeft && right >= 0) {
        gaps[PositiveSide].KeepRightOf(right);
        gaps[FullWidth].KeepRightOf(right);
        gaps[NegativeSide].valid = false;
    } else if (right <= 0) {
        for (Gap& gap : gaps)
            gap.KeepRightOf(right);
    } else if (left <= 0) {
        gaps[NegativeSide].KeepLeftOf(left);
        gaps[PositiveSide].KeepRightOf(right);
        gaps[FullWidth].valid = false;
    } else {
        for (Gap& gap : gaps)
            gap.KeepLeftOf(left);
    }
}

void LateralGapSet::Evaluate(f32 newTarget) {
    target = newTarget;
    for (Gap& gap : gaps)
        gap.wide = gap.valid && gap.hi - gap.lo > AIDriverTuning::carWidth;
}

bool LateralGapSet::IsUsable() const {
    return gaps[PositiveSide].valid || gaps[FullWidth].valid || gaps[NegativeSide].wide;
}

template <class Test>
LateralGapSet::Code LateralGapSet::Nearest(f32 lateral, Test test) const {
    Code nearest = NoGap;
    for (const Code code : {PositiveSide, NegativeSide, FullWidth})
        if (test(gaps[code]) &&
            (nearest == NoGap || gaps[code].OffsetFrom(lateral) < gaps[nearest].OffsetFrom(lateral)))
            nearest = code;
    return nearest;
}

// The best gap is a wide one that the car is in, preferably with the racing line in it. A driver doesn't
// change to another gap that is only as good.
LateralGapSet::Code LateralGapSet::ChooseGap(Code previous) const {
    const auto isValid = [](const Gap& gap) { return gap.valid; };
    const auto isWide = [](const Gap& gap) { return gap.wide; };
    const auto hasLine = [](const Gap& gap) { return gap.wide && gap.Holds(0); };
    const auto hasCar = [&](const Gap& gap) { return gap.wide && gap.Holds(target); };
    const auto hasBoth = [&](const Gap& gap) { return hasCar(gap) && hasLine(gap); };
    const auto previousIs = [&](auto test) { return previous != NoGap && test(gaps[previous]); };

    if (previousIs(hasBoth))
        return previous;
    if (const Code code = Nearest(0, hasBoth); code != NoGap)
        return code;
    if (const Code code = Nearest(0, hasCar); code != NoGap)
        return previousIs(isWide) ? previous : code;
    if (const Code code = Nearest(0, hasLine); code != NoGap)
        return code;
    if (const Code code = Nearest(target, isWide); code != NoGap)
        return code;
    return previousIs(isValid) ? previous : Nearest(target, isValid);
}

f32 LateralGapSet::GapTarget(Code code, f32 current) const {
    if (code == NoGap)
        return 0;
    const Gap& gap = gaps[code];
    if (gap.Holds(current))
        return current;
    return std::abs(gap.lo) < std::abs(gap.hi) ? gap.lo : gap.hi;
}

}  // namespace corvanta
