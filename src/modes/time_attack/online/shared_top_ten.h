#pragma once

#include "database/lap_records.h"

namespace corvanta {

// The top ten of one timed session, as this game sees it: the rows of that session in the shared table, and
// its own runs, which it adds again if another game has dropped them. The session's objects must exist.
class SharedTopTen {
public:
    void BeginSession(u32 sessionStamp);
    void Add(const LapRecord& run);
    void Update();  // takes what has arrived, and publishes what waits

    const LapRecordTable& Table() const { return table; }
    bool IsSettled() const;  // nothing waits, and the lock is given back

private:
    void Merge();

    u32 stamp = 0;
    LapRecordTable table;
    LapRecordTable ownRuns;  // of this session
    LapRecordTable unpublished;
};

}  // namespace corvanta
