#include "render/scene/camera.h"

#include <gtest/gtest.h>

#include <memory>

#include "render/display.h"
#include "render/packets/render_state.h"
#include "render/render_target.h"
#include "render/scene/viewport.h"
#include "render/shaders/shader.h"

namespace corvanta {
namespace {

constexpr f32 quarterTurn = 1.57079637f;

Matrix at(f32 x, f32 y, f32 z) { return {.r3 = {x, y, z, 1}}; }

TEST(Camera, InvertsItsPlace) {
    Camera camera;
    Matrix m = Matrix::FromEuler(0.3f, -1.2f, 2);
    m.r3 = {4, -5, 6, 1};
    camera.SetTransform(m);
    const v4f point = v4f{7, 8, 9, 1} * m * camera.inverse;
    EXPECT_NEAR(point.x, 7, 0.01f);
    EXPECT_NEAR(point.y, 8, 0.01f);
    EXPECT_NEAR(point.z, 9, 0.01f);
    EXPECT_EQ(point.w, 1);
}

TEST(Camera, FitsItsLensToTheDisplay) {
    constexpr i32 ntsc = 2, pal = 3;
    const struct {
        i32 standard, width;
        bool widescreen;
        f32 aspect, widening;  // of the tangent
    } cases[] = {{pal, 512, false, 1.333333f, 1.333333f}, {pal, 640, false, 1.066667f, 1.333333f},
                 {pal, 640, true, 1.422222f, 1.777778f},  {ntsc, 512, false, 1.125f, 1.422222f},
                 {ntsc, 512, true, 1.5f, 1.896296f},      {ntsc, 640, false, 0.9f, 1.422222f}};
    for (const auto& c : cases) {
        SCOPED_TRACE(::testing::Message()
                     << "standard " << c.standard << ", width " << c.width << (c.widescreen ? ", wide" : ""));
        Display::outputMode = c.standard;
        Display::width = c.width;
        Camera camera;
        camera.SetFieldOfView(c.widescreen, 0.4f);
        EXPECT_NEAR(camera.aspect, c.aspect, 1e-5f);
        EXPECT_NEAR(std::tan(camera.fov), std::tan(0.4f) * c.widening, 1e-5f);

        Camera other;
        other.SetLens(at(1, 2, 3), c.widescreen, 0.4f);
        EXPECT_EQ(other.fov, camera.fov);
        EXPECT_EQ(other.aspect, camera.aspect);
        EXPECT_EQ(other.inverse, at(-1, -2, -3));
    }
}

TEST(Camera, LimitsTheFieldOfViewButNotTheLens) {
    Display::outputMode = 3;
    const auto fieldOfView = [](f32 angle) {
        Camera camera;
        camera.SetFieldOfView(false, angle);
        return camera.fov;
    };
    const auto lens = [](f32 angle) {
        Camera camera;
        camera.SetLens({}, false, angle);
        return camera.fov;
    };
    EXPECT_GT(fieldOfView(0), 0);
    EXPECT_EQ(fieldOfView(-1), fieldOfView(0.001f));
    EXPECT_EQ(fieldOfView(2), fieldOfView(quarterTurn));
    EXPECT_NEAR(lens(0), 0, 1e-6f);
    EXPECT_NEAR(lens(-0.4f), -lens(0.4f), 1e-6f);
}

class ViewportsOfCameras : public ::testing::Test {
protected:
    ViewportsOfCameras() {
        target.width = target.height = 512;
        viewport = makeViewport();
    }

    std::unique_ptr<Viewport> makeViewport() {
        auto made = std::make_unique<Viewport>("test");
        made->x = made->y = 0;
        made->width = made->height = 512;
        made->target = &target;
        return made;
    }

    RenderTarget target;
    std::unique_ptr<Viewport> viewport;
};

TEST_F(ViewportsOfCameras, FollowTheOneTheyLookThrough) {
    Camera first, second;
    viewport->SetCamera(&first);
    viewport->SetCamera(&first);
    first.SetTransform(at(1, 0, 0));
    EXPECT_EQ(viewport->view, at(-1, 0, 0));

    viewport->SetCamera(&second);
    second.SetTransform(at(2, 0, 0));
    first.SetTransform(at(3, 0, 0));
    EXPECT_EQ(viewport->view, at(-2, 0, 0));

    {
        Camera third;
        viewport->SetCamera(&third);
        viewport->SetCamera(&second);
    }
    EXPECT_EQ(viewport->camera, &second) << "though an earlier one has gone";
}

TEST_F(ViewportsOfCameras, MayGoBeforeOrAfterThem) {
    auto camera = std::make_unique<Camera>();
    auto other = makeViewport();
    viewport->SetCamera(camera.get());
    other->SetCamera(camera.get());
    other.reset();
    camera->SetTransform(at(1, 0, 0));
    EXPECT_EQ(viewport->view, at(-1, 0, 0));

    camera.reset();
    EXPECT_EQ(viewport->camera, nullptr);
    viewport->Update(false);
    EXPECT_EQ(viewport->view, at(-1, 0, 0));
}

TEST_F(ViewportsOfCameras, TellTheShaderWhenTheyAreCurrent) {
    struct CountingShader : VuProgram {
        CountingShader() : VuProgram("counting", nullptr) {}
        void ResetState() override {}
        void Begin() override { begun++; }
        int begun = 0;
    } shader;
    RenderState::currentShader = &shader;

    Camera camera;
    viewport->SetCamera(&camera);
    camera.SetFov(0.5f);
    EXPECT_EQ(shader.begun, 0);

    RenderState::SetViewport(viewport.get());
    EXPECT_EQ(shader.begun, 1);
    camera.SetTransform(at(1, 0, 0));
    EXPECT_EQ(shader.begun, 2);
    EXPECT_EQ(viewport->view, at(-1, 0, 0));

    const std::unique_ptr<Viewport> other = makeViewport();
    RenderState::SetViewport(other.get());
    camera.SetTransform(at(2, 0, 0));
    EXPECT_EQ(shader.begun, 3);
    EXPECT_EQ(RenderState::currentViewport, other.get());

    RenderState::SetViewport(viewport.get());
    viewport.reset();
    EXPECT_EQ(RenderState::currentViewport, nullptr);
    RenderState::currentShader = nullptr;
}

}  // namespace
}  // namespace corvanta
