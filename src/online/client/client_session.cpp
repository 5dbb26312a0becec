#include <cstdio>
#include <cstring>
#include <utility>

#include "online/client/online_client.h"
#include "platform/rationed_print.h"

namespace corvanta {
namespace {

constexpr u64 entryMicroseconds = 9'500'000;  // so that a failure is reported within 10 s
constexpr u64 retryMicroseconds = 500'000;
constexpr size_t ghostHeaderBytes = 12;

bool isPlayable(const protocol::SessionSetup& setup) {
    return (setup.kind == protocol::timeAttackKind || setup.kind == protocol::raceKind) &&
           setup.frameRate > 0;
}

}  // namespace

// ---- Entering and leaving

void OnlineClient::Create(const protocol::SessionSetup& setup) {
    if (!IsConnected())
        return;
    BeginEntering();
    channel.Send(protocol::CreateSession{setup});
}

void OnlineClient::Join(StringRef name, u8 frameRate) {
    if (!IsConnected())
        return;
    BeginEntering();
    entry.join = {std::string_view(name), frameRate};
    channel.Send(*entry.join);
}

void OnlineClient::BeginEntering() {
    Reset();
    stage = Stage::Entering;
    refusal.reset();
    entry.join.reset();
    entry.refusedAt.reset();
    deadline = channel.transport->Microseconds() + entryMicroseconds;
}

void OnlineClient::CheckDeadlines() {
    if (!IsBusy())
        return;
    const bool isOver = channel.transport->Microseconds() >= deadline;
    if (stage == Stage::Connecting) {
        if (isOver)
            LoseConnection(NetworkSystem::C_Failed);
    } else if (isOver) {
        Leave();
        Refuse(entry.join ? protocol::Refusal::NoSession : protocol::Refusal::NoServer);
    } else if (entry.refusedAt && HasPassed(entry.refusedAt, retryMicroseconds)) {
        entry.refusedAt.reset();
        channel.Send(*entry.join);
    }
}

bool OnlineClient::Take(const protocol::Refused& message) {
    if (stage == Stage::Connecting) {
        Close(Stage::Offline);
        Refuse(message.reason);
    } else if (entry.abandoned > 0) {
        entry.abandoned--;
    } else if (stage != Stage::Entering) {
        return false;
    } else if (entry.join && message.reason == protocol::Refusal::NoSession) {
        entry.refusedAt = Microseconds();
    } else {
        stage = Stage::Online;
        Refuse(message.reason);
    }
    return true;
}

bool OnlineClient::Take(const protocol::Entered& message) {
    if (entry.abandoned > 0) {
        entry.abandoned--;
        return true;
    }
    if (stage != Stage::Entering || !isPlayable(message.setup))
        return false;
    const u32 ownId = roster[Roster::self].globalId;
    for (const protocol::Member& member : message.members) {
        if (member.id != ownId && !roster.Add(member))
            return false;
    }
    if (message.master != noClient && !(protocol::isClientId(message.master) && roster.Has(message.master)))
        return false;

    stage = Stage::InSession;
    session = {message.setup, message.creator == ownId, message.started, message.master, true};
    entry.unannounced = true;
    clocks.sessionTime.Begin(clocks.arrival, message.sessionMicroseconds);
    clocks.reported = clocks.slowest = message.sessionMicroseconds;
    clocks.pingedAt.reset();
    std::printf("online: in session %s\n", message.setup.name.c_str());
    TakeInSession(protocol::MasterIs{message.master});
    return true;
}

void OnlineClient::Leave() {
    if (stage != Stage::Entering && !InSession())
        return;
    if (stage == Stage::Entering && !entry.refusedAt)
        entry.abandoned++;
    stage = Stage::Online;
    ForgetSession();
    channel.Send(protocol::LeaveSession{});
    channel.Flush();
}

void OnlineClient::ForgetSession() {
    session = {};
    entry.unannounced = false;
    roster.RemoveOthers();
    objects.Clear();
    streams.Clear();
    community.Cancel();
}

void OnlineClient::Reset() {
    if (std::exchange(entry.observed, false))
        observer->OnLeft();
    Leave();
    handler = nullptr;
}

// ---- In a session

void OnlineClient::ClaimMaster() {
    if (InSession())
        channel.Send(protocol::ClaimMaster{});
}

void OnlineClient::SendMail(u32 receiver, protocol::MailKind kind, std::span<const u8> bytes) {
    const u32 globalId = roster.GlobalId(receiver);
    if (InSession() && globalId != noClient)
        channel.Send(protocol::SendMail{u16(globalId), kind, bytes});
}

// Messages of a session that the game has left may still arrive, and are dropped.
bool OnlineClient::Dispatch(const protocol::ToGame& message) {
    return std::visit(
        [&](const auto& body) {
            if constexpr (requires { Take(body); })
                return Take(body);
            else if (!InSession())
                return IsConnected();
            else if constexpr (requires { objects.Receive(body); })
                objects.Receive(body);
            else if constexpr (requires { streams.Receive(body); })
                streams.Receive(body);
            else if constexpr (requires { community.Receive(body); })
                community.Receive(body);
            else
                TakeInSession(body);
            return true;
        },
        message);
}

bool OnlineClient::Take(const protocol::MemberJoined& message) {
    if (!InSession())
        return IsConnected();
    if (!roster.Add(message.member))
        return false;
    platform::printRationed("online: %s joined\n", message.member.name.c_str());
    if (handler)
        handler->OnClientJoined(roster.LocalId(message.member.id));
    return true;
}

void OnlineClient::TakeInSession(const protocol::MemberLeft& message) {
    const u32 client = OtherMember(message.id);
    if (client == noClient)
        return;
    platform::printRationed("online: %s left\n", roster[client].name.text);
    session.lastLeaver = roster[client].name;
    session.leftAt = SessionSeconds();
    if (handler)
        handler->OnClientLeft(client);
    roster.Remove(client);
    if (session.master == message.id)
        session.master = noClient;
}

void OnlineClient::TakeInSession(const protocol::MemberPing& message) {
    if (ClientRecord* const member = roster.Find(OtherMember(message.id)))
        member->ping = f32(message.roundTripMs) / 1000;
}

// Before the start no mode elects a master: all games claim the role, and the one that gets it is the host
// from then on.
void OnlineClient::TakeInSession(const protocol::MasterIs& message) {
    if (!protocol::isClientId(message.id) || !roster.Has(message.id)) {
        session.master = noClient;
        if (!session.started)
            ClaimMaster();
        return;
    }
    const bool isNew = std::exchange(session.master, message.id) != message.id;
    if (!session.started && IsMaster())
        session.created = true;
    if (isNew && handler)
        handler->OnMasterChanged(roster.LocalId(message.id));
}

void OnlineClient::TakeInSession(const protocol::SessionStarted&) { session.started = true; }

void OnlineClient::TakeInSession(const protocol::SessionClock& message) {
    clocks.slowest = message.microseconds;
}

// The server passes on whatever a member sends, so mail that is too short isn't the server's fault.
void OnlineClient::TakeInSession(const protocol::Mail& message) {
    const u32 sender = protocol::isClientId(message.sender) ? roster.LocalId(message.sender) : noClient;
    const u32 size = u32(message.bytes.size());
    if (sender == noClient || size < sizeof(u32))
        return;
    alignas(16) u8 bytes[protocol::maxPayloadBytes];
    std::ranges::copy(message.bytes, bytes);

    if (message.kind == protocol::MailKind::LobbyStatus) {
        i32& status = roster.Find(sender)->status;
        std::memcpy(&status, bytes, sizeof status);
        if (handler)
            handler->OnClientStatus(sender, status);
    } else if (handler && message.kind == protocol::MailKind::Message) {
        handler->OnMessage(sender, bytes, size);
    } else if (handler && size >= ghostHeaderBytes) {
        handler->OnGhostData(sender, bytes, size);
    }
}

u32 OnlineClient::OtherMember(protocol::ClientId id) const {
    const u32 client = protocol::isClientId(id) ? roster.LocalId(id) : noClient;
    return client == Roster::self ? noClient : client;
}

}  // namespace corvanta
