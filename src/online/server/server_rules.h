#pragma once

#include <list>

#include "online/server/logon_limits.h"
#include "online/server/server_session.h"

namespace corvanta {

// The server without sockets, threads or files: packets, the store's answers and the time go in, and all that
// follows from them goes to a ServerOutput before the call returns. It trusts no game.
class ServerRules {
public:
    using PeerId = platform::net::PeerId;

    struct Setup {
        std::string password = {};  // empty: none
        bool stepped = false;
        Impairment impairment = {};
    };

    ServerRules(ServerOutput& world, Setup chosen) : output(world), setup(std::move(chosen)) {}

    // The identity is the link's, which a game signs to log on.
    void connect(PeerId peer, u32 address, std::span<const u8> identity = {});
    void receive(PeerId peer, platform::net::Channel channel, std::span<const u8> packet);
    void disconnect(PeerId peer, const char* how = "left");
    void answer(store::Job job);
    void advance(u64 realMicroseconds);  // starts anywhere, and never goes back

private:
    struct Client {
        enum class Stage { Connected, Queued, Checking, LoggedOn, Gone };

        Client(ServerOutput& output, PeerId id, u32 from, std::span<const u8> ofLink,
               const Impairment& impairment)
            : peer(id),
              address(from),
              identity(ofLink.begin(), ofLink.end()),
              connection(output, id, impairment) {}
        std::string description() const;

        const PeerId peer;
        const u32 address;
        const std::vector<u8> identity;
        Connection connection;
        Stage stage = Stage::Connected;
        struct Credentials {
            bool knowsServerPassword = false;
            std::string account;
            protocol::AccountProof proof;
        } credentials;  // while the client is queued
        protocol::Member member;
        store::AccountId account = store::noAccount;
        ServerSession* session = nullptr;
        std::vector<u8> ghost;  // for the client's next lap time
        int openJobs = 0;
    };

    // server_rules.cpp: packets and time
    Client* find(PeerId peer);
    void dispatch(Client& client, std::span<const u8> packet);
    void dispatchDelayed(Client& client);
    void drop(Client& client, const std::string& line);
    void stepClock(ServerSession& session);
    void settle();
    void ask(Client& client, decltype(store::Job::task) task);

    // logons.cpp
    void queueLogon(Client& client, const protocol::Logon& message);
    void checkLogon(Client& client);
    void refuseLogon(Client& client, protocol::Refusal reason);
    void welcome(Client& client, const protocol::Name& name);
    protocol::ClientId newClientId();
    void conclude(Client* client, const store::LogOn& logOn);
    void conclude(Client* client, const store::NameGuest& guest);

    // lobby.cpp: finding sessions, and best times
    void handle(Client&, const protocol::Logon&) {}
    void handle(Client&, const protocol::ClockReport&) {}  // taken as it arrives
    void handle(Client& client, const protocol::Ping& message);
    void handle(Client& client, const protocol::ListSessions&);
    void handle(Client& client, const protocol::ListBestTimes& message);
    void handle(Client& client, const protocol::CreateSession& message);
    void handle(Client& client, const protocol::JoinSession& message);
    void handle(Client& client, const protocol::LeaveSession&) { leaveSession(client); }
    void handle(Client& client, const protocol::PostGhost& message);
    void handle(Client& client, const protocol::PostLapTime& message);
    void handle(Client& client, const protocol::FetchWorldGhost&);
    void handle(Client& client, const auto& message) {
        if (client.session)
            client.session->handle(client.member.id, message);
    }
    void refuseSession(Client& client, protocol::Refusal reason);
    void enterSession(Client& client, ServerSession& session);
    void leaveSession(Client& client);
    void conclude(Client* client, const store::ListTimes& list);
    void conclude(Client* client, const store::FindBest& find);
    void conclude(Client* client, const store::PostTime& post);

    ServerOutput& output;
    const Setup setup;
    std::optional<u64> realTime;
    std::list<Client> clients;  // in the order of arrival
    std::list<ServerSession> sessions;
    protocol::ClientId lastClientId = protocol::firstClientId - 1;
    LogonLimits limits;
    bool isCheckingLogon = false;  // one at a time, so that each sees the limits and names after the last one
};

}  // namespace corvanta
