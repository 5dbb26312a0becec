#pragma once

#include "platform/clock.h"

namespace corvanta {

class TextureManager;

// The frame's way to the screen. Nothing draws yet; frames already keep the display's pace.
class Renderer {
public:
    static void Init(int /*outputMode*/, int /*videoMode*/, int /*pixelFormat*/, int /*chainBytes*/) {}
    static void InitTextureMemory() {}
    static TextureManager* Textures() { return nullptr; }

    static void WaitDma() {}
    static void KickDma() {}
    static void Flush() {}
    static void WaitVBlank() { platform::clock::waitVBlank(); }
};

}  // namespace corvanta
