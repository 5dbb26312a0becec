#include "platform/sound/stream_source.h"

#include <algorithm>
#include <cstring>

#include "platform/iop/io_memory.h"

namespace platform::sound {

std::optional<StreamSource> StreamSource::open(const Ring& ring) {
    constexpr i32 largestBlock = 1 << 20;
    const bool possible = (ring.channels == 1 || ring.channels == 2) && ring.blockCount >= 1 &&
                          ring.blockCount <= maxBlocks && ring.blockBytes > 0 &&
                          ring.blockBytes <= largestBlock &&
                          ring.blockBytes % (ring.channels * sizeof(i16)) == 0;
    if (!possible || !iop::io_memory::at(ring.address, ring.blockBytes * ring.blockCount))
        return std::nullopt;
    return StreamSource(ring);
}

StreamSource::StreamSource(const Ring& described)
    : ring(described),
      blockSamples(ring.blockBytes / sizeof(i16)),
      framesPerBlock(blockSamples / ring.channels),
      blocks(blockSamples * ring.blockCount),
      inHand(ring.channels + blockSamples) {
    rewind();
}

void StreamSource::blockReady(i32 block) {
    if (block < 0 || block >= ring.blockCount)
        return;
    const u8* const bytes = iop::io_memory::at(ring.address + block * ring.blockBytes, ring.blockBytes);
    if (!bytes)  // the producer has given its ring back
        return;
    std::memcpy(&blocks[block * blockSamples], bytes, ring.blockBytes);
    counted.overwritten += filled[block];
    filled[block] = true;
    measureLead(block);
}

void StreamSource::rewind() {
    forgetBlocks();
    nextBlock = 0;
    std::ranges::fill(inHand, 0);
    placeInHand = placeOf(framesPerBlock);
    flowing = false;
    presence = trim = 1;
    leadsMeasured = -1;
}

bool StreamSource::play(Ramp<f32> pitch, MixBlock* out) {
    const Speed speed({pitch.from * trim, pitch.to * trim});
    if (out) {
        render(speed, *out);
    } else if (reachPlace()) {
        placeInHand += speed.wholeBlock();
        reachPlace();
    }
    return true;
}

// A stream that starves holds its last frame and fades it out.
void StreamSource::render(Speed speed, MixBlock& out) {
    constexpr f32 fadeStep = 1.0f / blockFrames;
    for (u32 i = 0; i < blockFrames; i++) {
        if (!reachPlace()) {
            presence = std::max(presence - fadeStep, 0.0f);
            out[i] += frameInHand(framesPerBlock) * presence;
            continue;
        }
        presence = std::min(presence + fadeStep, 1.0f);
        const size_t index = placeInHand >> placeBits;
        const Stereo here = frameInHand(index), next = frameInHand(index + 1);
        out[i] += (here + (next - here) * fractionOf(placeInHand)) * presence;
        placeInHand += speed.at(i);
    }
}

bool StreamSource::reachPlace() {
    while (placeInHand >= placeOf(framesPerBlock)) {
        if (!filled[nextBlock]) {
            counted.starved += flowing;
            flowing = false;
            placeInHand = placeOf(framesPerBlock);
            return false;
        }
        std::copy_n(inHand.end() - ring.channels, ring.channels, inHand.begin());
        std::copy_n(&blocks[nextBlock * blockSamples], blockSamples, inHand.begin() + ring.channels);
        filled[nextBlock] = false;
        nextBlock = (nextBlock + 1) % ring.blockCount;
        placeInHand -= placeOf(framesPerBlock);
        flowing = true;
        leadsMeasured = std::max(leadsMeasured, 0);
    }
    return true;
}

Stereo StreamSource::frameInHand(size_t index) const {
    const i16* const frame = &inHand[index * ring.channels];
    return Stereo{f32(frame[0]), f32(frame[ring.channels - 1])} * sampleScale;
}

// The first lead is the mean over the first arrivals. After that, a proportional control holds it.
void StreamSource::measureLead(i32 newestBlock) {
    constexpr i32 arrivalsAveraged = 16;
    constexpr f32 largestTrim = 0.002f;  // reached one block off the first lead
    if (leadsMeasured < 0)
        return;
    const i32 waiting = (newestBlock - nextBlock + ring.blockCount) % ring.blockCount + 1;
    const f32 present = f32(waiting + 1) - f32(placeInHand >> placeBits) / f32(framesPerBlock);
    if (leadsMeasured < arrivalsAveraged) {
        firstLead = lead += (present - lead) / f32(++leadsMeasured);
        return;
    }
    lead += (present - lead) / arrivalsAveraged;
    trim = 1 + largestTrim * std::clamp(lead - firstLead, -1.0f, 1.0f);
}

}  // namespace platform::sound
