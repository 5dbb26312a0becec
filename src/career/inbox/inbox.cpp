#include "career/inbox/inbox.h"

#include <algorithm>

#include "career/career_calendar.h"
#include "career/inbox/communications.h"

namespace corvanta {
namespace {

using Message = std::unique_ptr<Communication>;

bool isContract(const Message& message) { return message->subject == InfoJobContract; }

std::span<const CommunicationRecord> recordsInUse(const InboxBlock& block) {
    return {block.records, std::ranges::find(block.records, InfoNone, &CommunicationRecord::subject)};
}

}  // namespace

bool InboxBlock::IsValid() const {
    return std::ranges::all_of(recordsInUse(*this), [](const CommunicationRecord& record) {
        const Message message = Communication::FromRecord(record);
        return message && message->isInRange();
    });
}

Inbox* Inbox::Get() { return &Communications::instance(); }

void Inbox::Clear() {
    for (List& list : lists)
        list.clear();
}

void Inbox::StartCareer() {
    using enum CommunicationFields::Key;
    const CareerCalendar& calendar = CareerCalendar::Get();
    const CareerEvent* const test = calendar.CurrentEvent();

    CommunicationFields invitation;
    invitation.sender = careerSender;
    invitation.set(SubjectKey, InfoTakeTest);
    invitation.set(MessageKey, 1);
    invitation.set(DateKey, test ? calendar.today.DaysUntil(test->date) : 0);
    Clear();
    Add(Communication::Create(invitation));
    current = 0;
}

// Doesn't use Add, which would reverse the messages of each day.
void Inbox::Load(const InboxBlock& block) {
    Clear();
    current = block.current;
    format = block.format;
    for (const CommunicationRecord& record : recordsInUse(block))
        if (Message message = Communication::FromRecord(record))
            lists[ListFor(*message)].push_back(std::move(message));
}

void Inbox::Save(InboxBlock& block) const {
    block = {{}, current, format};
    int count = 0;
    for (const List& list : lists)
        for (const Message& message : list)
            if (count < InboxBlock::capacity)
                message->writeRecord(block.records[count++]);
}

int Inbox::ListFor(Communication& message) const {
    if (message.format != Fax)
        message.format = Email;
    return message.date > CareerCalendar::Get().today ? pendingList : message.format;
}

void Inbox::Add(std::unique_ptr<Communication> message) {
    const int which = ListFor(*message);
    const auto follows = [&](const Message& other) {
        return which == pendingList ? other->date >= message->date : other->date <= message->date;
    };
    const auto place = std::ranges::find_if(lists[which], follows);
    lists[which].insert(place, std::move(message));
    if (which != pendingList)
        format = which;
}

int Inbox::FlushPending() {
    List& pending = lists[pendingList];
    int delivered = 0;
    for (; !pending.empty() && pending.front()->date <= CareerCalendar::Get().today; ++delivered) {
        Add(std::move(pending.front()));
        pending.erase(pending.begin());
    }
    return delivered;
}

void Inbox::Delete(int index) {
    if (List* const list = AddressedList(); list && index >= 0 && index < int(list->size()))
        list->erase(list->begin() + index);
}

void Inbox::DeletePending() {
    format = Fax;
    std::erase_if(lists[Fax], isContract);
    lists[pendingList].clear();
}

void Inbox::Invalidate() {
    for (const int which : {Email, Fax})
        for (const Message& message : lists[which])
            if (message->isExpired())
                message->valid = 0;
}

Communication* Inbox::GetCommunication(int index) {
    const List* const list = AddressedList();
    const int size = list ? int(list->size()) : 0;
    current = size == 0 || index > size ? -1 : index;
    return index >= 0 && index < size ? (*list)[size_t(index)].get() : nullptr;
}

std::optional<Contract> Inbox::ContractIn(int index) {
    const Communication* const message = GetCommunication(index);
    return message ? message->offeredContract() : std::nullopt;
}

int Inbox::Count(int which) const {
    if (which == AnyCommunication)
        return Count(Email) + Count(Fax) + int(lists[pendingList].size());
    return which == Email || which == Fax ? int(lists[which].size()) : 0;
}

int Inbox::CountUnread(int which) const {
    if (which == AnyCommunication)
        return CountUnread(Email) + CountUnread(Fax);
    if (which != Email && which != Fax)
        return 0;
    return int(std::ranges::count(lists[which], 0, &Communication::read));
}

int Inbox::LatestFormat() {
    const List &emails = lists[Email], &faxes = lists[Fax];
    format = !faxes.empty() && (emails.empty() || emails.front()->date < faxes.front()->date) ? Fax : Email;
    return format;
}

bool Inbox::NeedsReading() const {
    return std::ranges::any_of(lists[Email], &Communication::needsReading) ||
           std::ranges::any_of(lists[Fax], &Communication::needsReading);
}

bool Inbox::ContractExpiringToday() const {
    const auto startsLater = [](const Message& message) {
        return isContract(message) && !message->isExpired() && !message->startsToday();
    };
    return lists[pendingList].empty() && std::ranges::any_of(lists[Fax], &Communication::startsToday) &&
           std::ranges::none_of(lists[Fax], startsLater);
}

int Inbox::CountContractsPending() const {
    const auto isOpen = [](const Message& message) { return isContract(message) && !message->isExpired(); };
    return int(std::ranges::count_if(lists[pendingList], isContract) +
               std::ranges::count_if(lists[Fax], isOpen));
}

}  // namespace corvanta
