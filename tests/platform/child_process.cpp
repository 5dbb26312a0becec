#include "tests/platform/child_process.h"

#include <sys/wait.h>
#include <unistd.h>

#include <cstdio>

#include "platform/system.h"

namespace corvanta {

ChildResult runInChild(void (*function)()) {
    std::fflush(stdout);
    int ends[2];
    if (pipe(ends) != 0)
        return {-1, "no pipe"};
    const pid_t child = fork();
    if (child == 0) {
        dup2(ends[1], STDOUT_FILENO);
        function();
        platform::system::exit(0);
    }
    close(ends[1]);
    ChildResult result;
    char buffer[4096];
    for (ssize_t bytes; (bytes = read(ends[0], buffer, sizeof buffer)) > 0;)
        result.output.append(buffer, bytes);
    close(ends[0]);
    int status = 0;
    waitpid(child, &status, 0);
    result.status = WIFEXITED(status) ? WEXITSTATUS(status) : -1;
    return result;
}

}  // namespace corvanta
