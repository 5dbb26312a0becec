#include "modes/weekend/test_drive.h"

namespace corvanta {
namespace {

ServerOptions& useTestDriveRules(ServerOptions& options) {
    options.launchControl = 1;
    return options;
}

TestDriveLapRecord withSpeeds(const LapTimes& times, const RaceWorld& world) {
    const TrackData& track = world.trackData;
    const TrackLine& line = world.racingLine;
    const int extents[] = {line.Wrap(track.split1Point - track.finishPoint),
                           line.Wrap(track.split2Point - track.split1Point),
                           line.Wrap(track.finishPoint - track.split2Point), line.pointCount};
    TestDriveLapRecord lap{times};
    for (int column = 0; column < TestDriveLapRecord::columns; ++column)
        if (lap.Time(column) > 0)
            lap.speeds[column] = f32(extents[column]) / lap.Time(column);
    return lap;
}

}  // namespace

constinit const LiveCall<TestDrive> TestDrive::jumpToGarageCall(&TestDrive::JumpToGarage);

TestDrive::TestDrive(ServerOptions& gameOptions)
    : GarageMode("TestDrive", KeepPlayers(useTestDriveRules(gameOptions), 1)) {
    if (IsReady())
        SetUp();
}

TestDrive::TestDrive(Input& savedReplay) : GarageMode("TestDrive", savedReplay) {
    if (!HasPlayers(1))
        return;
    SetUp();
    ShowSavedReplay(savedReplay);
}

void TestDrive::SetUp() {
    constexpr f32 hour = 3600;
    AddOwnCalls({&jumpToGarageCall});
    AddPlayerWith<SessionScreenState>(*this);
    world->switches.adjustments = 1;
    AllowFailures(allFailures);
    SetUpRuns(practiceLapLimit, hour);
}

void TestDrive::Start() {
    GarageMode::Start();
    world->state.startState = StartState::SessionBegun;
    BeginSession();
}

void TestDrive::BeginSession() {
    constexpr u32 settlingSteps = 80;
    StepPhysics(settlingSteps);
    world->ScheduleSessionStart();
    SendPlayerToGarage();
    ScheduleRuns(false);
    restartSnapshot->Capture();
}

void TestDrive::Restart() {
    RestoreStart();
    UseOtherDraws();
    Player().SetViewedCar(&PlayersCar());
    JumpToGarage();
}

bool TestDrive::Offers(ModeEvent event) const {
    return event == ModeEvent::JumpToGarage ? !PlayersCar().IsInPitSequence() : GarageMode::Offers(event);
}

void TestDrive::HandleEvent(ModeEvent event) {
    if (event == ModeEvent::JumpToGarage && IsLive())
        JumpToGarage();
    else
        GarageMode::HandleEvent(event);
}

void TestDrive::OnLapCompleted(CarLogic& car) {
    if (&car == &PlayersCar() && car.state.lastLap.HasStarted())
        statistics.Add(withSpeeds(car.state.lastLap, *world));
}

void TestDrive::GarageRule(CarLogic& car) {
    Refuel(car);
    GarageMode::GarageRule(car);
}

}  // namespace corvanta
