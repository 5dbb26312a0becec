#pragma once

#include "models/animation/anim_stream.h"
#include "models/foot_shadows.h"
#include "models/skin/posed_model.h"
#include "render/scene/scene_object.h"

namespace corvanta {

class CarModel;

// What the disc has for the grid, looked up once: each file that is opened takes time.
struct GridCast {
    GridCast();

    int people = 1;
    String eventPicture;  // for the boards that name the circuit; empty if there is none
};

// A figure in the colours of a car's team, who stands before it on the grid and holds a board.
class GridGirl {
public:
    GridGirl(AnimStream& stream, const CarModel& herCar, int gridSlot, const GridCast& cast);

    AnimatedModel& GetModel() { return model; }
    v4f Position() const { return model.matrices[0].r3; }
    bool IsVisible();  // not once her car drives off

    void Update();  // keeps her before her car

    void DrawHigh() { Draw(model, true); }
    void DrawMid() { Draw(midModel, true); }
    void DrawLow() { Draw(lowModel, false); }

private:
    void Draw(AnimatedModel& level, bool withShadow);

    const CarModel& car;
    AnimatedModel model;
    AnimatedModel midModel, lowModel;  // they follow its bones
    AnimatedModel board;
    std::optional<FootShadow> shadow;
    int groundHint = -1;
};

// The figures of the grid walk, one for each car of the race, who look as different as the disc has people.
// Their stream plays once. Only those are drawn who are nearest to what the view looks at.
class GridGirls : public SceneObject {
public:
    GridGirls();

    void Update(FrameContext*) override;
    void Render(SceneView* view) override;

    AnimatedModel* GirlOf(int carIndex);  // null for an index without a car

private:
    std::vector<std::unique_ptr<GridGirl>> girls;
    AnimStream stream{2};  // it ends before the models that it moves
};

}  // namespace corvanta
