#include "render/scene/render_layers.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>

#include "render/detail_levels.h"
#include "render/display.h"
#include "render/renderer.h"
#include "render/scene/scene_group.h"
#include "render/scene/scene_view.h"
#include "tests/support/console.h"

namespace corvanta {
namespace {

constexpr int allPasses = SceneObject::renders | SceneObject::updates | SceneObject::preUpdates;

class LayersTest : public ::testing::Test {
protected:
    LayersTest() {
        for (LayerRecord& record : RenderLayers::records)
            record = {};
    }

    // Writes its letter when it is called, and then acts.
    struct Actor : SceneObject {
        Actor(std::string& itsLog, char itsName, RenderLayer ownLayer = RL_Effects, int passes = allPasses)
            : SceneObject(ownLayer, passes), log(itsLog), name(itsName) {}
        void Render(SceneView*) override { called(); }
        void Reset() override { called(); }
        void Rewind(FrameContext*) override { called(); }
        void PreUpdate(FrameContext*) override { called(); }
        void Update(FrameContext*) override { called(); }
        void called() {
            log += name;
            if (action)
                std::exchange(action, nullptr)();
        }

        std::string& log;
        const char name;
        std::function<void()> action;
    };

    std::string drawn() {
        log.clear();
        scene.Render(&view);
        return log;
    }

    struct Pass {
        const char* name;
        std::function<void()> run;
    };
    const Pass passes[5] = {{"render", [this] { scene.Render(&view); }},
                            {"update", [this] { scene.UpdatePass(); }},
                            {"pre-update", [this] { scene.PreUpdatePass(); }},
                            {"rewind", [this] { scene.RewindPass(); }},
                            {"reset", [this] { scene.ResetAll(); }}};

    std::string log;
    RenderLayers scene;
    SceneView view{"test"};
};

TEST_F(LayersTest, CallTheirObjectsInOrder) {
    Actor hud(log, 'h', RL_HUD), sky(log, 's', RL_Background), skyToo(log, 't', RL_Background);
    Actor elsewhere(log, 'e', RL_Editors);
    for (const RenderLayer layer : {RL_Background, RL_HUD, RL_Background})
        scene.AddLayer(layer);
    for (const Pass& pass : passes) {
        log.clear();
        pass.run();
        EXPECT_EQ(log, "sth") << pass.name;
    }
}

TEST_F(LayersTest, CallObjectsOnlyInTheirPasses) {
    Actor none(log, '0', RL_Effects, 0), renders(log, '1', RL_Effects, SceneObject::renders);
    Actor updates(log, '2', RL_Effects, SceneObject::updates);
    Actor preUpdates(log, '4', RL_Effects, SceneObject::preUpdates);
    scene.AddLayer(RL_Effects);
    const auto run = [this] {
        log.clear();
        for (const Pass& pass : passes)
            (pass.run(), log += ' ');
        return log;
    };
    EXPECT_EQ(run(), "1 2 4 0124 0124 ");
    updates.Reregister(SceneObject::renders);
    EXPECT_EQ(run(), "12  4 0142 0142 ");
}

TEST_F(LayersTest, CanBeHidden) {
    Actor sky(log, 's', RL_Background), skins(log, 'k', RL_OrviksSkins), toys(log, 't', RL_OrviksToys);
    Actor hud(log, 'h', RL_HUD);
    for (const RenderLayer layer : {RL_Background, RL_OrviksSkins, RL_OrviksToys, RL_HUD})
        scene.AddLayer(layer);
    EXPECT_EQ(drawn(), "skth");

    view.reducedDetail = 1;
    RenderLayers::ToggleLayer(0);
    EXPECT_EQ(drawn(), "h");
    RenderLayers::ToggleLayer(3);
    EXPECT_EQ(drawn(), "");
    log.clear();
    scene.UpdatePass();
    EXPECT_EQ(log, "skth");

    Actor(log, 'x', RL_Editors);  // a new object shows all of them
    EXPECT_EQ(drawn(), "sh");

    RenderLayers::records[RL_HUD].renderEnabled = 0;
    RenderLayers::records[RL_Background].updateEnabled = 0;
    EXPECT_EQ(drawn(), "s");
    for (const Pass& pass : {passes[1], passes[2]}) {
        log.clear();
        pass.run();
        EXPECT_EQ(log, "kth") << pass.name;
    }
}

// The second of three objects changes the list while it is called.
TEST_F(LayersTest, MayChangeDuringAPass) {
    scene.AddLayer(RL_Effects);
    std::unique_ptr<Actor> actors[4];
    const auto make = [&](int i) { actors[i] = std::make_unique<Actor>(log, char('a' + i)); };
    const struct {
        const char* name;
        std::function<void()> action;
        const char *during, *after;
    } cases[] = {{"deletes itself", [&] { actors[1].reset(); }, "abc", "ac"},
                 {"leaves", [&] { actors[1]->Unregister(); }, "abc", "ac"},
                 {"deletes the next", [&] { actors[2].reset(); }, "ab", "ab"},
                 {"deletes the one before", [&] { actors[0].reset(); }, "abc", "bc"},
                 {"deletes itself and the next", [&] { (actors[2].reset(), actors[1].reset()); }, "ab", "a"},
                 {"makes another", [&] { make(3); }, "abcd", "abcd"},
                 {"is replaced", [&] { (actors[1].reset(), make(3)); }, "abcd", "acd"},
                 {"makes many",
                  [&] {
                      for (int i = 0; i < 100; i++)
                          Actor(log, 'x');
                  },
                  "abc", "abc"}};
    for (const Pass& pass : passes)
        for (const auto& c : cases) {
            SCOPED_TRACE(std::string(pass.name) + ": one " + c.name);
            for (int i = 0; i < 3; i++)
                make(i);
            actors[1]->action = c.action;
            for (const char* expected : {c.during, c.after}) {
                log.clear();
                pass.run();
                EXPECT_EQ(log, expected);
            }
            for (auto& actor : actors)
                actor.reset();
        }
}

TEST_F(LayersTest, DestroyWhatAGroupOwns) {
    struct Mortal : SceneObject {
        Mortal(std::string& itsLog, char itsName) : SceneObject(RL_Effects, 0), log(itsLog), name(itsName) {}
        ~Mortal() override { log += name; }

        std::string& log;
        const char name;
        std::unique_ptr<Mortal> companion;
    };
    SceneGroup group;
    group.Make<Mortal>(log, 'a');
    Mortal stays(log, '!');
    Mortal& last = group.Make<Mortal>(log, 'b');
    group.Make<Mortal>(log, 'c');
    last.companion = std::make_unique<Mortal>(log, 'd');
    scene.AddLayer(RL_Effects);
    scene.AddLayer(RL_Weather);
    scene.DestroyAll();
    EXPECT_EQ(log, "abdc");
    EXPECT_EQ(RenderLayers::records[RL_Effects].all, std::vector<SceneObject*>{&stays});
}

TEST(SceneViews, ShowTheWholeDisplay) {
    Display::width = 640;
    Display::height = 448;
    RenderTarget& target = Display::DrawTarget();
    target.width = 640;
    target.height = 448;

    SceneView plain("plain");
    plain.SetWeatherMode(1);
    plain.viewport.Update(false);
    const v4f middle = plain.viewport.ProjectToScreen({0, 0, 10, 1});
    EXPECT_EQ(middle.x, 2048);
    EXPECT_EQ(middle.y, 2048);
    EXPECT_EQ(plain.camera.aspect, Camera::GetDisplayAspect(false));
    EXPECT_EQ(plain.viewport.IsClipped({0, 0, 0.41f, 1}), 0);
    EXPECT_EQ(plain.viewport.IsClipped({0, 0, 1501, 1}), 1);

    SceneView::makeWeather = [](SceneView&) -> std::unique_ptr<PostEffectSettings> {
        return std::make_unique<PostEffectSettings>();
    };
    SceneView rainy("rainy");
    SceneView::makeWeather = nullptr;
    rainy.SetWeatherMode(2);
    EXPECT_EQ(rainy.weather->depthOfField.enabled, 2);
}

TEST(DetailLevels, FallAtOnceAndRiseInSteps) {
    RaiseDetail(1);
    EXPECT_EQ(GetDetail(1), 1);
    LowerDetail(0);
    EXPECT_EQ(GetDetail(0), 0);
    EXPECT_EQ(GetDetail(1), 1);
    EXPECT_EQ(GetDetail(3), 0);
    RaiseDetail(0);
    EXPECT_FLOAT_EQ(GetDetail(3), 0.05f);
    for (int i = 0; i < 25; i++)
        RaiseDetail(0);
    EXPECT_EQ(GetDetail(3), 1);
    LowerDetail(1);
    EXPECT_EQ(GetDetail(3), 0);
}

TEST(RenderLayers, ReportATimeoutOnce) {
    RenderLayers::Init();
    Console console;
    Renderer::ReportTimeout();
    Renderer::ReportTimeout();
    EXPECT_EQ(console.text(), "DMA timeout: Can tell you nothing!\n");
}

}  // namespace
}  // namespace corvanta
