#include "modes/time_attack/online/ghost_chunks.h"

#include <algorithm>

#include "modes/time_attack/online/peer_messages.h"

namespace corvanta {

GhostChunks::GhostChunks() {
    for (u32 i = 0; i < NetGhostRecord::maxChunks; ++i)
        chunks.push_back(std::make_unique<BasicObjectWrapper>(String(dec(i), "GhostBits"), AllPlayersId(),
                                                              NetworkSystem::IsCreator(),
                                                              NetGhostRecord::chunkSize));
}

void GhostChunks::Write(const NetGhostRecord& record, const u8* data) {
    for (u32 i = 0; i < record.chunkCount; ++i) {
        const u32 offset = i * NetGhostRecord::chunkSize;
        chunks[i]->SetClientId(record.owner);
        chunks[i]->SetStamp(record.stamp);
        chunks[i]->UpdateObject(data + offset, std::min(record.size - offset, NetGhostRecord::chunkSize));
    }
}

bool GhostChunks::Read(const NetGhostRecord& record, std::span<u8> data) const {
    const auto isCurrent = [&](const auto& chunk) {
        return chunk->GetStamp() == record.stamp && chunk->GetClientId() == record.owner;
    };
    if (data.size() < capacity || !std::all_of(chunks.begin(), chunks.begin() + record.chunkCount, isCurrent))
        return false;
    for (u32 i = 0; i < record.chunkCount; ++i)
        chunks[i]->GetLatest(&data[i * NetGhostRecord::chunkSize]);
    return true;
}

}  // namespace corvanta
