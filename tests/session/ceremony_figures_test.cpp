// The figures of both ceremonies in a real race, seen through a camera of the test's own.

#include <gtest/gtest.h>

#include <memory>
#include <set>
#include <vector>

#include "cars/car_model.h"
#include "core/memory/memory.h"
#include "database/driver.h"
#include "database/team.h"
#include "scenery/set_pieces/ceremony_script.h"
#include "scenery/set_pieces/grid_girls.h"
#include "scenery/set_pieces/podium_scene.h"
#include "tests/support/filmed_race.h"
#include "tests/support/paths.h"
#include "tests/support/png_file.h"

namespace corvanta {
namespace {

using platform::testing::Frame;

// Pixels in which one channel, 0 red or 2 blue, is far above the other of these two.
int pixelsLedBy(int channel, const Frame& frame) {
    return int(std::ranges::count_if(frame.pixels, [channel](u32 pixel) {
        const int own = pixel >> 8 * channel & 0xFF, other = pixel >> 8 * (2 - channel) & 0xFF;
        return own > 80 && own > 3 * other;
    }));
}

int yellowPixels(const Frame& frame) {
    return int(std::ranges::count_if(frame.pixels, [](u32 pixel) {
        const int red = pixel & 0xFF, green = pixel >> 8 & 0xFF, blue = pixel >> 16 & 0xFF;
        return red > 80 && 10 * green > 7 * red && red > 3 * blue;
    }));
}

class CeremonyFigures : public testing::Test, public PodiumStage {
protected:
    // On the road before the car.
    Matrix GetFrame() const override {
        Matrix frame = race.Car().bodyMatrix;
        frame.r3 = v4f{0, -0.3f, 8, 1} * frame;
        return frame;
    }

    // Shows the figures twice, since the first time allocates what the program keeps.
    template <class Figures, class... Arguments>
    Frame Show(const std::string& name, const Arguments&... arguments) {
        std::optional<Frame> picture;
        int used = 0;
        for (int round = 0; round < 2; round++) {
            used = Memory::GetUsedBytes();
            Figures figures(arguments...);
            picture = race.Shoot();
            figures.Unregister();
            race.Shoot();
        }
        EXPECT_EQ(Memory::GetUsedBytes(), used) << name;
        writeFrame(resultPath("figures_" + name + ".png"), *picture);
        return *picture;
    }

    FilmedRace race{FilmedRace::Kind::Alone};
};

TEST_F(CeremonyFigures, AGirlInHerTeamsYellowStandsOnTheRoadBeforeHerCar) {
    race.Look(v4f{-0.7f, 2.5f, 9}, {-0.7f, 0.6f, 5.5f});
    const int yellow = yellowPixels(race.Shoot());
    EXPECT_GT(yellowPixels(Show<GridGirls>("grid")), yellow + 1000);

    GridGirls girls;
    const v4f feet = girls.GirlOf(0)->GetBoneMatrixByName("root")->r3;
    const CarModel& car = race.Car();
    EXPECT_NEAR(dot(feet - car.bodyMatrix.r3, car.bodyMatrix.r2), car.GetWheelHubPosition(0).z + 4, 0.05);
    EXPECT_NEAR(dot(feet - car.bodyMatrix.r3, car.bodyMatrix.r1), car.GetWheelHubPosition(0).y - 0.32, 0.1);
    EXPECT_FALSE(girls.GirlOf(1) || girls.GirlOf(-1));
}

TEST_F(CeremonyFigures, PeopleOnTheGridHaveHeightsOfTheirOwn) {
    AnimStream stream{2};
    stream.Load(grid_walk::streamFile);
    const GridCast cast;
    std::set<int> heights;  // cm
    std::vector<std::unique_ptr<GridGirl>> girls;
    for (const int gridSlot : {0, 1, 2, 4, 5}) {
        girls.push_back(std::make_unique<GridGirl>(stream, race.Car(), gridSlot, cast));
        girls.back()->Update();
        stream.Update();
        AnimatedModel& model = girls.back()->GetModel();
        model.EnsurePose();
        const v4f up = model.GetBoneMatrixByName("head")->r3 - girls.back()->Position();
        heights.insert(int(std::lround(100 * dot(up, race.Car().bodyMatrix.r1))));
    }
    EXPECT_EQ(heights.size(), 5u);
    EXPECT_GT(*heights.begin(), 140);
    EXPECT_GT(*heights.rbegin() - *heights.begin(), 8);
}

TEST_F(CeremonyFigures, DriversWearTheirTeamsOverallsOrGreyOnes) {
    race.Look(v4f{0, 4, 13.5f}, {0, 0.8f, 8});
    const PodiumFinisher red{&g_Teams[0], &g_Drivers[0]}, blue{&g_Teams[1], &g_Drivers[2]};
    for (const int variant : {1, 2}) {
        const auto show = [&](const std::string& name, std::array<PodiumFinisher, 3> finishers) {
            return Show<PodiumScene>(name + std::to_string(variant), *this, variant, finishers);
        };
        const Frame grey = show("nobody", {}), teams = show("teams", {red, blue, {}});
        EXPECT_GT(pixelsLedBy(0, teams), pixelsLedBy(0, grey) + 1000);
        EXPECT_GT(pixelsLedBy(2, teams), pixelsLedBy(2, grey) + 1000);
    }
}

}  // namespace
}  // namespace corvanta
