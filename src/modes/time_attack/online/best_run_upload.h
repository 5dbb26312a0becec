#pragma once

#include <optional>
#include <vector>

#include "modes/time_attack/online/ghost_chunks.h"
#include "race/replay/ghost.h"

namespace corvanta {

// Uploads the player's best runs, one after the other. The other games get the ghost of the session's best.
// With the rules on, the server gets the time, and the ghost of a world's best. The session's objects must
// exist.
class BestRunUpload {
public:
    BestRunUpload(const Ghost& playersGhost, GhostChunks& sessionChunks, bool rulesOn);
    ~BestRunUpload();

    // Only while the ghost holds this run.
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
    // These are true once they are done.
    bool PublishSessionGhost();
    bool PostTime();

    bool IsSessionsBest() const;

    const Ghost& ghost;
    GhostChunks& chunks;
    const bool countsForTheWorld;

    Stage stage = Stage::Idle;
    std::optional<BestRun> waiting;
    BestRun best;  // the run that is being uploaded
    std::vector<u8> packed;
    std::optional<GhostWriterThread> writer;
    bool owesSessionGhost = false;
    f32 sharingSince = 0;  // Seconds()

    // Written by the module.
    f32 worldsBest = FLT_MAX;
    i32 fetched = 0, postResult = 0;
};

}  // namespace corvanta
