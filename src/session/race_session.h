#pragma once

#include "cameras/cinematic/cinematic_director.h"
#include "cameras/replay_director.h"
#include "cars/car_model_pool.h"
#include "render/scene/scene_group.h"
#include "scenery/landscape/landscape.h"
#include "scenery/landscape/track_lights.h"
#include "view/scene_context.h"

namespace corvanta {

class PitCrewScene;

// All that is seen and heard of the running game. It follows the game mode through published blocks alone.
// race_session.cpp has its frame and its views, race_scene.cpp its set-up and its end, ceremonies.cpp the
// grid walk and the podium.
class RaceSession final : public SceneContext {
public:
    static inline RaceSession* current = nullptr;  // null between games

    explicit RaceSession(const ClientOptions& clientOptions);  // it becomes the current one
    ~RaceSession() override;

    void RaceScene();  // builds the scene of the mode that has published "ServerInit"; replaces any other
    void Shutdown();   // takes the scene down

    void Update();  // once a frame: moves the scene and draws the views
    void Pause();
    void Resume();

    void SetViewMode(ViewMode mode, bool force) override;
    void LayoutViews(int x, int y, int width, int height, bool single);
    void SetViewport(int x, int top, int width, int height) { LayoutViews(x, top, width, height, false); }
    void SetControllerPorts();  // puts changes of `options.players` into effect

    // Scenes before, in and after the race.
    void StartGridWalk() override { StartCeremony(Ceremony::GridWalk); }
    void StopGridWalk() override { StopCeremony(Ceremony::GridWalk); }
    void StartPodium() override { StartCeremony(Ceremony::Podium); }
    void StopPodium() override { StopCeremony(Ceremony::Podium); }
    CinematicDirector* RunningCeremony() const override { return ceremonyDirector.get(); }

    HString PauseDevice(int player) const;  // noName without cars

    // Only race weekends have a crew. It shows no stop until it is loaded.
    void LoadPitCrew();
    void RemovePitCrew();
    const PitCrewScene* GetPitCrew() const { return pitCrew.get(); }

private:
    enum class Ceremony { None, GridWalk, Podium };

    void UpdatePass();
    void FollowPause();
    void FollowTime();
    void SetFrameValues(SceneView& view);
    void AttachDirector(SceneView& view);
    void DrawViews();
    void BuildViews();
    void ResetViews();

    void StartCeremony(Ceremony kind);
    void StopCeremony(Ceremony kind);
    void ChangeCeremony();  // to the wanted one
    void BeginPodium();
    void EndCeremony();

    // The steps of RaceScene, in their order.
    void ReadServerInit();
    void CreateWeather();
    void LoadLandscape();
    void CreateEffects();
    void CreateCrowd();
    void BuildCars();
    void CreateDirectors();
    void CreateEngineSounds();
    void CreateHUD();
    void CreateCarGraphics();
    void CreateEnvironmentMap();
    void CreateMarshals();
    void CreatePitCrew();
    void SetUpCarGraphics();
    void CreateSoundTask();
    void CreateStartLights();
    void CreateShadowLayers();

    // Those of Shutdown.
    void StopSounds();
    static void FinishDrawing();  // nothing that waits to be drawn needs the scene afterwards
    void UnloadCars();

    SceneGroup sceneObjects, raceObjects;  // raceObjects make room for the podium
    std::unique_ptr<Landscape> landscape;
    std::unique_ptr<TrackLights> trackLights;
    CarMeshLoader carMeshes;
    std::unique_ptr<CarModelPool> carPool;
    std::unique_ptr<PitCrewScene> pitCrew;

    Ceremony ceremony = Ceremony::None, wantedCeremony = Ceremony::None;
    std::unique_ptr<CinematicDirector> ceremonyDirector;
    int bytesBeforePodium = 0;  // in use

    u32 clientBlock = 0;  // published as "Client"
    bool hasScene = false;
    bool builtForCreatedMode = false;  // Update has built the scene for a mode that hasn't started
    bool inUpdatePass = false;
    ViewMode viewMode = ViewMode::PerPlayer;
    bool viewsOutdated = false;  // the view mode has changed within the pass

    std::vector<std::unique_ptr<ReplayDirector>> directors;  // one for each local player
};

}  // namespace corvanta
