#pragma once

#include <deque>
#include <list>

#include "online/built_in_module.h"
#include "online/server/server_rules.h"
#include "online/server/store.h"

namespace corvanta {

// A server's real rules and store, the game's own module and any number of peers, in one process and without
// a network. It sets the stepped clock, so make it first. What is sent is there at the receiver's next pump.
//
//     OnlineFixture net;
//     OnlineClient& bert = net.AddPeer("Bert");
//     net.Host(bert, protocol::raceKind);
//     net.ConnectGame("Anna");
//     net.Join(net.Game());
//     net.As(bert, [] { NetworkSystem::SendTinyMessage(NetworkSystem::AllPlayers, 7); });
//     net.Settle();
class OnlineFixture : private ServerOutput {
public:
    explicit OnlineFixture(ServerRules::Setup setup = {});
    ~OnlineFixture() override;

    // With a password the name is an account's, else a guest's.
    OnlineClient& Game() const { return *game; }  // the current client, except within As
    void ConnectGame(StringRef name, StringRef password = "") { Connect(*game, name, password); }
    OnlineClient& AddPeer(StringRef name, StringRef password = "");
    void Connect(OnlineClient& client, StringRef name, StringRef password = "");

    // Open and join the session "sample".
    void Host(OnlineClient& client, u8 kind, u32 track = 0);
    void Join(OnlineClient& client);

    // During the action NetworkSystem and the like act for this client. What it has sent leaves afterwards.
    void As(OnlineClient& client, const std::function<void()>& action);
    void Settle();                    // all pump until nothing is on its way; no time passes
    void Pass(f32 seconds);           // all pump every 20 ms
    void Kill(OnlineClient& client);  // both ends hear silence
    // On a line that is cut, unreliable packets are lost, and the others arrive when it is mended.
    void CutLine(OnlineClient& client);
    void MendLine(OnlineClient& client);
    void StopServer();
    void Deliver(OnlineClient& client, std::span<const u8> packet);  // as if from the server

    // After every pump of the game the peers pump, and then this is called: it lets them act while the game
    // waits.
    std::function<void()> whenGamePumps;
    std::function<void(std::vector<u8>& packet)> onPacketToGame;  // may change it

private:
    class Wire;

    void send(platform::net::PeerId peer, platform::net::Channel channel,
              std::span<const u8> packet) override;
    void close(platform::net::PeerId peer) override;
    void ask(store::Job job) override { jobs.push_back(std::move(job)); }
    void print(const std::string&) override {}

    void Serve();
    void PumpPeers();
    Wire* FindWire(platform::net::PeerId peer) const;

    Store store;
    std::deque<store::Job> jobs;
    ServerRules rules;
    bool serving = true;
    platform::net::PeerId lastPeer = 0;
    std::vector<Wire*> wires;  // the game's is the first
    OnlineClient* game;
    std::list<OnlineClient> peers;
    bool peersArePumping = false;
};

}  // namespace corvanta
