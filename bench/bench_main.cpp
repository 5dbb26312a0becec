#include <benchmark/benchmark.h>

#include <cstdlib>

#include "platform/system.h"

int main(int argc, char** argv) {
    setenv("CORVANTA_VIDEO", "none", 0);
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    platform::system::exit(0);
}
