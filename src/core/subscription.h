#pragma once

#include "core/data_registry.h"

namespace corvanta {

// Reads a published block for as long as it lives; zeros while nothing is published under the name. A type
// with a single block holds that name itself: "static constexpr const char* name".
template <class Block>
class Subscription {
public:
    Subscription() : Subscription(StringRef(Block::name)) {}
    explicit Subscription(HString blockKey) : key(blockKey) { DataRegistry::Subscribe(key, &block); }
    explicit Subscription(StringRef name) : Subscription(name.hash()) {}
    ~Subscription() { DataRegistry::Unsubscribe(key, &block); }
    Subscription(const Subscription&) = delete;
    Subscription& operator=(const Subscription&) = delete;

    const Block& operator*() const { return *block; }
    const Block* operator->() const { return block; }

private:
    const HString key;
    const Block* block = nullptr;
};

}  // namespace corvanta
