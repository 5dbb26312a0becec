#pragma once

#include <map>
#include <string>

#include "sample/gen/car/mesh.h"

namespace corvanta::samplegen {

struct MaterialFile {
    std::string texture;
    bool seeThrough = false;
    f32 opacity = 1;
};
using Materials = std::map<Material, MaterialFile>;

struct Locator {
    std::string name;
    v4f place;
};

// Writes a model with its textures, shapes and locators: the given path with four endings. The coarse mesh
// fills two levels, because cars are loaded without their last one.
void writeModel(const std::string& path, const Mesh& fine, const Mesh& coarse, const Materials& materials,
                const std::vector<Locator>& locators);

// Where the parts of a car belong.
void writePositions(const std::string& path, const std::vector<Locator>& parts);

}  // namespace corvanta::samplegen
