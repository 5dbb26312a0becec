#include <gtest/gtest.h>

#include "core/memory/memory.h"
#include "core/time.h"
#include "platform/graphics.h"
#include "platform/testing.h"
#include "render/display.h"
#include "render/packets/master_chain.h"
#include "render/textures/vram_manager.h"

#include "sample/gen/people/cast.h"
#include "tests/support/car_scene.h"
#include "tests/support/paths.h"
#include "tests/support/scenes/people_scene.h"
#include "tests/support/temporary_directory.h"

namespace corvanta {
namespace {

using namespace samplegen::people;

class SamplePeople : public testing::Test {
protected:
    template <class Call>
    static std::string faultOf(const Call& call) {
        try {
            call();
        } catch (const std::runtime_error& fault) {
            return fault.what();
        }
        return "";
    }
    static void startEngine() {
        platform::testing::set(platform::settings::Key::Clock, "stepped");
        CarScene::StartEngine();
    }

    const PoseBook poses{sourcePath("sample/tables/poses.txt")};
};

TEST_F(SamplePeople, ABodyIsOneClosedSurface) {
    for (const Sex sex : {Sex::Man, Sex::Woman})
        for (const Detail detail : {Detail::Near, Detail::Far}) {
            using Corner = std::array<long, 5>;  // a place and its weights
            std::map<std::pair<Corner, Corner>, int> edges;
            const auto cornerOf = [](const SkinVertex& v) {
                return Corner{std::lround(v.position.x * 9973), std::lround(v.position.y * 9973),
                              std::lround(v.position.z * 9973), v.weights.boneA, v.weights.boneB};
            };
            for (const Surface& surface : figureShape({{sex}}, detail).skin)
                for (const SkinTriangle& triangle : surface.triangles)
                    for (int k = 0; k < 3; k++)
                        edges[{cornerOf(triangle[k]), cornerOf(triangle[(k + 1) % 3])}]++;
            const auto open = std::ranges::count_if(edges, [&](const auto& edge) {
                return !edges.contains({edge.first.second, edge.first.first});
            });
            EXPECT_EQ(open, detail == Detail::Near ? 8 : 0);  // the roots of the thumbs, inside the palms
        }
}

TEST_F(SamplePeople, FeetNeitherSlideNorSinkAndTheShowEndsAsItBegan) {
    Timeline show(showSeconds);
    stageShow(show, poses);
    for (const CastMember& member : showCast()) {
        const Rig rig = figureRig(member.figure.physique);
        const f32 scale = member.figure.physique.scale();
        std::vector<Matrix> before = show.bonesAt(member.name, showSeconds);
        for (f32 time = 0; time < showSeconds; time += 0.02f) {
            const std::vector<Matrix> now = show.bonesAt(member.name, time), local = rig.inParents(now);
            for (int bone = 0; bone < figureBones; bone++)
                ASSERT_LT(length(now[bone].r3 - before[bone].r3), time == 0 ? 0.005f : 0.12f)
                    << member.name << ' ' << time << ' ' << bone;
            int onGround = 0;
            for (const Bone foot : {LeftFoot, RightFoot}) {
                ASSERT_NEAR(length(local[foot].r3), (standard::kneeHeight - standard::ankleHeight) * scale,
                            0.002f);
                for (const f32 ahead : {standard::heel, standard::toe}) {
                    const v4f sole = point(v4f{0, -standard::ankleHeight, ahead} * scale),
                              is = sole * now[foot], was = sole * before[foot];
                    ASSERT_GT(is.y, -0.001f) << member.name << ' ' << time;
                    onGround += is.y < 1e-4f;
                    ASSERT_TRUE(std::max(is.y, was.y) > 1e-5f || length(is - was) < 0.002f)
                        << member.name << ' ' << time;
                }
            }
            ASSERT_GT(onGround, 0) << member.name << ' ' << time;
            before = now;
        }
    }
}

TEST_F(SamplePeople, AHandHoldsItsPlaceOrStopsTheGenerator) {
    Timeline timeline(4);
    Actor& actor = timeline.addActor("worker", {}, Acting(poses["stand"]));
    const Place lever = moving({{1, fixedAt(placed({0.2f, 1.1f, 0.3f}))},
                                {2, fixedAt(placed({-0.1f, 1.5f, 0.4f}, turned(-80, 0)))}});
    actor.reach({Right, 1, 2, lever});
    for (const f32 time : {1.0f, 1.5f, 2.0f}) {
        const Matrix fist = fistInHand(Right, {}) * actor.bonesAt(time)[RightHand];
        EXPECT_LT(length(fist.r3 - lever(time).r3), 0.001f);
        EXPECT_GT(dot(fist.r2, lever(time).r2), 0.999f);
    }
    actor.reach({Left, 3, 4, fixedAt(placed({0, 1, 2}))});
    EXPECT_TRUE(faultOf([&] { timeline.streamFile(); }).starts_with("track worker at 3.0"));
}

TEST_F(SamplePeople, AMistakeInThePosesNamesItsLine) {
    const TemporaryDirectory folder;
    for (const char* table : {"[poses]\npose | hips\nstand | 0 0\n",
                              "[movements]\nmovement | poses | seconds\nhop | jump | 1\n"}) {
        folder.write("poses.txt", table);
        EXPECT_TRUE(faultOf([&] {
                        PoseBook(folder.path() + "/poses.txt");
                    }).starts_with(folder.path() + "/poses.txt:3: "))
            << table;
    }
}

TEST_F(SamplePeople, SteadyPlayNeitherWaitsForTheDiscNorAllocates) {
    startEngine();
    ShownFigure man("man");
    AnimStream stream(1);
    stream.SetLoop(true);
    stream.Load("Skins\\People\\Show.stream");
    stream.AttachModel("man", man.near);
    const u64 allocations = Memory::GetAllocationCount();
    for (int frame = 0; frame < 1300; frame++) {
        const unsigned before = Now();
        ASSERT_TRUE(stream.Update());
        ASSERT_EQ(Now(), before) << frame;
        Thread::Sleep(17);
    }
    EXPECT_EQ(Memory::GetAllocationCount(), allocations);
}

TEST_F(SamplePeople, EachFigureStandsInItsQuarterAndEachHeadFillsItsCell) {
    startEngine();
    // How many rows of a cell show something other than the background in its middle half.
    const auto filledRows = [](int column, int row, int rows) {
        const int width = Display::width / 4, height = Display::height / rows;
        std::vector<u32> pixels(size_t(width / 2 * height));
        platform::graphics::readImage(Display::DrawTarget().colour->start / gs::blockBytes,
                                      Display::width / 64, gs::CT32, column * width + width / 4, row * height,
                                      width / 2, height, pixels.data());
        int filled = 0;
        for (auto line = pixels.begin(); line != pixels.end(); line += width / 2)
            filled += std::any_of(line, line + width / 2,
                                  [](u32 pixel) { return (pixel & 0xFFFFFF) != PortraitStudio::background; });
        return f32(filled) / f32(height);
    };
    const auto expectFilled = [&](auto&& scene, int rows, f32 share, f32 within) {
        for (int picture = 0; picture < 3; picture++)
            scene.Frame();
        for (int cell = 0; cell < 4 * rows; cell++)
            EXPECT_NEAR(filledRows(cell % 4, cell / 4, rows), share, within) << cell;
    };
    expectFilled(PeopleScene(), 1, 0.62f, 0.08f);
    expectFilled(FacesScene(), 3, 0.93f, 0.065f);
}

TEST_F(SamplePeople, LoadingAndDeletingLeavesNothingBehind) {
    startEngine();
    const auto round = [] {
        PeopleScene().Frame();
        return Memory::GetUsedBytes();
    };
    round();  // lists that stay have their size after the second one
    const int first = round();
    for (int i = 0; i < 10; i++)
        EXPECT_EQ(round(), first);
}

}  // namespace
}  // namespace corvanta
