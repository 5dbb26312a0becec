#include "game/init_task.h"

#include "cars/cockpit/cockpit_driver.h"
#include "cars/effects/car_shadows.h"
#include "cars/meshes/car_graphics_manager.h"
#include "cars/meshes/car_mesh_catalogue.h"
#include "database/fixed_car_cameras.h"
#include "database/game_databases.h"
#include "database/geometry/sod_mesh.h"
#include "database/race_strategy.h"
#include "models/foot_shadows.h"
#include "physics/parameters/dynamics_database.h"
#include "render/scene/render_layers.h"
#include "render/shaders/shader.h"
#include "render/shaders/shader_file_manager.h"
#include "ui/draw/debug_printer.h"
#include "ui/draw/tv_colours.h"

namespace corvanta {
namespace {

// The first strategy makes the record type known; its track needs no file.
void RegisterStrategyRecordType() { const RaceStrategy first("a.b", 1); }

}  // namespace

void RunInitTask() {
    static bool hasRun = false;
    if (hasRun)
        return;
    hasRun = true;

    LoadGameDatabases();
    RegisterStrategyRecordType();
    LoadTVColours();
    g_SodMesh = new SodMesh;
    GetBillboardShader();  // made on first use
    TypeManager::instance().Clear();

    RenderLayers::Init();
    RenderLayers::ReserveRecords();
    FixedCarCameras::instance().Load("cameras\\fixedcarcameras\\default.txt");
    ShaderFileManager::Instance().Load("Cars\\DefaultShadow");
    g_DebugPrinter->init();

    CarGraphicsManager::Get().Init();
    CarMeshCatalogue::Get().Init();
    CarMeshCatalogue::Get().LoadCarMeshes(0);
    g_CockpitDriver = new CockpitDriver;
    FootShadows::Init();
    g_CarShadows = new CarShadows;
    DynamicsDatabase::instance();  // made on first use
}

}  // namespace corvanta
