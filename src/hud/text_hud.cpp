#include "hud/text_hud.h"

#include <algorithm>

#include "cameras/replay_director.h"
#include "hud/hud_element.h"
#include "hud/online_status.h"
#include "platform/numbers.h"
#include "ui/draw/time_texts.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

constexpr i32 textHudTop = 32, textHudPitch = 14;
constexpr int longestClientName = 32;

i32 wholeMilliseconds(f32 seconds) { return platform::truncToInt(seconds * 1000); }

ShortText lapTimeOrDashes(bool known, f32 seconds) {
    return known ? formatTimeShort(seconds) : ShortText("--:--.---");
}

}  // namespace

TextHUD::TextHUD(const ReplayDirector& viewDirector) : SceneObject(RL_HUD, renders), director(viewDirector) {
    Setup2D();
    clientLine.reserve(TextPrinter::longestText);
}

void TextHUD::Render(SceneView*) {
    if (!OnlineStatus::get().isMaster() || network->masterState != MasterState::Lobby)
        return;
    Begin2D();
    if (const CarModel* const car = director.ViewedCar())
        drawReadouts(*car);
    drawNetwork();
    End2D();
}

void TextHUD::drawReadouts(const CarModel& car) const {
    constexpr i32 labelX = 360, valueX = labelX + 100;
    const CarLogicState& logic = *car.logic;
    const bool inMiles = HUDOptionsOf(director.Controller()).InMiles();
    const std::pair<StringRef, ShortText> readouts[] = {
        {"SPEED", ShortText("%d%s", HUDSpeed(car, inMiles), inMiles ? " MPH" : " KMH")},
        {"GEAR", HUDGear(car)},
        {"LAP", ShortText("%d/%d", logic.laps + 1, race->lapTotal)},
        {"POSITION", ShortText("%d/%d", logic.racePosition + 1, race->carCount)},
        {"LAPTIME", lapTimeOrDashes(logic.currentLap.HasStarted(), HUDClock() - logic.currentLap.start)},
        {"LAST LAP", lapTimeOrDashes(logic.lastLap.lap != LapTimes::none, logic.lastLap.lap)},
    };
    i32 y = textHudTop;
    for (const auto& [label, value] : readouts) {
        print(labelX, y, label);
        print(valueX, y, value);
        y += textHudPitch;
    }
}

void TextHUD::drawNetwork() {
    constexpr i32 labelX = 10, valueX = labelX + 130, promptY = textHudTop - 20, clientsY = textHudTop + 30;
    const OnlineStatus& status = OnlineStatus::get();
    print(labelX, promptY, "MASTER: PRESS SELECT TO START RACE");
    print(labelX, textHudTop, "SESSION TIME: ");
    print(valueX, textHudTop, ShortText("%d", platform::truncToInt(status.sessionTime())));
    print(labelX, textHudTop + textHudPitch, "GAS LATENCY: ");
    print(valueX, textHudTop + textHudPitch, ShortText("%02d", wholeMilliseconds(status.routerLatency())));

    int line = 0;
    for (int slot = 0; slot < OnlineStatus::clientSlots; slot++)
        if (const std::optional<OnlineStatus::Client> client = status.client(slot)) {
            clientLine = ShortText("%02d: ", line + 1);
            clientLine += client->name.slice(0, std::min(client->name.length, longestClientName));
            clientLine.makeUpperLatin1();
            clientLine += ShortText(", PING: %02d", wholeMilliseconds(client->ping));
            print(labelX, clientsY + line * textHudPitch, clientLine);
            line++;
        }
}

// Prints the text with a black outline.
void TextHUD::print(i32 x, i32 y, StringRef text) const {
    for (const i32 dx : {-1, 1})
        for (const i32 dy : {-1, 1})
            TextPrinter{font, x + dx, y + dy, HUDBlack}.draw(text);
    TextPrinter{font, x, y, HUDWhite}.draw(text);
}

}  // namespace corvanta
