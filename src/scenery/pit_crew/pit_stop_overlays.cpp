#include "scenery/pit_crew/pit_stop_overlays.h"

#include <algorithm>

#include "database/game_options.h"
#include "devices/input_device.h"
#include "race/pit/pit_service.h"
#include "scenery/pit_crew/pit_crew.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

constexpr f32 fadeRate = 0.2f;  // of what is left, in a frame
constexpr int lastCompound = CarMeshCatalogue::compounds - 1;
constexpr int firstTyreItem = 1, fuelBarItem = 1, fuelMarkerItem = 2;

OverlayLayout loadLayout(StringRef name) {
    const StringRef ending = SceneContext::current->options.language == Japanese ? "Jap.txt" : ".txt";
    return {String("skins\\pitcrew\\overlays\\", name, ending), 1, 0.8f, 1};
}

// The buttons that the first player has pressed since the last frame. In a replay they control the replay.
u32 newlyPressed() {
    const SceneContext& scene = *SceneContext::current;
    const InputDevice* const device = InputDevice::Find(scene.options.players[0].device);
    return device && !scene.InReplay() ? device->buttons & ~device->previousButtons : 0;
}

bool has(u32 buttons, Button button) { return buttons >> button & 1; }

void fadeTowards(f32& fade, bool shown) { fade += (f32(shown) - fade) * fadeRate; }

f32 shareOfTank(f32 litres, f32 capacity) {
    return capacity > 0 ? std::clamp(litres / capacity, 0.0f, 1.0f) : 0;
}

}  // namespace

PitStopOverlays::PitStopOverlays(PitCrew& crew)
    : SceneObject(RL_HUD, 0),
      owner(crew),
      tyreLayout(loadLayout("TyreOverlay")),
      fuelLayout(loadLayout("FuelOverlay")) {}

void PitStopOverlays::Show() {
    choiceLocked = !owner.Stop().sequence.tyres;
    tyreFade = fuelFade = 0;
    choiceFrom = SceneContext::current->Time();
    const CarModel& car = *owner.Stop().car;
    const f32 wetness = car.weather->wetlevel;
    selected = std::clamp<int>(car.dynamics->compound, 0, lastCompound);
    if (AreWrongTyres(selected, wetness))
        selected = TyresForWetness(wetness);
    owner.SetTyreCompound(selected);
    Reregister(renders);
}

void PitStopOverlays::Hide() { Unregister(); }

void PitStopOverlays::Follow() {
    const u32 pressed = newlyPressed();
    FollowFuel(pressed);
    FollowTyres(pressed);
}

// The race side says whether fuel is still to come, even in a stop that is shown without the hose.
void PitStopOverlays::FollowFuel(u32 pressed) {
    constexpr f32 noticed = 0.25f, gone = 0.1f;  // opacities
    const PitStop& stop = owner.Stop();
    const bool cutShort = fuelFade > noticed && has(pressed, buttonCross);
    const bool full = stop.car->dynamics->fuel >= stop.car->dynamics->fuelCapacity;
    if (stop.carInBox && (cutShort || full || !service->refuelling))
        owner.FinishService();
    fadeTowards(fuelFade, stop.carInBox && stop.sequence.fuel && !owner.IsServiceDone() && tyreFade <= gone);
}

// The tyre choice appears when the computer takes over the car. Buttons count a moment later: until then they
// were throttle and steering.
void PitStopOverlays::FollowTyres(u32 pressed) {
    constexpr f32 readable = 0.5f, settledTime = 1;  // opacity, s
    const f32 now = SceneContext::current->Time();
    const bool isDriven = owner.Stop().car->logic->IsInPitSequence();
    if (!isDriven)
        choiceFrom = now + settledTime;
    fadeTowards(tyreFade, isDriven && !owner.Stop().carInBox && !choiceLocked);
    if (now < choiceFrom)
        return;
    choiceLocked |= has(pressed, buttonCross);
    if (tyreFade <= readable)
        return;
    selected = std::clamp(selected + has(pressed, buttonRight) - has(pressed, buttonLeft), 0, lastCompound);
    owner.SetTyreCompound(selected);
}

void PitStopOverlays::Render(SceneView*) {
    constexpr f32 faintestFuel = 0.05f, faintestTyres = 0.01f;
    if (SceneContext::current->InReplay() || !IsPlayersStop(*owner.Stop().car->logic))
        return;
    if (fuelFade > faintestFuel)
        DrawFuelOverlay();
    if (tyreFade > faintestTyres)
        DrawTyreOverlay();
}

void PitStopOverlays::DrawTyreOverlay() {
    constexpr u32 highlighted = 0x7F7F7F7F, dimmed = 0x3F3F3F3F;
    for (int compound = 0; compound <= lastCompound; compound++)
        if (OverlayQuadItem* const item = tyreLayout.findQuadById(firstTyreItem + compound))
            item->colour = compound == selected ? highlighted : dimmed;
    tyreLayout.draw(tyreFade);
}

// The bar is laid out for a full tank, and cropped with its texture.
void PitStopOverlays::DrawFuelOverlay() {
    constexpr f32 markerWidth = 4, blinksPerSecond = 5;
    constexpr u32 white = 0xFFFFFFFF, red = 0xFF0000FF;
    OverlayQuadItem* const bar = fuelLayout.findQuadById(fuelBarItem);
    if (!bar)
        return fuelLayout.draw(fuelFade);

    const CarDynamicsState& car = *owner.Stop().car->dynamics;
    const f32 fullX = bar->x2, fullU = bar->uRight, load = shareOfTank(car.fuel, car.fuelCapacity);
    if (OverlayQuadItem* const marker = fuelLayout.findQuadById(fuelMarkerItem)) {
        marker->drawX1 = marker->x1 =
            std::lerp(bar->x1, fullX, shareOfTank(service->fuelTarget, car.fuelCapacity));
        marker->x2 = marker->x1 + markerWidth;
        marker->colour = int(SceneContext::current->Time() * blinksPerSecond) % 2 ? white : red;
    }
    bar->x2 = std::lerp(bar->x1, fullX, load);
    bar->uRight = std::lerp(bar->uLeft, fullU, load);
    fuelLayout.draw(fuelFade);
    bar->x2 = fullX;
    bar->uRight = fullU;
}

}  // namespace corvanta
