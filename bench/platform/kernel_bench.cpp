#include <benchmark/benchmark.h>

#include <mutex>

#include "platform/kernel.h"

using platform::kernel::Semaphore;

namespace {

// Every allocation of the game takes and gives back a semaphore.
void semaphore(benchmark::State& state) {
    static Semaphore mutex(1, 1);
    for (auto _ : state) {
        mutex.wait();
        mutex.signal();
    }
}

void standardMutex(benchmark::State& state) {
    static std::mutex mutex;
    for (auto _ : state) {
        mutex.lock();
        mutex.unlock();
    }
}

BENCHMARK(semaphore)->Threads(1)->Threads(4);
BENCHMARK(standardMutex)->Threads(1)->Threads(4);

}  // namespace
