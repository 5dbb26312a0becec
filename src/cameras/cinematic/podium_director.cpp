#include "cameras/cinematic/podium_director.h"

#include <cstdio>

#include "core/maths/random_range.h"
#include "track/track_data.h"
#include "ui/draw/debug_printer.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

Matrix findPodiumFrame() {
    constexpr v4f fromMarker{-0.5f, -0.6f, 0.6f, 0};
    if (!g_TrackData || g_TrackData->positions->Section("podiummarker").entries.empty()) {
        std::printf("The track has no podiummarker\n");
        return {};
    }
    const PositionEntry& marker = g_TrackData->positions->Section("podiummarker").entries.front();
    Matrix frame = Matrix::RotationY(-marker.heading);
    frame.r3 = marker.position + fromMarker * frame;
    frame.r3.w = 1;
    return frame;
}

}  // namespace

PodiumDirector::PodiumDirector(int wantedVariant, const std::array<PodiumFinisher, 3>& places)
    : CinematicDirector("Podium Director", "Podium", RL_HUD),
      variant(1 +
              (wantedVariant == anyVariant ? int(RandomRange(0, 1.99f)) : std::clamp(wantedVariant, 0, 1))),
      podiumFrame(findPodiumFrame()),
      loops(wantedVariant != anyVariant),
      scene(*this, variant, places) {
    Load(String(".PodiumSplines", dec(variant)), "skins\\Podium\\SplinesGlobal",
         String("skins\\Podium\\Cameras", dec(variant), ".cam"));
    for (size_t place = 0; place < std::size(sprays); place++) {
        sprays[place].start = podium::TimingOf(variant).sprayStart + RandomRange(0, 1);
        sprays[place].end = podium::sprayEnds[place] + RandomRange(0, 2);
    }
    caption.SetDrivers(places[0].driver, places[1].driver, places[2].driver);
    Restart();
}

void PodiumDirector::Restart() {
    SetTime(podium::start);
    scene.stream.speed = 1;
    finishStamp.reset();
    caption.Enter();
    scene.UpdateNow();
}

void PodiumDirector::SetTime(f32 time) {
    CinematicDirector::SetTime(time);
    scene.stream.SetTime(time);
}

// Without an animation the shots go on until the player has seen enough.
f32 PodiumDirector::GetDuration() const {
    return scene.stream.Duration() > 1 ? scene.stream.Duration() - 1 : CinematicDirector::GetDuration();
}

AnimatedModel* PodiumDirector::GetModel(int index) {
    return index >= 0 && index <= podium::figures ? scene.GetModel(index) : nullptr;  // the first bottle too
}

bool PodiumDirector::HasRested() const { return finishStamp && *finishStamp < SceneContext::current->Time(); }

void PodiumDirector::Update(FrameContext*) {
    constexpr f32 restSeconds = 1;
    const podium::Timing timing = podium::TimingOf(variant);
    if (scene.stream.time >= timing.end) {
        scene.stream.SetTime(timing.end);
        scene.stream.speed = 0;
        finishStamp = finishStamp.value_or(SceneContext::current->Time() + restSeconds);
        if (loops && HasRested())
            Restart();
    }
    scene.SetActive(podium::presenter, scene.stream.time < timing.presenterLeaves);
    for (int place = 0; place < int(std::size(sprays)); place++)
        UpdateSpray(sprays[place], scene.GetModel(podium::firstBottle + place));
}

// The spray leaves along the nozzle's y axis. The second variant's bottles lie along their -x.
void PodiumDirector::UpdateSpray(Spray& spray, AnimatedModel* bottle) {
    const bool isDue = spray.start < scene.stream.time && scene.stream.time < spray.end;
    const Matrix* const root = isDue && bottle ? bottle->GetBoneMatrixByName("root") : nullptr;
    if (root) {
        bottle->EnsurePose();
        spray.nozzle = variant == 2 ? Matrix{root->r1 * -1, root->r0 * -1, root->r2 * -1, root->r3} : *root;
        spray.nozzle.r3 += spray.nozzle.r1 * podium::bottleLength;
    }
    spray.effect.Run(root);
}

void PodiumDirector::Render(SceneView* view) {
    constexpr f32 fadeFactor = 0.8f, faintest = 0.05f;  // of the blackness, in each picture
    loops |= SceneContext::current->paused;
    Begin2D();
    if (!view->paused)
        caption.Draw(view->time, 1);
    if (blackness > faintest && (blackness *= fadeFactor) > faintest)
        drawWhiteRect({0, 0, 512, 512}, rgba(0, 0, 0, u8(255 * std::min(blackness, 1.0f))));
    End2D();
}

}  // namespace corvanta
