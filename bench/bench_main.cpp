#include <benchmark/benchmark.h>
#include <unistd.h>
#include <ext/stdio_filebuf.h>

#include <cstdio>
#include <cstdlib>
#include <memory>
#include <ostream>

#include "platform/system.h"

int main(int argc, char** argv) {
    setenv("CORVANTA_VIDEO", "none", 0);
    benchmark::Initialize(&argc, argv);

    // The console shows only the results, without the game's own lines between them.
    const std::unique_ptr<benchmark::BenchmarkReporter> results(benchmark::CreateDefaultDisplayReporter());
    __gnu_cxx::stdio_filebuf<char> consoleBuffer(dup(STDOUT_FILENO), std::ios::out);
    std::ostream console(&consoleBuffer);
    results->SetOutputStream(&console);
    if (!std::freopen("/dev/null", "w", stdout))
        return 1;
    benchmark::RunSpecifiedBenchmarks(results.get());
    console.flush();
    platform::system::exit(0);
}
