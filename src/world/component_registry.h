#pragma once

#include <vector>

#include "core/streams/input.h"
#include "core/streams/output.h"

namespace corvanta {

class Component;

// Knows all components of the race, and writes and reads them as one. Main thread only.
class ComponentRegistry {
public:
    static ComponentRegistry& instance();

    struct Entry {
        u32 number;  // never used twice, whereas a later component may get the same address
        Component* component;
    };
    const std::vector<Entry>& Components() const { return components; }  // by rising number
    Component* Find(u32 number) const;                                   // null when it is gone

    u32 GetStateSize() const;
    u32 GetSaveSize() const;

    // The race continues from what was written: the clock takes the saved time, which is rounded.
    void SaveAll(Output& stream) const;

    // False with nothing changed when the stream is too short. Also false when a component refuses what it
    // reads or the time is no number; then the race must be given up.
    bool LoadAll(Input& stream);

    // The seed of the running race, which SeededDraw draws from; null when there is none.
    u32* currentSeed = nullptr;

private:
    friend Component;
    void Add(Component* component);
    void Remove(Component* component);

    std::vector<Entry> components;
    u32 lastNumber = 0;
};

}  // namespace corvanta
