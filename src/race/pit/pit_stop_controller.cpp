#include "race/pit/pit_stop_controller.h"

#include <algorithm>

#include "race/pit/pit_anim_sync_state.h"
#include "race/pit/pit_service.h"
#include "race/race_world.h"

namespace corvanta {
namespace {

// Seconds.
constexpr f32 answerTime = 1, withdrawnShownTime = 1, refusedShownTime = 3;
constexpr f32 longestWayToBox = 15, longestWayToGarage = 20, longestStandstill = 30;
constexpr f32 longestWaitBehindParkedCar = 5;

// Points of the lines.
constexpr int entrancePoints = 60;  // before the pit entry
constexpr int turnInPoints = 40;    // after it
constexpr int lastPointsOfExit = 3;
constexpr int turnOffPoints = 10;  // farther on, a car has missed its turn-off

constexpr f32 atRest = 1;           // m/s
constexpr f32 garageTolerance = 3;  // m

bool hasLasted(f32 since, f32 seconds) { return GameClock::Time() >= since + seconds; }

void setPitPhase(CarLogic& car, RaceState phase) {
    if (car.IsRaceOver())
        car.pit.KeepPhase(phase);
    else
        car.state.raceState = phase;
    car.pit.BeginPhase(GameClock::Time());
}

void applySpeedLimit(CarLogic& car) {
    const PitLane& lane = car.world.pitLane;
    const CarPitState& pit = car.pit;
    car.dynamics.pitLimitRule =
        pit.RouteEntry() != RacingLine::pitLine ||
        (pit.PitLineIndex() >= lane.firstSpeedMarker && pit.PitLineIndex() <= lane.lastSpeedMarker);
}

// Before the pit lane.

void expireAnswer(CarLogic& car) {
    const PitStopState state = car.state.pitStopState;
    if ((state == PitStopState::Withdrawn && hasLasted(car.pit.StateTime(), withdrawnShownTime)) ||
        (state == PitStopState::Refused && hasLasted(car.pit.StateTime(), refusedShownTime)))
        PitStopController::SetState(car, PitStopState::None);
}

// In the second half of a lap, while there is still time to turn in.
bool canBeCalledIn(const CarLogic& car) {
    const RaceWorld& world = car.world;
    if (car.state.lapFraction <= 0.5f || car.state.pitStopState != PitStopState::None || car.state.laps < 0 ||
        car.state.raceState != RaceState::Racing)
        return false;
    const int toEntry = world.racingLine.Wrap(world.trackData.pitEntryPoint - car.state.lineIndex);
    return toEntry > entrancePoints && toEntry <= world.racingLine.pointCount * 3 / 4;
}

void callAICarIn(CarLogic& car) {
    if (car.world.sessionKind == SessionKind::Practice && car.state.sessionPhase >= SessionPhase::InLap)
        PitStopController::SetState(car, PitStopState::SentToGarage);
    else if (car.world.sessionKind == SessionKind::Race && car.IsAutoDriven() && WantsPitStop(car))
        car.CallIntoPits(0);
}

// Only as the player passes half a lap: he may call the stop off, and is not asked again.
void callPlayerIn(CarLogic& car) {
    const f32 before = car.state.lapFraction - car.world.racingLine.ShareOf(car.tracking.advance);
    if (before <= 0.5f && !car.IsAutoDriven() && car.world.switches.pitCall &&
        car.world.sessionKind == SessionKind::Race && WantsPitStop(car))
        car.CallIntoPits(0);
}

void callCarIn(CarLogic& car) {
    if (!canBeCalledIn(car))
        return;
    if (car.IsPlayerCar())
        callPlayerIn(car);
    else
        callAICarIn(car);
}

// On the way to the pits the reason for a stop may pass: a failure, or the rain.
void takeCallBack(CarLogic& car) {
    const ServiceKind reason = car.state.serviceKind;
    if (car.state.pitStopState == PitStopState::CalledIn && car.state.zone == Zone::Track &&
        (reason == ServiceKind::Repair || reason == ServiceKind::WeatherTyres) && !WantsPitStop(car))
        PitStopController::SetState(car, PitStopState::None);
}

// On the way to the pits a part may break, or a penalty may reach its last lap. In the entrance the crew has
// already begun.
void reviewService(CarLogic& car) {
    if (!car.state.IsBoundForPits() || car.state.zone != Zone::Track)
        return;
    const ServiceKind needed = ChooseService(car);
    if (ServiceIncludesParts(needed) || car.state.serviceKind == ServiceKind::StopAndGo ||
        car.state.status & CarStatus::Black)
        car.state.serviceKind = needed;
}

// The point of the pit line beside which a car is in the lane, and not on the road.
std::optional<int> findPointInLane(const CarLogic& car) {
    if (car.BeyondRoadEdge() <= 0)
        return {};
    const LineEntry& lane = car.world.trackData.racingLines->entries[RacingLine::pitLine];
    const TrackLine::Place place = lane.line->LocateOpen(car.Position());
    const LineEdges& edges = lane.pointTable[place.index];
    if (place.offset > edges.positive || place.offset < edges.negative)
        return {};
    return place.index;
}

bool hasEnteredLane(const CarLogic& car, std::optional<int> point) {
    const PitLane& lane = car.world.pitLane;
    return point && *point >= lane.separation && *point < lane.lastSpeedMarker && car.world.mode.HasPits();
}

// A player's car that the AI takes over near the lane's end can't cross to the road, and drives to the exit.
void driveOnOut(CarLogic& car, int point) {
    car.pit.EnterBehindLane(point);
    car.state.zone = Zone::PitLane;
    setPitPhase(car, RaceState::LeavingPits);
    PitStopController::SetState(car, PitStopState::InSequence);
}

// Where players ask for their stops, a player who comes in without having asked gets no tyres.
ServiceKind chooseUnaskedService(const CarLogic& car) {
    const ServiceKind kind = ChooseService(car);
    if (!ServiceIncludesTyres(kind) || !car.world.switches.pitCall)
        return kind;
    return car.conduct.penalty == CarStatus::StopAndGo ? ServiceKind::StopAndGo : ServiceKind::DriveThrough;
}

PitRouteKind chooseRoute(const CarLogic& car) {
    if (car.IsRaceOver() || car.world.sessionKind == SessionKind::FlyingLaps)
        return PitRouteKind::PitLineOnly;
    if (car.world.sessionKind == SessionKind::Practice)
        return PitRouteKind::Garage;
    return car.state.serviceKind == ServiceKind::DriveThrough ? PitRouteKind::PitLineOnly : PitRouteKind::Box;
}

// A car that stands across the lane has no room to turn.
bool pointsDownLane(const CarLogic& car, int point) {
    constexpr f32 smallestCosine = 0.7f;
    const TrackLine& lane = car.world.pitLane.Line(RacingLine::pitLine);
    const v4f ahead = lane.GetDelta(std::min(point, lane.pointCount - 2), 1);
    return dot(car.dynamics.state.Forward(), ahead) >= smallestCosine * length(ahead);
}

void enterPitLane(CarLogic& car, int point) {
    if (!car.state.IsBoundForPits() || car.IsRaceOver())
        car.state.serviceKind = chooseUnaskedService(car);
    PlanService(car);
    car.pit.EnterLane(point, chooseRoute(car));
    car.state.zone = Zone::PitLane;
    applySpeedLimit(car);
    setPitPhase(car, RaceState::Pitting);
    PitStopController::SetState(car, PitStopState::InSequence);
    if (!pointsDownLane(car, point))
        car.PutOnPitLine(point, CarLogic::Jump::WithinLap);
    car.world.mode.TellPitStopBegin(car);
}

void watchPitEntry(CarLogic& car) {
    const RaceWorld& world = car.world;
    const bool isHuman = !car.IsAutoDriven();
    const int pastEntry = world.racingLine.PointsBetween(world.trackData.pitEntryPoint, car.state.lineIndex);
    // A human may still turn in until the limit begins, and his crew waits for him.
    const int entranceEnd = isHuman ? world.pitLane.firstSpeedMarker : 0;
    const bool isInEntrance =
        car.state.IsBoundForPits() && pastEntry < entranceEnd && pastEntry >= -entrancePoints;
    car.state.zone = isInEntrance ? Zone::PitEntrance : Zone::Track;

    const std::optional<int> pointInLane = isHuman || car.IsPlayerCar() ? findPointInLane(car) : std::nullopt;
    if (isHuman) {
        if (hasEnteredLane(car, pointInLane))
            enterPitLane(car, *pointInLane);
    } else if (car.state.IsBoundForPits() && pastEntry >= 0 && pastEntry <= turnInPoints) {
        enterPitLane(car, world.trackData.pitLine->FindNearestPoint(car.Position()));
    } else if (pointInLane && *pointInLane >= world.pitLane.lastSpeedMarker) {
        driveOnOut(car, *pointInLane);
    }
}

// In the pit lane.

// The first of two cars to turn in goes first, so they never wait for each other. A car that has been served
// may still be in the box, until the lane is free.
bool isBoxTaken(const CarLogic& car) {
    return std::ranges::any_of(car.world.cars, [&](const CarLogic* other) {
        if (other == &car || !other->IsPresent() || !other->IsInPitSequence())
            return false;
        if (other->PitPhase() == RaceState::LeavingPits)
            return !other->IsOut() && car.world.pitLane.IsAtBoxOf(car, *other);
        const bool waitsBehind =
            other->PitPhase() == RaceState::WaitingForBox && other->pit.RouteIndex() <= car.pit.RouteIndex();
        return other->pit.RouteEntry() == car.BoxEntry() && !waitsBehind;
    });
}

void turnOffPitLine(CarLogic& car, int entry, Zone zone) {
    car.pit.TurnOff(entry, car.world.pitLane.Line(entry).FindNearestPoint(car.Position()));
    car.state.zone = zone;
}

void driveDownLane(CarLogic& car) {
    if (car.pit.RouteKind() == PitRouteKind::PitLineOnly)
        return setPitPhase(car, RaceState::LeavingPits);
    const bool toBox = car.pit.RouteKind() == PitRouteKind::Box;
    const int entry = toBox ? car.BoxEntry() : car.GarageEntry();
    const int pastTurnOff = car.pit.PitLineIndex() - car.world.pitLane.turnOff[entry];
    if (pastTurnOff < 0)
        return;
    if (pastTurnOff > turnOffPoints && toBox) {
        car.pit.MissTurnOff();
    } else if (pastTurnOff > turnOffPoints) {
        car.ReturnToGarage();
    } else if (toBox) {
        turnOffPitLine(car, entry, Zone::BoxLine);
        setPitPhase(car, isBoxTaken(car) ? RaceState::WaitingForBox : RaceState::EnteringBox);
    } else {
        turnOffPitLine(car, entry, Zone::GarageLine);
        setPitPhase(car, RaceState::EnteringGarage);
    }
}

bool hasArrived(const CarLogic& car, bool isThere, f32 timeLimit) {
    return (car.Speed() < atRest && isThere) || hasLasted(car.pit.PhaseTime(), timeLimit);
}

void driveIntoBox(CarLogic& car) {
    if (!hasArrived(car, car.world.pitLane.IsAtBoxOf(car, car), longestWayToBox))
        return;
    car.dynamics.Hold();
    setPitPhase(car, RaceState::InBox);
}

void standInBox(CarLogic& car) {
    if (car.pitSync)
        car.pitSync->Refuel();
    if (!IsServiceOver(car))
        return;
    CompleteService(car);
    car.dynamics.ReleaseHold();
    car.pit.ReturnToPitLine(car.world.trackData.pitLine->FindNearestPoint(car.Position()));
    car.state.zone = Zone::PitLane;
    setPitPhase(car, RaceState::LeavingPits);
}

void driveIntoGarage(CarLogic& car) {
    const v4f garage = car.world.pitLane.Line(car.GarageEntry()).points.back();
    if (hasArrived(car, lengthXZ(garage - car.Position()) <= garageTolerance, longestWayToGarage))
        car.ReturnToGarage();
}

// The out lap is timed, but never counts.
void beginRun(CarLogicState& car) {
    car.sessionPhase = SessionPhase::OutLap;
    car.laps = std::max(car.laps, 0);
    car.currentLap = {.start = GameClock::Time(), .discounted = 1};
    car.splitIndex = 0;
}

// The AI joins the track at the line's end. A player gets his car back where the speed limit ends: he brings
// it up to speed himself, well before the first bend.
int endOfDriveOut(const CarLogic& car) {
    const int end = car.world.trackData.pitLine->pointCount - lastPointsOfExit;
    const bool isHandedOver =
        car.IsPlayerCar() && !car.IsRaceOver() && car.pit.RouteKind() != PitRouteKind::PitExit;
    return isHandedOver ? std::min(car.world.pitLane.lastSpeedMarker, end) : end;
}

void returnToRoad(CarLogic& car) {
    PitStopController::Cancel(car);
    car.state.zone = Zone::Track;
    car.LocateAfresh(CarLogic::Jump::WithinLap);
}

void leavePits(CarLogic& car) {
    returnToRoad(car);
    if (car.world.sessionKind == SessionKind::Practice && car.state.sessionPhase == SessionPhase::BeforeRun)
        beginRun(car.state);
    car.world.mode.TellPitStopEnd(car);
}

void driveOut(CarLogic& car) {
    if (car.pit.PitLineIndex() >= endOfDriveOut(car))
        leavePits(car);
}

void freeBlockedCar(CarLogic& car) {
    const RaceState phase = car.PitPhase();
    const bool isOnPitLine = phase == RaceState::Pitting || phase == RaceState::LeavingPits;
    const bool isBlocked = isOnPitLine && car.Speed() < atRest && !car.IsOut();
    car.pit.NoteStanding(isBlocked, GameClock::Time());
    if (!isBlocked || !hasLasted(car.pit.StandingSince(), longestWaitBehindParkedCar))
        return;
    const std::optional<int> past = car.world.pitLane.FindPointPastParkedCar(car);
    if (past && *past >= car.world.trackData.pitLine->pointCount) {
        leavePits(car);
        car.ResetOntoTrack();
    } else if (past) {
        car.PutOnPitLine(*past, CarLogic::Jump::WithinLap);
    } else if (hasLasted(car.pit.StandingSince(), longestStandstill)) {
        car.PutOnPitLine(car.pit.PitLineIndex(), CarLogic::Jump::WithinLap);
    }
}

// In seconds, at the speed that the car has now; points are 1 m apart.
f32 timeToControl(const CarLogic& car) {
    constexpr f32 leastSpeed = 1;  // m/s
    if (!car.IsPlayerCar() || !car.IsInPitSequence() || car.PitPhase() != RaceState::LeavingPits)
        return 0;
    return f32(endOfDriveOut(car) - car.pit.PitLineIndex()) / std::max(car.Speed(), leastSpeed);
}

// While the pit line is on the road, other drivers steer round a wreck only if it counts as on the road.
bool isWreckOnRoad(const CarLogic& car) {
    return car.IsOut() && car.IsInPitSequence() && car.pit.RouteEntry() == RacingLine::pitLine &&
           car.pit.PitLineIndex() < car.world.pitLane.separation;
}

void followRoute(CarLogic& car) {
    car.pit.Follow(car.world.pitLane, car.Position());
    switch (car.PitPhase()) {
        case RaceState::Pitting:
            return driveDownLane(car);
        case RaceState::WaitingForBox:
            if (!isBoxTaken(car))
                setPitPhase(car, RaceState::EnteringBox);
            return;
        case RaceState::EnteringBox:
            return driveIntoBox(car);
        case RaceState::InBox:
            return standInBox(car);
        case RaceState::EnteringGarage:
            return driveIntoGarage(car);
        case RaceState::LeavingPits:
            return driveOut(car);
        default:  // it stands in its garage
            return;
    }
}

}  // namespace

void PitStopController::Update(CarLogic& car) {
    if (!car.IsPresent())
        return;
    if (isWreckOnRoad(car)) {
        returnToRoad(car);
    } else if (car.IsInPitSequence()) {
        followRoute(car);
    } else {
        expireAnswer(car);
        if (car.IsOnTrack()) {
            callCarIn(car);
            watchPitEntry(car);
            takeCallBack(car);
            reviewService(car);
        }
    }
    if (car.IsInPitSequence()) {
        freeBlockedCar(car);
        applySpeedLimit(car);
    }
    car.state.timeToControl = timeToControl(car);
}

void PitStopController::SetState(CarLogic& car, PitStopState state) {
    const bool wasInSequence = car.IsInPitSequence();
    car.state.pitStopState = state;
    car.pit.BeginState(GameClock::Time());
    if (wasInSequence)
        car.world.ai->OnPitSequenceEnd(car);

    if (state == PitStopState::None)
        car.state.serviceKind = ServiceKind::DriveThrough;
    else if (state == PitStopState::Requested)
        car.world.mode.Callbacks().Schedule(CarLogic::answerPitRequestCall, &car, answerTime);
    else if (state == PitStopState::InSequence)
        car.world.ai->OnPitSequenceStart(car);
    else if (car.state.IsBoundForPits())
        car.state.serviceKind = ChooseService(car);
}

void PitStopController::OnRequestButton(CarLogic& car) {
    const PitStopState state = car.state.pitStopState;
    if (state == PitStopState::None && car.state.zone == Zone::Track &&
        car.state.raceState == RaceState::Racing)
        SetState(car, PitStopState::Requested);
    else if (state == PitStopState::Requested || state == PitStopState::Accepted ||
             (state == PitStopState::CalledIn && car.conduct.penalty != CarStatus::StopAndGo))
        SetState(car, PitStopState::Withdrawn);
}

void PitStopController::Cancel(CarLogic& car) {
    car.pit.ReturnToPitLine(car.pit.PitLineIndex());
    setPitPhase(car, RaceState::Racing);
    car.dynamics.pitLimitRule = 0;
    car.dynamics.ReleaseHold();
    SetState(car, PitStopState::None);
}

void PitStopController::Park(CarLogic& car, int garageLinePoint) {
    Cancel(car);
    car.pit.Park(car.world.pitLane.turnOff[car.GarageEntry()], car.GarageEntry(), garageLinePoint);
    car.dynamics.pitLimitRule = 1;
    car.state.serviceKind = ServiceKind::Garage;
    SetState(car, PitStopState::InSequence);
}

void PitStopController::StartDriveOut(CarLogic& car) {
    Cancel(car);
    car.pit.LeaveGarage();
    car.dynamics.pitLimitRule = 1;
    setPitPhase(car, RaceState::LeavingPits);
    SetState(car, PitStopState::InSequence);
}

void CarLogic::CallIntoPits(i32 reason) {
    if (state.raceState != RaceState::Racing || !IsOnTrack() || state.pitStopState > PitStopState::Accepted)
        return;
    PitStopController::SetState(*this, PitStopState::CalledIn);
    if (reason > 0 && reason <= i32(ServiceKind::DriveThrough))
        state.serviceKind = ServiceKind(reason);
}

// The team serves one car at a time. A team-mate in its garage or out of the race needs no crew.
void CarLogic::AnswerPitRequest() {
    if (state.pitStopState != PitStopState::Requested || !hasLasted(pit.StateTime(), answerTime))
        return;
    const CarLogic* const mate = GetTeamMate();
    const bool isCrewBusy = mate && !mate->IsOut() && mate->state.zone != Zone::Garage &&
                            mate->state.pitStopState >= PitStopState::Accepted &&
                            mate->state.pitStopState != PitStopState::SentToGarage;
    PitStopController::SetState(*this, isCrewBusy ? PitStopState::Refused : PitStopState::Accepted);
}

}  // namespace corvanta
