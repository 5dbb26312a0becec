#include "sample/gen/check/check_sounds.h"

#include <cstdio>

#include "audio/sound_ids.h"
#include "core/streams/memory_streams.h"
#include "platform/sound/sound_files.h"
#include "sample/gen/common/files.h"
#include "sound/sound_table.h"

namespace corvanta::samplegen {
namespace {

using platform::sound::Sample;

constexpr int carSounds = 30;

// The loops in a sound of the effects bank, one behind the other; 0 for one that plays once.
int loopsOfEffect(int index) {
    constexpr int looping[] = {SE_CrowdLoop,  SE_EngineLoad, SE_TyreSqueal, SE_GravelFast,
                               SE_GravelSlow, SE_Stones,     SE_Kerb,       SE_Wind,
                               SE_Spray,      SE_Drops,      SE_SwooshA,    SE_SwooshB};
    if (index >= SE_FirstHistoricEngine && index < SE_SwooshA)
        return index < SE_FirstTeamEngine ? 6 : 8;  // layers, and each at idle
    return int(std::ranges::count(looping, index));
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

int checkBank(const std::string& made, const SoundBankFiles& files, int soundCount,
              int (*loopsOf)(int index)) {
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
    if (sounds.size() != size_t(soundCount))
        return report(files.table, "hasn't got " + std::to_string(soundCount) + " sounds");
    for (int index = 0; index < soundCount; index++) {
        for (const u32 entry : sounds[size_t(index)]) {
            const char* const fault = entry < bank->entries.size()
                                          ? faultOfSample(*bank->entries[entry], loopsOf(index))
                                          : "isn't there";
            if (fault)
                report(files.waves, "sound " + std::to_string(index) + " " + fault);
        }
    }
    return faults;
}

}  // namespace

int checkSounds(const std::string& made) {
    return checkBank(made, effectsBankFiles, soundEffects, loopsOfEffect) +
           checkBank(made, carBankFiles, carSounds, [](int) { return 1; });
}

}  // namespace corvanta::samplegen
