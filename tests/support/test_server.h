#pragma once

#include <string>
#include <vector>

#include "platform/link.h"
#include "tests/support/temporary_directory.h"

namespace corvanta {

// A UDP port of this machine that is free, and that no other test is given while this process lives.
u16 reservePort();

// The real `corvanta_server` as a process, with a port and a data directory of its own.
class TestServer {
public:
    struct Setup {
        bool stepped = false;
        std::string password = {};
        int timeoutSeconds = 60;
        std::vector<std::string> arguments = {};
    };

    TestServer() : TestServer(Setup{}) {}
    explicit TestServer(Setup chosen);  // starts it
    ~TestServer();

    bool start();          // true once it listens, false when it ends instead
    int stop(int signal);  // its exit status, or -1 if it was killed; signal 0 only waits
    int processId() const { return process; }
    std::string output() const { return directory.read("output"); }  // since its last start

    platform::net::Link::Setup linkSetup()
        const;  // for a game with its "known_servers" in the same directory

    const TemporaryDirectory directory;
    u16 port = reservePort();

private:
    Setup setup;
    int process = -1;
    int status = -1;
};

}  // namespace corvanta
