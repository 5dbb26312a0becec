#include "saves/card_action_manager.h"

namespace corvanta {

bool CardActionManager::executeInitialisedAction() {
    if (!job || job->state() != SaveJob::State::Initialised)
        return false;
    job->execute();
    return true;
}

bool CardActionManager::queryActionHasFinished() {
    if (job && !collected && job->state() == SaveJob::State::Finished)
        collect();
    return collected;
}

bool CardActionManager::isMemoryCardAbsent() {
    if (job && job->state() == SaveJob::State::Running)
        return job->takeObservedState() == CardSlot::State::Absent;
    return job && job->isCardAbsent();
}

bool CardActionManager::isMemoryCardUnformatted() {
    if (job && job->state() == SaveJob::State::Running)
        return job->takeObservedState() == CardSlot::State::Unformatted;
    return job && job->isCardUnformatted();
}

bool CardActionManager::initAction(bool accepted, SaveJob::Action action, SaveSubject subject) {
    if (job && job->state() == SaveJob::State::Running) {
        job->SetPriority(Thread::Priority::Level4);
        collect();
    }
    queryActionHasFinished();
    dropJob();
    job = std::make_unique<SaveJob>(card, known);
    job->isCardAbsent();  // the job begins with the card as it is now
    return job->initAction(accepted ? action : SaveJob::Action::None, std::move(subject)) && accepted;
}

CardContents& CardActionManager::contents() {
    queryActionHasFinished();
    return known;
}

void CardActionManager::collect() {
    job->finish();
    collected = true;
    if (job->outcome() == SaveOutcome::Succeeded)
        known = job->results();
    else if (job->trouble() != SaveJob::CardTrouble::None)
        known.catalogues = {};
}

void CardActionManager::dropJob() {
    if (job && !collected && job->state() >= SaveJob::State::Running)
        job->Wait();
    job = nullptr;
    collected = false;
}

}  // namespace corvanta
