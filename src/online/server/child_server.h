#pragma once

#include <optional>
#include <string_view>

namespace corvanta {

// Starts the `corvanta_server` that is beside this program, with this program's port, clock, timeout and data
// directory. It is open to the network or only to this machine; without a value, the setting "listen"
// decides. It ends with this program, however that ends. A server that is already running is kept if it was
// started in the same way. This function doesn't wait: a link finds the server, or any other program that has
// the port, as soon as it listens.
bool startChildServer(std::optional<bool> openToNetwork, std::string_view password);
void stopChildServer();

}  // namespace corvanta
