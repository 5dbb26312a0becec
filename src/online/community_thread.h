#pragma once

#include <optional>
#include <vector>

#include "core/text/string_ref.h"
#include "online/protocol/messages.h"

namespace corvanta {

class OnlineClient;

// What the host of a time attack has chosen.
struct Community {
    i32 TimeLimit() const;  // minutes: net.tatimelimit, held within 1 to 60
};

// The server's best times and ghosts. It isn't a thread: UpdateNetworkData writes the answers into the
// callers' variables. These must exist until then, or until NetworkSystem::ResetClientState has cancelled the
// requests.
class CommunityThread {
public:
    static constexpr u32 maxGhostBytes = protocol::maxGhostBytes;

    explicit CommunityThread(OnlineClient& owner) : client(owner) {}

    void PostRaceState(StringRef text);  // up to 256 bytes, for the list of sessions
    void SetRacingState();               // the host's game runs: the session has started

    // The ghost is kept with the next time. A post that fails counts as uploaded, with the result 0;
    // otherwise the result is 1.
    void PostGhost(const void* data, u32 size, i32* result);
    void PostLapTime(u32 milliseconds);
    bool isUploadStarted() const { return ghost.started; }
    bool isUploaded() const { return ghost.uploaded; }
    bool isTimeUploadStarted() const { return time.started; }
    bool isTimeUploaded() const { return time.uploaded; }
    void setUploadStarted(bool started) { ghost.started = started; }
    void setUploaded(bool uploaded) { ghost.uploaded = uploaded; }
    void setTimeUploadStarted(bool started) { time.started = started; }
    void setTimeUploaded(bool uploaded) { time.uploaded = uploaded; }

    // Writes the best time on the session's track in seconds, or the largest float if there is none, and sets
    // `fetched` to 1.
    void FetchWorldsFastest(f32* seconds, i32* fetched);
    // Writes the best time's ghost into a buffer of maxGhostBytes; the size is 0 when there is none. A second
    // call replaces the first.
    void DownloadWorldGhostCarData(void* buffer, u32* size, bool* done);

    bool rulesOn = true;  // the host's choice for his time attack

    // Called by the client.
    void Receive(const protocol::GhostPosted& message);
    void Receive(const protocol::LapTimePosted& message);
    void Receive(const protocol::WorldBest& message);
    void Receive(const protocol::WorldGhost& message);
    void AnswerFetches();
    void Cancel();  // at the session's end

private:
    struct Upload {
        bool started = false;
        bool uploaded = false;
        int unanswered = 0;  // posts
    };
    struct Fetch {
        f32* seconds;
        i32* fetched;
        bool operator==(const Fetch&) const = default;
    };
    struct Download {
        void* buffer = nullptr;
        u32* size = nullptr;
        bool* done = nullptr;
    };

    void Post(Upload& upload, const protocol::ToServer& message, bool isSound);

    OnlineClient& client;
    Upload ghost, time;
    i32* ghostResult = nullptr;
    std::optional<u32> worldBest;  // ms, once the server has told it
    std::vector<Fetch> fetches;
    Download download;
    int downloadsUnanswered = 0;
};

// The current client's; null without the module.
inline Community* g_pCommunity = nullptr;
inline CommunityThread* g_pCommunityThread = nullptr;

}  // namespace corvanta
