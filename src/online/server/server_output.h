#pragma once

#include "online/server/store_requests.h"

namespace corvanta {

// All that the server's rules do to the world. None of it may call the rules back.
class ServerOutput {
public:
    virtual ~ServerOutput() = default;

    virtual void send(platform::net::PeerId peer, platform::net::Channel channel,
                      std::span<const u8> packet) = 0;
    virtual void close(platform::net::PeerId peer) = 0;  // after what was sent
    virtual void ask(store::Job job) = 0;
    virtual void print(const std::string& line) = 0;
};

}  // namespace corvanta
