#pragma once

#include <string>
#include <vector>

#include "sample/gen/car/mesh.h"
#include "sample/gen/common/lettering.h"
#include "sample/gen/image/picture.h"
#include "sample/gen/movie/tunnel.h"

namespace corvanta::samplegen::intro {

// The first team's car with its driver, as the film shows it.
class Car {
public:
    struct Finish {
        Picture texture;
        f32 gloss;      // the share that it mirrors when seen squarely
        f32 roughness;  // radians
        f32 glow = 0;
    };
    struct Face {
        Triangle corners;
        const Finish* finish;
    };

    explicit Car(const Glyphs& glyphs);

    std::vector<Face> facesAt(f32 time) const;  // the wheels turn, and the body trembles
    v4f lightOf(const Face& face, const std::array<f32, 3>& shares, const v4f& eye,
                const Tunnel& tunnel) const;
    f32 daylightAt(f32 x, f32 z) const;  // of the ground: 0 in its deepest shadow
    std::string bytes() const;           // all that it is made of

private:
    void add(std::vector<Face>& to, const Mesh& mesh) const;
    void castShadow();

    std::vector<Finish> finishes;  // by material, and then the helmet's
    std::vector<Face> body, wheels[4];
    Picture shadow{96, 192};
};

}  // namespace corvanta::samplegen::intro
