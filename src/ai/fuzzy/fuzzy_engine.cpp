#include "ai/fuzzy/fuzzy_engine.h"

#include <algorithm>
#include <cmath>

namespace corvanta {

f32 FuzzySet::Membership(f32 x) const {
    constexpr f32 leastWidth = 0.0001f;
    const auto edge = [=](f32 distance, f32 width) {
        return distance / (std::abs(width) < leastWidth ? leastWidth : width);
    };
    if (!(x >= a && x <= d))
        return 0;
    if (x >= b && x < c)
        return 1;
    if (x <= b)
        return edge(x - a, b - a);
    return std::abs(c - x) < leastWidth ? 1 : edge(d - x, d - c);
}

void FuzzyEngine::AddOutput(f32& result) {
    const int next = int(singletons.size());
    outputs.push_back({&result, next, next});
}

int FuzzyEngine::AddSingleton(f32 value) {
    singletons.push_back({value, 0});
    return outputs.back().end++;
}

void FuzzyEngine::AddRule(const f32& input, const FuzzySet& set, int singleton) {
    rules.push_back({&input, set, singleton});
}

void FuzzyEngine::Evaluate() {
    for (const Rule& rule : rules)
        if (const f32 strength = rule.set.Membership(*rule.input); strength > 0)
            singletons[rule.singleton].strength = std::max(singletons[rule.singleton].strength, strength);

    for (const Output& output : outputs) {
        f32 weighted = 0, total = 0;
        for (int i = output.first; i < output.end; i++) {
            Singleton& singleton = singletons[i];
            if (singleton.strength == 0)
                continue;
            weighted += singleton.strength * singleton.value;
            total += singleton.strength;
            singleton.strength = 0;  // for the next evaluation
        }
        *output.result = total == 0 ? 0 : weighted / total;
    }
}

}  // namespace corvanta
