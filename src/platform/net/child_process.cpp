#include "platform/child_process.h"

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <climits>
#include <cstdio>

#include "platform/host_heap.h"

namespace platform {

static HostString besideThisProgram(const char* name) {
    char own[PATH_MAX];
    const HostString path(own, std::max<ssize_t>(readlink("/proc/self/exe", own, sizeof own), 0));
    return path.substr(0, path.rfind('/') + 1) + name;
}

bool ChildProcess::start(const char* name, const char* argument, std::span<const u8> input) {
    stop();
    const HostString path = besideThisProgram(name);
    i32 ends[2];
    bool started = pipe2(ends, O_CLOEXEC) == 0;
    if (started) {
        pipe = ends[1];
        posix_spawn_file_actions_t actions;
        posix_spawn_file_actions_init(&actions);
        posix_spawn_file_actions_adddup2(&actions, ends[0], STDIN_FILENO);
        const char* const arguments[] = {path.c_str(), argument, nullptr};
        started = write(pipe, input.data(), input.size()) == ssize_t(input.size()) &&
                  posix_spawn(&process, path.c_str(), &actions, nullptr, const_cast<char**>(arguments),
                              environ) == 0;
        posix_spawn_file_actions_destroy(&actions);
        close(ends[0]);
    }
    if (!started) {
        std::printf("%s can't be started\n", path.c_str());
        process = -1;
        stop();
    }
    return started;
}

bool ChildProcess::isRunning() {
    if (process > 0 && waitpid(process, nullptr, WNOHANG) != 0)
        process = -1;
    return process > 0;
}

void ChildProcess::stop() {
    if (pipe >= 0)
        close(pipe);
    if (process > 0)
        waitpid(process, nullptr, 0);
    process = pipe = -1;
}

}  // namespace platform
