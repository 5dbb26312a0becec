#include "saves/card/memory_card.h"

#include <span>
#include <utility>

namespace corvanta {
namespace {

namespace cards = platform::cards;
using SlotState = CardSlot::State;

constexpr i32 directoriesOnAPage = 16;

bool isPort(int slot) { return slot >= 0 && slot < cards::ports; }

}  // namespace

i32 awaitCard(bool accepted) {
    i32 answer = cards::refused;
    if (accepted)
        cards::sync(cards::Wait::Block, &answer);
    return answer;
}

void MemoryCard::Poll() {
    if (openFiles > 0)
        return;
    if (changeCheck || command.card)
        step(cards::Wait::Poll);
    else
        probe();
}

SlotState MemoryCard::getSlotState(int slot) const {
    return isPort(slot) ? slots[slot].state : SlotState::Absent;
}

int MemoryCard::getFreeClusters(int slot) const {
    return getSlotState(slot) == SlotState::Ready ? slots[slot].freeClusters : 0;
}

void MemoryCard::detectAgain() {
    finishRequests();
    for (CardSlot& card : slots)
        card.state = SlotState::Unknown;
}

void MemoryCard::queueFormat(int slot) { queue(slot, Operation::Format, ""); }
void MemoryCard::queueListDirectories(int slot, Strings* into) {
    queue(slot, Operation::ListDirectories, "/*", into);
}
void MemoryCard::queueListFiles(int slot, Strings* into) { queue(slot, Operation::ListFiles, "*", into); }
void MemoryCard::queueMakeDirectory(int slot, StringRef name) { queue(slot, Operation::MakeDirectory, name); }
void MemoryCard::queueChangeDirectory(int slot, StringRef name) {
    queue(slot, Operation::ChangeDirectory, name);
}
void MemoryCard::queueDelete(int slot, StringRef name) { queue(slot, Operation::Delete, name); }

bool MemoryCard::hasNoFreeEntries(int slot, StringRef path) {
    finishRequests();
    return awaitCard(cards::freeEntries(slot, 0, String(path).text)) == 0;
}

void MemoryCard::queue(int slot, Operation operation, StringRef name, Strings* names) {
    finishRequests();
    if (getSlotState(slot) != (operation == Operation::Format ? SlotState::Unformatted : SlotState::Ready)) {
        result = Result::Failed;
        return;
    }
    slots[slot].state = SlotState::Busy;
    command = {.card = &slots[slot], .operation = operation, .names = names, .name = name};
    result = Result::InProgress;
}

void MemoryCard::probe() {
    CardSlot& card = slots[nextProbe];
    nextProbe = (nextProbe + 1) % cards::ports;
    if (card.state == SlotState::Unknown) {
        card.state = SlotState::Busy;
        command = {.card = &card};
        command.issued = issue();
    } else if (cards::info(card.port, card.slot, nullptr, nullptr, nullptr)) {
        changeCheck = &card;
    }
}

void MemoryCard::finishRequests() {
    while (changeCheck || command.card)
        step(cards::Wait::Block);
}

void MemoryCard::step(cards::Wait wait) {
    if (!changeCheck && !command.issued) {
        command.issued = issue();
        if (!command.issued)
            complete(false);
        return;
    }
    i32 answer = 0;
    if (!cards::sync(wait, &answer))
        return;
    if (changeCheck)
        takeChange(answer);
    else if (command.operation == Operation::Query)
        takeQuery(answer);
    else if (command.names)
        takePage(answer);
    else
        complete(answer == 0);
}

bool MemoryCard::issue() {
    CardSlot& card = *command.card;
    const char* const name = command.name.text;
    switch (command.operation) {
        case Operation::Query:
            return cards::info(card.port, card.slot, &card.type, &card.freeClusters, &card.formatted);
        case Operation::Format:
            return cards::format(card.port, card.slot);
        case Operation::ListDirectories:
            return cards::list(card.port, card.slot, name, command.page, directoriesOnAPage, page);
        case Operation::ListFiles:
            return cards::list(card.port, card.slot, name, command.page, i32(std::size(page)), page);
        case Operation::ChangeDirectory:
            return cards::changeDirectory(card.port, card.slot, name);
        case Operation::MakeDirectory:
            return cards::makeDirectory(card.port, card.slot, name);
        case Operation::Delete:
            return cards::remove(card.port, card.slot, name);
    }
    return false;
}

void MemoryCard::takeChange(i32 answer) {
    if (answer != cards::sameCard)
        changeCheck->state = answer == cards::noCard ? SlotState::Absent : SlotState::Unknown;
    changeCheck = nullptr;
}

void MemoryCard::takeQuery(i32 answer) {
    if (answer == cards::anotherCard || answer == cards::notFormatted) {  // exchanged: ask the new one
        command.issued = issue();
        return;
    }
    CardSlot& card = *std::exchange(command.card, nullptr);
    if (answer != cards::sameCard || card.type != cards::memoryCardType)
        card.state = SlotState::Absent;
    else
        card.state = card.formatted ? SlotState::Ready : SlotState::Unformatted;
}

void MemoryCard::takePage(i32 answer) {
    if (answer <= 0)
        return complete(answer == 0);
    for (const cards::Entry& entry : std::span(page, size_t(answer))) {
        if (bool(entry.attributes & cards::Entry::directory) ==
            (command.operation == Operation::ListDirectories))
            command.names->append(entry.name);
    }
    ++command.page;
    if (!issue())
        complete(false);
}

void MemoryCard::complete(bool succeeded) {
    const bool isSameCard = succeeded && command.operation != Operation::Format;
    std::exchange(command.card, nullptr)->state = isSameCard ? SlotState::Ready : SlotState::Unknown;
    result = succeeded ? Result::Succeeded : Result::Failed;
}

}  // namespace corvanta
