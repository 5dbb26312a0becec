#include <gtest/gtest.h>

#include <random>

#include "cameras/television/file/track_camera_record.h"
#include "core/streams/stored_values.h"
#include "sample/gen/circuit/television.h"
#include "tests/support/console.h"
#include "tests/support/sample_circuit.h"
#include "tests/support/text_files.h"

namespace corvanta {
namespace {

class TrackCameraFile : public testing::Test {
protected:
    // Two cameras: one on a rail whose window spans the end of the line, and the one that follows it.
    std::string fileOfVersion(i32 version) const {
        const std::vector<v4f>& line = circuit.track.racingLine->points;
        const i32 last = i32(line.size()) - 50;
        std::string bytes = bytesOf(version) + (version >= 104 ? bytesOf(0) : "") + bytesOf(2);
        for (const auto& [start, end] : {std::pair{last, 50}, {30, 200}}) {
            StoredTrackCamera camera{.placement = {0, 5, 0, 1},
                                     .windowStart = f32(start),
                                     .windowEnd = f32(end),
                                     .longestShot = 99,
                                     .depthOfField = 1,
                                     .fog = 1};
            camera.eye = {.kind = PointSource::Rail, .path = StringRef("rail").hash()};
            camera.look = {.kind = PointSource::Kind(7), .point = {600, 5, 0, 1}};
            if (version >= 103)
                camera.windowStart = camera.windowEnd = NAN;
            bytes += bytesOf(camera).substr(0, version == 100 ? 144 : 352);
            if (version >= 103)
                bytes += bytesOf(line[size_t(start)], line[size_t(end)]);
            if (version >= 107) {
                bytes += bytesOf(3);
                for (const ZoomKey& key : {ZoomKey{0, 10, 0, 2, 30}, {0.003f, 70}, {1, 20, 0, 2, 50}})
                    bytes += bytesOf(key).substr(0, version == 107 ? 12 : 20);
            }
        }
        const std::string set =
            samplegen::pathSetBytes("", {{"rail", {{0, 0, 0, 1}, {0, 0, 50, 1}, {0, 0, 100, 1}}}});
        return bytes + (version >= 105 ? set : version >= 102 ? set.substr(5) : "");
    }
    TrackCameras load(const std::string& bytes) const {
        const TextFiles files{{"t.cam", bytes}};
        return TrackCameras(circuit.track, "t.cam");
    }

    SampleCircuit circuit;
};

TEST_F(TrackCameraFile, IsReadInAllItsVersions) {
    for (i32 version = 100; version <= 111; version++) {
        SCOPED_TRACE(version);
        Console console;
        const TrackCameras cameras = load(fileOfVersion(version));
        EXPECT_EQ(console.text(), "");
        ASSERT_EQ(cameras.records.size(), 2u);
        const TrackCameraRecord& first = cameras.records[0];
        EXPECT_EQ(first.successors, std::vector{1});
        EXPECT_TRUE(first.Covers(cameras.lap, cameras.lap.period - 1) && first.Covers(cameras.lap, 49) &&
                    !first.Covers(cameras.lap, 50));
        EXPECT_EQ(first.longestShot, version == 100 ? 10 : 60);
        EXPECT_EQ(std::pair(first.depthOfField, first.fog),
                  std::pair(i32(version >= 109), i32(version >= 110)));
        EXPECT_EQ(first.look.kind, PointSource::RacingLine);
        EXPECT_FLOAT_EQ(first.look.point.x, -20);

        const ZoomKey middle = first.ZoomAt(cameras.lap, 0);
        EXPECT_FLOAT_EQ(middle.frameSize, version >= 107 ? 15 : 1);
        EXPECT_FLOAT_EQ(middle.focusDistance, version >= 108 ? 40 : 10);
        EXPECT_EQ(first.largestFrameSize, version >= 107 ? 50 : 0);
        EXPECT_NEAR(cameras.PointOf(first.eye, first, 0).z, version >= 102 ? 50 : 0, 0.2f);
    }
}

TEST_F(TrackCameraFile, KeepsWholeRecordsOfADamagedOneAndAlwaysHasACamera) {
    const std::string sound = fileOfVersion(110);
    Console console;
    EXPECT_EQ(load(sound.substr(0, 600)).records.size(), 1u);
    EXPECT_EQ(load(bytesOf(110, 0, -1)).records.at(0).windowEnd, 90);
    EXPECT_EQ(console.text(), "t.cam is damaged\nt.cam is damaged\n");

    const Console quiet;
    std::mt19937 random;
    for (int round = 0; round < 300; round++) {
        std::string bytes = sound;
        for (int i = 0; i < 8; i++)
            bytes[4 + random() % (bytes.size() - 4)] = char(i % 2 ? 0xFF : random());
        const TrackCameras cameras = load(bytes);
        for (const TrackCameraRecord& record : cameras.records)
            ASSERT_TRUE(std::isfinite(record.ZoomAt(cameras.lap, 40).frameSize +
                                      cameras.PointOf(record.look, record, 40).x))
                << round;
    }
}

}  // namespace
}  // namespace corvanta
