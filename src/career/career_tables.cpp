#include "career/career_tables.h"

#include <algorithm>
#include <bit>

#include "career/career_lua.h"
#include "database/track.h"
#include "ui/draw/time_texts.h"

namespace corvanta::career_tables {
namespace {

// Scripts get it as a text, in which 0xFF stands for 0.
struct SaveName {
    using Bytes = std::array<char, 100>;
    static constexpr char mangledZero = '\xFF';

    CareerName text1, text2;
    TextField<16> text6;
    HString team;
    u32 number4 = 0;  // plus 1; 0 when there is none
    i32 number5 = 0, number8 = 0, number7 = 0;
};
static_assert(sizeof(SaveName) == sizeof(SaveName::Bytes));

ShortText resultText(const ResultTime& result, const ResultTime& winner, int distance) {
    switch (result.kind) {
        case ResultTime::finished: {
            const f32 gap = result.seconds - winner.seconds;
            return ShortText(gap > 0 ? "+%s" : "+ERROR%s", formatTime(gap).text);
        }
        case ResultTime::lapped:
            return ShortText("+%lld", static_cast<long long>(distance) - result.laps);
        case ResultTime::retired:
            return ShortText("retired");
        case ResultTime::disqualified:
            return ShortText("disqualified");
    }
    return ShortText("ERROR");
}

// For a car that has finished, the row also has the time in milliseconds.
void addResultRow(lua_State* L, int round, const CareerDriver& driver, const CareerTeam& team) {
    const Championship& season = g_Championship;
    const HString winnerId = season.GetWinner(round);
    const ResultTime winner = season.GetRaceTime(round, winnerId);
    const ResultTime result = season.GetRaceTime(round, driver.id);
    const int distance = CareerCalendar::Get().RaceDistance(round);
    const bool hasWon = driver.id == winnerId, hasFinished = result.kind == ResultTime::finished;
    const ShortText time = hasWon ? formatTimeLong(result.seconds) : resultText(result, winner, distance);
    luaPushList(L, 1, driver.FinishPosition(round), driver.record->initname, team.name, time,
                hasFinished ? distance : i32(result.laps), driver.GridPosition(round),
                driver.RoundPoints(round));
    if (hasWon || hasFinished)
        luaSetEntry(L, 8, WholeMilliseconds(hasWon ? result.seconds : result.seconds - winner.seconds));
    lua_rawseti(L, -2, driver.FinishPosition(round));
}

}  // namespace

int raceResults(const LuaCall& call, CareerModeGame& career) {
    if (call.count > 1)
        return 0;
    const int round = call.count ? call.argument<i32>(1) : g_Championship.GetCurrentRound() - 1;
    lua_newtable(call.L);
    for (const CareerDriver& driver : career.drivers) {
        const CareerTeam* const team = career.FindTeamById(g_Championship.GetTeamOfDriver(round, driver.id));
        if (driver.record && driver.HasResult(round) && team)
            addResultRow(call.L, round, driver, *team);
    }
    return 1;
}

int grandPrixHistory(const LuaCall& call, CareerModeGame& career) {
    const CareerCalendar& calendar = CareerCalendar::Get();
    if (call.count > 0)
        return 0;
    lua_newtable(call.L);
    for (int round = 0; round < calendar.round; ++round) {
        const CareerEvent& race = *calendar.Event(round);
        const Track* const track = calendar.TrackOf(race);
        const HString winnerId = g_Championship.GetWinner(round);
        const Driver* const winner = g_Drivers.Find(winnerId);
        const CareerTeam* const team = career.FindTeamById(g_Championship.GetWinningTeam(round));
        if (!track || !winner || !team)
            continue;
        luaPushList(call.L, 1, round + 1, track->name, race.date.Text(), winner->initname, team->name,
                    formatTime(g_Championship.GetRaceTime(round, winnerId).seconds));
        lua_rawseti(call.L, -2, calendar.round - round);
    }
    return 1;
}

int encodeSaveName(const LuaCall& call, CareerModeGame& career) {
    lua_State* const L = call.L;
    if (call.count != 1 || !lua_istable(L, 1))
        return 0;
    // Values stay on the stack, so their texts stay valid.
    const auto has = [L](int key) {
        lua_rawgeti(L, 1, key);
        return !lua_isnil(L, -1);
    };
    const auto text = [&](int key) { return has(key) ? luaArgument<StringRef>(L, -1) : ""; };
    const auto number = [&](int key) { return has(key) ? luaArgument<i32>(L, -1) : 0; };

    const CareerTeam* const team = career.FindTeamById(text(3).hash());
    const SaveName name{
        text(1),   text(2),   text(6),  team ? team->id : HString(), has(4) ? u32(number(4)) + 1 : 0,
        number(5), number(8), number(7)};
    auto bytes = std::bit_cast<SaveName::Bytes>(name);
    std::ranges::replace(bytes, '\0', SaveName::mangledZero);
    return luaPush(L, StringRef(bytes.data(), int(bytes.size())));
}

// Also works before the first career, which has no teams yet.
int decodeSaveName(const LuaCall& call, CareerModeGame&) {
    if (call.count != 1)
        return 0;
    const StringRef text = call.argument<StringRef>(1);
    SaveName::Bytes bytes = {};
    std::copy_n(text.text, std::min(size_t(text.length), bytes.size()), bytes.begin());
    std::ranges::replace(bytes, SaveName::mangledZero, '\0');

    const auto name = std::bit_cast<SaveName>(bytes);
    const Team* const team = g_Teams.Find(name.team);
    return luaPushList(call.L, 1, name.text1, name.text2, team ? StringRef(team->name) : "-",
                       i32(name.number4 - 1), name.number5, name.text6, name.number7, name.number8);
}

}  // namespace corvanta::career_tables
