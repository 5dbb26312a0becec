#pragma once

#include <algorithm>
#include <optional>

#include "platform/host_heap.h"

namespace platform {

// Shares out a range of addresses: a block gets the lowest gap that holds it.
class FirstFit {
public:
    struct Block {
        size_t start, end;
    };

    constexpr FirstFit(size_t start, size_t end) : all{start, end} {}

    std::optional<size_t> take(size_t size) {
        size_t start = all.start;
        auto next = blocks.begin();
        while (next != blocks.end() && next->start - start < size)
            start = next++->end;
        if (size > all.end - start)
            return {};
        blocks.insert(next, {start, start + size});
        return start;
    }

    // The last block that starts at or before an address.
    std::optional<Block> from(size_t address) const {
        const auto next = std::ranges::upper_bound(blocks, address, {}, &Block::start);
        return next == blocks.begin() ? std::nullopt : std::optional(next[-1]);
    }

    // Returns the block, or nothing when none starts there.
    std::optional<Block> release(size_t start) {
        const auto found = std::ranges::lower_bound(blocks, start, {}, &Block::start);
        if (found == blocks.end() || found->start != start)
            return {};
        const Block block = *found;
        blocks.erase(found);
        return block;
    }

    void releaseAll() { blocks.clear(); }

private:
    Block all;
    HostVector<Block> blocks;  // in use, sorted by address
};

}  // namespace platform
