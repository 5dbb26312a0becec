#pragma once

#include "core/text/strings.h"
#include "devices/polled_device.h"
#include "platform/cards.h"

namespace corvanta {

// What is known of the card in one port.
struct CardSlot {
    enum class State { Unknown, Busy, Absent, Unformatted, Ready };

    String describe() const { return {"[", dec(port), "/", dec(slot), "]"}; }

    i32 port = 0, slot = 0;
    State state = State::Unknown;
    i32 type = 0, freeClusters = 0, formatted = 0;  // as last reported by the card
};

// Watches both card ports, and runs one queued operation at a time, a step for each Poll.
class MemoryCard : public PolledDevice {
public:
    class Source;
    enum class Result { Succeeded, Failed, InProgress };

    MemoryCard() { slots[1].port = 1; }

    void Poll() override;  // nothing while a file is open
    String GetName() const override { return "Memory Card"; }

    CardSlot::State getSlotState(int slot) const;
    int getFreeClusters(int slot) const;  // of 1 KB; 0 unless the card is ready
    void detectAgain();                   // both ports

    // These fail at once unless the card is ready; queueFormat, unless it is unformatted.
    void queueFormat(int slot);
    void queueListDirectories(int slot, Strings* into);  // of the root; names are appended
    void queueListFiles(int slot, Strings* into);        // of the current directory
    void queueMakeDirectory(int slot, StringRef name);
    void queueChangeDirectory(int slot, StringRef name);
    void queueDelete(int slot, StringRef name);
    Result lastResult() const { return result; }

    bool hasNoFreeEntries(int slot, StringRef path);  // waits for the card

private:
    friend class CardFileHandle;
    enum class Operation {
        Query,
        Format,
        ListDirectories,
        ListFiles,
        ChangeDirectory,
        MakeDirectory,
        Delete
    };
    struct Command {
        CardSlot* card = nullptr;  // null when there is no command
        Operation operation = Operation::Query;
        bool issued = false;
        i32 page = 0;
        Strings* names = nullptr;  // receives a listing
        String name = {};
    };

    void queue(int slot, Operation operation, StringRef name, Strings* names = nullptr);
    void probe();
    void finishRequests();  // so that the caller can make a request of its own
    void step(platform::cards::Wait wait);
    bool issue();
    void takeChange(i32 answer);
    void takeQuery(i32 answer);
    void takePage(i32 answer);
    void complete(bool succeeded);

    CardSlot slots[platform::cards::ports];
    Command command;
    CardSlot* changeCheck = nullptr;  // the slot that was asked whether its card has changed
    int nextProbe = 0;
    int openFiles = 0;
    Result result = Result::Succeeded;
    platform::cards::Entry page[18] = {};
};

// While this exists, the frame doesn't poll the card: the guard's owner does.
class CardPollingGuard {
public:
    explicit CardPollingGuard(MemoryCard& guarded) : card(guarded) { PolledDevice::Suspend(&card); }
    ~CardPollingGuard() { PolledDevice::Resume(&card); }
    CardPollingGuard(const CardPollingGuard&) = delete;
    CardPollingGuard& operator=(const CardPollingGuard&) = delete;

protected:
    MemoryCard& card;
};

// The answer to a request that was just made; "refused" when it wasn't accepted.
i32 awaitCard(bool accepted);

}  // namespace corvanta
