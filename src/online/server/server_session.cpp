#include "online/server/server_session.h"

namespace corvanta {

using namespace protocol;

SessionEntry ServerSession::entry() const {
    return {setup, u8(members.seats.size()), !isClosed(), raceState};
}

std::optional<Refusal> ServerSession::refusal(u8 frameRate) const {
    if (frameRate != setup.frameRate)
        return Refusal::FrameRate;
    if (isClosed())
        return Refusal::Closed;
    if (members.seats.size() >= setup.places)
        return Refusal::Full;
    return {};
}

void ServerSession::enter(const Member& member, Connection& connection) {
    if (isEmpty())
        members.creator = members.master = member.id;
    members.sendToAll(MemberJoined{member});
    members.seats.push_back({member, &connection, microseconds});

    Entered entered = {setup, members.creator, members.master, started, microseconds};
    for (const SessionMembers::Seat& seat : members.seats)
        entered.members.add(seat.member);
    connection.send(entered);
}

void ServerSession::leave(ClientId id) {
    std::erase_if(members.seats, [id](const SessionMembers::Seat& seat) { return seat.member.id == id; });
    objects.forget(id);
    streams.forget(id);
    members.sendToAll(MemberLeft{id});
    if (members.creator == id)
        members.creator = nobody;
    if (members.master == id) {
        members.master = nobody;
        members.sendToAll(MasterIs{nobody});
    }
}

void ServerSession::sendToAll(const ToGame& message, ClientId except) { members.sendToAll(message, except); }

void ServerSession::report(ClientId id, u64 steppedTime) {
    constexpr u64 latest = u64(1) << 48;  // nine years, and far from where sums overflow
    members.find(id)->reportedTime = std::min(steppedTime, latest);
}

u64 ServerSession::followSlowest() {
    const u64 slowest = std::ranges::min(members.seats, {}, &SessionMembers::Seat::reportedTime).reportedTime;
    const u64 passed = std::max(slowest, microseconds) - microseconds;
    microseconds += passed;
    return passed;
}

void ServerSession::handle(ClientId sender, const StartSession&) {
    if (!members.isHost(sender))
        return;
    started = true;
    members.sendToAll(SessionStarted{});
}

void ServerSession::handle(ClientId sender, const ClaimMaster&) {
    if (members.master != nobody)
        return members.send(sender, MasterIs{members.master});
    members.master = sender;
    members.sendToAll(MasterIs{sender});
}

// No host leads a time attack, so every member may post its state.
void ServerSession::handle(ClientId sender, const PostRaceState& message) {
    if (setup.kind == timeAttackKind || members.isHost(sender))
        raceState = message.text;
}

void ServerSession::handle(ClientId sender, const SendMail& message) {
    const Mail mail = {sender, message.kind, message.bytes};
    if (message.receiver == allPlayers)
        members.sendToAll(mail, sender);
    else
        members.send(message.receiver, mail);
}

}  // namespace corvanta
