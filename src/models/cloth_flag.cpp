#include "models/cloth_flag.h"

#include <algorithm>
#include <cmath>

#include "platform/numbers.h"
#include "render/packets/object_packets.h"
#include "render/packets/primitive_builder.h"
#include "render/packets/render_state.h"
#include "render/shaders/shader.h"

namespace corvanta {

namespace {

constexpr int stripQuadwords = 1000;
constexpr f32 clothGravity = 0.05f;  // metres a step, each step
constexpr f32 clothDamping = 0.99f;  // fraction of the velocity that is left after a step
constexpr f32 shortestLink = 0.1f;   // fraction of its length below which a link pushes
constexpr f32 linkRecoil = 0.1f;     // fraction of a link's push that goes to its upper end

}  // namespace

void ClothFlag::Init(int newColumns, int newRows, f32 width, f32 height) {
    columns = std::max(newColumns, 2);
    rows = std::max(newRows, 2);
    resetPending = true;
    isBuilt = false;
    timeStep = 1;
    cellWidth = width / f32(columns);
    cellHeight = height / f32(rows);
    edgeScale = platform::safeDivide(0.9f, cellHeight);

    particles.assign(size_t(columns * rows), {});
    for (int c = 0; c < columns; c++)
        for (int r = 0; r < rows; r++)
            At(c, r).texCoord = {f32(r) / f32(rows - 1), 1 - f32(c) / f32(columns - 1), 1, 1};
    strips.resize(size_t(std::min(columns, rows) - 1));
    for (Strip& strip : strips)
        for (PacketBuffer& packet : strip.packets)
            packet = MakePacketBuffer(stripQuadwords);
}

v4f ClothFlag::PinnedPoint(int column) const {
    v4f point = poleDirection * (hoistOffset + f32(column) * cellWidth);
    point.w = 1;
    return attachMatrix ? point * *attachMatrix : point;
}

// The light shines along z, on both sides of the cloth.
void ClothFlag::Shade(int column, int row) {
    ClothParticle& particle = At(column, row);
    const v4f across = At(column == 0 ? 1 : column - 1, row).position - particle.position;
    const v4f along = At(column, row == 0 ? 1 : row - 1).position - particle.position;
    const f32 facing = std::abs(cross(across * edgeScale, along * edgeScale).z);
    const u32 grey = u32(std::clamp(platform::truncToInt(ambient + diffuse * facing), 0, 255));
    particle.colour = grey * 0x010101 | 0x7F000000;
}

// Follow the leader: the particle above has already moved, and holds this one by its link.
void ClothFlag::Move(ClothParticle& particle, ClothParticle& above) const {
    particle.velocity.y -= clothGravity;
    particle.position += particle.velocity * timeStep;

    v4f link = above.position - particle.position;
    link.w = 0;
    const f32 distance = length(link);
    const v4f upwards = distance > 0 ? platform::safeNormalise(link) : v4f{0, 1, 0, 0};
    if (distance > cellHeight) {
        particle.velocity = upwards * (distance - cellHeight);
        particle.position = above.position - upwards * cellHeight;
    } else if (distance < shortestLink * cellHeight) {
        particle.velocity = upwards * (distance - shortestLink * cellHeight);
        above.velocity += particle.velocity * linkRecoil;
    }
    particle.position.w = 1;
    particle.velocity *= clothDamping;
}

void ClothFlag::Update() {
    current ^= 1;
    for (int c = 0; c < columns; c++) {
        At(c, 0).position = PinnedPoint(c);
        Shade(c, 0);
        for (int r = 1; r < rows; r++) {
            Shade(c, r);
            Move(At(c, r), At(c, r - 1));
        }
    }
    BuildStrips();
    if (resetPending)
        Reset();
    resetPending = false;
}

void ClothFlag::Reset() {
    for (int c = 0; c < columns; c++)
        for (int r = 0; r < rows; r++) {
            At(c, r).position = PinnedPoint(c);
            At(c, r).velocity = {0, 0, 0, 1};
        }
}

// The strips run along the longer side.
void ClothFlag::BuildStrips() {
    const bool alongRows = rows < columns;
    PrimStream stream;
    for (int s = 0; s < int(strips.size()); s++) {
        stream.Begin(strips[s].packets[current].get(), stripQuadwords, PrimStream::Strips, true, true, false);
        for (int i = 0; i < std::max(columns, rows); i++)
            for (const int side : {s, s + 1}) {
                const ClothParticle& particle = alongRows ? At(i, side) : At(side, i);
                stream.AddVertex(particle.position, particle.texCoord, particle.colour, false);
            }
        stream.End();
    }
    isBuilt = true;
}

void ClothFlag::Draw() const {
    Shader* const shader = dynamic_cast<Shader*>(RenderState::currentShader);
    if (!isBuilt || !shader)
        return;
    for (const Strip& strip : strips)
        EmitPacket(*shader, strip.packets[current].get());
}

}  // namespace corvanta
