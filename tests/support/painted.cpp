#include "tests/support/painted.h"

#include <vector>

#include "render/packets/mesh_builder.h"
#include "render/textures/image.h"
#include "render/textures/texture_pool.h"

namespace corvanta {

namespace {

PacketBuffer packetOfStrips(std::span<const MeshCorner> corners, size_t stripLength, MeshStyle style) {
    const size_t quadwords = 16 + 8 * corners.size();
    PacketBuffer packet = MakePacketBuffer(quadwords);
    MeshBuilder mesh;
    mesh.Begin(packet.get(), int(quadwords * sizeof(Quadword)));
    for (size_t first = 0; first < corners.size(); first += stripLength) {
        mesh.BeginPrimitive(MeshBuilder::TriangleStrip, true, style.textured, style.blended, false,
                            int(stripLength));
        for (const MeshCorner& corner : corners.subspan(first, stripLength)) {
            mesh.AddVertexRaw(corner.position);
            mesh.AddTexCoord(corner.s, corner.t);
            mesh.AddColour(corner.colour);
            if (style.normals)
                mesh.AddNormal(corner.normal);
        }
        mesh.EndPrimitive(false, 0);
    }
    mesh.End();
    return packet;
}

}  // namespace

OwnedTexture paintTexture(int width, int height, const std::function<u32(int x, int y)>& texel,
                          const TextureSettings& settings) {
    Image image(ImageFormat::RGBA8888, width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++)
            image.SetPixel(x, y, texel(x, y));
    OwnedTexture texture(Renderer::textureManager->Pool().CreateFromImage(image, settings));
    texture->PrepareUpload();
    return texture;
}

OwnedTexture emptyTexture(int width, int height, int bpp) {
    const TextureSettings settings{.lodMethod = 1};
    return OwnedTexture(Renderer::textureManager->Create(width, height, bpp, &settings, true, false));
}

PacketBuffer stripPacket(std::span<const MeshCorner> corners, MeshStyle style) {
    return packetOfStrips(corners, corners.size(), style);
}

PacketBuffer gridPacket(int columns, int rows, const std::function<MeshCorner(int column, int row)>& at,
                        MeshStyle style) {
    std::vector<MeshCorner> corners;
    for (int row = 0; row < rows; row++)
        for (int column = 0; column <= columns; column++)
            for (const int side : {row, row + 1})
                corners.push_back(at(column, side));
    return packetOfStrips(corners, 2 * size_t(columns + 1), style);
}

}  // namespace corvanta
