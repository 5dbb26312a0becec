#include "platform/pads.h"

#include <algorithm>
#include <cstring>
#include <mutex>

#include "platform/host/controllers.h"
#include "platform/host/script.h"
#include "platform/host/window.h"
#include "platform/iop/driver.h"
#include "platform/testing.h"

namespace platform::pads {
namespace {

constexpr i32 portCount = 2;
constexpr i32 digitalId = 4, analogueId = 7;
constexpr i32 modeCountOfAnalogue = 2, analogueMode = 1;  // the other mode delivers digital data
constexpr controllers::Button pressureOrder[] = {
    controllers::Right,    controllers::Left,   controllers::Up,    controllers::Down,
    controllers::Triangle, controllers::Circle, controllers::Cross, controllers::Square,
    controllers::L1,       controllers::R1,     controllers::L2,    controllers::R2};

enum class Kind { None, Digital, Analogue };

// What the game has asked of a controller.
struct Setup {
    i32 modeOffset = analogueMode;
    bool pressure = false;
    bool motors = false;
};

struct Port {
    Kind plugged = Kind::None;
    controllers::Held held{};  // what the player does with it
    bool pulled = false;       // since the game last asked for the state
    bool scripted = false;     // an input script plays it, not the host's devices

    u8* buffer = nullptr;    // the game's; null while the port is closed
    Kind kind = Kind::None;  // of the controller that the game has seen
    Setup setup{}, requested{};
    Request request = Request::Complete;
    i32 busyCalls = 0;  // until the request completes
    testing::Actuators actuators{};

    i32 delayNext = 0;  // for tests: of the next request
    bool failNext = false;

    bool isAnalogue() const { return kind == Kind::Analogue && setup.modeOffset == analogueMode; }
    bool ask(const Setup& wanted);  // false when it isn't accepted
};

std::mutex lock;
Port ports[portCount] = {{.plugged = Kind::Analogue}, {}};

// A port of the console, with the lock held while it is used.
class Access {
public:
    Access(i32 number, i32 slot)
        : guard(lock), port(number >= 0 && number < portCount && slot == 0 ? &ports[number] : nullptr) {}
    explicit operator bool() const { return port; }
    Port* operator->() const { return port; }
    Port& operator*() const { return *port; }

private:
    const std::scoped_lock<std::mutex> guard;
    Port* const port;
};

// Requests are done at once, unless a test wants to see the game wait.
bool Port::ask(const Setup& wanted) {
    if (kind == Kind::None || request == Request::Busy)
        return false;
    requested = wanted;
    busyCalls = delayNext;
    request = failNext ? Request::Failed : busyCalls > 0 ? Request::Busy : Request::Complete;
    if (request == Request::Complete)
        setup = requested;
    delayNext = 0;
    failNext = false;
    return true;
}

void followHost(i32 number, Port& port, controllers::Held (&ask)(i32)) {
    if (port.scripted || !window::open())
        return;
    port.held = ask(number);
    port.plugged = port.held.plugged ? Kind::Analogue : Kind::None;
}

// Script actions: {port, what, value}.
void plug(const script::Action& action) {
    const Access port(action.value[0], 0);
    port->pulled |= port->plugged != Kind::None;
    port->plugged = Kind(action.value[1]);
    port->held = {};
}
void pressButton(const script::Action& action) {
    Access(action.value[0], 0)->held.pressure[action.value[1]] = u8(action.value[2]);
}
void moveStick(const script::Action& action) {
    Access(action.value[0], 0)->held.stick[action.value[1]] = u8(action.value[2]);
}

template <i32 port>
bool readAction(script::Words& words, u32 field, script::Actions& actions) {
    Access(port, 0)->scripted = true;
    const std::string_view verb = words.next();
    i32 what = 0, value = 255;
    if (verb == "plug" || verb == "pull") {
        if (verb == "plug" && !words.oneOf({"digital", "analogue"}, what))
            return false;
        const Kind kind = verb == "pull" ? Kind::None : what == 0 ? Kind::Digital : Kind::Analogue;
        actions.push_back({field, plug, {port, i32(kind)}});
        return true;
    }
    if (verb == "stick") {
        if (!words.oneOf({"rx", "ry", "lx", "ly"}, what) || !words.number(0, 255, value))
            return false;
        actions.push_back({field, moveStick, {port, what, value}});
        return true;
    }
#define NAME(id, name, place) name,
    if (!words.oneOf({PAD_BUTTONS(NAME)}, what))
#undef NAME
        return false;
    if (verb == "release")
        value = 0;
    else if (verb == "pressure" ? !words.number(0, 255, value) : verb != "press" && verb != "tap")
        return false;
    actions.push_back({field, pressButton, {port, what, value}});
    if (verb == "tap")
        actions.push_back({field + 2, pressButton, {port, what, 0}});
    return true;
}

[[gnu::constructor]] void registerPads() {
    iop::registerDriver({"padman.irx", nullptr, end});
    script::registerDevice("pad0", readAction<0>);
    script::registerDevice("pad1", readAction<1>);
}

}  // namespace

bool init(i32) {
    script::update();  // a bad script is found here, at the start
    return true;
}

void end() {
    for (i32 port = 0; port < portCount; ++port)
        closePort(port, 0);
}

bool openPort(i32 number, i32 slot, void* buffer256) {
    const Access port(number, slot);
    if (!port)
        return false;
    port->buffer = static_cast<u8*>(buffer256);
    port->pulled = false;
    return true;
}

void closePort(i32 number, i32 slot) {
    const Access port(number, slot);
    if (!port)
        return;
    port->buffer = nullptr;
    port->kind = Kind::None;
}

State state(i32 number, i32 slot) {
    script::update();
    const Access port(number, slot);
    if (!port || !port->buffer)
        return State::Disconnected;
    followHost(number, *port, controllers::held);
    const Kind found = port->pulled ? Kind::None : port->plugged;
    port->pulled = false;
    if (port->kind != found) {
        port->kind = found;
        port->setup = {};
        port->request = Request::Complete;
    }
    if (found == Kind::None)
        return State::Disconnected;
    return port->request == Request::Busy ? State::Busy : State::Stable;
}

Request requestState(i32 number, i32 slot) {
    const Access port(number, slot);
    if (!port)
        return Request::Failed;
    if (port->request == Request::Busy && port->busyCalls-- == 0) {
        port->request = Request::Complete;
        port->setup = port->requested;
    }
    return port->request;
}

i32 controllerId(i32 number, i32 slot) {
    const Access port(number, slot);
    if (!port || port->kind == Kind::None)
        return 0;
    return port->isAnalogue() ? analogueId : digitalId;
}

i32 modeCount(i32 number, i32 slot) {
    const Access port(number, slot);
    return port && port->kind == Kind::Analogue ? modeCountOfAnalogue : 0;
}

i32 currentModeOffset(i32 number, i32 slot) {
    const Access port(number, slot);
    return port && port->isAnalogue() ? analogueMode : 0;
}

i32 currentModeId(i32 number, i32 slot) { return controllerId(number, slot); }

bool setMainMode(i32 number, i32 slot, i32 offset, bool) {
    const Access port(number, slot);
    if (!port || port->kind != Kind::Analogue || offset < 0 || offset >= modeCountOfAnalogue)
        return false;
    Setup wanted = port->setup;
    wanted.modeOffset = offset;
    return port->ask(wanted);
}

bool hasPressure(i32 number, i32 slot) {
    const Access port(number, slot);
    return port && port->kind == Kind::Analogue;
}

bool enablePressure(i32 number, i32 slot) {
    const Access port(number, slot);
    if (!port || port->kind != Kind::Analogue)
        return false;
    Setup wanted = port->setup;
    wanted.pressure = true;
    return port->ask(wanted);
}

i32 actuatorCount(i32 number, i32 slot) {
    const Access port(number, slot);
    return port && port->kind == Kind::Analogue ? 2 : 0;
}

bool alignActuators(i32 number, i32 slot, const u8 align[6]) {
    const Access port(number, slot);
    if (!port || port->kind != Kind::Analogue)
        return false;
    Setup wanted = port->setup;
    wanted.motors = align[0] == 0 && align[1] == 1;
    return port->ask(wanted);
}

bool setActuators(i32 number, i32 slot, const u8 values[6]) {
    const Access port(number, slot);
    if (!port || port->kind != Kind::Analogue || !port->setup.motors)
        return false;
    std::copy_n(values, 6, port->actuators.value);
    if (!port->scripted)
        controllers::rumble(number, values[0], values[1]);
    return true;
}

i32 read(i32 number, i32 slot, u8 data[32]) {
    script::update();
    const Access port(number, slot);
    if (!port || port->kind == Kind::None)
        return 0;
    followHost(number, *port, controllers::look);
    const controllers::Held& held = port->held;
    u32 released = 0xFFFF;
    for (i32 button = 0; button < controllers::buttonCount; ++button)
        released &= ~(held.pressure[button] ? 1u << button : 0u);

    i32 size = 0;
    data[size++] = 0;
    data[size++] = port->isAnalogue() ? 0x79 : 0x41;  // kind of data, and its length in 16-bit words
    data[size++] = u8(released);
    data[size++] = u8(released >> 8);
    if (port->isAnalogue()) {
        for (const u8 axis : held.stick)
            data[size++] = axis;
        for (const controllers::Button button : pressureOrder)
            data[size++] = port->setup.pressure || !held.pressure[button] ? held.pressure[button] : 255;
    }
    std::copy_n(data, size, port->buffer);
    return size;
}

}  // namespace platform::pads

namespace platform::testing {

Actuators actuators(i32 port) { return pads::Access(port, 0)->actuators; }

void delayRequests(i32 port, i32 calls) { pads::Access(port, 0)->delayNext = calls; }

void failRequest(i32 port) { pads::Access(port, 0)->failNext = true; }

}  // namespace platform::testing
