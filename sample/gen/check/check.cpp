#include "render/renderer.h"
#include "render/textures/texture_manager.h"
#include "sample/gen/check/check_cars.h"
#include "sample/gen/check/check_ceremonies.h"
#include "sample/gen/check/check_crew.h"
#include "sample/gen/check/check_dynamics.h"
#include "sample/gen/check/check_models.h"
#include "sample/gen/check/check_names.h"
#include "sample/gen/check/check_particles.h"
#include "sample/gen/check/check_people.h"
#include "sample/gen/check/check_records.h"
#include "sample/gen/check/check_scenery.h"
#include "sample/gen/check/check_screens.h"
#include "sample/gen/check/check_sounds.h"
#include "sample/gen/check/check_texts.h"
#include "sample/gen/check/check_track.h"
#include "sample/gen/commands.h"

namespace corvanta::samplegen {

bool check(char** arguments) {
    const char *const path = arguments[0], *const made = arguments[1];
    const std::optional<Manifest> manifest = readManifest(path, made);
    if (!manifest)
        return false;

    int faults = checkKeys();
    faults += checkNames(*manifest, path);
    faults += checkRecords(made);
    faults += checkDynamics(made);
    faults += checkTexts(made);
    faults += checkScreens(made);
    faults += checkTracks(made);
    faults += checkModels(*manifest, made);
    faults += checkSounds(made);

    Renderer::textureManager = new TextureManager;  // without drawing memory
    faults += checkCars(made);
    faults += checkParticles(made);
    faults += checkCrew(made);
    faults += checkCeremonies(made);
    faults += checkScenery(made);
    faults += checkPeople(made);
    return faults == 0;
}

}  // namespace corvanta::samplegen
