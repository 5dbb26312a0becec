#include "modes/time_attack/online/rival_ghosts.h"

#include "core/streams/memory_streams.h"
#include "core/time.h"
#include "online/community_thread.h"
#include "platform/rationed_print.h"

namespace corvanta {

RivalGhosts::RivalGhosts(GhostSlots& ghostSlots, RemoteGhostSlot& forSession, RemoteGhostSlot& forWorld,
                         const GhostChunks& sessionChunks)
    : ghosts(ghostSlots),
      session(forSession),
      world(forWorld),
      chunks(sessionChunks),
      sessionData(GhostChunks::capacity),
      worldData(CommunityThread::maxGhostBytes) {
    Forget();
}

void RivalGhosts::Forget() {
    constexpr u32 nobodysId = 12345;  // keeps the slot taken: any player could send a ghost into a free one
    hasWorldGhost = false;
    followedTime = FLT_MAX;
    lastSessionStamp.reset();
    session.client = noClient;
    world.client = nobodysId;
}

void RivalGhosts::AwaitWorldGhost() {
    g_pCommunityThread->FetchWorldsFastest(&worldBestTime, &fetched);
    NetworkSystem::WaitUntil([this] {
        FollowWorldsBest();
        return fetched && !isDownloading;
    });
}

void RivalGhosts::Update() {
    constexpr f32 fetchInterval = 1;  // s
    if (Seconds() - lastFetch > fetchInterval) {
        lastFetch = Seconds();
        g_pCommunityThread->FetchWorldsFastest(&worldBestTime, &fetched);
    }
    FollowWorldsBest();
    TakeSessionGhost();
    ShowGhosts();
}

void RivalGhosts::FollowWorldsBest() {
    if (isDownloading && downloadDone)
        TakeWorldGhost();
    if (isDownloading || !(worldBestTime < followedTime))
        return;
    followedTime = worldBestTime;
    isDownloading = true;
    downloadDone = false;
    g_pCommunityThread->DownloadWorldGhostCarData(worldData.data(), &downloadSize, &downloadDone);
}

// A best time may arrive without a ghost; then the previous ghost stays.
void RivalGhosts::TakeWorldGhost() {
    isDownloading = false;
    InputMem stream(worldData.data(), int(downloadSize));
    if (downloadSize == 0 || !world.ghost->ReadFromStream(stream))
        return;
    hasWorldGhost = true;
    platform::printRationed("online: world best %s %.3f s\n", String(world.ghost->Name()).text,
                            world.ghost->RunTime());
}

void RivalGhosts::TakeSessionGhost() {
    const SessionGhostObject& object = SessionObjects::current->ghost;
    const NetGhostRecord& record = object.body();
    if (!NetworkSystem::ClientIsValid(record.owner) || record.stamp == lastSessionStamp ||
        object.HaveLock() || !chunks.Read(record, sessionData))
        return;
    lastSessionStamp = record.stamp;
    InputMem stream(sessionData.data(), int(record.size));
    if (!session.ghost->ReadFromStream(stream))
        return;
    session.client = record.owner;
    session.info = record.info;
}

// The choice takes effect with the next lap.
void RivalGhosts::ShowGhosts() {
    const StringRef ownName = NetworkSystem::GetClientName();
    const bool hasSession = NetworkSystem::ClientIsValid(SessionObjects::current->ghost.body().owner);
    const bool worldIsOwn = hasWorldGhost && world.ghost->Name() == ownName;
    const bool sessionIsOwn = hasSession && session.ghost->Name() == ownName;
    const bool same = hasWorldGhost && hasSession &&
                      session.ghost->Kept().times == world.ghost->Kept().times &&
                      session.ghost->Name() == world.ghost->Name();

    ghosts.SetAllGhostsVisible(false);
    if (hasWorldGhost)
        ghosts.SetGhostVisible(u32(ghosts.GhostSlotOf(world.ghost)), true);
    if (hasSession && !same)
        ghosts.SetGhostVisible(u32(ghosts.GhostSlotOf(session.ghost)), true);
    if (!sessionIsOwn && !(worldIsOwn && same))
        ghosts.SetGhostVisible(0, true);
}

}  // namespace corvanta
