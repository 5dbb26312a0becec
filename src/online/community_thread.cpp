#include "online/community_thread.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "online/client/online_client.h"
#include "online/network_config.h"

namespace corvanta {

i32 Community::TimeLimit() const {
    constexpr f32 shortest = 1, longest = 60;
    const f32 wished = NetworkConfig::current ? NetworkConfig::current->taTimeLimit : 0;
    return i32(wished > shortest ? std::min(wished, longest) : shortest);
}

void CommunityThread::PostRaceState(StringRef text) {
    if (client.InSession())
        client.channel.Send(protocol::PostRaceState{std::string_view(text)});
}

void CommunityThread::SetRacingState() {
    if (client.InSession() && !client.GetSession().started)
        client.channel.Send(protocol::StartSession{});
}

void CommunityThread::Post(Upload& upload, const protocol::ToServer& message, bool isSound) {
    upload.started = true;
    upload.uploaded = !isSound || !client.InSession();
    if (upload.uploaded)
        return;
    upload.unanswered++;
    client.channel.Send(message);
}

void CommunityThread::PostGhost(const void* data, u32 size, i32* result) {
    *result = 0;
    Post(ghost, protocol::PostGhost{{data, size}}, size <= maxGhostBytes);
    ghostResult = ghost.uploaded ? nullptr : result;
}

void CommunityThread::PostLapTime(u32 milliseconds) { Post(time, protocol::PostLapTime{milliseconds}, true); }

void CommunityThread::Receive(const protocol::GhostPosted& message) {
    if (ghost.unanswered == 0 || --ghost.unanswered > 0)
        return;
    ghost.uploaded = ghost.started;
    if (i32* const result = std::exchange(ghostResult, nullptr))
        *result = message.kept;
}

void CommunityThread::Receive(const protocol::LapTimePosted&) {
    if (time.unanswered > 0 && --time.unanswered == 0)
        time.uploaded = time.started;
}

void CommunityThread::FetchWorldsFastest(f32* seconds, i32* fetched) {
    const Fetch fetch{seconds, fetched};
    if (client.InSession() && std::ranges::find(fetches, fetch) == fetches.end())
        fetches.push_back(fetch);
}

void CommunityThread::Receive(const protocol::WorldBest& message) { worldBest = message.best.milliseconds; }

void CommunityThread::AnswerFetches() {
    if (!worldBest)
        return;
    for (const Fetch& fetch : fetches) {
        *fetch.seconds =
            *worldBest == protocol::noLapTime ? std::numeric_limits<f32>::max() : f32(*worldBest) / 1000;
        *fetch.fetched = 1;
    }
    fetches.clear();
}

void CommunityThread::DownloadWorldGhostCarData(void* buffer, u32* size, bool* done) {
    *size = 0;
    *done = !client.InSession();
    if (*done)
        return;
    download = {buffer, size, done};
    downloadsUnanswered++;
    client.channel.Send(protocol::FetchWorldGhost{});
}

void CommunityThread::Receive(const protocol::WorldGhost& message) {
    if (downloadsUnanswered == 0 || --downloadsUnanswered > 0)
        return;
    std::ranges::copy(message.bytes, static_cast<u8*>(download.buffer));
    *download.size = u32(message.bytes.size());
    *download.done = true;
}

// The callers' variables may be gone, so they are not written.
void CommunityThread::Cancel() {
    for (Upload* const upload : {&ghost, &time})
        *upload = {};
    ghostResult = nullptr;
    worldBest.reset();
    fetches.clear();
    downloadsUnanswered = 0;
}

}  // namespace corvanta
