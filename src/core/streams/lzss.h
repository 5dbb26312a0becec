#pragma once

#include "core/streams/input.h"

namespace corvanta {

// Bytes from cursor to end are still to be used; begin owns the memory where a function says so.
struct ByteRange {
    u8* begin = nullptr;
    u8* cursor = nullptr;
    u8* end = nullptr;
};

// The game's compression: literals, and matches of 3 to 18 bytes in a window of 8192.
namespace LZSS {
void Compress(ByteRange& in, ByteRange& out);  // out.begin comes from new u8[] and is the caller's
}

// Unpacks another stream while it is read. Seeking only skips forwards. Where the packed bytes end
// too early, the rest is zeros and the status is set.
class LZSSExpander : public Input {
public:
    LZSSExpander(std::unique_ptr<Input> packed, int unpackedSize, int packedSize);  // packedSize 0: the rest
    ~LZSSExpander() override;

    int read(void* buffer, int count) override;
    int seek(int offset, Seek mode) override;
    int remaining() override { return left; }
    String describe() const override;

private:
    class Decoder;

    void take(char* to, int count);  // null: the bytes are skipped

    const std::unique_ptr<Input> source;
    const std::unique_ptr<Decoder> decoder;  // allocated separately: too large for the stream heap
    const int size;
    int left;
};

}  // namespace corvanta
