#pragma once

#include <array>
#include <memory>
#include <vector>

#include "core/maths/matrix.h"
#include "track/curve_set.h"
#include "track/racing_line.h"
#include "track/track_events.h"
#include "track/track_positions.h"
#include "track/track_sectors.h"

namespace corvanta {

struct Track;

// A box across the road. Its sides are lines: the right and the left one run forwards, the back and the front
// one from right to left.
struct TimingVolume {
    bool Contains(v4f p) const;

    v4f normals[4], anchors[4];
};

// The track being raced, made from the files of its record. The race world, cars, AI drivers, cameras and
// scenery read it; its lines, events and positions live as long as it does.
class TrackData {
public:
    static constexpr int pitStopCount = 10, garageCount = 20;

    TrackData() = default;
    ~TrackData();  // frees the ground as well
    TrackData(const TrackData&) = delete;
    TrackData& operator=(const TrackData&) = delete;

    // Call it once on each object. False, with a message, when the game can't start on this track.
    bool Load(const Track& record);

    // False when the line has an equal event already, at whatever point, or doesn't have the point.
    static bool AddEventOnce(TrackEvents& events, int point, const TrackEvent& event);

    const Track* track = nullptr;

    std::unique_ptr<CurveSet> curves;
    std::vector<std::unique_ptr<TrackEvents>> eventSets;  // racing line, pit line, garages, pit stops
    std::unique_ptr<RacingLine> racingLines;
    std::unique_ptr<TrackPositions> positions;

    // Sections of the positions.
    const PositionList *grid = nullptr, *garage = nullptr, *pits = nullptr, *pitTent = nullptr,
                       *pitBoard = nullptr, *marshal = nullptr;
    std::array<const PositionList*, 13> trackside{};  // by kind of furniture

    const TrackLine *racingLine = nullptr, *pitLine = nullptr;
    TrackEvents *racingLineEvents = nullptr, *pitLineEvents = nullptr;

    // Points of the racing line, or -1.
    i32 finishPoint = -1, split1Point = -1, split2Point = -1, pitEntryPoint = -1;
    TimingVolume finishVolume, split1Volume, split2Volume;

    std::array<Matrix, pitStopCount> pitBoxes;
    // The paths into the pit boxes and garages; the last ones are empty.
    std::array<std::vector<v4f>, pitStopCount + 1> pitStopPaths;
    std::array<std::vector<v4f>, garageCount + 2> garagePaths;

private:
    bool HasAllCurves() const;
    bool HasAllPlaces() const;
    TrackEvents& AddEventSet(const TrackLine& line, Strings& events);
    void TakeSections();
    void LocateTimingPoints();
    void SetUpPitLine(Strings& events, TrackSectors& sectors);
    void PlacePitBoxes();
    void LoadPitPaths(Strings& events);
    void LoadBends();
};

inline TrackData* g_TrackData = nullptr;  // the loaded track of the running mode

}  // namespace corvanta
