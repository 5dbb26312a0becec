#include <benchmark/benchmark.h>

#include "career/avatar/career_avatar.h"
#include "frontend/movies/fe_movie_stream.h"
#include "game/j4_frontend.h"
#include "platform/testing.h"
#include "tests/support/sample_game.h"
#include "ui/widgets/fe_view.h"

namespace corvanta {
namespace {

// Two frames of the intro, of which one decodes a picture.
void IntroPicture(benchmark::State& run) {
    sample_game::Start(sample_game::Video::Pictures);
    platform::testing::drawThreads(2);
    FEMovieStream film;
    film.open("Movies/intro.pss");
    for (auto _ : run)
        for (int frame = 0; frame < 2; frame++) {
            FEView::get()->beginFrame(true);
            film.draw();
            J4Frontend::self()->endFrame();
        }
}
BENCHMARK(IntroPicture)->Unit(benchmark::kMillisecond)->Iterations(200)->UseRealTime();

void AvatarChange(benchmark::State& run) {
    sample_game::Start();
    CareerAvatar& avatar = CareerAvatar::Get();
    const i32 part = i32(run.range(0));
    avatar.CreateScene();
    avatar.CreatePart(part);
    i32 number = 0;
    for (auto _ : run)
        avatar.Part(part)->Load(number++ % 12);
    avatar.ReleaseAll();
}
BENCHMARK(AvatarChange)
    ->ArgName("helmet")
    ->Arg(0)
    ->Arg(1)
    ->Unit(benchmark::kMillisecond)
    ->Iterations(100)
    ->UseRealTime();

}  // namespace
}  // namespace corvanta
