#pragma once

#include <atomic>
#include <cstdio>
#include <mutex>
#include <span>

#include "platform/host_heap.h"

namespace platform {

// Writes 16-bit stereo sound as a WAV file. `add` only fills a queue, so a sound device's callback may call
// it. While no file is open, nothing happens.
class WavRecorder {
public:
    bool open(const char* filePath, u32 framesPerSecond);  // false for an empty path too
    void add(std::span<const i16> samples);                // from one thread at a time
    void writeIfCrowded();                                 // for a caller of `add` that may wait for the disc
    void writeInBackground();                              // for a caller that may not
    void finish();

private:
    void writeQueue();
    bool writeHeader();
    void fail();

    HostString path;
    u32 rate = 0;
    HostVector<i16> queue;                    // a ring
    std::atomic<u64> added = 0, written = 0;  // samples so far
    std::atomic<bool> recording = false;
    std::mutex fileLock;
    std::FILE* file = nullptr;
};

}  // namespace platform
