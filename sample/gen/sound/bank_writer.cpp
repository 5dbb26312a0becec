#include "sample/gen/sound/bank_writer.h"

#include <array>
#include <cmath>
#include <limits>
#include <map>

#include "core/streams/stored_values.h"
#include "platform/sound/sound_files.h"
#include "platform/sound_commands.h"
#include "sound/sound_table.h"

namespace corvanta::samplegen {
namespace {

namespace snd = platform::sound;
using snd::Predictor;
using snd::SampleBlock;
using BlockSamples = std::array<i32, SampleBlock::samples>;

constexpr i32 finestShift = 12;

struct EncodedBlock {
    SampleBlock block = {};
    Predictor after;
    i64 error = std::numeric_limits<i64>::max();  // the sum of its squares
};

// Each nibble is chosen by what the decoder will have heard, so errors don't add up.
EncodedBlock encodeBlockWith(const BlockSamples& wanted, Predictor predictor, u32 filter, u32 shift) {
    EncodedBlock encoded{.block = {u8(filter << 4 | shift), 0, {}}, .after = predictor, .error = 0};
    const i32 step = 4096 >> shift;
    for (size_t i = 0; i < wanted.size(); i++) {
        const i32 residual = wanted[i] - encoded.after.predict(filter);
        const i32 nibble = std::clamp((residual + step / 2) >> (finestShift - shift), -8, 7);
        const i64 error = encoded.after.decode(nibble, shift, filter) - wanted[i];
        encoded.error += error * error;
        encoded.block.nibbles[i / 2] |= u8((nibble & 15) << i % 2 * 4);
    }
    return encoded;
}

// The finest shift whose nibbles reach the largest residual.
i32 fittingShift(const BlockSamples& wanted, Predictor predictor, u32 filter) {
    i32 largest = 0;
    for (const i32 value : wanted) {
        largest = std::max(largest, std::abs(value - predictor.predict(filter)));
        predictor = {value, predictor.previous};
    }
    i32 shift = finestShift;
    while (shift > 0 && largest > 7 * (4096 >> shift))
        shift--;
    return shift;
}

EncodedBlock encodeBlock(const BlockSamples& wanted, Predictor predictor, u32 filters) {
    EncodedBlock best;
    for (u32 filter = 0; filter < filters; filter++) {
        const i32 fitting = fittingShift(wanted, predictor, filter);
        for (i32 shift = fitting; shift <= std::min(fitting + 1, finestShift); shift++)
            if (const EncodedBlock tried = encodeBlockWith(wanted, predictor, filter, shift);
                tried.error < best.error)
                best = tried;
    }
    return best;
}

}  // namespace

std::string encodeSample(std::span<const std::vector<f32>> parts, bool repeats) {
    std::vector<SampleBlock> blocks;
    Predictor predictor;
    for (const std::vector<f32>& part : parts) {
        for (size_t first = 0; first < part.size(); first += SampleBlock::samples) {
            BlockSamples wanted = {};
            for (size_t i = 0; i < wanted.size() && first + i < part.size(); i++)
                wanted[i] = i32(std::lrint(std::clamp(part[first + i], -1.0f, 1.0f) * 32767));
            const EncodedBlock encoded =
                encodeBlock(wanted, predictor, first == 0 ? 1 : SampleBlock::filters);
            blocks.push_back(encoded.block);
            predictor = encoded.after;
        }
    }
    blocks.front().marks |= repeats ? SampleBlock::LoopStart : 0;
    blocks.back().marks |= SampleBlock::Last | (repeats ? SampleBlock::Repeats : 0);
    return {reinterpret_cast<const char*>(blocks.data()), blocks.size() * sizeof(SampleBlock)};
}

std::string waveBankBytes(std::span<const std::string> samples) {
    std::string file = std::string(snd::WaveBank::signature) + bytesOf(u32(samples.size())), data;
    const size_t tableEnd = file.size() + samples.size() * 2 * sizeof(u32);
    const size_t dataStart = (tableEnd + sizeof(SampleBlock) - 1) / sizeof(SampleBlock) * sizeof(SampleBlock);
    std::map<std::string_view, u32> places;
    for (const std::string& sample : samples) {
        const auto [place, isNew] = places.try_emplace(sample, u32(dataStart + data.size()));
        file += bytesOf(place->second, u32(sample.size()));
        if (isNew)
            data += sample;
    }
    file.resize(dataStart);
    return file + data;
}

int BankWriter::addSample(std::string encoded) {
    samples.push_back(std::move(encoded));
    return int(samples.size()) - 1;
}

void BankWriter::addSound(int sample, f64 baseRate) {
    addRecord(SoundTable::Record::Entry, sample, baseRate);
}

void BankWriter::addGroup(const std::vector<std::vector<int>>& variants, f64 baseRate) {
    addRecord(SoundTable::Record::Group, i32(groupSizes.size() / sizeof(i32)), baseRate);
    groupSizes += bytesOf(i32(variants.size()));
    for (const std::vector<int>& variant : variants) {
        counts += bytesOf(i32(variant.size()));
        for (const i32 sample : variant)
            entries += bytesOf(sample);
    }
}

std::string BankWriter::table() const {
    const auto wordsIn = [](const std::string& section) { return i32(section.size() / sizeof(i32)); };
    const SoundTable::Header header{i32(records.size() / sizeof(SoundTable::Record)), wordsIn(groupSizes),
                                    wordsIn(counts), wordsIn(entries)};
    return bytesOf(header) + entries + counts + groupSizes + records;
}

void BankWriter::addRecord(i32 kind, i32 parameter, f64 baseRate) {
    records += bytesOf(SoundTable::Record{kind, parameter, i32(baseRate * snd::unitPitch / snd::outputRate)});
}

}  // namespace corvanta::samplegen
