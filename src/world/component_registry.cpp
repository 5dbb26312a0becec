#include "world/component_registry.h"

#include <algorithm>
#include <cmath>

#include "world/component.h"
#include "world/game_clock.h"

namespace corvanta {
namespace {

// Follows the components in a saved race.
struct SavedClock {
    f32 time;
    u32 seed;
};
static_assert(sizeof(SavedClock) == 8);

}  // namespace

ComponentRegistry& ComponentRegistry::instance() {
    static ComponentRegistry* registry;
    if (!registry)
        registry = new ComponentRegistry;
    return *registry;
}

void ComponentRegistry::Add(Component* component) { components.push_back({++lastNumber, component}); }

void ComponentRegistry::Remove(Component* component) {
    std::erase_if(components, [=](const Entry& entry) { return entry.component == component; });
}

Component* ComponentRegistry::Find(u32 number) const {
    const auto found = std::ranges::lower_bound(components, number, {}, &Entry::number);
    return found != components.end() && found->number == number ? found->component : nullptr;
}

u32 ComponentRegistry::GetStateSize() const {
    u32 size = 0;
    for (const Entry& entry : components)
        size += entry.component->GetStateSize();
    return size;
}

u32 ComponentRegistry::GetSaveSize() const {
    u32 size = sizeof(SavedClock);
    for (const Entry& entry : components)
        size += entry.component->GetSaveSize();
    return size;
}

void ComponentRegistry::SaveAll(Output& stream) const {
    for (const Entry& entry : components)
        entry.component->Save(stream);
    const SavedClock saved = {GameClock::Time(), currentSeed ? *currentSeed : 0};
    stream.write(&saved, sizeof saved);
    GameClock::SetTime(saved.time);
}

bool ComponentRegistry::LoadAll(Input& stream) {
    if (stream.remaining() < int(GetSaveSize()))
        return false;
    for (const Entry& entry : components) {
        if (!entry.component->Load(stream))
            return false;
    }
    SavedClock saved;
    if (stream.read(&saved, sizeof saved) != sizeof saved || !std::isfinite(saved.time))
        return false;
    GameClock::SetTime(saved.time);
    if (currentSeed)
        *currentSeed = saved.seed;
    for (const Entry& entry : components)
        entry.component->AfterLoad();
    return true;
}

}  // namespace corvanta
