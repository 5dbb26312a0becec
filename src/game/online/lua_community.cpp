#include "game/online/lua_community.h"

#include "core/subscription.h"
#include "database/game_config.h"
#include "modes/network/network_race.h"
#include "online/built_in_module.h"
#include "platform/link.h"
#include "platform/secrets.h"
#include "platform/settings.h"

namespace corvanta {
namespace {

template <int (*method)(const LuaCall&, OnlineClient&)>
int withClient(const LuaCall& call, LuaCommunity&) {
    if (!OnlineClient::Current())
        return 0;
    const int results = method(call, *OnlineClient::Current());
    GASBufferFlush();
    return results;
}

template <void (OnlineClient::*operation)()>
int clientOperation(const LuaCall&, OnlineClient& client) {
    (client.*operation)();
    return 0;
}

StringRef textOrEmpty(const LuaCall& call, int number) {
    return lua_isstring(call.L, call.before + number) ? call.argument<StringRef>(number) : "";
}

bool isTrue(const LuaCall& call, int number) { return lua_toboolean(call.L, call.before + number); }

// Adds a table to the list on top of the stack.
void appendRow(lua_State* L, auto setFields) {
    lua_newtable(L);
    setFields();
    lua_rawseti(L, -2, int(lua_objlen(L, -2)) + 1);
}

// (address, open to the network, a guest's name or false, the password that was typed for this server). The
// settings' password is only for the settings' server. Without the second argument the settings say whom the
// player's own server listens to.
int communityConnect(const LuaCall& call, OnlineClient&) {
    if (lua_isstring(call.L, call.before + 3))
        NetworkSystem::SetClientName(textOrEmpty(call, 3));
    const StringRef address = textOrEmpty(call, 1), typed = textOrEmpty(call, 4);
    const bool isSettingsServer =
        address.empty() || address == platform::settings::text(platform::settings::Key::Server);
    online_module::ConnectOptions options{
        .address = address,
        .serverPassword = typed.empty() && isSettingsServer ? GAS_password : typed,
        .asGuest = isTrue(call, 3)};
    if (!lua_isnoneornil(call.L, call.before + 2))
        options.openToNetwork = isTrue(call, 2);
    online_module::BeginConnecting(options);
    return 0;
}

// Sets the state of a race's session, which the list of sessions shows.
int communityDescribe(const LuaCall& call, OnlineClient& client) {
    client.community.PostRaceState(textOrEmpty(call, 1));
    return 0;
}

// (name, rules). The rules are on unless the argument is false.
int communityCreate(const LuaCall& call, OnlineClient& client) {
    client.community.rulesOn = lua_isnoneornil(call.L, call.before + 2) || isTrue(call, 2);
    online_module::BeginCreating(textOrEmpty(call, 1));
    return 0;
}

int communityJoin(const LuaCall& call, OnlineClient&) {
    online_module::BeginJoining(textOrEmpty(call, 1));
    return 0;
}

int communityStatus(const LuaCall& call, OnlineClient& client) {
    constexpr const char* ofStage[] = {"offline", "busy", "online", "busy", "session", "lost"};
    luaPush(call.L, client.GetSession().started ? "started" : ofStage[size_t(client.GetStage())]);
    const auto refusal = client.LastRefusal();
    return 1 + (refusal ? luaPush(call.L, protocol::refusalText(*refusal)) : 0);
}

// Tracks count from 1, as in `game`.
void setSessionFields(lua_State* L, const protocol::SessionSetup& setup) {
    luaSetField(L, "name", setup.name.c_str());
    luaSetField(L, "kind", i32(setup.kind));
    luaSetField(L, "track", setup.track < u32(GameConfig::getTrackCount()) ? i32(setup.track) + 1 : 1);
    luaSetField(L, "places", i32(setup.places));
    luaSetField(L, "welcome", setup.welcome.c_str());
}

int communitySessions(const LuaCall& call, OnlineClient& client) {
    const protocol::SessionList* const list = client.Sessions();
    if (!list)
        return 0;
    lua_newtable(call.L);
    for (const protocol::SessionEntry& entry : list->sessions) {
        appendRow(call.L, [&] {
            setSessionFields(call.L, entry.setup);
            luaSetField(call.L, "members", i32(entry.members));
            luaSetField(call.L, "open", entry.open);
            luaSetField(call.L, "racestate", entry.raceState.c_str());
        });
    }
    return 1;
}

// The session that the game is in.
int communitySession(const LuaCall& call, OnlineClient& client) {
    if (!client.InSession())
        return 0;
    lua_newtable(call.L);
    setSessionFields(call.L, client.GetSession().setup);
    return 1;
}

// In a race: the member's slot from 1, whether he is ready, and his car's driver and team as the results name
// them.
void setGridFields(lua_State* L, u32 globalId) {
    const auto* const race = dynamic_cast<const NetworkRace*>(Server::current);
    const std::optional<int> slot = race ? race->Grid().SlotOf(i32(globalId)) : std::nullopt;
    if (!slot)
        return;
    luaSetField(L, "slot", *slot + 1);
    luaSetField(L, "ready", race->Grid().IsFlagged(*slot));
    const ServerOptions::Entry& car = race->Options().drivers[*slot];
    if (const Driver* const driver = g_Drivers.Find(car.driver))
        luaSetField(L, "driver", driver->initname);
    if (const Team* const team = g_Teams.Find(car.team))
        luaSetField(L, "team", team->toString());
}

// The player himself is the first. Pings are in milliseconds.
int communityPlayers(const LuaCall& call, OnlineClient& client) {
    lua_newtable(call.L);
    for (u32 id = 0; id < ClientTable::size; id++) {
        if (!NetworkSystem::ClientIsValid(id))
            continue;
        const ClientRecord& member = client.roster[id];
        appendRow(call.L, [&] {
            luaSetField(call.L, "name", member.name.text);
            luaSetField(call.L, "ping", i32(member.ping * 1000 + 0.5f));
            luaSetField(call.L, "master", id == NetworkSystem::GetMasterClientId());
            luaSetField(call.L, "own", id == Roster::self);
            luaSetField(call.L, "status", member.status);
            setGridFields(call.L, member.globalId);
        });
    }
    return 1;
}

// Times are in seconds.
int communityBestTimes(const LuaCall& call, OnlineClient& client) {
    const i32 track = call.index(1);
    const protocol::BestTimes* const list =
        track < 0 ? nullptr : client.BestTimes(u32(track), online_module::FrameRate());
    if (!list)
        return 0;
    lua_newtable(call.L);
    for (const protocol::BestTime& best : list->times) {
        appendRow(call.L, [&] {
            luaSetField(call.L, "name", best.name.c_str());
            luaSetField(call.L, "time", f32(best.milliseconds) / 1000);
        });
    }
    return 1;
}

int communityNetState(const LuaCall& call, OnlineClient&) {
    const Subscription<NetState> state;
    for (const i32 word : {i32(state->masterState), i32(state->lobbyStep), i32(state->electionStep)})
        luaPush(call.L, word);
    return 3;
}

int communityName(const LuaCall& call, OnlineClient&) {
    return luaPush(call.L, NetworkSystem::GetClientName());
}

// The server and the account that are used when the player names none; empty if the settings have none.
int communitySettings(const LuaCall& call, OnlineClient&) {
    using namespace platform::settings;
    return luaPush(call.L, text(Key::Server)) + luaPush(call.L, text(Key::LogonName));
}

// What the player has entered on his way online.
constexpr const char* keptLogon = "logon";

int communityRemember(const LuaCall& call, OnlineClient&) {
    platform::secrets::keep(keptLogon, textOrEmpty(call, 1));
    return 0;
}

int communityRemembered(const LuaCall& call, OnlineClient&) {
    return luaPush(call.L, platform::secrets::kept(keptLogon).c_str());
}

int communityOwnAddress(const LuaCall& call, OnlineClient&) {
    return luaPush(call.L, platform::net::ownAddress().c_str());
}

constexpr LuaMethodRow<LuaCommunity> communityMethods[] = {
    {"update", withClient<clientOperation<&OnlineClient::Update>>},
    {"connect", withClient<communityConnect>},
    {"disconnect", withClient<clientOperation<&OnlineClient::Disconnect>>},
    {"leave", withClient<clientOperation<&OnlineClient::Reset>>},
    {"status", withClient<communityStatus>},
    {"sessions", withClient<communitySessions>},
    {"session", withClient<communitySession>},
    {"create", withClient<communityCreate>},
    {"join", withClient<communityJoin>},
    {"players", withClient<communityPlayers>},
    {"besttimes", withClient<communityBestTimes>},
    {"netstate", withClient<communityNetState>},
    {"name", withClient<communityName>},
    {"settings", withClient<communitySettings>},
    {"describe", withClient<communityDescribe>},
    {"remember", withClient<communityRemember>},
    {"remembered", withClient<communityRemembered>},
    {"ownaddress", withClient<communityOwnAddress>},
};

}  // namespace

constinit const LuaClass<LuaCommunity> LuaCommunity::luaClass{
    .name = "__community__", .object = "community", .methods = communityMethods};

int LuaCommunity::open(lua_State* L) {
    static LuaCommunity object;
    return LuaBinding<LuaCommunity>::open(L, object);
}

void LuaCommunity::close() { NetworkSystem::DisconnectGAS(); }

}  // namespace corvanta
