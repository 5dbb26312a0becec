#pragma once

#include <memory>

#include "core/iop/iop_memory.h"
#include "sound/sound_proxy.h"

namespace corvanta {

// A voice that plays the 16-bit samples that one producer writes, interleaved for two channels. The producer
// paces itself by the clock and stays less than the ring's length ahead. The voice is heard through an
// IOPStreamVoice.
class IOPAudioStream final : public SoundProxy {
public:
    static constexpr int blockBytes = 8192, blockCount = 8;

    IOPAudioStream(int channels, int sampleRate, int parameter, int bus);

    // True when a block has been filled; the next flush announces it to the driver.
    bool write(const void* data, int bytes);
    void reset();  // stops, and forgets all that was written
    static constexpr int bufferSize() { return blockBytes * blockCount; }

private:
    struct alignas(64) Block {
        char bytes[blockBytes];
    };

    void sendBlock();

    const std::unique_ptr<Block> block = std::make_unique<Block>();  // the block that is being filled
    int blockIndex = 0;
    int fill = 0;
    IOPMemory ring{bufferSize()};
    IOPBlockCache writer{ring, SoundClient::channel};
};

// An output of the driver: while it plays, the stream or engine that it is attached to is heard.
class IOPStreamVoice {
public:
    IOPStreamVoice();
    ~IOPStreamVoice();
    IOPStreamVoice(const IOPStreamVoice&) = delete;
    IOPStreamVoice& operator=(const IOPStreamVoice&) = delete;

    void attach(const SoundProxy& source);
    void detach(const SoundProxy& source);
    void setPlaying(bool playing);

private:
    const i32 id;
};

}  // namespace corvanta
