#pragma once

#include <vector>

#include "career/inbox/communication.h"

namespace corvanta {

// All that is saved of the inbox.
struct InboxBlock {
    static constexpr int capacity = 100;

    CommunicationRecord records[capacity];  // the first one without a subject ends the list
    i32 current = 0, format = 0;

    bool IsValid() const;
};
static_assert(sizeof(InboxBlock) == 10808);

// The player's e-mails and faxes, the newest first, and those whose day is still to come. An index counts
// from 0 in the list that `format` names.
class Inbox {
public:
    static Inbox* Get();

    void Clear();
    void StartCareer();  // with the invitation to the first test
    void Load(const InboxBlock& block);
    void Save(InboxBlock& block) const;  // messages beyond its capacity are lost

    void Add(std::unique_ptr<Communication> message);
    int FlushPending();  // delivers the messages that are due, and returns their number
    void Delete(int index);
    void DeletePending();  // and the faxed contracts, too
    void Invalidate();     // the messages that have expired

    Communication* GetCommunication(int index);     // null when there is none; sets current
    std::optional<Contract> ContractIn(int index);  // sets current, too
    int Count(int which) const;                     // AnyCommunication: with the pending ones
    int CountUnread(int which) const;               // AnyCommunication: without them
    int LatestFormat();                             // also becomes the format
    bool IsLast(int index) const { return index == Count(format) - 1; }
    bool NeedsReading() const;
    bool ContractExpiringToday() const;  // and no other contract will follow
    int CountContractsPending() const;

    i32 current = -1;
    i32 format = Email;  // or Fax, or AnyCommunication for the pending ones

private:
    using List = std::vector<std::unique_ptr<Communication>>;
    static constexpr int pendingList = AnyCommunication;

    List* AddressedList() { return format >= Email && format <= pendingList ? &lists[format] : nullptr; }
    int ListFor(Communication& message) const;

    List lists[3];  // e-mails, faxes, and the pending ones with the earliest first
};

}  // namespace corvanta
