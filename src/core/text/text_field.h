#pragma once

#include <algorithm>
#include <span>

#include "core/text/string_ref.h"

// Texts inside stored records: arrays of characters that hold a NUL.
namespace corvanta {

// Cuts the text to what fits; the bytes behind it are zeros.
inline void setTextField(std::span<char> field, StringRef text) {
    const auto end = std::copy_n(text.text, std::min(size_t(text.length), field.size() - 1), field.begin());
    std::fill(end, field.end(), '\0');
}

inline bool textFieldEnds(std::span<const char> field) {
    return std::ranges::find(field, '\0') != field.end();
}

}  // namespace corvanta
