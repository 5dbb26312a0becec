#pragma once

#include "core/data_registry.h"

namespace corvanta {

// A block of plain data that is published for as long as it lives.
template <class Block>
class Published : public Block {
public:
    explicit Published(HString name, const Block& first = {}) : Block(first), publishedAs(name) {
        DataRegistry::Publish(publishedAs, static_cast<Block*>(this), sizeof(Block));
    }
    ~Published() { DataRegistry::Withdraw(publishedAs); }
    Published(const Published&) = delete;
    using Block::operator=;

private:
    const HString publishedAs;
};

// Follows the block that is published under a name; zeros while there is none. A reader's block is const.
template <class Block>
class Subscription {
public:
    explicit Subscription(HString name) : key(name) { DataRegistry::Subscribe(key, &block); }
    ~Subscription() { DataRegistry::Unsubscribe(key, &block); }
    Subscription(const Subscription&) = delete;
    Subscription& operator=(const Subscription&) = delete;

    Block& operator*() const { return *block; }
    Block* operator->() const { return block; }

private:
    const HString key;
    Block* block = nullptr;
};

}  // namespace corvanta
