#pragma once

#include <span>

#include "cars/meshes/car_batch.h"
#include "render/packets/gs_register_packet.h"

namespace corvanta {

// Draws filled batches pass by pass, and composes the textures that differ from car to car.
class CarBatchRenderer {
public:
    struct Reflection {
        Texture* map;  // without one nothing is drawn
        v4f altEyePosition;
        bool allBatches;  // even those that aren't reflective
    };

    void Init();

    void DrawDepth(std::span<const CarBatch> batches) const;
    void DrawColour(std::span<const CarBatch> batches) const;
    void DrawReflection(std::span<const CarBatch> batches, const Reflection& reflection) const;
    void Finish() const;  // restores the state in which the rest of the scene is drawn

private:
    void DrawBatches(std::span<const CarBatch> batches, bool blended) const;
    void DrawBatch(SpadStream& stream, const CarBatch& batch) const;
    void BindComposed(SpadStream& stream, Texture* texture, const CarBatchEntry::Compose& compose) const;

    Texture *tyreTarget = nullptr, *brakeTarget = nullptr;
    GsRegisterPacket depthOnlyPacket, colourPassPacket, noDepthWritePacket, scenePacket;
};

}  // namespace corvanta
