#pragma once

#include <memory>
#include <span>
#include <vector>

#include "hud/hud_element.h"
#include "render/scene/scene_object.h"

namespace corvanta {

// One player's read-outs: of those that his kind of game has, the ones that he wants.
class ViewHUD {
public:
    ViewHUD(GameKind kind, const ControllerEntry& controller, StringRef playerName,
            const HUDLayoutRect& area);

    void layout();
    void update();
    void draw() const;

private:
    template <class... Elements>
    void add() {
        (elements.push_back(std::make_unique<Elements>(viewer)), ...);
    }
    void createLeftElements();
    void createRightElements();
    const CarModel* viewedCar() const;

    const HUDViewer viewer;
    HUDLayoutRect rect;
    std::vector<std::unique_ptr<HUDElement>> elements;  // in the order in which they take their places
    std::vector<HUDElement*> active;
};

// The HUD of a race, in one view or in two, one above the other.
class HUDManager : public SceneObject {
public:
    struct Player {
        const ControllerEntry& controller;  // outlives the HUD
        StringRef name;                     // of the player's published record
    };

    HUDManager(GameKind kind, Player only);
    HUDManager(GameKind kind, Player upper, Player lower);

    void Render(SceneView* view) override;
    void Reset() override;  // also applies changed options

private:
    void addView(GameKind kind, Player player, i32 top, i32 bottom, bool split);

    std::vector<std::unique_ptr<ViewHUD>> views;
    f32 lastUpdate = 0;
};

}  // namespace corvanta
