#include "session/race_session.h"

#include "audio/audio_manager.h"
#include "models/resource_cache.h"
#include "render/display.h"
#include "render/packets/render_state.h"
#include "scenery/landscape/landscape.h"
#include "scenery/pit_crew/pit_crew_scene.h"
#include "ui/draw/debug_printer.h"
#include "view/state_sequence.h"

namespace corvanta {
namespace {

constexpr const char* clientBlockName = "Client";

}  // namespace

RaceSession::RaceSession(const ClientOptions& clientOptions) : SceneContext(clientOptions) {
    DataRegistry::Publish(StringRef(clientBlockName).hash(), &clientBlock, sizeof clientBlock);
    current = this;
}

RaceSession::~RaceSession() {
    Shutdown();
    ResourceCache::Reset();
    DataRegistry::Withdraw(StringRef(clientBlockName).hash());
    if (current == this)
        current = nullptr;
}

void RaceSession::Update() {
    switch (server->state) {
        case ModeState::ConnectionLost:
        case ModeState::Ended:
            if (hasScene && !paused)
                Pause();  // the race's sounds must not go on under the results
            [[fallthrough]];
        case ModeState::None:
            builtForCreatedMode = false;
            break;
        case ModeState::Created:
            if (!builtForCreatedMode)
                RaceScene();
            builtForCreatedMode = true;
            break;
        case ModeState::Stopped:
        case ModeState::Paused:
        case ModeState::Running:
        case ModeState::Finishing:
            UpdatePass();
            DrawViews();
            break;
    }
}

void RaceSession::UpdatePass() {
    FollowPause();
    Landscape::SetDrawMode(options.fullLandscape ? Landscape::livelyMode : Landscape::bareMode);
    FollowTime();
    DeleteQueued();

    inUpdatePass = true;
    if (!paused) {
        crashView = tracksideCamera = false;
        layers.PreUpdatePass();
        for (const auto& view : views) {
            SetFrameValues(*view);
            AttachDirector(*view);
            view->director->Update(*view);
        }
        layers.UpdatePass();
    }
    inUpdatePass = false;

    UnregisterQueued();
    ChangeCeremony();
    if (viewsOutdated)
        BuildViews();
}

void RaceSession::FollowPause() {
    const ModeState state = server->state;
    if (paused && state == ModeState::Running)
        Resume();
    else if (!paused && (state == ModeState::Paused || state == ModeState::Stopped))
        Pause();
}

void RaceSession::FollowTime() {
    const bool wentBack = Time() < layers.frameContext.time;
    layers.frameContext.time = Time();
    if (Time() == 0)
        ResetViews();
    else if (wentBack)
        layers.RewindPass();
}

void RaceSession::SetFrameValues(SceneView& view) {
    view.time = Time();
    view.paused = paused;
    view.reducedDetail = view.postEffectsOff =
        viewLayout == ViewLayout::Halves && viewMode == ViewMode::PerPlayer;
}

void RaceSession::AttachDirector(SceneView& view) {
    const ReplayDirector& director = *directors[size_t(view.index)];
    view.director = ceremonyDirector && ceremonyDirector->WantsViews() ? &ceremonyDirector->GetSequence()
                                                                       : &director.GetCurrentCamera();
    if (director.ViewedCar())
        view.ownCar = view.followedCar = director.ViewedCar();
}

void RaceSession::DrawViews() {
    DebugPrinter::tick(Time());
    for (const auto& view : views) {
        SetFrameValues(*view);
        RenderState::SetViewport(&view->viewport);
        layers.Render(view.get());
    }
}

void RaceSession::Pause() {
    paused = true;
    if (g_AudioManager)
        g_AudioManager->setPaused(true);
    for (const auto& director : directors)
        director->Pause();
}

void RaceSession::Resume() {
    paused = false;
    if (g_AudioManager)
        g_AudioManager->setPaused(false);
    for (const auto& director : directors)
        director->Resume();
}

void RaceSession::SetViewMode(ViewMode mode, bool force) {
    if (mode == viewMode && !force)
        return;
    viewMode = mode;
    viewsOutdated = true;
    if (!inUpdatePass)
        BuildViews();
}

void RaceSession::BuildViews() {
    viewsOutdated = false;
    layers.views.clear();
    views.clear();

    const bool fullScreen = viewMode == ViewMode::FullScreen;
    const int count = fullScreen ? std::min(1, int(directors.size())) : int(directors.size());
    for (int i = 0; i < count; i++) {
        const char numbered[] = {'P', 'l', 'a', 'y', 'e', 'r', ' ', char('1' + i), 0};
        SceneView& view = *views.emplace_back(
            std::make_unique<SceneView>(fullScreen ? "Full screen player view" : numbered));
        view.index = i;
        view.ownCar = view.followedCar = GetCar(playerSlots[size_t(i)] + 1);
        AttachDirector(view);
        layers.AddView(&view);
    }
    LayoutViews(0, 0, Display::width, Display::height, fullScreen);
}

void RaceSession::LayoutViews(int x, int y, int width, int height, bool single) {
    const int count = single ? std::min(1, int(views.size())) : int(views.size());
    const int columns = count > 2 ? 2 : 1, rows = count > 1 ? 2 : 1;
    for (int i = 0; i < count; i++) {
        Viewport& viewport = GetView(i).viewport;
        viewport.width = width / columns;
        viewport.height = height / rows;
        viewport.x = x + i % columns * viewport.width;
        viewport.y = y + i / columns * viewport.height;
        viewport.lodBias = PlayerCount() == 1 ? 1 : f32(viewport.width / std::max(viewport.height, 1));
        viewport.SetAspectScale(f32(viewport.width * Display::height) /
                                f32(std::max(viewport.height, 1) * Display::width));
        GetView(i).camera.UpdateViewports();
    }
    RenderLayers::records[RL_HUD].renderEnabled = width == Display::width && height == Display::height;
}

void RaceSession::ResetViews() {
    layers.ResetAll();
    Landscape::SetDrawMode(Landscape::livelyMode);
}

void RaceSession::SetControllerPorts() {
    for (const auto& director : directors)
        director->SetViewport(options.players[director->viewIndex]);
}

HString RaceSession::PauseDevice(int player) const {
    return entries.empty() ? noName : options.players[player].device;
}

}  // namespace corvanta
