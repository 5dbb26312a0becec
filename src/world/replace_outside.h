#pragma once

#include <type_traits>

namespace corvanta {

// For values from a file: one that makes no sense is replaced by a sound one.
template <class T>
void replaceOutside(T& value, std::type_identity_t<T> least, std::type_identity_t<T> most,
                    std::type_identity_t<T> sound) {
    if (!(value >= least && value <= most))
        value = sound;
}

}  // namespace corvanta
