#pragma once

#include <cstring>
#include <functional>
#include <optional>
#include <span>
#include <type_traits>

#include "online/network_system.h"

namespace corvanta {

class OnlineClient;

struct LockedObjectHeader {
    f32 stamp = 0;  // session time of the last write
    u32 tag = 0x00FF0002;
};
static_assert(sizeof(LockedObjectHeader) == 8);

// A shared object that only the holder of its lock may write. It belongs to the client that was current when
// it was made; when that leaves its session, the object is no longer ready and has no lock.
class BaseLockedAccessObject {
public:
    enum class LockState : i32 { Free, Held, Denied, Asked };

    explicit BaseLockedAccessObject(StringRef networkName);
    virtual ~BaseLockedAccessObject();
    BaseLockedAccessObject(const BaseLockedAccessObject&) = delete;
    BaseLockedAccessObject& operator=(const BaseLockedAccessObject&) = delete;

    bool IsReady() const { return ready; }  // the session has the object, and this is a copy of it
    bool HaveLock() const { return lockState == LockState::Held; }
    LockState GetLockState() const { return lockState; }
    void RequestLock();  // does nothing while it is held or asked for
    void ReleaseLock();
    // True while the lock is held. Otherwise asks for it, unless it was denied in the last 5 s.
    bool AcquireLock();
    // Called in every step after a write, it gives the lock back once the write has arrived. True when the
    // lock is not held any more.
    bool ReleaseWhenConfirmed();
    void Request();  // asks for the newest contents; WaitForObjectDelivery waits for them
    void DebugObjLog(StringRef text) const;

    const String name;

protected:
    bool Share(bool creator);  // publishes or requests, subscribes and waits
    void SendPayload();

    virtual std::span<u8> GetObjectData() = 0;                // header and body
    virtual void OnObjectData(std::span<const u8> data) = 0;  // of the same size
    virtual void OnLockGained() {}
    virtual void OnLockDenied() {}

private:
    friend class ClientObjects;
    void Receive(std::span<const u8> data);
    void ReceiveLock(bool granted);
    void Detach();

    OnlineClient* client = nullptr;  // from Share until its session ends
    bool ready = false;
    LockState lockState = LockState::Free;
    bool pending = false;            // this game's write has been asked back
    bool confirmed = false;          // this game's write has come back
    f32 requestTime = 0;             // Seconds() of that request
    std::optional<f32> refusalTime;  // Seconds() of the last denial
};

// The body is sent as it is in memory, so it must be a record without pointers or hidden padding.
//
//     if (object.AcquireLock()) { object.Send(changed); ... }    then, step by step, until true:
//     object.ReleaseWhenConfirmed()
template <class Body>
class LockedObject final : public BaseLockedAccessObject {
public:
    // Sees every body that arrives, and may mend it. One that it refuses is dropped.
    using Check = std::function<bool(Body&)>;

    // Every body that is taken over or sent is also written to the mirror.
    explicit LockedObject(StringRef networkName, const Body& initial = {}, Check bodyCheck = {},
                          Body* bodyMirror = nullptr)
        : BaseLockedAccessObject(networkName),
          payload{{}, initial},
          check(std::move(bodyCheck)),
          mirror(bodyMirror) {}

    // The creator publishes the mirror's contents, or the initial ones; the others wait for them. On failure
    // the resource status is false and the object stays unshared.
    bool SetUp(bool creator) {
        if (mirror)
            payload.body = *mirror;
        payload.header.stamp = creator ? NetworkSystem::GetSessionTime() : 0;
        updated = Share(creator);
        return updated;
    }

    Body& body() { return payload.body; }
    const Body& body() const { return payload.body; }
    const LockedObjectHeader& header() const { return payload.header; }

    // With the lock held; without it nothing is sent.
    void Send() {
        payload.header = {NetworkSystem::GetSessionTime()};
        if (mirror)
            *mirror = payload.body;
        SendPayload();
    }
    void Send(const Body& changed) {
        payload.body = changed;
        Send();
    }

    bool updated = false;  // another game's write has arrived; the owner clears this

private:
    struct Payload {
        LockedObjectHeader header;
        Body body;
    };
    static_assert(std::is_trivially_copyable_v<Body> &&
                  sizeof(Payload) == sizeof(LockedObjectHeader) + sizeof(Body));

    std::span<u8> GetObjectData() override { return {reinterpret_cast<u8*>(&payload), sizeof payload}; }

    void OnObjectData(std::span<const u8> data) override {
        Payload received = payload;
        std::memcpy(static_cast<void*>(&received), data.data(), sizeof received);
        if (check && !check(received.body))
            return;
        payload = received;
        if (mirror)
            *mirror = payload.body;
        updated = true;
    }

    Payload payload;
    Check check;
    Body* mirror;
};

}  // namespace corvanta
