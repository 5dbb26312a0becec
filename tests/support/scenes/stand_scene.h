#pragma once

#include <array>

#include "models/cloth_flag.h"
#include "render/chain_loan.h"
#include "render/scene/scene_view.h"
#include "tests/support/painted.h"

namespace corvanta {

// A still view of a full stand. Above it on the left flags fly, on the right smoke rises, and after a while
// drops sit on the lens.
class StandScene {
public:
    static constexpr int firstWetPicture = 100;

    StandScene();

    void Frame();  // moves, draws and shows one picture

    int picture = 0;  // shown so far

    // For benchmarks that draw other numbers of spectators and puffs.
    static OwnedTexture PaintCrowd();
    static OwnedTexture PaintPuff();

private:
    struct Flag {
        Matrix pole;
        ClothFlag cloth;
        OwnedTexture texture;
    };

    void DrawFlags();
    void DrawCrowd();
    void DrawSmoke();
    void DrawDrops();

    SceneView view{"stand"};
    std::array<Flag, 3> flags;
    const OwnedTexture people, puff, frameCopy;
    const PacketBuffer pole, terrace, smoke;
    ChainLoan smokeLoan;  // it changes with each picture
};

}  // namespace corvanta
