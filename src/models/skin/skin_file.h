#pragma once

#include <functional>

#include "core/streams/stored_values.h"

namespace corvanta {

// Opens a skeleton, skin or animation for `read`. False, after one line with the file's name, when it is
// missing or `read` left it damaged.
bool ReadSkinFile(StringRef path, const std::function<void(ValueReader&)>& read);
bool ReadSkinFile(StringRef path, Input* opened, const std::function<void(ValueReader&)>& read);

String ReadName(ValueReader& file);  // up to its NUL

}  // namespace corvanta
