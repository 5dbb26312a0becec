#pragma once

#include <algorithm>
#include "database/record_collection.h"

namespace corvanta {

struct Track : TypedRecord {
    explicit Track(StringRef recordName);

    StringRef toString() const { return name; }

    String name;
    String trackName;  // of the circuit
    String race;       // of the Grand Prix
    String country;    // name of its record
    String location;
    String polePosition2003;
    String raceWinner2003;
    i32 firstRace = 0;  // year
    f32 LapRecord = 0;  // s
    f32 lapLengthKm = 0;
    i32 laps = 0;
    String model;  // path of the track's data files without their endings

    // Rules
    f32 PitLaneSpeedLimit = 0;  // km/h
    bool pitsOnRight = true;
    bool IllegalLapSurfaceCheck = false;  // laps off the track don't count
    bool StreetCircuit = false;           // there are walls where other tracks have run-offs
    i32 SampleJumpThreshold = 0;
    f32 HotseatTurnTime = 0;       // s
    f32 TimeAttackLapTime = 0;     // s
    f32 RollingStartPosition = 0;  // where a rolling start begins, and its controls; no mode has one
    f32 RollingStartAccelBrake = 0;
    f32 RollingStartSteer = 0;

    // Weather
    f32 ChangeabilityFactor = 0;
    f32 BadWeatherBias = 0;  // chance of a bad start, 0 to 1
    f32 AvgTemp = 0;         // degrees Celsius
    i32 SkyType = 0;
    i32 ArcadeSkyType = 0;

    // Map
    String mapLarge, mapSmall;  // pictures
    i32 mapShiftX = 0, mapShiftY = 0;
    f32 mapRotation = 0;
    f32 mapScaleX = 0, mapScaleY = 0;
    f32 mapLargeSmallScaleX = 0, mapLargeSmallScaleY = 0;  // between the two pictures

    f32 ChaseCamDistanceScale = 0.5f;
    bool HasCrowdFlares = false;
};

// Each track once. Its index is the number by which the rest of the game knows it.
class Tracks : public RecordCollection<Track> {
public:
    void Add(StringRef name) override;
    bool Contains(StringRef name) const { return ContainsTrack(FindByName(name)); }
    bool ContainsTrack(const Track* track) const {
        return std::ranges::any_of(*this, [=](const auto& own) { return &*own == track; });
    }
};
extern Tracks g_Tracks;

}  // namespace corvanta
