#include "online/server/connection.h"

namespace corvanta {

constexpr size_t maxMessagesInSecond = 2000;
constexpr size_t maxBytesInSecond = 256 << 10;

// Each direction of each connection loses different packets, but the same ones in every run.
static u32 lossSeed(platform::net::PeerId peer, bool outwards) { return (2 * peer + outwards) * 2654435761u; }

Connection::Connection(ServerOutput& world, platform::net::PeerId peer, const Impairment& impairment)
    : incoming(impairment, lossSeed(peer, false)),
      output(world),
      id(peer),
      outgoing(impairment, lossSeed(peer, true)) {}

void Connection::send(const protocol::ToGame& message, Channel channel) {
    if (packets[int(channel)].add(message))
        return;
    finishPacket(channel);
    packets[int(channel)].add(message);
}

void Connection::finishPacket(Channel channel) {
    protocol::PacketWriter& packet = packets[int(channel)];
    if (packet.empty())
        return;
    if (outgoing.isClear())
        output.send(id, channel, packet.bytes());
    else
        outgoing.push(clock, channel, packet.bytes());
    packet.clear();
}

void Connection::flush() {
    finishPacket(Channel::Unreliable);
    finishPacket(Channel::Reliable);
    for (DelayLine::Packet packet; outgoing.pop(clock, packet);)
        output.send(id, packet.channel, packet.bytes);
}

void Connection::hurry() {
    flush();
    outgoing.hurry();
    flush();
}

void Connection::sendUndelayed(const protocol::ToGame& message) {
    flush();
    protocol::PacketWriter& packet = packets[int(Channel::Reliable)];
    packet.add(message);
    output.send(id, Channel::Reliable, packet.bytes());
    packet.clear();
}

bool Connection::isWithinLimits(size_t messages, size_t bytes) {
    if (const u64 second = clock / 1'000'000; second != traffic.second)
        traffic = {second};
    traffic.messages += messages;
    traffic.bytes += bytes;
    return traffic.messages <= maxMessagesInSecond && traffic.bytes <= maxBytesInSecond;
}

}  // namespace corvanta
