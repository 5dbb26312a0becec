#pragma once

#include <pthread.h>

#include <atomic>
#include <mutex>
#include <random>

#include "platform/host_heap.h"
#include "platform/types.h"

namespace corvanta {

// Stands between games and a server on this machine, as a network would: it delays, drops and records their
// datagrams. It runs in real time on a host thread, and so keeps to the host's heap.
class Relay {
public:
    struct Setup {
        u16 serverPort = 0;
        u32 delayMs = 0;      // each way
        u32 lossPercent = 0;  // each way, from a fixed seed
    };
    struct Datagram {
        u64 time = 0;     // when it came, by `realMicroseconds`
        size_t game = 0;  // in the order of their first datagrams
        bool toServer = false;
        platform::HostVector<u8> bytes;
    };

    explicit Relay(const Setup& chosen);
    ~Relay();

    u16 port() const { return ownPort; }  // for the games
    void cut() { isCut = true; }          // nothing passes from now on
    platform::HostVector<Datagram> recording() const;

private:
    struct Game {
        u16 port;
        int socket;  // towards the server
    };

    void run();
    void receive(int socket);
    void forward(const Datagram& datagram) const;

    const Setup setup;
    const u16 ownPort;
    const int front;
    platform::HostVector<Game> games;
    platform::HostVector<Datagram> travelling;
    std::minstd_rand dice;
    mutable std::mutex lock;  // over the recording
    platform::HostVector<Datagram> recorded;
    std::atomic<bool> isCut = false, ending = false;
    pthread_t thread = {};
};

// A socket that is connected to a port of this machine.
int loopbackSocketTo(u16 port);

}  // namespace corvanta
