#pragma once

#include <string_view>

namespace platform::disc {

// Where files are looked for from now on: "J4_61873\" is the disc, "host0:" and a path a directory of
// the host files. Anything else is reported and changes nothing.
void setDataDirectory(std::string_view directory);

}  // namespace platform::disc
