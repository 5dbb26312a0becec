#pragma once

#include <vector>

#include "platform/types.h"

namespace corvanta {

// A trapezoid: membership rises from a to b, is 1 from b to c, and falls to 0 at d.
struct FuzzySet {
    f32 Membership(f32 x) const;

    f32 a = 0, b = 0, c = 0, d = 0;
};

// Rules of the form "if this input is in that set, the output is this value". An output is the mean of such
// values, weighted by how strongly their rules apply. Inputs and outputs are floats of the engine's user.
class FuzzyEngine {
public:
    FuzzyEngine() = default;
    FuzzyEngine(const FuzzyEngine&) = delete;
    FuzzyEngine& operator=(const FuzzyEngine&) = delete;

    void AddOutput(f32& result);
    int AddSingleton(f32 value);  // of the latest output; returns its number
    void AddRule(const f32& input, const FuzzySet& set, int singleton);

    void Evaluate();

private:
    struct Rule {
        const f32* input;
        FuzzySet set;
        int singleton;
    };
    struct Singleton {
        f32 value, strength;
    };
    struct Output {
        f32* result;
        int first, end;  // its range in `singletons`
    };

    std::vector<Rule> rules;
    std::vector<Singleton> singletons;
    std::vector<Output> outputs;
};

}  // namespace corvanta
