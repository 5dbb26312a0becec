#pragma once

#include "tests/support/turntable_scene.h"

namespace corvanta {

// Devices, archives and renderer, started once for all benchmarks.
inline void startEngine() {
    static bool started = false;
    if (!started)
        TurntableScene::StartEngine();
    started = true;
}

// The turntable that all benchmarks share, back at its first picture.
inline TurntableScene& turntable() {
    startEngine();
    static TurntableScene* scene = nullptr;
    if (!scene)
        scene = new TurntableScene;
    scene->picture = 0;
    return *scene;
}

}  // namespace corvanta
