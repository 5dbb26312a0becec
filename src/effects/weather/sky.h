#pragma once

#include <array>

#include "effects/weather/sky_loader.h"
#include "render/packets/gs_register_packet.h"
#include "render/scene/scene_object.h"

namespace corvanta {

// A box without a floor around the camera, turning slowly. When the weather changes, the new pictures are
// loaded in the background and then faded in.
class Sky : public SceneObject {
public:
    static constexpr int fadeSteps = 1280;  // updates

    Sky();
    ~Sky() override;

    void Create(int skyRegion, int weather);  // once; see SkyFiles for the numbers
    void SetWeather(int weather);             // takes effect when the last change is complete
    void ShowWeather(int weather);            // at once

    void Render(SceneView* view) override;
    void Update(FrameContext* context) override;

    static u32 GetColour() { return 0x80808080; }
    static Sky* Instance() { return instance; }

private:
    using TextureSet = std::array<OwnedTexture, SkyFiles::pictures>;

    void ReadWeather(int weather);
    void TakePictures(const SkyFiles& files);
    void Draw(const TextureSet& set, int strength) const;

    static inline Sky* instance = nullptr;
    static inline f32 angle = 0;  // radians

    std::array<PacketBuffer, SkyFiles::pictures> facePackets;
    GsRegisterPacket restoreState;
    TextureSet textures, fadingOut;
    int fade = fadeSteps;  // how far `textures` have faded in
    int region = 0, currentWeather = 0, requestedWeather = 0;
    bool awaitsPictures = false;
    SkyLoader loader;
};

}  // namespace corvanta
