#include "career/career_lua.h"
#include "career/career_player.h"
#include "career/inbox/inbox.h"

namespace corvanta {
namespace {

using Player = CareerPlayer;

enum HistoryKey : i32 {
    NumTeams = 1,
    NumRaces,
    NumFinishes,
    NumPoles,
    RepPoints,
    FirstGP,
    FirstVictory,
    TotalWCSPoints,
    TotalWins,
    CSPosition,
    HighestRaceFinish,
    HighestQualPos,
};
enum WhichContract { CurrentContract = 1, NextContract };

// clang-format off
constexpr LuaConstantRow playerConstants[] = {
    {"cNumTeams", NumTeams}, {"cNumRaces", NumRaces}, {"cNumFinishes", NumFinishes}, {"cNumPoles", NumPoles},
    {"cRepPoints", RepPoints}, {"cFirstGP", FirstGP}, {"cFirstVictory", FirstVictory},
    {"cTotalWCSPoints", TotalWCSPoints}, {"cTotalWins", TotalWins}, {"cCSPosition", CSPosition},
    {"cHighestRaceFinish", HighestRaceFinish}, {"cHighestQualPos", HighestQualPos},
    {"cCurrentContract", CurrentContract}, {"cNextContract", NextContract},
    {"cObjectiveNone", 0}, {"cPositionObjective", 1}, {"cBeatTMObjective", 2}, {"cObjectiveAll", 3},
};
// clang-format on

// ---- Identity

// A setting of the player that his driver's record takes over.
template <auto member>
int identitySetting(const LuaCall& call, Player& player) {
    const int results = luaSetting<member>(call, player);
    if (call.count == 1)
        player.ApplyToDriver();
    return results;
}

CareerDriver playerDriver() { return Player::Get().driver ? *Player::Get().driver : CareerDriver(); }

template <String Driver::*text>
std::optional<StringRef> playerRecordText() {
    const Driver* const record = playerDriver().record;
    return record ? std::optional<StringRef>(record->*text) : std::nullopt;
}

// ---- Contracts

i32 currentContractChoice() { return CurrentContract; }

Contract playerContract(i32 which) {
    return which == NextContract ? Player::Get().nextContract : Player::Get().currentContract;
}

void signContract(i32 message) {
    if (const auto contract = Inbox::Get()->ContractIn(message))
        Player::Get().nextContract = *contract;
}

bool lastRaceWithTeam() { return Player::Get().racesWithTeam == Player::Get().currentContract.length; }
bool contractStartingDay() { return Player::Get().nextContract.date == CareerCalendar::Get().today; }
bool contractPending() { return Player::Get().nextContract.date >= CareerCalendar::Get().today; }

// ---- Results

int testScore(const LuaCall& call, Player& player) {
    if (call.count != 2)
        return luaSetting<&Player::testScore>(call, player);
    player.testScore = call.argument<f32>(1);
    player.SetReputation(call.argument<i32>(2));
    return 0;
}

int betterTestThanTeamMate(const LuaCall& call, Player& player) {
    if (call.count == 0)
        return luaPush(call.L, player.betterTestThanMate != 0);
    if (call.count == 1 && lua_isboolean(call.L, call.before + 1))
        player.betterTestThanMate = call.argument<bool>(1);
    return 0;
}

i32 averagePoints() {
    const Player& player = Player::Get();
    return player.racesWithTeam ? i32(player.pointsWithTeam / player.racesWithTeam) : 0;
}

i32 reputationRanking() { return playerDriver().repranking; }

bool isSeasonSlot(i32 slot) { return slot >= 0 && slot < careerLength; }

int championshipPos(const LuaCall& call, Player& player) {
    if (call.count == 0)
        return luaPush(call.L, playerDriver().Standing());
    if (call.count > 1 || !isSeasonSlot(call.argument<i32>(1)))
        return 0;
    return luaPush(call.L, player.championshipPosition[call.argument<i32>(1)]);
}

int playerHistory(lua_State* L, Player& player) {
    lua_newtable(L);
    luaSetEntry(L, NumRaces, i32(player.races));
    luaSetEntry(L, NumFinishes, i32(player.finishes));
    luaSetEntry(L, NumPoles, player.TotalPoles());
    luaSetEntry(L, RepPoints, playerDriver().totalreputation);
    luaSetEntry(L, TotalWCSPoints, player.TotalPoints());
    luaSetEntry(L, TotalWins, player.TotalWins());
    lua_newtable(L);
    for (i32 i = 0; i < player.teamCount; ++i)
        luaSetEntry(L, i + 1, player.teams[i]);
    lua_rawseti(L, -2, NumTeams);
    return 1;
}

int seasonSummary(const LuaCall& call, Player& player) {
    lua_State* const L = call.L;
    const i32 slot = call.count == 1 ? call.argument<i32>(1) : player.seasonSlot;
    if (call.count > 1 || !isSeasonSlot(slot))
        return 0;
    lua_newtable(L);
    luaSetEntry(L, TotalWCSPoints, i32(player.points[slot]));
    luaSetEntry(L, TotalWins, player.wins[slot]);
    luaSetEntry(L, NumPoles, player.poles[slot]);
    luaSetEntry(L, CSPosition, player.championshipPosition[slot]);
    luaSetEntry(L, HighestRaceFinish, player.bestFinish[slot]);
    luaSetEntry(L, HighestQualPos, player.bestGrid[slot]);
    return 1;
}

constexpr LuaPropertyRow<Player> playerProperties[] = {
    {"numPosObjFails", luaGet<&Player::positionObjFails>, luaSet<&Player::positionObjFails>},
    {"numTestsWithTeam", luaGet<&Player::testsWithTeam>},
    {"numRacesLowerRep", luaGet<&Player::racesWithLowerReputation>},
    {"betterTestThanMate", luaGetTruth<&Player::betterTestThanMate>},
    {"currentRWWithTeam", luaGet<&Player::racesWithTeam>},
    {"numFailsBeatMate", luaGet<&Player::beatTeamMateFails>},
    {"raceObjective", luaGetSigned<&Player::raceObjective>, luaSet<&Player::raceObjective>},
    {"testTargetTime", luaGet<&Player::testTargetTime>},
    {"testTime", luaGet<&Player::testTime>},
};

constexpr auto playerPosition =
    luaAnswer<Player, luaGetSigned<&Player::currentContract, &Contract::position>>;

constexpr LuaMethodRow<Player> playerMethods[] = {
    {"playerName", identitySetting<&Player::name>},
    {"playerSurname", luaMethod<playerRecordText<&Driver::surname>>},
    {"playerForename", luaMethod<playerRecordText<&Driver::forename>>},
    {"playerNationality", identitySetting<&Player::nationality>},
    {"playerSex", luaSetting<&Player::sex>},
    {"playerHead", identitySetting<&Player::head>},
    {"playerHelmet", identitySetting<&Player::helmet>},
    {"playerTeam", luaAnswer<Player, luaGet<&Player::currentContract, &Contract::team>>},
    {"playerPosition", playerPosition},
    {"playerContractType", luaAnswer<Player, luaGetSigned<&Player::currentContract, &Contract::type>>},
    {"testScore", testScore},
    {"positionObjFails", luaSetting<&Player::positionObjFails>},
    {"testsWithTeam", luaAnswer<Player, luaGet<&Player::testsWithTeam>>},
    {"racesWithLowerReputation", luaSetting<&Player::racesWithLowerReputation>},
    {"racesWithBestTotalReputation", luaSetting<&Player::racesWithBestTotalReputation>},
    {"betterTestThanTeamMate", betterTestThanTeamMate},
    {"beatTeamMateFails", luaSetting<&Player::beatTeamMateFails>},
    {"lastRaceWithTeam", luaMethod<lastRaceWithTeam>},
    {"averagePoints", luaMethod<averagePoints>},
    {"playerDriver", luaMethod<playerDriver>},
    {"playerContract", luaMethodOr<playerContract, currentContractChoice>},
    {"playerHistory", luaAnswer<Player, playerHistory>},
    {"positionInTeam", playerPosition},
    {"lastRaceTime", luaAnswer<Player, luaGet<&Player::testTime>>},
    {"signContract", luaMethod<signContract>},
    {"contractStartingDay", luaMethod<contractStartingDay>},
    {"contractPending", luaMethod<contractPending>},
    {"nextTeam", luaAnswer<Player, luaGet<&Player::nextContract, &Contract::team>>},
    {"championshipPos", championshipPos},
    {"reputationRanking", luaMethod<reputationRanking>},
    {"seasonSummary", seasonSummary},
};

}  // namespace

constinit const LuaClass<CareerPlayer> CareerPlayer::luaClass{
    .name = "_careerplayer_",
    .object = "careerplayer",
    .constants = playerConstants,
    .properties = playerProperties,
    .methods = playerMethods,
};

}  // namespace corvanta
