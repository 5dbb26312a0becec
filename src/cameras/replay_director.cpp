#include "cameras/replay_director.h"

#include <algorithm>
#include <utility>

#include "audio/audio_manager.h"
#include "cameras/television/car_tracking.h"
#include "cameras/television/trackside_camera_set.h"
#include "cars/car_model.h"
#include "cars/cockpit/cockpit_driver.h"
#include "modes/mode_states.h"
#include "render/packets/render_state.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

enum SequenceSlot : size_t { televisionSlot, playerSlot };

// By control mode.
constexpr struct {
    SequenceSlot slot;
    bool cycles;
} cameraChoices[] = {{televisionSlot, true}, {televisionSlot, false}, {televisionSlot, true},
                     {playerSlot, true},     {playerSlot, false},     {playerSlot, true},
                     {playerSlot, false},    {playerSlot, false},     {playerSlot, true}};

ReplayDirector* directorsByView[ClientOptions::maxPlayers];

// In a network race a player only learns which car is his once the scene exists.
void handOver(CarModel& from, CarModel& to) {
    to.SetPlayerIndex(std::exchange(from.playerIndex, -1));
    to.SetViewIndex(std::exchange(from.viewIndex, -1));
}

}  // namespace

ReplayDirector::ReplayDirector(StringRef name, CarModel& playerCar, const ControllerEntry& entry, int view,
                               int viewCount, ScreenFactory makeScreen)
    : SceneObject(RL_HUD, renders | updates | preUpdates),
      playerName(name),
      viewIndex(view),
      player(name),
      controller(entry),
      input(playerCar.GetName(), controller),
      screens(String(name, ".overlay")),
      controlledCar(&playerCar),
      viewedCar(&playerCar),
      television("ReplayDirector", StringRef("replaycams").hash()),
      playerCameras(*this, viewCount >= 2 ? PlayerCam::Kind::SplitScreen : PlayerCam::Kind::Player),
      sequences{&television, &playerCameras},
      currentSequence(playerSlot) {
    directorsByView[viewIndex] = this;
    television.Add(std::make_shared<CarTracking>(*g_TrackData));
    television.Add(std::make_shared<PlayerCam>(PlayerCam::Kind::OnBoard));
    television.Add(std::make_shared<TracksideCameraSet>(*g_TrackData, autoDirector));
    autoDirector.Start();

    const Subscription<OverlayList> states(String(name, ".overlaylist"));
    const int count = makeScreen ? std::clamp(states->count, 0, OverlayList::maxStates) : 0;
    for (const HString id : std::span(states->keys, size_t(count)))
        if (auto screen = makeScreen(*this, id, viewIndex, viewCount >= 2))
            screens.AddScreen(id, std::move(screen));
}

ReplayDirector::~ReplayDirector() { directorsByView[viewIndex] = nullptr; }

ReplayDirector* ReplayDirector::OfView(int index) {
    return index >= 0 && index < ClientOptions::maxPlayers ? directorsByView[index] : nullptr;
}

void ReplayDirector::PreUpdate(FrameContext*) {
    if (!SceneContext::current->cars.empty())
        FollowPlayer();
    input.Update(player->inputAllowed && !paused);
    if (autoDirector.IsActive())
        autoDirector.Update();

    const bool wasHeld =
        std::exchange(cameraButtonHeld, input.Controls().buttons & CarControlBlock::ChangeCamera);
    if (cyclingAllowed && cameraButtonHeld && !wasHeld)
        GetCurrentCamera().Next();
}

// The driver's head follows the motion that his car shows in this frame.
void ReplayDirector::Update(FrameContext*) {
    if (viewedCar && g_CockpitDriver)
        g_CockpitDriver->UpdateHeadMotion(*viewedCar);
}

void ReplayDirector::FollowPlayer() {
    const SceneContext& scene = *SceneContext::current;
    if (CarModel* const car = scene.GetCar(player->controlledCar); car != controlledCar) {
        if (car && controlledCar && car->playerIndex < 0)
            handOver(*controlledCar, *car);
        controlledCar = car;
        input.SetCar(car ? car->GetName() : StringRef());
    }
    if (CarModel* const car = scene.GetCar(player->viewedCar); car != viewedCar) {
        viewedCar = car;
        if (g_AudioManager)
            g_AudioManager->setFocusCar(car);
    }
    if (controlMode != player->controlMode) {
        controlMode = player->controlMode;
        SelectCameras(*controlMode);
    }
}

void ReplayDirector::SelectCameras(ControlMode mode) {
    const bool isKnown = size_t(mode) < std::size(cameraChoices);
    cyclingAllowed = !isKnown || cameraChoices[size_t(mode)].cycles;
    if (isKnown)
        currentSequence = cameraChoices[size_t(mode)].slot;
}

// Sets the view's own viewport for the other objects of this layer.
void ReplayDirector::Render(SceneView* view) { RenderState::SetViewport(&view->viewport); }

void ReplayDirector::Pause() {
    input.Pause();
    paused = true;
}

void ReplayDirector::SetViewport(const ControllerEntry& entry) {
    const HUDOptions* const hudOptions = controller.hudOptions;
    controller = entry;
    controller.hudOptions = hudOptions;
    input.SetViewport(controller);
}

bool ReplayDirector::UsesTelevisionCameras() const {
    return controlMode && size_t(*controlMode) < std::size(cameraChoices) &&
           cameraChoices[size_t(*controlMode)].slot == televisionSlot;
}

void ReplayDirector::RemoveSequence(const StateSequence& sequence) {
    std::erase(sequences, &sequence);
    currentSequence = std::min(currentSequence, sequences.size() - 1);
}

void ReplayDirector::NotifyAutoDirectorTarget(const CarModel& car) const {
    if (!screens.HasRoomFor(2))
        return;
    screens.Post(DirectedViewState::selectCar);
    screens.Post(car.logic->carNumber);
}

}  // namespace corvanta
