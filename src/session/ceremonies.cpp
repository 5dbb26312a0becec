// How a session starts and stops the grid walk and the podium.

#include <cstdio>

#include "cameras/cinematic/grid_walk_director.h"
#include "cameras/cinematic/podium_director.h"
#include "core/memory/memory.h"
#include "database/driver.h"
#include "database/team.h"
#include "devices/polled_device.h"
#include "effects/particles/particle_layer.h"
#include "modes/results_block.h"
#include "render/display.h"
#include "render/renderer.h"
#include "session/race_session.h"

namespace corvanta {
namespace {

// A place missing from the results goes to the driver of that index in the database, in his own team's
// overalls.
std::array<PodiumFinisher, 3> firstThree() {
    const Subscription<ResultsBlock> results;
    std::array<PodiumFinisher, 3> places{};
    for (int place = 0; place < int(places.size()); place++) {
        PodiumFinisher& finisher = places[size_t(place)];
        if (place < int(results->Entries().size()))
            finisher = {g_Teams.Find(results->entries[place].team),
                        g_Drivers.Find(results->entries[place].driver)};
        if (!finisher.driver && place < g_Drivers.size())
            finisher.driver = &g_Drivers[place];
        if (!finisher.team && finisher.driver)
            finisher.team = g_Teams.FindByDriver(finisher.driver->name.hash());
    }
    return places;
}

// Afterwards no picture of the race is on its way, and a new frame has begun.
void showEmptyFrames() {
    Display::BeginFrame(true);
    for (int frame = 0; frame < 2; frame++) {
        Renderer::FinishFrame();
        Renderer::ShowFrame();
        Display::BeginFrame(true);
        PolledDevice::PollAll();
    }
}

}  // namespace

void RaceSession::StartCeremony(Ceremony kind) {
    wantedCeremony = kind;
    if (!inUpdatePass)
        ChangeCeremony();
}

void RaceSession::StopCeremony(Ceremony kind) {
    if (wantedCeremony == kind)
        StartCeremony(Ceremony::None);
}

void RaceSession::ChangeCeremony() {
    if (!hasScene)
        wantedCeremony = Ceremony::None;
    if (wantedCeremony == ceremony)
        return;
    if (ceremony != Ceremony::None)
        EndCeremony();
    ceremony = wantedCeremony;
    if (ceremony == Ceremony::GridWalk)
        ceremonyDirector = std::make_unique<GridWalkDirector>();
    else if (ceremony == Ceremony::Podium)
        BeginPodium();
}

// Cars, marshals, pit crew and the race's sounds are removed to make room for the podium, and don't come
// back.
void RaceSession::BeginPodium() {
    bytesBeforePodium = Memory::GetUsedBytes();
    SetViewMode(ViewMode::FullScreen, true);
    showEmptyFrames();
    raceObjects.Clear();
    RemovePitCrew();
    raceObjects.Make<ParticleLayer>();  // for the champagne

    ceremonyDirector = std::make_unique<PodiumDirector>(PodiumDirector::anyVariant, firstThree());
}

void RaceSession::EndCeremony() {
    std::unique_ptr<CinematicDirector> leaving = std::move(ceremonyDirector);
    for (const auto& view : views)
        AttachDirector(*view);
    FinishDrawing();
    leaving.reset();
    if (ceremony != Ceremony::Podium)
        return;
    SetViewMode(ViewMode::PerPlayer, true);
    std::printf("Podium leaked : %d\n", Memory::GetUsedBytes() - bytesBeforePodium);
}

}  // namespace corvanta
