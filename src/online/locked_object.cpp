#include "online/locked_object.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "core/time.h"
#include "online/client/online_client.h"

namespace corvanta {
namespace {

constexpr f32 lockRetrySeconds = 5;  // after a denial, and after an echo that hasn't come

}  // namespace

BaseLockedAccessObject::BaseLockedAccessObject(StringRef networkName) : name(networkName) {}

BaseLockedAccessObject::~BaseLockedAccessObject() {
    if (!client)
        return;
    if (lockState == LockState::Held || lockState == LockState::Asked)
        client->channel.Send(protocol::ReleaseLock{name.hash().value});
    client->objects.Forget(this);
}

bool BaseLockedAccessObject::Share(bool creator) {
    if (!NetworkSystem::GetNetResourceStatus())
        return false;
    client = OnlineClient::Current();
    const std::span<const u8> payload = GetObjectData();
    if (creator) {
        client->objects.Attach(this, name.hash(), payload.size());
        client->objects.Publish(name, payload, true);
    } else {
        client->objects.Subscribe(this, name.hash(), payload.size());
    }
    if (!NetworkSystem::WaitUntil([&] { return ready; }))
        NetworkSystem::SetNetResourceStatus(false);
    return ready;
}

void BaseLockedAccessObject::Detach() {
    client = nullptr;
    lockState = LockState::Free;
    ready = pending = confirmed = false;
}

void BaseLockedAccessObject::RequestLock() {
    if (!ready || lockState == LockState::Held || lockState == LockState::Asked)
        return;
    lockState = LockState::Asked;
    client->channel.Send(protocol::RequestLock{name.hash().value});
}

void BaseLockedAccessObject::ReceiveLock(bool granted) {
    if (lockState != LockState::Asked)
        return;
    lockState = granted ? LockState::Held : LockState::Denied;
    if (granted)
        return OnLockGained();
    refusalTime = Seconds();
    OnLockDenied();
}

bool BaseLockedAccessObject::AcquireLock() {
    if (!refusalTime || Seconds() - *refusalTime > lockRetrySeconds)
        RequestLock();
    return HaveLock();
}

void BaseLockedAccessObject::ReleaseLock() {
    if (!HaveLock())
        return;
    lockState = LockState::Free;
    pending = confirmed = false;
    client->channel.Send(protocol::ReleaseLock{name.hash().value});
}

bool BaseLockedAccessObject::ReleaseWhenConfirmed() {
    if (confirmed)
        ReleaseLock();
    if (!HaveLock())
        return true;
    if (!std::exchange(pending, true) || Seconds() - requestTime > lockRetrySeconds) {
        requestTime = Seconds();
        Request();
    }
    return false;
}

void BaseLockedAccessObject::Request() {
    if (client)
        client->objects.Request(this, name.hash(), GetObjectData().size());
}

void BaseLockedAccessObject::SendPayload() {
    if (!HaveLock())
        return;
    pending = confirmed = false;  // what was asked back is out of date
    client->objects.Write(name.hash(), GetObjectData());
}

// Nobody has newer contents than the holder of the lock: what he receives is only an echo.
void BaseLockedAccessObject::Receive(std::span<const u8> data) {
    ready = true;
    if (!HaveLock())
        OnObjectData(data);
    else if (pending && std::ranges::equal(data, GetObjectData()))
        confirmed = true;
}

void BaseLockedAccessObject::DebugObjLog(StringRef text) const {
    std::printf("%s: %.*s\n", name.text, text.length, text.text);
}

}  // namespace corvanta
