#pragma once

#include "ai/line_maths.h"

namespace corvanta {

// The gaps that the cars ahead leave: left of the racing line, right of it, and over the full width.
class LateralGapSet {
public:
    enum Code : i32 { PositiveSide, FullWidth, NegativeSide, NoGap };

    void Init(LateralRange band);
    void Subtract(LateralRange obstacle);
    void Evaluate(f32 target);  // prepares the next ChooseGap

    bool IsUsable() const;
    Code ChooseGap(Code previous) const;
    f32 GapTarget(Code code, f32 current) const;  // the offset to aim for in that gap

private:
    struct Gap {
        void KeepRightOf(f32 lateral);
        void KeepLeftOf(f32 lateral);
        bool Holds(f32 lateral) const { return lo <= lateral && lateral <= hi; }
        f32 OffsetFrom(f32 lateral) const { return std::max({lo - lateral, lateral - hi, 0.0f}); }

        f32 lo = 0, hi = 0;
        bool valid = false;
        bool wide = false;  // it had room for a car at the last Evaluate
    };

    // The nearest gap that passes the test. Of equally near ones the one on the right wins, then the left.
    template <class Test>
    Code Nearest(f32 lateral, Test test) const;

    Gap gaps[NoGap];
    LateralRange bounds;
    f32 target = 0;
};

}  // namespace corvanta
