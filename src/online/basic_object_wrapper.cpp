#include "online/basic_object_wrapper.h"

#include <algorithm>
#include <cstring>

#include "online/client/online_client.h"

namespace corvanta {

BasicObjectWrapper::BasicObjectWrapper(StringRef networkName, u32 /*group*/, bool creator, u32 size,
                                       const void* initial)
    : client(NetworkSystem::InSession() ? OnlineClient::Current() : nullptr),
      name(networkName.hash()),
      contents(size + sizeof mark) {
    if (initial && creator)
        std::memcpy(contents.data(), initial, size);
    if (!client)
        return;
    if (creator) {
        client->objects.Attach(this, name, contents.size());
        client->objects.Publish(networkName, Marked());
    } else {
        client->objects.Subscribe(this, name, contents.size());
    }
}

BasicObjectWrapper::~BasicObjectWrapper() {
    if (client)
        client->objects.Forget(this);
}

void BasicObjectWrapper::Detach() {
    client = nullptr;
    ready = false;
}

std::span<const u8> BasicObjectWrapper::Marked() {
    std::memcpy(&*(contents.end() - sizeof mark), &mark, sizeof mark);
    return contents;
}

void BasicObjectWrapper::GetLatest(void* buffer) const {
    std::memcpy(buffer, contents.data(), contents.size() - sizeof mark);
}

void BasicObjectWrapper::UpdateObject(const void* data, u32 size) {
    std::ranges::fill(contents, 0);
    std::memcpy(contents.data(), data, std::min(size_t(size), contents.size() - sizeof mark));
    if (client)
        client->objects.Write(name, Marked());
}

void BasicObjectWrapper::Receive(std::span<const u8> data) {
    std::ranges::copy(data, contents.begin());
    std::memcpy(&mark, data.last(sizeof mark).data(), sizeof mark);
    ready = altered = true;
}

}  // namespace corvanta
