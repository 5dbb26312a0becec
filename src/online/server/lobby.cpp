#include <utility>

#include "online/server/server_rules.h"

namespace corvanta {

using namespace protocol;

constexpr u32 longestLapMs = 3'600'000;

void ServerRules::handle(Client& client, const Ping& message) {
    ServerSession* const session = client.session;
    client.connection.send(Pong{message.sent, session != nullptr, session ? session->time() : 0});
    if (session)
        session->sendToAll(MemberPing{client.member.id, message.roundTripMs}, client.member.id);
}

void ServerRules::handle(Client& client, const ListSessions&) {
    SessionList list;
    for (const ServerSession& session : sessions)
        if (!session.isEmpty())
            list.sessions.add(session.entry());
    client.connection.send(list);
}

void ServerRules::handle(Client& client, const CreateSession& message) {
    leaveSession(client);
    SessionSetup chosen = message.setup;
    const bool isKnownKind = chosen.kind == timeAttackKind || chosen.kind == raceKind;
    const bool isKnownRate = chosen.frameRate == 50 || chosen.frameRate == 60;
    if (!isKnownKind || !isKnownRate ||
        chosen.track >= maxTracks)  // else an account could store any number of times
        return refuseSession(client, Refusal::NoSession);
    const auto empty = std::ranges::count_if(sessions, &ServerSession::isEmpty);
    if (sessions.size() - empty == maxSessions)
        return refuseSession(client, Refusal::Full);

    const SessionName given = chosen.name.trimmed(),
                      wanted = given.empty() ? client.member.name.view() : given;
    const auto hasName = [&](const ServerSession& other) {
        return !other.isEmpty() && other.name() == chosen.name;
    };
    chosen.name = wanted;
    for (int number = 2; std::ranges::any_of(sessions, hasName); number++)
        chosen.name = store::numbered(wanted, number);
    chosen.places = std::clamp<u8>(chosen.places, 1, maxMembers);
    enterSession(client, sessions.emplace_back(chosen));
}

void ServerRules::handle(Client& client, const JoinSession& message) {
    leaveSession(client);
    Refusal reason = Refusal::NoSession;
    for (ServerSession& session : sessions) {
        if (session.isEmpty() || (!message.name.empty() && message.name != session.name()))
            continue;
        const std::optional<Refusal> refusal = session.refusal(message.frameRate);
        if (!refusal)
            return enterSession(client, session);
        if (!message.name.empty() || refusal != Refusal::Closed)  // without a name, only open ones count
            reason = *refusal;
    }
    refuseSession(client, reason);
}

void ServerRules::refuseSession(Client& client, Refusal reason) {
    client.connection.send(Refused{reason});
    if (reason != Refusal::NoSession)  // a game that waits for a session keeps asking
        output.print(client.description() + " refused: " + refusalText(reason));
}

void ServerRules::enterSession(Client& client, ServerSession& session) {
    client.session = &session;
    session.enter(client.member, client.connection);
    if (setup.stepped)
        client.connection.hurry();  // the session's time waits for this game's first report
    ask(client, store::FindBest{session.course()});
}

void ServerRules::leaveSession(Client& client) {
    client.ghost = {};
    if (ServerSession* const session = std::exchange(client.session, nullptr))
        session->leave(client.member.id);
}

void ServerRules::handle(Client& client, const ListBestTimes& message) {
    ask(client, store::ListTimes{{message.track, message.frameRate}});
}

void ServerRules::conclude(Client* client, const store::ListTimes& list) {
    if (client)
        client->connection.send(list.times);
}

void ServerRules::handle(Client& client, const FetchWorldGhost&) {
    if (client.session)
        ask(client, store::FindBest{client.session->course(), true});
}

void ServerRules::conclude(Client* client, const store::FindBest& find) {
    if (!client || !client->session || client->session->course() != find.course)
        return;
    if (find.withGhost)
        client->connection.send(WorldGhost{find.best, {find.ghost}});
    else
        client->connection.send(WorldBest{find.best});
}

void ServerRules::handle(Client& client, const PostGhost& message) {
    const bool kept = client.session && client.account != store::noAccount;
    if (kept)
        client.ghost.assign(message.bytes.begin(), message.bytes.end());
    client.connection.send(GhostPosted{kept});
}

void ServerRules::handle(Client& client, const PostLapTime& message) {
    std::vector<u8> ghost = std::exchange(client.ghost, {});
    if (message.milliseconds < shortestLapMs)
        return drop(client, "sent an impossible lap time");
    if (!client.session || client.account == store::noAccount || message.milliseconds > longestLapMs)
        return client.connection.send(LapTimePosted{false});
    ask(client, store::PostTime{client.session->course(),
                                client.account,
                                {client.member.name, message.milliseconds},
                                std::move(ghost)});
}

void ServerRules::conclude(Client* client, const store::PostTime& post) {
    for (ServerSession& session : sessions)
        if (post.isWorldBest && session.course() == post.course)
            session.sendToAll(WorldBest{post.time});
    if (client)
        client->connection.send(LapTimePosted{post.stored});
}

}  // namespace corvanta
