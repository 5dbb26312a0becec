#pragma once

#include "cars/meshes/car_mesh_catalogue.h"
#include "core/text/string_ref.h"

namespace corvanta {

class GameConfig;
struct NetworkConfig;

// The frontend application: what the boot script's "j4frontend" functions reach.
class J4Frontend {
public:
    static J4Frontend* self();

    void registerLuaLibraries();  // before any Lua state is made

    GameConfig* getGameConfig() const;        // null until a Lua state has opened "game"
    NetworkConfig* getNetworkConfig() const;  // null until a Lua state has opened "net"

    // Screen graphs
    void runThreaded(StringRef) {}
    void load(StringRef graph);
    void activate(StringRef graph, StringRef node);  // at its first node when none is given
    void remove(StringRef graph);

    // The meshes that the studio's cars need. They must be unloaded before a race.
    void loadCar(StringRef car);
    void unloadCars();

    // A frame of the frontend
    bool frame(bool flag);  // runs the screens; false when there are none
    void endFrame();        // polls the devices, sends the sound commands and shows the picture

private:
    CarMeshLoader carMeshes;
};

}  // namespace corvanta
