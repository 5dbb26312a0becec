#include "platform/gfx/gs_texture.h"
#include "platform/gfx/colour_table.h"

#include <gtest/gtest.h>

#include <bit>

#include "platform/gfx/raster/raster.h"
#include "platform/gfx/texture_decoder.h"
#include "platform/testing.h"
#include "tests/support/drawing_transfer.h"
#include "tests/support/raster_scene.h"

namespace platform {
namespace {

using testing::Rectangle;

// The texture registers in plain numbers.
struct TextureState {
    gs::DrawState state;

    TextureState(u32 format, u32 block, u32 width64, u32 width, u32 height) {
        state.context.tex0 =
            gs::tex0(block, width64, format, u32(std::countr_zero(width)), u32(std::countr_zero(height)), 0);
    }
    explicit TextureState(const Rectangle& from)
        : TextureState(from.format, from.block, from.width64, from.width, from.height) {}

    void setColours(u32 block, u32 format, u32 load = 1) {
        state.context.tex0 =
            state.context.tex0 % (u64(1) << 37) | u64(block) << 37 | u64(format) << 51 | u64(load) << 61;
        gs::loadColourTable(state.context.tex0);
    }
    const gs::DecodedTexture* acquire(gs::TexelRectangle reached = {0, 0, 0, 0}) const {
        return gs::acquireTexture(state, reached);
    }
    u32 texel(u32 x, u32 y, u32 level = 0) const { return acquire({x, y, x, y})->level[level].texel(x, y); }
};

u32 decodings(const TextureState& texture) {
    const u32 before = testing::textureCounts().decoded;
    texture.acquire();
    return testing::textureCounts().decoded - before;
}

TEST(GsTexture, ColoursFollowFormatAndAlphaRegister) {
    constexpr u64 alphas = 0x40 | u64(0x80) << 32, alphasOrNothing = alphas | 0x8000;
    const struct {
        const char* name;
        u32 format, pixel;
        u64 texa;
        u32 expected;
    } cases[] = {
        {"32 bits as stored", gs::CT32, 0x11223344, alphas, 0x11223344},
        {"24 bits take the first alpha", gs::CT24, 0x11223344, alphas, 0x40223344},
        {"black of 24 bits is kept", gs::CT24, 0x11000000, alphas, 0x40000000},
        {"black of 24 bits is seen through", gs::CT24, 0x11000000, alphasOrNothing, 0},
        {"16 bits, bit 15 clear", gs::CT16, 0x7FFF, alphas, 0x40F8F8F8},
        {"16 bits, bit 15 set", gs::CT16S, 0x801F, alphas, 0x800000F8},
        {"black of 16 bits is seen through", gs::CT16, 0, alphasOrNothing, 0},
        {"black with bit 15 isn't", gs::CT16, 0x8000, alphasOrNothing, 0x80000000},
    };
    for (const auto& c : cases) {
        const Rectangle place = {c.format, 0, 1, 0, 0, 64, 64};
        std::vector<u8> data(place.bytes());
        const u32 size = gs::pageLayout(c.format)->used / 8;
        std::memcpy(&data[(5 * 64 + 3) * size], &c.pixel, size);
        testing::upload(place, data.data());
        TextureState texture(place);
        texture.state.texa = c.texa;
        EXPECT_EQ(texture.texel(3, 5), c.expected) << c.name;
    }
}

TEST(GsTexture, IndexedPicturesTakeTheirColoursFromTheTable) {
    const struct {
        u32 format, width, height, colours;  // the table's format
    } cases[] = {{gs::T8, 128, 64, gs::CT32},  {gs::T8, 8, 8, gs::CT16},    {gs::T4, 64, 128, gs::CT32},
                 {gs::T4, 32, 16, gs::CT16S},  {gs::T8H, 64, 32, gs::CT32}, {gs::T4HL, 64, 32, gs::CT32},
                 {gs::T4HH, 64, 32, gs::CT32}, {gs::T8, 512, 512, gs::CT32}};
    u32 seed = 0;
    for (const auto& c : cases) {
        const Rectangle picture = {c.format, 64, (c.width + 63) / 64, 0, 0, c.width, c.height};
        const bool wide = gs::pageLayout(c.format)->used == 8;
        const Rectangle table = {c.colours, 3, 1, 0, 0, wide ? 16u : 8u, wide ? 16u : 2u};
        const std::vector<u8> indices = testing::randomBytes(picture.bytes(), ++seed);
        const std::vector<u8> colours = testing::randomBytes(table.bytes(), ++seed);
        testing::upload(picture, indices.data());
        testing::upload(table, colours.data());
        TextureState texture(picture);
        texture.state.texa = 0x20 | u64(0x60) << 32;
        texture.setColours(table.block, c.colours);
        u32 wrong = 0;
        for (u32 i = 0; i < c.width * c.height; i++) {
            u32 entry = wide ? indices[i] : indices[i / 2] >> i % 2 * 4 & 15;
            if (wide)  // entries 8 to 15 and 16 to 23 of each 32 are stored in each other's place
                entry = (entry & ~24u) | (entry & 8) << 1 | (entry & 16) >> 1;
            u32 expected = 0;
            if (c.colours == gs::CT32) {
                std::memcpy(&expected, &colours[entry * 4], 4);
            } else {
                const u32 stored = colours[entry * 2] | colours[entry * 2 + 1] << 8;
                expected = (stored & 31) << 3 | (stored >> 5 & 31) << 11 | (stored >> 10 & 31) << 19 |
                           (stored >> 15 ? 0x60000000 : 0x20000000);
            }
            wrong += texture.texel(i % c.width, i / c.width) != expected;
        }
        EXPECT_EQ(wrong, 0u) << "format 0x" << std::hex << c.format << ", table 0x" << c.colours;
        if (c.colours != gs::CT32) {
            texture.state.texa = 0x50 | u64(0x50) << 32;
            EXPECT_EQ(texture.texel(0, 0) >> 24, 0x50u);
        }
    }
}

// Most are decoded many pixels at a time.
TEST(GsTexture, PartsHaveTheTexelsThatTheirPixelsHaveAlone) {
    constexpr u64 texa = 0x8040 | u64(0x80) << 32;
    testing::upload({gs::CT32, 0, 1, 0, 0, 16, 16}, testing::randomBytes(1024, 1).data());
    TextureState(gs::T8, 0, 1, 16, 16).setColours(0, gs::CT32);
    const std::vector<u8> pixels = testing::randomBytes(128 * 64 * 4, 2);
    testing::upload({gs::CT32, 64, 2, 0, 0, 128, 64}, pixels.data());
    const struct {
        u32 x, y, width, height;
    } parts[] = {{0, 0, 128, 64}, {32, 4, 64, 12}, {32, 2, 32, 4},
                 {3, 5, 50, 21},  {0, 0, 8, 8},    {9, 3, 2, 1}};
    for (const u32 format : testing::formats) {
        const gs::Buffer buffer(*gs::pageLayout(format), 64, 2);
        for (const auto& part : parts) {
            std::vector<u32> texels(part.width * part.height), alone(texels.size());
            gs::decodeTexels(buffer, texa, part.x, part.y, part.width, part.height, texels.data(),
                             part.width);
            for (u32 i = 0; i < alone.size(); i++)
                gs::decodeTexels(buffer, texa, part.x + i % part.width, part.y + i / part.width, 1, 1,
                                 &alone[i], 1);
            EXPECT_EQ(texels, alone) << "format 0x" << std::hex << format << std::dec << " at (" << part.x
                                     << ", " << part.y << ")";
        }
    }
}

TEST(GsTexture, AColourTableRewrittenInPlaceShows) {
    const Rectangle picture = {gs::T4, 64, 2, 0, 0, 128, 128}, table = {gs::CT32, 0, 1, 0, 0, 8, 2};
    std::vector<u32> colours(16, 0x80112233);
    for (const u32 load : {1u, 4u, 5u}) {
        testing::upload(picture, std::vector<u8>(picture.bytes()).data());
        testing::upload(table, colours.data());
        TextureState texture(picture);
        texture.setColours(0, gs::CT32, load);
        EXPECT_EQ(texture.texel(0, 0), colours[0]) << "load " << load;

        colours[0]++;
        testing::upload(table, colours.data());
        texture.setColours(0, gs::CT32, 0);
        EXPECT_EQ(texture.texel(0, 0), colours[0] - 1) << "not loaded after load " << load;
        texture.setColours(0, gs::CT32, load);
        EXPECT_EQ(texture.texel(0, 0), colours[0]) << "load " << load;
    }
}

TEST(GsTexture, EqualContentsAreDecodedOnce) {
    Rectangle place = {gs::CT32, 64, 2, 0, 0, 128, 64};
    std::vector<u8> data = testing::randomBytes(place.bytes(), 1);
    testing::upload(place, data.data());
    EXPECT_EQ(decodings(TextureState(place)), 1u);
    testing::upload(place, data.data(), 100);
    EXPECT_EQ(decodings(TextureState(place)), 0u);
    place.block = 1001;
    testing::upload(place, data.data());
    EXPECT_EQ(decodings(TextureState(place)), 0u);
    data.back() ^= 1;
    testing::upload(place, data.data());
    EXPECT_EQ(decodings(TextureState(place)), 1u);
    EXPECT_EQ(TextureState(place).texel(127, 63) >> 24, data.back());
}

TEST(GsTexture, ReducedLevelsHaveTheirOwnPlaces) {
    TextureState texture(gs::CT32, 0, 1, 16, 16);
    texture.state.context.tex1 = 4 << 2 | 5 << 6;  // levels up to 4, mixed
    u64* const places[] = {nullptr, &texture.state.context.miptbp1, &texture.state.context.miptbp2};
    for (u32 level = 0; level <= 4; level++) {
        const u32 size = 16 >> level, block = level * 10;
        testing::upload({gs::CT32, block, 1, 0, 0, size, size},
                        std::vector<u32>(size * size, level + 1).data());
        if (level > 0)
            *places[(level + 2) / 3] |= (u64(block) | 1 << 14) << (level - 1) % 3 * 20;
    }
    EXPECT_EQ(texture.acquire()->levels, 5u);
    for (u32 level = 0; level <= 4; level++)
        EXPECT_EQ(texture.texel((16 >> level) - 1, 0, level), level + 1);

    // The last levels fill a part of their blocks, and the rest belongs to others.
    testing::upload({gs::CT32, 40, 1, 4, 4, 2, 2}, std::vector<u32>(4, 99).data());
    EXPECT_EQ(decodings(texture), 0u);

    texture.state.context.tex1 |= 1 | u64(0xFD3) << 32;  // fixed to less than 0
    EXPECT_EQ(texture.acquire()->levels, 1u);
}

TEST(GsTexture, OfALargeDrawnPictureOnlyReachedPagesAreDecoded) {
    const Rectangle frame = {gs::CT32, 0, 8, 0, 0, 512, 512};
    std::vector<u32> pixels(512 * 512);
    const TextureState texture(frame);
    size_t kept = 0;
    for (u32 round = 0; round < 8; round++) {
        const gs::DecodedTexture* passes[3];
        for (u32 i = 0; i < 3; i++) {
            pixels[100 * 512 + 200] = round * 3 + i;
            testing::upload(frame, pixels.data());
            gs::stampDrawn(0, 4096);
            passes[i] = texture.acquire({190, 90, 210, 110});
            EXPECT_EQ(passes[i]->decoded.x0, 128u);
            EXPECT_EQ(passes[i]->decoded.y1, 127u);
        }
        for (u32 i = 0; i < 3; i++) {
            EXPECT_EQ(passes[i]->level[0].texel(200, 100), round * 3 + i);
        }
        gs::releaseTextures();
        if (round == 0)
            kept = testing::textureCounts().keptBytes;
    }
    EXPECT_EQ(testing::textureCounts().keptBytes, kept);
}

TEST(GsTexture, TexturesInUseAreKeptWhateverTheirSize) {
    const Rectangle place = {gs::CT32, 0, 16, 0, 0, 1024, 1024};
    HostVector<u32> pixels(1024 * 1024);
    const TextureState texture(place);
    std::vector<const gs::DecodedTexture*> inUse;
    for (u32 i = 0; i < 60; i++) {
        pixels[5] = i;
        testing::upload(place, pixels.data());
        inUse.push_back(texture.acquire());
    }
    for (u32 i = 0; i < 60; i++)
        EXPECT_EQ(inUse[i]->level[0].texel(5, 0), i);
    gs::releaseTextures();
    pixels[5] = 60;
    testing::upload(place, pixels.data());
    texture.acquire();
    EXPECT_LE(testing::textureCounts().keptBytes, size_t(192) << 20);
    pixels[5] = 59;  // among those used last
    testing::upload(place, pixels.data());
    EXPECT_EQ(decodings(texture), 0u);
}

TEST(GsTexture, APrimitiveSeesWhatWasDrawnIntoItsTexture) {
    for (const u32 sizeLog2 : {8u, 9u}) {
        testing::Scene scene;
        scene.rectangle(0, 0, 8, 8, 0x80112233);
        scene.state.context.tex0 = 8 << 14 | sizeLog2 << 26 | u64(sizeLog2) << 30 | u64(3) << 34;
        scene.setPrim(0x110);
        for (u32 i = 0; i < 20; i++) {  // each square from the one before
            gs::Vertex corners[2] = {testing::Scene::vertex(i32(i + 1) * 128, 0, 0),
                                     testing::Scene::vertex(i32(i + 2) * 128, 128, 0)};
            corners[0].u = u16(i * 128 + 8), corners[0].v = 8;
            corners[1].u = u16(i * 128 + 136), corners[1].v = 136;
            raster::draw(scene.state, raster::Primitive::Sprite, corners);
        }
        EXPECT_EQ(scene.pixel(20 * 8 + 4, 4), 0x80112233u) << (1 << sizeLog2);
    }
}

TEST(GsTexture, IsWhatWasLastDrawnOrUploadedThere) {
    testing::Scene scene;
    constexpr u32 page = 256, tablePage = 300;
    const gs::Context onScreen = scene.state.context;
    const auto fill = [&](u32 to, u32 colour) {  // 64 x 32 pixels of another buffer
        scene.state.context.frame = gs::frame(to, 1, gs::CT32);
        scene.state.context.zbuf = gs::zbufMasked;
        scene.setPrim(0);
        scene.rectangle(0, 0, 64, 32, colour);
        scene.state.context = onScreen;
    };
    const auto show = [&](i32 x, u64 tex0) {
        scene.state.context.tex0 = tex0;
        gs::loadColourTable(tex0);
        scene.setPrim(0x110);
        scene.rectangle(x, 0, x + 1, 1, 0x80808080);
    };
    const u64 picture = gs::tex0(page * 32, 1, gs::CT32, 6, 5, 1);
    const u64 indexed = gs::tex0(page * 32, 2, gs::T8, 6, 5, 1) | gs::tex0Table(tablePage * 32, gs::CT32);
    fill(page, 0x80000001);
    show(0, picture);
    fill(page, 0x80000002);
    show(1, picture);
    fill(page, 0x80000003);
    testing::upload({gs::CT32, page * 32, 1, 0, 0, 64, 32}, std::vector<u32>(64 * 32, 0x80000004).data());
    show(2, picture);
    fill(tablePage, 0x80000005);
    show(3, indexed);
    fill(tablePage, 0x80000006);
    show(4, indexed);
    for (u32 i = 0; i < 5; i++)
        EXPECT_EQ(scene.pixel(i, 0), std::vector<u32>({1, 2, 4, 5, 6})[i] | 0x80000000);
}

// A full-screen effect reads the depth buffer page by page as indexed pictures of 1024 x 1024 and turns one
// byte of each depth into the pixel's alpha.
TEST(GsTexture, DepthIsReadAsAPicture) {
    testing::Scene scene(gs::CT32, 8, gs::Z32, 0x00336699);
    constexpr u32 depthBlock = 128 * 32, tableBlock = 16000;
    const std::vector<u8> depth = testing::randomBytes(512 * 512 * 4, 1);
    std::vector<u32> colours(256);
    for (u32 i = 0; i < 256; i++)  // entries 8 to 15 and 16 to 23 of each 32 are stored in each other's place
        colours[(i & ~24u) | (i & 8) << 1 | (i & 16) >> 1] = (i * 77 & 255) << 24;
    testing::upload({gs::Z32, depthBlock, 8, 0, 0, 512, 512}, depth.data());
    testing::upload({gs::CT32, tableBlock, 1, 0, 0, 16, 16}, colours.data());
    gs::stampDrawn(depthBlock, 4096);

    gs::Context& context = scene.state.context;
    context.clamp = 0x20F73;       // U: bit 3 set, only bits 0 to 2 and 4 to 7 kept
    context.tex1 = 0x60;           // linear
    context.zbuf |= u64(1) << 32;  // not written
    context.alpha = 0x800000006A;  // colours stay
    const auto draw = [&](u32 u, u32 v, u32 width, u32 x, u32 y) {
        gs::Vertex corners[2] = {
            testing::Scene::vertex(i32(16384 + x * 16), i32(16384 + y * 16), 0),
            testing::Scene::vertex(i32(16384 + (x + width) * 16), i32(16416 + y * 16), 0x80808080)};
        corners[0].u = u16(u * 16 + 8), corners[0].v = u16(v * 16 + 8);
        corners[1].u = u16((u + width) * 16 + 8), corners[1].v = u16(v * 16 + 40);
        raster::draw(scene.state, raster::Primitive::Sprite, corners);
    };
    const testing::TextureCounts before = testing::textureCounts();
    for (u32 page = 0; page < 128; page++) {
        context.tex0 = (depthBlock + page * 32) | 0x6A9308000 | u64(tableBlock) << 37 | u64(page == 0) << 61;
        context.xyoffset = (16384 - page % 8 * 1024) | u64(16384 - page / 8 * 512) << 32;
        gs::loadColourTable(context.tex0);
        scene.setPrim(0x156);
        for (u32 row = 0; row < 32; row += 4) {
            for (u32 i = 0; i < 4; i++)
                draw(8 + 32 * i, 2 * row, 16, (16 * i + 32) % 64, (row + 16) % 32);
            for (u32 i = 0; i < 8; i++)
                draw(4 + 16 * i, 2 * (row + 2), 8, (8 * i + 32) % 64, (row + 18) % 32);
        }
    }
    u32 wrong = 0;
    for (u32 i = 0; i < 512 * 512; i++)
        wrong += scene.pixel(i % 512, i / 512) != (0x00336699 | (depth[i * 4 + 2] * 77u & 255) << 24);
    EXPECT_EQ(wrong, 0u);
    EXPECT_EQ(testing::textureCounts().decoded - before.decoded, 128u);
    EXPECT_LT(testing::textureCounts().keptBytes, before.keptBytes + (12 << 20));
}

}  // namespace
}  // namespace platform
