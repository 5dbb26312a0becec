#pragma once

#include "online/protocol/packet.h"
#include "online/server/delay_line.h"
#include "online/server/server_output.h"

namespace corvanta {

// The connection to one game. It gathers messages into packets, and measures what the game sends.
class Connection {
public:
    using Channel = platform::net::Channel;

    Connection(ServerOutput& world, platform::net::PeerId peer, const Impairment& impairment);

    // The connection keeps its game's time, in microseconds since it was made.
    void pass(u64 microseconds) { clock += microseconds; }
    u64 age() const { return clock; }

    void send(const protocol::ToGame& message, Channel channel = Channel::Reliable);
    void flush();                                         // sends the packets that are due
    void hurry();                                         // sends all packets, whatever their delay
    void sendUndelayed(const protocol::ToGame& message);  // ahead of delayed packets

    bool isWithinLimits(size_t messages, size_t bytes);  // counts them

    DelayLine incoming;

private:
    void finishPacket(Channel channel);

    ServerOutput& output;
    const platform::net::PeerId id;
    u64 clock = 0;
    protocol::PacketWriter packets[2];  // for each channel
    DelayLine outgoing;
    struct Traffic {
        u64 second = 0;
        size_t messages = 0, bytes = 0;
    } traffic;
};

}  // namespace corvanta
