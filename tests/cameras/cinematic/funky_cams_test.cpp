#include <gtest/gtest.h>

#include <map>

#include "cameras/cinematic/cinematic_director.h"
#include "core/streams/memory_streams.h"
#include "core/streams/stored_values.h"
#include "models/skin/posed_model.h"
#include "sample/gen/circuit/television.h"
#include "tests/support/console.h"
#include "tests/support/flat_drawing.h"
#include "tests/support/still_scene.h"

namespace corvanta {
namespace {

std::string keyOf(StringRef type, const std::string& rest = "") {
    return bytesOf(type.hash(), i32(100)) + rest;
}
std::string onPath(StringRef name) { return keyOf("Spline", bytesOf(name.hash())); }
std::string lasting(f32 seconds) {
    return bytesOf(StringRef("Time").hash(), i32(101), 0.0f, seconds, i32(0));
}
std::string during(f32 start, f32 end) { return keyOf("Time", bytesOf(start, end)); }  // of the older version

struct ShotRecord {
    std::string Bytes() const {
        std::string bytes = bytesOf(version) + "shot" + '\0' + bytesOf(i32(!eye.empty())) + eye;
        for (const auto& keys : {targets, times}) {
            bytes += bytesOf(i32(keys.size()));
            for (const std::string& key : keys)
                bytes += key;
        }
        return bytes + (version > 100 ? bytesOf(i32(1), widthAtStart, 4.0f) : "");
    }

    std::string eye = onPath("rail");
    std::vector<std::string> targets{onPath("ahead")};
    std::vector<std::string> times{lasting(4)};
    i32 version = 101;
    f32 widthAtStart = 8;
};

std::string scriptOf(const std::vector<ShotRecord>& shots) {
    std::string bytes = bytesOf(i32(0), i32(shots.size()));
    for (const ShotRecord& shot : shots)
        bytes += shot.Bytes();
    return bytes;
}

// A director whose frame is 100 m up. "rail" is in this frame and runs 8 m along x. The other paths are
// points of the world.
struct ScriptedDirector : CinematicDirector {
    explicit ScriptedDirector(const std::string& script) : CinematicDirector("Test", "Test", RL_Background) {
        const auto point = [](const char* name, v4f place) {
            return samplegen::NamedPath{name, {place, place}};
        };
        const std::string paths =
            samplegen::pathSetBytes("paths", {{"rail", {{-4, 0, 0, 1}, {4, 0, 0, 1}}, true},
                                              point("ahead", {0, 100, 10, 1}),
                                              point("behind", {0, 100, -10, 1}),
                                              point("far", {0, 100, 30, 1}),
                                              point("middle", {0, 100, 0, 1})});
        const InputMemSource pathFile("paths", paths.data(), int(paths.size()), "a");
        const InputMemSource scriptFile("script", script.data(), int(script.size()), "b");
        said = printed([&] { Load("", "paths", script.empty() ? "absent" : "script"); });
    }
    Matrix GetFrame() const override { return {.r3 = {0, 100, 0, 1}}; }
    f32 GetDuration() const override { return 20; }
    AnimatedModel* GetModel(int index) override { return index == 0 ? &boneless : nullptr; }
    void OnShotChosen() override { choices++; }

    std::string said;
    int choices = 0;
    AnimatedModel boneless;
};

class ScriptedCamera : public testing::Test, protected StillScene {
protected:
    static void SetUpTestSuite() { startFlatDrawing(); }

    // Returns the number of the shot.
    int runUntil(CinematicDirector& director, f32 time) {
        for (director.GetSequence().Update(view); clock.time < time; director.GetSequence().Update(view))
            clock.time += 0.25f;
        return director.GetSequence().GetTarget();
    }

    SceneView view{"view"};
};

TEST_F(ScriptedCamera, RidesItsPathAndFramesTheMiddleOfItsTargets) {
    clock.time = 50;
    ScriptedDirector director(scriptOf({{.targets = {onPath("ahead"), onPath("far")}}}));
    runUntil(director, 52);
    EXPECT_NEAR(length(view.camera.transform.r3 - v4f{0, 100, 0, 1}), 0, 0.11);
    EXPECT_NEAR(view.camera.transform.r2.z, 1, 0.001);
    EXPECT_NEAR(view.camera.transform.r1.y, 1, 0.001);
    EXPECT_NEAR(view.lookAt.z, 20, 0.001);
    EXPECT_NEAR(view.camera.fov, 6.0 / 2 / 20, 0.001);
    EXPECT_TRUE(view.camera.nearClip == 1 && !view.hudVisible);

    EXPECT_EQ(director.choices, 1);
    runUntil(director, 54);
    EXPECT_NEAR(view.camera.transform.r3.x, -4, 0.001) << "from its beginning";
}

TEST_F(ScriptedCamera, TakesOnlyShotsWhoseKeysAllHold) {
    const f32 notANumber = std::numeric_limits<f32>::quiet_NaN();
    const struct {
        const char* name;
        ShotRecord shot;
        f32 fov;  // after 2 s; 0: the lens is left alone
    } cases[] = {
        {"no eye", {.eye = ""}, 0},
        {"no target", {.targets = {}}, 0},
        {"no time", {.times = {}}, 0},
        {"not yet", {.times = {lasting(4), during(3, 5)}}, 0},
        {"no car", {.targets = {keyOf("Car")}}, 0},
        {"no such model", {.eye = keyOf("Model", bytesOf(i32(1), noName))}, 0},
        {"no such bone", {.eye = keyOf("Model", bytesOf(i32(0), noName))}, 0},
        {"the eye on its first target",
         {.eye = onPath("ahead"), .targets = {onPath("ahead"), onPath("far")}},
         0},
        {"the eye on their middle",
         {.eye = onPath("middle"), .targets = {onPath("ahead"), onPath("behind")}},
         0},
        {"a moment", {.eye = onPath("middle"), .times = {during(2, 2)}}, 0.4f},
        {"the older version", {.version = 100}, 0.25f},
        {"a width that is no number", {.widthAtStart = notANumber}, 0.1f},
    };
    for (const auto& c : cases) {
        clock.time = 0;
        view.camera.SetFov(0);
        ScriptedDirector director(scriptOf({c.shot}));
        runUntil(director, 2);
        EXPECT_NEAR(view.camera.fov, c.fov, 0.001) << c.name;
        EXPECT_EQ(director.said, "") << c.name;
    }
}

TEST_F(ScriptedCamera, PrefersTheShotThatIsDueAndBeginsAgainBehindItsDuration) {
    ScriptedDirector director(scriptOf({{}, {.times = {during(3, 30)}}}));
    EXPECT_EQ(runUntil(director, 3.75f), 0);
    EXPECT_EQ(runUntil(director, 4), 1);
    EXPECT_EQ(runUntil(director, 20), 1);
    EXPECT_EQ(runUntil(director, 20.25f), 0);
    EXPECT_EQ(director.GetTime(), 0);
}

TEST_F(ScriptedCamera, ChoosesTheLastShotTwiceAsOften) {
    ScriptedDirector director(scriptOf({{}, {}, {}}));
    std::map<int, int> counts;
    for (int leap = 0; leap < 2000; leap++)
        counts[runUntil(director, clock.time += 1)]++;
    EXPECT_NEAR(counts[0], 500, 70);
    EXPECT_NEAR(counts[1], 500, 70);
    EXPECT_NEAR(counts[2], 1000, 70);
}

TEST_F(ScriptedCamera, KeepsTheWholeShotsOfABadScript) {
    const std::string two = scriptOf({{}, {}});
    const std::tuple<std::string, const char*, int> cases[] = {
        {"", "absent is missing\n", 0},
        {two.substr(0, two.size() - 1), "script is damaged\n", 1},
        {scriptOf({{}, {.eye = keyOf("Boom")}, {}}), "script is damaged\n", 1},
        {scriptOf({{}, {}, {.times = {keyOf("Tide", bytesOf(0.0f, 1.0f))}}}), "script is damaged\n", 2},
        {bytesOf(i32(0), i32(-1)) + two, "script is damaged\n", 0},
    };
    for (const auto& [script, line, whole] : cases) {
        ScriptedDirector director(script);
        EXPECT_EQ(director.said, line);
        EXPECT_EQ(director.GetCamera().HasEligibleShot(), whole > 0);
        director.GetSequence().Current()->SelectLastMode();
        EXPECT_EQ(director.GetSequence().GetTarget(), std::max(whole - 1, 0));
        runUntil(director, clock.time + 1);
    }
}

}  // namespace
}  // namespace corvanta
