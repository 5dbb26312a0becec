#include <functional>
#include <stdexcept>

#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/side_by_side.h"
#include "sample/gen/sound/bank_writer.h"
#include "sample/gen/sound/effect_number.h"
#include "sample/gen/sound/effect_synth.h"
#include "sample/gen/sound/engine_synth.h"
#include "sample/gen/sound/speech.h"

namespace corvanta::samplegen {
namespace {

// A sample that is still to be made, and its place in a bank.
struct PlannedSample {
    std::function<std::vector<Clip>()> make;  // its parts
    f64 baseRate;
    std::vector<f64> variants = {};  // of its sound's group that play it; none for a plain sound
    std::string encoded = {};
};
using BankPlan = std::multimap<int, PlannedSample>;  // by sound

void planEffects(BankPlan& plan, const Table& effects) {
    for (const Row& row : effects) {
        const int index = effectNumber(row);
        const u32 seed = u32(index * 10 + plan.count(index));
        plan.insert({index,
                     {[&row, seed] { return std::vector{effectClip(row, seed)}; },
                      row.number("rate") / (row.has("played at") ? row.number("played at") : 1),
                      row.has("variants") ? row.numbers("variants") : std::vector<f64>()}});
    }
}

PlannedSample plannedEngine(const Row& engine, const Table& layers, EngineSeat seat,
                            std::vector<std::string> names) {
    const auto make = [&engine, &layers, seat, names] {
        std::vector<Clip> loops;
        for (const std::string& name : names)
            for (const Row& layer : layers)
                if (layer["name"] == name)
                    loops.push_back(engineLoop(engine, layer, seat));
        return loops;
    };
    return {make, seat == EngineSeat::Afar ? 24000.0 : 48000.0};
}

// The layers are in the order in which the game sets their levels.
void planEngines(BankPlan& effects, BankPlan& cars, const std::map<std::string, Table>& tables) {
    const Table& layers = tables.at("layers");
    int index = SE_FirstHistoricEngine;
    for (const Row& engine : tables.at("historic engines"))
        effects.insert(
            {index++, plannedEngine(engine, layers, EngineSeat::Outside, {"low", "high", "coasting"})});
    for (const Row& engine : tables.at("team engines")) {
        for (const EngineSeat seat : {EngineSeat::OnBoard, EngineSeat::Outside})
            effects.insert(
                {index++, plannedEngine(engine, layers, seat, {"load", "coasting", "high", "low"})});
        for (const char* layer : {"coasting", "low", "load"})
            cars.insert({int(cars.size()), plannedEngine(engine, layers, EngineSeat::Afar, {layer})});
    }
}

void encodeAll(BankPlan& plan) {
    sideBySide(plan.size(), [&](size_t i) {
        PlannedSample& sample = std::next(plan.begin(), std::ptrdiff_t(i))->second;
        const std::vector<Clip> clips = sample.make();
        std::vector<std::vector<f32>> parts;
        for (const Clip& clip : clips)
            parts.push_back(clip.samples);
        sample.encoded = encodeSample(parts, clips.at(0).loops);
    });
}

void writeBank(BankPlan& plan, const std::string& made, const SoundBankFiles& files) {
    encodeAll(plan);
    BankWriter bank;
    for (int index = 0; index <= plan.rbegin()->first; index++) {
        const auto [first, end] = plan.equal_range(index);
        if (first == end)
            throw std::runtime_error("tables/sounds.txt lacks the sound " + std::to_string(index));
        std::vector<std::vector<int>> variants;
        int sample = 0;
        for (auto planned = first; planned != end; ++planned) {
            sample = bank.addSample(planned->second.encoded);
            for (const f64 variant : planned->second.variants) {
                variants.resize(std::max(variants.size(), size_t(variant) + 1));
                variants[size_t(variant)].push_back(sample);
            }
        }
        if (variants.empty())
            bank.addSound(sample, first->second.baseRate);
        else
            bank.addGroup(variants, first->second.baseRate);
    }
    writeFile(made + "/" + files.waves, bank.waveBank());
    writeFile(made + "/" + files.table, bank.table());
}

}  // namespace

bool sound(char** arguments) {
    const std::map<std::string, Table> tables = readTables("tables/sounds.txt");
    BankPlan effects, cars;
    planEffects(effects, tables.at("effects"));
    planEngines(effects, cars, tables);
    writeBank(effects, arguments[0], effectsBankFiles);
    writeBank(cars, arguments[0], carBankFiles);
    writeSpeechBanks(arguments[0]);
    return true;
}

}  // namespace corvanta::samplegen
