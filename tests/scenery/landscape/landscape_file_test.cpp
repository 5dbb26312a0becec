#include <gtest/gtest.h>

#include "sample/gen/image/prepared_texture.h"
#include "tests/scenery/landscape/small_landscape.h"
#include "tests/support/console.h"

namespace corvanta {
namespace {

class LandscapeFiles : public ::testing::Test {
protected:
    LandscapeFiles() {
        if (!Renderer::textureManager)
            Renderer::textureManager = new TextureManager;
        const std::vector<samplegen::Picture> levels{{8, 8}};
        parts.textures = {samplegen::preparedTexture(levels, samplegen::Palette(levels))};
    }

    SmallLandscape parts;
    LandscapeFile file;
};

TEST_F(LandscapeFiles, RefusesEveryIndexThatLeadsNowhere) {
    using Record = LandscapeDrawRecord;
    const struct {
        const char* fault;
        void (*spoil)(SmallLandscape&);
    } cases[] = {
        {"packet behind the data", [](SmallLandscape& l) { l.offsets[1] = 2; }},
        {"packet longer than the data", [](SmallLandscape& l) { l.packetData[1].word[0] += 1; }},
        {"no nodes", [](SmallLandscape& l) { l.nodes.clear(); }},
        {"child of 0", [](SmallLandscape& l) { l.nodes[0].children[3].first = 0; }},
        {"child behind the nodes", [](SmallLandscape& l) { l.nodes[0].children[3].SetNode(1); }},
        {"leaf without a row", [](SmallLandscape& l) { l.nodes[0].children[3].SetCluster(2); }},
        {"node that is its own child",
         [](SmallLandscape& l) {
             l.nodes[0].children[0].SetNode(1);
             l.nodes.push_back(l.nodes[0]);
         }},
        {"cluster without a column", [](SmallLandscape& l) { l.clusters.emplace_back(); }},
        {"more grid-only clusters than all", [](SmallLandscape& l) { l.pvsOnlyClusters = 3; }},
        {"members behind the last", [](SmallLandscape& l) { l.clusters[1].endMember = 3; }},
        {"members backwards", [](SmallLandscape& l) { l.clusters[0].firstMember = 2; }},
        {"member without a packet", [](SmallLandscape& l) { l.members[1].packet = 2; }},
        {"fifth detail class", [](SmallLandscape& l) { l.members[1].detail = 4; }},
        {"too many members", [](SmallLandscape& l) { l.members.resize(7681); }},
        {"damaged texture", [](SmallLandscape& l) { l.textures[0][4] = l.textures[0][5] = 0; }},
        {"record behind the packets", [](SmallLandscape& l) { l.records[0].end[3] = 3; }},
        {"record without a texture", [](SmallLandscape& l) { l.records[0] = {.texture = 1}; }},
        {"sixth highlight",
         [](SmallLandscape& l) {
             l.records[0] = {Record::Glossy, 5};
         }},
        {"crowd box without a block", [](SmallLandscape& l) { l.crowdBoxes.resize(1); }},
        {"list behind the records", [](SmallLandscape& l) { l.lists[8].end = 2; }},
    };
    ASSERT_TRUE(SmallLandscape::read(parts.bytes(), file));
    const Console quiet;
    for (const auto& [fault, spoil] : cases) {
        SmallLandscape spoilt = parts;
        spoil(spoilt);
        LandscapeFile refused;
        EXPECT_FALSE(SmallLandscape::read(spoilt.bytes(), refused)) << fault;
    }
}

TEST_F(LandscapeFiles, RefusesAFileThatIsCutAnywhere) {
    const std::string whole = parts.bytes();
    const Console quiet;
    for (size_t length = 0; length < whole.size(); length++) {
        LandscapeFile refused;
        EXPECT_FALSE(SmallLandscape::read(whole.substr(0, length), refused)) << length;
    }
}

TEST_F(LandscapeFiles, TheFirstVersionHasNoOverlayLists) {
    parts.version = 1;
    parts.lists[LL_RoadHighlights] = {0, 1};
    ASSERT_TRUE(SmallLandscape::read(parts.bytes(), file));
    EXPECT_EQ(file.lists[LL_Overlay].end, 0u);
    EXPECT_EQ(file.lists[LL_RoadHighlights].end, 1u);
}

TEST_F(LandscapeFiles, FindsOverlaysAtTheEndOfTheCutOutList) {
    using Record = LandscapeDrawRecord;
    parts.records = {{}, {Record::CutOut}, {}, {.flags = Record::secondOverlay}, {}};
    parts.lists = {{{0, 0}, {0, 0}, {0, 5}, {5, 5}, {5, 5}}};
    ASSERT_TRUE(SmallLandscape::read(parts.bytes(), file));
    const auto range = [&](LandscapeList list) {
        return std::pair(file.lists[list].first, file.lists[list].end);
    };
    EXPECT_EQ(range(LL_CutOut), std::pair(0u, 1u));
    EXPECT_EQ(range(LL_Overlay), std::pair(1u, 3u));
    EXPECT_EQ(range(LL_SecondOverlay), std::pair(3u, 5u));
}

TEST_F(LandscapeFiles, TheCameraIsInTheNearestBoxAndOfEqualOnesInTheFirst) {
    ASSERT_TRUE(SmallLandscape::read(parts.bytes(), file));
    EXPECT_EQ(file.FindCell({-5, 5, 5}), 0u);
    EXPECT_EQ(file.FindCell({5, 5, 5}), 1u);
    EXPECT_EQ(file.FindCell({500, -80, 5}), 1u);
    EXPECT_EQ(file.FindCell({0, 5, 5}), 0u);
}

}  // namespace
}  // namespace corvanta
