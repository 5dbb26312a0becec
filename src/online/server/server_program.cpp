#include "online/server/server_program.h"

#include <poll.h>
#include <sys/signalfd.h>
#include <sys/stat.h>
#include <unistd.h>

#include <charconv>
#include <csignal>
#include <cstdio>

#include "online/server/server_rules.h"
#include "online/server/server_settings.h"
#include "online/server/store_thread.h"
#include "platform/rationed_print.h"

namespace corvanta {
namespace {

namespace net = platform::net;

constexpr u32 maxDelayMs = 2000;
constexpr int maxEventsInRound = 256;  // then the store and the signals have their turn
constexpr u64 idleMicroseconds = 10'000, delayingMicroseconds = 1000;

struct ServerOptions {
    bool isChild = false;
    Impairment impairment;
};

bool readOption(std::string_view argument, std::string_view name, u32 highest, u32& value) {
    if (!argument.starts_with(name))
        return false;
    const auto [end, error] = std::from_chars(argument.data() + name.size(), argument.end(), value);
    return error == std::errc() && end == argument.end() && value <= highest;
}

bool readOptions(std::span<char* const> arguments, ServerOptions& options) {
    for (const std::string_view argument : arguments) {
        if (argument == ServerSettings::childArgument)
            options.isChild = true;
        else if (!readOption(argument, "--delay=", maxDelayMs, options.impairment.delayMs) &&
                 !readOption(argument, "--loss=", 100, options.impairment.lossPercent))
            return false;
    }
    return true;
}

bool readParentsSettings(ServerSettings& settings) {
    u8 bytes[ServerSettings::maxBytes];
    const ssize_t count = read(STDIN_FILENO, bytes, sizeof bytes);
    return count > 0 && settings.read({bytes, size_t(count)});
}

void printRefusal(u32 address, net::Ending reason) {
    platform::printRationed("server: %s refused: %s\n", net::addressText(address).c_str(),
                            protocol::refusalText(protocol::refusalFor(reason)));
}

bool startListening(net::Listener& listener, const ServerSettings& settings) {
    const std::string keyFile = settings.directory + "/key";
    const net::Listener::Opened opened = listener.open(
        {settings.address.c_str(), settings.port, keyFile.c_str(), settings.terms, printRefusal});
    if (opened == net::Listener::Opened::BadKey)
        std::printf("server: %s is damaged or can't be used\n", keyFile.c_str());
    else if (opened != net::Listener::Opened::Yes)
        std::printf("server: %s:%u %s\n", settings.address.c_str(), settings.port,
                    opened == net::Listener::Opened::PortInUse ? "is in use" : "can't be listened on");
    return opened == net::Listener::Opened::Yes;
}

// A file that can be read once SIGINT or SIGTERM has arrived. Threads that start later block these signals,
// too.
int watchSignals() {
    sigset_t signals;
    sigemptyset(&signals);
    sigaddset(&signals, SIGINT);
    sigaddset(&signals, SIGTERM);
    sigprocmask(SIG_BLOCK, &signals, nullptr);
    std::signal(SIGPIPE, SIG_IGN);  // the console may be closed before the server ends
    return signalfd(-1, &signals, SFD_CLOEXEC);
}

class RunningServer : ServerOutput {
public:
    RunningServer(net::Listener& opened, Store& store, const ServerRules::Setup& setup)
        : listener(opened),
          storeThread(store),
          rules(*this, setup),
          pause(setup.impairment.delayMs ? delayingMicroseconds : idleMicroseconds) {}

    // Runs until one of the two files can be read; -1 never can.
    void run(int signals, int parent) {
        const int files[] = {signals, parent, storeThread.doneSignal()};
        for (pollfd ends[] = {{signals, POLLIN, 0}, {parent, POLLIN, 0}}; poll(ends, 2, 0) <= 0;) {
            rules.advance(net::realMicroseconds());
            for (store::Job& job : storeThread.takeDone())
                rules.answer(std::move(job));
            int events = 0;
            for (net::Event event; events < maxEventsInRound && listener.poll(event); events++)
                take(event);
            listener.wait(events < maxEventsInRound ? pause : 0, files);
        }
    }

private:
    void take(const net::Event& event) {
        if (event.kind == net::Event::Kind::Connected)
            rules.connect(event.peer, event.address, event.bytes);
        else if (event.kind == net::Event::Kind::Packet)
            rules.receive(event.peer, event.channel, event.bytes);
        else if (event.ending == net::Ending::Closed)
            rules.disconnect(event.peer);
        else
            rules.disconnect(event.peer, event.ending == net::Ending::Silence    ? "fell silent"
                                         : event.ending == net::Ending::Nonsense ? "sent what nobody can read"
                                                                                 : "took too little");
    }

    void send(net::PeerId peer, net::Channel channel, std::span<const u8> packet) override {
        listener.send(peer, channel, packet);
    }
    void close(net::PeerId peer) override { listener.close(peer); }
    void ask(store::Job job) override { storeThread.ask(std::move(job)); }
    void print(const std::string& line) override { platform::printRationed("server: %s\n", line.c_str()); }

    net::Listener& listener;
    StoreThread storeThread;
    ServerRules rules;
    const u64 pause;
};

}  // namespace

int runServer(std::span<char* const> arguments) {
    std::setvbuf(stdout, nullptr, _IOLBF, BUFSIZ);
    const int signals = watchSignals();
    umask(S_IRWXG | S_IRWXO);  // only the owner can use the server's files

    ServerOptions options;
    ServerSettings settings;
    if (!readOptions(arguments, options) || (options.isChild && !readParentsSettings(settings))) {
        std::printf("usage: corvanta_server [--delay=MS] [--loss=PERCENT]\n");
        return 1;
    }
    if (!options.isChild)
        settings = ServerSettings::fromPlatform();

    net::Listener listener;
    if (!startListening(listener, settings))
        return 1;
    Store store;
    if (const std::string path = settings.directory + "/community.db"; !store.open(path)) {
        std::printf("server: %s is damaged or can't be used\n", path.c_str());
        return 1;
    }
    std::printf("server: listening on %s:%u\n", settings.address.c_str(), listener.port());
    RunningServer(listener, store, {settings.password, settings.terms.stepped, options.impairment})
        .run(signals, options.isChild ? STDIN_FILENO : -1);
    return 0;
}

}  // namespace corvanta
