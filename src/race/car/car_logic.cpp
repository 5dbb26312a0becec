#include "race/car/car_logic.h"

#include <algorithm>

#include "database/driver.h"
#include "database/team.h"
#include "database/track.h"
#include "race/pit/pit_anim_sync_state.h"
#include "race/race_world.h"

namespace corvanta {
namespace {

// All that race control still has to say to a car that has finished.
constexpr u32 rulesAfterTheFlag = 0xc0000000 | CarStatus::Red | CarStatus::Green | CarStatus::Finished;

bool hasOwnBox(const Team& team) { return team.teamno >= 0 && team.teamno < TrackData::pitStopCount; }

// One of the team's two garages, or else the first that is free.
i32 choosePitSlot(const RaceWorld& world, const Team& team) {
    const auto isFree = [&](i32 slot) {
        return std::ranges::count(world.cars, slot, &CarLogic::pitSlot) == 0;
    };
    if (hasOwnBox(team))
        for (const i32 slot : {2 * team.teamno, 2 * team.teamno + 1})
            if (isFree(slot))
                return slot;
    i32 slot = 0;
    while (!isFree(slot))
        ++slot;
    return slot;
}

}  // namespace

constinit const BoundCallback<CarLogic> CarLogic::answerPitRequestCall(&CarLogic::AnswerPitRequest);
constinit const BoundCallback<CarLogic> CarLogic::sendOutOfGarageCall(&CarLogic::SendOutOfGarage);
constinit const BoundCallback<CarLogic> CarLogic::recoverIfStuckCall(&CarLogic::RecoverIfStuck);
constinit const BoundCallback<CarLogic> CarLogic::returnToGarageCall(&CarLogic::ReturnToGarage);

CarLogic::CarLogic(RaceWorld& raceWorld, StringRef carName, HString driver, const Team* carTeam, u32 flags)
    : DataComponent(static_cast<CarLogicData*>(this), sizeof(CarLogicData)),
      world(raceWorld),
      name(carName),
      team(carTeam),
      ghost(flags & GhostCar),
      pitSlot(choosePitSlot(world, *team)),
      dynamics(carName, driver, team->name.hash(), world.track.name, ghost),
      key(hashStrings(carName, ".logic")),
      firstDriverId(driver),
      aiInput(hashStrings(carName, ".aiinput")),
      playerInput(hashStrings(carName, ".playerinput")),
      inputSource(&playerInput) {
    state.carNumber = i32(world.cars.size()) + 1;
    state.gridSlot = state.runningPosition = state.racePosition = Index();
    state.solid = !ghost;
    driverId = driver;
    role.playerFlag = bool(flags & PlayerCar);
    role.allowedFailures = dynamics.AllowedFailures();
    if (ghost)
        UseDefaultInput();
    DataRegistry::Publish(key, &state, sizeof state);
}

CarLogic::~CarLogic() {
    if (pitSync)
        pitSync->End();
    DataRegistry::Withdraw(key);
}

bool CarLogic::IsPlayerCar() const { return role.playerFlag && !world.switches.allAI; }

CarLogic* CarLogic::GetTeamMate() const {
    const auto mate = std::ranges::find_if(world.cars, [this](const CarLogic* other) {
        return other != this && !other->ghost && other->team == team;
    });
    return mate == world.cars.end() ? nullptr : *mate;
}

StringRef CarLogic::GetDriverName() const {
    const Driver* const driver = g_Drivers.Find(driverId);
    return driver ? driver->getName() : "";
}

int CarLogic::PitBox() const { return hasOwnBox(*team) ? team->teamno : pitSlot / 2; }

f64 CarLogic::RaceDistance() const {
    return IsRaceOver() ? outcome.raceDistance : f64(state.laps - tracking.lineDebt) + state.lapFraction;
}

void CarLogic::SetFinished() {
    if (IsRaceOver())
        return;
    outcome.finishRank = world.FinishedCount();
    EndRace(RaceState::Finished);
    ruleWord &= rulesAfterTheFlag;
    state.status = (state.status & rulesAfterTheFlag) | CarStatus::Finished;
}

void CarLogic::Retire(i32 reason) {
    if (IsRaceOver())
        return;
    EndRace(RaceState::Retired);
    outcome.retireReason = reason;
    ruleWord = 0;
    world.mode.TellCarRetired(*this);
}

void CarLogic::Disqualify(i32 reason) {
    if (IsRaceOver())
        return;
    EndRace(RaceState::Disqualified);
    outcome.disqualifyReason = reason;
    ruleWord = 0;
    world.mode.TellCarDisqualified(*this);
}

void CarLogic::EndRace(RaceState result) {
    outcome.raceDistance = f32(world.timing.DistanceForOrder(*this));
    outcome.time = GameClock::Time();
    pit.KeepPhase(state.raceState);
    state.raceState = result;
    conduct.penalty = 0;
}

void CarLogic::Reinstate() {
    state.raceState = PitPhase();
    state.status = 0;
    outcome = {};
    conduct = {};
    if (!ghost)
        SetSolid(true);
}

void CarLogic::Repair() {
    dynamics.ResetDamageAndTyres();
    dynamics.RepairFailures();
    state.damage = 0;
}

void CarLogic::CompleteAllLaps(i32 count) {
    state.laps += std::max(std::min(count, world.state.lapTotal - state.laps), 0);
}

void CarLogic::GotoLastLap() { state.laps = std::max(state.laps, world.state.lapTotal - 1); }

void CarLogic::SubtractLaps(i32 count) {
    if (state.laps > 0)
        state.laps -= std::min(count, state.laps);
}

void CarLogic::SetSolid(bool on) {
    dynamics.SetSolid(on);
    state.solid = on;
}

}  // namespace corvanta
