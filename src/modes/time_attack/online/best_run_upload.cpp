#include "modes/time_attack/online/best_run_upload.h"

#include <cstdio>
#include <utility>

#include "core/text/text_field.h"
#include "core/time.h"
#include "modes/time_attack/online/peer_messages.h"
#include "online/community_thread.h"
#include "platform/numbers.h"

namespace corvanta {

BestRunUpload::BestRunUpload(const Ghost& playersGhost, GhostChunks& sessionChunks, bool rulesOn)
    : ghost(playersGhost),
      chunks(sessionChunks),
      countsForTheWorld(rulesOn),
      packed(CommunityThread::maxGhostBytes) {}

BestRunUpload::~BestRunUpload() {
    if (writer)
        writer->Wait();
}

bool BestRunUpload::IsSettled() const {
    return stage == Stage::Idle && !waiting && !SessionObjects::current->ghost.HaveLock();
}

void BestRunUpload::Update() {
    if (stage == Stage::Idle && waiting) {
        fetched = 0;
        g_pCommunityThread->FetchWorldsFastest(&worldsBest, &fetched);
        stage = Stage::Deciding;
    }
    if (stage == Stage::Deciding && fetched)
        DecideUploads();
    if (stage == Stage::Packing && writer->IsDone())
        PostGhost();
    if (stage == Stage::PostingGhost && g_pCommunityThread->isUploaded())
        BeginSharing();

    // Called in every stage: a lock may be granted when the ghost is no longer wanted, and must then be
    // released.
    const bool isPublished = PublishSessionGhost();
    if (stage == Stage::Sharing && PostTime() && isPublished) {
        writer->Wait();
        writer.reset();
        stage = Stage::Idle;
    }
}

void BestRunUpload::DecideUploads() {
    best = *std::exchange(waiting, std::nullopt);
    CommunityThread& community = *g_pCommunityThread;
    community.setUploadStarted(false);
    community.setUploaded(false);
    community.setTimeUploadStarted(false);
    community.setTimeUploaded(false);
    writer.emplace(ghost, packed.data(), u32(packed.size()), NetworkSystem::GetClientName());
    writer->Start();
    stage = Stage::Packing;
}

void BestRunUpload::PostGhost() {
    const u32 size = writer->Size();
    if (size == 0)
        std::printf("online: the ghost of %.3f s is too large to be sent\n", best.info.runTime);
    if (size == 0 || !countsForTheWorld || best.info.runTime >= worldsBest)
        return BeginSharing();
    g_pCommunityThread->PostGhost(packed.data(), size, &postResult);
    stage = Stage::PostingGhost;
}

void BestRunUpload::BeginSharing() {
    owesSessionGhost = writer->Size() > 0 && writer->Size() <= GhostChunks::capacity;
    sharingSince = Seconds();
    stage = Stage::Sharing;
}

bool BestRunUpload::IsSessionsBest() const {
    return best.sessionStamp == g_NTASessionInfo.GetSessionStamp() &&
           best.info.runTime < SessionObjects::current->ghost.body().runTime;
}

// The other games are waiting for the ghost, so a lock that is denied is asked for again at once.
bool BestRunUpload::PublishSessionGhost() {
    constexpr f32 longestWait = 30;  // s; the server takes less to free the lock of a game that has vanished
    SessionGhostObject& object = SessionObjects::current->ghost;
    owesSessionGhost = owesSessionGhost && IsSessionsBest() && Seconds() - sharingSince < longestWait;
    if (!owesSessionGhost)
        return object.ReleaseWhenConfirmed();
    if (!object.HaveLock()) {
        object.RequestLock();
        return false;
    }
    NetGhostRecord record{.info = best.info,
                          .owner = OwnGlobalId(),
                          .runTime = best.info.runTime,
                          .stamp = object.body().stamp + 1,
                          .size = writer->Size(),
                          .chunkCount = NetGhostRecord::ChunksFor(writer->Size())};
    setTextField(record.name, NetworkSystem::GetClientName());
    chunks.Write(record, packed.data());
    object.Send(record);
    owesSessionGhost = false;
    return false;
}

bool BestRunUpload::PostTime() {
    CommunityThread& community = *g_pCommunityThread;
    if (countsForTheWorld && !community.isTimeUploadStarted() && !community.isTimeUploaded())
        community.PostLapTime(platform::truncToUnsigned(best.info.runTime * 1000));
    return !countsForTheWorld || community.isTimeUploaded();
}

}  // namespace corvanta
