#pragma once

#include "sample/gen/people/skin_mesh.h"

// The bytes of skeletons and models.
namespace corvanta::samplegen::people {

std::string skeletonFile(const Rig& rig);        // ".skel"
std::string packedSkeletonFile(const Rig& rig);  // ".skelps2", without markers

std::string shapeFile(const Rig& rig, const Shape& shape);  // ".skin", for both classes of model

// ".skinps2". It names its textures by their whole paths, such as "Skins\People\mip\torso.mip".
std::string packedForSkinnedModel(const Rig& rig, const Shape& shape, const std::string& textureFolder);
std::string packedForAnimatedModel(const Rig& rig, std::span<const Shape> blocks,
                                   const std::string& textureFolder);

std::string storedName(const std::string& name);  // with its NUL

}  // namespace corvanta::samplegen::people
