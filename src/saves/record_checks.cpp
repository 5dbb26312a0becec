#include "saves/record_checks.h"

#include <algorithm>
#include <cmath>

#include "core/text/text_field.h"
#include "database/game_config.h"
#include "world/client_options.h"

namespace corvanta {
namespace {

// True when no value is NaN, and all are between the two limits.
bool within(auto lowest, auto highest, auto... values) {
    return ((values >= lowest && values <= highest) && ...);
}

bool allWithin(auto lowest, auto highest, const auto& values) {
    return std::ranges::all_of(values, [&](auto value) { return within(lowest, highest, value); });
}

bool areFlags(auto... values) { return within(0, 1, values...); }

bool isValidLevel(const DifficultySettings& level) {
    return areFlags(level.rules, level.damage, level.failures, level.fuelUsage, level.absBrakes,
                    level.brakeWear, level.brakeAssistant, level.tyreWear, level.tyreHeating) &&
           within(0, GameOptions::difficultyLevels - 1, level.aiDifficulty) &&
           within(0.0f, 1.0f, level.raceDistance);
}

bool isValidLap(const LapRecord& lap) {
    return textFieldEnds(lap.playerName) && within(0.0f, FLT_MAX, lap.time) &&
           allWithin(-FLT_MAX, FLT_MAX, lap.splits) && (lap.team == noName || g_Teams.Find(lap.team)) &&
           (lap.driver == noName || g_Drivers.Find(lap.driver));
}

bool isValidTable(const LapRecordTable& table) {
    return table.count <= std::size(table.records) && std::ranges::all_of(table.records, isValidLap);
}

bool isValidController(const ControllerSettings& controller) {
    constexpr i32 lastConfiguration = 3, lastSensitivity = 2;
    return areFlags(controller.priority) &&
           within(0, ControllerSettings::kindCount - 1, controller.current) &&
           std::ranges::all_of(controller.kinds, [](const ControllerSettings::Kind& kind) {
               return within(0, lastConfiguration, kind.configuration) &&
                      within(0, lastSensitivity, kind.sensitivity) &&
                      areFlags(kind.vibration, kind.forceFeedback);
           });
}

bool allEnd(const auto&... fields) { return (textFieldEnds(fields) && ...); }

}  // namespace

bool isValid(const GameOptions& options) {
    constexpr i32 widestOffset = 4095, lastAudioMode = 2, lastClimate = 4, lastGearbox = 2;
    return areFlags(options.widescreen) &&
           within(-widestOffset, widestOffset, options.screenOffsetX, options.screenOffsetY) &&
           within(0.0f, 1.0f, options.sfxVolume, options.musicVolume, options.frontendMusicVolume,
                  options.commentaryTvVolume, options.commentaryPitVolume) &&
           within(0, lastAudioMode, options.audioMode) && within(English, Japanese, options.language) &&
           within(0, lastClimate, options.climate) && allWithin(0, lastGearbox, options.gearbox) &&
           within(0, GameOptions::difficultyLevels - 1, options.difficulty) &&
           std::ranges::all_of(options.levels, isValidLevel);
}

bool isValid(const UserProfile& profile) {
    const NetworkGameConfig& network = profile.networkConfig;
    const HUDOptions& hud = profile.hud;
    return allEnd(profile.playerName, network.logonName, network.logonPassword, network.gameName,
                  network.gamePassword, network.welcomeMessage, network.preferredTeam,
                  network.preferredTrack) &&
           std::ranges::all_of(
               profile.bestLaps,
               [](const auto& tables) { return std::ranges::all_of(tables, isValidTable); }) &&
           areFlags(hud.position, hud.positionFeed, hud.lapCounter, hud.lapTime, hud.cornerIndicators,
                    hud.flags, hud.mechanical, hud.speedUnits, profile.staticCockpitCam) &&
           within(0, 2, hud.circuitMap) && std::ranges::all_of(profile.controllers, isValidController) &&
           allWithin(0, 1, profile.rewardClassicCar) &&
           areFlags(profile.rewardStreetCircuit, profile.rewardAltIntro);
}

bool isValid(const SeasonPlayer& player) {
    return isTrackIndex(player.track) && within(0, GameConfig::maxPlayers - 1, player.player) &&
           within(0, GameConfig::gridSlots - 1, player.gridSlot) && allEnd(player.team, player.driver) &&
           GameConfig::findTeam(player.team) && GameConfig::findDriver(player.driver) &&
           isValid(player.options);
}

bool isValid(const CarSetup& stored) {
    constexpr f32 largest = 1e6f;  // far above any figure of a car
    const DriverSetup& setup = stored.setup;
    const DriverSetup::ControlValues& controls = setup.controls;
    const auto areFigures = [](const auto&... lists) { return (allWithin(-largest, largest, lists) && ...); };
    return within(1, i32(std::size(setup.gearRatios)), stored.gearCount) && within(0, 3, setup.antiLock) &&
           within(0, 2, setup.tyres) && areFlags(setup.compound) && textFieldEnds(setup.brakes.text) &&
           allWithin(FLT_MIN, largest, std::span(setup.gearRatios, size_t(stored.gearCount))) &&
           areFigures(setup.gearRatios, setup.wings, setup.rebound, setup.bump, setup.antiRoll,
                      setup.camber) &&
           within(-largest, largest, setup.rideHeight, setup.steeringLock) &&
           within(0.0f, largest, setup.fuel, setup.fuelCapacity) &&
           controls.biasCount <= std::size(controls.bias) && controls.biasIndex < controls.biasCount &&
           controls.tractionCount <= std::size(controls.traction) &&
           controls.tractionIndex < controls.tractionCount && allWithin(0.0f, 1.0f, controls.bias) &&
           areFigures(controls.traction) && within(0, i32(std::size(controls.bias)) - 1, setup.biasIndex);
}

bool isTrackIndex(i32 index) { return index >= 0 && index < GameConfig::getTrackCount(); }

bool isModeOfARace(i32 mode) { return mode > i32(GameKind::None) && mode < i32(GameKind::CareerLoad); }

}  // namespace corvanta
