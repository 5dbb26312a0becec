#pragma once

#include <memory>
#include <vector>

#include "platform/types.h"

namespace corvanta {

class Texture;
class TurntableScene;

// The turntable's scene drawn by Mesa's software renderer: the same triangles, textures and matrices.
class LlvmpipeScene {
public:
    LlvmpipeScene(const TurntableScene& source, int threads);
    ~LlvmpipeScene();

    bool Works() const;               // false where Mesa or its llvmpipe driver is missing
    void Draw();                      // draws the source's current picture, and waits until it is done
    std::vector<u32> Pixels() const;  // as they are shown, from the top row down

private:
    struct Context;
    struct Mesh;

    void addMesh(Mesh mesh, const std::vector<const void*>& packets, const Texture* texture);

    const TurntableScene& scene;
    std::unique_ptr<Context> context;
    std::vector<Mesh> meshes;  // in drawing order
};

}  // namespace corvanta
