#include "platform/link.h"

#include <netdb.h>
#include <pthread.h>

#include <condition_variable>
#include <mutex>

#include "platform/kernel/exit_hooks.h"
#include "platform/net/known_servers.h"
#include "platform/net/wire.h"
#include "platform/settings.h"

namespace platform::net {
namespace {

constexpr u64 connectMicroseconds = 8'000'000;
constexpr u64 attemptMicroseconds = 2'000'000;  // then a new attempt, before ENet's pauses grow long
constexpr u32 firstResendMs = 60;               // a server that was just started will soon listen
constexpr size_t maxUnreadBytes = 8 << 20;

std::optional<u32> resolve(const HostString& name) {
    addrinfo wanted = {};
    wanted.ai_family = AF_INET;
    wanted.ai_socktype = SOCK_DGRAM;
    addrinfo* found;
    if (getaddrinfo(name.c_str(), nullptr, &wanted, &found) != 0)
        return {};
    const u32 address = reinterpret_cast<const sockaddr_in*>(found->ai_addr)->sin_addr.s_addr;
    freeaddrinfo(found);
    return address;
}

// Events with their bytes, in memory that is reused.
class EventQueue {
public:
    void push(Event event) {
        event.arrival = realMicroseconds();
        entries.push_back({event, bytes.size()});
        bytes.insert(bytes.end(), event.bytes.begin(), event.bytes.end());
    }
    bool pop(Event& event) {
        if (empty())
            return false;
        const Entry& entry = entries[next++];
        event = entry.event;
        event.bytes = {bytes.data() + entry.offset, event.bytes.size()};
        return true;
    }
    bool empty() const { return next == entries.size(); }
    size_t size() const { return bytes.size() + entries.size() * sizeof(Entry); }
    void clear() {
        entries.clear();
        bytes.clear();
        next = 0;
    }

private:
    struct Entry {
        Event event;
        size_t offset;
    };
    HostVector<Entry> entries;
    HostVector<u8> bytes;
    size_t next = 0;
};

}  // namespace

// The connection's thread shares its ownership, since nobody can wait for a thread that is looking up a name.
struct Link::Connection {
    enum class Stage { Connecting, Open, Leaving, Over };

    static void* threadMain(void* self);
    void run();
    void attempt(const ENetAddress& server);
    void service();
    void receive(const ENetEvent& reception);
    void checkDeadlines();
    void post(const Event& event);
    void end(Ending reason);
    void leave();  // from any other thread

    // Makes the newest connection take leave when the program ends, so that the server needn't wait for its
    // timeout.
    static void leaveAtExit(const std::shared_ptr<Connection>& connection);

    Setup setup;
    std::shared_ptr<Connection> threadsShare;  // until the thread has taken it
    EventQueue taken;                          // used by the game's thread only

    std::mutex lock;  // guards all that follows
    std::condition_variable changed;
    Stage stage = Stage::Connecting;
    u64 deadline = realMicroseconds() + connectMicroseconds;  // of connecting, and of leaving
    EventQueue arrived;
    Wire wire;
    HostPointer host;
};

void* Link::Connection::threadMain(void* self) {
    const std::shared_ptr<Connection> share = std::move(static_cast<Connection*>(self)->threadsShare);
    share->run();
    return nullptr;
}

void Link::Connection::run() {
    const std::optional<u32> address = resolve(setup.server);
    std::unique_lock held(lock);
    if (address) {
        const bool isLoopback = ntohl(*address) >> 24 == IN_LOOPBACKNET;
        host = makeHost({isLoopback ? htonl(INADDR_LOOPBACK) : ENET_HOST_ANY, 0}, 1, 1);
    }
    if (!host)
        return end(Ending::NoServer);

    for (u64 lastAttempt = 0; stage != Stage::Over;) {
        const u64 patience = wire.isAttached() ? 2 * attemptMicroseconds : attemptMicroseconds;
        if (stage == Stage::Connecting && realMicroseconds() - lastAttempt >= patience) {
            attempt({*address, setup.port});
            lastAttempt = realMicroseconds();
        }
        service();
        checkDeadlines();
        held.unlock();
        waitForInput(*host, serviceMicroseconds);
        held.lock();
    }
    host.reset();
}

void Link::Connection::attempt(const ENetAddress& server) {
    wire.forget();
    enet_peer_reset(host->peers);
    if (ENetPeer* const peer = enet_host_connect(host.get(), &server, channelCount, 0))
        peer->roundTripTime = firstResendMs;
}

void Link::Connection::service() {
    ENetEvent event;
    while (stage != Stage::Over && enet_host_service(host.get(), &event, 0) > 0) {
        const PacketPointer packet(event.packet);
        if (event.type == ENET_EVENT_TYPE_CONNECT) {
            wire.attach(event.peer, setup.terms);
            const Hello hello = wire.cipher.greet(setup.terms);
            wire.sendHandshake(&hello, sizeof hello);
        } else if (event.type == ENET_EVENT_TYPE_RECEIVE) {
            receive(event);
        } else if (wire.isAttached() || stage == Stage::Leaving) {
            wire.forget();
            end(endingOf(event));
        }
    }
}

void Link::Connection::receive(const ENetEvent& reception) {
    if (stage == Stage::Open) {
        if (const auto plain = wire.open(reception))
            post({.channel = Channel(reception.channelID), .bytes = *plain});
        if (arrived.size() > maxUnreadBytes)
            end(Ending::Overflow);
    } else if (stage == Stage::Connecting) {
        const auto key = wire.cipher.acceptWelcome({reception.packet->data, reception.packet->dataLength});
        if (!key)
            return end(Ending::NoServer);
        if (!trustServer(setup.knownServers, setup.server, setup.port, *key))
            return end(Ending::ServerKey);
        stage = Stage::Open;
        post({.kind = Event::Kind::Connected, .bytes = wire.cipher.identity()});
    }
}

void Link::Connection::checkDeadlines() {
    if (stage != Stage::Open) {
        if (realMicroseconds() > deadline)
            end(Ending::NoServer);
    } else if (const std::optional<Ending> trouble = wire.trouble()) {
        end(*trouble);
    }
}

void Link::Connection::post(const Event& event) {
    arrived.push(event);
    changed.notify_all();
}

void Link::Connection::end(Ending reason) {
    if (stage == Stage::Over)
        return;
    if (wire.isAttached())
        wire.drop();
    if (stage == Stage::Connecting && (reason == Ending::Closed || reason == Ending::Silence))
        reason = Ending::NoServer;
    stage = Stage::Over;
    post({.kind = Event::Kind::Ended, .ending = reason});
}

void Link::Connection::leave() {
    std::unique_lock held(lock);
    if (stage != Stage::Open)
        return end(Ending::Closed);
    stage = Stage::Leaving;
    deadline = realMicroseconds() + leaveMicroseconds;
    wire.takeLeave(Ending::Closed);
    enet_host_flush(host.get());
    changed.wait(held, [&] { return stage == Stage::Over; });
}

void Link::Connection::leaveAtExit(const std::shared_ptr<Connection>& connection) {
    static std::mutex newestLock;
    static std::weak_ptr<Connection> newest;
    static std::once_flag hooked;
    std::call_once(hooked, system::atExit, [] {
        const std::lock_guard held(newestLock);
        if (const std::shared_ptr<Connection> open = newest.lock())
            open->leave();
    });
    const std::lock_guard held(newestLock);
    newest = connection;
}

Terms Terms::fromSettings(u16 version) {
    using settings::Key;
    return {version, std::string_view(settings::text(Key::Clock)) == "stepped",
            u32(settings::number(Key::NetTimeout) * 1000)};
}

Link::Setup Link::Setup::fromSettings(u16 version) {
    using settings::Key;
    return {settings::text(Key::Server), u16(settings::number(Key::Port)),
            HostString(settings::text(Key::Data)) + "/known_servers", Terms::fromSettings(version)};
}

Link::Link() = default;
Link::~Link() { close(); }

void Link::connect(const Setup& setup) {
    close();
    connection = std::allocate_shared<Connection>(HostAllocator<Connection>());
    connection->setup = setup;
    if (setup.server.empty())
        connection->setup.server = "127.0.0.1";
    Connection::leaveAtExit(connection);
    connection->threadsShare = connection;
    pthread_t thread;
    if (pthread_create(&thread, nullptr, Connection::threadMain, connection.get()) == 0) {
        pthread_detach(thread);
        return;
    }
    connection->threadsShare.reset();
    connection->end(Ending::NoServer);
}

void Link::close() {
    if (const std::shared_ptr<Connection> closing = std::move(connection))
        closing->leave();
}

bool Link::poll(Event& event) {
    if (!connection)
        return false;
    if (connection->taken.empty()) {
        const std::lock_guard held(connection->lock);
        if (connection->stage == Connection::Stage::Connecting)
            connection->checkDeadlines();  // the thread may still be waiting for a name
        connection->taken.clear();
        std::swap(connection->taken, connection->arrived);
    }
    return connection->taken.pop(event);
}

void Link::wait(u64 microseconds) {
    if (!connection)
        return sleepReal(microseconds);
    std::unique_lock held(connection->lock);
    connection->changed.wait_for(held, std::chrono::microseconds(microseconds),
                                 [&] { return !connection->taken.empty() || !connection->arrived.empty(); });
}

void Link::send(Channel channel, std::span<const u8> bytes) {
    if (!connection)
        return;
    const std::lock_guard held(connection->lock);
    if (connection->stage != Connection::Stage::Open)
        return;
    connection->wire.send(channel, bytes);
    enet_host_flush(connection->host.get());
}

}  // namespace platform::net
