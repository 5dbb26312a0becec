#include <gtest/gtest.h>

#include "modes/time_attack/ta_session.h"

namespace corvanta {
namespace {

TEST(LapTables, ATableKeepsItsTenFastestRuns) {
    LapRecordTable table;
    for (const f32 time : {85, 81, 89, 80, 84, 88, 82, 86, 83, 87})
        EXPECT_TRUE(table.Offer({.time = time}));
    EXPECT_FALSE(table.Offer({.time = 89}));
    EXPECT_TRUE(table.Offer({.time = 79}));
    ASSERT_EQ(table.count, 10u);
    for (int place = 0; place < 10; ++place)
        EXPECT_EQ(table.records[place].time, f32(79 + place));
}

TEST(LapTables, ASessionRanksEachClientOnce) {
    SessionRanking ranking;
    for (u32 client = 1; client <= 21; ++client)
        ranking.Insert(client, f32(80 + client));
    ranking.Insert(21, 82);
    ranking.Insert(1, 82.5f);
    EXPECT_EQ(ranking.RankOf(2), 1);
    EXPECT_EQ(ranking.RankOf(21), 2) << "behind the equal time";
    EXPECT_EQ(ranking.TimeOf(1), 82.5f);
    EXPECT_EQ(ranking.RankOf(16), -1) << "it is the 17th";
    ranking.Remove(2);
    EXPECT_EQ(ranking.RankOf(16), 16);
    EXPECT_EQ(ranking.TimeOf(2), SessionRanking::noTime);
}

}  // namespace
}  // namespace corvanta
