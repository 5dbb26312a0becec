#pragma once

#include <span>

#include "cars/meshes/car_batch.h"
#include "render/packets/gs_register_packet.h"

namespace corvanta {

// The passes in which filled batches are drawn, and the textures that are composed for single cars on the
// way.
class CarBatchRenderer {
public:
    struct Reflection {
        Texture* map;  // without one nothing is drawn
        v4f altEyePosition;
        bool allBatches;  // also those that don't mirror
    };

    void Init();

    void DrawDepth(std::span<const CarBatch> batches) const;
    void DrawColour(std::span<const CarBatch> batches) const;
    void DrawReflection(std::span<const CarBatch> batches, const Reflection& reflection) const;
    void Finish() const;  // leaves the state in which the rest of the scene is drawn

private:
    void DrawBatches(std::span<const CarBatch> batches, bool blended) const;
    void DrawBatch(SpadStream& stream, const CarBatch& batch) const;
    void BindComposed(SpadStream& stream, Texture* texture, const CarBatchEntry::Compose& compose) const;

    Texture *tyreTarget = nullptr, *brakeTarget = nullptr;
    GsRegisterPacket depthOnlyPacket, colourPassPacket, noDepthWritePacket, scenePacket;
};

}  // namespace corvanta
