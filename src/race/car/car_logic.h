#pragma once

#include <optional>

#include "core/text/string.h"
#include "physics/car/car_dynamics.h"
#include "race/car/car_input_source.h"
#include "race/car/car_logic_data.h"
#include "track/racing_line.h"
#include "world/server_callback_queue.h"

namespace corvanta {

class PitAnimSyncState;
class RaceWorld;
class ReplayChannel;
struct Team;

inline i32 g_ReverseTracking = 0;  // 1: nobody is warned of going the wrong way

// Who drives a car. What it does with its pedals and buttons, how rivals treat it and what is shown follow
// from this.
enum class CarDriver {
    InputSource,  // a player, a ghost, or a player on another machine
    Computer,
    RecordedSource,    // a replay of an InputSource
    RecordedComputer,  // a replay of the Computer
};
constexpr bool isComputer(CarDriver driver) {
    return driver == CarDriver::Computer || driver == CarDriver::RecordedComputer;
}

// One car of a race: who drives it, where it is, what it has done and what is asked of it.
class CarLogic : public CarLogicData, private DataComponent {
public:
    enum Flags : u32 { PlayerCar = 0x1, GhostCar = 0x2 };

    // For the world, which adds the car as its next one.
    CarLogic(RaceWorld& raceWorld, StringRef carName, HString driver, const Team* carTeam, u32 flags);
    ~CarLogic() override;

    int Index() const { return state.carNumber - 1; }
    bool IsPlayerCar() const;
    CarLogic* GetTeamMate() const;  // null without one
    StringRef GetDriverName() const;
    f32 Speed() const { return dynamics.telemetry.speed; }
    v4f Position() const { return dynamics.state.position; }

    bool IsPresent() const { return state.solid && !ghost; }  // other cars must take it into account
    bool IsOnTrack() const { return state.zone == Zone::Track || state.zone == Zone::PitEntrance; }
    bool IsInPitSequence() const { return state.IsInPitSequence(); }
    RaceState PitPhase() const { return IsRaceOver() ? pit.PhaseAfterRace() : state.raceState; }
    bool HasFinished() const { return state.HasFinished(); }
    bool IsOut() const { return state.IsOut(); }
    bool IsComingHome() const {  // its race was ended in the middle of a lap
        return HasFinished() && outcome.raceDistance > f32(state.laps);
    }
    bool IsRaceOver() const { return HasFinished() || IsOut(); }
    f32 BeyondRoadEdge() const;  // m; below 0 on the road
    f64 RaceDistance() const;    // laps; frozen when its race is over

    // Its standing: car_logic.cpp. A car whose race is over can't finish, retire or be disqualified.
    void SetFinished();
    void Retire(i32 reason);
    void Disqualify(i32 reason);
    void Reinstate();  // it races again, present and without a penalty
    void Repair();     // all its damage and failures
    void CompleteAllLaps(i32 count);
    void GotoLastLap();
    void SubtractLaps(i32 count);
    void SetSolid(bool on);

    // What the mode decides about the car.
    void DiscountLap() { state.currentLap.discounted = 1; }  // the lap goes on, but it won't count
    void BeginRunUp() { state.currentLap = {.discounted = 1}; }
    void CountLapsFrom(i32 completed) { state.laps = completed; }
    void CreditBestLap(f32 time) { state.bestLap = {.lap = time}; }  // s; without driving it
    void BeginInLap() { state.sessionPhase = SessionPhase::InLap; }
    void EndSession() { state.sessionPhase = SessionPhase::Done; }
    void SetRules(u32 flags) { ruleWord = flags; }              // the bits of CarStatus that may be set
    void ChooseTyres(i32 choice) { role.tyreChoice = choice; }  // for its next stop, as in CarRole
    void MakePlayerCar() { role.playerFlag = 1; }
    void SetMarker(u32 kind) { state.markerKind = kind; }
    void ForgetControls();

    // Places: car_placing.cpp.
    void PlaceAt(v4f position, f32 heading, Zone zone);    // standing, released, out of any pit sequence
    void PlaceOnLine(int point, Zone zone = Zone::Track);  // standing, heading along the racing line
    void PlaceOnGrid();                                    // on its slot
    void ResetToStart();      // it starts again: in a race from the grid, else from its garage
    void ResetOntoTrack();    // on the next free place of the racing line
    void ReturnToGarage();    // also tells the mode
    void ResetToPitGarage();  // onto the pit line in front of its garage, to drive out
    void SendOutOfGarage();   // an AI car drives out as soon as the lane has a gap

    // After a jump within its lap the timing lines that the car has passed count as crossed.
    enum class Jump { Anew, WithinLap };
    void LocateAfresh(Jump jump);
    void PutOnPitLine(int from, Jump jump);  // on the next free place; its pit sequence goes on

    // Pits: the folder pit/.
    int PitBox() const;                                                    // 0 to 9
    int BoxEntry() const { return RacingLine::firstPitStop + PitBox(); }   // as `pit` has it
    int GarageEntry() const { return RacingLine::firstGarage + pitSlot; }  // as `pit` has it
    void CallIntoPits(i32 reason);                                         // reason above 0: a ServiceKind
    void AnswerPitRequest();
    void SetStrategy(const PitStrategy& strategy);  // without stops that make no sense

    // Controls: car_input.cpp.
    CarDriver DrivenBy() const;
    bool IsAutoDriven() const { return isComputer(DrivenBy()); }
    void SetAutoDrive(bool on) { driving.autoDrive = on; }
    CarInputSource* SetInputSource(CarInputSource* source);  // borrowed; answers the previous one
    void UseDefaultInput() { SetInputSource(&defaultInput); }
    void UsePlayerInput() { SetInputSource(&playerInput); }
    void IgnorePlayer(bool on);  // doesn't change whether the AI drives
    void SetInputRecordChannel(ReplayChannel* newChannel) { channel = newChannel; }  // or null
    const CarControlBlock& GetControls() const { return driving.controls; }
    ControlOptions GetControlOptions() const { return driving.controlOptions; }
    void SetControlOptions(ControlOptions options);

    // A step, as the world calls it: car_tracking.cpp, race_control.cpp, car_input.cpp.
    static void RegisterTrackEventHandlers();
    void Track();
    void ChooseDriver();  // settles DrivenBy until the end of Update
    void Update();
    void RecoverIfStuck();

    void CheckLoadedState();  // car_loading.cpp

    // For the mode's queue of timed calls.
    static const BoundCallback<CarLogic> answerPitRequestCall, sendOutOfGarageCall, recoverIfStuckCall,
        returnToGarageCall;

    RaceWorld& world;
    const String name;
    const Team* team;
    const bool ghost;
    const i32 pitSlot;  // its garage, 0 to 19
    CarDynamics dynamics;
    PitAnimSyncState* pitSync = nullptr;  // null unless one serves the car

private:
    void EndRace(RaceState result);

    void MoveTo(v4f position, f32 heading, Zone zone, Jump jump);
    void PutIntoGarage();
    void AbandonLap();

    RacingLinePlace PlaceOnRacingLine() const;
    int FindNearestPoint() const;
    void LocateAt(int nearest);
    void SearchPlace();

    CarDriver FindDriver() const;
    CarControlBlock ReadControls() const;

    const HString key;
    const HString firstDriverId;
    PublishedInput aiInput, playerInput;
    DefaultInput defaultInput;
    CarInputSource* inputSource;
    ReplayChannel* channel = nullptr;
    std::optional<CarDriver> driverInStep;
};

}  // namespace corvanta
