#include "hud/elements/lap_time_panel.h"

#include <cmath>

#include "hud/online_status.h"
#include "ui/draw/time_texts.h"

namespace corvanta {
namespace {

constexpr f32 timeHoldTime = 3;  // s
constexpr u32 discountedColour = rgba(127, 0, 0, 127);

ShortText exactTime(std::optional<f32> time) {
    return FormatHUDTime(Precision::Thousandths, time.value_or(LapTimes::none));
}

}  // namespace

ShortText FormatHUDTime(Precision precision, f32 time) {
    if (time < 0)
        return ShortText("-.--.---");
    const auto [h, m, s, ms] = SplitMinutes(time);
    return precision == Precision::Hundredths ? ShortText("%01d.%02d.%02d", m, s, ms / 10)
                                              : ShortText("%01d.%02d.%03d", m, s, ms);
}

void HUDElementTime::layout(HUDLayoutRect& free) {
    constexpr i32 topTimesHeight = 103;
    const i32 readouts = isOnline() ? 4 : isTimeAttack() ? 3 : 2;
    top = top.value_or(free.leftTop);
    free.leftTop += readouts * readoutPitch + 4 + (isOnline() ? topTimesHeight : 0);
}

void HUDElementTime::reset() {
    seen = {};
    current = fastest = exactTime({});
    delta = {};
}

void HUDElementTime::update(const CarModel& viewed) {
    const CarLogicState& car = *viewed.logic;
    const LapTimes& reference = isTimeAttack() ? viewer.race->referenceLap : car.bestLap;
    const f32 running = HUDClock() - car.currentLap.start;
    seen.firstCountedLap = seen.firstCountedLap.value_or(car.laps + 1);

    if (seen.heldSince) {
        if (std::abs(HUDClock() - *seen.heldSince) > timeHoldTime) {
            seen.heldSince.reset();
            delta = {};
        }
    } else if (isTimeAttack() && mode->onOutLap) {
        current = exactTime({});
        currentColour = HUDWhite;
        seen.cumulative = 0;
    } else {
        showCurrent(car, car.currentLap, Precision::Hundredths, running);
        if (car.splitIndex != seen.splitIndex)
            passTimingLine(car, isTimeAttack() ? reference : seen.bestLap);
    }
    if (!seen.heldSince) {
        seen.splitIndex = car.splitIndex;
        seen.laps = car.laps;
    }
    seen.bestLap = car.bestLap;
    fastest = exactTime(!isCumulative()                      ? reference.lap
                        : seen.cumulative && !mode->onOutLap ? *seen.cumulative + running
                                                             : LapTimes::none);
}

void HUDElementTime::showCurrent(const CarLogicState& car, const LapTimes& lap, Precision precision,
                                 f32 time) {
    current = FormatHUDTime(precision, car.laps < 0 ? LapTimes::none : time);
    currentColour = isTimeAttack() && car.laps >= 0 && lap.discounted == 1 ? discountedColour : HUDWhite;
}

void HUDElementTime::passTimingLine(const CarLogicState& car, const LapTimes& reference) {
    const auto against = [](f32 time, f32 other) {
        return time == LapTimes::none || other == LapTimes::none ? 0 : time - other;
    };
    const f32* const sectors = car.currentLap.sectors;
    f32 difference = 0;
    if (car.splitIndex == 1 || car.splitIndex == 2) {
        difference = against(sectors[car.splitIndex - 1], reference.sectors[car.splitIndex - 1]);
        showCurrent(car, car.currentLap, Precision::Thousandths,
                    car.splitIndex == 1 ? sectors[0] : sectors[0] + sectors[1]);
    } else {
        difference = against(car.lastLap.lap, reference.lap);
        seen.cumulative = seen.cumulative.value_or(0) + (car.laps > 0 ? car.lastLap.lap : 0);
        if (seen.laps != -1)
            showCurrent(car, car.lastLap, Precision::Thousandths, car.lastLap.lap);
    }

    // At the finish line the lap that has just ended is judged by the count before it: a time attack takes
    // it off the car's laps at once.
    if ((car.splitIndex == 0 ? seen.laps : car.laps) < *seen.firstCountedLap)
        return;
    seen.heldSince = HUDClock();
    if (showsDelta() && difference != 0)
        delta = FormatGap(difference > 0 ? "+" : "-", 0, Precision::Thousandths, std::abs(difference));
}

i32 HUDElementTime::drawReadout(i32 y, HUDLabel label, StringRef value, u32 colour) const {
    drawLabel(labelFont, y, label);
    drawValue(font, y + valueDrop, value, colour);
    return y + readoutPitch;
}

void HUDElementTime::draw(const CarModel&) const {
    const OnlineStatus& online = OnlineStatus::get();
    i32 y = *top;
    if (isOnline()) {
        y = drawReadout(
            y, "SESSION TIME REMAINING",
            FormatHUDTime(Precision::Hundredths, online.timeRemaining().value_or(LapTimes::none)));
        y = drawReadout(y, "WORLD BEST", exactTime(online.worldBest()));
    } else if (isTimeAttack()) {
        y = drawReadout(y, "TARGET", exactTime(viewer.race->referenceLap.lap));
    }
    y = isCumulative() ? drawReadout(y, "CUMULATIVE", fastest, currentColour)
                       : drawReadout(y, "FASTEST", fastest);

    if (!StringRef(delta).empty()) {
        drawPanel({width + 1, y + valueDrop, width + 61, y + valueDrop + valueHeight}, HUDBright);
        TextPrinter{font, width + 3, y + valueDrop, HUDBlack}.draw(delta);
    }
    y = drawReadout(y, "CURRENT", current, currentColour);

    if (!isOnline())
        return;
    drawLabel(labelFont, y, "TOP 5");
    for (i32 place = 0; place < topTimes; place++)
        drawValue(font, y + valueDrop + place * topTimePitch, exactTime(online.topTime(place)), HUDWhite);
}

}  // namespace corvanta
