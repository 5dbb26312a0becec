#pragma once

#include <atomic>
#include <cstdlib>
#include <string>
#include <unordered_map>
#include <vector>

#include "platform/types.h"

// The layer's own data is on the C library's heap, because the game's heaps are built on this layer.
namespace platform {

inline constinit std::atomic<u64> hostAllocations = 0;  // so far

template <class T>
struct HostAllocator {
    using value_type = T;
    HostAllocator() = default;
    template <class U>
    HostAllocator(const HostAllocator<U>&) {}

    T* allocate(size_t count) {
        static_assert(alignof(T) <= 16);
        hostAllocations.fetch_add(1, std::memory_order_relaxed);
        if (void* p = std::malloc(count * sizeof(T)))
            return static_cast<T*>(p);
        std::abort();
    }
    void deallocate(T* p, size_t) { std::free(p); }
    template <class U>
    bool operator==(const HostAllocator<U>&) const {
        return true;
    }
};

using HostString = std::basic_string<char, std::char_traits<char>, HostAllocator<char>>;
template <class T>
using HostVector = std::vector<T, HostAllocator<T>>;
template <class K, class V, class H = std::hash<K>, class E = std::equal_to<K>>
using HostMap = std::unordered_map<K, V, H, E, HostAllocator<std::pair<const K, V>>>;

}  // namespace platform
