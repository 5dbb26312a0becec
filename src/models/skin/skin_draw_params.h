#pragma once

#include "render/packets/gs_register_packet.h"
#include "render/scene/light.h"

namespace corvanta {

// The matrices of a LightSet. They start as the scene's.
struct SkinLighting {
    Matrix directionMatrix = LightSet::global.directionMatrix;  // row 3 is the ambient light
    Matrix colourMatrix = LightSet::global.colourMatrix;
};

// How a model with lights of its own is drawn.
struct SkinDrawParams {
    SkinLighting lighting = {};
    bool clipFlag = true;  // the model may cross the edges of the view
};

// How rigid parts are drawn in the scene's lights.
struct SkinRenderBlock {
    bool clipFlag = true;
    f32 opacity = 1;                              // of overlays
    const GsRegisterPacket* endPacket = nullptr;  // sent after each overlay
};

}  // namespace corvanta
