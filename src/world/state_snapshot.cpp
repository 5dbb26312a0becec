#include "world/state_snapshot.h"

#include <algorithm>

#include "world/component.h"
#include "world/game_clock.h"

namespace corvanta {
namespace {

constexpr u32 spareBytes = 16384;  // for components that join later, and for alignment

u32 quadwordsFor(u32 bytes) { return (bytes + sizeof(platform::Quadword) - 1) / sizeof(platform::Quadword); }

}  // namespace

StateSnapshot::StateSnapshot(const ComponentRegistry& componentRegistry) : registry(componentRegistry) {
    holders.reserve(registry.Components().size());
    buffer.reserve(quadwordsFor(registry.GetStateSize() + spareBytes));
}

StateSnapshot::~StateSnapshot() { FreeHolders(); }

bool StateSnapshot::FitsComponents() const {
    return std::ranges::equal(registry.Components(), holders, {}, &ComponentRegistry::Entry::number,
                              &Holder::component);
}

void StateSnapshot::FreeHolders() {
    for (const Holder& holder : holders) {
        if (const Component* const component = registry.Find(holder.component))
            component->FreeHolder(buffer.data() + holder.offset);
    }
    holders.clear();
}

void StateSnapshot::LayOut() {
    FreeHolders();
    u32 size = 0;
    for (const auto& [number, component] : registry.Components()) {
        holders.push_back({number, size});
        size += quadwordsFor(component->GetStateSize());
    }
    buffer.assign(size, {});
    for (size_t i = 0; i < holders.size(); i++)
        registry.Components()[i].component->MakeHolder(buffer.data() + holders[i].offset);
}

void StateSnapshot::Capture() {
    if (!FitsComponents())
        LayOut();
    for (size_t i = 0; i < holders.size(); i++)
        registry.Components()[i].component->Capture(buffer.data() + holders[i].offset);
    time = GameClock::ExactTime();
    seed = registry.currentSeed ? *registry.currentSeed : 0;
    captured = true;
}

void StateSnapshot::Restore() {
    if (!captured)
        return;
    for (const Holder& holder : holders) {
        if (Component* const component = registry.Find(holder.component))
            component->Restore(buffer.data() + holder.offset);
    }
    GameClock::SetTime(time);
    if (registry.currentSeed)
        *registry.currentSeed = seed;
}

}  // namespace corvanta
