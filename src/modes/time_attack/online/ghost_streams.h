#pragma once

#include <set>
#include <string>

#include "modes/time_attack/online/peer_messages.h"

namespace corvanta {

// Sends a ghost's data from one game to others, packet by packet; each is acknowledged before the next is
// sent. Clients are given by their global ids.
class GhostStream {
public:
    static constexpr u32 packetSize = 400;

    virtual ~GhostStream() = default;
    GhostStream(const GhostStream&) = delete;
    GhostStream& operator=(const GhostStream&) = delete;

    virtual void Update(f32 dt) = 0;
    bool IsDone() const { return done; }  // it may be deleted

    const object_id_t id;

protected:
    explicit GhostStream(object_id_t stream) : id(stream) {}

    bool done = false;
};

class GhostStreamReceiver final : public GhostStream {
public:
    explicit GhostStreamReceiver(const TAStreamOffer& offer);
    ~GhostStreamReceiver() override { UnsubscribeGASStream(id); }

    void Update(f32 dt) override;  // it is done after 15 s without a packet
    bool IsComplete() const { return !done && data.size() == size; }
    std::string TakeData();  // the receiver is done then

private:
    const u32 size;
    std::string data;
    u32 packets = 0;
    char packet[packetSize] = {};
    u32 packetBytes = 0;  // set by the module
    f32 lastActivity;     // Seconds()
};

class GhostStreamSender final : public GhostStream {
public:
    GhostStreamSender(std::string ghostData, const LapTimes& ghostTimes);  // offers it to all others
    ~GhostStreamSender() override { RemovePublishedStream(id); }

    void Update(f32 dt) override;

    void OnDecision(u32 client, TACM_SR_NewGhostAck::Decision decision);
    bool OnPacketTaken(u32 client, u32 packets);  // false unless that is the newest
    void OfferAgainTo(u32 client) { busy.insert(client); }

private:
    void Offer(std::set<u32> clients);
    void SendPacket();

    const std::string data;
    const LapTimes times;
    u32 packetsSent = 0;
    std::set<u32> takers;   // of this round
    std::set<u32> awaited;  // have not answered the offer, or the last packet
    std::set<u32> busy;     // get another round
    f32 patience = 0;       // s left for the awaited to answer, or until the next round
};

}  // namespace corvanta
