#include "ai/ai_driver_variability.h"

#include "ai/line_maths.h"
#include "database/driver.h"
#include "world/seeded_draw.h"

namespace corvanta {
namespace {

struct VariabilityChannel {
    f32 unit;             // its amplitude for the worst driver
    f32 seconds;          // that the value takes to move by one unit
    f32 Driver::*rating;  // the better it and his consistency, the smaller the value; null: neither counts
    bool isSigned = false;
};

constexpr VariabilityChannel variabilityChannels[AIDriverVariability::channelCount] = {
    {0.46051702f, 5, &Driver::aggression},
    {0.3453878f, 5, &Driver::aggression},
    {2.3025851f, 5, &Driver::confidence},
    {0.46051702f, 0.5f, &Driver::skill, true},
    {2.3025851f, 5, &Driver::skill},
    {2.3025851f, 5, &Driver::skill},
    {0.85f, 5, nullptr},
};

// From the lower half of a Rayleigh distribution: at most 1.18 times the amplitude.
f32 drawFlaw(f32 amplitude, bool isSigned) {
    const f32 draw = SeededDraw() - 0.5f;
    const f32 flaw = amplitude * std::sqrt(-2 * std::log(1 - std::abs(draw)));
    return isSigned && draw < 0 ? -flaw : flaw;
}

}  // namespace

AIDriverVariability::AIDriverVariability(const Driver* driver, int difficulty, int laps) {
    constexpr f32 spreadOfDifficulty[] = {0.8f, 0.6f, 0.4f, 0.2f};
    const auto spread = [&](f32 Driver::*rating) {
        const f32 shortfall = driver ? 1 - platform::saturate(driver->*rating) / 100 : 0;
        return std::clamp(spreadOfDifficulty[std::clamp(difficulty, 0, 3)] + shortfall, 0.0f, 1.0f);
    };
    const f32 lapFloor = std::clamp(spread(&Driver::confidence) * 0.01f * f32(laps), 0.0f, 1.0f);
    for (int i = 0; i < channelCount; i++) {
        const VariabilityChannel& channel = variabilityChannels[i];
        const f32 scale =
            channel.rating ? std::max((spread(channel.rating) + spread(&Driver::consistency)) / 2, lapFloor)
                           : 1;
        targets[i] = drawFlaw(scale * channel.unit, channel.isSigned);
    }
}

void AIDriverVariability::Step(f32 dt) {
    if (values == targets)
        return;
    for (int i = 0; i < channelCount; i++) {
        const VariabilityChannel& channel = variabilityChannels[i];
        values[i] = MoveTowards(values[i], targets[i], channel.unit * dt / channel.seconds);
    }
}

void AIDriverVariability::BringIntoRange() {
    for (int i = 0; i < channelCount; i++) {
        const f32 most = 2 * variabilityChannels[i].unit, least = variabilityChannels[i].isSigned ? -most : 0;
        for (f32* const flaw : {&values[i], &targets[i]})
            *flaw = std::clamp(platform::saturate(*flaw), least, most);
    }
}

}  // namespace corvanta
