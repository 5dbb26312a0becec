#include "platform/net/wire.h"

#include <arpa/inet.h>
#include <fcntl.h>
#include <poll.h>

#include <algorithm>
#include <chrono>
#include <thread>

namespace platform::net {
namespace {

constexpr size_t maxWaitingBytes = 1 << 20;
constexpr u32 pingIntervalMs = 250;
constexpr u32 maxUnopened = 100;
constexpr size_t maxWatchedFiles = 4;

// The number that a disconnection carries. It is 0 when ENet itself disconnects, after a timeout.
u32 farewellOf(Ending reason) { return u32(reason) + 1; }

}  // namespace

u64 realMicroseconds() {
    using namespace std::chrono;
    return duration_cast<microseconds>(steady_clock::now().time_since_epoch()).count();
}

void sleepReal(u64 microseconds) { std::this_thread::sleep_for(std::chrono::microseconds(microseconds)); }

HostString addressText(u32 address) {
    char text[INET_ADDRSTRLEN];
    return inet_ntop(AF_INET, &address, text, sizeof text);
}

HostPointer makeHost(const ENetAddress& address, size_t peers, size_t peersOfOneAddress) {
    static const bool ready = sodium_init() >= 0 && enet_initialize() == 0;
    HostPointer host(ready ? enet_host_create(&address, peers, channelCount, 0, 0) : nullptr);
    if (!host)
        return host;
    fcntl(host->socket, F_SETFD, FD_CLOEXEC);
    host->maximumPacketSize = maxPacketBytes + Cipher::overhead;
    host->maximumWaitingData = maxWaitingBytes;
    host->duplicatePeers = peersOfOneAddress;
    return host;
}

void waitForInput(const ENetHost& host, u64 microseconds, std::span<const int> files) {
    pollfd watched[1 + maxWatchedFiles] = {{host.socket, POLLIN, 0}};
    size_t count = 1;
    for (const int file : files.first(std::min(files.size(), maxWatchedFiles)))
        watched[count++] = {file, POLLIN, 0};
    const timespec limit = {0, long(std::min(microseconds, serviceMicroseconds) * 1000)};
    ppoll(watched, count, &limit, nullptr);
}

Ending endingOf(const ENetEvent& disconnection) {
    for (const Ending reason : {Ending::Version, Ending::Clock, Ending::Full})
        if (disconnection.data == farewellOf(reason))
            return reason;
    return disconnection.data ? Ending::Closed : Ending::Silence;
}

void Wire::attach(ENetPeer* connected, const Terms& terms) {
    peer = connected;
    cipher = {};
    timeoutMs = terms.timeoutMs;
    lastOpened = enet_time_get();
    unopened = 0;
    enet_peer_timeout(peer, 0, timeoutMs, timeoutMs);
    enet_peer_ping_interval(peer, pingIntervalMs);
    // Without this, ENet throws unreliable packets away whenever the round trip grows.
    enet_peer_throttle_configure(peer, ENET_PEER_PACKET_THROTTLE_INTERVAL, ENET_PEER_PACKET_THROTTLE_SCALE,
                                 0);
}

std::optional<Ending> Wire::trouble() const {
    if (waitingBytes > maxWaitingBytes)
        return Ending::Overflow;
    if (unopened > maxUnopened)
        return Ending::Nonsense;
    // ENet notices silence only when it has something to send again, at ever longer intervals.
    const u32 now = enet_time_get();
    if (std::min(now - lastOpened, now - peer->lastReceiveTime) > timeoutMs)
        return Ending::Silence;
    return {};
}

void Wire::queue(Channel channel, ENetPacket* packet) {
    waitingBytes += packet->dataLength;
    packet->userData = this;
    packet->freeCallback = [](ENetPacket* gone) {
        static_cast<Wire*>(gone->userData)->waitingBytes -= gone->dataLength;
    };
    if (enet_peer_send(peer, u8(channel), packet) != 0)
        enet_packet_destroy(packet);
}

void Wire::sendHandshake(const void* bytes, size_t count) {
    if (ENetPacket* const packet = enet_packet_create(bytes, count, ENET_PACKET_FLAG_RELIABLE))
        queue(Channel::Reliable, packet);
}

void Wire::send(Channel channel, std::span<const u8> bytes) {
    if (!peer || !cipher.isAgreed() || waitingBytes > maxWaitingBytes)
        return;
    const u32 flags =
        channel == Channel::Reliable ? ENET_PACKET_FLAG_RELIABLE : ENET_PACKET_FLAG_UNRELIABLE_FRAGMENT;
    if (ENetPacket* const packet = enet_packet_create(nullptr, bytes.size() + Cipher::overhead, flags)) {
        cipher.seal(channel, bytes, packet->data);
        queue(channel, packet);
    }
}

std::optional<std::span<const u8>> Wire::open(const ENetEvent& reception) {
    const auto plain =
        cipher.open(Channel(reception.channelID), {reception.packet->data, reception.packet->dataLength});
    if (plain)
        lastOpened = enet_time_get();
    else
        unopened++;
    return plain;
}

void Wire::takeLeave(Ending reason) {
    enet_peer_disconnect_later(peer, farewellOf(reason));
    forget();
}

void Wire::drop() {
    enet_peer_disconnect_now(peer, farewellOf(Ending::Closed));
    forget();
}

}  // namespace platform::net
