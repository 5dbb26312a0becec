#include "platform/wheels.h"

#include <algorithm>
#include <mutex>
#include <utility>

#include "platform/clock.h"
#include "platform/host/script.h"
#include "platform/host/window.h"
#include "platform/iop/driver.h"
#include "platform/iop/wheel_players.h"
#include "platform/kernel.h"
#include "platform/testing.h"

namespace platform::wheels {
namespace {

constexpr i32 plainType = 17, hatType = 18;

// A socket and the wheel on it.
struct Wheel {
    bool scripted = false;
    i32 type = 0;    // 0 when nothing is plugged
    i32 handle = 0;  // a new one with each plugging
    Report controls;
    Forces forces;

    void plug(i32 newType);
    void clearForces();
};

std::mutex lock;
constinit Wheel sockets[socketCount];
i32 lastHandle = 0, lastEffect = 0;
bool changed = false;  // since the game last asked

// The call in progress.
bool calling = false;
u64 callEnds = 0;
u64 callLength = 0;  // for tests; otherwise calls are done at once
u32 refusedCalls = 0;

void Wheel::plug(i32 newType) {
    changed |= type || newType;
    type = newType;
    handle = ++lastHandle;
    controls = {};
    clearForces();
}

void Wheel::clearForces() {
    const u32 next = forces.revision + 1;
    forces = Forces();
    forces.revision = next;
}

Wheel* findPlugged(i32 index) {
    for (Wheel& wheel : sockets)
        if (wheel.type && index-- == 0)
            return &wheel;
    return nullptr;
}

bool accept() {
    refusedCalls += calling;
    return !calling;
}

// Null when the wheel was pulled, or when a call is in progress.
Wheel* find(i32 handle) {
    const auto wheel = std::ranges::find(sockets, handle, &Wheel::handle);
    return accept() && wheel != std::end(sockets) && wheel->type ? wheel : nullptr;
}

void call() {
    calling = true;
    callEnds = callLength ? clock::microseconds() + callLength : 0;
}

// Changes an effect, if it is still there. False when the call is refused.
template <class Change>
bool changeEffect(i32 number, Change change) {
    const std::scoped_lock guard(lock);
    if (!accept())
        return false;
    call();
    for (Wheel& wheel : sockets)
        for (Forces::Effect& effect : wheel.forces.effects)
            if (effect.number == number) {
                change(effect);
                wheel.forces.revision++;
            }
    return true;
}

// Script actions: {socket, what, value}.

void plug(const script::Action& action) {
    const std::scoped_lock guard(lock);
    sockets[action.value[0]].plug(action.value[1]);
}

void moveAxis(const script::Action& action) {
    const std::scoped_lock guard(lock);
    Report& controls = sockets[action.value[0]].controls;
    const i32 value = action.value[2];
    switch (action.value[1]) {
        case 0:
            controls.steering = i16(value);
            break;
        case 1:
            controls.second = i16(value);
            break;
        case 2:
            controls.throttle = u16(value);
            break;
        case 3:
            controls.brake = u16(value);
            break;
    }
}

void pressButton(const script::Action& action) {
    const std::scoped_lock guard(lock);
    u32& buttons = sockets[action.value[0]].controls.buttons;
    const u32 bit = 1u << action.value[1];
    buttons = action.value[2] ? buttons | bit : buttons & ~bit;
}

void turnHat(const script::Action& action) {
    const std::scoped_lock guard(lock);
    sockets[action.value[0]].controls.hat = u8(action.value[1]);
}

template <i32 socket>
bool readAction(script::Words& words, u32 field, script::Actions& actions) {
    {
        const std::scoped_lock guard(lock);
        if (!std::exchange(sockets[socket].scripted, true) && sockets[socket].type)
            sockets[socket].plug(0);  // pulls the host's wheel
    }
    const std::string_view verb = words.next();
    i32 what = 0;
    if (verb == "plug" || verb == "pull") {
        if (verb == "plug" && !words.number(plainType, hatType, what))
            return false;
        actions.push_back({field, plug, {socket, what}});
        return true;
    }
    if (verb == "axis") {
        f32 value;
        if (!words.number(0, 3, what) || !words.number(what < 2 ? -1.0f : 0.0f, 1.0f, value))
            return false;
        actions.push_back({field, moveAxis, {socket, what, i32(value * (what < 2 ? 32767 : 65535))}});
        return true;
    }
    if (verb == "hat") {
        if (!words.number(0, 8, what))
            return false;
        actions.push_back({field, turnHat, {socket, what}});
        return true;
    }
    if ((verb != "press" && verb != "release") || !words.number(0, 31, what))
        return false;
    actions.push_back({field, pressButton, {socket, what, verb == "press"}});
    return true;
}

void stop() {
    const std::scoped_lock guard(lock);
    for (Wheel& wheel : sockets)
        wheel.clearForces();
}

[[gnu::constructor]] void registerWheels() {
    iop::registerDriver({"lgdevw.irx", nullptr, stop});
    script::registerDevice("wheel0", readAction<0>);
    script::registerDevice("wheel1", readAction<1>);
}

}  // namespace

bool enumHint() {
    script::update();
    const std::scoped_lock guard(lock);
    return std::exchange(changed, false);
}

i32 enumerate(i32 index) {
    script::update();
    window::open();  // which finds the host's wheels
    const std::scoped_lock guard(lock);
    const Wheel* const wheel = findPlugged(index);
    return wheel ? wheel->type : 0;
}

i32 open(i32 index) {
    const std::scoped_lock guard(lock);
    const Wheel* const wheel = findPlugged(index);
    return accept() && wheel ? wheel->handle : -1;
}

void close(i32 handle) {
    const std::scoped_lock guard(lock);
    if (Wheel* const wheel = find(handle))
        wheel->clearForces();
}

i32 getProperty(i32 handle, Property property) {
    const std::scoped_lock guard(lock);
    const Wheel* const wheel = find(handle);
    if (!wheel)
        return -1;
    return property == Property::Centring ? wheel->forces.centring : wheel->forces.strength;
}

void setProperty(i32 handle, Property property, i32 value) {
    const std::scoped_lock guard(lock);
    Wheel* const wheel = find(handle);
    if (!wheel)
        return;
    if (property == Property::Centring)
        wheel->forces.centring = value;
    else
        wheel->forces.strength = std::clamp(value, 0, 100);
    wheel->forces.revision++;
}

i32 downloadEffect(i32 handle, const ForceEffect& effect) {
    const std::scoped_lock guard(lock);
    Wheel* const wheel = find(handle);
    if (!wheel)
        return -1;
    const auto free = std::ranges::find(wheel->forces.effects, 0, &Forces::Effect::number);
    if (free == std::end(wheel->forces.effects))
        return -1;
    *free = {.number = ++lastEffect, .force = effect};
    wheel->forces.revision++;
    return free->number;
}

bool readMulti(std::span<const i32> handles, Report* reports) {
    script::update();
    const std::scoped_lock guard(lock);
    if (!accept())
        return false;
    for (const i32 handle : handles) {
        if (const Wheel* const wheel = find(handle))
            *reports = wheel->controls;
        reports++;
    }
    call();
    return true;
}

bool updateEffect(i32 effect, const ForceEffect& force) {
    return changeEffect(effect, [&](Forces::Effect& changing) { changing.force = force; });
}

bool startEffect(i32 effect) {
    return changeEffect(effect, [](Forces::Effect& starting) {
        starting.running = true;
        starting.starts++;
    });
}

bool stopEffect(i32 effect) {
    return changeEffect(effect, [](Forces::Effect& stopping) { stopping.running = false; });
}

bool idle(bool wait) {
    for (;;) {
        u64 rest = 0;
        {
            const u64 now = clock::microseconds();
            const std::scoped_lock guard(lock);
            if (now >= callEnds) {
                calling = false;
                return true;
            }
            rest = callEnds - now;
        }
        if (!wait)
            return false;
        kernel::sleep(rest);
    }
}

void plugHostWheel(i32 socket, bool plugged) {
    const std::scoped_lock guard(lock);
    if (!sockets[socket].scripted)
        sockets[socket].plug(plugged ? hatType : 0);
}

void turnHostWheel(i32 socket, const Report& controls) {
    const std::scoped_lock guard(lock);
    if (!sockets[socket].scripted)
        sockets[socket].controls = controls;
}

bool hostForces(i32 socket, Forces& forces) {
    const std::scoped_lock guard(lock);
    if (forces.revision == sockets[socket].forces.revision || sockets[socket].scripted)
        return false;
    forces = sockets[socket].forces;
    return true;
}

}  // namespace platform::wheels

namespace platform::testing {

std::vector<WheelEffect> wheelEffects(i32 wheel) {
    const std::scoped_lock guard(wheels::lock);
    std::vector<WheelEffect> effects;
    for (const wheels::Forces::Effect& effect : wheels::sockets[wheel].forces.effects)
        if (effect.number)
            effects.push_back({effect.force, effect.running});
    return effects;
}

void slowWheels(u64 microseconds) {
    const std::scoped_lock guard(wheels::lock);
    wheels::callLength = microseconds;
}

u32 refusedWheelCalls() {
    const std::scoped_lock guard(wheels::lock);
    return wheels::refusedCalls;
}

}  // namespace platform::testing
