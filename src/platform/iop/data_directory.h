#pragma once

#include <string_view>

namespace platform::disc {

// Sets where files are looked for: "J4_61873\" is the disc, "host0:" and a path is a directory of the host
// files. Anything else is reported and changes nothing.
void setDataDirectory(std::string_view directory);

}  // namespace platform::disc
