// How a session's scene is built and taken down.

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "audio/audio_manager.h"
#include "audio/engine/car_audio.h"
#include "audio/sound_task.h"
#include "cameras/editor_layer_hook.h"
#include "cars/car_graphics_layer.h"
#include "cars/effects/car_effects_budget.h"
#include "cars/effects/car_light_effects.h"
#include "cars/effects/id_symbols.h"
#include "cars/effects/shadow_layers.h"
#include "cars/effects/skid_layers.h"
#include "cars/meshes/car_env_map.h"
#include "cars/meshes/car_graphics_manager.h"
#include "core/memory/memory.h"
#include "core/text/text_field.h"
#include "core/thread.h"
#include "database/driver.h"
#include "database/team.h"
#include "database/track.h"
#include "effects/particles/particle_layer.h"
#include "effects/screen_image.h"
#include "effects/weather/weather_haze.h"
#include "hud/hud_manager.h"
#include "hud/screens/button_map.h"
#include "hud/screens/overlay_screen_factory.h"
#include "hud/text_hud.h"
#include "render/renderer.h"
#include "scenery/landscape/landscape.h"
#include "scenery/landscape/specular_highlights.h"
#include "scenery/pit_crew/pit_crew_scene.h"
#include "scenery/set_pieces/crowd_flares.h"
#include "scenery/set_pieces/marshals.h"
#include "scenery/set_pieces/start_lights_pic_in_pic.h"
#include "scenery/weather_effects.h"
#include "session/loading_screen.h"
#include "session/race_session.h"
#include "track/track_data.h"
#include "ui/captions/caption_atlas.h"
#include "ui/widgets/fe_resource_cache.h"

namespace corvanta {

// Objects of one layer are updated and drawn in the order in which they are made.
void RaceSession::RaceScene() {
    Shutdown();
    hasScene = true;

    ReadServerInit();
    CreateWeather();
    LoadLandscape();
    CreateEffects();
    CreateCrowd();
    ButtonMap::ResetAll();
    CreateCaptionResources();
    BuildCars();
    CreateDirectors();
    CreateEngineSounds();
    CreateHUD();
    CreateCarGraphics();
    SetViewMode(ViewMode::PerPlayer, true);
    sceneObjects.Make<EditorLayerHook>();
    CreateEnvironmentMap();
    CreateMarshals();
    sceneObjects.Make<WeatherHaze>();
    CreatePitCrew();
    SetUpCarGraphics();
    CreateSoundTask();
    CreateStartLights();
    CreateShadowLayers();
    ResetViews();
}

void RaceSession::Shutdown() {
    if (!hasScene)
        return;
    hasScene = false;

    StartCeremony(Ceremony::None);
    StopSounds();
    FinishDrawing();

    DeleteQueued();
    pitCrew.reset();
    raceObjects.Clear();
    directors.clear();
    UnloadCars();
    layers.DestroyAll();
    landscape.reset();
    freeRetiredTextures();  // the name keyboard's, in case no menu follows
    DeleteCaptionResources();
    layers.views.clear();
    views.clear();
    trackLights.reset();

    entries.clear();
    playerSlots.clear();
    playerTeams.clear();
}

void RaceSession::FinishDrawing() {
    if (IsLoadingScreenShown())
        return;
    Renderer::WaitDma();
    Renderer::Flush();
    Renderer::WaitDma();
}

void RaceSession::ReadServerInit() {
    const Subscription<ServerInitBlock> init;
    track = g_Tracks.Find(init->track);

    for (int slot = 0; slot < init->carCount; slot++) {
        const ServerOptions::Entry& car = init->cars[slot];
        RaceEntry& entry = entries.emplace_back();
        std::memcpy(entry.name, car.carName, sizeof entry.name);
        entry.driver = g_Drivers.Find(car.driver);
        entry.team = g_Teams.Find(car.team);
        entry.studio = car.studio != 0;
        if (car.playerDrives)  // a hot seat has one view, but the slots of all its players
            entry.player = int(std::ranges::find(init->playerSlots, slot) - init->playerSlots);
    }
    for (int player = 0; player < init->playerCount; player++) {
        const int slot = playerSlots.emplace_back(init->playerSlots[player]);
        Team* const team = entries[size_t(slot)].team;
        if (std::ranges::find(playerTeams, team) == playerTeams.end())
            playerTeams.push_back(team);
    }
    viewLayout = PlayerCount() > 2    ? ViewLayout::Quarters
                 : PlayerCount() == 2 ? ViewLayout::Halves
                                      : ViewLayout::Single;
}

void RaceSession::CreateWeather() {
    SceneView::makeWeather = WeatherHazeSettings::Make;
    sceneObjects.Make<WeatherEffects>(options.arcade, PlayerCount());
}

// The track's model, its lights and its highlights.
void RaceSession::LoadLandscape() {
    if (!track)
        return;
    landscape = Landscape::CreateForTrack(track->model, options.arcade);
    trackLights = std::make_unique<TrackLights>(String(track->model, ".lights"));
    trackLights->Install();
    sceneObjects.Make<SpecularHighlights>(track->model.beforeLast("/"));
}

// The cars' lights, skid marks and particles.
void RaceSession::CreateEffects() {
    raceObjects.Make<CarLightEffects>(int(entries.size()));
    raceObjects.Make<SkidLayers>();
    raceObjects.Make<ParticleLayer>();
}

// The crowd's flags and flares.
void RaceSession::CreateCrowd() { raceObjects.Make<CrowdFlares>(track && track->HasCrowdFlares); }

// A model for each entry, with its meshes and its shadow.
void RaceSession::BuildCars() {
    carPool = std::make_unique<CarModelPool>(int(entries.size()), &views);
    for (const RaceEntry& entry : entries) {
        const StringRef name = textOfField(entry.name);
        const StringRef mesh = entry.studio || !entry.team ? CarModel::studioMesh : entry.team->model;
        const DriverKind kind =
            entry.team && entry.driver ? DriverKindOf(*entry.team, entry.driver->name) : DriverKind::Other;
        carMeshes.Load(mesh);
        CarModel* const car = carPool->Add(name, entry.team, entry.driver, kind,
                                           entry.studio ? CarModelRole::Ghost : CarModelRole::Race, mesh);
        car->SetRenderFlags(CarMeshInstance::Shown, true);
        if (entry.player >= 0) {
            car->SetPlayerIndex(entry.player);
            car->AttachCockpitDriver();
        }
        cars.push_back(car);
    }
}

void RaceSession::UnloadCars() {
    CarGraphicsManager::Get().ReleaseCars();
    IdSymbols::Instance().Release();
    cars.clear();
    carPool.reset();
    carMeshes.UnloadAll();
}

void RaceSession::CreateDirectors() {
    for (int player = 0; player < PlayerCount(); player++) {
        CarModel& car = *cars[size_t(playerSlots[size_t(player)])];
        car.SetViewIndex(player);
        const char name[] = {'p', 'l', 'a', 'y', 'e', 'r', char('0' + player), 0};
        directors.push_back(std::make_unique<ReplayDirector>(name, car, options.players[player], player,
                                                             PlayerCount(), OverlayScreenFactory));
    }
}

// Creates the players' engine sounds first, then the others', and starts the race's sounds.
void RaceSession::CreateEngineSounds() {
    if (!g_AudioManager)
        return;
    const bool mayBeDetailed = viewLayout == ViewLayout::Single && options.offlineSolo;
    for (const bool withView : {true, false})
        for (CarModel* car : cars)
            if ((car->viewIndex >= 0) == withView)
                car->visual->engineSound = CreateEngineSound(*car, mayBeDetailed);

    std::vector<v4f> swooshPoints;
    if (g_TrackData)
        for (const PositionEntry& entry : g_TrackData->positions->Section("audio_swoosh").entries)
            swooshPoints.push_back(entry.position);
    g_AudioManager->startRace(std::move(swooshPoints));
    g_AudioManager->startCommentary(*this);
}

void RaceSession::StopSounds() {
    if (g_AudioManager)
        g_AudioManager->stopRace();
}

void RaceSession::CreateHUD() {
    if (IsWatched(options.kind) || playerSlots.empty())
        return;
    const auto player = [this](size_t view) {
        return HUDManager::Player{directors[view]->Controller(), directors[view]->playerName};
    };
    if (viewLayout == ViewLayout::Halves)
        sceneObjects.Make<HUDManager>(options.kind, player(0), player(1));
    else
        sceneObjects.Make<HUDManager>(options.kind, player(0));
    if (options.kind >= GameKind::NetTimeAttack && options.kind <= GameKind::NetArcade)
        raceObjects.Make<TextHUD>(*directors.front());
}

// The budget of the cars' effects, and the layer that draws the cars.
void RaceSession::CreateCarGraphics() {
    raceObjects.Make<CarGraphicsLayer>(&raceObjects.Make<CarEffectsBudget>(cars, views));
}

void RaceSession::CreateEnvironmentMap() {
    if (!g_screenImageBlock)
        return;
    CarEnvMap& map = raceObjects.Make<CarEnvMap>();
    if (Landscape::current)
        map.objects.push_back(Landscape::current);
}

void RaceSession::CreateMarshals() { raceObjects.Make<Marshals>(); }

void RaceSession::CreatePitCrew() {
    if (IsRaceWeekend(options.kind)) {
        const int usedBefore = Memory::GetUsedBytes();
        pitCrew = std::make_unique<PitCrewScene>();
        std::printf("PitStop Mem = %i\n", Memory::GetUsedBytes() - usedBefore);
    } else if (!IsWatched(options.kind)) {
        std::printf("Don't need pitcrew in mode %d\n", int(options.kind));
    }
}

void RaceSession::LoadPitCrew() {
    if (pitCrew)
        pitCrew->Load(playerTeams.empty() ? nullptr : playerTeams[0]);
}

void RaceSession::RemovePitCrew() {
    constexpr int lastFramesDrawn = 84;  // ms
    Thread::Sleep(lastFramesDrawn);
    pitCrew.reset();
}

void RaceSession::SetUpCarGraphics() {
    CarGraphicsManager::Get().SetupCars(pitCrew ? PitCrew::mostCopiesOfAPart : 0);
    IdSymbols::Instance().Load();
}

void RaceSession::CreateSoundTask() {
    if (g_AudioManager)
        raceObjects.Make<SoundTask>(views);
}

void RaceSession::CreateStartLights() {
    raceObjects.Make<StartLightsPicInPic>(raceObjects.Make<StartLights>());
}

void RaceSession::CreateShadowLayers() {
    if (!g_CarShadows)
        return;
    raceObjects.Make<ShadowUpdateLayer>();
    raceObjects.Make<ShadowRenderLayer>();
}

}  // namespace corvanta
