#include "render/textures/texture.h"

#include "core/thread.h"
#include "render/render_target.h"
#include "render/textures/mip_file.h"
#include "tests/support/console.h"
#include "tests/support/texture_fixture.h"

namespace corvanta {
namespace {

using Textures = TextureTest;

// Colours that differ by place, level and seed.
u8 texelAt(u32 x, u32 y, u32 level, u32 seed = 0) {
    return u8(x * 7 + y * 13 + x / 16 * y + level * 50 + seed);
}

std::vector<u32> paletteOf(int bpp) {
    std::vector<u32> colours(size_t(1) << bpp);
    for (u32 i = 0; i < colours.size(); i++)
        colours[i] = i | (i * 5 & 255) << 8 | (255 - i) << 16 | 0x80000000;
    return colours;
}

std::vector<u8> mip(u32 width, u32 height, int bpp, u32 levels = 1, u32 seed = 0) {
    std::vector<std::vector<u8>> texels(levels);
    for (u32 i = 0; i < levels; i++)
        for (u32 y = 0; y < height >> i; y++)
            for (u32 x = 0; x < width >> i; x++)
                texels[i].push_back(texelAt(x, y, i, seed) & ((1 << bpp) - 1));
    return WriteMip(int(width), int(height), bpp, paletteOf(bpp), texels);
}

std::vector<u32> coloursOf(u32 width, u32 height, int bpp, u32 level = 0, u32 seed = 0) {
    const std::vector<u32> palette = paletteOf(bpp);
    std::vector<u32> colours;
    for (u32 y = 0; y < height; y++)
        for (u32 x = 0; x < width; x++)
            colours.push_back(palette[texelAt(x, y, level, seed) & ((1 << bpp) - 1)]);
    return colours;
}

TEST_F(Textures, EveryLevelOfAFileIsDrawnAsItWasStored) {
    const struct {
        u32 width, height;
        int bpp;
        u32 levels;
    } cases[] = {
        {8, 8, 8, 1},    {16, 8, 8, 1},    {64, 64, 8, 4},   {128, 32, 8, 3},
        {32, 128, 8, 3}, {256, 256, 8, 6}, {512, 512, 8, 7}, {512, 128, 8, 5},
        {8, 8, 4, 1},    {32, 8, 4, 1},    {64, 64, 4, 4},   {128, 64, 4, 4},
        {64, 128, 4, 4}, {32, 256, 4, 3},  {512, 512, 4, 7}, {256, 64, 4, 4},
    };
    for (const auto& c : cases) {
        addFile("test.mip", mip(c.width, c.height, c.bpp, c.levels));
        for (u32 level = 0; level < c.levels; level++) {
            TextureSettings settings = plain;
            settings.lodBias = i32(level * 16);
            Texture* const t = textures->Load("test.mip", &settings);
            ASSERT_TRUE(t);
            EXPECT_FALSE(t->desc.translucent);
            const u32 width = c.width >> level, height = c.height >> level;
            Texture::Bind(t);
            draw(0, 0, width, height, level);
            Renderer::Flush();
            EXPECT_TRUE(pixels(0, 0, width, height) == coloursOf(width, height, c.bpp, level))
                << c.width << " x " << c.height << ", " << c.bpp << " bits, level " << level;
            textures->DeleteTexture(t);
            beginFrame();
        }
    }
}

std::string tga(u32 width, u32 height, u8 depth) {
    std::string file(18, '\0');
    file[2] = 2;
    file[12] = char(width), file[13] = char(width >> 8);
    file[14] = char(height), file[15] = char(height >> 8);
    file[16] = char(depth);
    file[17] = 0x20;
    for (u32 i = 0; i < width * height * depth / 8; i++)
        file.push_back(char(i * 31 + i / width));
    return file;
}

// The colour of a ".tga" file's pixel once it is drawn. A colour without alpha is opaque.
u32 colourIn(const std::string& file, u8 depth, u32 index) {
    const u8* const pixel = reinterpret_cast<const u8*>(file.data()) + 18 + index * depth / 8;
    if (depth != 16)
        return pixel[2] | pixel[1] << 8 | pixel[0] << 16 | u32(depth == 32 ? pixel[3] : 128) << 24;
    const u32 bits = pixel[0] | pixel[1] << 8;
    return (bits >> 10 & 31) << 3 | (bits >> 5 & 31) << 11 | (bits & 31) << 19 | 0x80000000;
}

TEST_F(Textures, PicturesOfEveryDepthShowTheirColours) {
    const struct {
        u32 width, height;
        u8 depth;
    } cases[] = {
        {16, 8, 32},  {64, 64, 24},   {128, 64, 16},
        {20, 10, 24}, {512, 256, 32},  // more than a single tag can send
    };
    for (const auto& c : cases) {
        const std::string file = tga(c.width, c.height, c.depth);
        addFile("test.tga", file);
        Texture* const t = textures->Load("test.tga", &plain);
        ASSERT_TRUE(t);
        EXPECT_EQ(t->desc.translucent, c.depth == 32);
        EXPECT_EQ(t->settings.magFilter, 1u) << "whatever was asked for";
        EXPECT_EQ(t->settings.lodMethod, 0u);
        EXPECT_EQ(t->PrepareUpload(), 8) << "it is prepared, and the image is gone";
        Texture::Bind(t);
        draw(0, 0, c.width, c.height);
        Renderer::Flush();
        std::vector<u32> expected;
        for (u32 i = 0; i < c.width * c.height; i++)
            expected.push_back(colourIn(file, c.depth, i));
        EXPECT_TRUE(pixels(0, 0, c.width, c.height) == expected) << int(c.depth) << " bits, " << c.width;
        textures->DeleteTexture(t);
        beginFrame();
    }
}

TEST_F(Textures, ShowTheCallersDataAsItIsWhenTheFrameIsDrawn) {
    TextureDesc desc;
    desc.width = desc.height = 8;
    desc.bpp = 32;
    std::vector<u32> texels(64);
    TextureData data;
    data.level[0] = texels.data();
    Texture* const own = textures->Pool().CreateTexture(desc, data, plain);

    // A texture whose packets a callback writes.
    const auto write = [](const ImageTexture& t, UploadList& to, void* argument) {
        Texture& source = *static_cast<Texture*>(argument);
        source.gsAddress = t.gsAddress;
        source.WriteUpload(to);
        source.gsAddress = Texture::notResident;
    };
    Texture* const called = textures->Pool().CreateTexture(desc, {}, plain, write, own);

    for (const u32 colour : {0x80112233u, 0x80445566u}) {
        for (Texture* t : {own, called}) {
            Texture::Bind(t);
            draw(t == own ? 0 : 8, 0, 8, 8);
        }
        std::fill(texels.begin(), texels.end(), colour);
        Renderer::Flush();
        EXPECT_EQ(pixels(0, 0, 8, 8), texels);
        EXPECT_EQ(pixels(8, 0, 8, 8), texels);
        beginFrame();
    }
}

// 8 x 8 texels of 8 bits, all of them 3, with a table of one colour.
struct PreparedFile {
    TextureDesc desc;
    u16 blockOffset[9] = {0, 1, 5};
    u8 levelBpp[7] = {8};
    std::array<u64, 9> bitbltbuf = {gs::bitbltbuf(0, 1, gs::T8), gs::bitbltbuf(1, 1, gs::CT32)};
    std::array<u32, 9> quadwords = {4 + 4, 4 + 64};
    std::vector<Quadword> chunks = std::vector<Quadword>(5 * 16 + 2 * 4);

    explicit PreparedFile(u32 colour) {
        desc.bpp = 8;
        desc.width = desc.height = 8;
        desc.sizeLog2 = 0x33;
        desc.clutBpp = 32;
        write(&chunks[0], 8, 4, 0x03030303);
        write(&chunks[8], 16, 64, colour);
    }
    void write(Quadword* to, u32 side, u32 data, u32 word) {
        to[0].half[0] = 0, to[0].half[1] = gs::TRXPOS;
        to[1].half[0] = gs::trxreg(side, side), to[1].half[1] = gs::TRXREG;
        to[2].half[0] = 0, to[2].half[1] = gs::TRXDIR;
        to[3].half[0] = gif::imageTag(data), to[3].half[1] = 0;
        std::fill_n(to + 4, data, Quadword{{word, word, word, word}});
    }
    std::string bytes() const {
        std::string file;
        const auto add = [&](const void* data, size_t size) {
            file.append(static_cast<const char*>(data), size);
        };
        add(&desc, 8);
        add(blockOffset, 18);
        add(levelBpp, 7);
        add(bitbltbuf.data(), 72);
        add(quadwords.data(), 36);
        add(chunks.data(), chunks.size() * 16);
        return file;
    }
};

TEST_F(Textures, APreparedPictureIsTakenBeforeAllOthers) {
    addFile("test.mip", mip(8, 8, 8));
    addFile("test.pct", PreparedFile(0x80123456).bytes());
    Texture* const t = textures->Load("test.mip", &plain);
    ASSERT_TRUE(t);
    Texture::Bind(t);
    draw(0, 0, 8, 8);
    Renderer::Flush();
    EXPECT_EQ(pixels(0, 0, 8, 8), std::vector<u32>(64, 0x80123456));
}

TEST_F(Textures, PreparedPicturesCanFollowEachOtherInAStream) {
    const std::string file = PreparedFile(0x80123456).bytes() + PreparedFile(0x80654321).bytes();
    InputMem stream(file.data(), int(file.size()));
    for (const u32 colour : {0x80123456, 0x80654321}) {
        Texture* const t = textures->CreateFromResource(stream);
        ASSERT_TRUE(t);
        Texture::Bind(t);
        draw(0, 0, 8, 8);
        Renderer::Flush();
        EXPECT_EQ(pixels(0, 0, 8, 8), std::vector<u32>(64, colour));
        beginFrame();
    }
    EXPECT_EQ(stream.remaining(), 0);
}

TEST_F(Textures, ShowWhatWasDrawnIntoTheirMemory) {
    VramRegion memory;
    memory.start = 0x300000;
    memory.width = 48;  // the last strip of a clear is a half one
    memory.height = 64;
    giveMemory(memory.start - targetBytes);
    RenderTarget target(&memory);
    target.context.Emit();
    target.Clear(0x112233);
    Renderer::Flush();

    beginFrame();
    TextureDesc desc;
    desc.width = 48;
    desc.height = 64;
    desc.bpp = 32;
    Texture::Bind(textures->Pool().CreateRenderTexture(desc, memory.start, plain));
    draw(64, 0, 48, 64);
    Renderer::Flush();
    EXPECT_EQ(pixels(64, 0, 48, 64), std::vector<u32>(48 * 64, 0x11112233));

    desc.width = desc.height = 1024;
    EXPECT_TRUE(textures->Pool().CreateRenderTexture(desc, 0, plain)) << "needs none of the textures' memory";
}

TEST_F(Textures, DamagedOrTooLargeFilesGiveNoTextureAndAreNamed) {
    PreparedFile deep(0), wide(0), outside(0), endless(0);
    deep.desc.maxLevel = 7;
    wide.desc.width = 2000;
    outside.quadwords[1] = 100;
    outside.chunks[8 + 3].half[0] = gif::imageTag(100 - 4);
    endless.chunks[3].half[0]++;  // would take the next texture's packets for its data
    const struct {
        const char *file, *asked;
        std::string bytes;
    } cases[] = {
        {"levels.pct", "levels.tga", deep.bytes()},
        {"width.pct", "width.mip", wide.bytes()},
        {"chunk.pct", "chunk.mip", outside.bytes()},
        {"tag.pct", "tag.mip", endless.bytes()},
        {"short.pct", "short.mip", PreparedFile(0).bytes().substr(0, 1000)},
        {"short.tga", "short.tga", tga(16, 16, 24).substr(0, 700)},
        {"large.tga", "large.tga", tga(1024, 512, 32)},
    };
    for (const auto& c : cases) {
        addFile(c.file, c.bytes);
        Console console;
        EXPECT_EQ(textures->Load(c.asked, &plain), nullptr) << c.file;
        EXPECT_NE(console.text().find(StringRef(c.asked).before(".")), std::string::npos) << c.file;
    }
    Console console;
    for (const char* name : {"absent.mip", "absent.tga", "absent", "absent.png"})
        EXPECT_EQ(textures->Load(name, &plain), nullptr) << name;
    EXPECT_EQ(console.text(), "");
    EXPECT_EQ(textures->Pool().Count(), 0u);
}

// The loading screen draws while the game makes its textures.
TEST_F(Textures, AreDrawnWhileAnotherThreadMakesOthers) {
    addFile("test.mip", mip(64, 64, 8, 4));
    struct Loader : Thread {
        explicit Loader(TextureManager& manager) : Thread(Priority::Level4), textures(manager) {}
        void Run() override {
            for (int i = 0; i < 200; i++) {
                Texture* const t = textures.Load("test.mip", &plain);
                textures.SetName(t, "loaded");
                GsRegisterPacket packet;
                packet.Begin();
                packet.Set(gs::FOGCOL, u64(i));
                packet.End();
                textures.DeleteTexture(t);
            }
        }
        TextureManager& textures;
    } loader(*textures);
    Texture* const shown = textures->Load("test.mip", &plain);
    textures->SetName(shown, "shown");
    loader.Start();
    do {
        Texture::Bind(shown);
        draw(0, 0, 64, 64);
        Renderer::Flush();
        EXPECT_TRUE(pixels(0, 0, 64, 64) == coloursOf(64, 64, 8));
        beginFrame();
    } while (loader.IsRunning());
    loader.Wait();
    EXPECT_EQ(textures->GetName(shown), "shown");
    EXPECT_EQ(textures->Pool().Count(), 1u);
}

TEST_F(Textures, HaveNamesUntilTheyAreReleased) {
    Texture* const t = textures->Create(64, 64, 32, &plain, true, true);
    EXPECT_TRUE(t->desc.translucent);
    EXPECT_EQ(textures->GetName(t), "Unknown");
    textures->SetName(t, "first");
    textures->SetName(t, "second");
    EXPECT_EQ(textures->GetName(t), "second");
    textures->Release(t);
    EXPECT_EQ(textures->GetName(t), "Unknown");
    EXPECT_EQ(textures->Pool().Count(), 0u);
    delete t;
}

TEST_F(Textures, LevelsTakeWholeBlocksAndDontOverlap) {
    const struct {
        const char* name;
        int width, height, bpp, levels;
        std::vector<u16> offsets;
    } cases[] = {
        {"large", 256, 256, 8, 1, {0, 256, 260}},
        {"smaller than a block", 4, 4, 4, 1, {0, 1, 2}},
        {"levels", 64, 64, 8, 3, {0, 16, 20, 21, 25}},
        {"blocks with gaps between them", 128, 32, 8, 1, {0, 24, 28}},
        {"a width of no whole page", 131, 960, 8, 1, {0, 939, 943}},
    };
    for (const auto& c : cases) {
        TextureDesc desc;
        desc.width = u16(c.width);
        desc.height = u16(c.height);
        desc.bpp = u8(c.bpp);
        desc.maxLevel = u8(c.levels - 1);
        desc.clutBpp = 32;
        const Texture* const t = textures->Pool().CreateTexture(desc, {}, plain);
        EXPECT_EQ(std::vector<u16>(t->blockOffset, t->blockOffset + c.levels + 2), c.offsets) << c.name;
    }
}

TEST_F(Textures, AreReadInRowsOfWholeUnits) {
    for (const auto& [width, units] : {std::pair(8, 1), {64, 1}, {65, 2}, {128, 2}, {200, 4}}) {
        const Texture* const t = textures->Create(width, 8, 32, &plain, false, false);
        EXPECT_EQ(gs::Tex0::width64.of(t->registers[2].half[0]), u32(units)) << width;
    }
}

// How TEX1 and the entry of the vector unit come out of the settings.
TEST_F(Textures, TheLevelFollowsTheViewUnlessItIsFixed) {
    const struct {
        const char* name;
        int levels;
        u32 method;
        i32 bias;
        i32 k, updatedK;  // sixteenths
        u32 entry;
    } cases[] = {
        {"one level", 1, 0, 0, 0, -45, 2},
        {"levels by distance", 3, 0, 0, 45, -45, 4},
        {"finer levels", 3, 0, -10, 5, -5, 4},
        {"a fixed level", 3, 1, 2, 2, 32, 2},
        {"a fixed negative level", 3, 1, -3, -3, -48, 2},
    };
    for (const auto& c : cases) {
        TextureDesc desc;
        desc.width = desc.height = 64;
        desc.bpp = 8;
        desc.maxLevel = u8(c.levels - 1);
        const TextureSettings settings{1, 5, 0, c.method, c.bias, 1};
        Texture* const t = textures->Pool().CreateTexture(desc, {}, settings);
        const u32 maxLevel = u32(c.levels - 1);
        EXPECT_EQ(t->registers[3].half[0],
                  gs::tex1(c.method, maxLevel, 1, 5, c.k) | gs::Tex1::findsPlaces.put(c.levels == 1))
            << c.name;
        EXPECT_EQ(t->registers[7].word[0], vif::mscal(c.entry)) << c.name;
        EXPECT_EQ(t->registers[6].half[0], gs::clamp(false, true, 63, 63)) << c.name;
        t->UpdateRegisters();
        EXPECT_EQ(t->registers[3].half[0], gs::tex1(true, maxLevel, 1, 5, c.updatedK)) << c.name;
        EXPECT_EQ(t->registers[7].word[0], vif::mscal(2)) << c.name;
    }
}

TEST_F(Textures, AreBoundInEitherDrawingContext) {
    addFile("test.mip", mip(64, 64, 8));
    Texture* const t = textures->Load("test.mip", &plain);
    run();
    for (const u32 context : {0u, 1u}) {
        TextureManager::EmitRegisters(nullptr, int(context));
        TextureManager::EmitRegisters(t, int(context));
        std::vector<Written> expected;
        for (int i = 2; i < 7; i++)
            expected.push_back({u32(t->registers[i].half[1]) + context, t->registers[i].half[0]});
        EXPECT_EQ(run(), expected);
    }
    EXPECT_NE(t->gsAddress, Texture::notResident);
}

}  // namespace
}  // namespace corvanta
