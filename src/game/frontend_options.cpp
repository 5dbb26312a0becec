#include "game/frontend_options.h"

#include <algorithm>
#include <cstdio>
#include <limits>
#include <numeric>
#include <span>
#include <vector>

#include "core/disc_region.h"
#include "database/championship.h"
#include "database/game_config.h"
#include "database/standings.h"
#include "database/track.h"
#include "devices/controller_kind.h"
#include "devices/input_device.h"
#include "frontend/graph/fe_input_source.h"
#include "game/online/lua_network_config.h"

namespace corvanta {
namespace {

const DifficultySettings& currentLevel(const GameOptions& options) {
    return options.levels[std::clamp(options.difficulty, 0, GameOptions::difficultyLevels - 1)];
}

int localPlayers(const GameConfig& game) { return std::clamp(game.playerCount, 0, GameConfig::maxPlayers); }

// The player's pad, else his wheel. Without a known controller he shares the first pad.
ControllerEntry findController(int player) {
    for (const char* const prefix : {"pad", "wheel"}) {
        char id[16];
        std::snprintf(id, sizeof id, "%s(%c/0)", prefix, '0' + player);
        const InputDevice* const device = InputDevice::Find(StringRef(id).hash());
        if (!device)
            continue;
        if (const int kind = controllerKind(device->name); kind >= 0)
            return {.device = StringRef(id).hash(), .kind = u32(kind)};
        break;
    }
    return {.device = StringRef("pad(0/0)").hash()};
}

// Without a split screen either pad can drive the first player's car: the one that chose the game does.
bool isChosenWithSecondPad(GameKind kind) {
    const HString secondPad = StringRef("pad(1/0)").hash();
    return !IsSplitScreen(kind) && lastPressedController() == secondPad && InputDevice::Find(secondPad);
}

void setRules(ServerOptions& options, const DifficultySettings& level, GameKind kind) {
    options.aiDifficulty = u32(level.aiDifficulty);
    options.raceDistance = level.raceDistance;
    options.fuelUsage = level.fuelUsage != 0;
    options.tyreWear = level.tyreWear != 0;
    options.tyreHeating = level.tyreHeating != 0;
    options.brakeWear = level.brakeWear != 0;
    options.brakeAssistant = level.brakeAssistant != 0;
    options.brakeHeating = true;
    options.pitLimiter = options.launchControl = false;
    options.rules = options.rulesRetire = level.rules != 0;
    options.damage = options.damageRetire = level.damage != 0;
    options.failures = options.engineHeating = level.failures != 0;
    options.failuresRetire = level.failures != 0 && kind == GameKind::RaceWeekendSeason;
    options.antiLock = u32(level.absBrakes);
}

void setGrid(ServerOptions& options, const GameConfig& game) {
    options.carCount = u8(std::clamp(game.entrantCount, 0, GameConfig::gridSlots));
    for (u8 slot = 0; slot < options.carCount; slot++) {
        StringRef driver = game.getGridDriver(slot);
        if (driver.empty() && g_Teams.size() > 0)
            driver = g_Teams[0].driver1;
        ServerOptions::Entry& car = options.drivers[slot];
        car = {.team = game.getGridTeam(slot).hash(), .driver = driver.hash()};
        if (const Team* const own = g_Teams.FindByDriver(car.driver); own && car.team == noName)
            car.team = own->name.hash();
        car.NameAfterSlot(slot);
    }
    options.playerCount = u8(localPlayers(game));
    for (int player = 0; player < options.playerCount; player++) {
        options.playerControlled[player] = u8(game.findPlayerGridSlot(player));
        options.gearbox[player] = u32(game.options.gearbox[player]);
    }
}

template <class Record>
std::vector<HString> firstNames(const RecordCollection<Record>& records, int count) {
    std::vector<HString> names;
    for (int i = 0; i < std::min(count, records.size()); i++)
        names.push_back(records[i].name.hash());
    return names;
}

// Newcomers want the back of the grid.
u32 wantedGridSlot(HString driver) {
    constexpr u32 last = std::numeric_limits<u32>::max();
    const int round = g_Championship.GetCurrentRound() - 1;
    if (round >= 0)
        return g_Championship.HasDriverInRound(round, driver)
                   ? u32(g_Championship.GetFinishPosition(round, driver))
                   : last;
    const Driver* const record = g_Drivers.Find(driver);
    return record && record->qualStartOrder2004 > 0 ? record->qualStartOrder2004 - 1 : last;
}

}  // namespace

void SetClientOptionsFromFrontend(ClientOptions& options) {
    GameConfig& game = *GameConfig::current;
    options.SetKind(GameKind(game.gameMode));
    options.raceDistance = currentLevel(game.options).raceDistance;
    options.widescreen = game.options.widescreen != 0;
    options.language = game.options.language;
    options.pitCommentaryVolume = game.options.commentaryPitVolume;

    for (int player = 0; player < localPlayers(game); player++) {
        const int port = player == 0 && isChosenWithSecondPad(options.kind) ? 1 : player;
        ControllerEntry& entry = options.players[player] = findController(port);
        ControllerSettings& controller = game.profile.controllers[player];
        controller.current = i32(entry.kind);
        const ControllerSettings::Kind& settings = controller.kinds[entry.kind];
        entry.configuration = u32(settings.configuration);
        entry.vibration = u32(settings.vibration);
        entry.forceFeedback = u32(settings.forceFeedback);
        entry.sensitivity = u32(settings.sensitivity);
        entry.automaticGears = options.arcade || game.options.gearbox[player] == 0;
        entry.active = 1;
        entry.hudOptions = &game.profile.hud;
    }
}

void SetServerOptionsFromFrontend(ServerOptions& options) {
    const GameConfig& game = *GameConfig::current;
    const GameKind kind = GameKind(game.gameMode);
    const Track* const track = GameConfig::getTrack(game.getTrackIndex());

    options.framerate = u8(RegionFrameRate());
    options.overrideFrontend = options.forceAIControl = options.singleStepSimulator = false;
    options.maxCars = u32(std::min(g_Drivers.size(), ServerOptions::maxEntries));
    options.notTimeAttack = !IsTimeAttack(kind);
    options.arcade = IsArcade(kind);
    options.track = track ? track->name.hash() : noName;
    options.laps = u16(std::clamp(game.lapCount, 0, 0xFFFF));
    options.climate = game.options.climate;
    options.forceClimate = false;
    options.weatherSteps = 1;
    options.difficulty = u32(game.options.difficulty);
    options.timeLimit = 50000;
    setRules(options, currentLevel(game.options), kind);
    setGrid(options, game);
    options.BringIntoRange();
}

void SetNetworkOptionsFromFrontend(TAOptions& options) {
    const LuaNetworkConfig& net = *LuaNetworkConfig::instance();
    options.sessionMode = TAOptions::SessionMode(net.taSessionMode);
    options.timeLimit = net.taTimeLimit;
    options.turnLimit = u32(net.taTurnLimit);
}

void SetTrackFromFrontend() {
    if (const Track* const track = GameConfig::getTrack(GameConfig::current->getTrackIndex()))
        g_ServerOptions.track = track->name.hash();
}

void LoadOptionsFile(StringRef name) {
    const String path(name, ".options");
    if (!Input::open(path)) {
        std::printf("%s is missing: the options stay as they are\n", path.text);
        return;
    }
    ServerOptions loaded{StringRef(path)};
    if (loaded.carCount == 0) {  // the file is for the game that the menus have set up, and says who drives
        g_ServerOptions.forceAIControl = loaded.forceAIControl;
        return;
    }
    loaded.framerate = g_ServerOptions.framerate;
    loaded.BringIntoRange();
    g_ServerOptions = loaded;
}

void SetFrontendFromGame(const ServerOptions& options) {
    GameConfig& game = *GameConfig::current;
    game.setTrackIndex(g_Tracks.GetIndex(options.track));
    for (int player = 0; player < options.playerCount; player++) {
        const ServerOptions::Entry& car = options.drivers[options.playerControlled[player]];
        const Driver* const driver = g_Drivers.Find(car.driver);
        const Team* const team = g_Teams.Find(car.team);
        if (driver && team && g_Teams.FindByDriver(car.driver))  // not the career's own driver
            game.players[player] = {driver->name, team->name};
    }
}

void SetSeasonFromGame(const ServerOptions& options) {
    GameOptions& choices = GameConfig::current->options;
    choices.difficulty = std::clamp(i32(options.difficulty), 0, GameOptions::difficultyLevels - 1);
    choices.climate = options.climate;
    choices.gearbox[0] = i32(options.gearbox[0]);
    DifficultySettings& level = choices.levels[choices.difficulty];
    level.raceDistance = options.raceDistance;
    level.fuelUsage = options.fuelUsage;
    level.tyreWear = options.tyreWear;
}

void InitialiseSeasonTracking2004() {
    g_Championship.Reset();
    g_Championship.SetInitialOrder(firstNames(g_Drivers, Championship::maxEntries),
                                   firstNames<Team>(g_Teams, Championship::teamSlots));
}

void ResetSeasonTracking() { g_Championship.Reset(); }

void SetGridWithLastRaceOrder() {
    ServerOptions& options = g_ServerOptions;
    const ServerOptions before = options;
    u8 slots[ServerOptions::maxEntries];
    const std::span<u8> oldSlots(slots, options.carCount);  // of the cars in their new order
    std::iota(oldSlots.begin(), oldSlots.end(), u8(0));
    SortStandings(oldSlots, [&](u8 a, u8 b) {
        return wantedGridSlot(before.drivers[a].driver) < wantedGridSlot(before.drivers[b].driver);
    });

    std::ranges::fill(options.drivers, ServerOptions::Entry{});
    for (u8 slot = 0; slot < oldSlots.size(); slot++) {
        options.drivers[slot] = before.drivers[oldSlots[slot]];
        for (int player = 0; player < options.playerCount; player++)
            if (before.playerControlled[player] == oldSlots[slot])
                options.playerControlled[player] = slot;
    }
}

}  // namespace corvanta
