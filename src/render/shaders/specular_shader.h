#pragma once

#include "render/shaders/shader.h"
#include "render/vu/programs.h"

namespace corvanta {

class SpadStream;
struct RenderTarget;

// The sun's glint on road and barriers, in three steps: BeginHighlights clears the picture's alpha; surfaces
// that were drawn already are drawn again, and leave their highlight in the alpha; EndHighlights adds a
// colour in proportion to it. Surfaces are in world space.
class SpecularShader : public Shader {
public:
    enum Mode { VertexNormals, SurfaceNormal };

    SpecularShader();

    void ResetState() override;

    // These parameters are sent with the next packet.
    void SetLightDirection(v4f towardsLight);
    void SetPower(f32 power);     // the greater, the smaller the highlight
    void SetScale(f32 newScale);  // takes effect at the next SetPower
    void SetSurfaceNormal(v4f normal);
    void SetEyePoint(v4f eye);

    void SetHighlightColour(u32 abgr) { highlightColour = abgr; }
    void SetHighlightTexture(Texture* t) { highlightTexture = t; }  // its alpha is the surface's grain

    void BeginHighlights();    // in the current view
    void SetHighlightState();  // before surfaces, and after a change of their texture
    void EndHighlights();      // ignored without BeginHighlights

    // Like the functions of object_packets.h, but changed parameters are sent first.
    void EmitPacket(const void* packet);
    void EmitPacketVariant(const void* packet, int newVariant);
    void EmitPacketToStream(SpadStream& stream, const void* packet);
    void EmitPacketVariantToStream(SpadStream& stream, const void* packet, int newVariant);

private:
    void SetParameter(Quadword& parameter, v4f value);
    void SendParameters();
    void SendParametersToStream(SpadStream& stream);
    void DrawScreenStrips(u64 blend, u32 abgr) const;

    vu::SpecularParameters parameters = {};
    bool paramsDirty = true;
    f32 scale = 128;
    u32 highlightColour = 0xFFFFFFFF;
    Texture* highlightTexture = nullptr;
    const RenderTarget* target = nullptr;  // null while no pass is open
};

SpecularShader& GetSpecularShader();

}  // namespace corvanta
