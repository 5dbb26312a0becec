#pragma once

#include <optional>
#include <vector>

#include "modes/time_attack/online/ghost_chunks.h"
#include "modes/time_attack/online/time_attack_net_handler.h"

namespace corvanta {

// Loads the ghosts of the session's best run and of the world's as they arrive, and chooses which of them and
// the player's own are shown, so that no run appears twice. The session's objects must exist.
class RivalGhosts {
public:
    RivalGhosts(GhostSlots& ghostSlots, RemoteGhostSlot& forSession, RemoteGhostSlot& forWorld,
                const GhostChunks& sessionChunks);

    void AwaitWorldGhost();  // before the first run; gives up on one that doesn't arrive
    void Update();
    void Forget();  // the slots have been emptied for the next session

    f32 GetWorldsFastest() const { return worldBestTime; }  // s; the largest float while there is none

private:
    void FollowWorldsBest();
    void TakeWorldGhost();
    void TakeSessionGhost();
    void ShowGhosts();

    GhostSlots& ghosts;
    RemoteGhostSlot &session, &world;
    const GhostChunks& chunks;

    std::vector<u8> sessionData, worldData;
    std::optional<u32> lastSessionStamp;  // of the record whose ghost was taken
    f32 lastFetch = 0;                    // Seconds()
    bool hasWorldGhost = false;
    f32 followedTime = FLT_MAX;  // s; the world's best whose ghost was asked for last
    bool isDownloading = false;

    // Written by the module.
    f32 worldBestTime = FLT_MAX;
    i32 fetched = 0;
    u32 downloadSize = 0;
    bool downloadDone = false;
};

}  // namespace corvanta
