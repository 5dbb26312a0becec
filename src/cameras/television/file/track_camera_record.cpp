#include "cameras/television/file/track_camera_record.h"

#include <algorithm>
#include <cstdio>

#include "core/streams/memory_streams.h"
#include "core/streams/stored_values.h"
#include "database/geometry/sod_mesh.h"
#include "database/track.h"
#include "platform/numbers.h"

namespace corvanta {
namespace {

// Versions of the file format, each named after what it added.
enum CamFileVersion : i32 {
    ShortRecords = 100,
    WholeRecords = 101,
    TimedPaths = 102,
    WindowPoints = 103,
    SpareWord = 104,
    PathSet = 105,
    ZoomKeys = 107,
    FocusInKeys = 108,
    FocusSwitch = 109,
    FogSwitch = 110,
};

std::weak_ptr<TrackCameras> sharedTrackCameras;

TrackCameraRecord freshRecord() {
    constexpr f32 height = 10;  // m
    TrackCameraRecord record;
    record.placement.y =
        (g_SodMesh && g_SodMesh->IsLoaded() ? g_SodMesh->GroundHeight(record.placement, -1) : 0) + height;
    record.eye.point = record.placement;
    return record;
}

void tidyKeys(TrackCameraRecord& record) {
    constexpr f32 closest = 0.005f;  // of the window
    std::vector<ZoomKey> kept;
    record.largestFrameSize = 0;
    for (ZoomKey key : record.keys) {
        for (f32* const value :
             {&key.fraction, &key.frameSize, &key.roll, &key.focusRange, &key.focusDistance})
            *value = finiteOrZero(*value);
        key.fraction = std::clamp(key.fraction, 0.0f, 1.0f);
        key.frameSize = std::clamp(key.frameSize, 1.0f, 50.0f);
        record.largestFrameSize = std::max(record.largestFrameSize, key.frameSize);
        if (kept.empty() || key.fraction - kept.back().fraction >= closest)
            kept.push_back(key);
    }
    record.keys = kept.empty() ? std::vector{ZoomKey{.frameSize = 1}} : kept;
}

void tidy(TrackCameraRecord& record) {
    constexpr f32 farthestLook = 500, mendedLook = 20, nearestLook = 1;  // m
    for (f32* const value :
         {&record.windowStart, &record.windowEnd, &record.longestShot, &record.fogDistance})
        *value = finiteOrZero(*value);
    record.longestShot = std::clamp(record.longestShot, 3.0f, 60.0f);
    tidyKeys(record);

    const v4f place = record.eye.point = record.placement = finiteOrZero(record.placement);
    v4f& look = record.look.point = finiteOrZero(record.look.point);
    if (length(look - place) > farthestLook)
        look = place + platform::safeNormalise(place - look) * mendedLook;
    if (length(look - place) < nearestLook)
        look = place + v4f{0, 0, nearestLook, 0};
    if (record.eye.kind != PointSource::Rail)
        record.eye.kind = PointSource::Fixed;
    if (record.look.kind != PointSource::Fixed && record.look.kind != PointSource::Rail)
        record.look.kind = PointSource::RacingLine;
}

}  // namespace

f32 TrackCameraRecord::WindowFraction(LapRing lap, f32 place) const {
    const f32 whole = WindowLength(lap);
    return whole > 0 ? lap.Ahead(windowStart, place) / whole : 0;
}

bool TrackCameraRecord::Covers(LapRing lap, f32 place) const {
    const f32 fraction = WindowFraction(lap, place);
    return fraction > 0 && fraction < 1;
}

bool TrackCameraRecord::HasInCore(LapRing lap, f32 place) const {
    const f32 fraction = WindowFraction(lap, place);
    return fraction > 0.1f && fraction < 0.6f;
}

// Just before the window the first key applies, and just after it the last.
ZoomKey TrackCameraRecord::ZoomAt(LapRing lap, f32 place) const {
    if (keys.empty())
        return {};
    const f32 fraction = WindowFraction(lap, place);
    const auto next = std::ranges::upper_bound(keys, fraction, {}, &ZoomKey::fraction);
    if (next == keys.begin() || (fraction > 1 && lap.Ahead(place, windowStart) < lap.Ahead(windowEnd, place)))
        return keys.front();
    if (next == keys.end())
        return keys.back();
    const ZoomKey &a = next[-1], &b = *next;
    const f32 share = (fraction - a.fraction) / (b.fraction - a.fraction);
    return {fraction, std::lerp(a.frameSize, b.frameSize, share), std::lerp(a.roll, b.roll, share),
            std::lerp(a.focusRange, b.focusRange, share), std::lerp(a.focusDistance, b.focusDistance, share)};
}

TrackCameras::TrackCameras(const TrackData& trackData, StringRef fileName)
    : track(trackData), lap(LapRing::Of(trackData)) {
    if (std::unique_ptr<Input> stream = Input::open(fileName)) {
        InputMem bytes(std::move(stream));
        ValueReader file(bytes);
        ReadCamFile(file);
        if (file.damaged)
            std::printf("%.*s is damaged\n", fileName.length, fileName.text);
    }
    if (records.empty())
        records.push_back(freshRecord());
    FindSuccessors();
}

std::shared_ptr<TrackCameras> TrackCameras::Shared(const TrackData& trackData) {
    std::shared_ptr<TrackCameras> cameras = sharedTrackCameras.lock();
    if (!cameras) {
        cameras.reset(new TrackCameras(trackData, String(trackData.track->model, ".cam")));
        sharedTrackCameras = cameras;
    }
    return cameras;
}

bool TrackCameras::AreLoaded() { return !sharedTrackCameras.expired(); }

void TrackCameras::ReadCamFile(ValueReader& file) {
    const i32 version = file.get<i32>();
    if (version < ShortRecords)
        return;
    if (version >= SpareWord)
        file.get<i32>();
    for (u32 left = file.get<u32>(); left > 0 && !file.damaged; left--)
        if (TrackCameraRecord record = ReadRecord(file, version); !file.damaged)
            records.push_back(std::move(record));

    if (version >= PathSet && !file.damaged)
        paths.Read(file);
    else if (version >= TimedPaths)
        for (u32 left = file.get<u32>(); left > 0 && !file.damaged; left--)
            if (auto path = std::make_unique<TimedSplinePath>(); path->Read(file))
                paths.Add(std::move(path));
}

TrackCameraRecord TrackCameras::ReadRecord(ValueReader& file, i32 version) const {
    TrackCameraRecord record;
    StoredTrackCamera& stored = record;
    file.read(&stored, version >= WholeRecords ? sizeof stored : offsetof(StoredTrackCamera, unusedC));
    if (version >= WindowPoints)
        for (f32* const end : {&record.windowStart, &record.windowEnd})
            *end = f32(track.racingLine->FindNearestPoint(finiteOrZero(file.get<v4f>())));
    if (version >= ZoomKeys) {
        const size_t keyBytes = version >= FocusInKeys ? sizeof(ZoomKey) : offsetof(ZoomKey, focusRange);
        record.keys.resize(file.count(keyBytes));
        for (ZoomKey& key : record.keys)
            file.read(&key, keyBytes);
    }
    if (version < FocusSwitch)
        record.depthOfField = 0;
    if (version < FogSwitch) {
        record.fog = 0;
        record.fogDistance = StoredTrackCamera().fogDistance;
    }
    tidy(record);
    return record;
}

void TrackCameras::FindSuccessors() {
    constexpr f32 leastOverhang = 10;  // points
    for (TrackCameraRecord& camera : records)
        for (int i = 0; const TrackCameraRecord& other : records) {
            if (lap.Ahead(other.windowStart, camera.windowEnd) + leastOverhang <= other.WindowLength(lap))
                camera.successors.push_back(i);
            i++;
        }
}

v4f TrackCameras::PointOf(const PointSource& source, const TrackCameraRecord& camera, f32 place) const {
    if (source.kind == PointSource::RacingLine)
        return track.racingLine->Interpolate(place);
    const SplinePath* const rail = source.kind == PointSource::Rail ? paths.Find(source.path) : nullptr;
    return rail ? rail->Evaluate(std::min(camera.WindowFraction(lap, place), 1.0f) * rail->length)
                : source.point;
}

}  // namespace corvanta
