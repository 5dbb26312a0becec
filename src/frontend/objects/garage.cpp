#include "frontend/objects/garage.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <optional>

#include "frontend/objects/with_garage.h"

namespace corvanta {
namespace {

Garage* theGarage = nullptr;

bool isFilled(const DriverSetup& setup) { return setup.gearCount > 0; }

// ---- Values

// How the screens show a value that the set-up stores in the units of the car's figures.
struct SetupScale {
    enum Steps { Fine, Whole };  // whole ones are rounded up

    f32 Shown(f32 stored) const {
        const f64 exact =
            std::lerp(f64(least), f64(most), (f64(stored) - storedLeast) / (f64(storedMost) - storedLeast));
        const f64 clean = std::round(exact * 1000) / 1000;  // without the error of single precision
        return f32(steps == Whole ? std::ceil(clean) : clean);
    }
    void Set(f32& stored, f32 shown) const {
        stored = f32(std::lerp(f64(storedLeast), f64(storedMost),
                               (f64(std::clamp(shown, least, most)) - least) / (f64(most) - least)));
    }

    f32 least, most;
    f32 storedLeast = least, storedMost = most;
    Steps steps = Fine;
};
using PairScales = SetupScale[2];  // front and rear

constexpr SetupScale gearScale{6, 21.5f};
constexpr SetupScale lockScale{45, 80, 1.4f, 1.99f, SetupScale::Whole};
constexpr SetupScale rideHeightScale{1.5f, 8, 0.059f, 0.1f};
constexpr SetupScale biasScale{20, 80, 0.2f, 0.8f, SetupScale::Whole};
constexpr PairScales wingScales{{5, 10, 0.008f, 0.014f, SetupScale::Whole},
                                {10, 20, 0.001f, 0.009f, SetupScale::Whole}};
constexpr PairScales antiRollScales{{30000, 100000}, {125000, 250000}};
constexpr PairScales camberScales{{-6, 6, 0.02f, 0.05f}, {-6, 6, 0.02f, 0.05f}};
constexpr PairScales bumpScales{{-8000, -6000}, {-8000, -6000}};
constexpr PairScales reboundScales{{-10000, -9000}, {-10000, -9000}};

bool isLastFinite(const LuaCall& call) {
    return std::isfinite(lua_tonumber(call.L, call.before + call.count));
}

// Returns the value, or sets it to the argument that follows the `choosing` ones, which select it.
int readOrSet(const LuaCall& call, int choosing, f32& stored, const SetupScale& scale) {
    if (call.count == choosing)
        return luaPush(call.L, scale.Shown(stored));
    if (call.count == choosing + 1 && isLastFinite(call))
        scale.Set(stored, call.argument<f32>(call.count));
    return 0;
}

i32 pairIndex(const LuaCall& call) { return call.count > 0 ? std::max(call.argument<i32>(1), 0) : 0; }

template <auto field, const SetupScale& scale>
int singleValue(const LuaCall& call, Garage& garage) {
    return readOrSet(call, 0, garage.setup.*field, scale);
}

template <auto field, const PairScales& scales>
int pairValue(const LuaCall& call, Garage& garage) {
    const i32 index = pairIndex(call);
    if (index > 1)
        return call.count == 1 ? luaPush(call.L, 0) : 0;
    return readOrSet(call, 1, (garage.setup.*field)[index], scales[index]);
}

int brakeBias(const LuaCall& call, Garage& garage) {
    const i32 index = pairIndex(call);
    return index > 1 ? 0 : readOrSet(call, 1, garage.setup.controls.bias[index], biasScale);
}

int gearRatio(const LuaCall& call, Garage& garage) {
    const std::span ratios(garage.setup.gearRatios);
    const i32 gear = call.count > 0 ? call.index(1) : -1;
    return u32(gear) >= ratios.size() ? 0 : readOrSet(call, 1, ratios[gear], gearScale);
}

template <const SetupScale& scale, auto end>
int singleLimit(const LuaCall& call, Garage&) {
    return luaPush(call.L, scale.*end);
}

template <const PairScales& scales, auto end>
int pairLimit(const LuaCall& call, Garage&) {
    const i32 index = pairIndex(call);
    return call.count != 1 || index > 1 ? 0 : luaPush(call.L, scales[index].*end);
}

// The script's only argument as a whole number; none when it isn't a finite number.
std::optional<i32> wholeArgument(const LuaCall& call) {
    if (call.count != 1 || !isLastFinite(call))
        return {};
    return call.argument<i32>(1);
}

template <auto field, i32 last>
int choiceValue(const LuaCall& call, Garage& garage) {
    if (const auto choice = wholeArgument(call))
        garage.setup.*field = std::clamp(*choice, 0, last);
    return call.count == 0 ? luaPush(call.L, garage.setup.*field) : 0;
}

int gearCount(const LuaCall& call, Garage& garage) {
    return call.count == 0 ? luaPush(call.L, garage.setup.gearCount) : 0;
}

// An unknown kind of brakes reads as the last.
int brakeType(const LuaCall& call, Garage& garage) {
    static constexpr StringRef kinds[] = {"carbon_thin", "carbon_medium", "carbon_thick"};
    if (const auto kind = wholeArgument(call); kind && u32(*kind) < std::size(kinds))
        garage.setup.brakes = kinds[*kind];
    if (call.count > 0)
        return 0;
    return luaPush(call.L,
                   i32(std::find(kinds, std::end(kinds) - 1, StringRef(garage.setup.brakes)) - kinds));
}

int fuelLaps(const LuaCall& call, Garage& garage) {
    constexpr i32 fewestLaps = 3;
    DriverSetup& setup = garage.setup;
    if (const auto laps = wholeArgument(call))
        setup.fuel = std::min(Server::current->World().GetFuelForLaps(std::max(*laps, fewestLaps)),
                              setup.fuelCapacity);
    return call.count == 0 ? luaPush(call.L, lapsOfFuel(setup.fuel)) : 0;
}

// ---- Presets: each has the choices 0 and 1, and 2 for the values that were there before

void setPair(f32 (&pair)[2], f32 front, f32 rear) {
    pair[0] = front;
    pair[1] = rear;
}

void presetDownforce(DriverSetup& setup, bool forGrip) {
    setPair(setup.wings, forGrip ? 0.014f : 0.008f, forGrip ? 0.009f : 0.001f);
}

void presetBalance(DriverSetup& setup, bool oversteer) {
    setPair(setup.antiRoll, oversteer ? 90000 : 40000, oversteer ? 220000 : 150000);
    std::ranges::fill(setup.camber, oversteer ? 0.05f : 0.02f);
    setup.steeringLock = oversteer ? 1.8f : 1.5f;
}

void presetRide(DriverSetup& setup, bool stiff) {
    setup.rideHeight = stiff ? 0.09f : 0.08f;
    std::ranges::fill(setup.bump, stiff ? -6000.0f : -8000.0f);
    std::ranges::fill(setup.rebound, stiff ? -9000.0f : -10000.0f);
}

void presetGearing(DriverSetup& setup, bool forSpeed) {
    static constexpr f32 six[2][6] = {{20, 18.3f, 15.8f, 13.3f, 10.8f, 8},
                                      {16.5f, 13.7f, 11.4f, 9.4f, 7.8f, 6.5f}};
    static constexpr f32 other[2][7] = {{20, 16.5f, 14.8f, 11, 10.2f, 8.8f, 7.6f},
                                        {19.6f, 16.6f, 14, 11.4f, 9.6f, 7.5f, 6.5f}};
    const i32 gears = std::clamp<i32>(setup.gearCount, 0, std::size(setup.gearRatios));
    std::copy_n(gears == 6 ? six[forSpeed] : other[forSpeed], gears, setup.gearRatios);
}

constexpr i32 customChoice = 2;

// The choice whose preset would change nothing in the set-up, else the custom one.
template <void (*apply)(DriverSetup&, bool)>
i32 choiceOf(const DriverSetup& setup) {
    for (const i32 choice : {0, 1}) {
        DriverSetup preset = setup;
        apply(preset, choice);
        if (isFilled(preset) && std::memcmp(&preset, &setup, sizeof preset) == 0)
            return choice;
    }
    return customChoice;
}

// Arguments: the function that applies a preset, and the members that it sets.
template <void (*apply)(DriverSetup&, bool), auto... members>
int presetChoice(const LuaCall& call, Garage& garage) {
    const auto copy = [](DriverSetup& to, const DriverSetup& from) {
        (std::memcpy(&(to.*members), &(from.*members), sizeof(to.*members)), ...);
    };
    DriverSetup& setup = garage.setup;
    if (call.count == 0)
        return luaPush(call.L, choiceOf<apply>(setup));
    const std::optional<i32> choice = wholeArgument(call);
    if (choice == customChoice && isFilled(garage.custom)) {
        copy(setup, garage.custom);
    } else if (choice == 0 || choice == 1) {
        if (choiceOf<apply>(setup) == customChoice)
            copy(garage.custom, setup);
        apply(setup, *choice);
    }
    return 0;
}

constexpr LuaConstantRow garageConstants[] = {
    {"front", 0},
    {"rear", 1},
    {"left", 1},
    {"right", 0},
    {"brake_thin", 0},
    {"brake_medium", 1},
    {"brake_thick", 2},
    {"compound_hard", 0},
    {"compound_soft", 1},
    {"tyres_dry", DryTyres},
    {"tyres_inter", IntermediateTyres},
    {"tyres_wet", WetTyres},
    {"bias_upper", 0},
    {"bias_central", 1},
    {"bias_lower", 2},
    {"downforce_speed", 0},
    {"downforce_grip", 1},
    {"downforce_custom", 2},
    {"carbalance_understeer", 0},
    {"carbalance_oversteer", 1},
    {"carbalance_custom", 2},
    {"gearingbias_acceleration", 0},
    {"gearingbias_speed", 1},
    {"gearingbias_custom", 2},
    {"carride_soft", 0},
    {"carride_stiff", 1},
    {"carride_custom", 2},
};

template <int (*method)(const LuaCall&, Garage&)>
constexpr auto inGarage = withGarage<Garage, method>;
constexpr auto lowerEnd = &SetupScale::least, upperEnd = &SetupScale::most;

constexpr LuaMethodRow<Garage> garageMethods[] = {
    {"default_setup", inGarage<luaMethod<&Garage::takeCarsSetup>>},
    {"backup_setup", inGarage<luaMethod<&Garage::keepBackup>>},
    {"revert_setup", inGarage<luaMethod<&Garage::revertToBackup>>},
    {"update_server", inGarage<luaMethod<&Garage::updateCar>>},

    {"downforce_priority", inGarage<presetChoice<presetDownforce, &DriverSetup::wings>>},
    {"car_balance", inGarage<presetChoice<presetBalance, &DriverSetup::antiRoll, &DriverSetup::camber,
                                          &DriverSetup::steeringLock>>},
    {"car_ride",
     inGarage<presetChoice<presetRide, &DriverSetup::rideHeight, &DriverSetup::bump, &DriverSetup::rebound>>},
    {"gearing_bias", inGarage<presetChoice<presetGearing, &DriverSetup::gearRatios>>},

    {"tyres", inGarage<choiceValue<&DriverSetup::tyres, WetTyres>>},
    {"compound", inGarage<choiceValue<&DriverSetup::compound, 1>>},
    {"fuel", inGarage<fuelLaps>},
    {"braketype", inGarage<brakeType>},
    {"gear_count", inGarage<gearCount>},

    {"gear_ratio", inGarage<gearRatio>},
    {"gear_ratio_min", inGarage<singleLimit<gearScale, lowerEnd>>},
    {"gear_ratio_max", inGarage<singleLimit<gearScale, upperEnd>>},
    {"brakebias", inGarage<brakeBias>},
    {"brakebias_min", inGarage<singleLimit<biasScale, lowerEnd>>},
    {"brakebias_max", inGarage<singleLimit<biasScale, upperEnd>>},
    {"steering_lock", inGarage<singleValue<&DriverSetup::steeringLock, lockScale>>},
    {"steering_lock_min", inGarage<singleLimit<lockScale, lowerEnd>>},
    {"steering_lock_max", inGarage<singleLimit<lockScale, upperEnd>>},
    {"ride_height", inGarage<singleValue<&DriverSetup::rideHeight, rideHeightScale>>},
    {"ride_height_min", inGarage<singleLimit<rideHeightScale, lowerEnd>>},
    {"ride_height_max", inGarage<singleLimit<rideHeightScale, upperEnd>>},
    {"wing", inGarage<pairValue<&DriverSetup::wings, wingScales>>},
    {"wing_min", inGarage<pairLimit<wingScales, lowerEnd>>},
    {"wing_max", inGarage<pairLimit<wingScales, upperEnd>>},
    {"antiroll", inGarage<pairValue<&DriverSetup::antiRoll, antiRollScales>>},
    {"antiroll_min", inGarage<pairLimit<antiRollScales, lowerEnd>>},
    {"antiroll_max", inGarage<pairLimit<antiRollScales, upperEnd>>},
    {"camber", inGarage<pairValue<&DriverSetup::camber, camberScales>>},
    {"camber_min", inGarage<pairLimit<camberScales, lowerEnd>>},
    {"camber_max", inGarage<pairLimit<camberScales, upperEnd>>},
    {"bump_damping", inGarage<pairValue<&DriverSetup::bump, bumpScales>>},
    {"bump_damping_min", inGarage<pairLimit<bumpScales, lowerEnd>>},
    {"bump_damping_max", inGarage<pairLimit<bumpScales, upperEnd>>},
    {"rebound_damping", inGarage<pairValue<&DriverSetup::rebound, reboundScales>>},
    {"rebound_damping_min", inGarage<pairLimit<reboundScales, lowerEnd>>},
    {"rebound_damping_max", inGarage<pairLimit<reboundScales, upperEnd>>},
};

}  // namespace

constinit const LuaClass<Garage> Garage::luaClass{
    .name = "__garage__",
    .object = "garage",
    .constants = garageConstants,
    .methods = garageMethods,
};

Garage* Garage::get() { return theGarage; }

int Garage::registerLua(lua_State* L) {
    static Garage garage;
    theGarage = &garage;
    return LuaBinding<Garage>::open(L, garage);
}

void Garage::takeCarsSetup() { setup = custom = *Subscription<DriverSetup>("player0.defaultSetup"); }

void Garage::revertToBackup() {
    if (!isFilled(backup))
        return;
    setup = backup;
    updateCar();
}

void Garage::updateCar() {
    if (GarageMode* const mode = GarageMode::Current(); mode && isFilled(setup))
        mode->ApplySetup(setup);
}

}  // namespace corvanta
