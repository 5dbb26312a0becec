#include "saves/lua_user_profile.h"

#include "core/text/text_field.h"
#include "database/game_config.h"
#include "ui/fe_localised.h"

namespace corvanta {
namespace {

NetworkGameConfig& network() { return GameConfig::current->profile.networkConfig; }

int community_logon(const LuaCall& call, LuaUserProfile&) {
    if (call.count == 0)
        return luaPush(call.L, network().logonName) + luaPush(call.L, network().logonPassword);
    if (call.count == 2) {
        const StringRef name = call.argument<StringRef>(1);
        network().setLogon(name, call.argument<StringRef>(2),
                           String(localisedText("welcome prefix"), name, localisedText("welcome suffix")));
    }
    return 0;
}

int community_preferences(const LuaCall& call, LuaUserProfile&) {
    NetworkGameConfig& config = network();
    const struct {
        const char* key;
        std::span<char> field;
    } preferences[] = {{"game_name", config.gameName},
                       {"game_password", config.gamePassword},
                       {"game_welcome_message", config.welcomeMessage},
                       {"preferred_team", config.preferredTeam},
                       {"preferred_track", config.preferredTrack}};
    if (call.count == std::ssize(preferences)) {
        for (int number = 1; const auto& preference : preferences)
            setTextField(preference.field, call.argument<StringRef>(number++));
    }
    if (call.count != 0)
        return 0;
    lua_newtable(call.L);
    for (const auto& preference : preferences)
        luaSetField(call.L, preference.key, preference.field.data());
    return 1;
}

int network_config(const LuaCall& call, LuaUserProfile&) {
    constexpr i32 lastConfiguration = 16;
    i32& number = network().configuration;
    if (call.count == 1)
        number = call.argument<i32>(1);
    if (call.count != 0)
        return 0;
    if (number > lastConfiguration)
        number = 0;
    return luaPush(call.L, number);
}

constexpr LuaMethodRow<LuaUserProfile> profileMethods[] = {
    {"community_logon", community_logon},
    {"community_preferences", community_preferences},
    {"network_config", network_config},
};

}  // namespace

constinit const LuaClass<LuaUserProfile> LuaUserProfile::luaClass{
    .name = "__user_profile__", .object = "user_profile", .methods = profileMethods};

int LuaUserProfile::registerLua(lua_State* L) {
    static LuaUserProfile object;
    return LuaBinding<LuaUserProfile>::open(L, object);
}

}  // namespace corvanta
