#include "tests/support/measured_race.h"

#include <algorithm>

namespace corvanta {

void MeasuredRace::AfterPhysics() {
    if (IsLive())
        measures.Observe();
}

void MeasuredRace::StartPractice() {
    LocalMode::Start();
    world->SetSessionKind(SessionKind::Practice);
    world->ScheduleSessionStart();
}

bool MeasuredRace::RunToTheEnd(const std::function<void()>& afterStep) {
    constexpr f32 longestLap = 200;  // s
    if (world->state.startState == StartState::None)
        Start();
    const auto isOver = [&] {
        if (afterStep)
            afterStep();
        return std::ranges::all_of(world->Cars(CarFilter::AI), &CarLogic::IsRaceOver);
    };
    return RunUntil(isOver, f32(world->state.lapTotal + 1) * longestLap);
}

}  // namespace corvanta
