#pragma once

#include <algorithm>

#include "core/text/string_ref.h"

namespace corvanta {

// A text in a field of a stored record. What doesn't fit is cut off; the rest of the field is zeros.
template <int size>
class CareerText {
public:
    CareerText() = default;
    CareerText(StringRef text) { std::copy_n(text.text, std::min(text.length, size - 1), characters); }
    CareerText(const char* text) : CareerText(StringRef(text)) {}

    operator StringRef() const { return view(); }
    StringRef view() const {
        return {characters, int(std::find(characters, characters + size, '\0') - characters)};
    }
    HString hash() const { return view().hash(); }
    bool is(StringRef other) const { return view() == other; }
    bool empty() const { return characters[0] == '\0'; }
    bool ends() const { return view().length < size; }  // a loaded one may not

private:
    char characters[size] = {};
};

using CareerName = CareerText<32>;

}  // namespace corvanta
