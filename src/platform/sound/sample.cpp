#include "platform/sound/sample.h"

#include <cstring>

namespace platform::sound {

Sample decodeSample(std::span<const u8> blocks) {
    Sample sample;
    sample.frames.reserve(blocks.size() / sizeof(SampleBlock) * SampleBlock::samples);
    Predictor predictor;
    for (; blocks.size() >= sizeof(SampleBlock); blocks = blocks.subspan(sizeof(SampleBlock))) {
        SampleBlock block;
        std::memcpy(&block, blocks.data(), sizeof block);
        const u32 shift = block.shiftAndFilter & 15;
        const u32 filter = std::min<u32>(block.shiftAndFilter >> 4, SampleBlock::filters - 1);
        if (block.marks & SampleBlock::LoopStart)
            sample.loopStart = u32(sample.frames.size());
        for (const u8 pair : block.nibbles) {
            sample.frames.push_back(predictor.decode(i8(pair << 4) >> 4, shift, filter));
            sample.frames.push_back(predictor.decode(i8(pair) >> 4, shift, filter));
        }
        if (block.marks & SampleBlock::Last) {
            sample.repeats = block.marks & SampleBlock::Repeats;
            break;
        }
    }
    return sample;
}

}  // namespace platform::sound
