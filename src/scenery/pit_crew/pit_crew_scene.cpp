#include "scenery/pit_crew/pit_crew_scene.h"

#include <algorithm>
#include <cstdio>

#include "database/team.h"
#include "platform/numbers.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

// Null for a car that is not on its way through the pits.
const char* describeStop(const CarLogicState& car) {
    switch (car.raceState) {
        case RaceState::EnteringBox:
            return "starting pitstop";
        case RaceState::Pitting:
            return "pitting";
        case RaceState::InBox:
            return "waiting for end of pitstop";
        case RaceState::LeavingPits:
            return "leaving the pitlane";
        default:
            return car.zone == Zone::PitEntrance ? "in pit entrance"
                   : car.zone == Zone::PitLane   ? "in pitlane"
                                                 : nullptr;
    }
}

CarModel* carOfView(size_t index) {
    const auto& views = SceneContext::current->views;
    return index < views.size() ? views[index]->followedCar : nullptr;
}

}  // namespace

PitCrewScene::PitCrewScene() : SceneObject(RL_Background, updates) {
    if (g_TrackData)
        PlaceBoxes();
}

// A box faces the way that its line comes in; beyond the box, the line may turn back to the lane.
void PitCrewScene::PlaceBoxes() {
    constexpr f32 clearance = 0.01f;  // m over the ground
    for (int i = 0; i < TrackData::pitStopCount; i++) {
        v4f place = g_TrackData->pitBoxes[size_t(i)].r3;
        const TrackLine& line = *g_TrackData->racingLines->entries[RacingLine::firstPitStop + i].line;
        const v4f back = line.GetDelta(std::max(line.FindNearestPoint(place), 1), -1);
        g_SodMesh->SnapToGroundFrom(place, -1);

        Matrix& box = boxes[size_t(i)];
        box = Matrix::FromDirections(platform::safeNormalise(v4f{-back.x, 0, -back.z, 0}), {0, 1, 0, 0});
        box.r3 = {place.x, place.y + clearance, place.z, 1};
    }
}

void PitCrewScene::Load(const Team* team) {
    if (archive)
        return;
    archive.emplace("PitCrew.wad", "PitCrew");
    crew.Load(team);
}

void PitCrewScene::StopCrew() {
    served = nullptr;
    crew.Hide();
}

void PitCrewScene::Update(FrameContext*) {
    if (!race->raceBegun)
        return StopCrew();
    if (!served)
        LookForStop();
    if (!served)
        return;

    // A car that waits for its team-mate to be served keeps its crew.
    const CarLogicState& car = *served->logic;
    if (carOfView(viewIndex) != served || !(describeStop(car) || car.raceState == RaceState::WaitingForBox))
        StopCrew();
    else if (car.raceState == RaceState::InBox)
        crew.CarArrived();
}

void PitCrewScene::LookForStop() {
    if (++viewIndex >= SceneContext::current->views.size())
        viewIndex = 0;
    CarModel* const car = carOfView(viewIndex);
    if (!car || !car->team || size_t(car->team->teamno) >= boxes.size())
        return;
    if (const char* const stage = describeStop(*car->logic)) {
        std::puts(stage);
        served = car;
        crew.StartStop(*car, boxes[size_t(car->team->teamno)]);
    }
}

}  // namespace corvanta
