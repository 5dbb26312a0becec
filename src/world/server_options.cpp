#include "world/server_options.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <span>

#include "core/records/type_manager.h"

namespace corvanta {
namespace {

u8 knownRate(i32 hz) { return hz == 60 ? 60 : 50; }

}  // namespace

void ServerOptions::Entry::NameAfterSlot(int slot) {
    std::snprintf(carName, sizeof carName, "car%02d", u8(slot));
}

ServerOptions::ServerOptions(StringRef path) {
    XMLDocument document;
    document.Load(path);
    if (document.lines.empty())
        std::printf("%s holds no options: the usual ones are taken\n", String(path).text);

    const HString typeName = StringRef("ServerOptions").hash();
    TypeManager::instance().AddType(typeName);
    TypeRecord* const type = TypeManager::instance().FindType(typeName);
    const auto find = [&]<class T>(StringRef element, T& value) {
        type->AddField(StringRef(TypeName<T>).hash(), element, -1);
        String text;
        return XMLElement(document, text, String("Server.", element)) && ReadValue(value, text);
    };
    const auto read = [&]<class T>(StringRef element, T value) {
        find(element, value);
        return value;
    };

    framerate = knownRate(read("Framerate", i32(framerate)));
    arcade = read("Arcade", arcade == 1);
    laps = std::max<u16>(u16(read("Laps", u32(laps))), 1);
    difficulty = read("Difficulty", i32(difficulty));
    aiDifficulty = read("AIDifficulty", i32(aiDifficulty));
    timeLimit = read("TimeLimit", timeLimit);
    rules = read("Rules", bool(rules));
    rulesRetire = read("RulesRetire", bool(rulesRetire));
    damage = read("Damage", bool(damage));
    damageRetire = read("DamageRetire", bool(damageRetire));
    failures = read("Failures", bool(failures));
    failuresRetire = read("FailuresRetire", bool(failuresRetire));
    scaleFailures = read("ScaleFailures", scaleFailures);
    fuelUsage = read("FuelUsage", bool(fuelUsage));
    tyreWear = read("TyreWear", bool(tyreWear));
    tyreHeating = read("TyreHeating", bool(tyreHeating));
    brakeWear = read("BrakeWear", bool(brakeWear));
    brakeAssistant = read("BrakeAssistant", bool(brakeAssistant));
    brakeHeating = read("BrakeHeating", bool(brakeHeating));
    engineHeating = read("EngineHeating", bool(engineHeating));
    pitLimiter = read("PitLimiter", bool(pitLimiter));
    launchControl = read("LaunchControl", bool(launchControl));
    climate = read("Climate", climate);
    forceClimate = read("ForceClimate", bool(forceClimate));
    overrideFrontend = read("OverrideFrontend", bool(overrideFrontend));
    forceAIControl = read("ForceAIControl", bool(forceAIControl));
    singleStepSimulator = read("SingleStepSimulator", bool(singleStepSimulator));
    track = read("Track", String()).hash();

    u8 limit = maxEntries;
    if (find("MaxCars", limit))
        maxCars = limit = std::min<u8>(limit, maxEntries);
    for (const StringRef entry : read("Drivers", Strings())) {  // driver@team
        if (carCount == limit)
            break;
        Entry& car = drivers[carCount];
        car.NameAfterSlot(carCount);
        car.driver = entry.before("@").hash();
        car.team = entry.after("@").hash();
        carCount++;
    }
    const std::span cars(drivers, carCount);
    for (const StringRef id : read("PlayerControlled", Strings())) {
        if (playerCount == maxPlayers || cars.empty())
            break;
        const auto car = std::ranges::find(cars, id.hash(), &Entry::driver);
        playerControlled[playerCount++] = car == cars.end() ? 0 : u8(car - cars.begin());
    }
}

ServerOptions& ServerOptions::operator=(const ServerOptions& source) {
    ServerOptions copy(source);
    std::ranges::copy(unusedA, copy.unusedA);
    copy.paddingA = paddingA;
    copy.paddingB = paddingB;
    std::memcpy(static_cast<void*>(this), &copy, sizeof copy);
    return *this;
}

void ServerOptions::SetDefaults() {
    const ServerOptions defaults;
    framerate = defaults.framerate;
    overrideFrontend = defaults.overrideFrontend;
    laps = defaults.laps;
    arcade = defaults.arcade;
    climate = defaults.climate;
    weatherSteps = defaults.weatherSteps;
    forceClimate = defaults.forceClimate;
    timeLimit = defaults.timeLimit;
    raceDistance = defaults.raceDistance;
    scaleFailures = defaults.scaleFailures;
    fuelUsage = tyreWear = tyreHeating = brakeWear = brakeAssistant = brakeHeating = engineHeating = false;
    pitLimiter = launchControl = rules = rulesRetire = damage = damageRetire = failures = failuresRetire =
        false;
    difficulty = defaults.difficulty;
    aiDifficulty = defaults.aiDifficulty;
}

void ServerOptions::BringIntoRange() {
    laps = std::max<u16>(laps, 1);
    maxCars = std::min<u32>(maxCars, maxEntries);
    carCount = std::min<u8>(carCount, maxEntries);
    playerCount = carCount == 0 ? 0 : std::min<u8>(playerCount, maxPlayers);
    for (u8& slot : std::span(playerControlled, playerCount)) {
        slot = slot < carCount ? slot : 0;
        drivers[slot].playerDrives = 1;
    }
}

void ServerOptions::SetRealism(bool on) {
    fuelUsage = tyreWear = tyreHeating = brakeWear = brakeHeating = engineHeating = on;
    rules = rulesRetire = damage = damageRetire = failures = failuresRetire = on;
}

const char* ServerOptions::FindFault() const {
    if (carCount > maxEntries)
        return "more than 20 cars";
    if (playerCount > maxPlayers)
        return "more than 4 players";
    if (std::any_of(playerControlled, playerControlled + playerCount,
                    [&](u8 car) { return car >= carCount; }))
        return "a player without a car";
    const auto hasEnd = [](const Entry& car) {
        return std::ranges::find(car.carName, '\0') != std::end(car.carName);
    };
    if (!std::ranges::all_of(drivers, hasEnd))
        return "a car's name has no end";
    return nullptr;
}

bool ServerOptions::ReadFromStream(Input& stream) {
    ServerOptions loaded;
    const bool whole = stream.read(&loaded, sizeof loaded) == sizeof loaded;
    if (const char* const fault = whole ? loaded.FindFault() : "the file is too short") {
        std::printf("%s: the options are refused: %s\n", stream.describe().text, fault);
        return false;
    }
    loaded.framerate = knownRate(loaded.framerate);
    std::memcpy(static_cast<void*>(this), &loaded, sizeof loaded);
    return true;
}

void ServerOptions::WriteToStream(Output& stream) const { stream.write(this, sizeof *this); }

}  // namespace corvanta
