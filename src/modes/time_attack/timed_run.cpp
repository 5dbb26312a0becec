#include "modes/time_attack/timed_run.h"

#include "database/team.h"
#include "world/game_clock.h"

namespace corvanta {

void TimedRun::Begin(CarLogic& runner) {
    car = &runner;
    isSpoiled = false;
    lapsDone = 0;
    time = offTrackTime = 0;
    flags.onOutLap = true;
}

void TimedRun::AddLap(const LapTimes& lap) {
    isSpoiled |= !lap.IsValid();
    time += lap.lap;
    ++lapsDone;
}

void TimedRun::Spoil() {
    isSpoiled = true;
    car->DiscountLap();
}

LapRecord TimedRun::Record() const {
    const f32* const sectors = car->state.lastLap.sectors;
    return {.team = car->team->name.hash(),
            .driver = car->driverId,
            .time = time,
            .splits = {sectors[0], sectors[1], sectors[2]}};
}

// The car's own logic discounts a lap with a short cut. By the strict rule a wall is no better than grass:
// nobody may use it to brake. A car that only grazes a wall is off the track for no more than `moment`.
bool TimedRun::BreaksTrackRule(bool isHumanDriven) {
    constexpr f32 hardTouch = 5, moment = 0.1f;  // m/s, s
    if (flags.onOutLap || isSpoiled)
        return false;
    const bool isStrict = rules.trackRule == TAOptions::StrictTrackRule;
    if (car->conduct.offTrack && isHumanDriven)
        offTrackTime += GameClock::Step();
    else if (isStrict)
        offTrackTime = 0;
    const CarDynamicsState& driving = car->dynamics.telemetry;
    const bool hasHitWall =
        driving.contactKind == WallContact && driving.impactSpeed > hardTouch && isHumanDriven;
    const bool breaksRule = rules.trackRule == TAOptions::OffTrackAllowance
                                ? offTrackTime > rules.offTrackSeconds
                                : isStrict && (offTrackTime > moment || hasHitWall);
    return breaksRule || car->state.currentLap.discounted || car->IsInPitSequence();
}

bool TimedRun::NeedsRecovery() const {
    constexpr i32 wrongWayPoints = 100;
    constexpr f32 longestSlow = 600;  // s
    const CarConduct& conduct = car->conduct;
    const bool isStuck =
        !flags.onOutLap && conduct.slow && GameClock::Time() - conduct.slowSince > longestSlow;
    return conduct.wrongWayCount > wrongWayPoints || isStuck || car->dynamics.IsAtRest();
}

}  // namespace corvanta
