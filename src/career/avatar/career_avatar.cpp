#include "career/avatar/career_avatar.h"

#include "career/career_player.h"
#include "models/skin/skin_resource_manager.h"

namespace corvanta {
namespace {

// The part that the first argument names, if the call has this number of arguments; else null.
AvatarPart* namedPart(const LuaCall& call, const CareerAvatar& avatar, int arguments) {
    return call.count == arguments ? avatar.Part(call.argument<i32>(1)) : nullptr;
}

template <auto forScene, auto forPart>
int sceneOrPart(const LuaCall& call, CareerAvatar& avatar) {
    if (call.count == 0)
        (avatar.*forScene)();
    if (call.count == 1)
        (avatar.*forPart)(call.argument<i32>(1));
    return 0;
}

// Arguments that aren't numbers count as 0.
template <auto operation>
int movePart(const LuaCall& call, CareerAvatar& avatar) {
    const auto number = [&](int argument) { return f32(lua_tonumber(call.L, call.before + argument)); };
    if (AvatarPart* const part = namedPart(call, avatar, 4))
        (part->*operation)(number(2), number(3), number(4));
    return 0;
}

int resetPart(const LuaCall& call, CareerAvatar& avatar) {
    if (AvatarPart* const part = namedPart(call, avatar, 1))
        part->Reset();
    return 0;
}

int loadPart(const LuaCall& call, CareerAvatar& avatar) {
    const CareerPlayer& player = CareerPlayer::Get();
    if (AvatarPart* const part = namedPart(call, avatar, 1))
        part->Load(part == avatar.Part(AvatarStudio::Head) ? player.head : player.helmet);
    if (AvatarPart* const part = namedPart(call, avatar, 2))
        part->Load(call.argument<i32>(2));
    return 0;
}

int renderParts(const LuaCall& call, CareerAvatar& avatar) {
    for (const i32 number : {AvatarStudio::Head, AvatarStudio::Helmet})
        if (AvatarPart* const part = avatar.Part(number);
            part && (call.count == 0 || part == namedPart(call, avatar, 1)))
            part->Render();
    return 0;
}

int setPartViewport(const LuaCall& call, CareerAvatar& avatar) {
    const auto whole = [&](int argument) { return call.argument<i32>(argument); };
    if (AvatarPart* const part = namedPart(call, avatar, 2))
        part->SetViewportPreset(whole(2));
    if (AvatarPart* const part = namedPart(call, avatar, 5))
        part->SetRectangle({whole(2), whole(3), whole(4), whole(5)});
    return 0;
}

int partExists(const LuaCall& call, CareerAvatar& avatar) {
    const AvatarPart* const part = namedPart(call, avatar, 1);
    return luaPush(call.L, part && part->HasModel());
}

int fadePart(const LuaCall& call, CareerAvatar& avatar) {
    if (AvatarPart* const part = namedPart(call, avatar, 2))
        part->SetFade(call.argument<f32>(2));
    return 0;
}

void storeAvatar() { CareerPlayer::Get().ApplyToDriver(); }

void beginAvatarFrame() { g_SkinResourceManager->Update(false); }

constexpr LuaConstantRow avatarConstants[] = {
    {"cMale", 0},
    {"cFemale", 1},
    {"cHeadModel1", 1},
    {"cHeadModel2", 2},
    {"cHeadModel3", 3},
    {"cDriver", 4},
    {"cHeadModel5", 5},
    {"cHeadModel6", 6},
    {"cHeadModel7", 7},
    {"cHeadModel8", 8},
    {"cHeadModel9", 9},
    {"cHeadModel10", 10},
    {"cHeadModel11", 11},
    {"cNumHeads", 12},
    {"cHelmet1", 1},
    {"cNumHelmets", 16},
    {"cVPMain", 0},
    {"cVPStage1", 1},
    {"cVPStage2", 2},
    {"cVPStage3", 3},
    {"cNumMaleHeads", 12},
    {"cNumFemaleHeads", 0},
    {"cHead", AvatarStudio::Head},
    {"cHelmet", AvatarStudio::Helmet},
};

constexpr LuaMethodRow<CareerAvatar> avatarMethods[] = {
    {"create", sceneOrPart<&AvatarStudio::CreateScene, &AvatarStudio::CreatePart>},
    {"release", sceneOrPart<&AvatarStudio::ReleaseScene, &AvatarStudio::ReleasePart>},
    {"store", luaMethod<storeAvatar>},
    {"reset", resetPart},
    {"load", loadPart},
    {"beginrender", luaMethod<beginAvatarFrame>},
    {"render", renderParts},
    {"rotate", movePart<&AvatarPart::Rotate>},
    {"position", movePart<&AvatarPart::Position>},
    {"viewport", setPartViewport},
    {"exists", partExists},
    {"alphafade", fadePart},
};

// Leaves an object in the state that is collected only when the state is closed, and then empties the studio.
void releaseAvatarWith(lua_State* L) {
    lua_newuserdata(L, 0);
    lua_createtable(L, 0, 1);
    lua_pushcfunction(L, [](lua_State*) {
        CareerAvatar::Get().ReleaseAll();
        return 0;
    });
    lua_setfield(L, -2, "__gc");
    lua_setmetatable(L, -2);
    luaL_ref(L, LUA_REGISTRYINDEX);
}

}  // namespace

constinit const LuaClass<CareerAvatar> CareerAvatar::luaClass{
    .name = "__careeravatar__",
    .object = "careeravatar",
    .constants = avatarConstants,
    .methods = avatarMethods,
};

// Never destroyed: its models would outlive the renderer.
CareerAvatar& CareerAvatar::Get() {
    static CareerAvatar* const avatar = new CareerAvatar;
    return *avatar;
}

int CareerAvatar::registerLua(lua_State* L) {
    releaseAvatarWith(L);
    return LuaBinding<CareerAvatar>::open(L, Get());
}

}  // namespace corvanta
