#pragma once

#include <string>

#include "online/protocol/fields.h"
#include "platform/link.h"

namespace corvanta {

struct ServerSettings {
    static constexpr const char* childArgument = "--child";  // the settings come on the standard input
    static constexpr size_t maxBytes = 4096;

    static ServerSettings fromPlatform();
    void write(protocol::FieldWriter& writer) const;
    bool read(std::span<const u8> bytes);

    std::string address;
    u16 port = 0;
    platform::net::Terms terms;
    std::string directory;  // of its files
    std::string password;   // empty: none
};

}  // namespace corvanta
