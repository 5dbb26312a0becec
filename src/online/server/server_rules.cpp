#include "online/server/server_rules.h"

namespace corvanta {
namespace {

using namespace protocol;

constexpr u64 logonMicroseconds = 5'000'000;
constexpr int maxOpenJobs = 32;  // of one game

template <class... Kinds>
bool isOneOf(const ToServer& message) {
    return (std::holds_alternative<Kinds>(message) || ...);
}

// About how many bytes each other member of a session gets because of a member's message.
size_t heardBytes(const ToServer& message) {
    constexpr size_t head = 32;  // of a packet, or its share of one
    if (!isOneOf<Ping, CreateSession, JoinSession, LeaveSession, StartSession, ClaimMaster, SendMail,
                 PublishObject, WriteObject, WriteStream>(message))
        return 0;
    const auto payload = [](const auto& body) -> size_t {
        if constexpr (requires { body.bytes; })
            return body.bytes.size();
        return 0;
    };
    return head + std::visit(payload, message);
}

// What must be known of a packet before it is delayed.
struct Survey {
    explicit Survey(std::span<const u8> packet) {
        PacketReader reader(packet);
        for (ToServer message; reader.next(message); messages++) {
            if (const auto* const clock = std::get_if<ClockReport>(&message)) {
                report = clock->microseconds;
            } else if (isOneOf<LeaveSession, CreateSession, JoinSession>(message)) {
                changesSession = true;
                report.reset();
            }
        }
        malformed = reader.malformed() || messages == 0;
    }

    size_t messages = 0;
    bool malformed = false;
    bool changesSession = false;
    std::optional<u64> report;
};

}  // namespace

std::string ServerRules::Client::description() const {
    const std::string from = platform::net::addressText(address).c_str();
    return stage == Stage::LoggedOn ? std::string(member.name.view()) + " (" + from + ")" : from;
}

ServerRules::Client* ServerRules::find(PeerId peer) {
    const auto found = std::ranges::find(clients, peer, &Client::peer);
    return found == clients.end() ? nullptr : &*found;
}

void ServerRules::connect(PeerId peer, u32 address, std::span<const u8> identity) {
    clients.emplace_back(output, peer, address, identity, setup.impairment);
}

void ServerRules::receive(PeerId peer, platform::net::Channel channel, std::span<const u8> packet) {
    Client* const client = find(peer);
    if (!client)
        return;
    Connection& connection = client->connection;
    const Survey survey(packet);
    if (survey.malformed) {
        drop(*client, "sent a malformed message");
    } else if (!connection.isWithinLimits(survey.messages, packet.size())) {
        drop(*client, "sent too much");
    } else if (connection.incoming.isClear()) {
        dispatch(*client, packet);
    } else {
        connection.incoming.push(connection.age(), channel, packet);
        // A game that has left sends no more reports, so its time would stand still and this packet never be
        // due.
        if (setup.stepped && survey.changesSession) {
            connection.incoming.hurry();
            dispatchDelayed(*client);
        }
    }
    if (setup.stepped && survey.report && client->session)
        client->session->report(client->member.id, *survey.report);
    settle();
}

void ServerRules::dispatch(Client& client, std::span<const u8> packet) {
    PacketReader reader(packet);
    for (ToServer message; reader.next(message);) {
        if (client.session && !client.session->mayHear(client.address, heardBytes(message)))
            return drop(client, "sent the others too much");
        if (client.stage == Client::Stage::LoggedOn)
            std::visit([&](const auto& body) { handle(client, body); }, message);
        else if (client.stage == Client::Stage::Connected && std::holds_alternative<Logon>(message))
            queueLogon(client, std::get<Logon>(message));
    }
}

void ServerRules::dispatchDelayed(Client& client) {
    for (DelayLine::Packet packet; client.connection.incoming.pop(client.connection.age(), packet);)
        dispatch(client, packet.bytes);
}

void ServerRules::disconnect(PeerId peer, const char* how) {
    Client* const client = find(peer);
    if (!client)
        return;
    client->connection.incoming.hurry();
    dispatchDelayed(*client);
    drop(*client, client->stage == Client::Stage::LoggedOn ? how : "");
    settle();
}

// The next `settle` removes the client.
void ServerRules::drop(Client& client, const std::string& line) {
    if (client.stage == Client::Stage::Gone)
        return;
    if (!line.empty())
        output.print(client.description() + " " + line);
    leaveSession(client);
    client.connection.hurry();
    output.close(client.peer);
    client.stage = Client::Stage::Gone;
}

void ServerRules::ask(Client& client, decltype(store::Job::task) task) {
    if (client.openJobs == maxOpenJobs)
        return drop(client, "asked too much");
    client.openJobs++;
    output.ask({client.peer, std::move(task)});
}

void ServerRules::answer(store::Job job) {
    Client* const client = find(job.peer);
    if (client)
        client->openJobs--;
    std::visit([&](const auto& task) { conclude(client, task); }, job.task);
    settle();
}

void ServerRules::advance(u64 realMicroseconds) {
    const u64 passed = realMicroseconds - realTime.value_or(realMicroseconds);
    realTime = realMicroseconds;
    if (!setup.stepped)
        for (ServerSession& session : sessions)
            session.pass(passed);
    for (Client& client : clients) {
        if (!setup.stepped || !client.session)
            client.connection.pass(passed);
        dispatchDelayed(client);
        if (client.stage == Client::Stage::Connected && client.connection.age() > logonMicroseconds)
            drop(client, "");
    }
    settle();
}

void ServerRules::stepClock(ServerSession& session) {
    const auto isMember = [&](const Client& client) { return client.session == &session; };
    // The store works in real time, so the session's time stands still while a member waits for it.
    if (session.isEmpty() || std::ranges::any_of(clients, [&](const Client& client) {
            return isMember(client) && client.openJobs;
        }))
        return;
    const u64 passed = session.followSlowest();
    if (passed == 0)
        return;
    for (Client& client : clients)
        if (isMember(client))
            client.connection.pass(passed);
    for (Client& client : clients)
        dispatchDelayed(client);
    for (Client& client : clients)
        if (isMember(client))
            client.connection.sendUndelayed(SessionClock{session.time()});
}

void ServerRules::settle() {
    if (setup.stepped)
        for (ServerSession& session : sessions)
            stepClock(session);
    for (Client& client : clients)
        if (const char* const offence = client.session ? client.session->offence(client.member.id) : nullptr)
            drop(client, offence);
    for (Client& client : clients)
        if (client.stage == Client::Stage::Queued && !isCheckingLogon)
            checkLogon(client);
    std::erase_if(clients, [](const Client& client) { return client.stage == Client::Stage::Gone; });
    std::erase_if(sessions, [](const ServerSession& session) { return session.isEmpty(); });
    for (Client& client : clients)
        client.connection.flush();
}

}  // namespace corvanta
