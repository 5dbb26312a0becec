#include "core/lua/lua_binding.h"
#include "saves/save_manager.h"

namespace corvanta {
namespace {

SaveKind kindArgument(const LuaCall& call, int number) { return SaveKind(call.argument<i32>(number)); }

i32 optionalNumber(const LuaCall& call, int number) {
    return call.count >= number ? call.argument<i32>(number) : 0;
}

// Scripts learn from the queries how an action went.
template <auto operation>
int withoutResult(const LuaCall& call, SaveManager& saves) {
    if (call.count == 0)
        (saves.*operation)();
    return 0;
}

template <auto query>
int asNumber(const LuaCall& call, SaveManager& saves) {
    return call.count == 0 ? luaPush(call.L, i32((saves.*query)())) : 0;
}

template <auto query>
int asBoolean(const LuaCall& call, SaveManager& saves) {
    return call.count == 0 ? luaPush(call.L, (saves.*query)()) : 0;
}

int initActionSaveGame(const LuaCall& call, SaveManager& saves) {
    if (call.count == 3)
        saves.initSaveGame(call.argument<i32>(1), call.argument<StringRef>(2), call.argument<StringRef>(3));
    return 0;
}

int initActionLoadGame(const LuaCall& call, SaveManager& saves) {
    if (call.count == 2)
        saves.initLoadGame(call.argument<i32>(1), call.argument<StringRef>(2));
    return 0;
}

template <auto init>
int initActionUCC(const LuaCall& call, SaveManager& saves) {
    if (call.count == 3 || call.count == 4)
        (saves.*init)(call.argument<i32>(1), kindArgument(call, 2), call.argument<StringRef>(3),
                      optionalNumber(call, 4));
    return 0;
}

int initActionDeleteUCC(const LuaCall& call, SaveManager& saves) {
    if (call.count == 2 || call.count == 3)
        saves.initDeleteUCC(kindArgument(call, 1), call.argument<StringRef>(2), optionalNumber(call, 3));
    return 0;
}

int initActionChangeDir(const LuaCall& call, SaveManager& saves) {
    if (call.count <= 1)
        saves.initChangeDir(call.count == 1 ? call.argument<StringRef>(1) : ".");
    return 0;
}

int initActionCreateDir(const LuaCall& call, SaveManager& saves) {
    if (call.count == 1)
        saves.initCreateDir(kindArgument(call, 1));
    return 0;
}

int initActionCheckCardSpace(const LuaCall& call, SaveManager& saves) {
    if (call.count == 0)
        saves.initChangeDir(".");
    else if (call.count == 1)
        saves.initCheckCardSpace(kindArgument(call, 1));
    return 0;
}

// Appends the pair to the array on top of the stack.
void appendPair(lua_State* L, StringRef first, StringRef second) {
    lua_createtable(L, 2, 0);
    luaPush(L, first);
    lua_rawseti(L, -2, 1);
    luaPush(L, second);
    lua_rawseti(L, -2, 2);
    lua_rawseti(L, -2, int(lua_objlen(L, -2)) + 1);
}

int preFetchedUCCFileTable(const LuaCall& call, SaveManager& saves) {
    if (call.count != 1 && call.count != 2)
        return 0;
    const Catalogue files = saves.fileTable(kindArgument(call, 1), optionalNumber(call, 2));
    lua_newtable(call.L);
    for (const CatalogueEntry& file : files)
        appendPair(call.L, file.directory, file.name);
    return 1;
}

int damagedSaves(const LuaCall& call, SaveManager& saves) {
    return call.count == 1 ? luaPush(call.L, saves.damagedSaves(kindArgument(call, 1))) : 0;
}

int GetLoadedProfileSaveSlotNames(const LuaCall& call, SaveManager& saves) {
    if (call.count != 1)
        return 0;
    const Strings names = saves.slotNames(kindArgument(call, 1));
    lua_newtable(call.L);
    for (int index = 0; const String& name : names)
        appendPair(call.L, dec(index++), name);
    return 1;
}

int loadedProfileAliasName(const LuaCall& call, SaveManager& saves) {
    if (call.count == 1)
        saves.setLoadedProfileAliasName(call.argument<StringRef>(1));
    return call.count == 0 ? luaPush(call.L, saves.loadedProfileAliasName()) : 0;
}

int isDirectoryOnCard(const LuaCall& call, SaveManager& saves) {
    return call.count == 1 ? luaPush(call.L, i32(saves.isDirectoryOnCard(call.argument<StringRef>(1)))) : 0;
}

constexpr LuaMethodRow<SaveManager> saveMethods[] = {
    {"executeInitialisedAction", withoutResult<&SaveManager::executeInitialisedAction>},
    {"initActionSaveGame", initActionSaveGame},
    {"initActionLoadGame", initActionLoadGame},
    {"initActionSaveUCC", initActionUCC<&SaveManager::initSaveUCC>},
    {"initActionLoadUCC", initActionUCC<&SaveManager::initLoadUCC>},
    {"initActionDeleteUCC", initActionDeleteUCC},
    {"initActionCardFormat", withoutResult<&SaveManager::initCardFormat>},
    {"initActionChangeDir", initActionChangeDir},
    {"initActionCheckForCard", initActionChangeDir},
    {"initActionCreateDir", initActionCreateDir},
    {"initActionRetrieveFiles", withoutResult<&SaveManager::initRetrieveFiles>},
    {"initActionCheckCardSpace", initActionCheckCardSpace},
    {"queryActionSucceeded", asNumber<&SaveManager::queryActionSucceeded>},
    {"queryActionHasFinished", asNumber<&SaveManager::queryActionHasFinished>},
    {"queryActionFailedCardRemoved", asNumber<&SaveManager::queryActionFailedCardRemoved>},
    {"queryActionFailedCardReInserted", asNumber<&SaveManager::queryActionFailedCardReInserted>},
    {"queryActionFailedCardAbsent", asNumber<&SaveManager::queryActionFailedCardAbsent>},
    {"queryActionFailedCardUnformatted", asNumber<&SaveManager::queryActionFailedCardUnformatted>},
    {"queryActionFailedDataNotFound", asNumber<&SaveManager::queryActionFailedDataNotFound>},
    {"queryActionFailedDataCorrupted", asNumber<&SaveManager::queryActionFailedDataCorrupted>},
    {"preFetchedUCCFileTable", preFetchedUCCFileTable},
    {"damagedSaves", damagedSaves},
    {"GetLoadedProfileSaveSlotNames", GetLoadedProfileSaveSlotNames},
    {"isProfileLoaded", luaMethod<&SaveManager::isProfileLoaded>},
    {"isMemoryCardAbsent", asBoolean<&SaveManager::isMemoryCardAbsent>},
    {"isMemoryCardUnformatted", asBoolean<&SaveManager::isMemoryCardUnformatted>},
    {"isProfileOnCurrentCard", asBoolean<&SaveManager::isProfileOnCurrentCard>},
    {"loadedProfileAliasName", loadedProfileAliasName},
    {"isDirectoryOnCard", isDirectoryOnCard},
};

template <SaveKind kind>
int kindWord(lua_State* L, SaveManager&) {
    return luaPush(L, i32(kind));
}

template <SaveKind kind>
int sizeOfDirectory(lua_State* L, SaveManager&) {
    return luaPush(L, findDirectoryKind(kind)->directorySize());
}

constexpr LuaPropertyRow<SaveManager> saveProperties[] = {
    {"P1profile", kindWord<SaveKind::Profile>},
    {"Preplay", kindWord<SaveKind::Replay>},
    {"Pghost", kindWord<SaveKind::Ghost>},
    {"Pcarsetup", kindWord<SaveKind::CarSetup>},
    {"Sarcadeseason", kindWord<SaveKind::ArcadeSeason>},
    {"Ssimseason", kindWord<SaveKind::SimulationSeason>},
    {"Sraceweekend", kindWord<SaveKind::RaceWeekend>},
    {"Scareer", kindWord<SaveKind::Career>},
    {"Schallenge", kindWord<SaveKind::Challenge>},
    {"SingameSave", kindWord<SaveKind::InGame>},
    {"ReplayDirectorySize", sizeOfDirectory<SaveKind::Replay>},
    {"GhostCarDirectorySize", sizeOfDirectory<SaveKind::Ghost>},
    {"ProfileDirectorySize", sizeOfDirectory<SaveKind::Profile>},
};

}  // namespace

constinit const LuaClass<SaveManager> SaveManager::luaClass{
    .name = "memorycard", .object = "memCardMgr", .properties = saveProperties, .methods = saveMethods};

int SaveManager::bindLua(lua_State* L) { return LuaBinding<SaveManager>::open(L, get()); }

}  // namespace corvanta
