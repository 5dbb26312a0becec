#include "models/skin/character.h"
#include "sample/gen/common/files.h"
#include "sample/gen/people/face.h"
#include "sample/gen/people/props.h"
#include "sample/gen/people/skin_files.h"

namespace corvanta::samplegen::people {

namespace {

constexpr int faceBones = RightCorner + 1;
constexpr const char* faceBoneTags[faceBones] = {"VC5 ", "SKBA", "JAW ", "BROW", "LCOR", "RCOR"};

const v4f skullInHeadModel = standard::head - standard::neck - standard::looseHeadInNeck;

struct BoneMove {
    FaceBone bone;
    Matrix move;
};
struct FacePose {
    const char* tag;
    std::vector<BoneMove> moves;
};

std::vector<FacePose> facePoses() {
    constexpr f32 headStep = 180 / 3.14159265f / 15;  // callers count in fifteenths of a radian
    return {
        {"REST", {}},
        {"HEDB", {{Skull, turned(headStep, 0)}}},
        {"HEDT", {{Skull, turned(0, -headStep)}}},
        {"HEDS", {{Skull, turned(0, 0, -headStep)}}},
        {"OPEN",
         {{Jaw, turned(5.5f, 0)},
          {LeftCorner, placed({0.002f, -0.004f, 0})},
          {RightCorner, placed({-0.002f, -0.004f, 0})}}},
        {"SMIL",
         {{Jaw, turned(1.8f, 0)},
          {LeftCorner, placed({-0.005f, 0.006f, -0.003f})},
          {RightCorner, placed({0.005f, 0.006f, -0.003f})}}},
        {"BROW", {{Brows, placed({0, 0.004f, 0})}}},
    };
}

std::string poseKeyBytes(const Matrix& move) {
    const Quaternion q = Quaternion::FromMatrix(move);
    const auto field = [](f32 value) { return u16(std::lround((value + 1) * 32767)); };
    const auto steps = [](f32 metres) { return i16(std::lround(metres * PoseKey::translationSteps)); };
    return bytesOf(field(q.x), field(q.y), field(q.z), u16(std::lround(q.w * 65535)), steps(move.r3.x),
                   steps(move.r3.y), steps(move.r3.z), std::array<u8, 3>{});
}

// The collar and the shoulders of overalls, in the colours of the menus. Heights count from the skull's bone.
Surface bust() {
    constexpr Colour cloth{0.96f, 0.96f, 0.94f}, stripe{1, 0.48f, 0.1f}, seam{0.1f, 0.16f, 0.3f};
    constexpr f32 collarRadius = 0.074f, broadening = 8;
    Surface surface = lathe({{0.135f, -0.23f, cloth},
                             {0.128f, -0.175f, seam},
                             {0.123f, -0.163f, stripe},
                             {0.114f, -0.148f, cloth},
                             {0.095f, -0.128f, cloth},
                             {0.076f, -0.114f, seam},
                             {collarRadius, -0.109f, stripe},
                             {0.071f, -0.082f, cloth},
                             {0.069f, -0.074f, seam},
                             {0.05f, -0.076f}},
                            24);
    surface.change([](SkinVertex& v) {
        const f32 beyondCollar = std::max(std::hypot(v.position.x, v.position.z) - collarRadius, 0.0f);
        v.position.x *= 1 + broadening * beyondCollar;
        v.position.y -= 0.2f * v.position.z;  // lower at the throat
    });
    surface.move(placed(skullInHeadModel + v4f{0, -0.006f, -0.008f}));
    surface.finish = {plainTexture};
    return surface;
}

}  // namespace

// Skins name their bones, and a name such as "#41424B53" has that number as its hash.
Rig headRig() {
    constexpr v4f fromSkull[faceBones] = {{},
                                          {},
                                          {0, 0.025f, 0.005f},
                                          {0, 0.08f, 0.09f},
                                          {-0.025f, -0.012f, 0.088f},
                                          {0.025f, -0.012f, 0.088f}};
    Rig rig;
    for (int bone = 0; bone < faceBones; bone++)
        rig.add(hash2String(StringToChunkTag(faceBoneTags[bone])).text, std::min<int>(bone - 1, Skull),
                bone == NeckBase ? Matrix() : placed(skullInHeadModel + fromSkull[bone]));
    return rig;
}

std::string facePosesFile() {
    const std::vector<FacePose> poses = facePoses();
    std::string bytes = bytesOf(u32(poses.size()));
    for (const FacePose& pose : poses)
        bytes += bytesOf(StringToChunkTag(pose.tag));
    bytes += bytesOf(u32(faceBones - Skull));
    for (int bone = Skull; bone < faceBones; bone++) {
        bytes += bytesOf(StringToChunkTag(faceBoneTags[bone]));
        for (const FacePose& pose : poses) {
            const auto moved = std::ranges::find(pose.moves, bone, &BoneMove::bone);
            bytes += poseKeyBytes(moved == pose.moves.end() ? Matrix() : moved->move);
        }
    }
    return bytes;
}

std::string poseSetsFile() {
    return "speechposes OPEN SMIL OPEN SMIL\n"
           "microposes REST REST BROW OPEN HEDB HEDT\n"
           "happyposes SMIL\n"
           "sadposes HEDB\n"
           "boredposes HEDS\n"
           "end\n";
}

void writeHead(const std::string& folder, const std::string& name, const std::string& texture,
               const Face& face, Portrait portrait) {
    const Rig rig = headRig();
    for (const auto& [prefix, detail] : {std::pair("/lo", Detail::Near), std::pair("/hi", Detail::Close)}) {
        Surface head = headSurface(face, detail);
        head.finish = {texture};
        head.move(placed(skullInHeadModel));
        const bool isPortrait = detail == Detail::Close;  // otherwise it is for the podium
        head.brighten({0, isPortrait ? 0 : 0.55f, 0}, 1.45f);
        Shape shape{{head}, {}};
        if (isPortrait && portrait == Portrait::WithShoulders)
            shape.parts.push_back({rig.bones[NeckBase].name, bust()});
        const std::string stem = folder + prefix + name;
        writeFile(stem + ".skelps2", packedSkeletonFile(rig));
        writeFile(stem + ".skin", shapeFile(rig, shape));
        writeFile(stem + ".poses", facePosesFile());
    }
    writeFile(folder + '/' + name + ".dmk", name + '\n');
    const std::filesystem::path pictures = std::filesystem::path(folder).parent_path() / "mip";
    writeTexture(pictures / (texture + ".mip"), paintFace(face), Levels::One);
    if (portrait == Portrait::WithShoulders)
        writePlainTexture(pictures);
}

}  // namespace corvanta::samplegen::people
