#pragma once

#include "platform/net/cipher.h"

namespace platform::net {

// Trust on first use. The file has a line for each server: "192.0.2.7:7001", a space, its key in hexadecimal.
// A new server is added. When a known one has another key, a console line says which line of the file to
// remove.
bool trustServer(const HostString& path, const HostString& server, u16 port, const ServerKey& key);

}  // namespace platform::net
