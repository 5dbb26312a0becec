#pragma once

#include <gtest/gtest.h>
#include <sodium.h>

#include <deque>
#include <optional>

#include "online/protocol/packet.h"
#include "tests/support/test_server.h"

namespace corvanta {

inline protocol::Bytes<0> bytesOf(std::string_view text) { return protocol::Bytes<0>(text); }

inline protocol::Logon guestLogon(const char* name) { return {.guestName = name}; }
// With a key that is made faster than the game's. Without a link the identity is empty.
inline protocol::Logon accountLogon(const char* name, std::string_view password = "swordfish",
                                    std::span<const u8> identity = {}) {
    protocol::Logon logon{.account = name};
    u8 seed[crypto_sign_SEEDBYTES], secret[crypto_sign_SECRETKEYBYTES];
    crypto_generichash(seed, sizeof seed, bytesOf(password).data(), password.size(), nullptr, 0);
    crypto_sign_seed_keypair(logon.proof.key.data(), secret, seed);
    crypto_sign_detached(logon.proof.signature.data(), nullptr, identity.data(), identity.size(), secret);
    return logon;
}

inline std::vector<u8> packetOf(const auto&... messages) {
    protocol::PacketWriter packet;
    (packet.add(messages), ...);
    return {packet.bytes().begin(), packet.bytes().end()};
}

// What a server has sent to one game.
class GameInbox {
public:
    void add(std::span<const u8> packet) {
        protocol::PacketReader reader(packets.emplace_back(packet.begin(), packet.end()));
        for (protocol::ToGame message; reader.next(message);)
            unread.push_back(message);
        EXPECT_FALSE(reader.malformed());
    }

    template <class Message>
    std::optional<Message> take() {  // the oldest of its kind
        for (auto message = unread.begin(); message != unread.end(); ++message) {
            if (const Message* const found = std::get_if<Message>(&*message)) {
                const Message taken = *found;
                unread.erase(message);
                return taken;
            }
        }
        return {};
    }

    std::deque<protocol::ToGame> unread;
    std::deque<std::vector<u8>> packets;
};

// A game at the end of a real link that says only what the test makes it say.
class LinkedGame {
public:
    explicit LinkedGame(const platform::net::Link::Setup& setup) {
        link.connect(setup);
        pumpUntil([this] { return connected; });
    }

    void send(const protocol::ToServer& message) {
        link.send(platform::net::Channel::Reliable, packetOf(message));
    }

    protocol::Logon accountLogon(const char* name) const {
        return corvanta::accountLogon(name, "swordfish", identity);
    }

    template <class Message>
    std::optional<Message> await() {  // nothing when the connection ends first
        std::optional<Message> message;
        pumpUntil([&] { return (message = inbox.take<Message>()).has_value(); });
        return message;
    }
    template <class Message>
    std::optional<Message> ask(const protocol::ToServer& question) {
        send(question);
        return await<Message>();
    }
    std::optional<platform::net::Ending> awaitEnd() {
        pumpUntil([] { return false; });
        return ending;
    }

    platform::net::Link link;
    GameInbox inbox;
    bool connected = false;
    std::vector<u8> identity;
    std::optional<platform::net::Ending> ending;

private:
    void pumpUntil(const auto& isDone) {
        using platform::net::Event;
        const u64 deadline = platform::net::realMicroseconds() + 90'000'000;
        while (!isDone() && !ending && platform::net::realMicroseconds() < deadline) {
            Event event;
            if (!link.poll(event))
                link.wait(100'000);
            else if (event.kind == Event::Kind::Packet)
                inbox.add(event.bytes);
            else if (event.kind == Event::Kind::Connected)
                connected = true, identity.assign(event.bytes.begin(), event.bytes.end());
            else
                ending = event.ending;
        }
    }
};

}  // namespace corvanta
