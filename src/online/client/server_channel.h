#pragma once

#include "online/protocol/packet.h"

namespace corvanta {

// What carries a client's packets, with the operations of platform::net::Link. Tests have one without a
// network.
class Transport {
public:
    virtual ~Transport() = default;

    virtual void Connect(std::string_view address, u16 port) = 0;  // empty and 0: those of the settings
    virtual void Close() = 0;
    virtual bool Poll(platform::net::Event& event) = 0;
    virtual void Wait(u64 microseconds) = 0;
    virtual void Send(platform::net::Channel channel, std::span<const u8> bytes) = 0;

    virtual u64 Microseconds() const = 0;  // the clock of its waits and of its events' arrivals
    virtual bool IsStepped() const = 0;    // the game's clock is another, which the server keeps in step
};

std::unique_ptr<Transport> MakeLinkTransport();

struct Traffic {
    u64 packets = 0;
    u64 bytes = 0;  // of messages, without what the link adds
};

// Gathers a client's messages into packets, and counts what passes.
class ServerChannel {
public:
    explicit ServerChannel(std::unique_ptr<Transport> carrier) : transport(std::move(carrier)) {}

    void Send(const protocol::ToServer& message,
              platform::net::Channel channel = platform::net::Channel::Reliable);
    void Flush();
    bool Poll(platform::net::Event& event);

    void StartCounting();  // from 0
    void StopCounting() { counting = false; }

    const std::unique_ptr<Transport> transport;
    Traffic sent, received;

private:
    void Flush(platform::net::Channel channel);
    void Count(Traffic& traffic, size_t bytes) const;

    protocol::PacketWriter packets[2];  // by channel
    bool counting = true;
};

}  // namespace corvanta
