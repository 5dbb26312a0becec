#pragma once

#include <functional>

#include "core/streams/stored_values.h"

namespace corvanta {

// Opens a skeleton, skin or animation for `read`. If the file is missing, or `read` leaves it damaged, the
// result is false and one line names the file.
bool ReadSkinFile(StringRef path, const std::function<void(ValueReader&)>& read);
bool ReadSkinFile(StringRef path, Input* opened, const std::function<void(ValueReader&)>& read);

String ReadName(ValueReader& file);  // up to its NUL

}  // namespace corvanta
