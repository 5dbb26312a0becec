#include "tests/support/staged_race.h"

#include <algorithm>
#include <cmath>

#include "world/component_registry.h"

namespace corvanta {

StagedRace::StagedRace(int carCount, const std::function<void(ServerOptions&)>& change) {
    ServerOptions& options = circuit.options;
    options.carCount = u8(carCount);
    options.laps = 10;
    options.climate = Sunny;
    options.failures = 0;
    for (ServerOptions::Entry& entry : options.drivers)
        entry.playerDrives = &entry == options.drivers;
    if (change)
        change(options);

    GameClock::SetRate(options.framerate);
    GameClock::SetTime(0);
    ComponentRegistry::instance().currentSeed = &seed;
    world = std::make_unique<RaceWorld>(*circuit.track.track, circuit.track, *this, options);
    world->AddCallbackKinds();
    world->Setup(std::make_unique<AIField>());
}

StagedRace::~StagedRace() { ComponentRegistry::instance().currentSeed = nullptr; }

f32 StagedRace::WayOf(int point) const {
    return f32(world->racingLine.Wrap(point - circuit.track.finishPoint));
}

void StagedRace::StartFlying() {
    world->SetRuleFlags(CarFilter::All, ~0u);
    world->StartRace();
    GameClock::SetTime(world->openingEnd + 1);
    for (CarLogic* car : world->cars) {
        const f32 way = 1000 - 250 * f32(car->Index());
        car->state.laps = i32(std::floor(way / LapLength()));
        Jump(*car, way);
    }
    for (CarLogic* car : world->cars)
        car->conduct = {};
}

void StagedRace::Step() {
    GameClock::Advance();
    callbacks.FireDue(GameClock::Time());
    world->Update();
}

void StagedRace::Wait(f32 seconds) {
    for (long steps = std::lround(seconds / GameClock::Step()); steps > 0; --steps)
        Step();
}

void StagedRace::PutOnLine(CarLogic& car, const TrackLine& line, f32 place, f32 speed, f32 toTheRight) {
    const v4f along = platform::safeNormalise(line.GetDelta(std::min(int(place), line.pointCount - 2), 1));
    const v4f right{along.z, 0, -along.x, 0};
    RigidBodyState& body = car.dynamics.state;
    body.position = line.Interpolate(place) + right * toTheRight;
    body.rows.r0 = right;
    body.rows.r2 = along;
    car.dynamics.telemetry.speed = speed;
}

void StagedRace::Put(CarLogic& car, f32 way, f32 speed, f32 toTheRight) {
    ways[car.Index()] = way;
    const f64 place = f64(way) + circuit.track.finishPoint, length = LapLength();
    PutOnLine(car, world->racingLine, f32(place - std::floor(place / length) * length), speed, toTheRight);
}

void StagedRace::Jump(CarLogic& car, f32 way, f32 speed, f32 toTheRight) {
    Put(car, way, speed, toTheRight);
    car.LocateAfresh(CarLogic::Jump::Anew);
    Step();
}

void StagedRace::DriveTo(CarLogic& car, f32 way, f32 pointsPerStep) {
    for (const f32& now = ways[car.Index()]; now != way;) {
        Put(car, std::clamp(way, now - pointsPerStep, now + pointsPerStep));
        Step();
    }
}

void StagedRace::DriveToPitEntry(CarLogic& car) {
    const f32 lapStart = std::floor(ways[car.Index()] / LapLength()) * LapLength();
    DriveTo(car, lapStart + WayOf(circuit.track.pitEntryPoint) + 1);
}

void StagedRace::MoveThroughPits(CarLogic& car) {
    if (!car.IsInPitSequence() || car.dynamics.IsHeld())
        return;
    const TrackLine& line = world->pitLane.Line(car.pit.RouteEntry());
    const int at = car.pit.RouteIndex();
    int end = line.pointCount - 1;
    if (car.PitPhase() == RaceState::EnteringBox)
        end = world->pitLane.stopIndex[car.PitBox()];
    else if (car.PitPhase() == RaceState::WaitingForBox)
        end = line.pointCount / 2;
    PutOnLine(car, line, f32(std::min(at + 1, end)), at < end ? 20 : 0);
}

bool StagedRace::DriveThroughPitsUntil(CarLogic& car, const std::function<bool()>& isDone) {
    for (const f32 end = GameClock::Time() + 60; !isDone() && GameClock::Time() < end; Step())
        MoveThroughPits(car);
    ways[car.Index()] = f32(car.RaceDistance() * LapLength());
    return isDone();
}

void StagedRace::OnLapCompleted(CarLogic& car) {
    Note("lap", car);
    if (onLap)
        onLap(car);
}

void StagedRace::Note(const char* hook, const CarLogic& car) {
    hooks += hook + std::to_string(car.Index()) + " ";
}

}  // namespace corvanta
