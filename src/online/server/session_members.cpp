#include "online/server/session_members.h"

namespace corvanta {

SessionMembers::Seat* SessionMembers::find(protocol::ClientId id) {
    const auto found = std::ranges::find(seats, id, [](const Seat& seat) { return seat.member.id; });
    return found == seats.end() ? nullptr : &*found;
}

void SessionMembers::send(protocol::ClientId receiver, const protocol::ToGame& message,
                          Connection::Channel channel) {
    if (Seat* const seat = find(receiver))
        seat->connection->send(message, channel);
}

void SessionMembers::sendToAll(const protocol::ToGame& message, protocol::ClientId except) {
    for (const Seat& seat : seats)
        if (seat.member.id != except)
            seat.connection->send(message);
}

}  // namespace corvanta
