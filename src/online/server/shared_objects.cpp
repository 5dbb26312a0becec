#include "online/server/shared_objects.h"

namespace corvanta {

using namespace protocol;

// A sound game keeps a lock for some round trips, and asks again 5 s after a denial.
constexpr u64 longestLock = 12'000'000, askingPause = 6'000'000;

SharedObjects::Object* SharedObjects::find(ObjectName name) {
    const auto found = objects.find(name);
    return found == objects.end() ? nullptr : &found->second;
}

void SharedObjects::handle(ClientId sender, const PublishObject& message) {
    members.send(sender, ObjectPublished{message.name, publish(sender, message)});
}

bool SharedObjects::publish(ClientId sender, const PublishObject& message) {
    if (!members.isHost(sender))
        return false;
    if (Object* const existing = find(message.name)) {
        if (existing->bytes.size() != message.bytes.size())
            return false;
        existing->subscribers.insert(sender);
        handle(sender, WriteObject{message.name, message.bytes});
        return true;
    }
    if (objects.size() == maxObjects)
        return false;

    objects[message.name] = {message.guard,
                             message.guard == Guard::OthersLock ? message.lock : message.name,
                             {message.bytes.begin(), message.bytes.end()},
                             nobody,
                             {sender}};
    for (auto& [member, requests] : waiting)
        if (const auto request = requests.extract(message.name))
            handle(member, RequestObject{message.name, request.mapped()});
    return true;
}

void SharedObjects::handle(ClientId sender, const RequestObject& message) {
    if (Object* const object = find(message.name)) {
        if (message.subscribe)
            object->subscribers.insert(sender);
        members.send(sender, ObjectContents{message.name, true, {object->bytes}});
    } else if (auto& requests = waiting[sender];
               requests.size() < maxObjects || requests.contains(message.name)) {
        requests[message.name] |= message.subscribe;
    }
}

bool SharedObjects::mayWrite(ClientId member, const Object& object) {
    if (object.guard == Guard::Master)
        return member == members.master;
    const Object* const locked = find(object.lock);
    return locked && locked->holder == member;
}

void SharedObjects::handle(ClientId sender, const WriteObject& message) {
    Object* const object = find(message.name);
    if (!object || object->bytes.size() != message.bytes.size() || !mayWrite(sender, *object))
        return;
    std::ranges::copy(message.bytes, object->bytes.begin());
    for (const ClientId subscriber : object->subscribers)
        if (subscriber != sender)
            members.send(subscriber, ObjectContents{message.name, false, message.bytes});
}

bool SharedObjects::mayLock(ClientId member, const Object& object) const {
    if (object.holder != nobody)
        return object.holder == member;
    if (object.guard == Guard::MastersLock)
        return members.master == nobody || members.master == member;
    return object.guard == Guard::Lock;
}

// His game is disconnected for it.
void SharedObjects::endLongLock(Object& object) {
    SessionMembers::Seat* const holder = members.find(object.holder);
    if (!holder || object.guard != Guard::Lock)
        return;
    if (!object.wantedSince)
        object.wantedSince = now;
    if (now - *object.wantedSince < longestLock)
        return;
    holder->keepsLock = true;
    object.holder = nobody;
}

void SharedObjects::handle(ClientId sender, const RequestLock& message) {
    Object* const object = find(message.name);
    if (object && object->holder != sender)
        endLongLock(*object);
    const bool granted = object && mayLock(sender, *object);
    if (granted) {
        if (object->lastHolder != sender || now - object->releasedAt > askingPause)
            object->wantedSince.reset();
        object->holder = object->lastHolder = sender;
    }
    members.send(sender, LockAnswer{message.name, granted});
}

void SharedObjects::handle(ClientId sender, const ReleaseLock& message) {
    if (Object* const object = find(message.name); object && object->holder == sender) {
        object->holder = nobody;
        object->releasedAt = now;
    }
}

void SharedObjects::forget(ClientId member) {
    waiting.erase(member);
    for (auto& [name, object] : objects) {
        object.subscribers.erase(member);
        if (object.holder == member)
            object.holder = nobody;
    }
}

}  // namespace corvanta
