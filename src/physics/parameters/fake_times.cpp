#include "physics/parameters/fake_times.h"

#include <cmath>

#include "database/driver.h"
#include "database/track.h"
#include "physics/parameters/dynamics_database.h"
#include "world/seeded_draw.h"

namespace corvanta {
namespace {

constexpr f32 referencePower = 656000;  // W

f32 enginePower(HString team) {
    const DynamicsDatabase& database = DynamicsDatabase::instance();
    const TeamModel* const model = database.FindTeamModel(team);
    EngineModel engine;
    if (!model || !database.GetEngine(engine, model->Engine))
        return referencePower;

    f32 power = 0;
    for (size_t i = 0; i < std::size(engine.Torque); i++)
        power = std::max(power, engine.Torque[i] * engine.MaxSpeed * f32(i) / (std::size(engine.Torque) - 1));
    return power;
}

// A driver's rating in percent.
f32 ratingOf(const Driver* driver, f32 Driver::*rating) {
    return driver ? std::clamp(driver->*rating, 0.0f, 100.0f) : 50;
}

}  // namespace

const ParameterSet& FakeTimes::Set() {
    using Record = FakeTimes;
    static constexpr Parameter parameters[] = {
        Parameter::Positive("LapTime", offsetof(Record, LapTime), 90, 1, 10000),
        Parameter::Positive("Sector1", offsetof(Record, Sector1), 0.30, 0.001, 1000),
        Parameter::Positive("Sector2", offsetof(Record, Sector2), 0.38, 0.001, 1000),
        {"WetLoss", offsetof(Record, WetLoss), 0.16, 0, 10},
        {"LevelLoss", offsetof(Record, LevelLoss), 0.015, 0, 10},
        Parameter::Positive("LevelExponent", offsetof(Record, LevelExponent), 1, 0.1, 10),
        {"TeamSpread", offsetof(Record, TeamSpread), 0.30, 0, 10},
        {"SkillSpread", offsetof(Record, SkillSpread), 0.02, 0, 10},
        Parameter::Positive("SkillExponent", offsetof(Record, SkillExponent), 1, 0.1, 10),
        {"RandomSpread", offsetof(Record, RandomSpread), 0.012, 0, 10},
    };
    static constexpr ParameterSet set = {"faketimes", "Dynamics/FakeTimes/", sizeof(Record), parameters};
    return set;
}

FakeTimes::FakeTimes(StringRef track) {
    Set().SetReference(this);
    const f32 defaultSector1 = Sector1, defaultSector2 = Sector2;
    if (const Track* const record = g_Tracks.FindByName(track))
        LapTime = record->lapLengthKm * 16.5f;
    Set().Read(this, track);

    if (Sector1 + Sector2 >= 1) {  // nothing would be left for the third
        Sector1 = defaultSector1;
        Sector2 = defaultSector2;
    }
}

f32 FakeTimes::SkillLoss(const Driver* driver) const {
    return SkillSpread * std::pow(1 - ratingOf(driver, &Driver::skill) / 100, SkillExponent);
}

f32 FakeTimes::WorstDayLoss(const Driver* driver) const {
    return RandomSpread * (1.5f - ratingOf(driver, &Driver::consistency) / 100);
}

void FakeTimes::GenerateLapTime(f32* out, HString driver, HString team, i32 difficulty, f32 wetness,
                                f32 offset) const {
    const f32 powerLack = std::clamp(1 - enginePower(team) / referencePower, -0.1f, 0.1f);
    const Driver* const record = g_Drivers.Find(driver);
    const f32 first = SeededDraw(), second = SeededDraw();
    const f32 luck = (first + second) / 2;

    f32 lap = LapTime;
    lap *= 1 + WetLoss * std::clamp(wetness, 0.0f, 1.0f);
    lap *= 1 + LevelLoss * std::pow(f32(3 - std::clamp(difficulty, 0, 3)), LevelExponent);
    lap *= 1 + TeamSpread * powerLack;
    lap *= 1 + SkillLoss(record);
    lap *= 1 + WorstDayLoss(record) * luck;
    lap = std::max(lap + offset, 1.0f);

    out[0] = lap * Sector1;
    out[1] = lap * Sector2;
    out[2] = lap - out[0] - out[1];
    out[3] = lap;
}

}  // namespace corvanta
