#pragma once

#include <array>

#include "models/animation/anim_stream.h"
#include "models/skin/posed_model.h"

namespace corvanta {

struct Driver;
struct Team;

struct PodiumFinisher {
    const Team* team = nullptr;
    const Driver* driver = nullptr;
};

// What the podium's figures ask of their director.
class PodiumStage {
public:
    virtual Matrix GetFrame() const = 0;  // in which they stand

protected:
    ~PodiumStage() = default;
};

// The figures of the podium's ceremony. There are none yet: its stream is empty.
class PodiumScene {
public:
    PodiumScene(const PodiumStage&, int /*variant*/, const std::array<PodiumFinisher, 3>&) {}

    AnimatedModel* GetModel(int /*index*/) { return nullptr; }
    void SetActive(int /*index*/, bool) {}
    void UpdateNow() {}

    AnimStream stream{1};
};

}  // namespace corvanta
