#include "platform/movie/program_stream.h"

#include <algorithm>

namespace platform::movie {
namespace {

constexpr size_t startCodeBytes = 4, packHeaderBytes = 14;
constexpr size_t lengthEnd = 6, packetHeaderBytes = 9;  // of a packet; the last byte says how many follow
constexpr u32 longestGap = 64 * 1024;

}  // namespace

Demultiplexer::Demultiplexer() { unit.reserve(lengthEnd + 0xFFFF); }

bool Demultiplexer::isLost() const { return skipped >= longestGap; }

bool Demultiplexer::beginsWithStartCode() const {
    return unit[0] == 0 && unit[1] == 0 && unit[2] == 1 && unit[3] >= programEnd;
}

size_t Demultiplexer::unitBytes() const {
    if (unit.size() < startCodeBytes || !beginsWithStartCode() || unit[3] == programEnd)
        return startCodeBytes;
    if (unit[3] == packHeader)
        return packHeaderBytes + (unit.size() < packHeaderBytes ? 0 : unit[packHeaderBytes - 1] & 7);
    return lengthEnd + (unit.size() < lengthEnd ? 0 : unit[4] << 8 | unit[5]);
}

bool Demultiplexer::deliver(const StreamDecoder::DataCallback& to) const {
    if (!to || unit.size() < packetHeaderBytes)
        return true;
    const size_t payload = packetHeaderBytes + unit[packetHeaderBytes - 1];
    return payload >= unit.size() || to(&unit[payload], u32(unit.size() - payload));
}

u32 Demultiplexer::take(const u8* data, u32 bytes, const StreamDecoder::DataCallback& onVideo,
                        const StreamDecoder::DataCallback& onAudio) {
    for (u32 taken = 0; !isLost();) {
        const size_t keptBefore = unit.size();
        const u32 takenBefore = taken;
        while (unit.size() < unitBytes()) {
            if (taken == bytes)
                return bytes;
            const u32 more = std::min(u32(unitBytes() - unit.size()), bytes - taken);
            unit.insert(unit.end(), data + taken, data + taken + more);
            taken += more;
        }
        if (!beginsWithStartCode()) {
            unit.erase(unit.begin());
            skipped++;
            continue;
        }
        skipped = 0;
        if ((unit[3] == videoPacket && !deliver(onVideo)) || (unit[3] == soundPacket && !deliver(onAudio))) {
            unit.resize(keptBefore);
            return takenBefore;
        }
        unit.clear();
    }
    return bytes;
}

}  // namespace platform::movie
