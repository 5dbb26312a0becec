#include "scenery/set_pieces/podium_scene.h"

#include "core/maths/random_range.h"
#include "database/driver.h"
#include "database/team.h"
#include "models/model_drawing.h"
#include "render/shaders/model_shaders.h"

namespace corvanta {
namespace {

constexpr int genericHeads = 12;

String genericHeadFile(int number) {
    return {"Skins\\Podium\\Heads\\Generic", dec(number % genericHeads), ".dmk"};
}

// The figures have no heads of their own, so a driver without a file gets a generic one.
String headFileOf(const Driver* driver, int place) {
    if (!driver)
        return genericHeadFile(place);
    const String own(driver->podiumhead.empty() ? driver->resourcedir : driver->podiumhead,
                     "\\Podium\\Head\\Head.dmk");
    return Input::open(own) ? own : genericHeadFile(place);
}

PodiumHead::Cap capOf(const Team* team) {
    return team && team->wheel_vendor == 1 ? PodiumHead::Cap::Lumo : PodiumHead::Cap::Kovo;
}

void dressFor(const Team* team, AnimatedModel& figure) {
    if (!team)
        return;
    figure.SwapTexture(podium::torsoTexture, team->getFilePath("Podium\\Torso.pct"), false);
    figure.SwapTexture(podium::armsTexture, team->getFilePath("Podium\\Arms.pct"), false);
    figure.SwapTexture(podium::legsTexture, team->getFilePath("Podium\\Legs.pct"), false);
}

}  // namespace

PodiumScene::PodiumScene(const PodiumStage& director, int variant,
                         const std::array<PodiumFinisher, podium::places>& finishers)
    : SceneObject(RL_OrviksSkins, renders | updates), stage(director) {
    const StringRef folder = podium::FolderOf(variant);
    stream.SetTime(podium::start);
    stream.SetLoop(true);
    stream.Load(String(folder, podium::streamFile));

    const Character builder;
    const auto addInOveralls = [&](const Team* team, StringRef headFile) {
        PodiumModel& figure = AddFigure(folder, podium::overallsSkin);
        dressFor(team, figure.model);
        figure.head.emplace(builder, headFile, figure.model, capOf(team));
    };
    for (int place = 0; place < podium::places; place++)
        addInOveralls(finishers[size_t(place)].team, headFileOf(finishers[size_t(place)].driver, place));

    constexpr f32 belowCount = genericHeads - 0.001f;
    const int firstHead = int(RandomRange(0, belowCount)),
              otherHead = firstHead + int(RandomRange(1, belowCount));
    addInOveralls(finishers[0].team, genericHeadFile(firstHead));
    PodiumModel& presenter = AddFigure(folder, podium::suitSkin);
    presenter.head.emplace(builder, genericHeadFile(otherHead), presenter.model, PodiumHead::Cap::None);

    for (const String& name : podium::PropsOf(variant))
        AddModel(PropSkeletonFile(folder, name), PropSkinFile(folder, name), name).model.bounds.SetCube(0.5f);
}

PodiumScene::PodiumModel& PodiumScene::AddModel(StringRef skeleton, StringRef skin, StringRef track) {
    PodiumModel& added = models.emplace_back();
    added.model.SetSkeleton(skeleton);
    added.model.Load(skin);
    added.model.cullMatrixIndex = 1;
    stream.AttachModel(track, added.model);
    return added;
}

PodiumScene::PodiumModel& PodiumScene::AddFigure(StringRef folder, StringRef skin) {
    PodiumModel& figure = AddModel(String(folder, podium::skeletonFile), String(folder, skin),
                                   podium::FigureTrack(int(models.size())));
    figure.model.bounds.Set({-1.5f, 0, -1.5f}, {1.5f, 2, 1.5f});
    return figure;
}

AnimatedModel* PodiumScene::GetModel(int index) {
    return size_t(index) < models.size() ? &models[size_t(index)].model : nullptr;
}

void PodiumScene::SetActive(int index, bool active) { models.at(size_t(index)).active = active; }

void PodiumScene::UpdateNow() {
    const Matrix frame = stage.GetFrame();
    for (PodiumModel& entry : models)
        entry.model.SetRootMatrix(frame);
    stream.Update();
    for (PodiumModel& entry : models)
        entry.model.EnsurePose();
}

void PodiumScene::Render(SceneView*) {
    if (stream.Duration() == 0)
        return;
    g_SkinResourceManager->normalBlendPacket.Emit();
    g_SkinResourceManager->alphaTestPacket.Emit();
    for (PodiumModel& entry : models) {
        if (!entry.active)
            continue;
        if (const int verdict = entry.model.IsVisible(); verdict >= 0)
            Model::DrawSkinned(entry.model, SoftlyLit(verdict > 0));
        if (entry.head)
            entry.head->Draw(true, true);
    }
    Shader::Use(GetDefaultShader());
}

}  // namespace corvanta
