#include "cameras/cinematic/grid_walk_director.h"

#include "cars/car_model.h"
#include "core/maths/random_range.h"
#include "view/scene_context.h"

namespace corvanta {

GridWalkDirector::GridWalkDirector()
    : CinematicDirector("GridWalk Director", "GridWalk", RL_Background),
      began(SceneContext::current->Time()) {
    Load(".GridSplines", "Skins\\GridWalk\\SplinesGlobal", "skins\\GridWalk\\Cameras.cam");
    OnShotChosen();
}

void GridWalkDirector::Render(SceneView*) { wasPaused |= SceneContext::current->paused; }

// When the walk is over, its figures are hidden but not yet deleted: the last frame may still be drawing
// them.
void GridWalkDirector::Update(FrameContext*) {
    constexpr f32 longestWalk = 90;  // s
    if (wasPaused || SceneContext::current->Time() - began < longestWalk)
        return;
    finished = true;
    girls.Unregister();
    Unregister();
}

CarModel* GridWalkDirector::ChosenCar() const { return SceneContext::current->GetCar(chosenIndex + 1); }

Matrix GridWalkDirector::GetFrame() const { return ChosenCar() ? ChosenCar()->bodyMatrix : Matrix(); }

AnimatedModel* GridWalkDirector::GetModel(int index) {
    return index == 0 && ChosenCar() ? girls.GirlOf(chosenIndex) : nullptr;
}

void GridWalkDirector::OnShotChosen() {
    const int count = int(SceneContext::current->cars.size());
    chosenIndex = std::min(count - 1, int(RandomRange(0, f32(count))));
    camera->targetCar = ChosenCar();
}

void GridWalkDirector::OnNoShot(SceneView& view) {
    if (ChosenCar())
        view.followedCar = ChosenCar();
}

}  // namespace corvanta
