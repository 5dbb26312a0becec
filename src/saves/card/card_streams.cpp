#include "saves/card/card_streams.h"

#include <algorithm>
#include <utility>

namespace corvanta {

namespace cards = platform::cards;

CardFileHandle::CardFileHandle(MemoryCard& device, int slot, StringRef filePath, cards::Mode mode)
    : card(device), port(slot), path(filePath) {
    card.finishRequests();
    number = awaitCard(cards::open(port, 0, path.text, mode));
    card.openFiles += isOpen();
}

CardFileHandle::CardFileHandle(CardFileHandle&& other) noexcept
    : card(other.card),
      port(other.port),
      path(std::move(other.path)),
      number(std::exchange(other.number, -1)) {}

CardFileHandle::~CardFileHandle() {
    if (!isOpen())
        return;
    awaitCard(cards::close(number));
    --card.openFiles;
}

MCInput::MCInput(CardFileHandle opened) : file(std::move(opened)) {
    const int end = awaitCard(cards::seek(file, 0, cards::fromEnd));
    failure = end < 0 || awaitCard(cards::seek(file, 0, cards::fromStart)) != 0;
    size = failure ? 0 : end;
}

int MCInput::read(void* buffer, int count) {
    if (failure)
        return 0;
    const int arrived = std::max(awaitCard(cards::read(file, buffer, count)), 0);
    failure = arrived != count;
    position += arrived;
    return arrived;
}

int MCInput::seek(int offset, Seek mode) {
    position = boundedSeek(offset, mode, position, size);
    if (awaitCard(cards::seek(file, position, cards::fromStart)) != position)
        failure = 1;
    return position;
}

MCOutput::MCOutput(CardFileHandle opened, int offset) : file(std::move(opened)) {
    failure = offset != 0 && awaitCard(cards::seek(file, offset, cards::fromStart)) != offset;
}

int MCOutput::write(const void* data, int count) {
    if (failure)
        return 0;
    const int taken = std::max(awaitCard(cards::write(file, data, count)), 0);
    failure = taken != count;
    total += taken;
    return taken;
}

MemoryCard::Source::Source(MemoryCard& device, int cardSlot, StringRef pathPrefix, StringRef name)
    : card(device), slot(cardSlot), prefix(pathPrefix), reading(*this, name), writing(*this, name) {}

std::unique_ptr<Input> MemoryCard::Source::openForReading(StringRef path) {
    if (platform::kernel::current() != thread)
        return nullptr;
    CardFileHandle file(card, slot, String(prefix, path), cards::forReading);
    return file.isOpen() ? std::make_unique<MCInput>(std::move(file)) : nullptr;
}

std::unique_ptr<Output> MemoryCard::Source::openForWriting(StringRef path, cards::Mode mode, int offset) {
    if (platform::kernel::current() != thread)
        return nullptr;
    CardFileHandle file(card, slot, String(prefix, path), mode);
    return file.isOpen() ? std::make_unique<MCOutput>(std::move(file), offset) : nullptr;
}

String MemoryCard::Source::describe() const {
    return {"MemoryCard::Source (", card.slots[slot].describe(), ":", prefix, ")"};
}

}  // namespace corvanta
