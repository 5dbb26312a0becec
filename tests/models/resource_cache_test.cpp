#include "models/resource_cache.h"

#include "render/textures/mip_file.h"
#include "tests/support/console.h"
#include "tests/support/texture_fixture.h"

namespace corvanta {
namespace {

using ResourceCacheTest = TextureTest;

std::vector<u8> picture(int width, int height, int levels) {
    std::vector<std::vector<u8>> texels;
    for (int i = 0; i < levels; i++)
        texels.emplace_back(size_t(width >> i) * (height >> i));
    return WriteMip(width, height, 8, {0x80808080}, texels);
}

TEST_F(ResourceCacheTest, ATextureIsLoadedOnceAndLivesUntilItsLastReference) {
    addFile("rim.mip", picture(16, 16, 1));
    EXPECT_EQ(ResourceCache::FindByName("rim.mip"), nullptr);
    Texture* const rim = ResourceCache::Add("rim.mip", false);
    ASSERT_TRUE(rim);
    EXPECT_EQ(ResourceCache::Add("RIM.mip", false), rim);
    EXPECT_EQ(textures->Pool().Count(), 1u);
    EXPECT_EQ(textures->GetName(rim), "rim.mip");

    ResourceCache::Remove(nullptr);
    ResourceCache::Remove(rim);
    EXPECT_EQ(ResourceCache::FindByName("rim.mip"), rim);
    ResourceCache::Remove(rim);
    EXPECT_EQ(ResourceCache::FindByName("rim.mip"), nullptr);
    EXPECT_EQ(textures->Pool().Count(), 0u);
}

TEST_F(ResourceCacheTest, LargePicturesAreReduced) {
    const struct {
        int width, height;
        bool reduce;
        int expected;
    } cases[] = {{256, 256, true, 128}, {256, 256, false, 256}, {256, 128, true, 256}, {128, 128, true, 128}};
    for (const auto& c : cases) {
        SCOPED_TRACE(::testing::Message() << c.width << " x " << c.height << (c.reduce ? " reduced" : ""));
        addFile("large.mip", picture(c.width, c.height, 3));
        Texture* const t = ResourceCache::Add("large.mip", c.reduce);
        ASSERT_TRUE(t);
        EXPECT_EQ(t->desc.width, c.expected);
        EXPECT_EQ(t->desc.maxLevel, c.expected < c.width ? 1 : 2);
        ResourceCache::Remove(t);
    }
}

TEST_F(ResourceCacheTest, AMissingPictureIsTriedAgain) {
    EXPECT_EQ(printed([] { EXPECT_EQ(ResourceCache::Add("late.mip", false), nullptr); }),
              "late.mip is missing\n");
    addFile("late.mip", picture(16, 16, 1));
    Texture* const late = ResourceCache::Add("late.mip", false);
    EXPECT_TRUE(late);
    ResourceCache::Remove(late);
}

}  // namespace
}  // namespace corvanta
