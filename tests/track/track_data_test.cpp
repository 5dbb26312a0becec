#include "track/track_data.h"
#include "database/track.h"

#include <gtest/gtest.h>

#include <functional>
#include <random>

#include "core/memory/memory.h"
#include "core/streams/stored_values.h"
#include "tests/support/console.h"
#include "tests/support/text_files.h"
#include "tests/track/small_track.h"

namespace corvanta {
namespace {

Track smallRecord() {
    const TextFiles files{{"Tracks/small.xml", "<track name=\"small\">\n<model>small</model>\n</track>"}};
    const Console quiet;
    return Track("small");
}

class TrackDataTest : public ::testing::Test {
protected:
    TrackDataTest() { g_SodMesh = &ground; }
    ~TrackDataTest() override { g_SodMesh = nullptr; }

    bool load(TrackData& data) {
        const TextFiles files(track.allFiles());
        Console output;
        const bool loaded = data.Load(record);
        console = output.text();
        return loaded;
    }

    SmallTrack track;
    SodMesh ground;
    const Track record = smallRecord();
    std::string console;
};

const std::string usualConsole = "Looks like we got 3 points\nFailed to find bend2\n";

TEST_F(TrackDataTest, LoadsATrack) {
    track.curves["pitstop10"][5].w = 0;  // as in older files
    TrackData data;
    EXPECT_EQ(std::tuple(data.finishPoint, data.pitEntryPoint), std::tuple(-1, -1));
    ASSERT_TRUE(load(data)) << console;
    EXPECT_EQ(console, usualConsole);
    EXPECT_EQ(g_TrackData, &data);

    EXPECT_EQ(std::tuple(data.finishPoint, data.split1Point, data.split2Point), std::tuple(0, 150, 250));
    EXPECT_EQ(data.pitEntryPoint, 300);
    EXPECT_EQ(data.racingLineEvents->FindPointOf({3, 15, 0}), 300);
    EXPECT_EQ(data.racingLineEvents->FindPointOf({3, 14, 0}), 60);

    ASSERT_EQ(data.eventSets.size(), 32u);
    for (const auto& [set, name] : {std::pair(0, "actualracingline"),
                                    {1, "pitline"},
                                    {2, "ingarage1"},
                                    {21, "ingarage20"},
                                    {22, "pitstop1"},
                                    {31, "pitstop10"}})
        EXPECT_EQ(data.eventSets[set]->line.name, name);
    EXPECT_EQ(data.eventSets[21]->FindPointOf({3, 10, 0}), 10);
    EXPECT_EQ(data.eventSets[31]->FindPointOf({3, 12, 0}), 5);
    EXPECT_EQ(data.pitLineEvents->FindPointOf({3, 11, 20}), 330 + 57 + 1 - 300);
    EXPECT_EQ(data.pitLineEvents->FindPointOf({3, 13, 10}), 330 + 27 + 1 - 300);

    v4f box = track.curves["pitstop10"][5];
    box.w = 1;
    EXPECT_EQ(data.pitBoxes[9].r3, box);
    EXPECT_EQ(data.grid->entries.size(), 20u);
    EXPECT_EQ(data.trackside[0]->entries.size(), 1u);
    EXPECT_TRUE(data.pitBoard->entries.empty());
    EXPECT_EQ(data.marshal->entries.size(), 1u);

    { const TrackData unused; }
    EXPECT_TRUE(ground.IsLoaded()) << "it belongs to the track that was loaded";
}

TEST_F(TrackDataTest, TimingLinesStandAtTheLastPointInTheirVolumeElseAtTheirEvents) {
    for (auto& [name, points] : track.curves)
        if (name.starts_with("volumefinish") || name.starts_with("volumeoneinter"))
            std::ranges::for_each(points, [](v4f& point) { point.z += 1000; });
    track.curves["volumetwointer4"] = {Ring(400).at(251.5f, 15), Ring(400).at(251.5f, -15)};
    TrackData data;
    ASSERT_TRUE(load(data)) << console;
    EXPECT_EQ(std::tuple(data.finishPoint, data.split1Point, data.split2Point), std::tuple(3, -1, 251));
}

TEST_F(TrackDataTest, VisibleBendsAreEventsOfTheRacingLine) {
    TrackData data;
    load(data);
    const struct {
        TrackEvent event;
        int point;
    } cases[] = {{{4, 8, 2}, 30},
                 {{4, 9, 2}, 45},
                 {{4, 8, 0x10002}, -1},
                 {{4, 8, 0x30002}, 100},
                 {{4, 9, 0x30002}, 140}};
    for (const auto& [event, point] : cases)
        EXPECT_EQ(data.racingLineEvents->FindPointOf(event), point);
}

TEST_F(TrackDataTest, ALineHasAnEventOnceAndNoTurnOffAtItsBeginning) {
    track.curves["ingarage1"][1] = track.curves["pitline"][0];
    TrackData data;
    load(data);
    EXPECT_EQ(data.pitLineEvents->FindPointOf({3, 11, 1}), -1);
    EXPECT_FALSE(TrackData::AddEventOnce(*data.pitLineEvents, 5, {3, 11, 2}));
    EXPECT_FALSE(data.pitLineEvents->Find(5));
    EXPECT_TRUE(TrackData::AddEventOnce(*data.pitLineEvents, 5, {3, 11, 1}));
}

TEST_F(TrackDataTest, PathsIntoThePitsFollowTheirLinesOnTheGround) {
    track.curves["ingarage3"][4] = {500, 7, 0, 1};  // beside the ground
    TrackData data;
    load(data);
    const auto& path = data.garagePaths[2];
    const auto& points = track.curves["ingarage3"];
    ASSERT_EQ(path.size(), points.size() - 1);
    for (size_t i = 0; i < path.size(); i++) {
        const f32 height = i == 4 ? points[i].y : points[i].x / 50;
        EXPECT_EQ(path[i], (v4f{points[i].x, path[i].y, points[i].z, points[i].w}));
        EXPECT_NEAR(path[i].y, height + 0.175f, 1e-5f) << i;
    }
    EXPECT_EQ(data.pitStopPaths[9].size(), 7u);
    EXPECT_TRUE(data.pitStopPaths[10].empty());
    EXPECT_TRUE(data.garagePaths[20].empty());
}

TEST_F(TrackDataTest, PathsIntoThePitsCanBeStored) {
    std::string& file = track.files["small.bin"];
    for (int i = 0; i < 30; i++)
        file += bytesOf(1, v4f{f32(i), 2, 3, 4});
    {
        TrackData data;
        ASSERT_TRUE(load(data));
        EXPECT_EQ(data.garagePaths[19], (std::vector<v4f>{{19, 2, 3, 4}}));
        EXPECT_EQ(data.pitStopPaths[0], (std::vector<v4f>{{20, 2, 3, 4}}));
    }
    file.pop_back();
    TrackData data;
    EXPECT_TRUE(load(data));
    EXPECT_EQ(console, "small.bin ends too early: it isn't used\n" + usualConsole);
    EXPECT_EQ(data.garagePaths[0].size(), 11u);
}

TEST_F(TrackDataTest, TellsWhatIsWrongWithItsFiles) {
    const std::string unusable = ": the track can't be used\n";
    const auto shorten = [](std::string& file, const char* from) { file.resize(file.find(from)); };
    const struct {
        const char* name;
        std::function<void(SmallTrack&)> damage;
        bool loads;
        std::string message;
    } cases[] = {
        {"a garage's edge is missing", [](SmallTrack& t) { t.curves.erase("ingarage20_inner"); }, false,
         "Curve 'ingarage20_inner' not found... about to die.\n"},
        {"no volume", [](SmallTrack& t) { t.curves.erase("volumetwointer4"); }, false,
         "Curve 'volumetwointer4' not found... about to die.\n"},
        {"a short racing line", [](SmallTrack& t) { t.curves["actualracingline"].resize(2); }, false,
         "Curve 'actualracingline' has 2 of 3 points" + unusable},
        {"a pit stop of one point", [](SmallTrack& t) { t.curves["pitstop4"].resize(1); }, false,
         "Curve 'pitstop4' has 1 of 2 points" + unusable},
        {"no positions", [](SmallTrack& t) { t.files.erase("small.pos"); }, false,
         "small.pos has 0 of 10 places of \"pits\"" + unusable},
        {"too few garages",
         [&](SmallTrack& t) {
             t.files["small.pos"].replace(
                 t.files["small.pos"].rfind("<pos>", t.files["small.pos"].find("</garage>")), 5, "<nos>");
         },
         false, "small.pos has 19 of 20 places of \"garage\"" + unusable},
        {"no events", [](SmallTrack& t) { t.files.erase("small.tce"); }, false,
         usualConsole + "small.tce lacks the sectors 1 and 2 of the racing line" + unusable},
        {"no ground", [](SmallTrack& t) { t.files.erase("small.sod"); }, true,
         "small.sod gives no ground: it is a plane at height 0\n" + usualConsole},
        {"no speeds", [](SmallTrack& t) { t.files.erase("small.seg"); }, true,
         "small.seg has no sectors: no bend has speeds of its own\n" + usualConsole},
        {"no visible bends", [](SmallTrack& t) { t.files.erase("small.aid"); }, true, ""},
        {"visible bends cut short", [&](SmallTrack& t) { shorten(t.files["small.aid"], "</vaids>"); }, true,
         ""},
        {"a bend with the highest number",
         [](SmallTrack& t) {
             t.files["small.aid"] =
                 "<vaids>\n<actualracingline>\n<bend32767><visible>0</visible></bend32767>\n</"
                 "actualracingline>\n</vaids>";
         },
         true, "Looks like we got 0 points\nFailed to find bend0\n"},
        {"a bend beside the line",
         [](SmallTrack& t) {
             t.files["small.aid"] =
                 "<vaids>\n<actualracingline>\n<bend0><startpoint>5</startpoint><endpoint>400</"
                 "endpoint><visible>1</visible></bend0>\n<bend32768>\n</actualracingline>\n</vaids>";
         },
         true, "Looks like we got 0 points\nsmall.aid: bend0 lies outside the racing line\n"},
    };
    for (const auto& [name, damage, loads, message] : cases) {
        SCOPED_TRACE(name);
        track = SmallTrack();
        damage(track);
        TrackData data;
        EXPECT_EQ(load(data), loads);
        EXPECT_EQ(console, message);
    }
    EXPECT_EQ(g_TrackData, nullptr);
    EXPECT_FALSE(ground.IsLoaded());
}

// Each file in turn is cut short, or has some of its bytes exchanged.
TEST_F(TrackDataTest, SurvivesWhateverItsFilesHold) {
    const std::map<std::string, std::string> sound = track.allFiles();
    std::mt19937 random(1);
    for (const auto& [name, bytes] : sound) {
        if (bytes.empty() || name.starts_with("smallga") || name.starts_with("smallp"))
            continue;
        for (int round = 0; round < 30; round++) {
            std::map<std::string, std::string> damaged = sound;
            std::string& file = damaged[name];
            if (round % 3 == 0)
                file.resize(random() % file.size());
            else
                for (int i = 0; i < round; i++)
                    file[random() % (round % 3 == 1 ? 200 : file.size())] = char(random());
            const TextFiles files(damaged);
            const Console quiet;
            TrackData data;
            const bool loaded = data.Load(record);
            EXPECT_TRUE(!loaded || !data.racingLines->bends.empty()) << name << ' ' << round;
        }
    }
}

TEST_F(TrackDataTest, LeavesNoMemoryBehind) {
    const TextFiles files(track.allFiles());
    const auto useAfterALoad = [this] {
        printed([this] { TrackData().Load(record); });
        TrackEventHandlers::Destroy();
        return Memory::GetUsedBytes();
    };
    const int used = useAfterALoad();
    for (int i = 0; i < 10; i++)
        EXPECT_EQ(useAfterALoad(), used);
}

}  // namespace
}  // namespace corvanta
