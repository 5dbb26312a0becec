#pragma once

#include <enet/enet.h>

#include "platform/net/cipher.h"

// What both ends of a link do with ENet.
namespace platform::net {

constexpr size_t channelCount = 2;
constexpr u64 serviceMicroseconds = 10'000;  // between two checks for packets that must be sent again
constexpr u64 leaveMicroseconds = 1'000'000;

struct HostDeleter {
    void operator()(ENetHost* host) const { enet_host_destroy(host); }
};
using HostPointer = std::unique_ptr<ENetHost, HostDeleter>;

struct PacketDeleter {
    void operator()(ENetPacket* packet) const { enet_packet_destroy(packet); }
};
using PacketPointer = std::unique_ptr<ENetPacket, PacketDeleter>;

HostPointer makeHost(const ENetAddress& address, size_t peers, size_t peersOfOneAddress);  // null: see errno
void waitForInput(const ENetHost& host, u64 microseconds, std::span<const int> files = {});
Ending endingOf(const ENetEvent& disconnection);

// One connection, from either end. It must not move while its host lives.
class Wire {
public:
    void attach(ENetPeer* connected, const Terms& terms);
    bool isAttached() const { return peer; }
    u32 address() const { return peer->address.host; }
    std::optional<Ending> trouble() const;  // Silence, Overflow or Nonsense

    void sendHandshake(const void* bytes, size_t count);
    void send(Channel channel, std::span<const u8> bytes);
    std::optional<std::span<const u8>> open(const ENetEvent& reception);

    // Each of these detaches the connection.
    void takeLeave(Ending reason);  // after sending what is queued
    void drop();                    // at once, with one datagram that may be lost
    void forget() { peer = nullptr; }

    Cipher cipher;

private:
    void queue(Channel channel, ENetPacket* packet);

    ENetPeer* peer = nullptr;
    u32 timeoutMs = 0;
    u32 lastOpened = 0;       // by ENet's clock
    u32 unopened = 0;         // packets
    size_t waitingBytes = 0;  // not yet sent, or not yet acknowledged
};

}  // namespace platform::net
