#include "platform/host/wav_recorder.h"

#include <pthread.h>
#include <unistd.h>

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <utility>

namespace platform {
namespace {

struct WavHeader {
    char riff[4] = {'R', 'I', 'F', 'F'};
    u32 bytesBehind = 0;
    char format[8] = {'W', 'A', 'V', 'E', 'f', 'm', 't', ' '};
    u32 formatBytes = 16;
    u16 encoding = 1, channels = 2;  // PCM
    u32 rate = 0, bytesPerSecond = 0;
    u16 frameBytes = 4, sampleBits = 16;
    char data[4] = {'d', 'a', 't', 'a'};
    u32 dataBytes = 0;
};
static_assert(sizeof(WavHeader) == 44);

constexpr u32 queuedSeconds = 10;
constexpr u32 backgroundInterval = 100'000;  // microseconds

}  // namespace

bool WavRecorder::open(const char* filePath, u32 framesPerSecond) {
    if (!*filePath)
        return false;
    path = filePath;
    rate = framesPerSecond;
    queue.resize(2 * rate * queuedSeconds);
    file = std::fopen(filePath, "we");
    recording = true;
    if (!file || !writeHeader())
        fail();
    return recording;
}

void WavRecorder::add(std::span<const i16> samples) {
    const u64 first = added;
    if (!recording || first - written + samples.size() > queue.size())
        return;
    for (size_t i = 0; i < samples.size(); i++)
        queue[(first + i) % queue.size()] = samples[i];
    added = first + samples.size();
}

void WavRecorder::writeIfCrowded() {
    if (added - written >= rate)
        writeQueue();
}

void WavRecorder::writeInBackground() {
    const auto write = [](void* argument) -> void* {
        for (WavRecorder& self = *static_cast<WavRecorder*>(argument); self.recording;
             usleep(backgroundInterval))
            self.writeQueue();
        return nullptr;
    };
    if (pthread_t thread; recording && pthread_create(&thread, nullptr, write, this) == 0)
        pthread_detach(thread);
}

void WavRecorder::finish() {
    writeQueue();
    const std::scoped_lock guard(fileLock);
    if (!recording)
        return;
    if (std::fseek(file, 0, SEEK_SET) != 0 || !writeHeader() ||
        std::fclose(std::exchange(file, nullptr)) != 0)
        fail();
    recording = false;
}

void WavRecorder::writeQueue() {
    if (!recording)
        return;
    const std::scoped_lock guard(fileLock);
    while (recording && written < added) {
        const size_t first = written % queue.size(), count = std::min(added - written, queue.size() - first);
        if (std::fwrite(&queue[first], sizeof(i16), count, file) != count)
            fail();
        written += count;
    }
}

bool WavRecorder::writeHeader() {
    constexpr u64 mostBytes = 0xFFFFFF00;  // the most that the header can state: six hours
    WavHeader header;
    header.rate = rate;
    header.bytesPerSecond = rate * header.frameBytes;
    header.dataBytes = u32(std::min(written * sizeof(i16), mostBytes));
    header.bytesBehind = header.dataBytes + sizeof header - offsetof(WavHeader, format);
    return std::fwrite(&header, sizeof header, 1, file) == 1;
}

void WavRecorder::fail() {
    std::printf("Sound: can't write %s: %s\n", path.c_str(), std::strerror(errno));
    recording = false;
    if (file)
        std::fclose(std::exchange(file, nullptr));
}

}  // namespace platform
