#pragma once

#include <memory>
#include <span>
#include <vector>

#include "online/network_system.h"

namespace corvanta {

class OnlineClient;

// A shared object without a lock of its own. Contents that arrive wait here until GetLatest. A stamp and a
// client's id are sent with each write. The object belongs to the client that was current when it was made.
class BasicObjectWrapper {
public:
    // The creator publishes `size` bytes of the initial contents, or zeros for null. All games subscribe. The
    // constructor doesn't wait.
    BasicObjectWrapper(StringRef networkName, u32 group, bool creator, u32 size,
                       const void* initial = nullptr);
    ~BasicObjectWrapper();
    BasicObjectWrapper(const BasicObjectWrapper&) = delete;
    BasicObjectWrapper& operator=(const BasicObjectWrapper&) = delete;

    bool IsReady() const { return ready; }           // the session has the object, and this is a copy of it
    bool HasBeenAltered() const { return altered; }  // contents have arrived
    void AcknowledgeAlteration() { altered = false; }
    void GetLatest(void* buffer) const;             // all its bytes, unchecked
    void UpdateObject(const void* data, u32 size);  // for all games; zeros fill what is missing

    u32 GetStamp() const { return mark.stamp; }
    void SetStamp(u32 newStamp) { mark.stamp = newStamp; }
    u32 GetClientId() const { return mark.clientId; }
    void SetClientId(u32 globalId) { mark.clientId = globalId; }

private:
    friend class ClientObjects;
    void Receive(std::span<const u8> data);
    std::span<const u8> Marked();  // the contents and the mark, as they are sent
    void Detach();

    OnlineClient* client;  // null outside its session
    HString name;
    struct Mark {
        u32 stamp = 0;
        u32 clientId = noClient;
    } mark;
    std::vector<u8> contents;  // followed by room for the mark
    bool ready = false;
    bool altered = false;
};

// The options of a time attack. NetworkSystem::ResetClientState deletes them.
inline std::unique_ptr<BasicObjectWrapper> g_ServerOptionsBOW, g_TAOptionsBOW;

}  // namespace corvanta
