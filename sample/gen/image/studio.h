#pragma once

#include <map>
#include <vector>

#include "sample/gen/car/mesh.h"
#include "sample/gen/image/picture.h"

namespace corvanta::samplegen {

// Photographs a car on a dark, shining floor.
class Studio {
public:
    // The car's parts in place, and the pictures of its materials.
    Studio(std::vector<Mesh> subject, std::map<Material, Picture> surfaces)
        : car(std::move(subject)), textures(std::move(surfaces)) {}

    struct Camera {
        v4f from, at;
        f32 height;      // of the view, one metre away
        f32 aspect = 1;  // its width, as a share of the height
    };
    // Transparent where neither the car nor its reflection is.
    Picture photograph(const Camera& camera, int width, int height) const;

private:
    const std::vector<Mesh> car;
    const std::map<Material, Picture> textures;
};

}  // namespace corvanta::samplegen
