#pragma once

#include <string>

#include "core/maths/vector.h"

namespace corvanta {

class Texture;

// A range from base - below to base + above. `t`, from -1 to 1, picks a value in it.
struct FloatRange {
    f32 Sample(f32 t) const { return base + t * (t < 0 ? below : above); }

    f32 base = 0, below = 0, above = 0;
};
struct VectorRange {
    v4f SampleUniform(f32 t) const { return SamplePerComponent({t, t, t, t}); }
    v4f SamplePerComponent(v4f t) const;

    v4f base, below, above;
};

// What a group of particles looks like, how they are born and how they move: a ".pb" file.
struct ParticleSystemDesc {
    static constexpr int nameSize = 32;

    // Files store these numbers.
    enum class Spawn : i32 { Stored = 6, FromRanges = 7 };
    enum class Space : i32 { Emitter = 8, World = 9 };
    enum class Emission : i32 { Continuous = 10, Timed = 11, Burst = 12 };
    enum class RenderMode : i32 { Billboards = 0, Points = 2 };  // others draw nothing

    static int GetCurrentVersion() { return 2; }

    bool Load(StringRef path);  // false: missing or too short; nothing has changed
    std::string FileBytes() const;
    void SetName(StringRef text);         // its first 31 characters
    void SetTextureName(StringRef text);  // its first 31 characters
    void HalveColours();                  // from the scale of files to that of drawing, where 128 is full
    void Apply() const;  // texture and blending; particles are hidden by depth, but write none

    Texture* texture = nullptr;  // its owner loads it
    i32 version = GetCurrentVersion();
    char name[nameSize] = "NoName";
    char textureName[nameSize] = "default_texture.mip";

    // Red, green and blue to 255, alpha to 128. Timed emission moves from A and C at its start to B and D.
    VectorRange colourKeyA{{255, 0, 0, 128}, {}, {}};  // at birth
    VectorRange colourKeyB{{0, 255, 0, 128}, {}, {}};
    VectorRange colourKeyC{{0, 0, 255, 128}, {}, {}};  // at death
    VectorRange colourKeyD{{255, 255, 255, 128}, {}, {}};
    VectorRange positionRange{{0, 0, 0, 1}, {0, 0, 0, 1}, {0, 0, 0, 1}};
    VectorRange velocityRange{{0, 1, 0, 1}, {0, 0, 0, 1}, {0, 0, 0, 1}};  // times the speed

    i32 blendA = 0, blendB = 1, blendC = 0, blendD = 1, blendFix = 0;  // as gs::alpha takes them

    Spawn spawnKind = Spawn::FromRanges;
    f32 reservedFloat = 1;
    Space space = Space::World;
    Emission emissionMode = Emission::Continuous;
    f32 startRate = 10;  // particles a second; of a burst, their number
    f32 endRate = 0;     // of timed emission
    f32 duration = 10;   // seconds
    f32 gravityScale = 1;
    RenderMode renderMode = RenderMode::Billboards;
    i32 scaleHold = 1;  // the scale moves to the end scale, and stays there
    i32 spin = 1;
    i32 uniformColourVariation = 1;  // one random number for all parts of a colour
    i32 reservedInt = 1;
    i32 velocityFirst = 0;  // the order of integration

    FloatRange spinTurns{1, 0.25f, 0.25f};  // in a particle's life
    FloatRange scaleTime{2, 0.5f, 0.5f};    // seconds
    FloatRange lifetime{2, 1, 2};           // seconds
    FloatRange speed{5, 1, 1};
    FloatRange startScale{1, 0.25f, 0.25f};
    FloatRange endScale{1, 0.25f, 0.25f};
};

inline void MakePoint4(const f32 xyz[3], v4f* out) { *out = {xyz[0], xyz[1], xyz[2], 1}; }

}  // namespace corvanta
