#include "career/career_mode_game.h"

#include "career/career_lua.h"
#include "career/career_tables.h"
#include "career/inbox/communications.h"
#include "database/game_config.h"
#include "world/client_options.h"

namespace corvanta {
namespace {

Career& theCareer() { return *CareerModeGame::get(); }

// clang-format off
constexpr LuaConstantRow careerConstants[] = {
    {"cFixedContract", FixedContract}, {"cRollingContract", RollingContract}, {"cBothContacts", 2},
    {"cNoContract", NoContract},
    {"cTestDriver", TestSeat}, {"cDriver2", SecondSeat}, {"cDriver1", FirstSeat},
    {"cClassA", CareerTeam::ClassA}, {"cClassB", CareerTeam::ClassB}, {"cClassC", CareerTeam::ClassC},
    {"cCareerLength", careerLength},
    // What scripts may give reputation for
    {"cPerPoints", 1}, {"cPodium", 2}, {"cPassing", 3}, {"cFastestLap", 4}, {"cPointsForFinishPos", 5},
    {"cFrontRowQualifying", 6}, {"cPolePosition", 7}, {"cWinning", 8}, {"cWinningWDC", 9}, {"cPassed", 10},
    {"cRetired", 11}, {"cMistakes", 12}, {"cPenalties", 13}, {"cGeneratesDNF", 14}, {"cBlackFlag", 15},
    {"cBetterPosThanTeamMate", 16}, {"cPositRelTeamObjectives", 17}, {"cFinishPos", 18},
};
// clang-format on

// ---- Steps

// True for a new career, false for a loaded one, nil when neither can start and the present one goes on.
int startCareer(const LuaCall& call, CareerModeGame& career) {
    if (call.count > 0 || !GameConfig::current)
        return 0;
    const bool isSaveOfCareer = GameConfig::getBufferedGameMode() == int(GameKind::CareerLoad);
    Input* const saved = isSaveOfCareer ? GameConfig::getBufferedGameStream() : nullptr;
    const bool isNew = !saved, hasStarted = career.Start(saved);
    if (saved)
        GameConfig::clearBufferedGame();
    return hasStarted ? luaPush(call.L, isNew) : luaPushNil(call.L);
}

template <void (Career::*step)()>
int careerStep(const LuaCall&, CareerModeGame& career) {
    (career.*step)();
    return 0;
}

void resetCareer() { theCareer().Clear(); }
void saveCareer() {}  // the memory card manager saves careers

int assignContract(const LuaCall& call, CareerModeGame& career) {
    if (call.count == 0)
        career.AssignContract(nullptr);
    if (call.count != 1)
        return 0;
    const std::optional<Contract> contract = lua_isnumber(call.L, 1)
                                                 ? Inbox::Get()->ContractIn(call.argument<i32>(1))
                                                 : LuaBinding<Contract>::argument(call.L, 1);
    if (contract)
        career.AssignContract(&*contract);
    return 0;
}

// ---- Teams and drivers

// A copy of the entry that the argument names, or a table of all entries by name.
template <auto list, auto name, auto find>
int copiesOf(const LuaCall& call, CareerModeGame& career) {
    if (call.count > 0) {
        const auto* const entry = call.count == 1 ? (career.*find)(call.argument<StringRef>(1)) : nullptr;
        return entry ? luaPush(call.L, *entry) : 0;
    }
    lua_newtable(call.L);
    for (const auto& entry : career.*list)
        luaSetEntry(call.L, entry.*name, entry);
    return 1;
}

int teamOfferStanding(const LuaCall& call, CareerModeGame& career) {
    if (call.count < 1 || call.count > 2)
        return 0;
    CareerTeam* const team = career.FindTeamByName(call.argument<StringRef>(1));
    if (team && call.count == 1)
        return luaPush(call.L, team->offercontract != 0);
    if (team && lua_isboolean(call.L, 2))
        team->offercontract = call.argument<bool>(2);
    return 0;
}

StringRef getDriverTeam(StringRef driver) {
    const CareerTeam* const team = theCareer().FindTeamOfDriver(driver);
    return team ? team->name.view() : "";
}

StringRef getTeamFromIdentity(StringRef name) { return theCareer().TeamOfIdentity(name); }

int pushByRank(lua_State* L, const Career& career, void (*fill)(lua_State*, const TeamConditions&)) {
    lua_newtable(L);
    int rank = 1;
    for (const TeamConditions& conditions : career.conditions) {
        lua_newtable(L);
        fill(L, conditions);
        lua_rawseti(L, -2, rank++);
    }
    return 1;
}

int teamObjectives(lua_State* state, CareerModeGame& career) {
    return pushByRank(state, career, [](lua_State* L, const TeamConditions& conditions) {
        luaSetField(L, "pointsavexpected", Signed{conditions.averageExpectedPoints});
        luaSetField(L, "losingtoteammate", Signed{conditions.losingToTeamMate});
        luaSetField(L, "positionobj", Signed{conditions.positionObjective});
        luaSetField(L, "positionobjtoler", Signed{conditions.posObjTolerance});
    });
}

int teamConditions(lua_State* state, CareerModeGame& career) {
    return pushByRank(state, career, [](lua_State* L, const TeamConditions& conditions) {
        luaSetField(L, "fixedcbaselength", Signed{conditions.baseFCLength});
        luaSetField(L, "rollingmaxcs", conditions.RCmaxContractScore);
        luaSetField(L, "fixedmincs", conditions.FCminContractScore);
    });
}

// ---- Reputation

int totalReputationRanking(const LuaCall& call, CareerModeGame& career) {
    lua_State* const L = call.L;
    if (call.count == 0) {
        lua_newtable(L);
        for (const CareerDriver& driver : career.drivers)
            luaSetEntry(L, driver.repranking, driver.refname);
        return 1;
    }
    if (call.count > 1 || !lua_istable(L, 1))
        return 0;
    for (lua_pushnil(L); lua_next(L, 1); lua_pop(L, 1))
        if (CareerDriver* const driver = career.FindDriverByName(luaArgument<StringRef>(L, -1)))
            driver->repranking = luaArgument<u8>(L, -2);
    return 1;
}

void driverLastRaceRep(StringRef name, i32 reputation) {
    if (CareerDriver* const driver = theCareer().FindDriverByName(name))
        driver->AddRaceReputation(reputation);
}

int driverRollingRep(const LuaCall& call, CareerModeGame& career) {
    const i32 index = call.count == 1 || call.count == 2 ? call.index(1) : -1;
    if (index < 0 || index >= CareerDriver::count)
        return 0;
    i32& reputation = career.drivers[size_t(index)].rollingreputation;
    if (call.count == 2)
        reputation = call.argument<i32>(2);
    return luaPush(call.L, Signed{reputation});
}

i32 wholeHistory() { return CareerDriver::historyLength; }

void calculateDriversRR(i32 races) {
    for (CareerDriver& driver : theCareer().drivers)
        driver.ComputeRolling(races);
}

// ---- Results; rounds and places count from 1

i32 roundsCompleted() { return g_Championship.GetCurrentRound(); }
i32 firstPlace() { return 1; }
bool isCompleted(i32 round) { return round >= 1 && round <= roundsCompleted(); }

std::optional<CareerName> driverNamed(HString id) {
    const CareerDriver* const driver = theCareer().FindDriverById(id);
    return driver ? std::optional(driver->refname) : std::nullopt;
}

std::optional<CareerName> teamNamed(HString id) {
    const CareerTeam* const team = theCareer().FindTeamById(id);
    return team ? std::optional(team->name) : std::nullopt;
}

std::optional<CareerName> getRaceWinner(i32 round) {
    return isCompleted(round) ? driverNamed(g_Championship.GetWinner(round - 1)) : std::nullopt;
}

std::optional<CareerName> getRaceTeamWinner(i32 round) {
    return isCompleted(round) ? teamNamed(g_Championship.GetWinningTeam(round - 1)) : std::nullopt;
}

std::optional<CareerName> driverInPlace(i32 place) {
    const bool exists = place >= 1 && place <= CareerDriver::count;
    return exists ? driverNamed(g_Championship.GetDriverAtStanding(place - 1)) : std::nullopt;
}

// Also finds teams before the first round, when the championship lists none yet.
std::optional<CareerName> teamInPlace(i32 place) {
    for (const CareerTeam& team : theCareer().teams)
        if (team.Standing() == place)
            return team.name;
    return {};
}

constexpr LuaPropertyRow<CareerModeGame> careerProperties[] = {
    {"cPlayerRefName", [](lua_State* L, CareerModeGame&) { return luaPush(L, playerRefName); }},
};

constexpr LuaMethodRow<CareerModeGame> careerMethods[] = {
    {"StartCareer", startCareer},
    {"UpdateCareerResults", careerStep<&Career::UpdateResults>},
    {"StartNewSeason", careerStep<&Career::StartNewSeason>},
    {"teamOfferStanding", teamOfferStanding},
    {"driverInfo", copiesOf<&Career::drivers, &CareerDriver::refname, &Career::FindDriverByName>},
    {"teamInfo", copiesOf<&Career::teams, &CareerTeam::name, &Career::FindTeamByName>},
    {"getDriverTeam", luaMethod<getDriverTeam>},
    {"assignContract", assignContract},
    {"totalReputationRanking", totalReputationRanking},
    {"DriverLastRaceRep", luaMethod<driverLastRaceRep>},
    {"DriverRollingRep", driverRollingRep},
    {"CalculateDriversRR", luaMethodOr<calculateDriversRR, wholeHistory>},
    {"saveCareer", luaMethod<saveCareer>},
    {"decodeMangledSaveName", career_tables::decodeSaveName},
    {"encodeMangledSaveName", career_tables::encodeSaveName},
    {"resetCareer", luaMethod<resetCareer>},
    {"teamObjectives", luaAnswer<CareerModeGame, teamObjectives>},
    {"teamConditions", luaAnswer<CareerModeGame, teamConditions>},
    {"RaceResults", career_tables::raceResults},
    {"getGPHistory", career_tables::grandPrixHistory},
    {"getRaceWinner", luaMethodOr<getRaceWinner, roundsCompleted>},
    {"getRaceTeamWinner", luaMethodOr<getRaceTeamWinner, roundsCompleted>},
    {"getDriverInChampionshipPosition", luaMethodOr<driverInPlace, firstPlace>},
    {"getTeamInChampionshipPosition", luaMethodOr<teamInPlace, firstPlace>},
    {"getTeamFromIdentity", luaMethod<getTeamFromIdentity>},
};

}  // namespace

constinit const LuaClass<CareerModeGame> CareerModeGame::luaClass{
    .name = "__careermodegame__",
    .object = "career",
    .constants = careerConstants,
    .properties = careerProperties,
    .methods = careerMethods,
};

int CareerModeGame::open(lua_State* L) {
    static CareerModeGame career;
    instance = &career;
    LuaBinding<CareerTeam>::open(L);
    LuaBinding<CareerDriver>::open(L);
    LuaBinding<Contract>::open(L);
    CareerCalendar::registerLua(L);
    CareerPlayer::registerLua(L);
    Communications::registerLua(L);
    return LuaBinding<CareerModeGame>::open(L, career);
}

}  // namespace corvanta
