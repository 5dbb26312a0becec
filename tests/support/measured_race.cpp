#include "tests/support/measured_race.h"

#include <algorithm>
#include <cmath>

namespace corvanta {

void MeasuredRace::StartPractice() {
    LocalMode::Start();
    world->SetSessionKind(SessionKind::Practice);
    world->ScheduleSessionStart();
}

void MeasuredRace::Put(int index, int point, f32 offset, f32 speed, f32 angle) {
    constexpr f32 wheelRadius = 0.33f;
    const TrackLine& line = world->racingLine;
    const v4f along = platform::safeNormalise(line.GetDelta(line.Wrap(point), 1));
    CarLogic& car = Car(index);
    car.PlaceAt(line.points[line.Wrap(point)] + v4f{along.z, 0, -along.x, 0} * offset,
                std::atan2(along.x, along.z) + angle, Zone::Track);
    car.dynamics.state.velocity = car.dynamics.state.Forward() * speed;
    std::ranges::fill(car.dynamics.telemetry.wheelSpeed, speed / wheelRadius);
    measures.NotePlacement(car);
}

bool MeasuredRace::RunToTheEnd(const std::function<void()>& afterStep) {
    constexpr f32 longestLap = 200;  // s
    const auto isOver = [&] {
        if (afterStep)
            afterStep();
        return std::ranges::all_of(world->Cars(CarFilter::AI), &CarLogic::IsRaceOver);
    };
    return RunUntil(isOver, f32(world->state.lapTotal + 1) * longestLap);
}

}  // namespace corvanta
