#pragma once

#include <memory>

#include "saves/save_job.h"

namespace corvanta {

// Holds the one job there is, and what jobs have found out. An action is initialised, executed, and asked
// about in every frame until it has finished. For the main thread.
class CardActionManager {
public:
    ~CardActionManager() { dropJob(); }

    bool executeInitialisedAction();  // false unless there is an action that hasn't started

    bool queryActionHasFinished();
    bool queryActionSucceeded() { return endedIn(SaveOutcome::Succeeded); }
    bool queryActionFailedDataNotFound() { return endedIn(SaveOutcome::NotFound); }
    bool queryActionFailedDataCorrupted() { return endedIn(SaveOutcome::Corrupted); }
    bool queryActionFailedCardAbsent() { return endedWith(SaveJob::CardTrouble::Absent); }
    bool queryActionFailedCardRemoved() { return endedWith(SaveJob::CardTrouble::Removed); }
    bool queryActionFailedCardUnformatted() { return endedWith(SaveJob::CardTrouble::Unformatted); }
    bool queryActionFailedCardReInserted() { return false; }  // this counts as any other failure

    // False without a job. While a job runs they tell only what it has seen since the last question.
    bool isMemoryCardAbsent();
    bool isMemoryCardUnformatted();

protected:
    // Waits for the last job. A refused action leaves a job too, which fails.
    bool initAction(bool accepted, SaveJob::Action action, SaveSubject subject = {});
    CardContents& contents();

private:
    bool endedIn(SaveOutcome outcome) { return queryActionHasFinished() && job->outcome() == outcome; }
    bool endedWith(SaveJob::CardTrouble trouble) {
        return queryActionHasFinished() && job->trouble() == trouble;
    }
    void collect();
    void dropJob();

    MemoryCard card;
    std::unique_ptr<SaveJob> job;
    bool collected = false;  // the job's results
    CardContents known;
};

}  // namespace corvanta
