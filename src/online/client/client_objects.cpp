#include "online/client/client_objects.h"

#include <algorithm>
#include <utility>

#include "database/lap_records.h"
#include "online/basic_object_wrapper.h"
#include "online/locked_object.h"

namespace corvanta {
namespace {

// Who may write which object, and where it has lap times. The server doesn't know the names, so it is told
// with each publication.
void setGuard(protocol::PublishObject& publication, StringRef name, bool locked) {
    if (name.endsWith("GhostBits")) {
        publication.guard = protocol::Guard::OthersLock;
        publication.lock = StringRef("SessionGhostLAO").hash().value;
    } else if (name == "gridconfig" || name == "masterstreams") {
        publication.guard = protocol::Guard::MastersLock;
    } else {
        publication.guard = locked ? protocol::Guard::Lock : protocol::Guard::Master;
    }
    if (name == "TAresults")
        publication.lapTimes = {
            sizeof(LockedObjectHeader) + offsetof(LapRecordTable, records) + offsetof(LapRecord, time),
            sizeof(LapRecord), std::size(LapRecordTable().records)};
}

}  // namespace

ClientObjects::Binding& ClientObjects::Bind(Receiver receiver, HString name, size_t size) {
    for (Binding& binding : bindings) {
        if (binding.receiver == receiver && binding.name == name && binding.size == size)
            return binding;
    }
    return bindings.emplace_back(Binding{receiver, name, size});
}

void ClientObjects::Attach(Receiver receiver, HString name, size_t size) {
    Bind(receiver, name, size).lasting = true;
}

void ClientObjects::Forget(Receiver receiver) {
    std::erase_if(bindings, [&](const Binding& binding) { return binding.receiver == receiver; });
}

void ClientObjects::Publish(StringRef name, std::span<const u8> contents, bool locked) {
    if (contents.size() > protocol::maxObjectBytes) {
        failed = true;
        return;
    }
    protocol::PublishObject publication{.name = name.hash().value, .bytes = contents};
    setGuard(publication, name, locked);
    channel.Send(publication);
    unconfirmed.push_back(name.hash());
    if (name == "ServerOptions")  // they are what the other members wait for
        channel.Send(protocol::StartSession{});
}

void ClientObjects::Request(Receiver receiver, HString name, size_t size) {
    Bind(receiver, name, size).awaited = true;
    channel.Send(protocol::RequestObject{name.value});
}

void ClientObjects::Subscribe(Receiver receiver, HString name, size_t size) {
    Attach(receiver, name, size);
    channel.Send(protocol::RequestObject{name.value, true});
}

void ClientObjects::Write(HString name, std::span<const u8> contents) {
    channel.Send(protocol::WriteObject{name.value, contents});
}

bool ClientObjects::AllAnswered() const {
    return unconfirmed.empty() && std::ranges::none_of(bindings, &Binding::awaited);
}

ClientObjects::Progress ClientObjects::Outcome() {
    if (!AllAnswered())
        return Progress::Waiting;
    return std::exchange(failed, false) ? Progress::Failed : Progress::Done;
}

void ClientObjects::Receive(const protocol::ObjectPublished& message) {
    const auto publication = std::ranges::find(unconfirmed, HString{message.name});
    if (publication == unconfirmed.end())
        return;
    unconfirmed.erase(publication);
    failed |= !message.accepted;
    for (const Binding& binding : bindings) {
        if (binding.name.value != message.name || !message.accepted)
            continue;
        if (const auto* const object = std::get_if<BaseLockedAccessObject*>(&binding.receiver))
            (*object)->ready = true;
        else if (const auto* const wrapper = std::get_if<BasicObjectWrapper*>(&binding.receiver))
            (*wrapper)->ready = true;
    }
}

void ClientObjects::Receive(const protocol::ObjectContents& message) {
    const HString name{message.name};
    for (Binding& binding : bindings) {
        if (binding.name != name)
            continue;
        const bool wasAwaited = std::exchange(binding.awaited, false);
        if (binding.size != message.bytes.size())
            failed |= wasAwaited;
        else if (const auto* const object = std::get_if<BaseLockedAccessObject*>(&binding.receiver))
            (*object)->Receive(message.bytes);
        else if (const auto* const wrapper = std::get_if<BasicObjectWrapper*>(&binding.receiver))
            (*wrapper)->Receive(message.bytes);
        else
            std::ranges::copy(message.bytes, static_cast<u8*>(std::get<void*>(binding.receiver)));
    }
    std::erase_if(bindings, [&](const Binding& binding) { return binding.name == name && !binding.lasting; });
}

void ClientObjects::Receive(const protocol::LockAnswer& message) {
    for (const Binding& binding : bindings) {
        const auto* const object = std::get_if<BaseLockedAccessObject*>(&binding.receiver);
        if (object && binding.name.value == message.name)
            return (*object)->ReceiveLock(message.granted);
    }
}

void ClientObjects::Clear() {
    for (const Binding& binding : bindings) {
        if (const auto* const object = std::get_if<BaseLockedAccessObject*>(&binding.receiver))
            (*object)->Detach();
        else if (const auto* const wrapper = std::get_if<BasicObjectWrapper*>(&binding.receiver))
            (*wrapper)->Detach();
    }
    bindings.clear();
    unconfirmed.clear();
    failed = false;
}

}  // namespace corvanta
