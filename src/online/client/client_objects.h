#pragma once

#include <variant>
#include <vector>

#include "core/text/string_ref.h"
#include "online/client/server_channel.h"
#include "online/object_id.h"

namespace corvanta {

class BaseLockedAccessObject;
class BasicObjectWrapper;

// A client's side of its session's shared objects: who waits for which, and where its contents go.
class ClientObjects {
public:
    using Receiver =
        std::variant<void*, BaseLockedAccessObject*, BasicObjectWrapper*>;  // the first: a buffer
    enum class Progress { Done, Waiting, Failed };

    explicit ClientObjects(ServerChannel& toServer) : channel(toServer) {}
    ~ClientObjects() { Clear(); }

    // An object or a wrapper is attached for as long as it lives; it gets all contents that arrive under its
    // name.
    void Attach(Receiver receiver, HString name, size_t size);
    void Forget(Receiver receiver);

    void Publish(StringRef name, std::span<const u8> contents, bool locked = false);
    void Request(Receiver receiver, HString name, size_t size);  // a buffer is forgotten once it is filled
    void Subscribe(Receiver receiver, HString name, size_t size);
    void Write(HString name, std::span<const u8> contents);

    // The outcome of all publications and requests. A failure is reported once.
    Progress Outcome();
    bool AllAnswered() const;

    void Receive(const protocol::ObjectPublished& message);
    void Receive(const protocol::ObjectContents& message);
    void Receive(const protocol::LockAnswer& message);
    void Clear();  // at the session's end

private:
    struct Binding {
        Receiver receiver;
        HString name;
        size_t size;
        bool lasting = false;  // stays after the next contents
        bool awaited = false;
    };

    Binding& Bind(Receiver receiver, HString name, size_t size);

    ServerChannel& channel;
    std::vector<Binding> bindings;
    std::vector<HString> unconfirmed;  // publications
    bool failed = false;
};

}  // namespace corvanta
