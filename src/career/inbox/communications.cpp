#include "career/inbox/communications.h"

#include "career/career_calendar.h"
#include "career/career_lua.h"

namespace corvanta {
namespace {

using enum CommunicationFields::Key;

// clang-format off
constexpr LuaConstantRow inboxConstants[] = {
    {"cEmail", Email}, {"cFax", Fax}, {"cAnyCommunication", AnyCommunication},
    {"cInfoNone", InfoNone}, {"cInfoTakeTest", InfoTakeTest}, {"cInfoBeginCS", InfoBeginCS},
    {"cInfoPracticeSessions", InfoPracticeSessions}, {"cInfoPracticeResults", InfoPracticeResults},
    {"cInfoPraise", InfoPraise}, {"cInfoWarning", InfoWarning}, {"cInfoJobOffer", InfoJobOffer},
    {"cInfoPromotion", InfoPromotion}, {"cInfoJobContract", InfoJobContract}, {"cInfoFired", InfoFired},
    {"cInfoContractBeginning", InfoContractBeginning}, {"cInfoContractRenewal", InfoContractRenewal},
    {"cInfoContractTermination", InfoContractTermination}, {"cInfoTeamPerception", InfoTeamPerception},
    {"cInfoChangePositionInTeam", InfoChangePositionInTeam}, {"cInfoEndSeason", InfoEndSeason},
    {"cInfoEndCareer", InfoEndCareer},
    {"cFormat", FormatKey}, {"cSender", SenderKey}, {"cSubject", SubjectKey}, {"cMessage", MessageKey},
    {"cContract", ContractKey}, {"cPosition", PositionKey}, {"cLength", LengthKey}, {"cReason", ReasonKey},
    {"cRead", ReadKey}, {"cValid", ValidKey}, {"cStringField", StringFieldKey}, {"cTrack", TrackKey},
    {"cStartRound", StartRoundKey}, {"cDaysToFax", DaysToFaxKey}, {"cDaysToDate", DaysToDateKey},
    {"cDate", DateKey}, {"cContractStartDate", ContractStartDateKey}, {"cSessionDate", SessionDateKey},
    {"cTime", TimeKey}, {"cSigned", 0}, {"cStarted", 1}, {"cRenewed", 2}, {"cPromoted", 3},
};
// clang-format on

int pushDisplayTable(lua_State* L, const Communication& message, const CommunicationFields& fields) {
    lua_newtable(L);
    luaSetEntry(L, SenderKey, message.sender);
    for (i32 key = 0; key < KeyCount; ++key) {
        if (!fields.numbers[key])
            continue;
        const u32 value = u32(*fields.numbers[key]);
        if (key >= DateKey)
            luaSetEntry(L, key, CareerDate(value).Text());
        else
            luaSetEntry(L, key, f32(value));
    }
    return 1;
}

// The index in the arguments [index [, format]]. The format stays set.
i32 addressedIndex(const LuaCall& call, Inbox& inbox) {
    const i32 index = call.count > 0 ? call.argument<i32>(1) : inbox.current;
    if (call.count > 1)
        inbox.format = call.argument<i32>(2);
    return index;
}

Communication* addressed(const LuaCall& call, Inbox& inbox, int mostArguments) {
    return call.count <= mostArguments ? inbox.GetCommunication(addressedIndex(call, inbox)) : nullptr;
}

int commHeader(const LuaCall& call, Communications& inbox) {
    const Communication* const message = addressed(call, inbox, 1);
    if (!message)
        return 0;
    CommunicationFields fields;
    message->fillHeader(fields);
    return pushDisplayTable(call.L, *message, fields);
}

int commBody(const LuaCall& call, Communications& inbox) {
    Communication* const message = addressed(call, inbox, 2);
    if (!message)
        return 0;
    message->read = 1;
    if (message->valid)
        message->valid = !message->isExpired();

    CommunicationFields fields;
    fields.set(DateKey, message->date);
    message->fillBody(fields);
    pushDisplayTable(call.L, *message, fields);
    if (!message->stringField().empty())
        luaSetEntry(call.L, StringFieldKey, message->stringField());
    return 1;
}

int markAsRead(const LuaCall& call, Communications& inbox) {
    if (Communication* const message = addressed(call, inbox, 1))
        message->read = 1;
    return 0;
}

int deleteCommunication(const LuaCall& call, Communications& inbox) {
    if (call.count <= 2)
        inbox.Delete(addressedIndex(call, inbox));
    return 0;
}

int communicationsInfo(const LuaCall& call, Communications& inbox) {
    lua_State* const L = call.L;
    if (call.count > 1)
        return 0;
    if (call.count == 1)
        inbox.format = call.argument<i32>(1);
    int count = inbox.Count(inbox.format);
    if (inbox.format == AnyCommunication)
        count -= inbox.Count(Email) + inbox.Count(Fax);

    lua_newtable(L);
    for (int i = 0; i < count; ++i) {
        const Communication& message = *inbox.GetCommunication(i);
        luaPushList(L, SenderKey, message.sender, message.subject, message.message);
        luaSetEntry(L, DateKey, message.date.Text());
        luaSetEntry(L, ReadKey, message.read != 0);
        lua_rawseti(L, -2, i + 1);
    }
    return 1;
}

int newCommunication(const LuaCall& call, Communications& inbox) {
    lua_State* const L = call.L;
    if (call.count != 1 || !lua_istable(L, 1))
        return 0;
    CommunicationFields fields;
    for (lua_pushnil(L); lua_next(L, 1); lua_pop(L, 1)) {
        if (lua_type(L, -2) != LUA_TNUMBER)
            return luaPush(L, false);
        const i32 key = luaArgument<i32>(L, -2);
        if (key == SenderKey || key == StringFieldKey)
            (key == SenderKey ? fields.sender : fields.text) = luaArgument<StringRef>(L, -1);
        else if (const i32 value = luaArgument<i32>(L, -1); key >= 0 && key < KeyCount)
            fields.numbers[key] = value;
    }
    std::unique_ptr<Communication> message = Communication::Create(fields);
    const bool isOfToday = message && message->date == CareerCalendar::Get().today;
    if (message)
        inbox.Add(std::move(message));
    return luaPush(L, isOfToday);
}

i32 currentIndex() { return Inbox::Get()->current; }
i32 currentFormat() { return Inbox::Get()->format; }
i32 anyFormat() { return AnyCommunication; }

// Methods of the inbox itself. An action takes any arguments and ignores them.
template <auto function>
int inboxMethod(const LuaCall& call, Communications& inbox) {
    return luaMethod<function>(call, static_cast<Inbox&>(inbox));
}
template <auto function, auto whenOmitted>
int inboxMethodOr(const LuaCall& call, Communications& inbox) {
    return luaMethodOr<function, whenOmitted>(call, static_cast<Inbox&>(inbox));
}
template <auto function>
int inboxAction(const LuaCall& call, Communications& inbox) {
    return inboxMethod<function>({call.L, call.before + call.count}, inbox);
}

bool inboxFull() { return Inbox::Get()->Count(AnyCommunication) == InboxBlock::capacity; }

constexpr LuaPropertyRow<Communications> inboxProperties[] = {
    {"current", luaGetSigned<&Inbox::current>, luaSet<&Inbox::current>},
    {"format", luaGetSigned<&Inbox::format>, luaSet<&Inbox::format>},
    {"cJ4", [](lua_State* L, Communications&) { return luaPush(L, careerSender); }},
};

constexpr LuaMethodRow<Communications> inboxMethods[] = {
    {"commHeader", commHeader},
    {"deleteCommunication", deleteCommunication},
    {"communicationsInfo", communicationsInfo},
    {"newCommunication", newCommunication},
    {"isLast", inboxMethodOr<&Inbox::IsLast, currentIndex>},
    {"needReading", inboxMethod<&Inbox::NeedsReading>},
    {"numNewCommunications", inboxMethodOr<&Inbox::CountUnread, anyFormat>},
    {"numCommunications", inboxMethodOr<&Inbox::Count, currentFormat>},
    {"deletePending", inboxAction<&Inbox::DeletePending>},
    {"markAsRead", markAsRead},
    {"inValidate", inboxMethod<&Inbox::Invalidate>},
    {"latestCommFormat", inboxMethod<&Inbox::LatestFormat>},
    {"commBody", commBody},
    {"flushPending", inboxAction<&Inbox::FlushPending>},
    {"numContractsPending", inboxAction<&Inbox::CountContractsPending>},
    {"commExpiringDay", inboxMethod<&Inbox::ContractExpiringToday>},
    {"inboxFull", inboxAction<inboxFull>},
};

}  // namespace

constinit const LuaClass<Communications> Communications::luaClass{
    .name = "Communications",
    .object = "communications",
    .constants = inboxConstants,
    .properties = inboxProperties,
    .methods = inboxMethods,
};

Communications& Communications::instance() {
    static Communications communications;
    return communications;
}

}  // namespace corvanta
