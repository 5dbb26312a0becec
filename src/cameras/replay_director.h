#pragma once

#include <optional>
#include <vector>

#include "cameras/messenger.h"
#include "cameras/player_camera_state.h"
#include "cameras/television/replay_camera_director.h"
#include "race/player/player_input.h"
#include "race/player/player_record.h"

namespace corvanta {

// Keeps one view in step with its player: it reads his controller, chooses between his own and the
// television's cameras, and has the screens that his state machine can show.
class ReplayDirector : public SceneObject {
public:
    // Returns null for a state without a screen.
    using ScreenFactory = std::unique_ptr<OverlayScreen> (*)(ReplayDirector& director, HString overlayId,
                                                             int viewIndex, bool splitScreen);

    // Makes the screens of all states that the player's state machine has listed; none without a factory.
    ReplayDirector(StringRef name, CarModel& playerCar, const ControllerEntry& entry, int view, int viewCount,
                   ScreenFactory makeScreen);
    ~ReplayDirector() override;

    static ReplayDirector* OfView(int index);  // null when there is none

    void PreUpdate(FrameContext*) override;  // before the cameras, so that they follow the player's new state
    void Update(FrameContext*) override;
    void Render(SceneView* view) override;

    void Pause();
    void Resume() { paused = false; }
    void SetViewport(const ControllerEntry& entry);  // the HUD's options stay

    StateSequence& GetCurrentCamera() const { return *sequences[currentSequence]; }
    StateSequence& TelevisionCameras() { return television; }
    ReplayCameraDirector& AutoDirector() { return autoDirector; }
    bool UsesTelevisionCameras() const;

    // For cut scenes, which own their sequences.
    void AddSequence(StateSequence& sequence) { sequences.push_back(&sequence); }
    void RemoveSequence(const StateSequence& sequence);

    void NotifyAutoDirectorTarget(const CarModel& car) const;  // tells the player's present state

    OverlayScreen* FindScreen(HString stateKey) const { return screens.Find(stateKey); }  // or null
    const PlayerRecord& Player() const { return *player; }
    const ControllerEntry& Controller() const { return controller; }
    const ViewInput& Input() const { return input; }
    void ShareInputWithMenu(bool on) { input.ShareWithMenu(on); }
    CarModel* ControlledCar() const { return controlledCar; }  // may be null
    CarModel* ViewedCar() const { return viewedCar; }

    const String playerName;
    const int viewIndex;

private:
    void FollowPlayer();
    void SelectCameras(ControlMode mode);

    const Subscription<PlayerRecord> player;
    ControllerEntry controller;
    ViewInput input;
    Messenger screens;
    bool paused = false;

    // As last seen in the player's record.
    CarModel* controlledCar;
    CarModel* viewedCar;
    std::optional<ControlMode> controlMode;

    ReplayCameraDirector autoDirector{*this};
    StateSequence television;
    PlayerCameraState playerCameras;
    std::vector<StateSequence*> sequences;  // television and the player's cameras, then those of cut scenes
    size_t currentSequence;
    bool cyclingAllowed = false;
    bool cameraButtonHeld = false;
};

}  // namespace corvanta
