#include "tests/support/relay.h"

#include <netinet/in.h>
#include <poll.h>
#include <unistd.h>

#include <algorithm>

#include "platform/link.h"
#include "tests/support/test_server.h"

namespace corvanta {
namespace {

constexpr size_t maxRecordedDatagrams = 200'000;

struct LoopbackAddress {
    explicit LoopbackAddress(u16 port) : value{AF_INET, htons(port), {htonl(INADDR_LOOPBACK)}, {}} {}
    sockaddr* pointer() { return reinterpret_cast<sockaddr*>(&value); }

    sockaddr_in value;
};

int loopbackSocketAt(u16 port) {
    const int bound = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    if (bind(bound, LoopbackAddress(port).pointer(), sizeof(sockaddr_in)) != 0)
        std::abort();
    return bound;
}

}  // namespace

int loopbackSocketTo(u16 port) {
    const int connected = loopbackSocketAt(0);
    if (connect(connected, LoopbackAddress(port).pointer(), sizeof(sockaddr_in)) != 0)
        std::abort();
    return connected;
}

Relay::Relay(const Setup& chosen) : setup(chosen), ownPort(reservePort()), front(loopbackSocketAt(ownPort)) {
    const auto threadMain = [](void* self) -> void* {
        static_cast<Relay*>(self)->run();
        return nullptr;
    };
    pthread_create(&thread, nullptr, threadMain, this);
}

Relay::~Relay() {
    ending = true;
    pthread_join(thread, nullptr);
    close(front);
    for (const Game& game : games)
        close(game.socket);
}

platform::HostVector<Relay::Datagram> Relay::recording() const {
    const std::lock_guard held(lock);
    return recorded;
}

void Relay::run() {
    platform::HostVector<pollfd> sockets;
    while (!ending) {
        sockets.assign(1, {front, POLLIN, 0});
        for (const Game& game : games)
            sockets.push_back({game.socket, POLLIN, 0});
        poll(sockets.data(), sockets.size(), travelling.empty() ? 20 : 1);
        for (const pollfd& socket : sockets)
            if (socket.revents)
                receive(socket.fd);

        const u64 now = platform::net::realMicroseconds();
        auto next = travelling.begin();
        for (; next != travelling.end() && now - next->time >= setup.delayMs * 1000; ++next)
            forward(*next);
        travelling.erase(travelling.begin(), next);
    }
}

void Relay::receive(int socket) {
    u8 bytes[4096];
    LoopbackAddress sender(0);
    socklen_t length = sizeof sender.value;
    const ssize_t size = recvfrom(socket, bytes, sizeof bytes, MSG_DONTWAIT, sender.pointer(), &length);
    if (size < 0)
        return;
    const bool toServer = socket == front;
    const u16 senderPort = ntohs(sender.value.sin_port);
    const size_t game = (toServer ? std::ranges::find(games, senderPort, &Game::port)
                                  : std::ranges::find(games, socket, &Game::socket)) -
                        games.begin();
    if (game == games.size())
        games.push_back({senderPort, loopbackSocketTo(setup.serverPort)});

    const Datagram datagram = {platform::net::realMicroseconds(), game, toServer, {bytes, bytes + size}};
    if (dice() % 100 >= setup.lossPercent && !isCut)
        travelling.push_back(datagram);
    const std::lock_guard held(lock);
    if (recorded.size() < maxRecordedDatagrams)
        recorded.push_back(datagram);
}

void Relay::forward(const Datagram& datagram) const {
    const Game& game = games[datagram.game];
    sendto(datagram.toServer ? game.socket : front, datagram.bytes.data(), datagram.bytes.size(), 0,
           LoopbackAddress(datagram.toServer ? setup.serverPort : game.port).pointer(), sizeof(sockaddr_in));
}

}  // namespace corvanta
