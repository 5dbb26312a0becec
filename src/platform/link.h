#pragma once

#include <memory>
#include <span>
#include <string_view>

#include "platform/host_heap.h"
#include "platform/types.h"

// An encrypted connection between a game and its server, over UDP. It runs in real time, even with the
// stepped clock.
namespace platform::net {

// A connection's identity is the server's lasting key, followed by bytes that no other connection has.
constexpr size_t serverKeyBytes = 32, identityBytes = 64;
constexpr size_t maxPacketBytes = 32'000;  // before sealing

enum class Channel : u8 {
    Reliable,    // everything arrives, in order
    Unreliable,  // a packet may be lost, but never arrives after a later one
};

// Why a connection is over, or never began.
enum class Ending : u8 {
    Closed,     // by the other end
    Silence,    // nothing was heard for the timeout
    Overflow,   // too much waited to be sent or read
    NoServer,   // the name is unknown, or no server answered there
    ServerKey,  // not the remembered one; a console line says what to do
    Version,
    Clock,
    Full,
    Nonsense,  // too many packets that the other end's key doesn't open
};

HostString ownAddress();  // the IPv4 address of this machine in its network; empty without one

// What both ends must agree on, and the timeout after which each gives up on the other.
struct Terms {
    u16 version = 0;
    bool stepped = false;
    u32 timeoutMs = 10'000;

    static Terms fromSettings(u16 version);
};

using PeerId = u32;  // a listener's number for a connection, never used twice

struct Event {
    enum class Kind : u8 { Connected, Packet, Ended };

    Kind kind = Kind::Packet;
    Channel channel = Channel::Reliable;  // of a Packet
    Ending ending = Ending::Closed;       // of an Ended
    PeerId peer = 0;                      // only from a listener
    u32 address = 0;                      // of a listener's peer; IPv4 in network byte order
    u64 arrival = 0;                      // realMicroseconds()
    std::span<const u8> bytes = {};  // the data, or the identity when Connected; valid until the next poll
};

u64 realMicroseconds();
void sleepReal(u64 microseconds);  // the stepped clock stands still, and the other game threads on it wait

// The game's end of a connection. A host thread of its own keeps the connection alive and queues what
// arrives, however long the game is busy. Only `wait` and `close` block.
class Link {
public:
    struct Setup {
        HostString server;  // a name or an IPv4 address; empty: this machine
        u16 port = 0;
        HostString knownServers;  // the file that remembers servers' keys
        Terms terms;

        static Setup fromSettings(u16 version);
    };

    Link();
    ~Link();

    // Closes an earlier connection. The first event is Connected or, within 8 s, Ended; nothing follows an
    // Ended.
    void connect(const Setup& setup);
    void close();  // sends what is left and disconnects, within a second; no event follows

    bool poll(Event& event);
    void wait(u64 microseconds);                            // until there is an event or the time is up
    void send(Channel channel, std::span<const u8> bytes);  // sent at once; dropped unless connected

private:
    struct Connection;
    std::shared_ptr<Connection> connection;
};

// The server's end of all its connections, for one thread. Only connections whose handshake is complete have
// events.
class Listener {
public:
    struct Setup {
        HostString address = "127.0.0.1";
        u16 port = 0;        // 0: any that is free
        HostString keyFile;  // the lasting key; made when it is missing
        Terms terms;
        void (*onRefusal)(u32 address, Ending reason) = nullptr;
    };
    enum class Opened { Yes, PortInUse, NoSuchAddress, BadKey };

    Listener();
    ~Listener();  // disconnects everybody, within a second

    Opened open(const Setup& setup);
    u16 port() const;

    bool poll(Event& event);
    // Sends what is queued, then waits until a datagram arrives, one of the files can be read or the time is
    // up.
    void wait(u64 microseconds, std::span<const int> files = {});
    void send(PeerId peer, Channel channel, std::span<const u8> bytes);
    void close(PeerId peer);  // after sending what is queued; no event of this peer follows

private:
    struct Host;
    std::unique_ptr<Host> host;
};

HostString addressText(u32 address);  // "192.0.2.7"

}  // namespace platform::net
