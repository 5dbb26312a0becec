#pragma once

#include "online/protocol/messages.h"
#include "platform/link.h"

namespace corvanta::protocol {

// Messages that are sent together, one after the other.
class PacketWriter {
public:
    // False, with nothing added, when the packet is full or a field too long.
    bool add(const ToServer& message);
    bool add(const ToGame& message);

    std::span<const u8> bytes() const { return std::span(buffer).first(used); }
    bool empty() const { return used == 0; }
    void clear() { used = 0; }

private:
    bool addMessage(const auto& message);

    std::array<u8, platform::net::maxPacketBytes> buffer;
    size_t used = 0;
};

// `while (reader.next(message)) std::visit(...)`; a sender of malformed packets is disconnected. Lengths,
// counts and enums are checked here, ids by the receiver.
class PacketReader {
public:
    explicit PacketReader(std::span<const u8> packet) : reader(packet) {}

    bool next(ToServer& message);
    bool next(ToGame& message);
    bool malformed() const { return !reader.ok(); }

private:
    FieldReader reader;
};

Refusal refusalFor(platform::net::Ending ending);  // of a link that ended before the logon was answered

}  // namespace corvanta::protocol
