#include "devices/wheels/wheel_port.h"

namespace corvanta {

namespace wheels = platform::wheels;
using wheels::ForceEffect;

namespace {

// Endless, and at full strength.
constexpr ForceEffect newEffects[ForceEffect::kindCount] = {
    {ForceEffect::Constant, {-1, 0, 255, 90, 0, 0, 0, 255}},
    {ForceEffect::Ramp, {-1, 0, 25, 255, 90}},
    {ForceEffect::Square, {-1, 0, 255, 90, 50, 0, 100, 0, 0, 0, 255}},
    {ForceEffect::Sine, {-1, 0, 255, 90, 50, 0, 100, 0, 0, 0, 255}},
    {ForceEffect::Triangle, {-1, 0, 255, 90, 50, 0, 100, 0, 0, 0, 255}},
    {ForceEffect::SawUp, {-1, 0, 255, 90, 50, 0, 100, 0, 0, 0, 255}},
    {ForceEffect::SawDown, {-1, 0, 255, 90, 50, 0, 100, 0, 0, 0, 255}},
    {ForceEffect::Spring, {-1, 0, 0, 0, 255, 255, 50, 50}},
};

}  // namespace

int WheelPort::CreateEffect(int kind) {
    if (!device || kind < 0 || kind >= ForceEffect::kindCount || effectCount == WheelOperations::maxEffects)
        return -1;
    const ScopedLock library(queue.libraryLock);
    wheels::idle(true);
    const i32 created = wheels::downloadEffect(handle, newEffects[kind]);
    if (created < 0)
        return -1;
    const ScopedLock hold(queue.queueLock);
    effects[effectCount] = {created, newEffects[kind]};
    return effectCount++;
}

void WheelPort::SetEffect1(int slot, i32 length) { change(slot, {{0, length}}); }

void WheelPort::SetEffect2(int slot, i32 a, i32 b) { change(slot, {{2, a}, {3, b}}); }

void WheelPort::SetEffect5(int slot, i32 a, i32 b, i32 c, i32 d, i32 e) {
    change(slot, {{2, a}, {3, b}, {4, c}, {5, d}, {6, e}});
}

// The arguments for the right side come before those for the left.
void WheelPort::SetEffect6(int slot, i32 a, i32 b, i32 c, i32 d, i32 e, i32 f) {
    change(slot, {{2, a}, {3, b}, {5, c}, {4, d}, {7, e}, {6, f}});
}

void WheelPort::change(int slot, std::initializer_list<Change> changes) {
    const ScopedLock hold(queue.queueLock);
    if (!hasEffect(slot))
        return;
    for (const auto& [parameter, value] : changes)
        effects[slot].force.parameter[parameter] = value;
    queue.operations.Ask(WheelOperations::Update, number, slot);
}

void WheelPort::ask(WheelOperations::Kind kind, int slot) {
    const ScopedLock hold(queue.queueLock);
    if (hasEffect(slot))
        queue.operations.Ask(kind, number, slot);
}

void WheelPort::SetProperty2(bool on) {
    if (!device)
        return;
    const ScopedLock library(queue.libraryLock);
    wheels::idle(true);
    if (wheels::getProperty(handle, wheels::Property::Centring) != on)
        wheels::setProperty(handle, wheels::Property::Centring, on);
}

void WheelPort::SetProperty3(i32 percent) {
    if (!device)
        return;
    const ScopedLock library(queue.libraryLock);
    wheels::idle(true);
    wheels::setProperty(handle, wheels::Property::Strength, percent);
}

bool WheelPort::Open(i32 deviceType, i32 driverHandle) {
    if (driverHandle < 0)
        return false;
    device.reset(new Wheel(String("wheel(", dec(number), "/0)"), deviceType, forceFeedback));
    if (!device)
        return false;
    handle = driverHandle;
    wheels::setProperty(handle, wheels::Property::Centring, false);
    return true;
}

void WheelPort::Close() {
    if (!device)
        return;
    device.reset();
    wheels::close(handle);
    handle = 0;
    effectCount = 0;
}

}  // namespace corvanta
