#include "ai/ai_driver.h"

#include "ai/racing_field.h"
#include "core/data_registry.h"
#include "database/driver.h"
#include "world/game_clock.h"

namespace corvanta {

void ShownStyle::BringIntoRange() {
    constexpr f32 slowest = 0.1f, fastest = 2;
    pace = std::clamp(platform::saturate(pace), slowest, fastest);
    braking = std::clamp(platform::saturate(braking), softestBraking, hardestBraking);
}

AIDriver::AIDriver(RacingField& owner, CarLogic& ownCar)
    : DataComponent(static_cast<AIDriverState*>(this), sizeof(AIDriverState)),
      car(ownCar),
      field(owner),
      tuning(owner.tuning),
      skillLoss(ownCar.world.fakeTimes.SkillLoss(g_Drivers.Find(ownCar.driverId))),
      worstDayLoss(ownCar.world.fakeTimes.WorstDayLoss(g_Drivers.Find(ownCar.driverId))),
      blockHash(hashStrings(ownCar.name, ".aiinput")) {
    constexpr int hardest = 3;
    const int difficulty = tuning.arcade ? hardest : car.world.options.aiDifficulty;
    skillLevel = AISkill::LevelOfDifficulty(difficulty);
    variability = {g_Drivers.Find(car.driverId), difficulty, car.state.laps};
    shown = {OwnPace(), -tuning.braking};
    DataRegistry::Publish(blockHash, &controls, sizeof controls);
}

AIDriver::~AIDriver() { DataRegistry::Withdraw(blockHash); }

void AIDriver::Reset() {
    outputs = {};
    place = {};
    motion = {};
    plan = {};
    lane = {};
    grid = {};
    decision = {};
    traffic = {};
    zones = {};
}

void AIDriver::AfterLoad() {
    const bool isSound = AreSound({outputs.throttle,
                                   outputs.brake,
                                   outputs.steering,
                                   place.lineFraction,
                                   place.lateralOffset,
                                   motion.position.x,
                                   motion.position.z,
                                   motion.velocity.x,
                                   motion.velocity.z,
                                   motion.forwardSpeed,
                                   motion.forwardAcceleration,
                                   motion.lineSpeed,
                                   motion.lineSpeedChange,
                                   plan.progress.exitFraction,
                                   plan.progress.exitFractionAfterLookAhead,
                                   plan.targetSpeed,
                                   plan.nextCentreSpeed,
                                   plan.sectionSpeed,
                                   plan.nextSectionSpeed,
                                   plan.carsAheadLimit,
                                   plan.queueTime,
                                   lane.lateralTarget,
                                   grid.offset,
                                   grid.randomPart,
                                   grid.gridLateralTarget}) &&
                         decision.IsSound() && zones.IsSound() && lane.gapCode >= 0 &&
                         lane.gapCode <= LateralGapSet::NoGap && place.line >= LinePlace::unlocated &&
                         place.line < RacingLine::entryCount &&
                         field.Line(place.line).curve.HasPoint(place.nearestIndex) &&
                         field.lines.racing.curve.HasPoint(grid.gridEndIndex);
    if (!isSound)
        Reset();
    skillLevel = std::clamp(skillLevel, AISkill::lowestLevel, AISkill::highestLevel);
    variability.BringIntoRange();
    shown.BringIntoRange();
    traffic.BringIntoRange(int(field.Drivers().size()));
}

bool AIDriver::IsInTrouble() const {
    const CarDynamics& body = car.dynamics;
    return !IsRacing() || car.IsOut() || body.telemetry.failures || (~body.telemetry.parts & AllParts) ||
           body.offRoad || body.upset || (car.state.status & (CarStatus::AnyYellow | CarStatus::AnyBlue)) ||
           car.state.pitStopState == PitStopState::Accepted;
}

// A car that is out of the race is an obstacle at once: otherwise the drivers behind it would stop too close
// to get round it. A player who is stuck with his foot down never counts as held up, but becomes an obstacle
// after a few seconds.
bool AIDriver::IsObstacle() const {
    constexpr f32 patience = 3;  // s
    const bool isHeldUp = traffic.engaged || GameClock::Time() > car.conduct.slowSince + patience;
    return car.IsOut() || MovesBackwards() || (car.conduct.slow && !IsQueueing() && isHeldUp);
}

bool AIDriver::MovesBackwards() const {
    constexpr f32 slowest = 1;  // m/s
    return IsOnTrack() && work.lineVelocity.z < -slowest;
}

void AIDriver::UpdateRaceState() {
    decision.Update({.missingParts = ~car.dynamics.telemetry.parts & AllParts,
                     .status = car.state.status,
                     .raceIsOver = car.IsRaceOver(),
                     .isOutOrOffRoad = !IsRacing() || car.dynamics.offRoad});
    if (tuning.arcade && !plan.progress.braking)
        skillLevel = traffic.skillLevel;
    if (!grid.startPhase)
        variability.Step(field.StepTime());
}

void AIDriver::SlowForTroubles() {
    constexpr f32 easing = 5;  // m/s below his speed
    const f32 speed = motion.forwardSpeed;
    f32& target = plan.targetSpeed;
    if (!IsRacing() && target > 0)  // if he braked hard, he couldn't pull aside
        target = std::min(target, std::max(Skill().minimumSpeed, speed - easing));
    if (decision.CapsSpeed())
        target = decision.CapSpeed(std::min(target, plan.carsAheadLimit), speed,
                                   IsOnTrack() ? traffic.followSpeedLimit : Skill().topSpeed);

    // A car without drive rolls out of the way, but not backwards down a hill.
    const CarDynamicsState& driving = car.dynamics.telemetry;
    if (speed < 0 && (driving.failures & EndOfRun || driving.Is(CarDynamicsState::OutOfFuel)))
        target = 0;
}

void AIDriver::Drive() {
    plan.queueTime = std::max(plan.queueTime - field.StepTime(), 0.0f);
    if (IsOnTrack()) {
        WeighCarsAhead();
        LateralStage();
    }

    if (!car.IsAutoDriven()) {
        if (IsOnTrack()) {
            RacingSpeedStage();
            LearnPlayersStyle();
        }
        lane.lateralTarget = place.lateralOffset;
        SlowForTroubles();
        UpdateControls();
        return;
    }

    if (car.state.zone == Zone::Grid) {
        GridStage();
    } else if (!IsOnTrack()) {
        UpdatePitLaneLimit();
        PitSpeedStage();
        KeepDistanceOnPitLine();
        PitSteeringStage();
    } else if (car.state.zone == Zone::Garage) {
        outputs.steering = plan.targetSpeed = plan.carsAheadLimit = 0;
    } else {
        RacingSpeedStage();
        KeepDistance();
        KeepDistanceToPitLine();
        GiveWay();
        TurnRoundSlowly();
        GetAwayLikePlayer();
        RacingSteeringStage();
    }
    SlowForTroubles();
    UpdateControls();
    PublishControls();
}

}  // namespace corvanta
