#include "devices/pad_port.h"

#include <algorithm>

#include "platform/pads.h"

namespace corvanta {

namespace pads = platform::pads;

namespace {

constexpr i32 slot = 0;

// The step that follows from the answer to the latest request.
template <class Step>
Step afterRequest(i32 port, Step complete, Step failed, Step busy) {
    const pads::Request answer = pads::requestState(port, slot);
    return answer == pads::Request::Complete ? complete : answer == pads::Request::Failed ? failed : busy;
}

}  // namespace

PadPort::~PadPort() { pads::closePort(port, slot); }

void PadPort::Step() {
    switch (state) {
        case State::Closed:
            if (pads::openPort(port, slot, received))
                state = State::Waiting;
            break;
        case State::Waiting:
            if (const pads::State found = pads::state(port, slot);
                found == pads::State::FindController || found == pads::State::Stable)
                state = isInWantedMode() ? State::MakingDevice : State::AskingMode;
            break;
        case State::AskingMode:
            state = pads::setMainMode(port, slot, modeOffset, true) ? State::ChangingMode : State::Waiting;
            break;
        case State::ChangingMode:
            state = afterRequest(port, State::Waiting, State::AskingMode, state);
            break;
        case State::MakingDevice:
            makeDevice();
            break;
        case State::Running:
            run();
            break;
    }
}

// When the controller isn't, modeOffset is the mode to ask for.
bool PadPort::isInWantedMode() {
    controllerId = pads::controllerId(port, slot);
    if (modeRequested) {
        if (pads::currentModeId(port, slot) == controllerId)
            return true;
        modeOffset = 0;
        fallbackMode = true;
        return false;
    }

    modeRequested = true;
    const i32 modes = pads::modeCount(port, slot);
    if (modes == 0)
        return true;
    if (modes == 3) {
        modeOffset = fallbackMode ? 0 : 1;
        return false;
    }
    modeOffset = modes - 1;  // the analogue mode
    if (pads::currentModeOffset(port, slot) != modeOffset)
        return false;
    controllerId = pads::currentModeId(port, slot);
    return true;
}

void PadPort::makeDevice() {
    modeRequested = false;
    setUp = SetUp::Pressure;
    if (controllerId != Pad::digital && controllerId != Pad::analogue) {
        state = State::Waiting;
        return;
    }
    const String id("pad(", dec(port), "/", dec(slot), ")");
    device.reset(new Pad(id, Pad::Type(controllerId), *this));
    if (device)
        state = State::Running;
}

void PadPort::run() {
    if (setUp == SetUp::Done) {
        const pads::State found = pads::state(port, slot);
        if (found == pads::State::Disconnected)
            return loseDevice(false);
        if (found == pads::State::Busy)
            return;
    } else if (!setUpActuators()) {
        return;
    }

    if (device->Read(port, slot))
        pads::setActuators(port, slot, actuators);
    else
        loseDevice(true);
}

// True when the pad can be read in this frame already.
bool PadPort::setUpActuators() {
    switch (setUp) {
        case SetUp::Pressure:
            if (!pads::hasPressure(port, slot))
                setUp = SetUp::Actuators;
            else if (pads::enablePressure(port, slot))
                setUp = SetUp::PressureAsked;
            return false;
        case SetUp::PressureAsked:
            setUp = afterRequest(port, SetUp::Actuators, SetUp::Pressure, setUp);
            return false;
        case SetUp::Actuators: {
            const i32 count = std::min(pads::actuatorCount(port, slot), 6);
            if (count == 0) {
                setUp = SetUp::Done;
                return true;
            }
            u8 places[6];
            for (u8 i = 0; i < 6; ++i)
                places[i] = i < count ? i : 255;
            if (pads::alignActuators(port, slot, places))
                setUp = SetUp::ActuatorsAsked;
            return false;
        }
        case SetUp::ActuatorsAsked:
            setUp = afterRequest(port, SetUp::Done, SetUp::Pressure, setUp);
            if (setUp == SetUp::Done) {
                vibration.emplace(*this);
                StopVibration();
            }
            return false;
        case SetUp::Done:
            break;
    }
    return true;
}

void PadPort::loseDevice(bool keepMode) {
    vibration.reset();
    device.reset();
    fallbackMode = false;
    modeRequested = keepMode;
    state = State::Waiting;
}

}  // namespace corvanta
