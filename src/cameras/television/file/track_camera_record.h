#pragma once

#include <vector>

#include "cameras/television/file/lap_ring.h"
#include "view/spline_path.h"

namespace corvanta {

// Where a camera stands, or what it looks at.
struct PointSource {
    enum Kind : i32 { Fixed, Rail, RacingLine };

    Kind kind = Fixed;
    u32 unusedA[3] = {};
    v4f point{0, 0, 0, 1};
    HString path{};  // of a rail
    u32 unusedB[3] = {};
};
static_assert(sizeof(PointSource) == 48);

// The lens at one place of a camera's window.
struct ZoomKey {
    f32 fraction = 0;    // of the window
    f32 frameSize = 10;  // 1 to 50: metres of a group camera, else fiftieths of a radian
    f32 roll = 0;
    f32 focusRange = 1, focusDistance = 10;
};
static_assert(sizeof(ZoomKey) == 20);

// A trackside camera as its file holds it.
struct StoredTrackCamera {
    f32 largestFrameSize = 0;  // found after loading
    u32 unusedA[3] = {};
    v4f placement{0, 0, 0, 1};
    i32 group = 0;                        // frames the car together with a rival
    f32 windowStart = 0, windowEnd = 90;  // points of the racing line; it may span the finish
    u32 unusedB = 0;
    PointSource eye{}, look{.kind = PointSource::RacingLine};
    u32 unusedC[2] = {};
    f32 longestShot = 10;  // s
    i32 depthOfField = 0;
    i32 focusOnLook = 0;  // in place of the keys' distance
    i32 fog = 0;
    f32 fogDistance = 2000;
    u32 unusedD[45] = {};
};
static_assert(offsetof(StoredTrackCamera, eye) == 48 && offsetof(StoredTrackCamera, longestShot) == 152 &&
              sizeof(StoredTrackCamera) == 352);

struct TrackCameraRecord : StoredTrackCamera {
    f32 WindowLength(LapRing lap) const {
        return windowEnd - windowStart + (windowEnd < windowStart ? lap.period : 0);
    }
    f32 WindowFraction(LapRing lap, f32 place) const;  // above 1 outside; 0 in a window without length
    bool Covers(LapRing lap, f32 place) const;         // excluding the window's ends
    bool HasInCore(LapRing lap, f32 place) const;      // where a shot should begin
    ZoomKey ZoomAt(LapRing lap, f32 place) const;

    f32 lastChosen = 0;           // on the race's clock
    std::vector<int> successors;  // the cameras whose windows go on where this one ends
    std::vector<ZoomKey> keys;    // sorted by fraction
};

// The trackside cameras of a track, with their rails. There is always at least one.
class TrackCameras {
public:
    TrackCameras(const TrackData& trackData, StringRef fileName);

    // Shared by all views: loaded for the first view that asks, and freed with the last.
    static std::shared_ptr<TrackCameras> Shared(const TrackData& trackData);
    static bool AreLoaded();

    v4f PointOf(const PointSource& source, const TrackCameraRecord& camera, f32 place) const;

    const TrackData& track;
    const LapRing lap;
    std::vector<TrackCameraRecord> records;
    SplinePathSet paths;

private:
    void ReadCamFile(ValueReader& file);
    TrackCameraRecord ReadRecord(ValueReader& file, i32 version) const;
    void FindSuccessors();
};

}  // namespace corvanta
