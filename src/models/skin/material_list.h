#pragma once

#include "core/streams/stored_values.h"
#include "models/skin/skin_resource_manager.h"

namespace corvanta {

// Packed files hold finished packets and the whole paths of their textures.
enum class SkinForm { Unpacked, Packed };

StringRef CleanMaterialName(StringRef name);  // without folders and extensions

struct Material {
    // Whether a texture swap or a draw mode for this name applies to the material.
    bool Takes(HString name) const { return texture && nameHash == name; }

    HString nameHash = noName;  // of the clean name of its first texture
    f32 overlayOpacity = 0;
    SkinTexture texture;
    SkinTexture overlayTexture;  // an environment map that the material reflects
    i32 flags = 0;               // as stored
};

class MaterialList : public std::vector<Material> {
public:
    void Read(ValueReader& file, SkinForm form);

    bool Contains(StringRef name) const;
    void SetTexture(StringRef name, Texture* t);  // null keeps the old texture
};

// The materials with which one model draws a resource: the resource's own, until they are changed for this
// model alone.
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
