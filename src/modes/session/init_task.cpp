#include "modes/session/init_task.h"

#include "cars/car_graphics_manager.h"
#include "cars/car_mesh_catalogue.h"
#include "cars/car_shadows.h"
#include "cars/cockpit_driver.h"
#include "database/fixed_car_cameras.h"
#include "database/race_strategy.h"
#include "database/sod_mesh.h"
#include "hud/debug_printer.h"
#include "hud/tv_colours.h"
#include "models/foot_shadows.h"
#include "modes/session/game_databases.h"
#include "physics/dynamics_database.h"
#include "render/render_layers.h"
#include "render/shader.h"
#include "render/shader_file_manager.h"
#include "world/weather.h"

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
    Weather::InitKinds();
    RegisterStrategyRecordType();
    LoadTVColours();
    g_SodMesh = new SodMesh;
    GetBillboardShader();  // made on first use
    TypeManager::instance().Clear();

    RenderLayers::Init();
    RenderLayers::ReserveRecords();
    FixedCarCameras::instance().Load("cameras\\fixedcarcameras\\default.txt");
    ShaderFileManager::Load("Cars\\DefaultShadow");
    g_DebugPrinter->init(false);

    CarGraphicsManager::Get().Init();
    CarMeshCatalogue::Get().Init();
    CarMeshCatalogue::Get().LoadCarMeshes(0);
    g_CockpitDriver = new CockpitDriver;
    FootShadows::Init();
    g_CarShadows = new CarShadows;
    DynamicsDatabase::instance();  // made on first use
}

}  // namespace corvanta
