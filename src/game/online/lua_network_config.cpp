#include "game/online/lua_network_config.h"

namespace corvanta {
namespace {

using Net = LuaNetworkConfig;

Net* theNet = nullptr;

constexpr LuaConstantRow netConstants[] = {
    {"creator", Net::creator}, {"joiner", Net::joiner}, {"unlimited", 0},
    {"turnlimited", 1},        {"timelimited", 2},
};

constexpr LuaMethodRow<Net> netMethods[] = {
    {"quit", luaSetting<&Net::quit>},
    {"initmode", luaSetting<&Net::initMode>},
    {"clientname", luaSetting<&Net::clientName>},
    {"sessionname", luaSetting<&Net::sessionName>},
    {"minplayers", luaSetting<&Net::minPlayers>},
    {"maxplayers", luaSetting<&Net::maxPlayers>},
    {"tasessionmode", luaSetting<&Net::taSessionMode>},
    {"tatimelimit", luaSetting<&Net::taTimeLimit>},
    {"taturnlimit", luaSetting<&Net::taTurnLimit>},
};

}  // namespace

constinit const LuaClass<Net> Net::luaClass{
    .name = "__net__",
    .object = "net",
    .constants = netConstants,
    .methods = netMethods,
};

int LuaNetworkConfig::registerLua(lua_State* L) {
    if (!theNet)
        NetworkConfig::current = theNet = new LuaNetworkConfig;
    return LuaBinding<Net>::open(L, *theNet);
}

LuaNetworkConfig* LuaNetworkConfig::instance() { return theNet; }

}  // namespace corvanta
