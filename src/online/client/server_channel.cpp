#include "online/client/server_channel.h"

namespace corvanta {
namespace {

class LinkTransport final : public Transport {
public:
    void Connect(std::string_view address, u16 port) override {
        auto setup = platform::net::Link::Setup::fromSettings(protocol::version);
        if (!address.empty())
            setup.server = address;
        if (port != 0)
            setup.port = port;
        stepped = setup.terms.stepped;
        link.connect(setup);
    }
    void Close() override { link.close(); }
    bool Poll(platform::net::Event& event) override { return link.poll(event); }
    void Wait(u64 microseconds) override { link.wait(microseconds); }
    void Send(platform::net::Channel channel, std::span<const u8> bytes) override {
        link.send(channel, bytes);
    }

    u64 Microseconds() const override { return platform::net::realMicroseconds(); }
    bool IsStepped() const override { return stepped; }

private:
    platform::net::Link link;
    bool stepped = false;
};

}  // namespace

std::unique_ptr<Transport> MakeLinkTransport() { return std::make_unique<LinkTransport>(); }

void ServerChannel::Send(const protocol::ToServer& message, platform::net::Channel channel) {
    protocol::PacketWriter& packet = packets[size_t(channel)];
    if (packet.add(message))
        return;
    Flush(channel);
    packet.add(message);
}

// Records go first, so that a report of the stepped clock follows all that its step has sent.
void ServerChannel::Flush() {
    Flush(platform::net::Channel::Unreliable);
    Flush(platform::net::Channel::Reliable);
}

void ServerChannel::Flush(platform::net::Channel channel) {
    protocol::PacketWriter& packet = packets[size_t(channel)];
    if (packet.empty())
        return;
    Count(sent, packet.bytes().size());
    transport->Send(channel, packet.bytes());
    packet.clear();
}

bool ServerChannel::Poll(platform::net::Event& event) {
    if (!transport->Poll(event))
        return false;
    if (event.kind == platform::net::Event::Kind::Packet)
        Count(received, event.bytes.size());
    return true;
}

void ServerChannel::StartCounting() {
    sent = received = {};
    counting = true;
}

void ServerChannel::Count(Traffic& traffic, size_t bytes) const {
    if (!counting)
        return;
    traffic.packets++;
    traffic.bytes += bytes;
}

}  // namespace corvanta
