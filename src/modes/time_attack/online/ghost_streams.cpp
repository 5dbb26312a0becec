#include "modes/time_attack/online/ghost_streams.h"

#include <algorithm>
#include <utility>

#include "core/time.h"

namespace corvanta {
namespace {

// Seconds.
constexpr f32 longestStall = 15, answerLimit = 20, busyRetryDelay = 10;

object_id_t publishGhostStream() {
    const char empty[GhostStream::packetSize] = {};
    return PublishGASStream(empty, sizeof empty, StreamKind::Reliable);
}

}  // namespace

GhostStreamReceiver::GhostStreamReceiver(const TAStreamOffer& offer)
    : GhostStream(offer.stream), size(offer.size), lastActivity(Seconds()) {
    data.reserve(size);
    SubscribeGASStream(id, packet, sizeof packet, &packetBytes);
}

void GhostStreamReceiver::Update(f32) {
    if (const u32 bytes = std::exchange(packetBytes, 0); bytes > 0 && data.size() < size) {
        data.append(packet, std::min<size_t>(bytes, size - data.size()));
        SendPeerMessage(id.owner, TAPacketTaken{.stream = id, .packets = ++packets, .offerer = id.owner});
        lastActivity = Seconds();
    }
    done |= Seconds() - lastActivity > longestStall;
}

std::string GhostStreamReceiver::TakeData() {
    done = true;
    return std::move(data);
}

GhostStreamSender::GhostStreamSender(std::string ghostData, const LapTimes& ghostTimes)
    : GhostStream(publishGhostStream()), data(std::move(ghostData)), times(ghostTimes) {
    std::set<u32> others;
    for (u32 client = 0; client < ClientTable::size; ++client)
        if (client != NetworkSystem::GetMyClientId() && NetworkSystem::ClientIsValid(client))
            others.insert(g_Clients[client].globalId);
    Offer(std::move(others));
}

void GhostStreamSender::Offer(std::set<u32> clients) {
    for (const u32 client : clients)
        SendPeerMessage(
            client,
            TAStreamOffer{
                .stream = id, .size = u32(data.size()), .times = times, .sender = GAS()->OwnIdentity()});
    takers = awaited = std::move(clients);
    packetsSent = 0;
    patience = answerLimit;
}

void GhostStreamSender::OnDecision(u32 client, TACM_SR_NewGhostAck::Decision decision) {
    if (packetsSent > 0 || !awaited.erase(client) || decision == TACM_SR_NewGhostAck::YES)
        return;
    takers.erase(client);
    if (decision == TACM_SR_NewGhostAck::NO_BUSY)
        busy.insert(client);
    if (takers.empty())
        patience = busyRetryDelay;
}

bool GhostStreamSender::OnPacketTaken(u32 client, u32 packets) {
    if (packets != packetsSent || packets == 0)
        return false;
    awaited.erase(client);
    return true;
}

void GhostStreamSender::Update(f32 dt) {
    patience -= dt;
    if (takers.empty()) {
        done = busy.empty();
        if (!done && patience < 0)
            Offer(std::exchange(busy, {}));
        return;
    }
    if (!awaited.empty() && patience >= 0)
        return;

    for (const u32 silent : std::exchange(awaited, {}))
        takers.erase(silent);
    if (packetsSent * packetSize >= data.size())
        takers.clear();
    if (takers.empty())
        patience = busyRetryDelay;
    else
        SendPacket();
}

void GhostStreamSender::SendPacket() {
    const std::string_view packet = std::string_view(data).substr(packetsSent++ * packetSize, packetSize);
    GASObjectSendWithPayload(id, packet.data(), u32(packet.size()));
    awaited = takers;
    patience = answerLimit;
}

}  // namespace corvanta
