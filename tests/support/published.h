#pragma once

#include "core/data_registry.h"

namespace corvanta {

// A copy of what is published under a name, or zeros.
template <class Block>
Block published(StringRef name) {
    const Block* slot;
    DataRegistry::Subscribe(name.hash(), &slot);
    const Block copy = *slot;
    DataRegistry::Unsubscribe(name.hash(), &slot);
    return copy;
}

}  // namespace corvanta
