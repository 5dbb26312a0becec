#include "frontend/objects/lua_session_monitor.h"

#include "frontend/objects/with_garage.h"

namespace corvanta {
namespace {

constexpr LuaConstantRow monitorConstants[] = {
    {"current", LapTimingTable::WatchedCar},
    {"currentext", LapTimingTable::AroundOwnCar},
    {"fullscreen", LapTimingTable::AllCars},
};

template <auto function>
int callOnTable(const LuaCall&, LuaSessionMonitor& monitor) {
    (monitor.*function)();
    return 0;
}

constexpr LuaMethodRow<LuaSessionMonitor> monitorMethods[] = {
    {"mode", withGarage<LuaSessionMonitor, luaSetting<&LapTimingTable::mode>>},
    {"position", withGarage<LuaSessionMonitor, luaSetting<&LapTimingTable::top>>},
    {"update", withGarage<LuaSessionMonitor, callOnTable<&LapTimingTable::refresh>>},
    {"render", withGarage<LuaSessionMonitor, callOnTable<&LapTimingTable::draw>>},
};

}  // namespace

constinit const LuaClass<LuaSessionMonitor> LuaSessionMonitor::luaClass{
    .name = "sessionmonitor",
    .create = [](const LuaCall&) { return LuaSessionMonitor(); },
    .constants = monitorConstants,
    .methods = monitorMethods,
};

}  // namespace corvanta
