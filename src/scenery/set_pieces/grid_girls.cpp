#include "scenery/set_pieces/grid_girls.h"

#include <algorithm>
#include <array>

#include "cars/car_model.h"
#include "cars/meshes/car_graphics_manager.h"
#include "database/geometry/sod_mesh.h"
#include "database/team.h"
#include "database/track.h"
#include "models/model_drawing.h"
#include "render/shaders/model_shaders.h"
#include "scenery/set_pieces/ceremony_script.h"
#include "view/scene_context.h"

namespace corvanta {

GridCast::GridCast() {
    using namespace grid_walk;
    while (Input::open(FileOf(skeletonFile, people)))
        people++;
    if (const Track* const track = SceneContext::current->track)
        eventPicture = EventPicture(track->name);
    if (!Input::open(eventPicture))
        eventPicture = "";
}

GridGirl::GridGirl(AnimStream& stream, const CarModel& herCar, int gridSlot, const GridCast& cast)
    : car(herCar) {
    using namespace grid_walk;
    const int person = gridSlot % cast.people;
    model.SetSkeleton(FileOf(skeletonFile, person));
    model.Load(FileOf(bodySkin, person));
    model.Load(FileOf(hairSkin, person));
    model.bounds.Set({-1, -0.2f, -1}, {1, 2.2f, 1});
    for (const auto& [level, skin] : {std::pair(&midModel, midSkin), std::pair(&lowModel, lowSkin)}) {
        level->ShareBoneMatrices(model);
        level->ShareSkeleton(model);
        if (person == 0 || level == &lowModel) {
            level->Load(FileOf(skin, person));
        } else {
            level->Load(FileOf(bodySkin, person));
            level->Load(FileOf(hairSkin, person));
        }
        level->SetChanged(false);  // for good: the main model poses the bones
    }
    for (AnimatedModel* const level : {&model, &midModel, &lowModel}) {
        level->SwapTexture(torsoTexture, car.team->getFilePath("GridWalk\\Torso.mip"), false);
        level->SwapTexture(armsTexture, car.team->getFilePath("GridWalk\\Arms.mip"), false);
    }
    shadow.emplace(model);

    const Kind& kind = KindOf(gridSlot);
    board.SetSkeleton(PropSkeletonFile(boardFolder, kind.board));
    board.Load(PropSkinFile(boardFolder, kind.board));
    if (!cast.eventPicture.empty())
        board.SwapTexture(eventBoard, cast.eventPicture, false);
    stream.AttachModel(TrackOf(kind.track, person), model);
    stream.AttachModel(TrackOf(kind.board, person), board);
}

void GridGirl::Update() {
    constexpr f32 aheadOfWheel = 4, lift = 0.01f;  // m
    const v4f hub = car.GetWheelHubPosition(0);
    Matrix root = car.bodyMatrix;
    root.r3 = v4f{hub.x, hub.y, hub.z + aheadOfWheel, 1} * car.bodyMatrix;
    if (g_SodMesh && g_SodMesh->IsLoaded())
        g_SodMesh->SnapToGround(root.r3, groundHint);
    root.r3.y += lift;
    root.r3.w = 1;
    model.SetRootMatrix(root);
    board.SetRootMatrix(root);
}

bool GridGirl::IsVisible() {
    constexpr f32 walkingPace = 1.5f;  // m/s
    return length(car.bodyVelocity) < walkingPace && model.IsVisible() >= 0;
}

// Her board may reach beyond her bounding box, so it is always clipped.
void GridGirl::Draw(AnimatedModel& level, bool withShadow) {
    const bool clipFlag = model.IsVisible() > 0;
    model.EnsurePose();
    Model::DrawSkinnedSwitched(level, clipFlag);
    Model::DrawSkinnedSwitched(board, true);
    if (withShadow)
        shadow->Draw(true);
}

GridGirls::GridGirls() : SceneObject(RL_OrviksSkins, renders | updates) {
    stream.Load(grid_walk::streamFile);
    const GridCast cast;
    for (CarModel* const car : SceneContext::current->cars) {
        car->UpdateBodyMatrix();  // the cameras look for the figures before the next update
        girls.push_back(std::make_unique<GridGirl>(stream, *car, std::max(car->logic->gridSlot, 0), cast));
    }
    GridGirls::Update(nullptr);
}

AnimatedModel* GridGirls::GirlOf(int carIndex) {
    return size_t(carIndex) < girls.size() ? &girls[size_t(carIndex)]->GetModel() : nullptr;
}

void GridGirls::Update(FrameContext*) {
    for (const auto& girl : girls)
        girl->Update();
    stream.Update();
}

void GridGirls::Render(SceneView* view) {
    constexpr size_t mostHigh = 2, mostHighOrMid = 4, mostDrawn = 10;
    if (stream.Duration() == 0)
        return;

    struct Ranked {
        f32 distance;
        GridGirl* girl;
    };
    std::array<Ranked, mostDrawn + 1> nearest;
    size_t count = 0;
    for (const auto& girl : girls) {
        if (!girl->IsVisible())
            continue;
        const f32 distance = length(girl->Position() - view->lookAt);
        size_t rank = count;
        for (; rank > 0 && nearest[rank - 1].distance > distance; rank--)
            nearest[rank] = nearest[rank - 1];
        nearest[rank] = {distance, girl.get()};
        count = std::min(count + 1, mostDrawn);
    }

    g_SkinResourceManager->overrideTexture = CarGraphicsManager::Get().MirroredPicture();
    for (size_t rank = 0; rank < count; rank++) {
        g_SkinResourceManager->normalBlendPacket.Emit();
        g_SkinResourceManager->alphaTestPacket.Emit();
        GridGirl& girl = *nearest[rank].girl;
        if (rank < mostHigh)
            girl.DrawHigh();
        else if (rank < mostHighOrMid)
            girl.DrawMid();
        else
            girl.DrawLow();
    }
    g_SkinResourceManager->overrideTexture = nullptr;
    Shader::Use(GetDefaultShader());
}

}  // namespace corvanta
