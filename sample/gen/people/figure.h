#pragma once

#include "sample/gen/people/face.h"

namespace corvanta::samplegen::people {

enum class Clothes { Overalls, RacingSuit, Jacket, Suit };  // the first two have one shape

// All that makes a person. The shape goes with figureRig(physique).
struct Figure {
    // With a collar alone the figure carries a head that is a model of its own.
    enum class Top { Collar, Helmet, OwnHead };

    Physique physique = {};
    Clothes clothes = Clothes::Overalls;
    Top top = Top::Collar;
    Face face = {};  // of its own head

    // Names of its textures: three of paintClothes, and one of paintHelmet or paintFace. A figure with its
    // own head has bare hands, which are in the head's picture.
    std::string torso = "torso", arms = "arms", legs = "legs", head = "head";
};

// Near has at most 1,400 triangles and Far 400. The skin's surfaces are torso, arms and legs, and then the
// head's.
Shape figureShape(const Figure& figure, Detail detail);

// How the three pictures lie on every figure. s goes round: on the torso from the right side over the chest,
// on limbs from the inside over the front. Left and right limbs share theirs.
namespace layout {
constexpr f32 torsoTop = 1.6f, torsoBottom = 0.86f;  // heights at standard size
constexpr f32 legTop = 0.93f, legBottom = -0.03f;
constexpr f32 armTop = -0.05f, wrist = 0.55f, fingertips = 0.74f;  // from the shoulder
constexpr f32 trouserHem = 0.11f;
}  // namespace layout

}  // namespace corvanta::samplegen::people
