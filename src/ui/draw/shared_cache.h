#pragma once

#include <algorithm>
#include <map>
#include <memory>
#include <utility>

#include "core/text/string_ref.h"

namespace corvanta {

// Things that their users share by name: the first user to acquire one loads it, the last to release it
// destroys it.
template <class Owner, Owner (*load)(StringRef name)>
class SharedCache {
public:
    using Thing = typename Owner::element_type;

    static Thing* acquire(StringRef name) {  // never null
        Entry& entry = entries()[name.hash()];
        if (entry.users++ == 0)
            entry.thing = load(name);
        return entry.thing.get();
    }
    static void release(const Thing* thing) {  // ignored for a thing that isn't in the cache
        const auto found =
            std::ranges::find(entries(), thing, [](const auto& entry) { return entry.second.thing.get(); });
        if (found != entries().end() && --found->second.users == 0)
            entries().erase(found);
    }
    static Thing* find(StringRef name) {  // null while nobody uses it
        const auto found = entries().find(name.hash());
        return found != entries().end() ? found->second.thing.get() : nullptr;
    }
    static void clear() { entries().clear(); }
    static size_t size() { return entries().size(); }

    // Holds one use of a thing for as long as this object lives.
    class Use {
    public:
        Use() = default;
        explicit Use(StringRef name) : thing(acquire(name)) {}
        Use(Use&& other) noexcept : thing(std::exchange(other.thing, nullptr)) {}
        Use& operator=(Use other) noexcept {
            std::swap(thing, other.thing);
            return *this;
        }
        ~Use() {
            if (thing)
                release(thing);
        }

        operator Thing*() const { return thing; }
        Thing* operator->() const { return thing; }

    private:
        Thing* thing = nullptr;
    };

private:
    struct Entry {
        int users = 0;
        Owner thing;
    };
    static std::map<HString, Entry>& entries() {
        static auto& all = *new std::map<HString, Entry>;  // outlives every user
        return all;
    }
};

}  // namespace corvanta
