#pragma once

#include <optional>
#include <string_view>

namespace corvanta {

// Starts `corvanta_server` from beside this program, open to the network or to this machine, or as the
// setting "listen" says, with this program's port, clock, timeout and data directory. It ends with this
// program, however that ends. One that runs already is kept if it was started alike. Nothing is waited for: a
// link finds the server as soon as it listens, or whoever has the port instead.
bool startChildServer(std::optional<bool> openToNetwork, std::string_view password);
void stopChildServer();

}  // namespace corvanta
