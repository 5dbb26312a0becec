#pragma once

#include <algorithm>
#include <array>
#include <optional>

#include "platform/sound_commands.h"

namespace platform::sound {

// The driver's objects of one kind. Ids count from 1, and the lowest free one is given out.
template <class T, i32 capacity>
class IdTable {
public:
    i32 add(T object) {  // noId when the table is full
        const auto place = std::ranges::find_if(places, [](const auto& taken) { return !taken; });
        if (place == places.end())
            return noId;
        place->emplace(std::move(object));
        const i32 id = i32(place - places.begin()) + 1;
        highestId = std::max(highestId, id);
        return id;
    }
    void remove(i32 id) {
        if (find(id))
            places[id - 1].reset();
    }

    T* find(i32 id) { return id >= 1 && id <= capacity && places[id - 1] ? &*places[id - 1] : nullptr; }
    const T* find(i32 id) const { return const_cast<IdTable*>(this)->find(id); }
    u32 count() const {
        return u32(std::ranges::count_if(places, [](const auto& taken) { return taken.has_value(); }));
    }

    // Calls visit(id, object), which may remove the object.
    void forEach(auto visit) {
        for (i32 id = 1; id <= highestId; id++)
            if (places[id - 1])
                visit(id, *places[id - 1]);
    }

private:
    std::array<std::optional<T>, capacity> places;
    i32 highestId = 0;  // so far
};

}  // namespace platform::sound
