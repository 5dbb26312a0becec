#pragma once

#include <bitset>
#include <optional>

#include "platform/host_heap.h"
#include "platform/sound/mix_block.h"

namespace platform::sound {

// Plays the blocks of 16-bit sound that a producer puts into a ring in the I/O processor's memory. A block is
// copied when it is announced, so the mixer never reads what the producer is writing.
class StreamSource {
public:
    struct Ring {
        i32 blockBytes, blockCount, channels;
        u32 address;
    };
    struct Faults {
        u32 overwritten = 0;  // blocks that were never played
        u32 starved = 0;      // times that the next block came late
    };

    static std::optional<StreamSource> open(const Ring& ring);  // nothing for an impossible ring

    void blockReady(i32 block);
    void forgetBlocks() { filled.reset(); }  // all but the one in hand
    void rewind();
    bool play(Ramp<f32> pitch, MixBlock* out);
    u64 place() const { return placeInHand; }
    Faults faults() const { return counted; }

private:
    static constexpr i32 maxBlocks = 64;

    explicit StreamSource(const Ring& described);

    void render(Speed speed, MixBlock& out);
    bool reachPlace();  // false while the block at `placeInHand` is missing
    Stereo frameInHand(size_t index) const;
    void measureLead(i32 newestBlock);

    Ring ring;
    size_t blockSamples, framesPerBlock;
    HostVector<i16> blocks;
    std::bitset<maxBlocks> filled;
    i32 nextBlock = 0;

    HostVector<i16> inHand;  // the last frame of the block before, then the block that plays
    u64 placeInHand = 0;
    bool flowing = false;
    f32 presence = 1;  // falls while the stream starves, and rises again

    // The clocks of producer and device differ, and the pitch is rounded: `trim` corrects the pitch to keep
    // the first lead.
    i32 leadsMeasured = -1;       // -1 until the first block plays
    f32 firstLead = 0, lead = 0;  // in blocks, smoothed
    f32 trim = 1;

    Faults counted;
};

}  // namespace platform::sound
