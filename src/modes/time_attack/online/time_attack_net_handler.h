#pragma once

#include <array>
#include <string_view>
#include <vector>

#include "modes/time_attack/ghost_slots.h"
#include "modes/time_attack/online/ghost_streams.h"

namespace corvanta {

// A ghost slot that takes the ghost of another game.
struct RemoteGhostSlot {
    Ghost* ghost = nullptr;
    u32 client = noClient;  // global id; noClient while it is free
    GhostInfo info;
    bool receiving = false;
    LapTimes times;  // as they were announced
};

// One of this game's own ghosts as it is offered to others, and the clients who have asked for it.
struct GhostRequestEntry {
    static constexpr size_t maxRequesters = 19;

    GhostInfo announcement;
    std::vector<u32> requesters;  // global ids
};

// Exchanges messages with the other games of a time attack for as long as it exists: about best times, and
// about ghosts that are sent from game to game. Malformed messages are dropped.
class TimeAttackNetHandler final : public NetworkSystem::NetworkEventHandler {
public:
    // The slots starting with `firstRemote` are remote.
    TimeAttackNetHandler(GhostSlots& ghostSlots, u32 firstRemote, bool keepRemoteGhosts);
    ~TimeAttackNetHandler() override;

    void AnnouncePlayer(u32 player, StringRef name) const;
    void AnnounceGhost(const GhostInfo& info) { requests[info.index].announcement = info; }

    // The ranking of a timed session. Once it is over, this game tells its time to nobody who is already in
    // the next one.
    void BeginRanking();  // empty at first; asks the others for their times
    void EndRanking() { isRanking = false; }
    void OfferOwnTime(f32 time);
    i32 OwnRank() const { return ranking.RankOf(OwnGlobalId()); }

    void AddStream(std::unique_ptr<GhostStream> stream) { streams.push_back(std::move(stream)); }
    size_t StreamCount() const { return streams.size(); }
    void PumpGhostStreams();

    RemoteGhostSlot& Remote(u32 slot) { return remote[slot]; }

    void OnMessage(u32 sender, const void* data, u32 size) override;
    void OnGhostData(u32 sender, const void* data, u32 size) override;
    void OnClientLeft(u32 client) override;

private:
    // Senders are given by their global ids.
    void OnNetMessage(u32 sender, TAMessage type, std::string_view message);
    void OnGhostWithdrawn(u32 sender, const TAWordMessage& message);
    void OnGhostComing(u32 sender, const TAGhostComingMessage& message);
    void OnGhostWanted(u32 sender, const TAGhostMessage& message);
    void OnStreamOffer(u32 sender, const TAStreamOffer& offer);
    void OnStreamDecision(u32 sender, const TACM_SR_NewGhostAck& answer);
    void OnPacketTaken(u32 sender, const TAPacketTaken& answer);
    void OnBestTime(u32 sender, const TABestTimeMessage& message);
    void ListGhosts(u32 asker) const;

    RemoteGhostSlot* FindOrAllocRemoteSlot(u32 client, const GhostInfo& info);
    void LoadRemoteGhost(u32 client, const GhostInfo& info, std::string_view data);
    bool IsNewRemoteGhost(const LapTimes& times) const;
    GhostStream* FindStream(object_id_t id) const;

    const GhostSlots& ghosts;
    const bool keepsRemoteGhosts;
    std::vector<RemoteGhostSlot> remote;
    std::array<GhostRequestEntry, 9> requests;  // by ghost slot
    std::vector<std::unique_ptr<GhostStream>> streams;
    f32 lastPump = NetworkSystem::GetSessionTime();

    SessionRanking ranking;
    bool isRanking = false;
};

}  // namespace corvanta
