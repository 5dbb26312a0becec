#include "tests/support/filmed_race.h"

#include "cars/car_model.h"
#include "game/current_game.h"
#include "platform/numbers.h"
#include "view/scene_context.h"

namespace corvanta {

namespace {

// This script leaves `game` as it was, for the next race of the process.
constexpr const char* startAlone = R"(
    local level, count, driver, team = game.difficulty(), game.entrantcount(), game.grid(1)
    local antiLock, damage = game.absbrakes(level), game.damage(level)
    game.grid(1, game.grid(9)) game.entrantcount(1) game.absbrakes(level, false) game.damage(level, false)
    startGame()
    game.grid(1, driver, team) game.entrantcount(count) game.absbrakes(level, antiLock) game.damage(level, damage))";

Server& createFilmedRace(FilmedRace::Kind kind) {
    using enum FilmedRace::Kind;
    sample_game::Start();
    sample_game::Script("game.gamemode(game.mode_custom_race_1p)");
    sample_game::Script(kind == Alone ? startAlone : kind == Dry ? "startGame('dry')" : "startGame('wet')");
    sample_game::Frames(2);
    return *Server::current;
}

SceneView& firstView() { return SceneContext::current->GetView(0); }

v4f besideCar(v4f place) { return v4f{place.x, place.y, place.z, 1} * firstView().ownCar->bodyMatrix; }

}  // namespace

FilmedRace::FilmedRace(Kind kind) : mode(createFilmedRace(kind)) {}

FilmedRace::~FilmedRace() { DestroyCurrentGame(); }

CarModel& FilmedRace::Car() const { return *firstView().ownCar; }

CarLogic& FilmedRace::Logic() const { return *mode.World().GetCar(Car().logic->carNumber); }

void FilmedRace::Look(std::optional<v4f> eye, v4f at) {
    tripod.eye = eye;
    tripod.at = at;
}

void FilmedRace::Tripod::Update(FrameContext*) {
    if (!eye)
        return;
    const v4f from = besideCar(*eye);
    Matrix place = Matrix::FromDirections(platform::safeNormalise(besideCar(at) - from), {0, 1, 0, 0});
    place.r3 = from;
    firstView().camera.SetLens(place, false, Camera::ordinaryFov);
    firstView().camera.SetClipRange(0.4f, 1500);
    firstView().hudVisible = false;
}

platform::testing::Frame FilmedRace::Shoot() {
    sample_game::SetVideo(sample_game::Video::Pictures);
    sample_game::Frames(3);
    sample_game::SetVideo(sample_game::Video::Blind);
    return platform::testing::frame();
}

}  // namespace corvanta
