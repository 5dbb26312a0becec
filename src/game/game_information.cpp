#include "game/game_information.h"

#include <algorithm>

#include "core/iop/iop.h"
#include "database/championship.h"
#include "database/country.h"
#include "database/track.h"
#include "devices/controller_kind.h"
#include "devices/input_device.h"
#include "frontend/graph/fe_input_source.h"
#include "game/lua_game_config.h"
#include "modes/server.h"
#include "platform/pads.h"
#include "session/race_session.h"

namespace corvanta {
namespace {

int portOf(HString device) {  // -1 when the device has no port
    for (int port = 0; port < int(std::size(portDevices)); ++port) {
        if (StringRef(portDevices[port]).hash() == device)
            return port;
    }
    return -1;
}

template <class Record>
struct TextField {
    const char* key;
    String Record::*text;
};

template <class Record, int count>
void pushTexts(lua_State* L, const Record& record, const TextField<Record> (&fields)[count]) {
    lua_createtable(L, 0, count);
    for (const auto& field : fields)
        luaSetField(L, field.key, record.*field.text);
}

constexpr TextField<Driver> driverTexts[] = {
    {"name", &Driver::name},
    {"forename", &Driver::forename},
    {"surname", &Driver::surname},
    {"initname", &Driver::initname},
    {"abbreviation", &Driver::abbrev},
    {"dob", &Driver::DOB},
    {"placeofbirth", &Driver::PlaceOfBirth},
    {"firstgp", &Driver::FirstGP},
    {"firstvictory", &Driver::FirstVictory},
    {"titles", &Driver::titles},
    {"gpstarts", &Driver::GPStarts},
    {"highestgrid", &Driver::HighestGridPosition},
    {"highestfinish", &Driver::HighestRaceFinish},
    {"totalpoints", &Driver::TotalPoints},
};

constexpr TextField<Team> teamTexts[] = {
    {"name", &Team::name},
    {"type", &Team::type},
    {"driver1", &Team::driver1},
    {"driver2", &Team::driver2},
    {"base", &Team::base},
    {"engine", &Team::engine},
    {"chassis", &Team::chassis},
    {"firstgp", &Team::firstgp},
    {"firstvictory", &Team::firstvictory},
    {"drivertitles", &Team::drivertitles},
    {"constructors", &Team::constructors},
    {"racewins", &Team::racewins},
    {"gpstarts", &Team::gpstarts},
    {"totalpoints", &Team::totalpoints},
    {"comment", &Team::comment},
};

constexpr TextField<Track> trackTexts[] = {
    {"name", &Track::name},
    {"trackname", &Track::trackName},
    {"gpname", &Track::race},
    {"country", &Track::country},
    {"location", &Track::location},
    {"poleposition", &Track::polePosition2003},
    {"racewinner", &Track::raceWinner2003},
};

// The record whose name or number is the first argument; null when there is none.
template <class Record>
const Record* recordOf(const LuaCall& call, Record* (*at)(int), Record* (*named)(StringRef)) {
    return lua_type(call.L, 1) == LUA_TNUMBER ? at(call.index(1)) : named(call.argument<StringRef>(1));
}

}  // namespace

int controllers(const LuaCall& call, LuaGameConfig&) {
    if (call.count > 0)
        return 0;
    lua_createtable(call.L, InputDevice::Count(), 0);
    int number = 0;
    for (InputDevice* device = InputDevice::First(); device; device = InputDevice::Next(device)) {
        luaPush(call.L, device->id);
        lua_rawseti(call.L, -2, ++number);
    }
    return 1;
}

int controllerport(const LuaCall& call, LuaGameConfig& game) {
    RaceSession* const session = RaceSession::current;
    if (!session || call.count < 1 || call.count > 2)
        return 0;
    const int player = call.index(1);
    if (player < 0 || player >= GameConfig::maxPlayers)
        return 0;
    ControllerEntry& entry = session->options.players[player];
    if (call.count == 1) {
        const int port = portOf(entry.device);
        return port < 0 ? 0 : luaPush(call.L, portDevices[port]);
    }

    const HString id = call.argument<StringRef>(2).hash();
    const InputDevice* const device = InputDevice::Find(id);
    const int kind = device ? controllerKind(device->name) : -1;
    if (kind < 0)
        return 0;
    ControllerSettings& settings = game.profile.controllers[player];
    settings.current = kind;
    entry.device = id;
    entry.kind = u32(kind);
    entry.configuration = u32(settings.kinds[kind].configuration);
    session->SetControllerPorts();
    return 0;
}

int pausepad(const LuaCall& call, LuaGameConfig&) {
    const RaceSession* const session = RaceSession::current;
    if (!session || call.count > 0)
        return 0;
    const Server* const mode = Server::current;
    const HString device = session->PauseDevice(
        mode ? mode->DriverIndexOf(mode->FindDriverByName(mode->GetPausedDriverName())) : 0);
    if (device == noName)
        return luaPushNil(call.L);
    return luaPush(call.L, std::max(portOf(device), 0) + 1);
}

// The keys that press a button, such as "triangle".
int keys(const LuaCall& call, LuaGameConfig&) {
    if (call.count != 1)
        return 0;
    const StringRef button = call.argument<StringRef>(1);
    int count = 0;
    for (;; count++) {
        const auto key = platform::pads::keyOf({button.text, size_t(button.length)}, count);
        if (key.empty())
            return count;
        luaPush(call.L, key.c_str());
    }
}

int driverinfo(const LuaCall& call, LuaGameConfig&) {
    if (call.count == 0)
        return luaPush(call.L, GameConfig::getDriverCount());
    if (call.count > 1)
        return 0;
    const Driver* const driver = recordOf(call, GameConfig::getDriver, GameConfig::findDriver);
    if (!driver)
        return luaPushNil(call.L);
    pushTexts(call.L, *driver, driverTexts);
    const Country* const country = Countries::Find(driver->country);
    luaSetField(call.L, "nationality", country ? StringRef(country->nationality) : StringRef());
    return 1;
}

int teaminfo(const LuaCall& call, LuaGameConfig&) {
    if (call.count == 0)
        return luaPush(call.L, GameConfig::getTeamCount());
    if (call.count > 1)
        return 0;
    const Team* const team = recordOf(call, GameConfig::getTeam, GameConfig::findTeam);
    if (!team)
        return luaPushNil(call.L);
    pushTexts(call.L, *team, teamTexts);
    luaSetField(call.L, "tyres", team->wheel_vendor == 0 ? "Kovo" : team->wheel_vendor == 1 ? "Lumo" : "-");
    lua_newtable(call.L);
    int number = 0;
    for (const StringRef driver : team->testdrivers) {
        luaPush(call.L, driver);
        lua_rawseti(call.L, -2, ++number);
    }
    lua_setfield(call.L, -2, "testdrivers");
    return 1;
}

int trackinfo(const LuaCall& call, LuaGameConfig&) {
    if (call.count == 0)
        return luaPush(call.L, GameConfig::getTrackCount());
    if (call.count > 1)
        return 0;
    const Track* const track = GameConfig::getTrack(call.index(1));
    if (!track)
        return luaPushNil(call.L);
    pushTexts(call.L, *track, trackTexts);
    luaSetField(call.L, "firstrace", dec(track->firstRace));
    luaSetField(call.L, "length", dec(track->lapLengthKm, 3));
    luaSetField(call.L, "street", track->StreetCircuit);
    return 1;
}

int season_position(const LuaCall& call, LuaGameConfig& game) {
    if (call.count > 0)
        return 0;
    const HString driver = game.players[0].driver.hash();
    i32 position = 20;
    if (GameKind(game.gameMode) == GameKind::Arcade1PSeason) {
        const ArcadeRankTable table = game.arcadeSeason.BuildRankTable();
        const auto end = table.rows + table.count;
        const auto row = std::find_if(table.rows, end, [&](const auto& r) { return r.driver == driver; });
        if (row != end)
            position = i32(row - table.rows) + 1;
    } else if (IsRaceWeekend(GameKind(game.gameMode))) {
        position = g_Championship.GetDriverStanding(driver) + 1;
    }
    return luaPush(call.L, position);
}

bool haveBufferedGame() { return !GameConfig::isBufferedReplay(); }

bool net_available() { return g_IOP.getModuleRecord("dev9.irx") != 1; }

}  // namespace corvanta
