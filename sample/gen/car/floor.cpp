#include "sample/gen/car/parts.h"
#include "sample/gen/car/solids.h"

namespace corvanta::samplegen {
namespace {

using List = std::vector<f32>;

}  // namespace

// The flat floor with its diffuser.
void addFloor(Mesh& mesh, bool fine) {
    constexpr f32 low = 0.05f, high = 0.07f;
    using Place = Mesh::Place;  // (x, z)
    const std::vector<Place> front{{0, 0.95f}, {0.24f, 0.95f}, {0.62f, 0.48f}, {0.7f, 0.36f}, {0, 0.36f}};
    const std::vector<Place> middle{{0, 0.36f},     {0.7f, 0.36f}, {0.7f, -0.96f},
                                    {0.5f, -1.05f}, {0.5f, -1.3f}, {0, -1.3f}};
    const Skin top = [](f32 x, f32 z) { return at(x, high, z); },
               bottom = [](f32 x, f32 z) { return at(x, low, z); };
    for (const bool mirrored : {false, true})
        for (const std::vector<Place>& outline : {front, middle}) {
            const std::vector<Place> turned(outline.rbegin(), outline.rend());
            mesh.addFace(Material::Carbon, {}, top, outline, mirrored);
            if (fine)
                mesh.addFace(Material::Carbon, {}, bottom, turned, mirrored);
        }
    if (fine) {
        const std::vector<Place> rim{{0, 0.95f},    {0.24f, 0.95f}, {0.62f, 0.48f},
                                     {0.7f, 0.36f}, {0.7f, -0.96f}, {0.5f, -1.05f}};
        for (size_t i = 0; i + 1 < rim.size(); i++)
            addSkin(mesh, carbon, Side::Both,
                    [&](f32 u, f32 v) {
                        return mix(at(rim[i].u, low, rim[i].v), at(rim[i + 1].u, low, rim[i + 1].v), u) +
                               at(0, v * (high - low), 0);
                    },
                    {0, 1}, {0, 1});
    }

    // The diffuser rises behind the axle.
    const auto ramp = [](f32 k) { return 0.15f * k * k; };
    const List along = fine ? List{0, 0.5f, 1} : List{0, 1};
    addSkin(
        mesh, carbon, Side::Both, [&](f32 x, f32 k) { return at(x, high + ramp(k), -1.3f - 0.5f * k); },
        {0, 0.48f}, along);
    if (fine) {
        addSkin(mesh, carbon, Side::Both,
                [&](f32 k, f32 x) { return at(x, low + ramp(k), -1.3f - 0.5f * k); }, along, {0, 0.48f});
    }
    for (const f32 x : {0.16f, 0.32f, 0.48f})
        addPlates(mesh, carbon, carbon, x, 0.01f,
                  {{-1.4f, 0.05f}, {-1.3f, 0.07f}, {-1.55f, 0.10f}, {-1.8f, 0.21f}, {-1.8f, 0.06f}}, false);
}

}  // namespace corvanta::samplegen
