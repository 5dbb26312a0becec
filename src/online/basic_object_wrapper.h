#pragma once

#include <memory>
#include <span>
#include <vector>

#include "online/network_system.h"

namespace corvanta {

class OnlineClient;

// A shared object without a lock of its own. What arrives waits here until GetLatest. A stamp and a client's
// id travel with each write. It belongs to the client that was current when it was made.
class BasicObjectWrapper {
public:
    // The creator publishes so many bytes of the initial contents, or zeros for null. All subscribe. Nothing
    // waits.
    BasicObjectWrapper(StringRef networkName, u32 group, bool creator, u32 size,
                       const void* initial = nullptr);
    ~BasicObjectWrapper();
    BasicObjectWrapper(const BasicObjectWrapper&) = delete;
    BasicObjectWrapper& operator=(const BasicObjectWrapper&) = delete;

    bool IsReady() const { return ready; }           // the session has the object, and this is a copy of it
    bool HasBeenAltered() const { return altered; }  // contents have arrived
    void AcknowledgeAlteration() { altered = false; }
    void GetLatest(void* buffer) const;             // all its bytes, unchecked
    void UpdateObject(const void* data, u32 size);  // for all; zeros fill what is missing

    u32 GetStamp() const { return stamp; }
    void SetStamp(u32 newStamp) { stamp = newStamp; }
    u32 GetClientId() const { return clientId; }
    void SetClientId(u32 globalId) { clientId = globalId; }

private:
    friend class SharedObjects;
    void Receive(std::span<const u8> data, u32 newStamp, u32 newClientId);
    void Detach();

    OnlineClient* client;  // null when it has gone
    HString name;
    std::vector<u8> contents;
    u32 stamp = 0;
    u32 clientId = noClient;
    bool ready = false;
    bool altered = false;
};

// The options of a time attack. NetworkSystem::ResetClientState deletes them.
inline std::unique_ptr<BasicObjectWrapper> g_ServerOptionsBOW, g_TAOptionsBOW;

}  // namespace corvanta
