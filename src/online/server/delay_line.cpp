#include "online/server/delay_line.h"

#include <algorithm>

namespace corvanta {

void DelayLine::push(u64 now, platform::net::Channel channel, std::span<const u8> bytes) {
    const u64 delay = u64(impairment.delayMs) * 1000;
    const bool lost = dice() % 100 < impairment.lossPercent;
    u64 due = now + delay;
    if (channel == platform::net::Channel::Reliable)
        due = lastReliableDue = std::max(lastReliableDue, lost ? due + 2 * delay : due);
    else if (lost)
        return;
    packets.insert(std::ranges::upper_bound(packets, due, {}, &Packet::due),
                   {due, channel, {bytes.begin(), bytes.end()}});
}

bool DelayLine::pop(u64 now, Packet& packet) {
    if (packets.empty() || packets.front().due > now)
        return false;
    packet = std::move(packets.front());
    packets.pop_front();
    return true;
}

void DelayLine::hurry() {
    for (Packet& packet : packets)
        packet.due = 0;
    lastReliableDue = 0;
}

}  // namespace corvanta
