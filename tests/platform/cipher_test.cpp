#include "platform/net/cipher.h"

#include <gtest/gtest.h>

#include "tests/support/temporary_directory.h"

namespace platform::net {
namespace {

class LinkCipher : public ::testing::Test {
protected:
    void SetUp() override {
        ASSERT_GE(sodium_init(), 0);
        ASSERT_TRUE(key.loadOrMake((directory.path() + "/key").c_str()));
        hello = game.greet({});
        ASSERT_FALSE(server.answer(wire(hello), {}, key, welcome));
    }
    static std::span<u8> wire(auto& layout) { return {reinterpret_cast<u8*>(&layout), sizeof layout}; }
    std::vector<u8> sealed(Channel channel) {
        const u8 plain[] = {1, 2, 3};
        std::vector<u8> packet(sizeof plain + Cipher::overhead);
        game.seal(channel, plain, packet.data());
        return packet;
    }
    static bool opens(Cipher& end, Channel channel, std::vector<u8> packet) {
        return end.open(channel, packet).has_value();
    }

    corvanta::TemporaryDirectory directory;
    SigningKey key;
    Cipher game, server;
    Hello hello;
    Welcome welcome;
};

TEST_F(LinkCipher, AWelcomeCountsOnlyUnchangedAndForItsOwnHello) {
    for (size_t i = 0; i < sizeof welcome; i++) {
        Welcome changed = welcome;
        wire(changed)[i] ^= 1;
        EXPECT_FALSE(Cipher(game).acceptWelcome(wire(changed))) << i;
    }
    Cipher other;
    other.greet({});
    EXPECT_FALSE(other.acceptWelcome(wire(welcome)));
    EXPECT_EQ(game.acceptWelcome(wire(welcome)), welcome.serverKey);
}

TEST_F(LinkCipher, APacketOpensOnceUnchangedOnItsChannelAndNotAfterALaterOne) {
    ASSERT_TRUE(game.acceptWelcome(wire(welcome)));
    const std::vector<u8> first = sealed(Channel::Unreliable), second = sealed(Channel::Unreliable);
    for (size_t i = 0; i < second.size(); i++) {
        std::vector<u8> changed = second;
        changed[i] ^= 1;
        EXPECT_FALSE(opens(server, Channel::Unreliable, changed)) << i;
    }
    EXPECT_FALSE(opens(server, Channel::Reliable, second));
    EXPECT_FALSE(opens(game, Channel::Unreliable, second));
    EXPECT_TRUE(opens(server, Channel::Unreliable, second));
    EXPECT_FALSE(opens(server, Channel::Unreliable, second));
    EXPECT_FALSE(opens(server, Channel::Unreliable, first));
    EXPECT_TRUE(opens(server, Channel::Reliable, sealed(Channel::Reliable)));
}

TEST_F(LinkCipher, TheSameHelloAgainOpensNoneOfTheOldPackets) {
    ASSERT_TRUE(game.acceptWelcome(wire(welcome)));
    Cipher later;
    ASSERT_FALSE(later.answer(wire(hello), {}, key, welcome));
    EXPECT_FALSE(opens(later, Channel::Reliable, sealed(Channel::Reliable)));
}

}  // namespace
}  // namespace platform::net
