#pragma once

#include <memory>
#include <span>
#include <string_view>

#include "platform/host_heap.h"
#include "platform/types.h"

// An encrypted connection between a game and its server, over UDP. All its times are real, on either clock.
namespace platform::net {

// The identity of a connection is its server's lasting key, and then what no other connection has.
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
    ServerKey,  // not the one that is remembered; a line has said what to do
    Version,
    Clock,
    Full,
    Nonsense,  // too many packets that the other end's key doesn't open
};

HostString ownAddress();  // IPv4, by which others on this machine's network reach it; empty without one

// What both ends must agree on, and when each gives the other up.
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
    Channel channel = Channel::Reliable;  // Packet
    Ending ending = Ending::Closed;       // Ended
    PeerId peer = 0;                      // of a listener
    u32 address = 0;                      // of a listener's peer; IPv4 in the order of its bytes
    u64 arrival = 0;                      // realMicroseconds()
    std::span<const u8> bytes = {};       // Packet; of Connected the identity. Valid until the next poll
};

u64 realMicroseconds();
void sleepReal(u64 microseconds);  // no stepped time passes, and no other game thread runs on that clock

// The game's end. A host thread of its own keeps the connection alive and queues what arrives, however long
// the game is busy. Only `wait` and `close` wait.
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

    // Closes what was open. The first event is Connected or, within 8 s, Ended; nothing follows an Ended.
    void connect(const Setup& setup);
    void close();  // sends what is left and takes leave, for a second at most; no event follows

    bool poll(Event& event);
    void wait(u64 microseconds);                            // until there is an event, or for so long
    void send(Channel channel, std::span<const u8> bytes);  // leaves at once; dropped unless connected

private:
    struct Connection;
    std::shared_ptr<Connection> connection;
};

// The server's end, for one thread. Only connections that have made their handshake have events.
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
    ~Listener();  // takes leave of everybody, for a second at most

    Opened open(const Setup& setup);
    u16 port() const;

    bool poll(Event& event);
    // Sends what is queued. Then waits until a datagram has come or one of the files can be read, or for so
    // long.
    void wait(u64 microseconds, std::span<const int> files = {});
    void send(PeerId peer, Channel channel, std::span<const u8> bytes);
    void close(PeerId peer);  // after what was sent; no event of him follows

private:
    struct Host;
    std::unique_ptr<Host> host;
};

HostString addressText(u32 address);  // "192.0.2.7"

}  // namespace platform::net
