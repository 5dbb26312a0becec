#pragma once

#include <array>
#include <optional>

#include "core/subscription.h"
#include "race/pit/pit_anim_state.h"
#include "track/track_data.h"

namespace corvanta {

class CarLogic;
class RaceWorld;

// The places of a track's pit lane, and the cars in it. Boxes count from 0 to 9, garages from 0 to 19.
class PitLane {
public:
    static constexpr f32 freeRoad = 1000;      // m/s
    static constexpr f32 passingWidth = 2.4f;  // m between the middles of two cars that can pass each other

    PitLane(const RaceWorld& raceWorld, const Track& track, const TrackData& trackData);

    // The speed at which a car in the pit sequence stays behind those in its way, on whichever line they are;
    // freeRoad when there are none.
    f32 GetFollowingSpeed(const CarLogic& car) const;

    bool IsAtBoxOf(const CarLogic& owner, const CarLogic& car) const;  // near enough to be served there
    const TrackLine& Line(int routeEntry) const { return *lines.entries[routeEntry].line; }
    int FindFreePoint(const CarLogic& car, int from) const;  // on the pit line, starting at `from`
    // Beyond a parked car that is in this one's way, perhaps past the line's end; none without such a car.
    std::optional<int> FindPointPastParkedCar(const CarLogic& car) const;
    const ClientPitAnimState& Crew() const { return *crew; }  // zeros without one

    std::array<i32, TrackData::pitStopCount> stopIndex{};  // where a car stands on each box's line
    f32 speedLimit;                                        // m/s

    // Points of the pit line.
    std::array<i32, RacingLine::entryCount> turnOff{};  // where each side line leaves it, by route entry
    i32 firstSpeedMarker = 0, lastSpeedMarker = 0;      // the limit holds between them
    i32 separation = 0;  // from here the lane is apart from the road: no car is in it by accident

private:
    i32 FindSeparation(const TrackData& trackData) const;
    std::optional<int> LocateParkedCar(const CarLogic& car) const;  // its point of the pit line
    TrackLine::Place LocateOnRouteOf(const CarLogic& car, const CarLogic& located) const;

    const RaceWorld& world;
    const RacingLine& lines;
    const Subscription<ClientPitAnimState> crew;
};

}  // namespace corvanta
