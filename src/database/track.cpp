#include "database/track.h"

#include <cstdio>

#include "database/country.h"

namespace corvanta {

constinit Tracks g_Tracks;

Track::Track(StringRef recordName) : name(recordName) {
    ReadRecord(*this, "track", "Tracks/", name,
               {
                   {"race", race},
                   {"trackName", trackName},
                   {"location", location},
                   {"firstRace", firstRace},
                   {"polePosition2003", polePosition2003},
                   {"raceWinner2003", raceWinner2003},
                   {"country", country},
                   {"LapRecord", LapRecord},
                   {"lapLengthKm", lapLengthKm},
                   {"laps", laps},
                   {"PitLaneSpeedLimit", PitLaneSpeedLimit},
                   {"pitsOnRight", pitsOnRight},
                   {"ChangeabilityFactor", ChangeabilityFactor},
                   {"AvgTemp", AvgTemp},
                   {"BadWeatherBias", BadWeatherBias},
                   {"SkyType", SkyType},
                   {"ArcadeSkyType", ArcadeSkyType},
                   {"IllegalLapSurfaceCheck", IllegalLapSurfaceCheck},
                   {"StreetCircuit", StreetCircuit},
                   {"SampleJumpThreshold", SampleJumpThreshold},
                   {"HotseatTurnTime", HotseatTurnTime},
                   {"TimeAttackLapTime", TimeAttackLapTime},
                   {"RollingStartPosition", RollingStartPosition},
                   {"RollingStartSteer", RollingStartSteer},
                   {"RollingStartAccelBrake", RollingStartAccelBrake},
                   {"model", model},
                   {"ChaseCamDistanceScale", ChaseCamDistanceScale},
                   {"HasCrowdFlares", HasCrowdFlares},
                   {"mapLarge", mapLarge},
                   {"mapSmall", mapSmall},
                   {"mapLargeSmallScaleX", mapLargeSmallScaleX},
                   {"mapLargeSmallScaleY", mapLargeSmallScaleY},
                   {"mapRotation", mapRotation},
                   {"mapScaleX", mapScaleX},
                   {"mapScaleY", mapScaleY},
                   {"mapShiftX", mapShiftX},
                   {"mapShiftY", mapShiftY},
               });
    // Discs may rely on this exception, and tools that read the console may rely on these lines.
    if (name.equalsExact("Imola"))
        ArcadeSkyType = 6;
    std::printf("BLAH skyCheck %d\nBLAH arcadeSkyCheck %d\n", SkyType, ArcadeSkyType);
    Countries::AddCountry(country);
}

void Tracks::Add(StringRef name) {
    if (!Contains(name))
        RecordCollection::Add(name);
}

}  // namespace corvanta
