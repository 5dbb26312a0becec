#include "sample/gen/check/check_sounds.h"

#include <cstdio>

#include "core/streams/memory_streams.h"
#include "platform/sound/sound_files.h"
#include "sample/gen/common/files.h"
#include "sample/gen/sound/effect_number.h"
#include "sound/sound_table.h"

namespace corvanta::samplegen {
namespace {

using platform::sound::Sample;

constexpr size_t carSounds = 30;

// How many loops each sound of the effects bank has, one after the other; 0 for a sound that plays once.
std::vector<int> loopsOfEffects() {
    std::vector<int> loops(soundEffects);
    // An engine has a loop for each of its layers, and the same again at idle.
    std::fill(loops.begin() + SE_FirstHistoricEngine, loops.begin() + SE_FirstTeamEngine, 6);
    std::fill(loops.begin() + SE_FirstTeamEngine, loops.begin() + SE_SwooshA, 8);
    const Tables tables = readTables("tables/sounds.txt");
    for (const Row& effect : tables.at("effects"))
        loops.at(size_t(effectNumber(effect))) = effect.has("loop rms");
    return loops;
}

bool hasSmoothSeam(std::span<const i16> loop) {
    int largest = 0;
    for (size_t i = 1; i < loop.size(); i++)
        largest = std::max(largest, std::abs(loop[i] - loop[i - 1]));
    return std::abs(loop.front() - loop.back()) <= largest;
}

const char* faultOfSample(const Sample& sample, int loops) {
    const std::span<const i16> frames = sample.frames;
    if (frames.size() <= size_t(loops))
        return "is empty";
    if (sample.repeats != (loops > 0))
        return sample.repeats ? "repeats" : "doesn't repeat";
    if (loops == 0)
        return frames.front() == 0 && frames.back() == 0 ? nullptr : "doesn't start and end at zero";
    const size_t length = frames.size() / size_t(loops);
    for (int loop = 0; loop < loops; loop++)
        if (!hasSmoothSeam(frames.subspan(size_t(loop) * length, length)))
            return "clicks at its seam";
    return nullptr;
}

// The entries of the wave bank that each sound of a table can play. Empty for a table that is damaged.
std::vector<std::vector<i32>> entriesBySound(const std::string& bytes) {
    InputMem file(bytes.data(), int(bytes.size()));
    const SoundTable table(file);
    std::vector<std::vector<i32>> entries;
    for (const SoundTable::Record& record : table.records) {
        if (record.kind == SoundTable::Record::Group) {
            const std::span<const i32> own = table.groups[size_t(record.parameter)].entries;
            entries.emplace_back(own.begin(), own.end());
        } else {
            entries.push_back({record.parameter});
        }
    }
    return entries;
}

int checkBank(const std::string& made, const SoundBankFiles& files, const std::vector<int>& loops) {
    int faults = 0;
    const auto report = [&](const char* file, const std::string& fault) {
        std::fprintf(stderr, "%s: %s\n", file, fault.c_str());
        return ++faults;
    };
    const std::string waves = readFile(made + "/" + files.waves);
    const auto bank =
        platform::sound::decodeWaveBank({reinterpret_cast<const u8*>(waves.data()), waves.size()});
    if (!bank)
        return report(files.waves, "missing or damaged");
    if (bank->sampleBytes > u64(files.regionBytes))
        report(files.waves, std::to_string(bank->sampleBytes - files.regionBytes) + " bytes too large");

    const std::vector<std::vector<i32>> sounds = entriesBySound(readFile(made + "/" + files.table));
    if (sounds.size() != loops.size())
        return report(files.table, "hasn't got " + std::to_string(loops.size()) + " sounds");
    for (size_t index = 0; index < loops.size(); index++) {
        for (const u32 entry : sounds[index]) {
            const char* const fault = entry < bank->entries.size()
                                          ? faultOfSample(*bank->entries[entry], loops[index])
                                          : "isn't there";
            if (fault)
                report(files.waves, "sound " + std::to_string(index) + " " + fault);
        }
    }
    return faults;
}

}  // namespace

int checkSounds(const std::string& made) {
    return checkBank(made, effectsBankFiles, loopsOfEffects()) +
           checkBank(made, carBankFiles, std::vector(carSounds, 1));
}

}  // namespace corvanta::samplegen
