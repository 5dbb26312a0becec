#include <arpa/inet.h>

#include <algorithm>
#include <cerrno>

#include "platform/link.h"
#include "platform/net/wire.h"

namespace platform::net {
namespace {

constexpr size_t maxConnections = 64;
constexpr size_t maxOfOneAddress = 24;
constexpr size_t spareSlots = 16;  // for connections beyond the limits, which are told so
constexpr u64 handshakeMicroseconds = 2'000'000;
constexpr int maxFruitlessEvents = 64;  // in one poll

// A connection is half open until its game has shown that it gets the answers sent to its address. Nobody can
// hold places under false addresses: half-open connections end soon, and when there are too many, the oldest
// gives way. The one answer to a stranger is shorter than the question, and isn't sent again.
constexpr size_t maxHalfOpen = 128, maxHalfOpenOfOneAddress = 4;
constexpr u32 halfOpenMs = 1500;

std::span<ENetPeer> peersOf(ENetHost& host) { return {host.peers, host.peerCount}; }
bool isHalfOpen(const ENetPeer& peer) { return peer.state == ENET_PEER_STATE_ACKNOWLEDGING_CONNECT; }
u32 msSinceAnswer(const ENetPeer& peer) {
    return peer.lastSendTime ? enet_time_get() - peer.lastSendTime : 0;
}

void makeRoom(ENetHost& host, size_t most, const auto& counts) {
    ENetPeer* oldest = nullptr;
    size_t count = 0;
    for (ENetPeer& peer : peersOf(host)) {
        if (!isHalfOpen(peer) || !counts(peer))
            continue;
        count++;
        if (!oldest || msSinceAnswer(peer) > msSinceAnswer(*oldest))
            oldest = &peer;
    }
    if (count >= most)
        enet_peer_reset(oldest);
}

// ENet calls this for each datagram, and processes the datagram itself after a 0.
int ENET_CALLBACK receiveDatagram(ENetHost* host, ENetEvent*) {
    const u8* const header = host->receivedData;
    const bool isFromStranger =
        host->receivedDataLength >= 2 &&
        ((header[0] << 8 | header[1]) & ENET_PROTOCOL_MAXIMUM_PEER_ID) == ENET_PROTOCOL_MAXIMUM_PEER_ID;
    if (!isFromStranger)
        return 0;
    makeRoom(*host, maxHalfOpenOfOneAddress,
             [&](const ENetPeer& peer) { return peer.address.host == host->receivedAddress.host; });
    makeRoom(*host, maxHalfOpen, [](const ENetPeer&) { return true; });
    for (ENetPeer& peer : peersOf(*host))
        if (peer.state == ENET_PEER_STATE_DISCONNECTED)
            peer.roundTripTime = 2 * halfOpenMs;  // so long that the answer isn't sent again
    return 0;
}

}  // namespace

struct Listener::Host {
    struct Slot {
        Wire wire;
        PeerId id = 0;
        u64 since = 0;

        bool isOpen() const { return wire.isAttached() && wire.cipher.isAgreed(); }
    };

    Slot* find(PeerId id);
    bool handle(const ENetEvent& happened, Event& event);
    void admit(Slot& slot, ENetPeer* peer);
    bool shakeHands(Slot& slot, const ENetPacket& hello);
    void refuse(Slot& slot, Ending reason);
    bool findTrouble(Event& event);

    Setup setup;
    SigningKey key;
    PeerId lastId = 0;
    std::array<Slot, maxConnections + spareSlots + maxHalfOpen> slots;  // one for each of ENet's peers
    HostPointer enet;
    PacketPointer lent;  // holds the bytes of the last event
};

Listener::Host::Slot* Listener::Host::find(PeerId id) {
    const auto found = std::ranges::find(slots, id, &Slot::id);
    return found != slots.end() && found->isOpen() ? found : nullptr;
}

bool Listener::Host::handle(const ENetEvent& happened, Event& event) {
    lent.reset(happened.packet);
    Slot& slot = slots[happened.peer->incomingPeerID];
    if (happened.type == ENET_EVENT_TYPE_CONNECT) {
        admit(slot, happened.peer);
        return false;
    }
    if (!slot.wire.isAttached())
        return false;

    event = {.peer = slot.id, .address = slot.wire.address(), .arrival = realMicroseconds()};
    const bool isOpen = slot.isOpen();
    if (happened.type == ENET_EVENT_TYPE_DISCONNECT) {
        slot.wire.forget();
        event.kind = Event::Kind::Ended;
        event.ending = happened.data ? Ending::Closed : Ending::Silence;
        return isOpen;
    }
    if (!isOpen) {
        event.kind = Event::Kind::Connected;
        event.bytes = slot.wire.cipher.identity();
        return shakeHands(slot, *happened.packet);
    }
    const auto plain = slot.wire.open(happened);
    event.channel = Channel(happened.channelID);
    event.bytes = plain.value_or(event.bytes);
    return plain.has_value();
}

void Listener::Host::admit(Slot& slot, ENetPeer* peer) {
    slot.wire.attach(peer, setup.terms);
    slot.id = ++lastId;
    slot.since = realMicroseconds();
    size_t all = 0, neighbours = 0;
    for (const Slot& other : slots) {
        all += other.wire.isAttached();
        neighbours += other.wire.isAttached() && other.wire.address() == slot.wire.address();
    }
    if (all > maxConnections || neighbours > maxOfOneAddress)
        refuse(slot, Ending::Full);
}

bool Listener::Host::shakeHands(Slot& slot, const ENetPacket& hello) {
    Welcome welcome;
    const auto refusal = slot.wire.cipher.answer({hello.data, hello.dataLength}, setup.terms, key, welcome);
    if (!refusal)
        slot.wire.sendHandshake(&welcome, sizeof welcome);
    else if (refusal == Ending::NoServer)
        slot.wire.drop();
    else
        refuse(slot, *refusal);
    return !refusal;
}

void Listener::Host::refuse(Slot& slot, Ending reason) {
    if (setup.onRefusal)
        setup.onRefusal(slot.wire.address(), reason);
    slot.wire.takeLeave(reason);
}

bool Listener::Host::findTrouble(Event& event) {
    const u64 now = realMicroseconds();
    for (ENetPeer& peer : peersOf(*enet))
        if (isHalfOpen(peer) && msSinceAnswer(peer) > halfOpenMs)
            enet_peer_reset(&peer);
    for (Slot& slot : slots) {
        if (!slot.wire.isAttached())
            continue;
        if (!slot.isOpen()) {
            if (now - slot.since > handshakeMicroseconds)
                slot.wire.drop();
        } else if (const std::optional<Ending> trouble = slot.wire.trouble()) {
            event = {.kind = Event::Kind::Ended, .ending = *trouble, .peer = slot.id, .arrival = now};
            slot.wire.drop();
            return true;
        }
    }
    return false;
}

Listener::Listener() = default;

Listener::~Listener() {
    if (!host)
        return;
    for (Host::Slot& slot : host->slots)
        if (slot.wire.isAttached())
            slot.wire.takeLeave(Ending::Closed);
    host->enet->duplicatePeers = 0;  // nobody new is let in
    const auto isGone = [](const ENetPeer& peer) { return peer.state == ENET_PEER_STATE_DISCONNECTED; };
    const u64 deadline = realMicroseconds() + leaveMicroseconds;
    while (!std::ranges::all_of(peersOf(*host->enet), isGone) && realMicroseconds() < deadline) {
        ENetEvent ignored;
        if (enet_host_service(host->enet.get(), &ignored, serviceMicroseconds / 1000) > 0)
            host->lent.reset(ignored.packet);
    }
}

Listener::Opened Listener::open(const Setup& setup) {
    ENetAddress address = {0, setup.port};
    if (inet_pton(AF_INET, setup.address.c_str(), &address.host) != 1)
        return Opened::NoSuchAddress;
    auto opened = std::make_unique<Host>();
    opened->setup = setup;
    opened->enet = makeHost(address, opened->slots.size(), maxOfOneAddress + spareSlots / 2);
    if (!opened->enet)
        return errno == EADDRINUSE ? Opened::PortInUse : Opened::NoSuchAddress;
    opened->enet->intercept = receiveDatagram;
    if (!opened->key.loadOrMake(setup.keyFile))
        return Opened::BadKey;
    host = std::move(opened);
    return Opened::Yes;
}

u16 Listener::port() const { return host->enet->address.port; }

bool Listener::poll(Event& event) {
    ENetEvent happened;
    for (int i = 0; i < maxFruitlessEvents && enet_host_service(host->enet.get(), &happened, 0) > 0; i++)
        if (host->handle(happened, event))
            return true;
    return host->findTrouble(event);
}

void Listener::wait(u64 microseconds, std::span<const int> files) {
    enet_host_flush(host->enet.get());
    const bool isIdle = enet_list_empty(&host->enet->dispatchQueue);
    waitForInput(*host->enet, isIdle ? microseconds : 0, files);
}

void Listener::send(PeerId peer, Channel channel, std::span<const u8> bytes) {
    if (Host::Slot* const slot = host->find(peer))
        slot->wire.send(channel, bytes);
}

void Listener::close(PeerId peer) {
    if (Host::Slot* const slot = host->find(peer))
        slot->wire.takeLeave(Ending::Closed);
}

}  // namespace platform::net
