#pragma once

#include "core/records/value_types.h"
#include "core/text/text_field.h"

namespace corvanta {

// A text of at most 15 characters inside a record of fixed size. The bytes after it are 0.
struct FString {
    char text[16] = {};

    FString() = default;
    FString(StringRef source) { setTextField(text, source); }

    operator StringRef() const { return text; }
};
static_assert(sizeof(FString) == 16 && alignof(FString) == 1);

template <>
inline constexpr const char* TypeName<FString> = "FString";

inline bool ReadValue(FString& value, StringRef text) {
    value = text.trim();
    return true;
}

}  // namespace corvanta
