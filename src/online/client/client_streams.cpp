#include "online/client/client_streams.h"

#include <algorithm>
#include <limits>

namespace corvanta {
namespace {

constexpr size_t longestBacklog = 64;  // packets; a whole ghost has fewer

protocol::StreamId onTheWire(object_id_t stream) { return {u16(stream.owner), u16(stream.number)}; }

}  // namespace

object_id_t ClientStreams::Publish(u32 ownGlobalId, u32 size, StreamKind kind) {
    if (publications.size() == protocol::maxStreams || size > protocol::maxPayloadBytes)
        return {};
    const object_id_t id{ownGlobalId, ++lastNumber};
    publications.push_back({id, size, kind});
    channel.Send(protocol::PublishStream{lastNumber, kind == StreamKind::Reliable});
    return id;
}

void ClientStreams::Remove(object_id_t stream) {
    if (std::erase_if(publications, [&](const Publication& own) { return own.id == stream; }))
        channel.Send(protocol::RemoveStream{u16(stream.number)});
}

void ClientStreams::Write(object_id_t stream, std::span<const u8> record) {
    using platform::net::Channel;
    const auto own = std::ranges::find(publications, stream, &Publication::id);
    if (own != publications.end() && record.size() <= own->size) {
        channel.Send(protocol::WriteStream{u16(stream.number), record},
                     own->kind == StreamKind::Reliable ? Channel::Reliable : Channel::Unreliable);
    }
}

void ClientStreams::Subscribe(object_id_t stream, std::span<u8> buffer, u32* bytesReceived) {
    if (!protocol::isClientId(stream.owner) || stream.number > std::numeric_limits<u16>::max())
        return;
    std::erase_if(subscriptions, [&](const Subscription& old) { return old.id == stream; });
    subscriptions.push_back({stream, buffer, bytesReceived});
    channel.Send(protocol::SubscribeStream{onTheWire(stream)});
}

void ClientStreams::Unsubscribe(object_id_t stream) {
    if (std::erase_if(subscriptions, [&](const Subscription& old) { return old.id == stream; }))
        channel.Send(protocol::SubscribeStream{onTheWire(stream), false});
}

void ClientStreams::Forget(const void* buffer) {
    std::erase_if(subscriptions, [&](const Subscription& old) { return old.buffer.data() == buffer; });
}

void ClientStreams::Receive(const protocol::StreamRecord& message) {
    const object_id_t stream{message.stream.publisher, message.stream.number};
    const auto subscription = std::ranges::find(subscriptions, stream, &Subscription::id);
    if (subscription == subscriptions.end())
        return;
    const size_t size = message.bytes.size();
    if (!subscription->bytesReceived) {
        if (size == subscription->buffer.size())
            std::ranges::copy(message.bytes, subscription->buffer.begin());
    } else if (size > 0 && size <= subscription->buffer.size() &&
               subscription->backlog.size() < longestBacklog) {
        subscription->backlog.emplace_back(message.bytes.begin(), message.bytes.end());
    }
}

void ClientStreams::Receive(const protocol::StreamRefused& message) {
    std::erase_if(publications, [&](const Publication& own) { return own.id.number == message.number; });
}

void ClientStreams::DeliverBacklogs() {
    for (auto& [id, buffer, bytesReceived, backlog] : subscriptions) {
        if (backlog.empty() || *bytesReceived != 0)
            continue;
        std::ranges::copy(backlog.front(), buffer.begin());
        *bytesReceived = u32(backlog.front().size());
        backlog.erase(backlog.begin());
    }
}

void ClientStreams::Clear() {
    publications.clear();
    subscriptions.clear();
}

}  // namespace corvanta
