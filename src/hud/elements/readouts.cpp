#include "hud/elements/readouts.h"

#include "hud/online_status.h"
#include "platform/numbers.h"
#include "ui/captions/caption_atlas.h"

namespace corvanta {
namespace {

constexpr i32 gearHeight = 20, largeNumberHeight = 58;
constexpr Rect unlitTexels{0, 0, 8, 8}, litTexels{0, 0, 16, 16};

}  // namespace

void HUDElementGear::layout(HUDLayoutRect& free) {
    top = top.value_or(free.StacksFromTop() ? free.rightTop : free.rightBottom - gearHeight);
    if (free.StacksFromTop())
        free.rightTop += gearHeight + gap;
    else
        free.rightBottom -= gearHeight + 6;
}

void HUDElementGear::update(const CarModel& car) { gear = HUDGear(car); }

void HUDElementGear::draw(const CarModel& car) const {
    constexpr i32 outerLeft = 422, outerRight = 502, lightPitch = 9, gearX = 467;
    constexpr f32 lightsFrom[] = {14, 14.5f, 15, 16};  // sixteenths of 99 % of the rev limit

    const i32 bottom = *top + gearHeight;
    for (const auto& [left, right] : {std::pair{421, 459}, {460, 473}, {474, 512}})
        drawPanel({left, *top, right, bottom}, HUDPanel);
    for (i32 level = 0; level < 4; level++)
        for (const i32 x : {outerLeft + level * lightPitch, outerRight - level * lightPitch})
            drawSprite(unlit, {x, *top + 6, x + 8, bottom - 6}, unlitTexels, HUDWhite);
    for (i32 level = 0; level < 4; level++)
        if (car.dynamics->engineSpeed > car.dynamics->revLimit * lightsFrom[level] * 0.99f * 0.0625f)
            for (const i32 x : {outerLeft + level * lightPitch, outerRight - level * lightPitch})
                drawSprite(lit[level], {x - 2, *top + 4, x + 14, bottom}, litTexels, HUDWhite);
    TextPrinter{font, gearX, *top + 4, HUDWhite, Align::Centre}.draw(gear);
}

void HUDElementSpeed::layout(HUDLayoutRect& free) {
    if (free.StacksFromTop()) {
        top = free.rightTop;
        free.rightTop += largeNumberHeight + 6;
    } else {
        top = free.rightBottom - largeNumberHeight;
        free.rightBottom = top - gap;
    }
}

void HUDElementSpeed::update(const CarModel& car) { speed = ShortText("%d", HUDSpeed(car, inMiles)); }

// Each digit has a place of its own, so that none moves when another changes.
void HUDElementSpeed::draw(const CarModel&) const {
    const i32 digitPitch = IsDisplayWide() ? 17 : 23, lastDigitX = rightAnchor - (digitPitch + 1) / 2;
    drawRightPanel(top, top + 41);
    drawRightPanel(top + 43, top + largeNumberHeight);
    const StringRef digits = speed;
    for (int i = 0; i < digits.length; i++)
        TextPrinter{digitFont, lastDigitX - (digits.length - 1 - i) * digitPitch, top + 3, HUDWhite,
                    Align::Centre}
            .draw(digits.slice(i, i + 1));
    TextPrinter{unitFont, rightAnchor, top + 43, HUDWhite, Align::Right}.draw(inMiles ? "MPH" : "KM/H");
}

void HUDElementLap::layout(HUDLayoutRect& free) {
    top = free.centreTop;
    free.centreTop += 19;
}

void HUDElementLap::update(const CarModel& car) {
    const i32 total = viewer.race->lapTotal, current = std::min(car.logic->laps, total - 1) + 1;
    lap = total > 0 && total < 100 ? ShortText("%d/%d", current, total) : ShortText("%d", current);
}

void HUDElementLap::draw(const CarModel&) const {
    DrawCaptionPanelPiece(PanelPiece::Light, centreLeft, top, centreRight - centreLeft,
                          17.0f / TVMetrics::cellHeight, 1);
    TextPrinter{font, centreAnchor, top + 2, HUDBlack, Align::Centre}.draw(lap);
}

void HUDElementPosition::layout(HUDLayoutRect& free) {
    if (free.StacksFromBottom()) {
        top = free.rightBottom - largeNumberHeight;
        free.rightBottom = top - gap;
    } else {
        top = free.rightTop;
        free.rightTop += largeNumberHeight + gap;
    }
}

void HUDElementPosition::update(const CarModel& car) {
    const bool online = viewer.kind == GameKind::NetTimeAttack;
    const CarLogicState& logic = *car.logic;
    // A car that is out goes on falling back, but keeps the race position in which it went out.
    const i32 inRace = (logic.IsOut() ? logic.runningPosition : logic.racePosition) + 1;
    const std::optional<i32> place = online ? OnlineStatus::get().standing() : inRace;
    position = place ? ShortText("%d", *place) : ShortText("--");
    total = ShortText("/%d", online ? OnlineStatus::get().clientCount() : viewer.race->carCount);
}

void HUDElementPosition::draw(const CarModel&) const {
    drawRightPanel(top, top + 15);
    drawRightPanel(top + 17, top + largeNumberHeight);
    TextPrinter{labelFont, rightAnchor, top + 1, HUDWhite, Align::Right}.draw(HUDLabel("POSITION").Text());
    const TextPrinter totalPrinter{labelFont, rightAnchor, top + 18, HUDWhite, Align::Right};
    const i32 totalLeft = rightAnchor - platform::truncToInt(totalPrinter.measure(total));
    TextPrinter{positionFont, totalLeft, top + 20, HUDWhite, Align::Right}.draw(position);
    totalPrinter.draw(total);
}

void HUDElementMechanical::layout(HUDLayoutRect& free) {
    top = top.value_or(free.leftBottom - (readoutPitch + valueDrop + valueHeight));
    free.leftBottom = *top - gap;
}

void HUDElementMechanical::update(const CarModel& car) {
    const i32 front = platform::truncToInt(car.dynamics->brakeBias * 100 + 0.5f);
    bias = ShortText("%d/%d", front, 100 - front);
    traction = ShortText("%d%%", platform::truncToInt(car.dynamics->tractionControl * 100));
}

void HUDElementMechanical::draw(const CarModel&) const {
    drawLabel(labelFont, *top, "BIAS");
    drawValue(font, *top + valueDrop, bias, HUDWhite);
    drawLabel(labelFont, *top + readoutPitch, "TC");
    drawValue(font, *top + readoutPitch + valueDrop, traction, HUDWhite);
}

void HUDElementConnection::layout(HUDLayoutRect& free) {
    top = top.value_or(free.leftTop + 35);
    free.leftTop += labelHeight + gap;
}

void HUDElementConnection::draw(const CarModel&) const {
    constexpr u32 goodUpTo = 200, fairUpTo = 400;  // ms
    const u32 latency = platform::truncToUnsigned(OnlineStatus::get().routerLatency() * 1000);
    drawLabel(font, *top, "PING");
    drawSprite(unlit, {82, *top + 2, 90, *top + 11}, unlitTexels, HUDWhite);
    drawSprite(latency <= goodUpTo   ? good
               : latency <= fairUpTo ? fair
                                     : poor,
               {81, *top + 1, 95, *top + 15}, litTexels, HUDWhite);
}

}  // namespace corvanta
