#pragma once

#include <map>

#include "online/server/server_rules.h"
#include "online/server/store.h"
#include "tests/online/server/games.h"

namespace corvanta {

// The server's rules with a store in memory, a clock that the test moves, and games that say what it makes
// them say.
class RulesBench : ServerOutput {
public:
    using Channel = platform::net::Channel;
    static constexpr u64 second = 1'000'000;

    struct Game : GameInbox {
        void send(const auto&... messages) { sendPacket(packetOf(protocol::ToServer(messages)...)); }
        void sendPacket(std::span<const u8> packet, Channel channel = Channel::Reliable) {
            bench->rules.receive(peer, channel, packet);
            bench->runStore();
        }
        template <class Message>
        std::optional<Message> ask(const auto& question) {  // forgets all that came before
            unread.clear();
            send(question);
            return take<Message>();
        }
        std::string refusal() {  // empty: none
            const auto refused = take<protocol::Refused>();
            return refused ? protocol::refusalText(refused->reason) : "";
        }
        void vanish() { bench->rules.disconnect(peer); }

        RulesBench* bench = nullptr;
        platform::net::PeerId peer = 0;
        protocol::ClientId id = protocol::nobody;
        protocol::Name name;
        bool closed = false;
        Channel lastChannel = Channel::Reliable;
    };

    explicit RulesBench(const ServerRules::Setup& setup = {}) : rules(*this, setup) {
        store.open(":memory:");
        rules.advance(now);
    }

    Game& connect(u32 address = 1) {
        Game& game = games[++lastPeer];
        game.bench = this;
        game.peer = lastPeer;
        rules.connect(game.peer, address);
        return game;
    }
    Game& logOn(const protocol::Logon& logon, u32 address = 1) {
        Game& game = connect(address);
        game.send(logon);
        while (game.unread.empty() && !game.closed && !isStoreBusy)
            pass(10'000);
        if (const auto welcome = game.take<protocol::LoggedOn>()) {
            game.id = welcome->you.id;
            game.name = welcome->you.name;
        }
        return game;
    }
    Game& guest() { return logOn(guestLogon("Guest")); }
    Game& guestWho(const auto& message) {
        Game& game = guest();
        game.send(message);
        return game;
    }

    void pass(u64 microseconds) {
        rules.advance(now += microseconds);
        runStore();
    }
    void runStore() {
        for (; !jobs.empty() && !isStoreBusy; jobs.pop_front()) {
            store.work(jobs.front());
            rules.answer(jobs.front());
        }
    }

    ServerRules rules;
    bool isStoreBusy = false;
    std::vector<std::string> lines;
    std::map<platform::net::PeerId, Game> games;

private:
    void send(platform::net::PeerId peer, Channel channel, std::span<const u8> packet) override {
        Game& game = games.at(peer);
        EXPECT_FALSE(game.closed);
        game.add(packet);
        game.lastChannel = channel;
    }
    void close(platform::net::PeerId peer) override { games.at(peer).closed = true; }
    void ask(store::Job job) override { jobs.push_back(std::move(job)); }
    void print(const std::string& line) override { lines.push_back(line); }

    Store store;
    std::deque<store::Job> jobs;
    platform::net::PeerId lastPeer = 0;
    u64 now = 0;
};

}  // namespace corvanta
