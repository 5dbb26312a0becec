#pragma once

#include <map>
#include <string>

#include "models/lod_writer.h"
#include "sample/gen/car/mesh.h"

namespace corvanta::samplegen {

struct MaterialFile {
    std::string texture;
    u32 flags = 0;  // as in LodPart
    f32 opacity = 1;
};
using Materials = std::map<Material, MaterialFile>;

struct Locator {
    std::string name;
    v4f place;
};

// A model cut into strips and packets. The coarse mesh fills two levels, because cars are loaded without
// their last.
class ModelFiles {
public:
    ModelFiles(const Mesh& fine, const Mesh& coarse, const Materials& materials);

    void replaceTexture(const std::string& old, const std::string& texture);

    // Writes the given path with four endings. `otherTextures` are loaded with the model, so that they can be
    // swapped in.
    void write(const std::string& path, const std::vector<Locator>& locators,
               const std::vector<std::string>& otherTextures = {}) const;

private:
    LodFile model;
    std::string shapes;
};

// Where the parts of a car belong.
void writePositions(const std::string& path, const std::vector<Locator>& parts);

}  // namespace corvanta::samplegen
