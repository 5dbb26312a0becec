#include "track/track_events.h"

#include <gtest/gtest.h>

#include "tests/support/console.h"
#include "tests/track/small_track.h"

namespace corvanta {
namespace {

class TrackEventsTest : public ::testing::Test {
protected:
    ~TrackEventsTest() override { TrackEventHandlers::Destroy(); }

    TrackEvents read(const std::string& text) {
        Strings events = split(StringRef(text.data(), int(text.size())), '\n');
        Console output;
        TrackEvents read(line, events, "t");
        console = output.text();
        return read;
    }

    const TrackLine line = straightLine(100);
    std::string console;
};

TEST_F(TrackEventsTest, KnowsTheTextsOfTheFile) {
    const struct {
        const char* text;
        TrackEvent event;
    } cases[] = {
        {"sector_sector12", {0, 4, 12}},  {"SECTOR_SECTOR3", {0, 4, 3}},
        {"pitspeedmarker2", {0, 5, 2}},   {"start_start", {1, 0, 0}},
        {"finishline", {1, 1, 0}},        {"intermediate_intermediate1", {1, 2, 0}},
        {"tunnelin_tunnelin", {2, 6, 0}}, {"tunnelout", {2, 7, 0}},
        {"tunnelin", {2, 7, 0}},          {"intermediate_intermediate2", {1, 3, 0}},
    };
    for (const auto& [text, event] : cases)
        EXPECT_EQ(read(SmallTrack::events("straight", {{7, text}})).FindPointOf(event), 7) << text;
    EXPECT_TRUE(read(SmallTrack::events("straight", {{7, "start"}})).Find(7)->empty());
}

TEST_F(TrackEventsTest, ReadsWhatTheFileHoldsWhateverItsCountsSay) {
    const TrackEvents events = read(R"(<other><totalevents>1</totalevents><pointno>9</pointno></other>
<straight>
<totalevents>0</totalevents>

<pointno>30</pointno><noevents>2</noevents>
<event>sector_sector1</event>
<event>sector_sector2</event>
<pointno>30</pointno><noevents>1</noevents><event>sector_sector3</event>
<pointno>100</pointno><noevents>1</noevents><event>sector_sector4</event>
<pointno>-1</pointno><noevents>0</noevents>
<pointno>7</pointno><noevents>0</noevents>
<stray>
<pointno>8</pointno><noevents>2000000000</noevents><event>sector_sector2</event>
</straight>)");
    EXPECT_EQ(console,
              "t.tce has events at point 100, which straight doesn't have\n"
              "t.tce has events at point -1, which straight doesn't have\n");
    EXPECT_EQ(*events.Find(30), (TrackEvents::List{{0, 4, 1}, {0, 4, 2}}));
    EXPECT_TRUE(events.Find(7)->empty());
    EXPECT_FALSE(events.Find(9));
    EXPECT_FALSE(events.Find(100));
    EXPECT_EQ(events.FindPointOf({0, 4, 2}), 8);
    EXPECT_EQ(events.FindPointOf({0, 4, 3}), -1);
}

TEST_F(TrackEventsTest, WithoutTotalEventsALineHasNone) {
    EXPECT_FALSE(read("<straight>\n<pointno>1</pointno>\n</straight>").Find(1));
    EXPECT_FALSE(
        read("<straight>\n<totalevents>\n\n</totalevents>\n<pointno>1</pointno>\n</straight>").Find(1));
    EXPECT_FALSE(read("").Find(1));
}

struct Call {
    int point;
    TrackEvent event;
    int argument;
    bool operator==(const Call&) const = default;
};

void note(void* context, const TrackLine&, int point, const TrackEvent& event, int argument) {
    static_cast<std::vector<Call>*>(context)->push_back({point, event, argument});
}

TEST_F(TrackEventsTest, FiringTellsTheHandlerOfEachKind) {
    const auto never = [](void*, const TrackLine&, int, const TrackEvent&, int) { ADD_FAILURE(); };
    TrackEventHandlers::Get().Register(TrackEvent::Pits, note);
    TrackEventHandlers::Get().Register(TrackEvent::Pits, never);
    TrackEventHandlers::Get().Register(TrackEvent::Unused, never);
    TrackEvents events = read("");
    const TrackEvent box{TrackEvent::Pits, TrackEvent::PitBox}, exit{TrackEvent::Pits, TrackEvent::PitExit};
    for (const TrackEvent& event : {exit, TrackEvent{TrackEvent::Unused}, TrackEvent{77}, box})
        EXPECT_TRUE(events.AddAt(5, event));
    EXPECT_FALSE(events.AddAt(100, box));
    EXPECT_TRUE(events.Insert(6, {}));

    std::vector<Call> calls;
    EXPECT_TRUE(events.Fire(5, &calls, 1));
    EXPECT_TRUE(events.Fire(6, &calls, 1));
    EXPECT_FALSE(events.Fire(7, &calls, 1));
    EXPECT_EQ(calls, (std::vector<Call>{{5, exit, 1}, {5, box, 1}}));

    TrackEventHandlers::Destroy();
    EXPECT_TRUE(events.Fire(5, &calls, 1));
    EXPECT_EQ(calls.size(), 2u);
}

}  // namespace
}  // namespace corvanta
