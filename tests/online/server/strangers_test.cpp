// A stranger who knows the protocol, but not its manners, beside a game that plays on.

#include <arpa/inet.h>
#include <poll.h>
#include <unistd.h>

#include "platform/net/wire.h"
#include "tests/online/server/games.h"
#include "tests/support/relay.h"

namespace corvanta {
namespace {

using namespace protocol;
using namespace platform::net;

class ServersStranger : public testing::Test {
protected:
    ServersStranger() { EXPECT_TRUE(good.ask<LoggedOn>(guestLogon("Anna"))); }

    TestServer server;
    LinkedGame good{server.linkSetup()};
};

// A socket with any of this machine's own addresses.
int loopbackSocket(u32 number, u16 port) {
    const int socket = ::socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    const sockaddr_in own{AF_INET, 0, {htonl(INADDR_LOOPBACK + number)}, {}};
    const sockaddr_in server{AF_INET, htons(port), {htonl(INADDR_LOOPBACK)}, {}};
    EXPECT_EQ(bind(socket, reinterpret_cast<const sockaddr*>(&own), sizeof own), 0);
    EXPECT_EQ(connect(socket, reinterpret_cast<const sockaddr*>(&server), sizeof server), 0);
    return socket;
}

TEST_F(ServersStranger, HoldsNoPlaceUnderFalseAddressesAndGetsNoMoreThanHeSent) {
    platform::HostVector<u8> question;
    {
        const Relay relay({server.port});
        Link::Setup setup = server.linkSetup();
        setup.port = relay.port();
        ASSERT_TRUE(LinkedGame(setup).connected);
        question = relay.recording().front().bytes;
    }
    std::vector<int> sockets;
    for (u32 i = 0; i < 400; i++) {
        const bool isOneAddress = i % 2;  // of the newcomers that follow, too
        sockets.push_back(loopbackSocket(isOneAddress ? 0 : i + 1, server.port));
        send(sockets.back(), question.data(), question.size(), 0);
    }
    EXPECT_TRUE(LinkedGame(server.linkSetup()).ask<LoggedOn>(guestLogon("Ben")));
    EXPECT_TRUE(good.ask<Pong>(Ping{}));

    sleepReal(2'500'000);  // long enough for an answer to be sent again
    size_t answered = 0;
    for (const int socket : sockets) {
        size_t received = 0;
        u8 answer[2048];
        for (ssize_t bytes; (bytes = recv(socket, answer, sizeof answer, MSG_DONTWAIT)) > 0;)
            received += size_t(bytes);
        EXPECT_LE(received, question.size());
        answered += received > 0;
        close(socket);
    }
    EXPECT_GT(answered, 0u);
}

TEST_F(ServersStranger, IsDisconnectedForPacketsThatDontOpen) {
    const HostPointer host = makeHost({htonl(INADDR_LOOPBACK), 0}, 1, 1);
    const ENetAddress address{htonl(INADDR_LOOPBACK), server.port};
    ENetPeer* const peer = enet_host_connect(host.get(), &address, channelCount, 0);
    const auto awaited = [&](ENetEventType type) {
        ENetEvent event;
        while (enet_host_service(host.get(), &event, 10'000) > 0) {
            const PacketPointer packet(event.packet);
            if (event.type == type)
                return true;
        }
        return false;
    };
    const auto sendBytes = [&](const void* bytes, size_t count) {
        enet_peer_send(peer, 0, enet_packet_create(bytes, count, ENET_PACKET_FLAG_RELIABLE));
    };
    ASSERT_TRUE(awaited(ENET_EVENT_TYPE_CONNECT));
    Cipher cipher;
    const Hello hello = cipher.greet({.version = protocol::version});
    sendBytes(&hello, sizeof hello);
    ASSERT_TRUE(awaited(ENET_EVENT_TYPE_RECEIVE));

    const std::vector<u8> rubbish(1000);
    for (int i = 0; i < 1000; i++)
        sendBytes(rubbish.data(), rubbish.size());
    EXPECT_TRUE(awaited(ENET_EVENT_TYPE_DISCONNECT));
    EXPECT_TRUE(good.ask<Pong>(Ping{}));
}

}  // namespace
}  // namespace corvanta
