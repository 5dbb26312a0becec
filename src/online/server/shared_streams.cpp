#include "online/server/shared_streams.h"

namespace corvanta {

using namespace protocol;

SharedStreams::Stream* SharedStreams::find(StreamId id) {
    const auto publisher = published.find(id.publisher);
    if (publisher == published.end())
        return nullptr;
    const auto stream = publisher->second.find(id.number);
    return stream == publisher->second.end() ? nullptr : &stream->second;
}

void SharedStreams::handle(ClientId sender, const PublishStream& message) {
    auto& streams = published[sender];
    if (streams.size() == maxStreams && !streams.contains(message.number))
        return members.send(sender, StreamRefused{message.number});
    streams[message.number].channel =
        message.reliable ? Connection::Channel::Reliable : Connection::Channel::Unreliable;
}

void SharedStreams::handle(ClientId sender, const RemoveStream& message) {
    published[sender].erase(message.number);
}

void SharedStreams::handle(ClientId sender, const SubscribeStream& message) {
    Stream* const stream = find(message.stream);
    if (stream && message.subscribe)
        stream->subscribers.insert(sender);
    else if (stream)
        stream->subscribers.erase(sender);
}

void SharedStreams::handle(ClientId sender, const WriteStream& message) {
    const StreamId id = {sender, message.number};
    if (const Stream* const stream = find(id))
        for (const ClientId subscriber : stream->subscribers)
            members.send(subscriber, StreamRecord{id, message.bytes}, stream->channel);
}

void SharedStreams::forget(ClientId member) {
    published.erase(member);
    for (auto& [publisher, streams] : published)
        for (auto& [number, stream] : streams)
            stream.subscribers.erase(member);
}

}  // namespace corvanta
