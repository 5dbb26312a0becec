#pragma once

#include "core/streams/wad.h"
#include "race/track_state.h"
#include "scenery/pit_crew/pit_crew.h"
#include "track/track_data.h"

namespace corvanta {

// Sends the only crew to the box of a car that a view follows, from the car's pit entry until it has left.
class PitCrewScene final : public SceneObject {
public:
    PitCrewScene();

    void Load(const Team* team);  // whose colours the crew wears; may be null
    void StopCrew();
    const PitCrew& Crew() const { return crew; }

    void Update(FrameContext*) override;
    void Rewind(FrameContext*) override { StopCrew(); }

private:
    void PlaceBoxes();
    void LookForStop();

    // Not the exchangeable archive, which the menus unmount in every frame: each stop reads its stream from
    // here.
    std::optional<Wad> archive;
    PitCrew crew;

    const Subscription<TrackState> race;
    std::array<Matrix, TrackData::pitStopCount> boxes;  // by team number
    size_t viewIndex = 0;                               // the views take turns while there is no stop
    const CarModel* served = nullptr;                   // also when the crew couldn't start on it
};

}  // namespace corvanta
