#include "game/lua_game_config.h"

#include <algorithm>

#include "database/track.h"
#include "devices/input_device.h"
#include "game/current_game.h"
#include "game/game_information.h"
#include "platform/numbers.h"
#include "saves/save_manager.h"
#include "session/race_session.h"
#include "ui/widgets/point.h"

namespace corvanta {
namespace {

using Game = LuaGameConfig;

LuaGameConfig* theGame = nullptr;
bool isDemoEnd = false;

// Ways in which a method returns a value, or sets it when there is an argument with this number.
constexpr auto plain = [](const LuaCall& call, int number, auto& value) {
    if (call.count < number)
        return luaPush(call.L, value);
    value = call.argument<std::remove_reference_t<decltype(value)>>(number);
    return 0;
};

int flag(const LuaCall& call, int number, i32& value) {  // kept as 0 or 1
    if (call.count < number)
        return luaPush(call.L, value != 0);
    value = call.argument<bool>(number);
    return 0;
}

template <i32 last>
int choice(const LuaCall& call, int number, i32& value) {  // only 0 to last can be set
    i32 chosen = value;
    const int results = plain(call, number, chosen);
    if (chosen >= 0 && chosen <= last)
        value = chosen;
    return results;
}

template <auto way, auto... path>
int setting(const LuaCall& call, Game& game) {
    return call.count <= 1 ? way(call, 1, luaFollow(game, path...)) : 0;
}

// A setting of one of several items. The first argument is the item's number, counted from `first`.
template <auto way, auto items, int first, auto... path>
int settingOf(const LuaCall& call, Game& game) {
    if (call.count < 1 || call.count > 2)
        return 0;
    auto& all = items(game);
    const i64 number = call.argument<i64>(1);
    if (number < first || number >= first + int(std::size(all)))
        return 0;
    return way(call, 2, luaFollow(all[number - first], path...));
}

auto& player(Game& game) { return game.players[game.currentPlayer]; }
auto& gearbox(Game& game) { return game.options.gearbox[game.currentPlayer]; }
auto& controller(Game& game) { return game.profile.controllers[game.currentPlayer]; }
auto& controllerKinds(Game& game) { return controller(game).kinds; }
auto& levels(Game& game) { return game.options.levels; }
auto& classicCars(Game& game) { return game.profile.rewardClassicCar; }

template <auto... path>
constexpr auto profileFlag = setting<flag, &Game::profile, path...>;
template <auto... path>
constexpr auto levelFlag = settingOf<flag, levels, 0, path...>;

// Options that take effect when they are set
template <auto value, auto set>
int appliedOption(const LuaCall& call, Game& game) {
    if (call.count == 0)
        return luaPush(call.L, game.options.*value);
    if (call.count == 1)
        (game.options.*set)(call.argument<i32>(1));
    return 0;
}

template <auto volume>
int volumeOption(const LuaCall& call, Game& game) {
    if (call.count == 0)
        return luaPush(call.L, game.options.*volume);
    if (call.count == 1) {
        game.options.*volume = std::clamp(call.argument<f32>(1), 0.0f, 1.0f);
        game.options.applyVolumes();
    }
    return 0;
}

int screenshift(const LuaCall& call, Game& game) {
    GameOptions& options = game.options;
    if (call.count == 0)
        return LuaBinding<Point>::push(call.L, {f32(options.screenOffsetX), f32(options.screenOffsetY)});
    if (call.count == 1) {
        const Point& shift = LuaBinding<Point>::argument(call.L, 1);
        options.setScreenOffset(platform::truncToInt(shift.x), platform::truncToInt(shift.y));
    }
    return 0;
}

// Settings with a form of their own
int playername(const LuaCall& call, Game& game) {
    if (call.count == 0)
        return luaPush(call.L, game.profile.playerName);
    if (call.count == 1)
        game.profile.setPlayerName(call.argument<StringRef>(1));
    return 0;
}

int playercurrent(const LuaCall& call, Game& game) {
    if (call.count == 0)
        return luaPush(call.L, game.currentPlayer + 1);
    if (call.count == 1) {
        const int index = call.index(1);
        if (index >= 0 && index < GameConfig::maxPlayers)
            game.currentPlayer = index;
    }
    return 0;
}

int playerdriver(const LuaCall& call, Game& game) {
    if (call.count == 1)
        game.arcadeSeason.SetPlayerDriver(call.argument<StringRef>(1));
    return luaSetting<player, &GameConfig::Entry::driver>(call, game);
}

int track(const LuaCall& call, Game& game) {  // a number from 1 or a name
    if (call.count == 0)
        return luaPush(call.L, game.getTrackIndex() + 1);
    if (call.count > 1)
        return 0;
    if (lua_type(call.L, 1) == LUA_TNUMBER)
        game.setTrackIndex(call.index(1));
    else if (const int index = g_Tracks.GetIndex(call.argument<StringRef>(1).hash()); index >= 0)
        game.setTrackIndex(index);
    return 0;
}

int grid(const LuaCall& call, Game& game) {  // slot from 1, driver, team
    if (call.count != 1 && call.count != 3)
        return 0;
    const int slot = call.index(1);
    if (slot < 0 || slot >= GameConfig::gridSlots)
        return 0;
    if (call.count == 1)
        return luaPush(call.L, game.getGridDriver(slot)) + luaPush(call.L, game.getGridTeam(slot));
    game.setGridEntry(slot, call.argument<StringRef>(2), call.argument<StringRef>(3));
    return 0;
}

int IsDemoEnd(const LuaCall& call, Game&) {
    if (call.count != 1)
        return luaPush(call.L, isDemoEnd);
    isDemoEnd = call.argument<f32>(1) != 0;
    return 0;
}

template <bool value>
bool answer() {
    return value;
}

// Has no effect between races.
template <auto operation>
int scene(const LuaCall& call, Game&) {
    if (call.count == 0 && RaceSession::current)
        (RaceSession::current->*operation)();
    return 0;
}

constexpr LuaConstantRow constants[] = {
    // audiomode
    {"mono", 0},
    {"stereo", 1},
    {"prologic", 2},
    // language
    {"english", English},
    {"german", German},
    {"french", French},
    {"italian", Italian},
    {"spanish", Spanish},
    {"finnish", Finnish},
    {"japanese", Japanese},
    // Places of controllers
    {"portpad", 0},
    {"portusb", 1},
    // controllercurrent
    {"dualshock", 0},
    {"logitecha", 1},
    {"logitechb", 2},
    // climate
    {"forecast", 0},
    {"sunny", 1},
    {"overcast", 2},
    {"lightrain", 3},
    {"heavyrain", 4},
    // gearbox
    {"gearsautomatic", 0},
    {"gearsmanual", 1},
    {"gearssemiautomatic", 2},
    // difficulty
    {"learner", 0},
    {"amateur", 1},
    {"rookie", 1},
    {"semipro", 2},
    {"professional", 3},
    // hudspeedunits and hudcircuitmap
    {"hudspeedkmh", 0},
    {"hudspeedmph", 1},
    {"hudmapnone", 0},
    {"hudmapstatic", 1},
    {"hudmapdynamic", 2},
    // pausepad
    {"pad1", 1},
    {"pad2", 2},
    {"wheel1", 3},
    {"wheel2", 4},
    // gamemode
    {"mode_none", 0},
    {"mode_arcade_1p", 1},
    {"mode_arcade_1p_season", 2},
    {"mode_arcade_2p", 3},
    {"mode_arcade_2p_duel", 4},
    {"mode_custom_race_1p", 5},
    {"mode_custom_race_2p", 6},
    {"mode_raceweekend", 7},
    {"mode_raceweekend_season", 8},
    {"mode_raceweekend_career", 9},
    {"mode_spectator", 10},
    {"mode_hotseat", 11},
    {"mode_timeattack", 12},
    {"mode_timeattack_multip", 13},
    {"mode_demonstration", 14},
    {"mode_testdrive", 15},
    {"mode_tutorial", 16},
    {"mode_career_timeattack_singlelapturns", 17},
    {"mode_career_timeattack_multilapturn", 18},
    {"mode_career_load", 19},
    {"mode_net_timeattack", 20},
    {"mode_net_simulation", 21},
    {"mode_net_arcade", 22},
    {"mode_net_raceweekend", 23},
    {"mode_pod_demo", 24},
};

constexpr LuaMethodRow<Game> methods[] = {
    // Options
    {"widescreen", setting<flag, &Game::options, &GameOptions::widescreen>},
    {"screenshift", screenshift},
    {"audiomode", appliedOption<&GameOptions::audioMode, &GameOptions::setAudioMode>},
    {"volumesfx", volumeOption<&GameOptions::sfxVolume>},
    {"volumemusic", volumeOption<&GameOptions::musicVolume>},
    {"volumefrontendmusic", volumeOption<&GameOptions::frontendMusicVolume>},
    {"volumecommentrytv", volumeOption<&GameOptions::commentaryTvVolume>},
    {"volumecommentrypit", volumeOption<&GameOptions::commentaryPitVolume>},
    {"language", appliedOption<&GameOptions::language, &GameOptions::chooseLanguage>},
    {"climate", appliedOption<&GameOptions::climate, &GameOptions::setClimate>},
    {"difficulty", setting<choice<3>, &Game::options, &GameOptions::difficulty>},
    {"gearbox", luaSetting<gearbox>},

    // Of a level of difficulty
    {"rules", levelFlag<&DifficultySettings::rules>},
    {"damage", levelFlag<&DifficultySettings::damage>},
    {"failures", levelFlag<&DifficultySettings::failures>},
    {"fuelusage", levelFlag<&DifficultySettings::fuelUsage>},
    {"absbrakes", levelFlag<&DifficultySettings::absBrakes>},
    {"brakewear", levelFlag<&DifficultySettings::brakeWear>},
    {"brakeassistant", levelFlag<&DifficultySettings::brakeAssistant>},
    {"tyrewear", levelFlag<&DifficultySettings::tyreWear>},
    {"tyreheating", levelFlag<&DifficultySettings::tyreHeating>},
    {"tyregrip", settingOf<plain, levels, 0, &DifficultySettings::tyreGrip>},
    {"aidifficulty", settingOf<plain, levels, 0, &DifficultySettings::aiDifficulty>},
    {"racedistance", settingOf<plain, levels, 0, &DifficultySettings::raceDistance>},

    // The game
    {"gamemode", luaSetting<&Game::gameMode>},
    {"playercount", setting<choice<GameConfig::maxPlayers>, &Game::playerCount>},
    {"entrantcount", setting<choice<GameConfig::gridSlots>, &Game::entrantCount>},
    {"lapcount", luaSetting<&Game::lapCount>},
    {"longturnlength", setting<flag, &Game::longTurnLength>},
    {"track", track},
    {"grid", grid},
    {"season_position", season_position},
    {"reloadgamemode", luaMethod<&GameConfig::getBufferedGameMode>},
    {"haveBufferedGame", luaMethod<&haveBufferedGame>},
    {"haveBufferedReplay", luaMethod<&GameConfig::isBufferedReplay>},
    {"clearBufferedGame", luaMethod<&GameConfig::clearBufferedGame>},

    // Players
    {"playername", playername},
    {"playercurrent", playercurrent},
    {"playerteam", luaSetting<player, &GameConfig::Entry::team>},
    {"playerdriver", playerdriver},

    // Controllers
    {"controllerpriority", luaSetting<controller, &ControllerSettings::priority>},
    {"controllercurrent", setting<choice<2>, controller, &ControllerSettings::current>},
    {"controllerconfig", settingOf<plain, controllerKinds, 0, &ControllerSettings::Kind::configuration>},
    {"controllervibration", settingOf<flag, controllerKinds, 0, &ControllerSettings::Kind::vibration>},
    {"controllerforcefeedback",
     settingOf<flag, controllerKinds, 0, &ControllerSettings::Kind::forceFeedback>},
    {"controllersensitivity", settingOf<plain, controllerKinds, 0, &ControllerSettings::Kind::sensitivity>},
    {"controllercount", luaMethod<&InputDevice::Count>},
    {"controllers", controllers},
    {"controllerport", controllerport},
    {"pausepad", pausepad},
    {"keys", keys},

    // Profile
    {"is_profile_loaded", luaMethod<&SaveManager::isProfileLoaded>},
    {"hudposition", profileFlag<&UserProfile::hud, &HUDOptions::position>},
    {"hudpositionfeed", profileFlag<&UserProfile::hud, &HUDOptions::positionFeed>},
    {"hudlapcounter", profileFlag<&UserProfile::hud, &HUDOptions::lapCounter>},
    {"hudlaptime", profileFlag<&UserProfile::hud, &HUDOptions::lapTime>},
    {"hudcornerindicators", profileFlag<&UserProfile::hud, &HUDOptions::cornerIndicators>},
    {"hudflags", profileFlag<&UserProfile::hud, &HUDOptions::flags>},
    {"hudmechanical", profileFlag<&UserProfile::hud, &HUDOptions::mechanical>},
    {"hudcircuitmap", luaSetting<&Game::profile, &UserProfile::hud, &HUDOptions::circuitMap>},
    {"hudspeedunits", luaSetting<&Game::profile, &UserProfile::hud, &HUDOptions::speedUnits>},
    {"staticcockpitcam", profileFlag<&UserProfile::staticCockpitCam>},
    {"reward_classiccar", settingOf<flag, classicCars, 1>},
    {"reward_streetcircuit", profileFlag<&UserProfile::rewardStreetCircuit>},
    {"reward_altintro", profileFlag<&UserProfile::rewardAltIntro>},

    // What the scripts keep here
    {"needs_language_select", luaSetting<&Game::needsLanguageSelect>},
    {"career_mode", luaSetting<&Game::careerMode>},
    {"season_quit", luaSetting<&Game::seasonQuit>},
    {"arcade_season_finished", luaSetting<&Game::arcadeSeasonFinished>},
    {"unlock_classiccar", luaSetting<&Game::unlockClassicCar>},
    {"unlock_altintro", luaSetting<&Game::unlockAltIntro>},
    {"IsDemoEnd", IsDemoEnd},

    // The databases and the program
    {"driverinfo", driverinfo},
    {"teaminfo", teaminfo},
    {"trackinfo", trackinfo},
    {"net_available", luaMethod<&net_available>},
    {"ifDefined_DEBUG", luaMethod<&answer<false>>},
    {"ifDefined_RELEASE", luaMethod<&answer<false>>},
    {"ifDefined_MASTER", luaMethod<&answer<true>>},
    {"ifDefined_PROVIEW", luaMethod<&answer<false>>},

    // Scenes of the running race
    {"start_GridWalk", scene<&RaceSession::StartGridWalk>},
    {"stop_GridWalk", scene<&RaceSession::StopGridWalk>},
    {"start_Pitcrew", scene<&RaceSession::LoadPitCrew>},
    {"stop_Pitcrew", scene<&RaceSession::RemovePitCrew>},
    {"start_Podium", scene<&RaceSession::StartPodium>},
    {"stop_Podium", scene<&RaceSession::StopPodium>},
    {"shutdowngame", luaMethod<&DestroyCurrentGame>},
};

}  // namespace

constinit const LuaClass<Game> Game::luaClass{
    .name = "__game__",
    .object = "game",
    .constants = constants,
    .methods = methods,
};

int LuaGameConfig::registerLua(lua_State* L) {
    if (!theGame)
        theGame = new LuaGameConfig;
    LuaBinding<Point>::open(L);  // of screenshift
    return LuaBinding<Game>::open(L, *theGame);
}

LuaGameConfig* LuaGameConfig::instance() { return theGame; }

}  // namespace corvanta
