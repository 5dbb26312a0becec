#include "online/protocol/packet.h"

#include <utility>

namespace corvanta::protocol {
namespace {

template <class... Kinds>
bool readMessage(FieldReader& reader, std::variant<Kinds...>& message) {
    using Read = void (*)(FieldReader&, std::variant<Kinds...>&);
    static constexpr Read reads[] = {
        [](FieldReader& from, std::variant<Kinds...>& into) { from(into.template emplace<Kinds>()); }...};

    if (reader.atEnd())
        return false;
    u8 kind;
    reader(kind);
    if (kind < std::size(reads))
        reads[kind](reader, message);
    else
        reader.fail();
    return reader.ok();
}

}  // namespace

bool PacketWriter::addMessage(const auto& message) {
    FieldWriter writer({buffer.data() + used, buffer.size() - used});
    std::visit([&](const auto& body) { writer(u8(message.index()), body); }, message);
    if (writer.ok())
        used += writer.size();
    return writer.ok();
}

bool PacketWriter::add(const ToServer& message) { return addMessage(message); }
bool PacketWriter::add(const ToGame& message) { return addMessage(message); }

bool PacketReader::next(ToServer& message) { return readMessage(reader, message); }
bool PacketReader::next(ToGame& message) { return readMessage(reader, message); }

const char* refusalText(Refusal reason) {
    constexpr const char* texts[] = {"no server", "server password", "logon", "server key", "version",
                                     "clock",     "frame rate",      "full",  "closed",     "no session"};
    static_assert(std::size(texts) == size_t(Refusal::Count));
    return texts[size_t(reason)];
}

Refusal refusalFor(platform::net::Ending ending) {
    using platform::net::Ending;
    switch (ending) {
        case Ending::ServerKey:
            return Refusal::ServerKey;
        case Ending::Version:
            return Refusal::Version;
        case Ending::Clock:
            return Refusal::Clock;
        case Ending::Full:
            return Refusal::Full;
        default:
            return Refusal::NoServer;
    }
}

}  // namespace corvanta::protocol
