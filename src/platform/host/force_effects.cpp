#include "platform/host/force_effects.h"

#include <algorithm>

namespace platform {
namespace {

using wheels::ForceEffect;

constexpr i32 strongest = 255, hostStrongest = 32767, hostWidest = 65535;

i16 level(i32 strength) {
    return i16(std::clamp(strength, -strongest, strongest) * hostStrongest / strongest);
}
u16 width(i32 strength) { return u16(std::clamp(strength, 0, strongest) * hostWidest / strongest); }
i32 percent(i32 share) { return std::clamp(share, 0, 100); }
u16 milliseconds(i32 time) { return u16(std::clamp(time, 0, 65535)); }

// The host names the side that a force comes from, the console the side that it goes to.
SDL_HapticDirection direction(i32 degrees) {
    SDL_HapticDirection from{};
    from.type = SDL_HAPTIC_POLAR;
    from.dir[0] = ((degrees + 180) % 360 + 360) % 360 * 100;
    return from;
}

// Sets what all kinds of the host's effects begin with, except for the direction.
template <class Effect>
void setTimes(Effect& effect, const ForceEffect& force) {
    effect.length = force.parameter[0] < 0 ? SDL_HAPTIC_INFINITY : u32(force.parameter[0]);
    effect.delay = milliseconds(force.parameter[1]);
}

SDL_HapticConstant constant(const ForceEffect& force) {
    SDL_HapticConstant effect{};
    effect.type = SDL_HAPTIC_CONSTANT;
    setTimes(effect, force);
    effect.level = level(force.parameter[2]);
    effect.direction = direction(force.parameter[3]);
    return effect;
}

SDL_HapticRamp ramp(const ForceEffect& force) {
    SDL_HapticRamp effect{};
    effect.type = SDL_HAPTIC_RAMP;
    setTimes(effect, force);
    effect.start = level(force.parameter[2]);
    effect.end = level(force.parameter[3]);
    effect.direction = direction(force.parameter[4]);
    return effect;
}

SDL_HapticPeriodic wave(const ForceEffect& force) {
    constexpr u16 shapes[] = {SDL_HAPTIC_SINE,  // the host has no square wave
                              SDL_HAPTIC_SINE, SDL_HAPTIC_TRIANGLE, SDL_HAPTIC_SAWTOOTHUP,
                              SDL_HAPTIC_SAWTOOTHDOWN};
    SDL_HapticPeriodic effect{};
    effect.type = shapes[force.kind - ForceEffect::Square];
    setTimes(effect, force);
    effect.magnitude = i16(level(force.parameter[2]) * percent(force.parameter[6]) / 100);
    effect.direction = direction(force.parameter[3]);
    effect.period = milliseconds(force.parameter[4]);
    effect.phase = u16((force.parameter[5] % 360 + 360) % 360 * 100);
    return effect;
}

SDL_HapticCondition spring(const ForceEffect& force) {
    SDL_HapticCondition effect{};
    effect.type = SDL_HAPTIC_SPRING;
    setTimes(effect, force);
    effect.center[0] = level(force.parameter[2]);
    effect.deadband[0] = width(force.parameter[3]);
    effect.left_sat[0] = width(force.parameter[4]);
    effect.right_sat[0] = width(force.parameter[5]);
    effect.left_coeff[0] = i16(percent(force.parameter[6]) * hostStrongest / 100);
    effect.right_coeff[0] = i16(percent(force.parameter[7]) * hostStrongest / 100);
    return effect;
}

}  // namespace

SDL_HapticEffect hapticEffect(const ForceEffect& force) {
    SDL_HapticEffect effect{};
    switch (force.kind) {
        case ForceEffect::Constant:
            effect.constant = constant(force);
            break;
        case ForceEffect::Ramp:
            effect.ramp = ramp(force);
            break;
        case ForceEffect::Spring:
            effect.condition = spring(force);
            break;
        default:
            effect.periodic = wave(force);
    }
    return effect;
}

}  // namespace platform
