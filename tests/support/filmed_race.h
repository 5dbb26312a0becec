#pragma once

#include <optional>
#include <string>

#include "platform/testing.h"
#include "render/scene/scene_object.h"
#include "tests/support/sample_game.h"

namespace corvanta {

class CarLogic;
class CarModel;

// A race of the whole game, with a camera that can be put anywhere round the player's car. Pictures are drawn
// only where they are asked for.
class FilmedRace {
public:
    // In a dry and a wet race the AI drives from ninth place; alone on the track, the player drives without
    // anti-lock brakes.
    enum class Kind { Dry, Wet, Alone };

    explicit FilmedRace(Kind kind);
    ~FilmedRace();

    CarModel& Car() const;
    CarLogic& Logic() const;

    // Both in the car's frame; without an eye the player's camera films again.
    void Look(std::optional<v4f> eye, v4f at = {});

    platform::testing::Frame Shoot();  // three frames pass

    Server& mode;

private:
    struct Tripod : SceneObject {
        Tripod() : SceneObject(RL_CarLogic, updates) {}
        void Update(FrameContext*) override;

        std::optional<v4f> eye;
        v4f at;
    } tripod;
};

}  // namespace corvanta
