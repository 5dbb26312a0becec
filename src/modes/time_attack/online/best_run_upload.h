#pragma once

#include <optional>
#include <vector>

#include "modes/time_attack/online/ghost_chunks.h"
#include "race/replay/ghost.h"

namespace corvanta {

// Takes the player's best runs to where they are owed, one after the other: the ghost of a world's best to
// the server, that of the session's best to the other games, and with the rules on the time to the server.
// The session's objects must exist.
class BestRunUpload {
public:
    BestRunUpload(const Ghost& playersGhost, GhostChunks& sessionChunks, bool rulesOn);
    ~BestRunUpload();

    // While the ghost holds that run.
    void Offer(const GhostInfo& run, u32 sessionStamp) { waiting = {run, sessionStamp}; }
    void Update();
    bool IsSettled() const;

private:
    enum class Stage { Idle, Deciding, Packing, PostingGhost, Sharing };
    struct BestRun {
        GhostInfo info;
        u32 sessionStamp = 0;
    };

    void DecideUploads();
    void PostGhost();
    void BeginSharing();
    // True when that is over.
    bool PublishSessionGhost();
    bool PostTime();

    bool IsSessionsBest() const;

    const Ghost& ghost;
    GhostChunks& chunks;
    const bool countsForTheWorld;

    Stage stage = Stage::Idle;
    std::optional<BestRun> waiting;
    BestRun best;  // that is under way
    std::vector<u8> packed;
    std::optional<GhostWriterThread> writer;
    bool owesSessionGhost = false;
    f32 sharingSince = 0;  // Seconds()

    // Written by the module.
    f32 worldsBest = FLT_MAX;
    i32 fetched = 0, postResult = 0;
};

}  // namespace corvanta
