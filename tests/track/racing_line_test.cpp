#include "track/racing_line.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "tests/support/console.h"
#include "tests/support/text_files.h"
#include "tests/track/small_track.h"

namespace corvanta {
namespace {

class RacingLineTest : public ::testing::Test {
protected:
    // With the pit line's events and all bends.
    const RacingLine& build() {
        const TextFiles files(track.allFiles());
        Console output;
        curves = std::make_unique<CurveSet>("small");
        Strings file("small.tce", true);
        Strings events = getElement(file, "events");
        const TrackEvents racingEvents(*curves->Find("actualracingline"), events, "small");
        const TrackEvents pitEvents(*curves->Find("pitline"), events, "small");
        TrackSectors sectors("small");
        lines = std::make_unique<RacingLine>(*curves, racingEvents, sectors, "small");
        lines->BuildPitBends(pitEvents, sectors);
        lines->BuildSideBend(RacingLine::firstPitStop);
        console = output.text();
        return *lines;
    }

    void setEvents(const std::string& text) {
        track.files["small.tce"] = "<events>\n" + text + "</events>\n";
    }

    SmallTrack track;
    std::unique_ptr<CurveSet> curves;
    std::unique_ptr<RacingLine> lines;
    std::string console;
};

struct Stretch {
    int start, end;
    f32 speeds[6];
};

void expectBends(const std::vector<BendRecord>& bends, std::initializer_list<Stretch> expected) {
    ASSERT_EQ(bends.size(), expected.size());
    for (int i = 0; const auto& [start, end, speeds] : expected) {
        SCOPED_TRACE(i);
        EXPECT_EQ(bends[i].number, i);
        EXPECT_EQ(bends[i].own.start, start);
        EXPECT_EQ(bends[i].own.end, end);
        EXPECT_TRUE(std::ranges::equal(bends[i].speeds, speeds));
        i++;
    }
}

TEST_F(RacingLineTest, IsDividedAtItsMarkers) {
    track.files["small.seg"] = R"(<sectors>
<SectorSector0>10</SectorSector0><SectorInner0>11</SectorInner0><SectorOuter0>12</SectorOuter0>
<SectorSectorSim0>13</SectorSectorSim0><SectorInnerSim0>14</SectorInnerSim0><SectorOuterSim0>15</SectorOuterSim0>
<SectorSector2>20.5</SectorSector2>
<SectorPit0>0</SectorPit0><SectorPitInner0>30</SectorPitInner0>
<SectorPit1>31</SectorPit1>
<SectorPitExit0>70</SectorPitExit0>
</sectors>)";
    const RacingLine& line = build();
    EXPECT_EQ(console, "");
    expectBends(line.bends, {{10, 50, {10, 11, 12, 13, 14, 15}}, {50, 200, {}}, {200, 10, {20.5f}}});
    expectBends(line.entries[0].bends, {{0, 40, {40, 30, 39.9f, 40, 30, 39.9f}},
                                        {40, 120, {31, 39.9f, 39.9f, 31, 39.9f, 39.9f}},
                                        {120, 160, {40, 39.9f, 39.9f, 40, 39.9f, 39.9f}}});
    EXPECT_EQ(line.entries[0].bends[2].pitExit, 70);
    expectBends(line.entries[1].bends, {{0, 7, {5, 4.9f, 4.9f, 5, 4.9f, 4.9f}}});

    const struct {
        int point, bend;
    } cases[] = {{9, 2}, {10, 0}, {50, 0}, {51, 1}, {199, 1}, {201, 2}, {399, 2}, {0, 2}};
    for (const auto& [point, bend] : cases)
        EXPECT_EQ(line.FindBendAt(point), bend) << point;
    EXPECT_EQ(line.FindEntryBendAt(0, 41), 1);
    EXPECT_EQ(line.FindEntryBendAt(0, 161), -1);
    EXPECT_EQ(line.FindEntryBendAt(1, 7), 0);
}

TEST_F(RacingLineTest, HasNoBendsWithoutItsFirstTwoMarkers) {
    for (const char* marker : {"sector_sector1", "sector_sector2"}) {
        setEvents(SmallTrack::events("actualracingline", {{10, marker}, {90, "sector_sector3"}}));
        const RacingLine& line = build();
        EXPECT_TRUE(line.bends.empty());
        EXPECT_EQ(line.FindBendAt(20), -1);
        ASSERT_EQ(line.entries[0].bends.size(), 1u);  // the pit line is one bend from end to end
        EXPECT_EQ(line.entries[0].bends[0].own.span, 160);
    }
}

TEST_F(RacingLineTest, ReadsItsVectorFiles) {
    const RacingLine& line = build();
    const auto& samples = line.samples;
    EXPECT_EQ((std::tuple(samples.GetA(9), samples.table[9].spare, samples.GetC(9), samples.GetD(9))),
              std::tuple(3, 109, 4, 5));
    EXPECT_EQ(line.edgeTable[399].positive, 5);
    EXPECT_EQ(line.edgeTable[399].negative, -5);
    EXPECT_EQ(line.edgeTable[399].counterparts[1], 399);

    constexpr int lastGarage = RacingLine::entryCount - 1;
    int a = 0, b = 0;
    line.GetEntryPointExtra(lastGarage, 11, a, b);
    EXPECT_EQ(std::pair(a, b), std::pair(11, 11));
    EXPECT_EQ(line.GetEntryPointXZ(lastGarage, 11), (v4f{5, 0, -5, 0}));
    EXPECT_EQ(line.GetEntryRecord0(lastGarage, 11), 5);
    EXPECT_EQ(line.GetEntryRecord1(lastGarage, 11), 6);
    EXPECT_EQ(line.GetEntryRecord2(lastGarage, 11), 7);
    EXPECT_EQ(line.entries[lastGarage].line->name, "ingarage20");
    EXPECT_EQ(line.entries[lastGarage].outer->name, "ingarage20_outer");
}

TEST_F(RacingLineTest, ZerosStandForWhatTheVectorFilesLack) {
    track.files["small.iol"].resize(16 * 100);
    track.files.erase("smallp0.pov");
    track.files["smallpit.iov"] += "more than there are points";
    const RacingLine& line = build();
    EXPECT_EQ(console,
              "small.iol is missing or too short: zeros stand in its place\n"
              "smallp0.pov is missing or too short: zeros stand in its place\n");
    EXPECT_EQ(line.edgeTable[99].positive, 5);
    EXPECT_EQ(line.edgeTable[100].positive, 0);
    EXPECT_EQ(line.GetEntryRecord0(1, 7), 0);
    EXPECT_EQ(line.GetEntryRecord1(1, 7), 2);
}

}  // namespace
}  // namespace corvanta
