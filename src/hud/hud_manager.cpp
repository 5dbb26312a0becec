#include "hud/hud_manager.h"

#include <algorithm>
#include <cmath>

#include "hud/elements/circuit_map.h"
#include "hud/elements/lap_time_panel.h"
#include "hud/elements/notice.h"
#include "hud/elements/race_order.h"
#include "hud/elements/readouts.h"
#include "hud/elements/warnings.h"
#include "render/shaders/shader.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

constexpr f32 updateInterval = 0.03f;  // s
constexpr i32 topMargin = 23, bottomMargin = 15, lowerViewTop = 279;

bool isOneOf(GameKind kind, std::initializer_list<GameKind> kinds) {
    return std::ranges::count(kinds, kind) > 0;
}

bool isSoloRun(GameKind kind) {
    return (IsTimeAttack(kind) && kind != GameKind::NetTimeAttack) || kind == GameKind::TestDrive;
}

// Whether gaps to the cars ahead and behind mean anything, and there is room for them.
bool showsGaps(GameKind kind) {
    return !isSoloRun(kind) && !IsSplitScreen(kind) && kind != GameKind::NetTimeAttack;
}

}  // namespace

ViewHUD::ViewHUD(GameKind kind, const ControllerEntry& controller, StringRef playerName,
                 const HUDLayoutRect& area)
    : viewer(kind, controller, playerName), rect(area) {
    rect.mapShown = viewer.Options().circuitMap != 0;
    createLeftElements();
    createRightElements();
    active.reserve(elements.size());
    layout();
}

// Creates the elements of the left and the centre column.
void ViewHUD::createLeftElements() {
    using enum GameKind;
    const GameKind kind = viewer.kind;
    const bool hasPits = IsRaceWeekend(kind) || kind == TestDrive;
    const bool hasMarshals = hasPits || isOneOf(kind, {Custom1P, Custom2P, Hotseat, NetSimulation});

    if (kind != NetTimeAttack)
        add<HUDElementLap>();
    add<HUDElementCorner, HUDElementNotice, HUDElementTime>();
    if (showsGaps(kind))
        add<HUDElementSplitTime>();
    if (kind == NetTimeAttack)
        add<HUDElementConnection>();
    if (IsArcade(kind) || kind == NetArcade)
        add<HUDElementDamage>();
    if (hasMarshals || isSoloRun(kind) || kind == NetTimeAttack)
        add<HUDElementMechanical>();
    if (hasPits)
        add<HUDElementPitRequest>();
    if (hasMarshals)
        add<HUDElementFlags>();
}

void ViewHUD::createRightElements() {
    if (rect.StacksFromBottom())
        add<HUDElementGear, HUDElementSpeed>();
    if (!isSoloRun(viewer.kind))
        add<HUDElementPosition>();
    if (rect.StacksFromTop())
        add<HUDElementSpeed, HUDElementGear, HUDElementMap>();
    if (rect.split && rect.mapShown)
        return;
    if (showsGaps(viewer.kind))
        add<HUDElementPositionFeed>();
    add<HUDElementMap, HUDElementGear, HUDElementSpeed>();
}

void ViewHUD::layout() {
    rect.mapShown = viewer.Options().circuitMap != 0;
    HUDLayoutRect free = rect;
    active.clear();
    for (const std::unique_ptr<HUDElement>& element : elements) {
        if (!viewer.entry.hudOptions || !element->isWanted(viewer.Options()))
            continue;
        element->layout(free);
        element->reset();
        active.push_back(element.get());
    }
}

const CarModel* ViewHUD::viewedCar() const { return SceneContext::current->GetCar(viewer.record->viewedCar); }

void ViewHUD::update() {
    if (const CarModel* const car = viewedCar())
        for (HUDElement* const element : active)
            element->update(*car);
}

void ViewHUD::draw() const {
    if (const CarModel* const car = viewedCar())
        for (const HUDElement* const element : active)
            if (viewer.record->inputEnabled || !element->needsControl())
                element->draw(*car);
}

HUDManager::HUDManager(GameKind kind, Player only) : SceneObject(RL_HUD, renders) {
    addView(kind, only, topMargin, HUDScreenHeight(), false);
    Reset();
}

HUDManager::HUDManager(GameKind kind, Player upper, Player lower) : SceneObject(RL_HUD, renders) {
    addView(kind, upper, topMargin, HUDScreenHeight() / 2, true);
    addView(kind, lower, lowerViewTop, HUDScreenHeight(), true);
    Reset();
}

void HUDManager::addView(GameKind kind, Player player, i32 top, i32 bottom, bool split) {
    Setup2D();
    bottom -= bottomMargin;
    const HUDLayoutRect area{top, top, top, bottom, bottom, bottom, split, split && views.empty()};
    views.push_back(std::make_unique<ViewHUD>(kind, player.controller, player.name, area));
}

void HUDManager::Render(SceneView* view) {
    if (!view->hudVisible)
        return;
    if (!SceneContext::current->paused && std::abs(HUDClock() - lastUpdate) > updateInterval) {
        lastUpdate = HUDClock();
        for (const std::unique_ptr<ViewHUD>& hud : views)
            hud->update();
    }
    Shader::Use(GetDefaultShader());
    Begin2D();
    for (const std::unique_ptr<ViewHUD>& hud : views)
        hud->draw();
    End2D();
}

// In a pause no update follows, so the elements would be shown without their texts.
void HUDManager::Reset() {
    for (const std::unique_ptr<ViewHUD>& hud : views) {
        hud->layout();
        if (SceneContext::current->paused)
            hud->update();
    }
    lastUpdate = HUDClock() - 2 * updateInterval;
}

}  // namespace corvanta
