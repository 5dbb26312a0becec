#include "race/car/race_control.h"

#include <algorithm>
#include <bit>

#include "database/track.h"
#include "race/race_world.h"

namespace corvanta {
namespace {

constexpr f32 slowSpeed = 5, standstill = 1, offenceSpeed = 30;  // m/s
constexpr f32 offTrackMargin = 0.9f;                             // m beyond the road's edge: half a car
constexpr f32 racingLineWidth = 3;                               // m to either side

// Distances along the track are in points of the racing line, times in seconds.
constexpr int wrongWayPoints = 20;
constexpr f32 obstructionTime = 1;
constexpr int yellowPoints = 200, wavedYellowPoints = 49, bluePoints = 60, wavedBluePoints = 24;
constexpr int contactPoints = 6;
constexpr f32 contactShownTime = 3, incidentShownTime = 10;
constexpr f32 offenceTime = 2;
constexpr i32 penaltyIgnored = 1;  // a reason to disqualify
constexpr f32 removalTime = 30;
constexpr f32 stuckTime = 8, longestWait = 10, waitInterval = 0.25f;
constexpr int approachPoints = 150, queuePoints = 15;
constexpr f32 rearLightBrake = 0.1f;

// Crossings of the finish line after an offence.
constexpr i32 reprimandLaps = 2, blackFlagLaps = 3, penaltyLaps = 4;

bool isRecent(f32 time, f32 seconds) { return time != never && GameClock::Time() - time < seconds; }

// Whether the other car is on the track, where this one must watch out for it.
bool isTrafficFor(const CarLogic& car, const CarLogic& other) {
    return &other != &car && other.IsPresent() && other.IsOnTrack();
}

int pointsAhead(const CarLogic& car, const CarLogic& other) {
    return car.world.racingLine.PointsBetween(car.state.lineIndex, other.state.lineIndex);
}

void watchSpeed(CarLogic& car) {
    CarConduct& conduct = car.conduct;
    const bool rollsBack = g_ReverseTracking != 1 && car.tracking.advance < 0;  // in the way at any speed
    const bool isSlow = car.IsOnTrack() && (car.Speed() < slowSpeed || rollsBack);
    if (isSlow != bool(conduct.slow))
        conduct.slowSince = isSlow ? GameClock::Time() : 0;
    conduct.slow = isSlow;
}

void watchRoadEdges(CarLogic& car) {
    CarConduct& conduct = car.conduct;
    conduct.offTrack = car.IsOnTrack() && car.BeyondRoadEdge() > offTrackMargin;
    if (conduct.offTrack && car.world.track.IllegalLapSurfaceCheck && car.world.discountsLapsOffTrack &&
        car.world.sessionKind != SessionKind::Race)
        car.DiscountLap();

    if (!conduct.offTrack) {
        conduct.fastOffTrackSince = never;
        conduct.hasSlowedOffTrack = 0;
    } else if (car.Speed() < offenceSpeed) {
        conduct.fastOffTrackSince = never;
        conduct.hasSlowedOffTrack = 1;
    } else if (!conduct.hasSlowedOffTrack && conduct.fastOffTrackSince == never) {
        conduct.fastOffTrackSince = GameClock::Time();
    }
}

void watchDirection(CarLogic& car) {
    constexpr f32 creeping = 0.5f;  // m/s; a standing car rocks more slowly
    CarConduct& conduct = car.conduct;
    if (g_ReverseTracking == 1 || !car.IsOnTrack())
        return conduct.ForgetWrongWay();
    if (!conduct.drivesBack) {
        if (car.tracking.advance < -creeping * GameClock::Step()) {
            conduct.drivesBack = 1;
            conduct.wrongWayReference = car.state.lineIndex;
        }
        return;
    }
    // The points driven backwards are added up from step to step, so that they can exceed half a lap.
    const TrackLine& line = car.world.racingLine;
    const int last = line.Wrap(conduct.wrongWayReference - conduct.wrongWayCount);
    const int count = conduct.wrongWayCount + line.PointsBetween(car.state.lineIndex, last);
    if (count < 0)
        return conduct.ForgetWrongWay();
    conduct.wrongWayCount = count % line.pointCount;
    if (count > wrongWayPoints)
        conduct.wrongWayShown = 1;
}

void watchContacts(CarLogic& car) {
    constexpr f32 overlap = 2;  // m; a car that is less far ahead is alongside
    const CarDynamicsState& driving = car.dynamics.telemetry;
    if (driving.collisionStrength <= 0 || driving.contactKind != CarContact)
        return;
    for (const CarLogic* other : car.world.cars) {
        if (other == &car || !other->IsPresent() || std::abs(pointsAhead(car, *other)) > contactPoints)
            continue;
        car.conduct.contactTime = GameClock::Time();
        if (dot(other->Position() - car.Position(), car.dynamics.state.Forward()) > overlap)
            car.conduct.incidentTime = GameClock::Time();
    }
}

u32 yellowFlags(const CarLogic& car) {
    const f32 now = GameClock::Time();
    if (now <= car.world.openingEnd)
        return 0;
    u32 flags = 0;
    for (const CarLogic* other : car.world.cars) {
        if (!other->conduct.slow || now - other->conduct.slowSince <= obstructionTime ||
            !isTrafficFor(car, *other))
            continue;
        const int ahead = pointsAhead(car, *other);
        if (ahead < 1 || ahead > yellowPoints)
            continue;
        if (ahead > wavedYellowPoints)
            flags |= CarStatus::Yellow;
        else if (std::abs(other->tracking.lineOffset) <= racingLineWidth)
            flags |= CarStatus::YellowWaved | CarStatus::YellowOnLine;
        else
            flags |= CarStatus::YellowWaved;
    }
    return flags;
}

// For a car that is about to be lapped: the other is behind it on the road, but nearly a lap or more ahead in
// the race.
u32 blueFlags(const CarLogic& car) {
    if (car.world.sessionKind != SessionKind::Race)
        return 0;
    const f64 lapping = car.RaceDistance() + 0.5;
    u32 flags = 0;
    for (const i16 index : car.world.Order()) {
        const CarLogic& other = *car.world.cars[index];
        if (other.RaceDistance() < lapping)
            break;
        const int behind = pointsAhead(other, car);
        if (behind >= 0 && behind <= bluePoints && isTrafficFor(car, other) && !other.IsRaceOver())
            flags |= behind <= wavedBluePoints ? CarStatus::BlueWaved : CarStatus::Blue;
    }
    return flags;
}

void judgeOffences(CarLogic& car) {
    CarConduct& conduct = car.conduct;
    const u32 allowed = car.ruleWord & (CarStatus::StopAndGo | CarStatus::Reprimand);
    const bool offends =
        conduct.fastOffTrackSince != never && GameClock::Time() - conduct.fastOffTrackSince > offenceTime;
    if (!offends || !allowed || !car.IsPlayerCar() || car.world.sessionKind != SessionKind::Race ||
        conduct.penalty == CarStatus::StopAndGo)
        return;
    conduct.penalty = allowed & CarStatus::StopAndGo ? CarStatus::StopAndGo : CarStatus::Reprimand;
    conduct.penaltyLap = car.state.laps;
}

void expirePenalty(CarLogic& car) {
    CarConduct& conduct = car.conduct;
    const i32 laps = car.state.laps - conduct.penaltyLap;
    if (conduct.penalty == CarStatus::Reprimand && laps >= reprimandLaps)
        conduct.penalty = 0;

    // The finish line may lie between the pit entry and the box.
    const bool comesToServe = car.IsInPitSequence() && car.state.serviceKind == ServiceKind::StopAndGo;
    if (conduct.penalty != CarStatus::StopAndGo || laps < penaltyLaps || comesToServe)
        return;
    conduct.penalty = 0;
    if (car.world.options.rulesRetire)
        car.Disqualify(penaltyIgnored);
}

// 0 when the car can go on.
i32 reasonToRetire(const CarLogic& car) {
    const ServerOptions& options = car.world.options;
    const CarDynamicsState& driving = car.dynamics.telemetry;
    // Where it is about to be served, a car stands for a good reason.
    const bool isStranded =
        car.Speed() < standstill && car.state.zone != Zone::Garage && car.state.zone != Zone::BoxLine;
    if (driving.failures & EndOfRun ||
        (options.failuresRetire && driving.failures & EngineFailure && isStranded))
        return Mechanical;
    if (options.damageRetire && (driving.parts & Wheels) != Wheels)
        return Accident;
    return options.fuelUsage && driving.fuel <= 0 && isStranded ? OutOfFuel : 0;
}

f32 fuelLaps(const CarLogic& car) {
    const bool isUsed = car.world.options.fuelUsage && car.IsPlayerCar();
    return isUsed ? car.dynamics.telemetry.fuel / car.world.GetFuelForLaps(1) : 0;
}

f32 damagePercent(const CarLogic& car) {
    if (car.world.options.arcade == 1)
        return 100 - car.state.arcadeMeter;
    return 100 * f32(std::popcount(~car.dynamics.telemetry.parts & AllParts)) / std::popcount(u32(AllParts));
}

// Players must free their cars themselves, except for one who is waiting for his turn.
bool needsRecovery(const CarLogic& car) {
    const bool isAIs = car.IsAutoDriven() && (!car.IsPlayerCar() || car.world.hotseat.stint > 0);
    return isAIs && car.conduct.slow && car.IsPresent() &&
           (car.state.raceState == RaceState::Racing || car.HasFinished()) &&
           GameClock::Time() > car.world.openingEnd;
}

void askForRecovery(CarLogic& car) {
    // The mode may have dropped the timed call: once its time has passed, another is scheduled.
    if (!needsRecovery(car) || isRecent(car.conduct.recoveryAskedAt, stuckTime + longestWait + 1))
        return;
    car.conduct.recoveryAskedAt = GameClock::Time();
    car.world.mode.Callbacks().Schedule(CarLogic::recoverIfStuckCall, &car, stuckTime);
}

bool isCarApproaching(const CarLogic& car) {
    return std::ranges::any_of(car.world.cars, [&](const CarLogic* other) {
        const int behind = pointsAhead(*other, car);
        return isTrafficFor(car, *other) && !other->conduct.slow && behind >= 0 && behind <= approachPoints;
    });
}

bool standsInQueue(const CarLogic& car) {
    return !car.conduct.offTrack && std::ranges::any_of(car.world.cars, [&](const CarLogic* other) {
        const int ahead = pointsAhead(car, *other);
        return isTrafficFor(car, *other) && !other->conduct.offTrack && ahead > 0 && ahead <= queuePoints;
    });
}

// A player's wreck stays visible, unless it blocks the pit lane.
void removeWreck(CarLogic& car) {
    const bool stays = car.IsPlayerCar() && !car.IsInPitSequence();
    if (!car.IsOut() || stays || isRecent(car.outcome.time, removalTime))
        return;
    car.SetSolid(false);
    car.dynamics.Hold();
}

u32 statusOf(const CarLogic& car) {
    const CarConduct& conduct = car.conduct;
    u32 status = conduct.penalty;
    if (conduct.penalty == CarStatus::StopAndGo && car.state.laps - conduct.penaltyLap >= blackFlagLaps)
        status |= CarStatus::Black;
    if (isRecent(conduct.contactTime, contactShownTime))
        status |= CarStatus::Contact;
    if (isRecent(conduct.incidentTime, incidentShownTime))
        status |= CarStatus::Incident;
    if (conduct.wrongWayShown)
        status |= CarStatus::WrongWay;
    if (car.IsOnTrack())
        status |= yellowFlags(car) | blueFlags(car);
    status &= car.ruleWord;

    if (car.HasFinished())
        status |= CarStatus::Finished;
    if (car.GetControls().Brake() > rearLightBrake)
        status |= CarStatus::RearLight;
    if (car.IsInPitSequence())
        status |= CarStatus::RearLightFast;
    return status;
}

}  // namespace

void UpdateRaceControl(CarLogic& car) {
    if (!car.IsPresent()) {
        car.conduct.ForgetPlace();
        car.state.status = 0;
        return;
    }
    watchSpeed(car);
    watchRoadEdges(car);
    watchDirection(car);
    watchContacts(car);
    judgeOffences(car);
    expirePenalty(car);
    if (const i32 reason = reasonToRetire(car))
        car.Retire(reason);
    askForRecovery(car);
    removeWreck(car);
    car.state.damage = damagePercent(car);
    car.state.fuelLaps = fuelLaps(car);
    car.state.status = statusOf(car);
}

void CarLogic::RecoverIfStuck() {
    const f32 now = GameClock::Time(), askedAt = conduct.recoveryAskedAt;
    if (askedAt == never || now < askedAt + stuckTime)  // this call is left over from before a reset
        return;
    const bool isStuck = needsRecovery(*this) && conduct.slowSince <= askedAt;
    if (isStuck && now < askedAt + stuckTime + longestWait && isCarApproaching(*this)) {
        world.mode.Callbacks().Schedule(recoverIfStuckCall, this, waitInterval);
        return;
    }
    conduct.recoveryAskedAt = never;
    if (!isStuck)
        return;
    if (!IsPlayerCar() && !HasFinished() && !standsInQueue(*this) &&
        ++conduct.stuckCount >= CarConduct::stuckLimit)
        Retire(Stuck);
    else
        ResetOntoTrack();
}

}  // namespace corvanta
