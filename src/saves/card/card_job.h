#pragma once

#include <atomic>

#include "core/thread.h"
#include "saves/card/card_streams.h"

namespace corvanta {

// Work on the card in the first port, on a thread of its own, so that the screens go on. Each step waits for
// the card before and after. Once the card has been found missing, every step fails without touching it.
class CardJob : public Thread, protected CardPollingGuard {
public:
    explicit CardJob(MemoryCard& device);

    CardSlot::State takeObservedState();  // Unknown unless a wait has ended since the last call

    // These query the card, and must not be called while the thread runs.
    bool isCardAbsent() { return settledState() == CardSlot::State::Absent; }
    bool isCardUnformatted() { return settledState() == CardSlot::State::Unformatted; }

protected:
    static constexpr int cardSlot = 0;

    struct DirectoryLook {
        StringRef title;
        int lineBreak;  // in bytes of the converted title
        StringRef iconFile;
        StringRef iconSource;  // a file of the game's data
        int opacity;
    };

    bool waitStep();                     // true when the card is ready
    CardSlot::State examineCardAgain();  // as if the card had been exchanged
    CardSlot::State observedState() const { return observed; }

    bool listDirectories(Strings* into);
    bool listFiles(Strings* into);
    bool deleteEntry(StringRef entry);
    bool changeDirectory(StringRef directory);
    bool formatCard();
    bool isCardSpaceShort(int neededKB);

    // A save's data file has the name of its directory. Null when it doesn't open.
    std::unique_ptr<Input> openDataFileForRead(StringRef directory);
    std::unique_ptr<Output> openDataFileForWrite(StringRef directory);  // without its old contents
    std::unique_ptr<Output> openDataFileForUpdate(StringRef directory, int offset);
    bool readStream(Input& stream, void* to, int count);
    bool writeStream(Output& stream, const void* from, int count);
    bool seekStream(Input& stream, int offset, Seek mode);

    // Creates it with its icon, "icon.sys" and a data file of four bytes. False when the name is taken.
    bool createSaveDirectory(StringRef directory, const DirectoryLook& look);
    enum class Deletion { Any, Unfinished };  // unfinished directories have icons at most
    bool deleteSaveDirectory(StringRef directory, Deletion which = Deletion::Any);
    void removeCreatedDirectory();  // if there is one, and it is unfinished

private:
    void pauseBriefly();
    void waitForSlot();
    bool perform(auto queue);
    CardSlot::State settledState();
    MemoryCard::Source mountDirectory(StringRef directory) {
        return {card, cardSlot, String(directory, "/"), "mc"};
    }
    bool createFile(StringRef file, const void* contents, int size);

    std::atomic<CardSlot::State> observed;  // by the last wait
    std::atomic<int> waits = 0;
    int seenWaits = 0;
    String createdDirectory;
};

}  // namespace corvanta
