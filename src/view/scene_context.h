#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "core/subscription.h"
#include "render/scene/render_layers.h"
#include "render/scene/scene_view.h"
#include "world/client_options.h"
#include "world/server_blocks.h"

namespace corvanta {

class CinematicDirector;
struct Driver;
struct Team;
struct Track;

// A car on the grid, and what its model in the scene depends on.
struct RaceEntry {
    char name[8];  // the name under which the car's blocks are published
    Driver* driver;
    Team* team;
    bool studio;      // the car has the studio's body, whatever its team
    int player = -1;  // index of the player whose car it is
};

enum class ViewMode { PerPlayer, FullScreen };
enum class ViewLayout { Single, Halves, Quarters };

// The session's data for everything that is seen and heard of a race.
class SceneContext {
public:
    static inline SceneContext* current = nullptr;  // null between games

    // The game time may leap, forwards and back.
    f32 Time() const { return server->time; }
    bool InReplay() const { return server->replayView != ReplayView::Live; }

    CarModel* GetCar(int number) const;  // from 1; null for a number without a car
    SceneView& GetView(int index) const { return *views[size_t(index)]; }
    int PlayerCount() const { return int(playerSlots.size()); }

    // The object leaves its layer at the end of this update pass and is deleted before the next.
    void QueueDeletion(std::unique_ptr<SceneObject> object) { queuedDeletions.push_back(std::move(object)); }
    void NotifyLayers() { layers.ResetAll(); }  // after a game event

    virtual void SetViewMode(ViewMode mode, bool force) = 0;  // within an update pass, it changes at the end

    // Within an update pass, these take effect at its end. Starting a ceremony that is running, or stopping
    // one that isn't, does nothing.
    virtual void StartGridWalk() = 0;
    virtual void StopGridWalk() = 0;
    virtual void StartPodium() = 0;
    virtual void StopPodium() = 0;
    virtual CinematicDirector* RunningCeremony() const { return nullptr; }

    const u32 serial = ++sessionsMade;  // tells this context from a later one at the same address
    ClientOptions options;
    const Subscription<ServerBlock> server;
    bool paused = false;  // then the layers are drawn, but not updated

    Track* track = nullptr;
    std::vector<RaceEntry> entries;  // in the order of the grid
    std::vector<CarModel*> cars;     // the cars' models, in the same order
    std::vector<int> playerSlots;    // index of each local player's car
    std::vector<Team*> playerTeams;  // each once

    RenderLayers layers;
    std::vector<std::unique_ptr<SceneView>> views;
    ViewLayout viewLayout = ViewLayout::Single;

    // Set by the cameras, anew in each update pass.
    bool crashView = false;
    bool tracksideCamera = false;

    f32 headYaw = 0;  // radians by which the driver's eyes turn into the bend; from the player's camera

    // Set by the pit crew.
    bool pitActivity = false;    // the pit crew is shown
    std::optional<v4f> pitLift;  // m by which its jacks move the car

protected:
    explicit SceneContext(const ClientOptions& clientOptions);  // it becomes the current one
    virtual ~SceneContext();

    void UnregisterQueued();
    void DeleteQueued();

private:
    static inline u32 sessionsMade = 0;

    std::vector<std::unique_ptr<SceneObject>> queuedDeletions;
};

}  // namespace corvanta
