#include "modes/time_attack/online/shared_top_ten.h"

#include <algorithm>
#include <utility>

#include "modes/time_attack/online/session_objects.h"

namespace corvanta {
namespace {

bool holds(const LapRecordTable& table, const LapRecord& run) {
    return std::ranges::any_of(table.Rows(), [&](const LapRecord& row) {
        return row.time == run.time && row.communityPlayer == run.communityPlayer;
    });
}

}  // namespace

void SharedTopTen::BeginSession(u32 sessionStamp) {
    stamp = sessionStamp;
    table = ownRuns = unpublished = {};
    Merge();
}

void SharedTopTen::Add(const LapRecord& run) {
    ownRuns.Offer(run);
    if (table.Offer(run))
        unpublished.Offer(run);
}

// The shared table is emptied for the next session while this player may still be looking at the last one's
// summary, so an empty table doesn't replace his.
void SharedTopTen::Merge() {
    LapRecordTable merged;
    for (const LapRecord& run : g_TAResults.Rows())
        if (run.sessionStamp == stamp)
            merged.Offer(run);
    const LapRecordTable waiting = std::exchange(unpublished, {}),
                         own = IsSessionRunning() ? ownRuns : waiting;
    for (const LapRecord& run : own.Rows())
        if (!holds(merged, run) && merged.Offer(run))
            unpublished.Offer(run);
    if (merged.count > 0)
        table = merged;
}

// A lock is granted after every earlier write has arrived, so a merge under the lock loses nobody's run.
void SharedTopTen::Update() {
    TAResultsObject& object = SessionObjects::current->results;
    if (g_NTASessionInfo.GetSessionStamp() != stamp)
        unpublished = {};
    else if (std::exchange(object.updated, false))
        Merge();

    if (unpublished.count == 0) {
        object.ReleaseWhenConfirmed();
    } else if (object.AcquireLock()) {
        object.Send(table);
        unpublished = {};
    }
}

bool SharedTopTen::IsSettled() const {
    return unpublished.count == 0 && !SessionObjects::current->results.HaveLock();
}

}  // namespace corvanta
