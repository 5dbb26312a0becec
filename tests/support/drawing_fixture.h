#pragma once

#include <gtest/gtest.h>

#include <algorithm>
#include <numbers>
#include <optional>

#include "platform/graphics.h"
#include "platform/gs_values.h"
#include "platform/testing.h"
#include "render/display.h"
#include "render/packets/direct_drawing.h"
#include "render/packets/master_chain.h"
#include "render/packets/object_packets.h"
#include "render/packets/render_state.h"
#include "render/scene/scene_view.h"
#include "render/shaders/shader.h"
#include "render/textures/vram_manager.h"
#include "tests/support/painted.h"

namespace corvanta {

// The renderer with one view of 512 x 512 pixels from the origin along z, with a lens of 90 degrees. A point
// lands on pixel (256 + 256 x / z, 256 - 256 y / z). A black frame is begun.
class DrawingTest : public ::testing::Test {
protected:
    static constexpr int side = 512;
    static constexpr u32 red = 0x0000FF, green = 0x00FF00, blue = 0xFF0000, white = 0xFFFFFF,
                         opaque = 0x80000000;
    static constexpr TextureSettings sharp{.magFilter = 0, .minFilter = 0};

    DrawingTest() {
        platform::testing::set(platform::settings::Key::Clock, "stepped");
        Renderer::Init(3, 0, 2, 880000);
        Renderer::InitTextureMemory();
        view.emplace("test");
        view->camera.SetClipRange(1, 1000);
        view->camera.SetAspect(1);
        view->camera.SetFov(std::numbers::pi_v<f32> / 4);
        beginFrame();
    }
    ~DrawingTest() override { EXPECT_EQ(platform::testing::chainsBrokenOff(), 0u); }

    void beginFrame() {
        Display::BeginFrame(true);
        RenderState::SetViewport(&view->viewport);
        Renderer::SetBlendMode(128, Blend::ByAlpha);
    }

    struct Rectangle {
        int left = side, top = side, right = -1, bottom = -1;  // all inclusive

        bool operator==(const Rectangle&) const = default;
        friend std::ostream& operator<<(std::ostream& to, const Rectangle& r) {
            return to << r.left << ", " << r.top << " to " << r.right << ", " << r.bottom;
        }
    };
    struct Shot {
        std::vector<u32> pixels;  // without alpha

        u32 at(int x, int y) const { return pixels[y * side + x]; }
        int count(u32 colour) const { return int(std::ranges::count(pixels, colour)); }
        bool isBlack() const { return count(0) == side * side; }
        Rectangle drawn() const {  // around all that isn't black
            Rectangle r;
            for (int i = 0; i < side * side; i++)
                if (pixels[i])
                    r = {std::min(r.left, i % side), std::min(r.top, i / side), std::max(r.right, i % side),
                         i / side};
            return r;
        }
        bool operator==(const Shot&) const = default;
    };

    // Ends the frame, and begins the next.
    Shot shoot() {
        const u32 block = Display::DrawTarget().colour->start / gs::blockBytes;
        Renderer::KickDma();
        Display::Present();
        Renderer::Flush();
        Shot shot{std::vector<u32>(side * side)};
        platform::graphics::readImage(block, side / 64, gs::CT32, 0, 0, side, side, shot.pixels.data());
        for (u32& pixel : shot.pixels)
            pixel &= white;
        beginFrame();
        return shot;
    }

    static void expectAbout(const Rectangle& found, const Rectangle& wanted) {
        EXPECT_TRUE(std::abs(found.left - wanted.left) <= 1 && std::abs(found.top - wanted.top) <= 1 &&
                    std::abs(found.right - wanted.right) <= 1 && std::abs(found.bottom - wanted.bottom) <= 1)
            << found << " instead of " << wanted;
    }

    // Texel (x, y) has red x + 1 and green y + 1, times the step.
    static OwnedTexture numberedTexture(int size, int step = 1) {
        return paintTexture(
            size, size, [=](int x, int y) { return numbered(x, y, step) | opaque; }, sharp);
    }
    static u32 numbered(int x, int y, int step = 1) { return u32((x + 1) * step | (y + 1) * step << 8); }

    // One pixel for each texel.
    static void show(Texture* texture, int x = 0, int y = 0) {
        const f32 width = texture->desc.width, height = texture->desc.height;
        DrawSpriteInStrips(Display::DrawTarget(), side, side,
                           {.x0 = f32(x),
                            .y0 = f32(y),
                            .x1 = f32(x) + width,
                            .y1 = f32(y) + height,
                            .tx0 = 0.5f,
                            .ty0 = 0.5f,
                            .tx1 = width,
                            .ty1 = height,
                            .texture = texture});
    }

    // The packet lives until the test ends.
    const Quadword* keep(PacketBuffer packet) { return packets.emplace_back(std::move(packet)).get(); }
    Quadword* room(int quadwords) { return packets.emplace_back(MakePacketBuffer(size_t(quadwords))).get(); }

    static void drawPlain(const void* packet, int variant = 1) {
        Shader::Use(GetDefaultShader());
        SetObjectTransform(GetDefaultShader(), 0, Matrix(), variant, false);
        EmitPacket(GetDefaultShader(), packet);
    }

    std::optional<SceneView> view;

private:
    std::vector<PacketBuffer> packets;
};

}  // namespace corvanta
