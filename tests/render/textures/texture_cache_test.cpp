#include "render/textures/texture_cache.h"

#include "render/display.h"
#include "render/textures/mip_file.h"
#include "tests/support/texture_fixture.h"

namespace corvanta {
namespace {

class TextureCaches : public TextureTest {
protected:
    // 64 x 64 texels of one colour: 20 blocks with the table.
    Texture* ofOneColour(u32 colour) {
        addFile("test.mip", WriteMip(64, 64, 8, std::vector<u32>(256, colour), {std::vector<u8>(4096)}));
        return textures->Load("test.mip", &plain);
    }
    Texture* empty(int width, int height, bool pageAligned) {
        return textures->Create(width, height, 8, &plain, pageAligned, false);
    }
    static constexpr u32 textureBytes = 20 * 256;

    static u32 transfers() {
        u32 count = 0;
        for (const platform::testing::RegisterWrite& write : platform::testing::gsRegisters())
            count += write.number == gs::TRXDIR;
        return count;
    }
};

TEST_F(TextureCaches, ShareTheirMemoryInWholeBlocks) {
    auto region = std::make_unique<VramRegion>();
    region->start = 0x1A0180;
    region->size = 0x100000;
    textures->SetMemory(std::move(region));
    Texture* const first = empty(16, 16, false);
    Texture* const aligned = empty(64, 64, true);
    Texture* const large = empty(512, 512, false);
    Texture* const other = empty(512, 512, false);
    for (Texture* t : {first, aligned, large})
        Texture::Bind(t);
    EXPECT_EQ(first->gsAddress, 0x1A0200u);
    EXPECT_EQ(aligned->gsAddress, 0x1A2000u);
    EXPECT_EQ(large->gsAddress, aligned->gsAddress + aligned->SizeInBlocks() * 256);
    Texture::Bind(other);
    EXPECT_EQ(other->gsAddress, 0x220200u);
    EXPECT_EQ(first->gsAddress, Texture::notResident);
}

TEST_F(TextureCaches, ShowMoreTexturesThanTheyHold) {
    constexpr u32 count = 60, perHalf = 7;
    giveMemory(perHalf * 2 * textureBytes);
    std::vector<Texture*> all;
    for (u32 i = 0; i < count; i++)
        all.push_back(ofOneColour(0x80000000 | i * 4));

    for (int frame = 0; frame < 3; frame++) {
        transfers();
        const u32 decoded = platform::testing::textureCounts().decoded;
        for (u32 i = 0; i < count; i++) {
            if (i % 2) {
                SpadStream stream(0, 4096);
                Texture::BindToStream(all[i], stream);
            } else {
                Texture::Bind(all[i]);
            }
            draw(i % 8 * 64, i / 8 * 64, 64, 64);
        }
        Renderer::Flush();
        EXPECT_EQ(transfers(), 2 * count);  // each texture and its table
        EXPECT_EQ(platform::testing::textureCounts().decoded - decoded, frame == 0 ? count : 0);
        for (u32 i = 0; i < count; i++)
            EXPECT_TRUE(pixels(i % 8 * 64, i / 8 * 64, 64, 64) == std::vector<u32>(4096, 0x80000000 | i * 4))
                << "texture " << i << " of frame " << frame;
        beginFrame();
    }
}

TEST_F(TextureCaches, BindingAResidentTextureCostsEightQuadwordsAndNoUpload) {
    Texture* const t = ofOneColour(0x80112233);
    Texture::Bind(t);
    const Quadword* const before = MasterChain::write;
    for (int i = 0; i < 10; i++)
        Texture::Bind(t);
    EXPECT_EQ(MasterChain::write - before, 80);
    Texture::Bind(nullptr);
    textures->Cache().MakeResidentList({nullptr, t});
    EXPECT_EQ(MasterChain::write - before, 80);
    Renderer::Flush();
    EXPECT_EQ(transfers(), 2u);
}

TEST_F(TextureCaches, KeepTheTexturesOfAListTogether) {
    giveMemory(3 * 2 * textureBytes);
    Texture* const a = ofOneColour(0x80000001);
    Texture* const b = ofOneColour(0x80000002);
    Texture* const c = ofOneColour(0x80000003);
    Texture* const d = ofOneColour(0x80000004);
    for (Texture* t : {a, b, c})
        Texture::Bind(t);
    textures->Cache().MakeResidentList({c, d});
    EXPECT_EQ(a->gsAddress, Texture::notResident);
    for (Texture* t : {c, d}) {
        EXPECT_NE(t->gsAddress, Texture::notResident);
        Texture::Bind(t);
        draw(t == c ? 0 : 64, 0, 64, 64);
    }
    Renderer::Flush();
    EXPECT_EQ(pixels(0, 0, 1, 1)[0], 0x80000003);
    EXPECT_EQ(pixels(64, 0, 1, 1)[0], 0x80000004);
}

TEST_F(TextureCaches, DontUploadWhatIsGone) {
    Texture* const kept = ofOneColour(0x80000001);
    Texture* const released = ofOneColour(0x80000002);
    for (Texture* t : {kept, released})
        Texture::Bind(t);
    textures->Release(released);
    EXPECT_EQ(released->gsAddress, Texture::notResident);
    EXPECT_EQ(textures->Cache().QueuedTextures(), 1u);
    delete kept;
    EXPECT_EQ(textures->Cache().QueuedTextures(), 0u);
    transfers();
    Renderer::Flush();
    EXPECT_EQ(transfers(), 0u);
}

// Before a screen is deleted in mid-frame, what was drawn so far is sent.
TEST_F(TextureCaches, GoOnAfterAFrameWasSentInTwoParts) {
    Texture* const early = ofOneColour(0x80000001);
    Texture* const late = ofOneColour(0x80000002);
    Display::BeginFrame(false);
    for (Texture* t : {early, late}) {
        Texture::Bind(t);
        draw(t == early ? 0 : 64, 0, 64, 64);
        Renderer::Flush();
    }
    EXPECT_EQ(pixels(0, 0, 1, 1)[0], 0x80000001);
    EXPECT_EQ(pixels(64, 0, 1, 1)[0], 0x80000002);
}

// Uploads that were asked for within a frame are sent by two marks, and later ones by theirs.
TEST_F(TextureCaches, CanBeFlushedWithinAFrame) {
    Texture* const early = ofOneColour(0x80000001);
    Texture* const late = ofOneColour(0x80000002);
    Texture::Bind(early);
    draw(0, 0, 64, 64);
    Renderer::FlushTextureUploads();
    Renderer::EndTextureFlush();
    for (Texture* t : {late, early}) {
        Texture::Bind(t);
        draw(t == late ? 64 : 128, 0, 64, 64);
    }
    Renderer::Flush();
    for (u32 i = 0; i < 3; i++)
        EXPECT_EQ(pixels(64 * i, 0, 1, 1)[0], i == 1 ? 0x80000002 : 0x80000001) << i;
}

}  // namespace
}  // namespace corvanta
