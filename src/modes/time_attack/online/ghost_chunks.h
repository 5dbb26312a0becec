#pragma once

#include <span>
#include <vector>

#include "modes/time_attack/online/session_objects.h"
#include "online/basic_object_wrapper.h"

namespace corvanta {

// The shared objects that carry the data of the session's ghost. Each is marked with the owner and the stamp
// of the record that it belongs to.
class GhostChunks {
public:
    static constexpr u32 capacity = NetGhostRecord::maxChunks * NetGhostRecord::chunkSize;

    GhostChunks();  // the session's creator publishes them

    void Write(const NetGhostRecord& record, const u8* data);  // needs the lock of the record's object
    bool Read(const NetGhostRecord& record, std::span<u8> data) const;  // false until all have arrived

private:
    std::vector<std::unique_ptr<BasicObjectWrapper>> chunks;
};

}  // namespace corvanta
