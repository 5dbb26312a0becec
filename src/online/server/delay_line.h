#pragma once

#include <deque>
#include <random>
#include <vector>

#include "platform/link.h"

namespace corvanta {

// A simulated bad network, for trying the game out.
struct Impairment {
    u32 delayMs = 0;  // each way
    u32 lossPercent = 0;
};

// One direction of a connection. A lost packet is gone if it is unreliable; a reliable one comes a round trip
// later, and holds up the reliable ones behind it.
class DelayLine {
public:
    struct Packet {
        u64 due = 0;
        platform::net::Channel channel = {};
        std::vector<u8> bytes;
    };

    DelayLine(const Impairment& network, u32 seed) : impairment(network), dice(seed) {}

    bool isClear() const { return impairment.delayMs == 0 && impairment.lossPercent == 0; }
    void push(u64 now, platform::net::Channel channel, std::span<const u8> bytes);
    bool pop(u64 now, Packet& packet);
    void hurry();  // makes all packets due at once

private:
    Impairment impairment;
    std::minstd_rand dice;
    std::deque<Packet> packets;  // the earliest first
    u64 lastReliableDue = 0;
};

}  // namespace corvanta
