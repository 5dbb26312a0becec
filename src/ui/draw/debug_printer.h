#pragma once

#include "render/packets/gs_register_packet.h"
#include "ui/draw/image_cache.h"
#include "ui/draw/screen_2d.h"

namespace corvanta {

// The drawing states and the white texture that overlays, cockpits and set pieces share.
class DebugPrinter {
public:
    void init();  // once textures can be loaded

    void emitNormalBlend() const { normalBlend.Emit(); }
    static void resetLineShader();  // resets the object transform; the default shader is current afterwards
    static void tick(f32 time);     // once a race frame, with the session's clock

    SharedImage whiteTexture;
    GsRegisterPacket additiveBlend, normalBlend;
    GsRegisterPacket depthWhereOpaque;  // tests depth, and writes it only where alpha is full
    GsRegisterPacket noDepth;           // neither tests nor writes it
    GsRegisterPacket noDepthWrite;
};

inline DebugPrinter* g_DebugPrinter = nullptr;  // from the program's start to its end

// Quads of the overlays' 512 x 512 pixels, in front of everything else. An alpha of 255 is opaque here.
void drawQuad(Rect place, Rect texels, u32 colour);                   // with the bound texture
void drawTexturedRect(Rect place, u32 colour, const Texture& bound);  // with the whole texture
void drawWhiteRect(Rect place, u32 colour);

}  // namespace corvanta
