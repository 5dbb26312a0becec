#include "models/skin/material_list.h"

#include <algorithm>

#include "models/skin/skin_file.h"

namespace corvanta {

namespace {

StringRef withoutExtensions(StringRef name) { return name.findChar('.') < 0 ? name : name.before("."); }

}  // namespace

StringRef CleanMaterialName(StringRef name) {
    name = withoutExtensions(name);
    for (const StringRef separator : {"\\", "/"})
        if (name.find(separator) >= 0)
            name = name.afterLast(separator);
    return name;
}

void MaterialList::Read(ValueReader& file, SkinForm form) {
    constexpr u32 versionWithFlags = 100;  // a smaller first word is the number of materials
    constexpr size_t leastBytes = 2 + sizeof(f32);
    const bool asIs = form == SkinForm::Packed;
    const auto load = [&](StringRef name) {
        return name.empty() || file.damaged ? SkinTexture() : SkinTexture(name, asIs);
    };

    const u32 first = file.get<u32>();
    const bool hasFlags = first >= versionWithFlags;
    resize(hasFlags ? file.count(leastBytes) : first);
    for (Material& material : *this) {
        const String name = ReadName(file);
        material.nameHash = CleanMaterialName(name).hash();
        material.texture = load(asIs ? StringRef(name) : withoutExtensions(name));
        material.overlayOpacity = file.get<f32>();
        material.overlayTexture = load(ReadName(file));
        material.flags = hasFlags ? file.get<i32>() : 0;
    }
}

bool MaterialList::Contains(StringRef name) const {
    return std::ranges::find(*this, CleanMaterialName(name).hash(), &Material::nameHash) != end();
}

void MaterialList::SetTexture(StringRef name, Texture* t) {
    const HString hash = CleanMaterialName(name).hash();
    for (Material& material : *this)
        if (t && material.Takes(hash))
            material.texture = SkinTexture(t);
}

void InstanceMaterials::SetTexture(StringRef name, Texture* t, bool shared) {
    if (!t || !Contains(name))
        return;
    if (!shared && !own) {
        own = std::make_unique<MaterialList>(*list);
        list = own.get();
    }
    list->SetTexture(name, t);
}

}  // namespace corvanta
