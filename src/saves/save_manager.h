#pragma once

#include "saves/card_action_manager.h"

struct lua_State;

namespace corvanta {

template <class Class>
struct LuaClass;

// The player's saves: the scripts' object "memCardMgr". Slots count from 1.
class SaveManager : public CardActionManager {
public:
    static SaveManager& get();  // its first call makes the card device
    static int bindLua(lua_State* L);
    static bool isProfileLoaded() { return get().contents().profile.isLoaded(); }

    // These return false for a mode or a kind that they don't support.
    bool initSaveGame(i32 mode, StringRef slotText, StringRef name);  // a season, a weekend or a career
    bool initLoadGame(i32 mode, StringRef slotText);
    bool initSaveUCC(i32 mode, SaveKind kind, StringRef name, i32 slot);  // the other kinds
    bool initLoadUCC(i32 mode, SaveKind kind, StringRef name, i32 slot);
    bool initDeleteUCC(SaveKind kind, StringRef name, i32 slot);  // a profile
    bool initCheckCardSpace(SaveKind kind);  // the action fails when there is too little space
    bool initCreateDir(SaveKind kind);
    bool initChangeDir(StringRef name);
    bool initCardFormat();
    bool initRetrieveFiles();

    Catalogue fileTable(SaveKind kind, i32 extra);  // followed by this many empty entries
    i32 damagedSaves(SaveKind kind);                // the number of damaged saves, which that table lacks
    Strings slotNames(SaveKind kind);               // of the loaded profile
    bool isProfileOnCurrentCard();
    bool isDirectoryOnCard(StringRef name);
    StringRef loadedProfileAliasName() { return contents().profile.header.name; }
    void setLoadedProfileAliasName(StringRef name);  // its first 31 characters

    static const LuaClass<SaveManager> luaClass;
};

}  // namespace corvanta
