#include <benchmark/benchmark.h>

#include "platform/system.h"

int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    benchmark::RunSpecifiedBenchmarks();
    platform::system::exit(0);
}
