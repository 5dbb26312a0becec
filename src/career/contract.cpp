#include "career/contract.h"

#include "career/career_calendar.h"
#include "career/career_lua.h"
#include "database/team.h"

namespace corvanta {
namespace {

// The arguments are the team, the position and the days until the contract starts. With four or five of them
// the third is also the type, and with five the fourth is the length.
Contract contractFromArguments(const LuaCall& call) {
    Contract contract;
    if (call.count > 5)
        return contract;
    if (call.count >= 1)
        contract.team = call.argument<StringRef>(1);
    if (call.count >= 2)
        contract.position = call.argument<i32>(2);
    if (call.count >= 3)
        contract.date = CareerCalendar::Get().today.Plus(call.argument<i32>(3));
    if (call.count >= 4)
        contract.type = call.argument<i32>(3);
    if (call.count == 5)
        contract.length = call.argument<i32>(4);
    return contract;
}

int drivePosition(const LuaCall& call, Contract& contract) {
    if (call.count == 0)
        return luaPush(call.L, Signed{contract.position});
    return luaSetting<&Contract::position>(call, contract);
}

constexpr LuaPropertyRow<Contract> contractProperties[] = {
    {"teamID", luaGet<&Contract::team>, luaSet<&Contract::team>},
    {"type", luaGetSigned<&Contract::type>, luaSet<&Contract::type>},
    {"length", luaGet<&Contract::length>, luaSet<&Contract::length>},
    {"position", luaGetSigned<&Contract::position>, luaSet<&Contract::position>},
    {"date", luaGet<&Contract::date>, luaSet<&Contract::date>},
};

constexpr LuaMethodRow<Contract> contractMethods[] = {{"drivePosition", drivePosition}};

}  // namespace

constinit const LuaClass<Contract> Contract::luaClass{
    .name = "contract",
    .create = contractFromArguments,
    .properties = contractProperties,
    .methods = contractMethods,
};

bool Contract::IsValid() const {
    return team.ends() && (position == NoSeat || (isSeat(position) && g_Teams.FindByName(team))) &&
           type >= NoContract && type <= RollingContract && length >= 0 &&
           (date == CareerDate() || date.IsValid());
}

}  // namespace corvanta
