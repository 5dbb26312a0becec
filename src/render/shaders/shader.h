#pragma once

#include <span>

#include "core/maths/vector.h"
#include "core/text/string.h"
#include "platform/packets.h"
#include "render/vu/common.h"

namespace corvanta {

class Texture;
class Viewport;

// A program of the vector unit, with the packets that select it. Shaders are DeviceStatic or otherwise in
// main memory, as the chain calls their packets.
class VuProgram {
public:
    VuProgram(StringRef programName, const Quadword* upload) : codePacket(upload), name(programName) {}
    virtual ~VuProgram() = default;
    VuProgram(const VuProgram&) = delete;
    VuProgram& operator=(const VuProgram&) = delete;

    virtual void ResetState() = 0;  // when the program becomes current
    virtual void Begin() = 0;       // then, and at every change of the viewport
    virtual void SetTexture(Texture* t);
    void SetParams(const auto&...) {}  // no program has any parameters

    const Quadword* codePacket;              // selects the program
    const Quadword* layoutPacket = nullptr;  // sets its buffers; null when it has none
    i32 current = 0;                         // 1 while the render state uses it
    const String name;
};

// The base of all shaders that draw models. They have modes, each with a plain and a clipping vertex loop.
class Shader : public VuProgram {
public:
    static constexpr i32 noMode = 0xFFFF;
    static constexpr int maxModes = 8;
    static constexpr int unclipped = 0, clipping = 1;  // the variants

    // Where the two buffers for arriving vertices begin, in quadwords.
    struct InputBuffers {
        u32 base, offset;  // of the first one, and from there to the second
    };

    // `entries` holds the places of set-up and loop, for each mode first those of variant 0, then those of
    // variant 1, in instruction units.
    Shader(StringRef programName, const Quadword* upload, std::span<const u16> entries,
           InputBuffers buffers = {96, 440});

    static void Use(VuProgram& shader);  // ignored if the shader is current already

    void ResetState() override;
    void Begin() override;

    void SetColour(v4f tint) {
        colour = tint;
        colourPending = 1;
    }
    // Sends the colour only if it differs: for a run of packets during which no other program overwrites it.
    void ChangeColour(v4f tint) {
        if (tint != colour)
            SetColour(tint);
    }

    // Set when `colour` has changed; it is then sent with the next packet.
    u32 colourPending = 0;
    v4f colour{1, 1, 1, 1};  // tint of the modes that use one

    i32 mode = noMode;  // of the last object
    i32 variant = 0;
    u32 objectCalls[maxModes][2][2] = {};   // codes that set an object up, by mode and variant
    u32 variantCalls[maxModes][2][2] = {};  // codes that change the vertex loop
    vu::Place lightsPlace = vu::lightDirections;

protected:
    virtual void SendView(Viewport& viewport);  // sends what the program needs to know of the viewport

private:
    alignas(16) Quadword layout[4];
};

// Modes of the default shader.
namespace default_mode {
constexpr int plain = 0, lit = 1, tinted = 4, litTinted = 5, tintedWithNormals = 6;
}

// The shaders that everything can use.
Shader& GetDefaultShader();    // triangles, lit and tinted as the mode says
Shader& GetLineShader();       // lines
Shader& GetBillboardShader();  // squares that face the eye

}  // namespace corvanta
