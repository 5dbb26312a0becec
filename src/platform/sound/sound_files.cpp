#include "platform/sound/sound_files.h"

#include <cstdio>
#include <cstring>

#include "platform/disc.h"

namespace platform::sound {
namespace {

using FileBytes = HostVector<u8>;

constexpr u32 largestSoundFile = 64 << 20;

void refuseFile(std::string_view path, const char* reason) {
    std::printf("Sound: %.*s %s\n", int(path.size()), path.data(), reason);
}

std::optional<FileBytes> readSoundFile(std::string_view path) {
    std::unique_ptr<disc::File> file = disc::open(path);
    if (!file)
        file = disc::openOnDisc(path);
    if (!file || file->size() > largestSoundFile) {
        refuseFile(path, file ? "is too large" : "is missing");
        return std::nullopt;
    }
    FileBytes bytes(file->size());
    bytes.resize(file->read(0, bytes.data(), file->size()));
    return bytes;
}

u32 wordAt(std::span<const u8> file, size_t offset) {  // 0 after the end
    u32 word = 0;
    if (offset + sizeof word <= file.size())
        std::memcpy(&word, &file[offset], sizeof word);
    return word;
}

template <class T>
HostVector<T> recordsOf(std::span<const u8> bytes) {
    HostVector<T> records(bytes.size() / sizeof(T));
    std::copy_n(bytes.data(), records.size() * sizeof(T), reinterpret_cast<u8*>(records.data()));
    return records;
}

template <class T>
std::shared_ptr<const T> shareOnHostHeap(T value) {
    return std::allocate_shared<T>(HostAllocator<T>(), std::move(value));
}

std::optional<WaveBank> readWaveBank(std::string_view path) {
    const std::optional<FileBytes> file = readSoundFile(path);
    if (!file)
        return std::nullopt;
    std::optional<WaveBank> bank = decodeWaveBank(*file);
    if (!bank)
        refuseFile(path, "is damaged");
    return bank;
}

bool readPhraseWords(std::string_view path, SpeechBanks& banks) {
    const std::optional<FileBytes> file = readSoundFile(path);
    if (!file)
        return false;
    banks.words = recordsOf<SpeechBanks::Word>(*file);
    const auto hasClip = [&](const SpeechBanks::Word& word) {
        return word.clip < banks.clips.entries.size();
    };
    const bool intact =
        file->size() % sizeof(SpeechBanks::Word) == 0 && std::ranges::all_of(banks.words, hasClip);
    if (!intact)
        refuseFile(path, "is damaged");
    return intact;
}

bool readSpeechEvents(std::string_view path, SpeechBanks& banks) {
    const std::optional<FileBytes> file = readSoundFile(path);
    if (!file)
        return false;
    const u64 bytes = u64(wordAt(*file, 0)) * sizeof(SpeechBanks::Event);
    bool intact = sizeof(u32) + bytes <= file->size();
    if (intact)
        banks.events = recordsOf<SpeechBanks::Event>(std::span(*file).subspan(sizeof(u32), bytes));
    for (const SpeechBanks::Event& event : banks.events)
        intact &= size_t(event.firstWord) + event.wordCount <= banks.words.size();
    if (!intact)
        refuseFile(path, "is damaged");
    return intact;
}

}  // namespace

std::optional<WaveBank> decodeWaveBank(std::span<const u8> file) {
    constexpr u64 headerBytes = 8, entryBytes = 8;
    const u32 count = wordAt(file, 4);
    const u64 tableEnd = headerBytes + count * entryBytes;
    if (tableEnd > file.size() || !std::ranges::equal(file.first(4), WaveBank::signature))
        return std::nullopt;

    WaveBank bank;
    HostMap<u64, SharedSample> samples;  // by offset and bytes
    for (u64 entry = headerBytes; entry < tableEnd; entry += entryBytes) {
        const u64 offset = wordAt(file, entry), bytes = wordAt(file, entry + 4);
        SharedSample& sample = samples[offset << 32 | bytes];
        if (!sample) {
            bank.sampleBytes += bytes;
            if (offset < tableEnd || offset + bytes > file.size() || bytes % sizeof(SampleBlock) != 0 ||
                bank.sampleBytes > largestSoundFile)
                return std::nullopt;
            sample = shareOnHostHeap(decodeSample(file.subspan(offset, bytes)));
        }
        bank.entries.push_back(sample);
    }
    return bank;
}

WaveBank loadWaveBank(std::string_view path, u32 regionBytes) {
    std::optional<WaveBank> bank = readWaveBank(path);
    if (!bank)
        return {};
    if (bank->sampleBytes > regionBytes) {
        refuseFile(path, "is larger than its region");
        return {};
    }
    return std::move(*bank);
}

SharedSample loadSoundFile(std::string_view path) {
    constexpr u64 headerBytes = 48, bytesAt = 12, rateAt = 16;  // both words are big-endian
    constexpr u32 highestRate = 192000;
    const std::optional<FileBytes> file = readSoundFile(path);
    if (!file)
        return nullptr;
    const u32 bytes = __builtin_bswap32(wordAt(*file, bytesAt));
    const u32 rate = __builtin_bswap32(wordAt(*file, rateAt));
    if (headerBytes + bytes > file->size() || rate == 0 || rate > highestRate) {
        refuseFile(path, "is damaged");
        return nullptr;
    }
    Sample sample = decodeSample(std::span(*file).subspan(headerBytes, bytes));
    sample.fileRate = rate;
    return shareOnHostHeap(std::move(sample));
}

std::shared_ptr<const SpeechBanks> loadSpeechBanks(const SpeechFiles& files) {
    const auto pathOf = [&](std::string_view name) { return HostString(files.directory).append(name); };
    std::optional<WaveBank> clips = readWaveBank(pathOf(files.clips));
    if (!clips)
        return nullptr;
    SpeechBanks banks;
    banks.clips = std::move(*clips);
    if (!readPhraseWords(pathOf(files.words), banks) || !readSpeechEvents(pathOf(files.events), banks))
        return nullptr;
    return shareOnHostHeap(std::move(banks));
}

}  // namespace platform::sound
