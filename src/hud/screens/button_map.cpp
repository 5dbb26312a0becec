#include "hud/screens/button_map.h"

#include "cameras/replay_director.h"
#include "devices/controller_kind.h"
#include "world/client_options.h"

namespace corvanta {
namespace {

using ButtonTable = std::array<Button, 16>;

constexpr ButtonTable padButtons = {
    buttonLeft,   buttonRight, buttonUp, buttonDown, buttonCross, buttonCircle, buttonTriangle, buttonStart,
    buttonSelect, buttonL1,    buttonL2, buttonR1,   buttonR2,    buttonCircle, buttonL1,       buttonL2};

// For wheels with few buttons. `buttonSpare` is never down.
constexpr ButtonTable smallWheelButtons = {buttonLeft,     buttonRight,  buttonUp,    buttonDown,
                                           buttonTriangle, buttonSpare,  buttonStart, buttonTriangle,
                                           buttonSelect,   buttonL1,     buttonL2,    buttonR1,
                                           buttonR2,       buttonCircle, buttonSpare, buttonSpare};

constexpr const ButtonTable* tablesByControllerKind[] = {&padButtons, &smallWheelButtons, &padButtons};

std::array<ButtonMap, ClientOptions::maxPlayers> freshButtonMaps() {
    return {ButtonMap(0), ButtonMap(1), ButtonMap(2), ButtonMap(3)};
}
auto buttonMaps = freshButtonMaps();

}  // namespace

ButtonMap::ButtonMap(int playerIndex) : player(playerIndex), table(&padButtons) {}

void ButtonMap::ResetAll() { buttonMaps = freshButtonMaps(); }
ButtonMap& ButtonMap::GetCurrent() { return buttonMaps[0]; }

const InputDevice* ButtonMap::Refresh() {
    const ReplayDirector* const director = ReplayDirector::OfView(player);
    const InputDevice* const device = director ? director->Input().GetDeviceState() : nullptr;
    if (const int kind = device ? controllerKind(device->name) : -1; kind >= 0)
        table = tablesByControllerKind[kind];
    return device;
}

bool ButtonMap::JustPressed(LogicalButton button) {
    const InputDevice* const device = Refresh();
    return device && Get(button) != buttonSpare && device->JustPressed(Get(button));
}

bool ButtonMap::IsHeld(LogicalButton button) {
    const InputDevice* const device = Refresh();
    return device && Get(button) != buttonSpare && device->buttons >> Get(button) & 1;
}

bool ButtonMap::AnyHeld() {
    const InputDevice* const device = Refresh();
    return device && device->buttons != 0;
}

}  // namespace corvanta
