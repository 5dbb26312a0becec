#include "cars/meshes/car_batch.h"

#include "cars/meshes/car_mesh_catalogue.h"
#include "render/textures/texture.h"

namespace corvanta {

CarBatch::CarBatch(Texture* batchTexture, u32 flags, int capacity)
    : texture(batchTexture),
      packetFlags(flags),
      blended(texture && texture->desc.translucent),
      reflective(texture && (texture->flags & (ReflectiveMark | AlloyMark) || flags & LodPart::reflective)),
      entries(size_t(capacity)) {}

void CarBatch::Add(const CarBatchEntry& entry) {
    if (count == entries.size())
        return;
    entries[blended ? entries.size() - 1 - count : count] = entry;
    count++;
}

std::span<const CarBatchEntry> CarBatch::Entries() const {
    return blended ? std::span(entries).last(count) : std::span(entries).first(count);
}

}  // namespace corvanta
