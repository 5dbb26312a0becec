#pragma once

#include <vector>

#include "core/maths/matrix.h"
#include "render/packets/packet_buffer.h"

namespace corvanta {

class Texture;

struct ClothParticle {
    v4f position;
    v4f velocity{0, 0, 0, 1};  // metres a step
    u32 colour = 0;            // a grey, with red in the low byte
    v4f texCoord;
};

// A flag made of chains of particles that hang side by side from a pole. It advances in steps, not by time,
// and there is no wind: it flies because its pole is swung.
class ClothFlag {
public:
    // There are at least 2 columns, side by side along the pole, and 2 rows. Width and height are in metres.
    void Init(int newColumns, int newRows, f32 width, f32 height);

    void Update();       // takes one step and builds the packets that draw it
    void Reset();        // gathers each chain at the pole
    void BuildStrips();  // builds the packets without a step
    void Draw() const;   // uses the current shader, texture and transform; nothing before the first Update

    const ClothParticle& Particle(int column, int row) const { return particles[column * rows + row]; }

    Texture* texture = nullptr;            // for its owner
    const Matrix* attachMatrix = nullptr;  // of the pole; null is the identity
    v4f poleDirection{0, 0, 1, 1};         // in the pole's space
    f32 hoistOffset = 0.5f;                // metres along the pole to the first chain
    f32 cellWidth = 0;                     // metres from chain to chain
    f32 cellHeight = 0;                    // length of a link
    f32 edgeScale = 0;                     // brings the edges of a cell to about length 1
    f32 timeStep = 1;                      // fraction of its velocity that a particle moves in a step
    f32 ambient = 16, diffuse = 48;        // of the grey, 0 to 255
    bool resetPending = true;              // the next Update ends with a Reset

private:
    // Two packets take turns, as the last one may still be being drawn.
    struct Strip {
        PacketBuffer packets[2];
    };

    ClothParticle& At(int column, int row) { return particles[column * rows + row]; }
    v4f PinnedPoint(int column) const;
    void Shade(int column, int row);
    void Move(ClothParticle& particle, ClothParticle& above) const;

    int columns = 0, rows = 0;
    std::vector<ClothParticle> particles;  // column by column; row 0 is pinned
    std::vector<Strip> strips;
    u32 current = 0;  // which of each strip's packets is the latest
    bool isBuilt = false;
};

}  // namespace corvanta
