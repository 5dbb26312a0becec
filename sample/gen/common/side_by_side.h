#pragma once

#include <algorithm>
#include <atomic>
#include <future>
#include <thread>
#include <vector>

namespace corvanta::samplegen {

// Calls work(0) to work(count - 1) in no particular order, and `atOnce` of them at the same time. An
// exception that a call throws is passed on.
template <class Work>
void sideBySide(size_t count, const Work& work,
                size_t atOnce = std::max(1u, std::thread::hardware_concurrency())) {
    std::atomic<size_t> next = 0;
    std::vector<std::future<void>> hands;
    while (hands.size() < std::min(count, atOnce))
        hands.push_back(std::async(std::launch::async, [&] {
            for (size_t i; (i = next++) < count;)
                work(i);
        }));
    for (std::future<void>& hand : hands)
        hand.get();
}

}  // namespace corvanta::samplegen
