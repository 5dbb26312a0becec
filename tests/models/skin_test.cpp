#include <gtest/gtest.h>

#include <cstring>

#include "models/foot_shadows.h"
#include "models/model_drawing.h"
#include "render/textures/mip_file.h"
#include "render/textures/texture_manager.h"

#include "sample/gen/people/figure.h"
#include "sample/gen/people/props.h"
#include "sample/gen/people/skin_files.h"
#include "tests/support/console.h"
#include "tests/support/drawing_fixture.h"
#include "tests/support/text_files.h"

namespace corvanta {
namespace {

using namespace samplegen::people;

std::string mipOf(u32 colour) {
    const std::vector<u8> bytes =
        WriteMip(8, 8, 8, std::vector<u32>(256, colour | 0x80000000), {std::vector<u8>(64)});
    return {bytes.begin(), bytes.end()};
}

class Skins : public DrawingTest {
protected:
    Skins() {
        LightSet::global.ambient = {1, 1, 1, 1};
        LightSet::global.AddLight(&lamp);
    }

    // A square of a metre, 64 pixels in the picture.
    static Shape rigidSquare(const Finish& finish, f32 x = 0) {
        return {{}, {{"root", panel(1, 1, finish, placed({x, 0, 0}))}}};
    }
    static Shape skinSquare(const Finish& finish, f32 x = 0) {
        return {{panel(1, 1, finish, placed({x, 0, 0}))}, {}};
    }

    template <class Kind = AnimatedModel>
    static std::unique_ptr<Kind> load(const char* skin, const char* skeleton = "a\\b\\one.skel") {
        auto model = std::make_unique<Kind>();
        model->SetSkeleton(skeleton);
        model->Load(skin);
        model->SetRootMatrix(placed({0, 0, 4}));
        return model;
    }
    Shot shotOf(PosedModel& model) {
        SceneModel::UpdateAndDraw(model);
        return shoot();
    }
    // Which of red, green and blue the middle of the picture has.
    static u32 hueOf(const Shot& shot, int x = side / 2) {
        u32 hue = 0;
        for (const u32 channel : {red, green, blue})
            hue |= (shot.at(x, side / 2) & channel) > channel / 16 ? channel : 0;
        return hue;
    }

    const Rig one = Rig::OfOneBone(), rig = figureRig({});
    const TextFiles common{{"a\\mip\\red.mip", mipOf(red)},       {"a\\mip\\green.mip", mipOf(green)},
                           {"a\\mip\\blue.mip", mipOf(blue)},     {"skins\\mip\\shadow.mip", mipOf(white)},
                           {"a\\b\\one.skel", skeletonFile(one)}, {"a\\b\\figure.skel", skeletonFile(rig)}};
    const Figure helmeted{
        .top = Figure::Top::Helmet, .torso = "red", .arms = "green", .legs = "blue", .head = "green"};
    Light lamp{{0, 0, 1, 0}, 0};
    SkinResourceManager manager{Renderer::textureManager};
};

TEST_F(Skins, AFigureLooksTheSameFromBothFormsInBothClasses) {
    LightSet::global.ambient = {0.3f, 0.3f, 0.3f, 1};
    lamp.SetColour(0xA0A0A0);
    const Shape shape = figureShape(helmeted, Detail::Near);
    const TextFiles files{{"a\\b\\plain", shapeFile(rig, shape)},
                          {"a\\b\\plainps2", ""},
                          {"a\\b\\olderps2", packedForSkinnedModel(rig, shape, "a\\mip")},
                          {"a\\b\\newer", "the packed file comes first"},
                          {"a\\b\\newerps2", packedForAnimatedModel(rig, {&shape, 1}, "a\\mip")}};
    const auto newer = load("a\\b\\plain", "a\\b\\figure.skel");
    const Shot wanted = shotOf(*newer);
    expectAbout(wanted.drawn(), {224, 139, 288, 256});  // 1.82 m at 4 m

    EXPECT_TRUE(shotOf(*load("a\\b\\newer", "a\\b\\figure.skel")) == wanted);
    EXPECT_TRUE(shotOf(*load<SkinnedModel>("a\\b\\plain", "a\\b\\figure.skel")) == wanted);
    EXPECT_TRUE(shotOf(*load<SkinnedModel>("a\\b\\older", "a\\b\\figure.skel")) == wanted);
}

TEST_F(Skins, ASecondModelReadsNoFileAndGetsAllBlocks) {
    const Shape blocks[] = {skinSquare({"red"}, -3), skinSquare({"green"}, -1), rigidSquare({"blue"}, 1),
                            rigidSquare({"red"}, 3)};
    TextFiles files{{"a\\b\\manyps2", packedForAnimatedModel(one, blocks, "a\\mip")}};
    const auto first = load("a\\b\\many");
    files.opened.clear();
    const auto second = load("a\\b\\many");

    EXPECT_TRUE(files.opened.empty());
    const Shot shot = shotOf(*second);
    EXPECT_EQ((std::array{hueOf(shot, 64), hueOf(shot, 192), hueOf(shot, 320), hueOf(shot, 448)}),
              (std::array{red, green, blue, red}));
}

TEST_F(Skins, ASwapDressesOneModelOrAll) {
    for (const Shape& shape : {skinSquare({"red"}), rigidSquare({"red"})}) {
        const TextFiles files{{"a\\b\\square", shapeFile(one, shape)}};

        {
            const auto mine = load("a\\b\\square"), other = load("a\\b\\square"),
                       third = load("a\\b\\square");
            mine->SwapTexture("Some\\Folder\\RED.tga", "a\\mip\\green.mip", false);
            EXPECT_EQ(hueOf(shotOf(*mine)), green);
            EXPECT_EQ(hueOf(shotOf(*other)), red);

            other->SwapTexture("red", "a\\mip\\blue.mip", true);
            other->SwapTexture("red", "a\\mip\\blue.mip", true);  // the only holder takes its texture again
            other->SwapTexture("red", "a\\mip\\none.mip", true);
            EXPECT_EQ(hueOf(shotOf(*third)), blue);
            EXPECT_EQ(hueOf(shotOf(*mine)), green);
        }
        for (const char* path : {"a\\mip\\red.mip", "a\\mip\\green.mip", "a\\mip\\blue.mip"})
            EXPECT_EQ(manager.FindCachedTexture(path, 0), nullptr);
    }
}

TEST_F(Skins, AFullBrightPartShinesWithoutAnyLight) {
    LightSet::global.RemoveLight(&lamp);
    const TextFiles files{{"a\\b\\lamp", shapeFile(one, rigidSquare({"red"}))}};
    const auto model = load<SkinnedModel>("a\\b\\lamp");
    EXPECT_TRUE(shotOf(*model).isBlack());
    model->SetDrawMode("red", DrawMode::FullBright);
    EXPECT_GT(shotOf(*model).at(256, 256), 250u);
    model->Draw({});
    EXPECT_GT(shoot().at(256, 256), 250u);
}

TEST_F(Skins, OverlaysShowOnPartsAndSkinsInBothPasses) {
    const Finish shiny{"red", "green", 0.5f};
    const TextFiles files{{"a\\b\\part", shapeFile(one, rigidSquare(shiny))},
                          {"a\\b\\skin", shapeFile(one, skinSquare(shiny))}};
    const auto part = load("a\\b\\part"), skin = load("a\\b\\skin");
    EXPECT_EQ(hueOf(shotOf(*part)), red | green);
    EXPECT_EQ(hueOf(shotOf(*skin)), red | green);

    const SkinTexture sky("a\\mip\\blue.mip", true);
    manager.overrideTexture = sky;
    EXPECT_EQ(hueOf(shotOf(*part)), red | blue);
    Model::DrawSkinned(*part, {});
    EXPECT_EQ(hueOf(shoot()), red | blue);

    part->SetDrawMode("red", DrawMode::Plain);
    EXPECT_EQ(hueOf(shotOf(*part)), red);
}

TEST_F(Skins, BorrowedBonesMoveASecondModelButSharedFilesDont) {
    const TextFiles files{{"a\\b\\square", shapeFile(one, skinSquare({"red"}))}};
    const auto lender = load("a\\b\\square"), stranger = load("a\\b\\square");
    AnimatedModel borrower;
    borrower.ShareSkeleton(*lender);
    borrower.ShareBoneMatrices(*lender);
    borrower.Load("a\\b\\square");

    lender->QuatBones()->bones[0].translation.x = 2;
    lender->SetSkeleton("a\\b\\figure.skel");  // too late
    lender->UpdateBones();
    expectAbout(shotOf(borrower).drawn(), {352, 224, 415, 287});
    expectAbout(shotOf(*stranger).drawn(), {224, 224, 287, 287});
}

TEST_F(Skins, ALongStripOnManyBonesIsDrawnWhole) {
    constexpr int bones = 30;
    Rig chain;
    Surface band{{"red"}};
    std::vector<Ring> rings;
    for (int i = 0; i < bones; i++) {
        const f32 x = 0.2f * f32(i) - 3;
        chain.add("link" + std::to_string(i), i - 1, placed({x, 0, 0}));
        rings.push_back({{{x, 0, 0, 1}, 0, 0, Weights::Of(i)}, {{x, 1, 0, 1}, 1, 0, Weights::Of(i)}});
    }
    band.loft(rings);
    const TextFiles files{{"a\\b\\chain.skel", skeletonFile(chain)},
                          {"a\\b\\band", shapeFile(chain, {{band}, {}})}};
    const auto model = load("a\\b\\band", "a\\b\\chain.skel");
    EXPECT_EQ(model->skins.at(0).skin->batches.size(), 2u);
    const Shot shot = shotOf(*model);
    EXPECT_NEAR(side * side - shot.count(0), 5.8 * 64 * 64, 64);

    // One strip of 100 vertices on one bone, which no chunk holds.
    RawSkinPiece piece{{}, {{}, {}}};
    for (int i = 0; i < 100; i++) {
        const StoredVector at{f32(i / 2) / 16 - 2, f32(i % 2), 0, 1};
        piece.strips[1].vertices.push_back({0, 0, at, {}, 0, 1, {}, {}, 5, 0});
    }
    const TextFiles more{{"a\\b\\square", shapeFile(one, skinSquare({"red"}))}};
    const auto square = load("a\\b\\square");
    manager.Find<DeformedSkin>("a\\b\\squareskin0")->batches = BuildSkinBatches({&piece, 1});
    EXPECT_EQ(side * side - shotOf(*square).count(0), 49 * 4 * 64);
}

TEST_F(Skins, TheBoneThatCarriesTheBoxDecidesAndTheOthersMoveToo) {
    const TextFiles files{{"a\\b\\man", shapeFile(rig, figureShape(helmeted, Detail::Far))}};
    const auto model = load("a\\b\\man", "a\\b\\figure.skel");
    const Shot atOrigin = shotOf(*model);
    model->bounds.SetCube(1);
    model->cullMatrixIndex = 2;
    model->SetRootMatrix(placed({50, 0, 4}));
    EXPECT_TRUE(shotOf(*model).isBlack());
    model->QuatBones()->bones[Focus].translation.x = -50;
    expectAbout(shotOf(*model).drawn(), atOrigin.drawn());
    model->cullMatrixIndex = 99;
    EXPECT_LT(model->IsVisible(), 0);
}

TEST_F(Skins, ADriverSitsInHisCarInHalfItsLight) {
    LightSet::global.ambient = {0, 0, 0, 1};
    lamp.SetDirection({0, 0, -1, 0});
    lamp.SetColour(white);
    const TextFiles files{{"a\\b\\square", shapeFile(one, rigidSquare({"red"}))}};
    Model::DrawCarDriver(nullptr, {}, {}, 1);
    const auto driver = load("a\\b\\square");
    Model::DrawCarDriver(driver.get(), {1, -0.15f, -0.05f}, placed({-1, 0, 4}), 1);
    const Shot shot = shoot();
    expectAbout(shot.drawn(), {224, 224, 287, 287});
    EXPECT_NEAR(shot.at(256, 256), 127, 3);
}

TEST_F(Skins, AShadowLiesOnTheGroundFromFootToFoot) {
    view->camera.SetTransform(placed({0, 4.01f, 0}, turned(90, 0)));
    beginFrame();
    AnimatedModel figure, footless;
    figure.SetSkeleton("a\\b\\figure.skel");
    footless.SetSkeleton("a\\b\\one.skel");
    FootShadow shadow(figure);
    const auto shadowOf = [&](v4f left, v4f right) {
        figure.GetBoneMatrixByName("left_foot")->r3 = left;
        figure.GetBoneMatrixByName("right_foot")->r3 = right;
        shadow.Draw(true);
        return shoot().drawn();
    };
    expectAbout(shadowOf({0, 1, 0, 1}, {1, 1.2f, 0, 1}), {224, 224, 351, 287});
    expectAbout(shadowOf({0, 1, 0, 1}, {0, 2, 0, 1}), {224, 224, 287, 287});
    FootShadow(footless).Draw(true);
    EXPECT_TRUE(shoot().isBlack());
}

TEST_F(Skins, AFileThatIsCutOrWrongGivesOneLineAndAnEmptyModel) {
    Shape shape = skinSquare({"red"});
    shape.add(rigidSquare({"green"}));
    const std::string plain = shapeFile(one, shape),
                      packed = packedForAnimatedModel(one, {&shape, 1}, "a\\mip");
    const auto with = [](std::string bytes, size_t fromEnd, u32 value) {
        std::memcpy(bytes.data() + bytes.size() - fromEnd, &value, sizeof value);
        return bytes;
    };
    const size_t packetBytes = [&] {
        const TextFiles files{{"a\\b\\good", plain}};
        return load("a\\b\\good")->skins.at(0).skin->batches[0].meshes[0].packet.size;
    }();
    constexpr size_t vertex = sizeof(RawSkinVertex), palette = 4 * (SkinBatch::maxBones + 1);
    std::vector<std::pair<std::string, std::string>> cases = {
        {"a\\b\\bad", with(plain, vertex - offsetof(RawSkinVertex, boneA), 6)},
        {"a\\b\\bad", with(plain, 4 * vertex + 8, 1)},                     // a material that isn't there
        {"a\\b\\bad", with(plain, 4 * vertex + 36, 1)},                    // a bone
        {"a\\b\\badps2", with(packed, palette, 26)},                       // too many bones
        {"a\\b\\badps2", with(packed, palette - 4, 1)},                    // a bone that isn't there
        {"a\\b\\badps2", with(packed, palette + packetBytes, dma::call)},  // a packet that leads elsewhere
        {"a\\b\\badps2", with(packed, palette + packetBytes - 8, 0x05000000)}};  // an unknown code
    for (size_t size = 1; size < plain.size(); size += 7)
        cases.emplace_back("a\\b\\bad", plain.substr(0, size));
    for (size_t size = 1; size < packed.size(); size += 7)
        cases.emplace_back("a\\b\\badps2", packed.substr(0, size));

    for (const auto& [name, bytes] : cases) {
        const TextFiles files{{name, bytes}};
        std::unique_ptr<AnimatedModel> model;
        ASSERT_EQ(printed([&] { model = load("a\\b\\bad"); }), name + " is damaged\n")
            << bytes.size() << " bytes";
        ASSERT_TRUE(model->skins.empty() && model->jointParts.empty());
    }
}

TEST_F(Skins, AModelWithoutItsSkeletonCanBePosedAndDrawn) {
    const TextFiles files{{"a\\b\\square", shapeFile(one, skinSquare({"red"}))},
                          {"cut.skel", skeletonFile(rig).substr(0, 900)}};
    for (const auto& [skeleton, line] :
         {std::pair("none.skel", "none.skel is missing\n"), std::pair("cut.skel", "cut.skel is damaged\n")}) {
        std::unique_ptr<AnimatedModel> model;
        EXPECT_EQ(printed([&] { model = load("a\\b\\square", skeleton); }), line);
        model->PlayAnimation(0);
        model->SetAnimTime(1);
        EXPECT_EQ(model->GetBoneMatrixByName("focus"), nullptr);
        EXPECT_TRUE(shotOf(*model).isBlack());
        EXPECT_EQ(hueOf(shotOf(*load("a\\b\\square"))), red);  // other models still have the skin
    }
}

TEST_F(Skins, BonesAndMarkersAreFoundByTheirNames) {
    Rig marked = rig;
    marked.markers = {{"ring", "left_hand", {0, 0, 1}}, {"loose", "tail", {0, 0, 1}}};
    std::string bytes = skeletonFile(marked);
    bytes[bytes.find("root") + 5] = 9;  // a parent that comes later
    std::fill_n(bytes.begin() + bytes.find("root") + 6, 3, 0);
    const TextFiles files{{"marked.skel", bytes}};
    AnimatedModel model, prop;
    model.SetSkeleton("marked.skel");
    prop.SetSkeleton("a\\b\\one.skel");
    EXPECT_LT(length(model.GetBoneMatrixByName("LeftHand")->r3 - rig.bones[LeftHand].rest.r3), 1e-5f);
    EXPECT_EQ(prop.GetBoneMatrixByName("crotch"), &prop.matrices[1]);
    EXPECT_EQ(prop.GetBoneMatrixByName("head"), nullptr);

    model.SetRootMatrix(placed({5, 0, 0}));
    model.applyBoneScale = true;
    model.QuatBones()->bones[LeftForearm].scale = {2, 2, 2, 1};
    model.UpdateBones();
    const auto marker = [&](StringRef name) { return model.GetMarkerPosition(name.hash()); };
    EXPECT_EQ(model.matrices[LeftForearm + 1].r0.x, 2);
    EXPECT_LT(length(marker("ring") - rig.bones[LeftHand].rest.r3 - v4f{5, 0, 1}), 1e-5f);
    EXPECT_EQ(marker("loose"), (v4f{5, 0, 1, 1}));
    EXPECT_EQ(marker("other"), (v4f{0, 0, 0, 1}));
}

}  // namespace
}  // namespace corvanta
