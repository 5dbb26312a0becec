#pragma once

#include <vector>

#include "online/client/server_channel.h"
#include "online/network_system.h"

namespace corvanta {

// The streams that a client publishes, and those that it has subscribed to.
class ClientStreams {
public:
    explicit ClientStreams(ServerChannel& toServer) : channel(toServer) {}

    object_id_t Publish(u32 ownGlobalId, u32 size, StreamKind kind);  // invalid when there are too many
    void Remove(object_id_t stream);
    void Write(object_id_t stream, std::span<const u8> record);

    void Subscribe(object_id_t stream, std::span<u8> buffer, u32* bytesReceived);
    void Unsubscribe(object_id_t stream);
    void Forget(const void* buffer);

    void Receive(const protocol::StreamRecord& message);
    void Receive(const protocol::StreamRefused& message);
    void DeliverBacklogs();  // a packet to each subscriber that has taken its last one
    void Clear();            // at the session's end

private:
    struct Publication {
        object_id_t id;
        u32 size;
        StreamKind kind;
    };
    struct Subscription {
        object_id_t id;
        std::span<u8> buffer;
        u32* bytesReceived;
        std::vector<std::vector<u8>> backlog = {};
    };

    ServerChannel& channel;
    std::vector<Publication> publications;
    std::vector<Subscription> subscriptions;
    u16 lastNumber = 0;
};

}  // namespace corvanta
