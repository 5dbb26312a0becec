#include "core/streams/lzss.h"

#include <algorithm>
#include <cstring>

namespace corvanta {
namespace {

// The packed form is a stream of bits, the highest bit of each byte first:
//   literal     1, byte (8)
//   match       0, window position (13), length - 3 (4)
//   end marker  0, position 0 (13)
// The window is a ring. The first byte goes to position 1.
constexpr int windowSize = 8192;
constexpr int windowMask = windowSize - 1;
constexpr int positionBits = 13;
constexpr int lengthBits = 4;
constexpr int minMatch = 3;
constexpr int maxMatch = 18;

class BitWriter {
public:
    explicit BitWriter(u8* start) : out(start) {}

    void put(u32 value, int bits) {
        pending = pending << bits | value;
        pendingBits += bits;
        while (pendingBits >= 8)
            *out++ = u8(pending >> (pendingBits -= 8));
    }
    u8* finish() {
        if (pendingBits > 0)
            put(0, 8 - pendingBits);
        return out;
    }

private:
    u8* out;
    u32 pending = 0;
    int pendingBits = 0;
};

// The window's positions in a binary tree, sorted by the bytes that start there.
class MatchFinder {
public:
    void store(int position, u8 byte) {
        window[position] = byte;
        if (position < maxMatch)
            window[windowSize + position] = byte;  // so that comparing needs no wrapping
    }
    u8 at(int position) const { return window[position]; }

    void start(int position) { link(root, larger, position); }

    // Enters a position and gives the length of the best match for the bytes there.
    int insert(int position) {
        if (position == none)
            return 0;
        int best = 0;
        for (int test = nodes[root].child[larger];;) {
            const u8* const a = window + position;
            const u8* const b = window + test;
            const int common = int(std::mismatch(a, a + maxMatch, b).first - a);
            if (common >= best) {
                best = common;
                matchPosition = test;
                if (common == maxMatch) {
                    replace(test, position);
                    return best;
                }
            }
            const Side side = a[common] >= b[common] ? larger : smaller;
            const int next = nodes[test].child[side];
            if (next == none) {
                nodes[position] = {};
                link(test, side, position);
                return best;
            }
            test = next;
        }
    }

    void remove(int position) {
        const Node& node = nodes[position];
        if (node.parent == none)
            return;
        if (node.child[smaller] != none && node.child[larger] != none) {
            int next = node.child[smaller];
            while (nodes[next].child[larger] != none)
                next = nodes[next].child[larger];
            remove(next);
            replace(position, next);
            return;
        }
        link(node.parent, sideOf(position), node.child[node.child[smaller] != none ? smaller : larger]);
        nodes[position].parent = none;
    }

    int matchPosition = 0;

private:
    enum Side { smaller, larger };
    static constexpr int none = 0;  // position 0 marks the end of a stream, so it is never entered
    static constexpr int root = windowSize;

    struct Node {
        u16 parent = none;
        u16 child[2] = {none, none};
    };

    Side sideOf(int node) const { return nodes[nodes[node].parent].child[larger] == node ? larger : smaller; }
    void link(int parent, Side side, int child) {
        nodes[parent].child[side] = u16(child);
        if (child != none)
            nodes[child].parent = u16(parent);
    }
    void replace(int old, int by) {
        link(nodes[old].parent, sideOf(old), by);
        link(by, smaller, nodes[old].child[smaller]);
        link(by, larger, nodes[old].child[larger]);
        nodes[old].parent = none;
    }

    u8 window[windowSize + maxMatch] = {};
    Node nodes[windowSize + 1];
};

}  // namespace

void LZSS::Compress(ByteRange& in, ByteRange& out) {
    const size_t size = in.end - in.cursor;
    out.begin = out.cursor = new u8[size + size / 8 + 3];  // nothing but literals, and the end marker
    BitWriter bits(out.begin);

    const auto finder = std::make_unique<MatchFinder>();
    int ahead = 0;  // bytes in the window that are still to be packed
    while (ahead < maxMatch && in.cursor < in.end)
        finder->store(1 + ahead++, *in.cursor++);

    int position = 1, match = 0;
    finder->start(position);
    while (ahead > 0) {
        int length = std::min(match, ahead);
        if (length < minMatch) {
            bits.put(1, 1);
            bits.put(finder->at(position), 8);
            length = 1;
        } else {
            bits.put(finder->matchPosition, 1 + positionBits);
            bits.put(length - minMatch, lengthBits);
        }
        for (; length > 0; length--) {
            const int freed = (position + maxMatch) & windowMask;
            finder->remove(freed);
            if (in.cursor < in.end)
                finder->store(freed, *in.cursor++);
            else
                ahead--;
            position = (position + 1) & windowMask;
            if (ahead > 0)
                match = finder->insert(position);
        }
    }
    bits.put(0, 1 + positionBits);
    out.end = bits.finish();
}

// Unpacks whole tokens into a run of memory after the window, from which readers take their bytes.
class LZSSExpander::Decoder {
public:
    Decoder(Input& packed, int packedSize) : source(packed), packedLeft(packedSize) {}

    // The number of unpacked bytes that can be taken; 0 only at the end of the packed ones.
    int ready() {
        if (taken == filled && !ended)
            fill();
        return filled - taken;
    }
    const u8* take(int count) {
        taken += count;
        return output + taken - count;
    }

private:
    static constexpr int tokensPerLoad = 3;  // of up to 18 bits each; a load gives at least 56
    static constexpr int overrun = tokensPerLoad * maxMatch;
    static constexpr int wordBytes = 8;

    void fill();
    void readPacked();
    int copyMatch(u8* to, int position, int length);

    Input& source;
    int packedLeft;  // bytes not yet taken from the source

    // A byte's place is its window position, or that plus windowSize: the run follows the window.
    u8 output[2 * windowSize + overrun + 3 * wordBytes] = {};
    int taken = windowSize + 1;
    int filled = windowSize + 1;
    bool ended = false;

    u8 input[4096 + 2 * wordBytes] = {};  // zeros follow the last packed byte
    const u8* next = input;
    const u8* inputEnd = input;
    u64 bits = 0;  // the next bit is the highest
    int bitCount = 0;
};

void LZSSExpander::Decoder::readPacked() {
    const int kept = int(inputEnd - next);
    std::memmove(input, next, kept);
    const int wanted = std::min(packedLeft, int(sizeof(input)) - 2 * wordBytes - kept);
    const int count = source.read(input + kept, wanted);
    packedLeft = count < wanted ? 0 : packedLeft - count;  // the source may end early
    next = input;
    inputEnd = input + kept + count;
    std::memset(input + kept + count, 0, 2 * wordBytes);
}

void LZSSExpander::Decoder::fill() {
    if (filled >= 2 * windowSize) {
        std::memmove(output, output + windowSize, filled - windowSize);
        filled -= windowSize;
    }
    taken = filled;

    u8* out = output + filled;
    while (out < output + 2 * windowSize && !ended) {
        if (inputEnd - next < wordBytes && packedLeft > 0)
            readPacked();
        const bool nearEnd = inputEnd - next < wordBytes;

        u64 word;
        std::memcpy(&word, next, wordBytes);
        bits |= __builtin_bswap64(word) >> bitCount;
        next += (63 - bitCount) >> 3;
        bitCount |= 56;

        for (int token = nearEnd ? 1 : tokensPerLoad; token > 0; token--) {
            u8* const start = out;
            if (bits >> 63) {
                *out++ = u8(bits >> (63 - 8));
                bits <<= 1 + 8;
                bitCount -= 1 + 8;
            } else {
                const int position = int(bits >> (63 - positionBits));
                const int length = int(bits >> (63 - positionBits - lengthBits)) & ((1 << lengthBits) - 1);
                ended = position == 0;
                if (ended)
                    break;
                out += copyMatch(out, position, length + minMatch);
                bits <<= 1 + positionBits + lengthBits;
                bitCount -= 1 + positionBits + lengthBits;
            }
            if (nearEnd && (inputEnd - next) * 8 + bitCount < 0) {  // a part of the token is missing
                out = start;
                ended = true;
            }
        }
    }
    filled = int(out - output);
}

// May write a few bytes beyond the end of the match.
inline int LZSSExpander::Decoder::copyMatch(u8* to, int position, int length) {
    const int distance = ((int(to - output) - position - 1) & windowMask) + 1;
    const u8* const from = to - distance;
    if (distance < wordBytes) {  // the match overlaps the bytes that it writes
        for (int i = 0; i < length; i++)
            to[i] = from[i];
        return length;
    }
    for (int i = 0; i < 3 * wordBytes; i += wordBytes)
        std::memcpy(to + i, from + i, wordBytes);
    return length;
}

LZSSExpander::LZSSExpander(std::unique_ptr<Input> packed, int unpackedSize, int packedSize)
    : source(std::move(packed)),
      decoder(std::make_unique<Decoder>(*source, packedSize > 0 ? packedSize : source->remaining())),
      size(std::max(unpackedSize, 0)),
      left(size) {}

LZSSExpander::~LZSSExpander() = default;

int LZSSExpander::read(void* buffer, int count) {
    const int delivered = std::clamp(count, 0, left);
    if (delivered != count)
        failure = 1;
    take(static_cast<char*>(buffer), delivered);
    return delivered;
}

int LZSSExpander::seek(int offset, Seek) {
    take(nullptr, std::clamp(offset, 0, left));
    return size - left;
}

void LZSSExpander::take(char* to, int count) {
    left -= count;
    while (count > 0) {
        const int run = std::min(count, decoder->ready());
        if (run == 0) {
            failure = 1;
            if (to)
                std::memset(to, 0, count);
            return;
        }
        const u8* const from = decoder->take(run);
        if (to) {
            std::memcpy(to, from, run);
            to += run;
        }
        count -= run;
    }
}

String LZSSExpander::describe() const { return String("LZSS Expander (", source->describe(), ")"); }

}  // namespace corvanta
