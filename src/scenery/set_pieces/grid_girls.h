#pragma once

#include "models/animation/anim_stream.h"
#include "models/foot_shadows.h"
#include "models/skin/posed_model.h"
#include "render/scene/scene_object.h"

namespace corvanta {

class CarModel;

// The people and boards that there are files for, looked up once: opening a file takes time.
struct GridCast {
    GridCast();

    int people = 1;
    String eventPicture;  // for the boards that name the circuit; empty if there is none
};

// A figure in the colours of a car's team, who stands in front of the car on the grid and holds a board.
class GridGirl {
public:
    GridGirl(AnimStream& stream, const CarModel& herCar, int gridSlot, const GridCast& cast);

    AnimatedModel& GetModel() { return model; }
    v4f Position() const { return model.matrices[0].r3; }
    bool IsVisible();  // not once her car drives off

    void Update();  // keeps her in front of her car

    void DrawHigh() { Draw(model, true); }
    void DrawMid() { Draw(midModel, true); }
    void DrawLow() { Draw(lowModel, false); }

private:
    void Draw(AnimatedModel& level, bool withShadow);

    const CarModel& car;
    AnimatedModel model;
    AnimatedModel midModel, lowModel;  // they follow the main model's bones
    AnimatedModel board;
    std::optional<FootShadow> shadow;
    int groundHint = -1;
};

// The figures of the grid walk, one for each car of the race, played by as many people as there are files
// for. Their stream plays once. Only the figures nearest to what the view looks at are drawn.
class GridGirls : public SceneObject {
public:
    GridGirls();

    void Update(FrameContext*) override;
    void Render(SceneView* view) override;

    AnimatedModel* GirlOf(int carIndex);  // null for an index without a car

private:
    std::vector<std::unique_ptr<GridGirl>> girls;
    AnimStream stream{2};  // destroyed before the models that it moves
};

}  // namespace corvanta
