#pragma once

#include <map>
#include <memory>
#include <vector>

#include "core/maths/matrix.h"
#include "database/geometry/locator_map.h"

namespace corvanta {

class Shader;
class Texture;

// A mesh as shaders draw it: EmitPacket takes its data.
struct LodPacket {
    v4f boundsMin, boundsMax;
    std::shared_ptr<const Quadword[]> data;  // shared with the copies of the model
};

// A named piece of the finest level that can move on its own, such as a suspension strut.
struct LodShape {
    HString name;
    bool hasOwnMatrix = false;  // set by the model's user
    u32 matrixIndex = 0;        // which of the user's two extra matrices it follows
    bool flag = false;
    f32 distanceA = 0, distanceB = 0;  // squared

    struct Claim {
        i32 part, packet;  // as numbered in the file
    };
    std::vector<Claim> claims;
};

struct ShapeGroup {
    LodShape* shape;
    std::vector<LodPacket> packets;
};

// The packets that a level draws with one texture.
struct LodPart {
    static constexpr u32 seeThrough = 0x2;  // drawn after all others
    static constexpr u32 reflective = 0x4;
    static constexpr u32 matt = 0x8;
    static constexpr u32 noDepthWrite = 0x10;
    static constexpr u32 unlit = 0x20;  // its vertices have no normals

    u32 flags = 0;
    Texture* texture = nullptr;   // null for none
    bool textureSwapped = false;  // it is no longer the one that the file names
    i32 material = 0;             // set by the model's user

    std::vector<LodPacket> packets;  // all but those of shapes
    std::vector<ShapeGroup> groups;
};

using TextureSwapMap = std::map<Texture*, Texture*>;

// A static model in up to eight levels of detail. Its users draw it: they bind each part's texture and emit
// the packets.
class LodModel {
public:
    static constexpr int maxLevels = 8;

    LodModel() = default;
    LodModel(LodModel&&) = default;
    LodModel& operator=(LodModel&&) = default;

    // Reads the files `name` + ".txt", ".pkt", ".lod" and ".loc". If one is damaged, a line on the console
    // names it and the model is empty: it draws nothing.
    static LodModel Load(StringRef name, bool dropFinestLevel, bool reduceTextures);
    // The copy shares the packets and textures of its source, and keeps them when the source is gone.
    static LodModel CreateShared(const LodModel& source, const TextureSwapMap& swaps);
    void Release() { *this = LodModel(); }

    bool GetLocator(HString locator, v4f& out) const { return locators.Find(locator, out); }
    void EmitLevel(int level, Shader& shader) const;  // binds no texture and sets no transform

    std::vector<LodPart*> FindPartsByTexture(const Texture* texture);
    void ClearPartFlags(const Texture* texture, u32 mask);
    LodShape* FindShapeForPacket(int part, int packet);  // null when the packet belongs to none

    HString name = noName;
    // Level i is drawn up to the squared distance in entry i + 1. Reflections fade out from entry 0 to entry
    // 1.
    f32 lodDistance[maxLevels + 1] = {};
    std::vector<std::vector<LodPart>> levels;  // the finest first
    std::map<HString, LodShape> shapes;
    v4f boundsCentre{0, 0, 0, 1}, boundsHalfExtent;
    Matrix vertexTransform;  // from stored coordinates to metres
    LocatorMap locators;

private:
    struct TextureReferences;

    LodModel(const LodModel&) = default;

    std::shared_ptr<const TextureReferences> textures;  // keep the parts' textures loaded
};

}  // namespace corvanta
