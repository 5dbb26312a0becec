#include "tests/support/flat_drawing.h"

#include <optional>

#include "platform/gs_values.h"
#include "render/display.h"
#include "render/renderer.h"
#include "render/shaders/shader.h"
#include "render/textures/vram_manager.h"
#include "tests/support/car_scene.h"
#include "ui/draw/debug_printer.h"
#include "ui/draw/tv_colours.h"
#include "ui/lua_localised.h"

namespace corvanta {
namespace {

using SpriteRun = std::vector<FlatDrawing::Sprite>;  // all between two writes of PRIM

std::vector<SpriteRun> spriteRunsOf(const std::vector<platform::testing::RegisterWrite>& writes) {
    std::vector<SpriteRun> runs;
    u64 prim = 0, uv = 0;
    u32 colour = 0, corners = 0;
    for (const auto& [frame, path, number, value] : writes) {
        if (number == gs::PRIM) {
            runs.emplace_back();
            prim = value;
            corners = 0;
        }
        colour = number == gs::RGBAQ ? u32(value) : colour;
        uv = number == gs::UV ? value : uv;
        if (number != gs::XYZ2 || (prim != flatSprites && prim != texturedSprites))
            continue;
        const i32 x = u16(value) / 16 - g_screenOffsetX, y = u16(value >> 16) / 16 - g_screenOffsetY;
        const i32 u = u16(uv) / 16, v = u16(uv >> 16) / 16;
        if (corners++ % 2 == 0) {
            runs.back().push_back({{x, y, 0, 0}, {u, v, 0, 0}, colour, prim == texturedSprites});
            continue;
        }
        FlatDrawing::Sprite& sprite = runs.back().back();
        sprite.place = {sprite.place.left, sprite.place.top, x, y};
        sprite.texels = {sprite.texels.left, sprite.texels.top, u, v};
    }
    return runs;
}

std::optional<char> letterOf(const FlatDrawing::Sprite& sprite, const FontMetrics& font) {
    for (u16 code = ' '; code < 256; code++)
        if (const FontGlyph* const glyph = font.findGlyph(code);
            glyph && sprite.texels ==
                         Rect{glyph->uLeft / 16, glyph->vTop / 16, glyph->uRight / 16, glyph->vBottom / 16})
            return char(code);
    return {};
}

std::optional<FlatDrawing::Line> lineOf(const SpriteRun& run) {
    static const FontMetrics fonts[] = {FontMetrics("HUD/Fonts/Small"),
                                        FontMetrics("HUD/Fonts/Med1"),
                                        FontMetrics("HUD/Fonts/Med2"),
                                        FontMetrics("HUD/Fonts/LargeNumbers"),
                                        FontMetrics("Fonts/tv2004_frb"),
                                        FontMetrics("Fonts/tvc_classic"),
                                        FontMetrics("FrontEnd/Fonts/HelveticaNeue9-12Pt"),
                                        FontMetrics("FrontEnd/Fonts/microbus_12pt")};
    if (run.empty() || !run[0].textured)
        return {};
    for (const FontMetrics& font : fonts) {
        std::string text;
        for (const FlatDrawing::Sprite& sprite : run)
            if (const std::optional<char> letter = letterOf(sprite, font))
                text += *letter;
        if (text.size() == run.size())
            return {{text,
                     {run[0].place.left, run[0].place.top, run.back().place.right, run.back().place.bottom},
                     run[0].colour}};
    }
    return {};
}

}  // namespace

void startFlatDrawing() {
    if (g_DebugPrinter)
        return;
    platform::testing::set(platform::settings::Key::Clock, "stepped");
    CarScene::StartEngine();
    g_DebugPrinter->init();
    LoadTVColours();
    LuaLocalised::get()->loadLanguage(0, "Frontend/Text/english.txt");
    LuaLocalised::get()->setActiveLanguage(0);
    Setup2D();
}

FlatDrawing::FlatDrawing(const std::function<void()>& draw, u32 background) {
    platform::testing::gsRegisters();
    Display::BeginFrame(false);
    Shader::Use(GetDefaultShader());
    Display::DrawTarget().Clear(background);
    Begin2D();
    draw();
    End2D();
    Renderer::Flush();
    const std::vector<SpriteRun> runs = spriteRunsOf(platform::testing::gsRegisters());
    const RenderTarget& target = Display::DrawTarget();
    const u32 width = u32(target.width), height = u32(target.height);
    picture = {width, height,
               platform::testing::framePixels(target.colour->start / 256, width / 64, gs::CT32,
                                              {0, 0, width, height})};
    Display::Present();

    for (const SpriteRun& run : runs) {
        if (const std::optional<Line> found = lineOf(run))
            lines.push_back(*found);
        else
            sprites.insert(sprites.end(), run.begin(), run.end());
    }
}

std::string FlatDrawing::text() const {
    std::string all;
    for (const Line& next : lines)
        all += (all.empty() ? "" : "|") + next.text;
    return all;
}

const FlatDrawing::Line* FlatDrawing::line(const std::string& wanted) const {
    const auto found = std::ranges::find(lines, wanted, &Line::text);
    return found != lines.end() ? &*found : nullptr;
}

const FlatDrawing::Sprite* FlatDrawing::spriteAt(i32 x, i32 y) const {
    const auto found = std::find_if(sprites.rbegin(), sprites.rend(), [=](const Sprite& sprite) {
        return sprite.textured && x >= sprite.place.left && x < sprite.place.right && y >= sprite.place.top &&
               y < sprite.place.bottom;
    });
    return found != sprites.rend() ? &*found : nullptr;
}

}  // namespace corvanta
