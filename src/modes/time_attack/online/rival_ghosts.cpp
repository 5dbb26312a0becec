#include "modes/time_attack/online/rival_ghosts.h"

#include "core/streams/memory_streams.h"
#include "core/text/text_field.h"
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
    g_WorldGhostRecord = NetGhostRecord::Empty(worldGhostLabel);
    lastSessionStamp.reset();
    session.client = noClient;
    world.client = NetGhostRecord::community;  // never free, or any player could send a ghost into it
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
    if (isDownloading || !(worldBestTime < g_WorldGhostRecord.runTime))
        return;
    g_WorldGhostRecord.runTime = worldBestTime;
    isDownloading = true;
    downloadDone = false;
    g_pCommunityThread->DownloadWorldGhostCarData(worldData.data(), &downloadSize, &downloadDone);
}

// A best time may have come without a ghost: then the one before stays.
void RivalGhosts::TakeWorldGhost() {
    isDownloading = false;
    InputMem stream(worldData.data(), int(downloadSize));
    if (downloadSize == 0 || !world.ghost->ReadFromStream(stream))
        return;
    g_WorldGhostRecord.owner = NetGhostRecord::community;
    g_WorldGhostRecord.size = downloadSize;
    platform::printRationed("online: world best %s %.3f s\n", String(world.ghost->Name()).text,
                            world.ghost->RunTime());
}

void RivalGhosts::TakeSessionGhost() {
    NetGhostRecord& record = g_SessionGhostRecord;
    if (!NetworkSystem::ClientIsValid(record.owner) || record.stamp == lastSessionStamp ||
        g_SessionGhostObject->HaveLock() || !chunks.Read(record, sessionData))
        return;
    lastSessionStamp = record.stamp;
    InputMem stream(sessionData.data(), int(record.size));
    if (!session.ghost->ReadFromStream(stream))
        return;
    session.client = record.owner;
    session.info = record.info;
    setTextField(record.name, session.ghost->Name());
}

// The choice holds from the next lap on.
void RivalGhosts::ShowGhosts() {
    const StringRef ownName = NetworkSystem::GetClientName();
    const bool hasWorld = g_WorldGhostRecord.owner == NetGhostRecord::community;
    const bool hasSession = NetworkSystem::ClientIsValid(g_SessionGhostRecord.owner);
    const bool worldIsOwn = hasWorld && world.ghost->Name() == ownName;
    const bool sessionIsOwn = hasSession && session.ghost->Name() == ownName;
    const bool same = hasWorld && hasSession && session.ghost->Kept().times == world.ghost->Kept().times &&
                      session.ghost->Name() == world.ghost->Name();

    ghosts.SetAllGhostsVisible(false);
    if (hasWorld)
        ghosts.SetGhostVisible(u32(ghosts.GhostSlotOf(world.ghost)), true);
    if (hasSession && !same)
        ghosts.SetGhostVisible(u32(ghosts.GhostSlotOf(session.ghost)), true);
    if (!sessionIsOwn && !(worldIsOwn && same))
        ghosts.SetGhostVisible(0, true);
}

}  // namespace corvanta
