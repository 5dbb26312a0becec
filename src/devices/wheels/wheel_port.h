#pragma once

#include <initializer_list>
#include <memory>

#include "core/semaphore.h"
#include "devices/wheels/wheel.h"
#include "devices/wheels/wheel_operations.h"

namespace corvanta {

// What the frame shares with the thread that calls the driver.
struct WheelQueue {
    Semaphore libraryLock{Semaphore::Type::Mutex};  // over calls to the driver; taken before the other lock
    Semaphore queueLock{Semaphore::Type::Mutex};    // over the operations and the effects of all ports
    WheelOperations operations;
};

// A place for a wheel, with the wheel's force effects. What the game changes here is sent to the wheel later,
// so that no frame waits; only CreateEffect and the properties call the driver at once. Without a wheel, and
// for slots without an effect, nothing happens.
class WheelPort {
public:
    struct Effect {
        i32 number;  // the driver's
        platform::wheels::ForceEffect force;
    };

    WheelPort(int portNumber, WheelQueue& sharedQueue) : number(portNumber), queue(sharedQueue) {}
    WheelPort(const WheelPort&) = delete;
    WheelPort& operator=(const WheelPort&) = delete;

    int CreateEffect(int kind);  // one of ForceEffect::Kind; the slot, or -1 when the wheel takes no more
    void SetEffect1(int slot, i32 length);
    void SetEffect2(int slot, i32 a, i32 b);
    void SetEffect5(int slot, i32 a, i32 b, i32 c, i32 d, i32 e);
    void SetEffect6(int slot, i32 a, i32 b, i32 c, i32 d, i32 e, i32 f);
    void StartEffect(int slot) { ask(WheelOperations::Start, slot); }
    void StopEffect(int slot) { ask(WheelOperations::Stop, slot); }
    void SetProperty2(bool on);      // the wheel's own centring spring
    void SetProperty3(i32 percent);  // strength of the centring spring
    int GetEffectCount() const { return effectCount; }

    // For the manager.
    bool Open(i32 deviceType, i32 driverHandle);  // false for a bad handle or without room for the device
    void Close();
    i32 GetHandle() const { return handle; }
    const Effect& GetEffect(int slot) const { return effects[slot]; }
    void Read(const platform::wheels::Report& report) { device->Read(report); }

private:
    struct Change {
        int parameter;
        i32 value;
    };
    bool hasEffect(int slot) const { return slot >= 0 && slot < effectCount; }
    void change(int slot, std::initializer_list<Change> changes);
    void ask(WheelOperations::Kind kind, int slot);

    const int number;
    WheelQueue& queue;
    i32 handle = 0;
    std::unique_ptr<Wheel> device;
    WheelForceFeedback forceFeedback{*this};
    int effectCount = 0;
    Effect effects[WheelOperations::maxEffects] = {};
};

}  // namespace corvanta
