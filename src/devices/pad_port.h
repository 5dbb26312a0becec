#pragma once

#include <memory>
#include <optional>

#include "devices/pad.h"

namespace corvanta {

// One controller port. It finds, sets up and reads the controller in steps, one a frame, and never waits: a
// request that is refused or fails is repeated.
class PadPort {
public:
    explicit PadPort(i32 portNumber) : port(portNumber) {}
    ~PadPort();
    PadPort(const PadPort&) = delete;
    PadPort& operator=(const PadPort&) = delete;

    void Step();

    // These take effect when the pad is next read.
    void SetSmallMotor(bool on) { actuators[0] = on ? 255 : 0; }
    void SetLargeMotor(u8 level) { actuators[1] = level; }
    void StopVibration() { actuators[0] = actuators[1] = 0; }

    PadVibration* GetVibration() { return vibration ? &*vibration : nullptr; }

private:
    enum class State { Closed, Waiting, AskingMode, ChangingMode, MakingDevice, Running };
    enum class SetUp { Pressure, PressureAsked, Actuators, ActuatorsAsked, Done };

    bool isInWantedMode();
    void makeDevice();
    void run();
    bool setUpActuators();
    void loseDevice(bool keepMode);

    const i32 port;
    State state = State::Closed;
    SetUp setUp = SetUp::Pressure;  // in state Running
    bool modeRequested = false;     // this controller has been looked at
    bool fallbackMode = false;      // the controller refused its mode, so it is asked for mode 0
    i32 modeOffset = 0;             // to ask for, in the controller's table of modes
    i32 controllerId = 0;           // of the mode in force

    std::unique_ptr<Pad> device;
    std::optional<PadVibration> vibration;  // once the actuators are set up
    u8 actuators[6] = {};                   // small motor 0 or 255, large motor 0 to 255
    u8 received[256] = {};                  // the driver's buffer
};

}  // namespace corvanta
