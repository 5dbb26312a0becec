#pragma once

#include <vector>

#include "cars/effects/shadow_mesh.h"
#include "render/packets/gs_register_packet.h"
#include "render/textures/owned_texture.h"

namespace corvanta {

// Lays the shadows of all cars on the ground, and draws them texture by texture.
class CarShadows {
public:
    CarShadows();

    // A mesh calls these itself.
    void Add(ShadowMesh* mesh);
    void Remove(ShadowMesh* mesh);

    void Update();  // once a frame, after the cars' poses
    void Draw();

    bool reflectionPass = false;  // while the track is wet

private:
    struct ShadowGroup {
        void Update(int packetIndex) const;
        void Draw(SpadStream& stream, int packetIndex) const;

        HString nameHash;
        OwnedTexture texture;  // without one nothing is drawn
        std::vector<ShadowMesh*> meshes;
    };

    ShadowGroup* FindGroup(const ShadowMesh& mesh);

    std::vector<ShadowGroup> groups;  // of the meshes with a texture of their own
    ShadowGroup squares, reflections;
    GsRegisterPacket shadowState, reflectionState;
    int packetIndex = 0;  // which of each mesh's two packets holds this frame
};

inline CarShadows* g_CarShadows = nullptr;  // without it cars have no shadows

}  // namespace corvanta
