#pragma once

#include <map>

#include "core/text/string.h"

namespace corvanta {

class Texture;

// Textures shared by name among models: the first reference loads a texture, and dropping the last one
// destroys it.
class ResourceCache {
public:
    // Takes a reference. Null without a picture. With `reduceTextures`, large pictures lose their finest
    // level.
    static Texture* Add(StringRef name, bool reduceTextures);
    static void Remove(Texture* texture);  // drops a reference; ignores textures that aren't from this cache
    static void Reset() {}  // at the end of a race: textures stay, and there are no other tables to empty

    // The texture is valid while some model refers to it; null when there is none.
    static Texture* Find(HString name);
    static Texture* FindByName(StringRef name) { return Find(name.hash()); }

private:
    struct Entry {
        Texture* texture = nullptr;
        i32 references = 0;
    };
    static std::map<HString, Entry> entries;
};

}  // namespace corvanta
