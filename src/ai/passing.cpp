#include "ai/ai_driver.h"
#include "ai/racing_field.h"
#include "world/game_clock.h"

namespace corvanta {
namespace {

// He is about to turn off into the pits, across the way of whoever is beside him.
bool isComingIn(const CarLogic& car) {
    const PitStopState state = car.state.pitStopState;
    return state == PitStopState::Accepted || state == PitStopState::CalledIn;
}

}  // namespace

f32 AIDriver::Pace() const {
    constexpr f32 bendsForLap =
        1.8f;  // a lap that is 1 % slower takes so many per cent of the speed in bends
    return 1 - bendsForLap * (skillLoss + worstDayLoss * variability[AIDriverVariability::Form]);
}

// On a straight he goes for a car that he will soon have reached. In bends he would only lose time beside the
// line. Who has just the tow of a quicker driver's car leaves him alone, unless he is much faster.
bool AIDriver::WantsPast(const AIDriver& other) const {
    constexpr f32 besideWay = 8, besideWidth = 1.8f;     // m
    constexpr f32 nearestWay = 22, foresight = 1;        // m, s
    constexpr f32 closing = 0.5f, closingOnQuicker = 3;  // m/s
    constexpr f32 nearlyStraight = 75;                   // m/s that the section allows
    constexpr f32 untilTheFieldIsSorted = 70;            // s after the start
    const f32 way = WayTo(other);
    if (way < -AIDriverTuning::carLength || !car.IsAutoDriven() || !IsRacing() || car.IsRaceOver() ||
        isComingIn(car) || isComingIn(other.car) ||
        GameClock::Time() < car.world.raceStartTime + untilTheFieldIsSorted)
        return false;
    if (way < besideWay && std::abs(place.lateralOffset - other.place.lateralOffset) > besideWidth)
        return true;

    const bool isQuicker = !other.car.IsAutoDriven() || Pace() > other.Pace();
    const f32 difference = motion.lineSpeed - other.motion.lineSpeed;
    return difference > (isQuicker ? closing : closingOnQuicker) &&
           way < nearestWay + foresight * difference &&
           work.currentSection->figures[BendRecord::firstSimulationFigure] >= nearlyStraight;
}

void AIDriver::WeighCarsAhead() {
    constexpr f32 wakeFrom = 3, wakeTo = 60;             // m
    constexpr f32 wakeHalfWidth = 1.5f, spread = 0.04f;  // m, and more for each metre
    constexpr f32 reach = 15, clearWidth = 2;            // m
    work.wake = 0;
    work.outbrakes = false;
    for (const int index : traffic.nearAhead | traffic.followList) {
        const AIDriver& other = field.Drivers()[index];
        const f32 way = WayTo(other), beside = std::abs(other.place.lateralOffset - place.lateralOffset);
        if (way > wakeFrom && way < wakeTo)
            work.wake =
                std::max(work.wake, (1 - way / wakeTo) * (1 - beside / (wakeHalfWidth + spread * way)));
        if (traffic.followList.Has(index) && std::abs(way) < reach && beside > clearWidth)
            work.outbrakes = true;
    }
}

}  // namespace corvanta
