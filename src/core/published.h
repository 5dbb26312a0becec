#pragma once

#include "core/data_registry.h"

namespace corvanta {

// A block of plain data that is published for as long as it lives, under its type's name or a given key.
template <class Block>
class Published : public Block {
public:
    explicit Published(const Block& first = {}) : Published(StringRef(Block::name).hash(), first) {}
    explicit Published(HString blockKey, const Block& first = {}) : Block(first), publishedAs(blockKey) {
        DataRegistry::Publish(publishedAs, static_cast<Block*>(this), sizeof(Block));
    }
    ~Published() { DataRegistry::Withdraw(publishedAs); }
    Published(const Published&) = delete;
    using Block::operator=;

private:
    const HString publishedAs;
};

}  // namespace corvanta
