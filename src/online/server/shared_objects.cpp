#include "online/server/shared_objects.h"

#include <bit>

namespace corvanta {

using namespace protocol;

// A sound game keeps a lock for a few round trips, and asks again 5 s after a denial.
constexpr u64 longestLock = 12'000'000, askingPause = 6'000'000;

static bool hasImpossibleLap(std::span<const u8> bytes, const LapTimes& times) {
    for (size_t i = 0, at = times.first; i < times.count && at + 4 <= bytes.size(); i++, at += times.stride) {
        const u32 bits = bytes[at] | bytes[at + 1] << 8 | bytes[at + 2] << 16 | u32(bytes[at + 3]) << 24;
        if (!(std::bit_cast<f32>(bits) * 1000 >= shortestLapMs))
            return true;
    }
    return false;
}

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
                             {sender},
                             message.lapTimes};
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
    if (hasImpossibleLap(message.bytes, object->lapTimes)) {
        members.find(sender)->offence = "sent an impossible lap time";
        return;
    }
    std::ranges::copy(message.bytes, object->bytes.begin());
    for (const ClientId subscriber : object->subscribers)
        if (subscriber != sender)
            members.send(subscriber, ObjectContents{message.name, false, message.bytes});
}

// A member who has waited long for a lock gets it next, even if others keep passing it to each other.
bool SharedObjects::mayLock(ClientId member, const Object& object) const {
    if (object.holder != nobody)
        return object.holder == member;
    if (object.guard == Guard::MastersLock)
        return members.master == nobody || members.master == member;
    return object.guard == Guard::Lock && (object.waits.empty() || object.waits.front().member == member ||
                                           now - object.waits.front().since < longestLock);
}

// Takes the lock from a member who has kept it for too long while others waited, and disconnects his game.
void SharedObjects::endLongLock(Object& object) {
    SessionMembers::Seat* const holder = members.find(object.holder);
    if (!holder || object.guard != Guard::Lock || object.waits.empty() ||
        now - std::max(object.waits.front().since, object.keptSince) < longestLock)
        return;
    holder->offence = "kept a lock from the others";
    object.holder = nobody;
}

bool SharedObjects::lock(ClientId member, Object& object) {
    std::erase_if(object.waits, [this](const Wait& wait) { return now - wait.askedAt > askingPause; });
    if (object.holder != member)
        endLongLock(object);
    const auto wait = std::ranges::find(object.waits, member, &Wait::member);
    if (!mayLock(member, object)) {
        if (wait == object.waits.end())
            object.waits.push_back({member, now, now});
        else
            wait->askedAt = now;
        return false;
    }
    if (wait != object.waits.end())
        object.waits.erase(wait);
    if (object.lastHolder != member || now - object.releasedAt > askingPause)
        object.keptSince = now;
    object.holder = object.lastHolder = member;
    return true;
}

void SharedObjects::handle(ClientId sender, const RequestLock& message) {
    Object* const object = find(message.name);
    members.send(sender, LockAnswer{message.name, object && lock(sender, *object)});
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
        std::erase_if(object.waits, [member](const Wait& wait) { return wait.member == member; });
        if (object.holder == member)
            object.holder = nobody;
    }
}

}  // namespace corvanta
