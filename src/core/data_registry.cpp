#include "core/data_registry.h"

#include <algorithm>
#include <cstdio>
#include <memory>
#include <unordered_map>
#include <vector>

namespace corvanta {

namespace {

struct Entry {
    void* data = nullptr;               // where the slots point
    u32 size = 0;                       // the largest size that the publisher or a subscriber has named
    std::unique_ptr<u8[]> placeholder;  // zeros; only while nothing is published
    std::vector<void**> slots;          // in the order of subscription

    bool pending() const { return placeholder != nullptr; }

    void pointSlotsTo(void* block) {
        data = block;
        for (void** slot : slots)
            *slot = block;
    }
    void pointSlotsToZeros() {
        auto zeros = std::make_unique<u8[]>(size);
        pointSlotsTo(zeros.get());
        placeholder = std::move(zeros);
    }
};

std::unordered_map<HString, Entry>& entries() {
    static std::unordered_map<HString, Entry> all;
    return all;
}

}  // namespace

void DataRegistry::Publish(HString key, void* data, u32 size) {
    Entry& entry = entries()[key];
    if (entry.pending()) {
        entry.pointSlotsTo(data);
        entry.placeholder = nullptr;
    }
    entry.data = data;
    entry.size = std::max(entry.size, size);
}

void DataRegistry::Withdraw(HString key) {
    const auto found = entries().find(key);
    if (found == entries().end() || found->second.pending())
        return;
    if (found->second.slots.empty())
        entries().erase(found);
    else
        found->second.pointSlotsToZeros();
}

void DataRegistry::SubscribeSlot(HString key, void** slot, u32 size) {
    const auto [found, isNew] = entries().try_emplace(key);
    Entry& entry = found->second;
    const bool outgrown = size > entry.size;
    entry.size = std::max(entry.size, size);
    if (isNew || (entry.pending() && outgrown))
        entry.pointSlotsToZeros();
    entry.slots.push_back(slot);
    *slot = entry.data;
}

void DataRegistry::UnsubscribeSlot(HString key, void** slot) {
    const auto found = entries().find(key);
    if (found == entries().end())
        return;
    Entry& entry = found->second;
    if (const auto at = std::ranges::find(entry.slots, slot); at != entry.slots.end())
        entry.slots.erase(at);
    if (entry.pending() && entry.slots.empty())
        entries().erase(found);
}

void DataRegistry::Report() {
    for (const bool pending : {true, false}) {
        std::printf(pending ? "Pending:\n" : "Published:\n");
        for (const auto& [key, entry] : entries()) {
            if (entry.pending() == pending)
                std::printf("  #%08X: %u bytes, %zu subscribers\n", key.value, entry.size,
                            entry.slots.size());
        }
    }
}

}  // namespace corvanta
