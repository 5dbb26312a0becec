#pragma once

#include <optional>

#include "core/published.h"
#include "core/subscription.h"
#include "devices/input_device.h"
#include "physics/car/car_control_block.h"
#include "physics/car/car_dynamics_state.h"
#include "world/controller_entry.h"

namespace corvanta {

// Reads a player's controller once a frame and publishes it under the name of his car plus ".playerinput".
// The controller's motors or forces let him feel that car.
class ViewInput {
public:
    ViewInput(StringRef carName, const ControllerEntry& entry);  // the entry must outlive this
    ~ViewInput();

    void SetCar(StringRef carName);  // empty: none
    void SetViewport(const ControllerEntry& entry);

    // While input isn't allowed, the player can only pause and accept.
    void Update(bool inputAllowed);
    void Pause();  // pedals, steering, motors and forces are let go until an update that allows input
    void ShareWithMenu(bool on) { menuHasButtons = on; }  // beneath a menu he still steers and uses pedals

    InputDevice* GetDeviceState() const { return InputDevice::Find(controller->device); }  // null: missing
    const CarControlBlock& Controls() const { return controls; }

private:
    struct Car {
        explicit Car(StringRef name);

        Published<CarControlBlock> input;
        Subscription<CarDynamicsState> dynamics;
    };

    u32 ReadButtons(const InputDevice& device) const;
    void ReadPad(const InputDevice& pad);
    f32 SteerPad(const InputDevice& pad);
    void SetPedalsAndSteering(f32 throttle, f32 brake, f32 steering);
    void Publish();

    void GiveFeedback(InputDevice& device);
    void StopFeedback();

    const ControllerEntry* controller;
    std::optional<Car> car;
    CarControlBlock controls;
    f32 buttonSteering = 0;  // -1 to 1, where the left and right buttons have turned the wheel
    bool givesForces = false;
    bool menuHasButtons = false;
    u32 menusButtons = 0;  // ignored by the car until they are pressed again
};

}  // namespace corvanta
