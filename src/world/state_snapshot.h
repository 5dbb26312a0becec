#pragma once

#include <optional>
#include <vector>

#include "world/component_registry.h"

namespace corvanta {

// The state of the whole race in memory: all components, the clock and the seed. Allocates only when the
// race's components have changed since the last capture.
class StateSnapshot {
public:
    explicit StateSnapshot(const ComponentRegistry& componentRegistry);
    ~StateSnapshot();
    StateSnapshot(const StateSnapshot&) = delete;
    StateSnapshot& operator=(const StateSnapshot&) = delete;

    void Capture();
    void Restore();  // as often as needed; nothing before the first capture

private:
    struct Holder {
        u32 component;  // its number in the registry
        u32 offset;     // in the buffer, in quadwords
    };

    bool FitsComponents() const;
    void LayOut();
    void FreeHolders();

    const ComponentRegistry& registry;
    std::vector<Holder> holders;
    std::vector<platform::Quadword> buffer;
    f64 time = 0;
    u32 seed = 0;
    bool captured = false;
};

// A snapshot whose memory is taken and given back between the races.
class ComponentSnapshotHolder {
public:
    explicit ComponentSnapshotHolder(const ComponentRegistry& componentRegistry)
        : registry(componentRegistry) {}

    void Prepare() { snapshot.emplace(registry); }
    void Release() { snapshot.reset(); }

    // Before the memory is taken and after it was given back, these do nothing.
    void Save() {
        if (snapshot)
            snapshot->Capture();
    }
    void Restore() {
        if (snapshot)
            snapshot->Restore();
    }

private:
    const ComponentRegistry& registry;
    std::optional<StateSnapshot> snapshot;
};

}  // namespace corvanta
