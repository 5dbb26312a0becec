#pragma once

#include <memory>

#include "core/maths/matrix.h"
#include "core/text/string.h"
#include "render/packets/packet_buffer.h"

namespace corvanta {

class SpadStream;

// A soft dark square that lies on the ground under one piece of a car. CarShadows moves and draws it for as
// long as it lives.
class ShadowMesh {
public:
    enum class Kind {
        OwnTexture,       // covers the piece's box
        Square,           // a blob that reaches beyond the piece's box
        LightReflection,  // added to a wet road
    };
    static constexpr int capacity = 180;

    // Null when `capacity` shadows exist already. Only OwnTexture needs a texture's name.
    static std::unique_ptr<ShadowMesh> Create(Kind kind, StringRef texture);
    ~ShadowMesh();
    ShadowMesh(const ShadowMesh&) = delete;
    ShadowMesh& operator=(const ShadowMesh&) = delete;

    // Lays the shadow under a piece's box, from `low` to `high`. `pieceMatrix` must outlive the shadow.
    void Build(v4f low, v4f high, const Matrix* pieceMatrix, const ShadowMesh* heightFallback, f32 darkness);

    // There are two packets, so that the one of the last frame is never rewritten.
    void Update(int packetIndex);
    void Draw(SpadStream& stream, int packetIndex) const;

    v4f Corner(int packetIndex, int corner) const;  // in the world, as it is drawn

    const Kind kind;
    const String name;

    bool visible = false;
    int groundHint = -1;  // triangle where the search for the ground begins
    f32 intensity = 1;    // the car's opacity
    // Lends its height while the centre is off the ground; may be this mesh.
    const ShadowMesh* fallback = nullptr;

private:
    static constexpr int cornerCount = 4, packetQuadwords = 18;

    ShadowMesh(Kind shadowKind, StringRef texture);
    f32 CentreHeight(int& hint);
    Quadword* Packet(int index) const { return packets.get() + index * packetQuadwords; }

    static inline int live = 0;

    const Matrix* transform = nullptr;
    f32 strength = 1;
    v4f corners[cornerCount], centre;  // in the piece's frame; in the order of a strip
    v4f worldCentre;
    PacketBuffer packets;
    f32* positionSlots[2] = {};  // of the corners in each packet
};

}  // namespace corvanta
