#include "saves/card/card_job.h"

#include <algorithm>
#include <utility>

#include "saves/card/icon_sys.h"

namespace corvanta {
namespace {

using CardState = CardSlot::State;

constexpr int pauseMilliseconds = 20;
constexpr int readingsOfAnEmptyPort = 50;  // a card may be on its way in
constexpr u32 firstContents = 69;          // of a data file

bool isSettled(CardState state) { return state != CardState::Unknown && state != CardState::Busy; }

}  // namespace

CardJob::CardJob(MemoryCard& device)
    : Thread(Priority::Level2), CardPollingGuard(device), observed(CardState::Unknown) {
    name = "card job";
}

CardState CardJob::takeObservedState() {
    const int ended = waits;
    return std::exchange(seenWaits, ended) != ended ? observed.load() : CardState::Unknown;
}

CardState CardJob::settledState() {
    card.detectAgain();
    while (!isSettled(card.getSlotState(cardSlot)))
        card.Poll();
    return card.getSlotState(cardSlot);
}

void CardJob::pauseBriefly() {
    SetPriority(Priority::Level5);
    Sleep(pauseMilliseconds);
    SetPriority(Priority::Level2);
}

void CardJob::waitForSlot() {
    int readings = card.getSlotState(cardSlot) == CardState::Absent ? readingsOfAnEmptyPort : 1;
    while (readings > 0) {
        card.Poll();
        pauseBriefly();
        readings -= isSettled(card.getSlotState(cardSlot));
    }
}

bool CardJob::waitStep() {
    if (observed == CardState::Absent)
        return false;
    waitForSlot();  // the card is busy until a queued operation has its result
    observed = card.getSlotState(cardSlot);
    ++waits;
    return observed == CardState::Ready;
}

CardState CardJob::examineCardAgain() {
    if (observed != CardState::Absent) {
        card.detectAgain();
        waitStep();
    }
    return observed;
}

bool CardJob::perform(auto queue) {
    if (!waitStep())
        return false;
    queue();
    return waitStep() && card.lastResult() == MemoryCard::Result::Succeeded;
}

bool CardJob::listDirectories(Strings* into) {
    return perform([&] { card.queueListDirectories(cardSlot, into); });
}

bool CardJob::listFiles(Strings* into) {
    return perform([&] { card.queueListFiles(cardSlot, into); });
}

bool CardJob::deleteEntry(StringRef entry) {
    return perform([&] { card.queueDelete(cardSlot, entry); });
}

bool CardJob::changeDirectory(StringRef directory) {
    return perform([&] { card.queueChangeDirectory(cardSlot, directory); });
}

bool CardJob::formatCard() {
    if (waitStep())  // it is formatted, and stays as it is
        return true;
    if (observed != CardState::Unformatted)
        return false;
    card.queueFormat(cardSlot);
    return waitStep();
}

bool CardJob::isCardSpaceShort(int neededKB) {
    if (examineCardAgain() != CardState::Ready)
        return true;
    const int forTheEntry = card.hasNoFreeEntries(cardSlot, "/") ? 1 : 0;
    return !waitStep() || card.getFreeClusters(cardSlot) < neededKB + forTheEntry;
}

std::unique_ptr<Input> CardJob::openDataFileForRead(StringRef directory) {
    return waitStep() ? mountDirectory(directory).openForReading(directory) : nullptr;
}

std::unique_ptr<Output> CardJob::openDataFileForWrite(StringRef directory) {
    return waitStep() ? mountDirectory(directory).openForWriting(directory, platform::cards::forCreating)
                      : nullptr;
}

std::unique_ptr<Output> CardJob::openDataFileForUpdate(StringRef directory, int offset) {
    return waitStep()
               ? mountDirectory(directory).openForWriting(directory, platform::cards::forUpdate, offset)
               : nullptr;
}

// The device rests while a file is open, so there is nothing to wait for around these.
bool CardJob::readStream(Input& stream, void* to, int count) { return stream.read(to, count) == count; }

bool CardJob::writeStream(Output& stream, const void* from, int count) {
    return stream.write(from, count) == count;
}

bool CardJob::seekStream(Input& stream, int offset, Seek mode) {
    stream.seek(offset, mode);
    return stream.status() == 0;
}

bool CardJob::createFile(StringRef file, const void* contents, int size) {
    const std::unique_ptr<Output> stream = waitStep() ? Output::open(String("mc:", file)) : nullptr;
    return stream && writeStream(*stream, contents, size);
}

bool CardJob::createSaveDirectory(StringRef directory, const DirectoryLook& look) {
    const IconSys description(look.title, look.lineBreak, look.iconFile, look.opacity);
    int iconSize = 0;
    const std::unique_ptr<char[]> icon = Input::load(look.iconSource, iconSize);
    Strings existing;
    if (!icon || !listDirectories(&existing) || existing.contains(directory))
        return false;
    const String path("/", directory);
    if (!perform([&] { card.queueMakeDirectory(cardSlot, path); }))
        return false;
    createdDirectory = directory;

    const MemoryCard::Source files = mountDirectory(directory);
    return createFile("icon.sys", &description, sizeof description) &&
           createFile(look.iconFile, icon.get(), iconSize) &&
           createFile(directory, &firstContents, sizeof firstContents);
}

bool CardJob::deleteSaveDirectory(StringRef directory, Deletion which) {
    const String path("/", directory);
    const auto goes = [which](StringRef file) { return which == Deletion::Any || file.startsWith("icon"); };
    Strings files;
    if (!changeDirectory(path))
        return false;
    const bool emptied = listFiles(&files) && std::ranges::all_of(files, goes) &&
                         std::ranges::all_of(files, [this](StringRef file) { return deleteEntry(file); });
    return changeDirectory("../") && emptied && deleteEntry(path);
}

void CardJob::removeCreatedDirectory() {
    if (!createdDirectory.empty())
        deleteSaveDirectory(createdDirectory, Deletion::Unfinished);
}

}  // namespace corvanta
