#include "tests/support/test_server.h"

#include <fcntl.h>
#include <netinet/in.h>
#include <sys/prctl.h>
#include <sys/un.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <cstdio>

#include "online/protocol/messages.h"
#include "tests/support/paths.h"

namespace corvanta {
namespace {

bool canBind(int socket, const auto& address) {
    return bind(socket, reinterpret_cast<const sockaddr*>(&address), sizeof address) == 0;
}

std::vector<char*> pointersTo(std::vector<std::string>& texts) {
    std::vector<char*> pointers;
    for (std::string& text : texts)
        pointers.push_back(text.data());
    pointers.push_back(nullptr);
    return pointers;
}

}  // namespace

// The ports lie below those that the system hands out. A reservation is a socket with the port in its name.
u16 reservePort() {
    constexpr int firstPort = 10'000, ports = 5000;
    const int reservation = socket(AF_UNIX, SOCK_DGRAM | SOCK_CLOEXEC, 0);
    static int next = getpid() * 7;
    for (int tries = 0; tries < ports; tries++) {
        const u16 port = firstPort + next++ % ports;
        sockaddr_un name = {AF_UNIX, {}};
        std::snprintf(name.sun_path + 1, sizeof name.sun_path - 1, "corvanta-port-%u", port);
        const int probe = socket(AF_INET, SOCK_DGRAM | SOCK_CLOEXEC, 0);
        const bool isFree = canBind(probe, sockaddr_in{AF_INET, htons(port), {htonl(INADDR_LOOPBACK)}, {}});
        close(probe);
        if (isFree && canBind(reservation, name))
            return port;
    }
    std::abort();
}

TestServer::TestServer(Setup chosen) : setup(std::move(chosen)) { start(); }

TestServer::~TestServer() { stop(SIGKILL); }

bool TestServer::start() {
    std::vector<std::string> arguments = setup.arguments;
    arguments.insert(arguments.begin(), builtPath("corvanta_server"));
    std::vector<std::string> environment = {"XDG_CONFIG_HOME=" + directory.path(),
                                            "CORVANTA_DATA=" + directory.path(),
                                            "CORVANTA_PORT=" + std::to_string(port),
                                            "CORVANTA_SERVER_PASSWORD=" + setup.password,
                                            "CORVANTA_NET_TIMEOUT=" + std::to_string(setup.timeoutSeconds),
                                            setup.stepped ? "CORVANTA_CLOCK=stepped" : "CORVANTA_CLOCK=real"};
    const std::vector<char*> argumentList = pointersTo(arguments), environmentList = pointersTo(environment);
    const int log =
        open((directory.path() + "/output").c_str(), O_WRONLY | O_CREAT | O_TRUNC | O_CLOEXEC, 0600);
    process = vfork();
    if (process == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);  // also when the test crashes
        dup2(log, STDOUT_FILENO);
        execve(argumentList[0], argumentList.data(), environmentList.data());
        _exit(127);
    }
    close(log);

    while (output().find("listening") == std::string::npos) {
        if (waitpid(process, &status, WNOHANG) != 0) {
            process = -1;
            return false;
        }
        platform::net::sleepReal(2000);
    }
    return true;
}

int TestServer::stop(int signal) {
    if (process > 0) {
        kill(process, signal);
        waitpid(process, &status, 0);
        process = -1;
    }
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

platform::net::Link::Setup TestServer::linkSetup() const {
    return {"",
            port,
            (directory.path() + "/known_servers").c_str(),
            {protocol::version, setup.stepped, u32(setup.timeoutSeconds) * 1000}};
}

}  // namespace corvanta
