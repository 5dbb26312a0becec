#pragma once

#include "sample/gen/people/skin_mesh.h"

namespace corvanta::samplegen::people {

// A head has some 90, 400 and 1,500 triangles. Bodies come only in the first two.
enum class Detail { Far, Near, Close };

enum class Hair { Cropped, Receding, Swept, Full, Ponytail, Knot, Bob, Long };
enum class Beard { None, Stubble, Moustache, Goatee, Full };

struct Face {
    Sex sex = Sex::Man;
    f32 width = 1, jaw = 1, nose = 1;  // shares of the usual
    Hair hair = Hair::Swept;
    Beard beard = Beard::None;
    Colour skin{0.9f, 0.7f, 0.58f}, hairColour{0.25f, 0.17f, 0.1f}, eyes{0.3f, 0.42f, 0.52f};
};

constexpr int genericFaces = 12;
Face genericFace(int number);  // four shapes in three colourings

enum FaceBone { NeckBase, Skull, Jaw, Brows, LeftCorner, RightCorner };

// A head with its neck, about the body's bone "head", and on the bones of a face. It has no finish yet.
Surface headSurface(const Face& face, Detail detail);
Picture paintFace(const Face& face);

// One half of the head fills the picture's width, from the nose to the nape. Below it lies a bare hand.
namespace faceLayout {
constexpr f32 handTop = 118.0f / 128, handBottom = 127.0f / 128;
}

// The files of a head that is a model of its own: "lo" and "hi" + name + ".skelps2", ".skin" and ".poses",
// and name + ".dmk". Its picture goes into the folder "mip" beside `folder`, under the name of the texture.
enum class Portrait { HeadAlone, WithShoulders };  // what "hi" shows
void writeHead(const std::string& folder, const std::string& name, const std::string& texture,
               const Face& face, Portrait portrait = Portrait::HeadAlone);
Rig headRig();
std::string facePosesFile();
std::string poseSetsFile();  // "Skins\Poses.txt"

}  // namespace corvanta::samplegen::people
