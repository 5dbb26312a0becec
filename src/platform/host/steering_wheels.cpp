#include "platform/host/steering_wheels.h"

#include <SDL.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>

#include "platform/host/force_effects.h"
#include "platform/iop/wheel_players.h"
#include "platform/settings.h"

namespace platform::steering_wheels {
namespace {

using wheels::Forces;
using wheels::Report;

enum Axis { Steering, Throttle, Brake, axisCount };
constexpr i32 buttonCount = 12, firstButton = 16;

// An effect as the host plays it.
struct Playing {
    Forces::Effect effect;
    i32 haptic = -1;  // the host's number
};

struct HostWheel {
    SDL_Joystick* joystick = nullptr;
    SDL_Haptic* haptic = nullptr;     // null when there is no motor
    i32 releasedEnd[axisCount] = {};  // the end at which a pedal rests; 0 until it has moved
    Forces forces;
    Playing playing[wheels::mostEffects];
} hosts[wheels::socketCount];

// Wheels that found no free socket before may take one now.
void fillSockets() {
    for (i32 socket = 0; socket < wheels::socketCount; socket++) {
        HostWheel& host = hosts[socket];
        for (i32 i = 0; i < SDL_NumJoysticks() && !host.joystick; i++) {
            if (!isWheel(i) || SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(i)))
                continue;
            host.joystick = SDL_JoystickOpen(i);
            if (!host.joystick)
                continue;
            if (SDL_InitSubSystem(SDL_INIT_HAPTIC) == 0)
                host.haptic = SDL_HapticOpenFromJoystick(host.joystick);
            wheels::plugHostWheel(socket, true);
        }
    }
}

void remove(SDL_JoystickID id) {
    for (HostWheel& host : hosts) {
        if (!host.joystick || host.joystick != SDL_JoystickFromInstanceID(id))
            continue;
        wheels::plugHostWheel(i32(&host - hosts), false);
        if (host.haptic)
            SDL_HapticClose(host.haptic);
        SDL_JoystickClose(host.joystick);
        host = HostWheel();
    }
}

// The first movement of a pedal shows at which end it rests: before that, some wheels report a wrong
// position.
u16 pedal(HostWheel& host, Axis axis) {
    const i16 now = SDL_JoystickGetAxis(host.joystick, axis);
    i32& end = host.releasedEnd[axis];
    i16 first = now;
    SDL_JoystickGetAxisInitialState(host.joystick, axis, &first);
    if (end == 0 && now != first)
        end = now < 0 ? SDL_JOYSTICK_AXIS_MIN : SDL_JOYSTICK_AXIS_MAX;
    return end ? u16(std::abs(now - end)) : 0;
}

Report read(HostWheel& host) {
    constexpr u8 centred = 8;
    constexpr u8 hats[16] = {centred, 0, 2,       1,       4, centred, 3,       centred,
                             6,       7, centred, centred, 5, centred, centred, centred};  // by SDL's bits
    Report now;
    now.steering = std::max<i16>(SDL_JoystickGetAxis(host.joystick, Steering), -32767);
    now.throttle = pedal(host, Throttle);
    now.brake = pedal(host, Brake);
    now.hat = hats[SDL_JoystickGetHat(host.joystick, 0) & 15];
    for (i32 button = 0; button < buttonCount; button++)
        now.buttons |= u32(SDL_JoystickGetButton(host.joystick, button)) << (firstButton + button);
    return now;
}

void play(SDL_Haptic* haptic, Playing& playing, const Forces::Effect& wanted) {
    SDL_HapticEffect effect = hapticEffect(wanted.force);
    if (playing.effect.number != wanted.number) {
        if (playing.haptic >= 0)
            SDL_HapticDestroyEffect(haptic, playing.haptic);
        playing = {{}, wanted.number ? SDL_HapticNewEffect(haptic, &effect) : -1};
    } else if (playing.effect.force != wanted.force && playing.haptic >= 0) {
        SDL_HapticUpdateEffect(haptic, playing.haptic, &effect);
    }
    if (playing.haptic >= 0) {
        if (wanted.running && wanted.starts != playing.effect.starts)
            SDL_HapticRunEffect(haptic, playing.haptic, 1);
        if (!wanted.running && playing.effect.running)
            SDL_HapticStopEffect(haptic, playing.haptic);
    }
    playing.effect = wanted;
}

void feel(HostWheel& host) {
    if (!wheels::hostForces(i32(&host - hosts), host.forces) || !host.haptic)
        return;
    SDL_HapticSetAutocenter(host.haptic, host.forces.centring ? host.forces.strength : 0);
    for (i32 i = 0; i < wheels::mostEffects; i++)
        play(host.haptic, host.playing[i], host.forces.effects[i]);
}

}  // namespace

bool isWheel(i32 joystick) {
    const char* const wanted = settings::text(settings::Key::Wheel);
    if (std::strcmp(wanted, "none") == 0)
        return false;
    if (SDL_JoystickGetDeviceType(joystick) == SDL_JOYSTICK_TYPE_WHEEL)
        return true;
    const char* const name = SDL_JoystickNameForIndex(joystick);
    return std::strcmp(wanted, "auto") != 0 && name && strcasestr(name, wanted);
}

void handle(const SDL_Event& event) {
    if (event.type == SDL_JOYDEVICEREMOVED)
        remove(event.jdevice.which);
    if (event.type == SDL_JOYDEVICEADDED || event.type == SDL_JOYDEVICEREMOVED)
        fillSockets();
}

void update() {
    for (HostWheel& host : hosts)
        if (host.joystick) {
            wheels::turnHostWheel(i32(&host - hosts), read(host));
            feel(host);
        }
}

void release() {
    for (HostWheel& host : hosts)
        if (host.haptic)
            SDL_HapticSetAutocenter(host.haptic, Forces().strength);
}

}  // namespace platform::steering_wheels
