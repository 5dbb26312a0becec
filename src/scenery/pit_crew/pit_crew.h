#pragma once

#include "core/published.h"
#include "models/animation/anim_stream.h"
#include "scenery/pit_crew/pit_crew_group.h"
#include "scenery/pit_crew/pit_stop_overlays.h"

namespace corvanta {

// Debugging switches: which parts of the crew are drawn.
inline int g_PitFuelRig = 1, g_PitSignBoard = 1, g_PitAnimStreams = 1;

// The people who serve one car at its box. Their animations follow the car's distance to the box until it
// arrives, and then the race's clock. The race learns of their work through "ClientPitAnimState".
class PitCrew final : public SceneObject {
public:
    static constexpr int mostCopiesOfAPart = 2;

    PitCrew() : SceneObject(RL_PitCrew, renders | updates) {}
    ~PitCrew() override { Hide(); }

    void Load(const Team* team);  // in the team's colours; the crew's archive must be mounted

    // Does nothing before Load, or when the stream's file is missing. `boxFrame` is on the ground.
    void StartStop(CarModel& car, const Matrix& boxFrame);
    void CarArrived();
    void Hide();  // ends the stop, and shows the car's own parts again

    void SetTyreCompound(int compound) { record.tyreType = compound; }
    void FinishService();
    bool IsServiceDone() const { return record.serviceDone != 0; }
    bool IsPastHold() const { return stream.time > stop.sequence.choreography->holdTime; }
    bool IsReleasable() const { return IsPastHold() && IsServiceDone(); }

    const PitStop& Stop() const { return stop; }
    const CarDrawSet& Copies() const { return drawSet; }

    void Update(FrameContext* frame) override;
    void Render(SceneView* view) override;

private:
    std::array<PitCrewGroup*, 6> Groups();
    std::array<CrewModel*, 4> FuelTeam() { return {&fuelMan, &hoseMan, &hose, &nozzle}; }
    void LoadFuelTeam();
    void LoadSignTeam();

    void ChooseSequence(const CarLogicState& car);
    void BindStream();
    void BindStreamTrack(CrewModel& model);

    void PlaceAtCar(const Matrix& carFrame);
    Matrix AttachPoint(Matrix carFrame, StringRef locator, StringRef marker, bool mirrored) const;
    void FollowCar();
    void Animate(f32 seconds);
    void UpdateCopies();

    Published<ClientPitAnimState> record;
    PitStop stop;
    PitStopOverlays overlays{*this};
    bool loaded = false;

    Matrix box;
    f32 distance = 0;  // m from the car to the box
    f32 lastTime = 0;  // of the race's clock

    CrewModel markerModel;
    CrewModel frontJackMan{crew_track::frontJackMan}, frontJack{crew_track::frontJack};
    CrewModel rearJackMan{crew_track::rearJackMan}, rearJack{crew_track::rearJack};
    CrewModel visorMan{crew_track::visorMan};
    CrewModel signMan, sign;
    CrewModel fuelMan, hoseMan, fuelRig, hose, nozzle;

    PitCrewFuelCar fuelCar{stop};
    PitCrewNoseTeam noseTeam{stop};
    PitCrewWheelTeam wheelTeams[wheelCount] = {{stop, 0}, {stop, 1}, {stop, 2}, {stop, 3}};
    CarDrawSet drawSet;

    AnimStream stream{1};
    std::vector<CrewModel*> streamModels;  // those of this stop
};

}  // namespace corvanta
