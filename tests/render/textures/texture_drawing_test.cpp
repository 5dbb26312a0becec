#include "render/textures/image.h"
#include "render/textures/texture_cache.h"
#include "render/textures/texture_pool.h"
#include "tests/support/drawing_fixture.h"

namespace corvanta {
namespace {

class TextureDrawing : public DrawingTest {
protected:
    static OwnedTexture plain(u32 colour, int size = 64) {
        return paintTexture(size, size, [=](int, int) { return colour; });
    }

    // Red, green, blue and white quarters.
    static void drawQuarters(const RenderTarget& target) {
        const int half = target.width / 2;
        const auto quarter = [&](int x, int y, u32 colour) {
            return QuadRecord{
                x * half, y * half, (x + 1) * half, (y + 1) * half, {colour, colour, colour, colour}};
        };
        const QuadRecord quarters[] = {quarter(0, 0, red), quarter(1, 0, green), quarter(0, 1, blue),
                                       quarter(1, 1, white)};
        DrawQuadsInStrips(target, target.width, target.height, quarters, false, nullptr);
    }
    static u32 tinted(u32 colour) { return colour & 0xFDFDFD; }  // 255 x 127 / 128

    // Draws the texture's alpha as a grey.
    static void showAlpha(Texture* texture) {
        static constexpr BlendRegisters ofThePicture{gs::alpha(1, 2, 0, 2), 0, 1};
        const f32 size = texture->desc.width;
        DrawSpriteInStrips(Display::DrawTarget(), side, side, {.x1 = size, .y1 = size});
        DrawSpriteInStrips(
            Display::DrawTarget(), side, side,
            {0, 0, size, size, 0.5f, 0.5f, size, size, texture, 0x80808080, true, &ofThePicture});
    }

    const OwnedTexture target = emptyTexture(128, 128);
};

TEST_F(TextureDrawing, FillsBlendByTheirAlpha) {
    TextureManager::FillTexture(target.get(), red | opaque);
    TextureManager::DrawIntoTexture(target.get(), blue | 0x40000000, 16 * 10, 16 * 20, 16 * 30, 16 * 25);
    TextureManager::FillTexture(target.get(), green);
    show(target.get());
    const Shot shot = shoot();
    EXPECT_EQ(shot.count(0x7F007F), 20 * 5);
    EXPECT_EQ(shot.at(10, 20), 0x7F007Fu);
    EXPECT_EQ(shot.count(red), 128 * 128 - 20 * 5);
}

TEST_F(TextureDrawing, AContextDrawsIntoATextureUntilItIsRestored) {
    const auto drawAtTheCentre = [](u32 colour) {
        EmitGsRegisters({{gs::TEST_1, gs::depthAlways | gs::keepDepth},
                         {gs::PRIM, gs::sprite},
                         {gs::RGBAQ, gs::rgbaq(colour)},
                         {gs::XYZ2, gs::xyz2(gs::fixed4(2048), gs::fixed4(2048), 0)},
                         {gs::XYZ2, gs::xyz2(gs::fixed4(2148), gs::fixed4(2050), 0)}});
    };
    TextureManager::FillTexture(target.get(), opaque);
    EXPECT_TRUE(TextureManager::BeginDrawToTexture(target.get(), 0));
    drawAtTheCentre(red);
    EXPECT_FALSE(TextureManager::BeginDrawToTexture(nullptr, 0));
    drawAtTheCentre(blue);
    TextureManager::RestoreDrawTarget(1, 0);
    drawAtTheCentre(green);
    show(target.get());
    const Shot shot = shoot();
    EXPECT_EQ(shot.at(64, 64), red);
    EXPECT_EQ(shot.count(red), 64 * 2);
    EXPECT_EQ(shot.at(256, 256), green);
    EXPECT_EQ(shot.count(green), 100 * 2);
}

TEST_F(TextureDrawing, ASmallSourceFillsTheWholeDestination) {
    const OwnedTexture rim =
        paintTexture(64, 64, [](int x, int y) { return ((x < 32) == (y < 32) ? red : blue) | opaque; });
    TextureManager::CopyTextureToPacket(target.get(), rim.get());
    TextureManager::CopyTextureToPacket(target.get(), nullptr);
    show(target.get());
    const Shot shot = shoot();
    EXPECT_EQ(shot.drawn(), (Rectangle{0, 0, 127, 127}));
    EXPECT_EQ(shot.at(127, 127), red);
    EXPECT_EQ(shot.at(127, 0), blue);
}

TEST_F(TextureDrawing, ATreadWithThreeBlendsShowsWheneverTheCacheChangesItsHalf) {
    const OwnedTexture tread = plain(0x404040 | 0x70000000), grass = plain(green | opaque),
                       dirt = plain(red | opaque);
    const OwnedTexture blisters =
        paintTexture(64, 64, [](int x, int) { return x < 32 ? white | opaque : 0; });
    std::vector<OwnedTexture> others;
    TextureCache& cache = Renderer::textureManager->Cache();
    const auto compose = [&](u8 amount) {
        SpadStream stream(0, 0x1000);
        cache.MakeResidentListToStream(stream,
                                       {tread.get(), grass.get(), dirt.get(), blisters.get(), target.get()});
        Texture::BindToStream(target.get(), stream);
        TextureManager::CopyTexture(target.get(), stream, tread.get());
        for (Texture* wear : {grass.get(), dirt.get(), blisters.get()})
            TextureManager::CopyTextureToStreamWithMode(stream, target.get(), wear, amount);
    };
    const auto drawWheel = [&](f32 left) {
        drawPlain(keep(gridPacket(1, 1,
                                  [=](int x, int y) {
                                      return MeshCorner{{left + f32(x) * 4, f32(y) * 4, 16}, f32(x), f32(y)};
                                  },
                                  {.textured = true, .blended = false})));
    };
    int changes = 0;
    for (int between = 0; between < 24; between++) {
        others.push_back(plain(opaque, 128));
        compose(64);
        drawWheel(-8);
        const u32 uploads = cache.Uploads();
        for (const OwnedTexture& other : others)
            Texture::Bind(other.get());
        compose(0);
        changes += cache.Uploads() != uploads;
        drawWheel(4);
        const Shot shot = shoot();
        EXPECT_EQ(shot.at(128 + 48, 224), 0x104F8Fu) << between;  // halfway to green, then halfway to red
        EXPECT_EQ(shot.at(128 + 16, 224), 0x87A7C7u) << between;  // and halfway to white
        EXPECT_EQ(shot.at(320 + 16, 224), 0x404040u) << between;
    }
    EXPECT_GT(changes, 0);
    compose(64);
    showAlpha(target.get());
    EXPECT_EQ(shoot().at(10, 10), 0x707070u);
}

TEST_F(TextureDrawing, NothingIsDrawnIntoATextureThatDoesntBeginAPage) {
    const OwnedTexture neighbour = plain(blue | opaque, 16), source = plain(red | opaque);
    const OwnedTexture crooked = plain(green | opaque);
    Renderer::textureManager->Cache().MakeResidentList({neighbour.get(), crooked.get()});
    ASSERT_NE(crooked->gsAddress % gs::pageBytes, 0u);
    for (Texture* t : {crooked.get(), static_cast<Texture*>(nullptr)}) {
        TextureManager::FillTexture(t, red | opaque);
        TextureManager::DrawIntoTexture(t, red | opaque, 0, 0, 500, 500);
        TextureManager::CopyFrameToTexture(t);
        TextureManager::CopyTextureToPacket(t, source.get());
        DrawTextureSprite(t, 64, 64, {.x1 = 64, .y1 = 64});
    }
    show(neighbour.get());
    show(crooked.get(), 100, 0);
    const Shot shot = shoot();
    EXPECT_EQ(shot.count(blue), 16 * 16);
    EXPECT_EQ(shot.count(green), 64 * 64);
}

TEST_F(TextureDrawing, DisplayBuffer0HoldsTheFrameBeforeAnd1ThisOne) {
    const OwnedTexture present = emptyTexture(32, 32, 24);
    drawQuarters(Display::DrawTarget());
    shoot();
    DrawSpriteInStrips(Display::DrawTarget(), side, side,
                       {.x0 = 256, .y0 = 256, .x1 = 512, .y1 = 512, .colour = green});
    TextureManager::CopyFrameToTexture(target.get());
    TextureManager::CopyFrameToTexture(present.get(), 1, 0x80808080);
    show(target.get());
    show(present.get(), 200, 0);
    TextureManager::BindFrameBuffer(0, 0);
    EmitGsRegisters({{gs::TEST_1, gs::depthAlways},
                     {gs::PRIM, gs::sprite | gs::textured | gs::byUv},
                     {gs::UV, gs::uv(gs::fixed4(10), gs::fixed4(300))},
                     {gs::XYZ2, gs::xyz2(gs::fixed4(1800), gs::fixed4(2200), 0)},
                     {gs::XYZ2, gs::xyz2(gs::fixed4(1810), gs::fixed4(2210), 0)}});
    const Shot shot = shoot();
    EXPECT_EQ(shot.at(10, 10), tinted(red));
    EXPECT_EQ(shot.at(120, 120), tinted(white));
    EXPECT_EQ(shot.at(205, 5), 0u);
    EXPECT_EQ(shot.at(225, 25), green);
    EXPECT_EQ(shot.count(blue), 100);
}

TEST_F(TextureDrawing, ACopyOfTheFrameLeavesTheTexturesAlpha) {
    TextureManager::FillTexture(target.get(), 0x30000000);
    TextureManager::CopyFrameToTexture(target.get());
    showAlpha(target.get());
    EXPECT_EQ(shoot().at(10, 10), 0x303030u);
}

TEST_F(TextureDrawing, ACapturedFrameComesBackAsImageAndTexture) {
    const OwnedTexture before = plain(red | opaque, 16), after = plain(green | opaque, 16);
    drawQuarters(Display::DrawTarget());
    show(before.get(), 400, 400);
    auto image = std::make_unique<Image>(ImageFormat::BGRA8888, 96, 64);
    const OwnedTexture captured(Renderer::CaptureFrame(*image));
    ASSERT_TRUE(captured);
    EXPECT_EQ(image->GetPixel(90, 5), tinted(green) | opaque);
    EXPECT_EQ(image->GetPixel(76, 51), tinted(red) | opaque);
    image->Fill(0);
    image.reset();
    show(after.get(), 400, 400);  // the frame goes on, and so do its uploads
    EXPECT_EQ(shoot().at(405, 405), green);

    show(captured.get());
    const Shot shot = shoot();
    EXPECT_EQ(shot.at(5, 60), tinted(blue));
    EXPECT_EQ(shot.at(90, 60), tinted(white));

    Image narrow(ImageFormat::RGB888, 64, 64);
    EXPECT_EQ(Renderer::CaptureFrame(narrow), nullptr);
}

TEST_F(TextureDrawing, AnotherTargetCanBeCaptured) {
    const VramRegion corner{Display::DrawTarget().colour->start, 128 * 128 * 4, 128, 128};
    const RenderTarget inset(&corner);
    drawQuarters(inset);
    Image image(ImageFormat::RGBA8888, 128, 128);
    const OwnedTexture captured(Renderer::CaptureFrame(image, &inset));
    EXPECT_EQ(image.GetPixel(63, 64), tinted(blue) | opaque);
    EXPECT_EQ(image.GetPixel(64, 63), tinted(green) | opaque);
}

TEST_F(TextureDrawing, TexturesOfAnyWidthShowAllTheirTexels) {
    const struct {
        int width, bpp;
    } cases[] = {{65, 32}, {100, 32}, {200, 32}, {130, 8}, {192, 8}, {320, 8}, {192, 4}, {80, 4}};
    for (const auto& c : cases) {
        constexpr int height = 160;
        const auto index = [](int x, int y) { return u32(x / 2 * 7 + y * 3 + x / 64 + y / 32) % 8; };
        const auto colour = [](u32 i) { return (i + 1) * 0x0F1D07; };
        std::vector<u32> palette(256), texels(size_t(c.width * height));
        for (u32 i = 0; i < 8; i++)
            palette[i] = colour(i);
        for (int i = 0; i < c.width * height; i++) {
            const u32 texel = index(i % c.width, i / c.width);
            texels[i * c.bpp / 32] |= (c.bpp == 32 ? colour(texel) : texel) << i * c.bpp % 32;
        }
        const TextureDesc desc{.bpp = u8(c.bpp), .clutBpp = 32, .height = height, .width = u16(c.width)};
        const OwnedTexture texture(Renderer::textureManager->Pool().CreateTexture(
            desc, {.level = {texels.data()}, .clut = c.bpp < 32 ? palette.data() : nullptr}, sharp));
        const OwnedTexture next = plain(opaque);
        show(texture.get());
        Texture::Bind(next.get());
        const Shot shot = shoot();
        int wrong = 0;
        for (int i = 0; i < c.width * height; i++)
            wrong += shot.at(i % c.width, i / c.width) != colour(index(i % c.width, i / c.width));
        EXPECT_EQ(wrong, 0) << c.width << " texels of " << c.bpp << " bits";
    }
}

TEST_F(TextureDrawing, ASpriteGoesIntoATexturePastTheFirstContext) {
    const OwnedTexture sheet = numberedTexture(32);
    TextureManager::FillTexture(target.get(), opaque);
    DrawTextureSprite(target.get(), 128, 128, {20, 30, 28, 38, 4, 8, 12, 16, sheet.get()});
    show(target.get());
    const Shot shot = shoot();
    EXPECT_EQ(shot.drawn(), (Rectangle{20, 30, 27, 37}));
    EXPECT_EQ(shot.at(20, 30), numbered(4, 8));
    EXPECT_EQ(shot.at(27, 37), numbered(11, 15));
}

TEST_F(TextureDrawing, DirectQuadsAreWholeAndGiveTheViewItsScissorBack) {
    view->viewport.height = 100;
    RenderState::SetViewport(&view->viewport);
    const QuadRecord quad{5, 200, 133, 210, {0, 0, red, red}};
    DrawQuadsInStrips(Display::DrawTarget(), side, side, {&quad, 1}, false, nullptr);
    drawPlain(keep(gridPacket(1, 1, [](int x, int y) {
        return MeshCorner{.position = {f32(x) * 40 - 20, f32(y) * 40 - 20, 10}, .colour = blue | opaque};
    })));
    const Shot shot = shoot();
    EXPECT_EQ(shot.count(blue), side * 100);
    EXPECT_NEAR(shot.at(69, 205), 127, 1);
    EXPECT_NEAR(shot.at(132, 205), 253, 1);
}

}  // namespace
}  // namespace corvanta
