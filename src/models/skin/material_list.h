#pragma once

#include "core/streams/stored_values.h"
#include "models/skin/skin_resource_manager.h"

namespace corvanta {

// Packed files hold finished packets and the whole paths of their textures.
enum class SkinForm { Unpacked, Packed };

StringRef CleanMaterialName(StringRef name);  // without folders and extensions

struct Material {
    bool Takes(HString name) const { return texture && nameHash == name; }  // a swap or a draw mode

    HString nameHash = noName;  // of the clean name of its first texture
    f32 overlayOpacity = 0;
    SkinTexture texture;
    SkinTexture overlayTexture;  // a round map that it mirrors
    i32 flags = 0;               // as stored
};

class MaterialList : public std::vector<Material> {
public:
    void Read(ValueReader& file, SkinForm form);

    bool Contains(StringRef name) const;
    void SetTexture(StringRef name, Texture* t);  // null leaves the old one
};

// The materials with which one model draws a resource: the resource's, until the model alone changes them.
class InstanceMaterials {
public:
    explicit InstanceMaterials(MaterialList& ofResource) : list(&ofResource) {}

    void SetTexture(StringRef name, Texture* t, bool shared);
    bool Contains(StringRef name) const { return list->Contains(name); }
    Material& operator[](size_t index) const { return (*list)[index]; }

private:
    MaterialList* list;
    std::unique_ptr<MaterialList> own;
};

}  // namespace corvanta
