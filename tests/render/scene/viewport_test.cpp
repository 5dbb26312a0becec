#include "render/scene/viewport.h"

#include <algorithm>

#include "render/packets/master_chain.h"
#include "render/render_target.h"
#include "render/scene/camera.h"
#include "tests/support/chain_fixture.h"

namespace corvanta {
namespace {

constexpr f32 eighthTurn = 0.785398163f;  // half of the picture is as wide as the distance
constexpr f32 nearest = 16776998, farthest = 300;

struct Rectangle {
    i32 x, y, width, height;
};

class ViewportTest : public ::testing::Test {
protected:
    ViewportTest() {
        camera.fov = eighthTurn;
        camera.aspect = 4.0f / 3;
        camera.nearClip = 0.4f;
        camera.farClip = 1500;
        viewport.SetCamera(&camera);
        viewport.target = &target;
        place({0, 0, 512, 512}, 512, 512);
    }

    void place(Rectangle r, i32 targetWidth, i32 targetHeight) {
        target.width = targetWidth;
        target.height = targetHeight;
        viewport.x = r.x;
        viewport.y = r.y;
        viewport.width = r.width;
        viewport.height = r.height;
        viewport.Update(false);
    }

    // Signed distance from a plane; below 0 inside.
    f32 distance(int plane, v4f p) const {
        const FrustumPlane& f = viewport.planes[plane];
        return f.a * p.x + f.b * p.y + f.c * p.z + f.d;
    }

    RenderTarget target;
    Camera camera;
    Viewport viewport{"test"};
};

// 20 m ahead the picture is 40 m wide and, at 4:3, 30 m high. The target's centre is at (2048, 2048).
TEST_F(ViewportTest, PutsPointsAtTheirPlacesOnTheScreen) {
    const struct {
        const char* name;
        Rectangle place;
        i32 targetWidth, targetHeight;
        f32 aspectScale;
        v4f point;
        f32 x, y;
    } cases[] = {
        {"centre", {0, 0, 512, 512}, 512, 512, 1, {0, 0, 20, 1}, 2048, 2048},
        {"right and up", {0, 0, 512, 512}, 512, 512, 1, {10, 7.5f, 20, 1}, 2176, 1920},
        {"left lower corner", {0, 0, 512, 512}, 512, 512, 1, {-20, -15, 20, 1}, 1792, 2304},
        {"wide target", {0, 0, 640, 448}, 640, 448, 1, {10, 7.5f, 20, 1}, 2208, 1936},
        {"corner of a wide target", {0, 0, 640, 448}, 640, 448, 1, {20, -15, 20, 1}, 2368, 2272},
        {"upper half", {0, 0, 512, 256}, 512, 512, 2, {10, 3.75f, 20, 1}, 2176, 1856},
        {"lower half", {0, 256, 512, 256}, 512, 512, 2, {-10, -7.5f, 20, 1}, 1920, 2304},
        {"lower half of a wide target", {0, 224, 640, 224}, 640, 448, 2, {20, 7.5f, 20, 1}, 2368, 2048},
        {"inset", {320, 32, 160, 120}, 640, 448, 1, {20, 15, 20, 1}, 2208, 1856},
        {"texture", {0, 0, 128, 128}, 128, 128, 1, {20, 15, 20, 1}, 2112, 1984},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        viewport.SetAspectScale(c.aspectScale);
        place(c.place, c.targetWidth, c.targetHeight);
        const v4f screen = viewport.ProjectToScreen(c.point);
        EXPECT_NEAR(screen.x, c.x, 0.01f);
        EXPECT_NEAR(screen.y, c.y, 0.01f);
    }
}

TEST_F(ViewportTest, FollowsACameraThatTurnsAndMoves) {
    Matrix m = Matrix::RotationY(2 * eighthTurn);  // looks along x; z has become the left side
    m.r3 = {100, 2, 50, 1};
    camera.SetTransform(m);
    const v4f point{120, 9.5f, 40, 1};
    const v4f screen = viewport.ProjectToScreen(point);
    EXPECT_NEAR(screen.x, 2176, 0.1f);
    EXPECT_NEAR(screen.y, 1920, 0.1f);
    EXPECT_NEAR(viewport.GetViewDepth({point.x, point.y, point.z, 0}), 20, 0.01f);
}

TEST_F(ViewportTest, GivesDepthAndFogByDistance) {
    // Depth falls with 1 / distance: halfway at 2 x near x far / (near + far).
    const struct {
        f32 distance, depth, fog;
    } cases[] = {{0.4f, nearest, 509.898f},
                 {0.799787f, (nearest + farthest) / 2, 509.796f},
                 {1000, 2537.5f, 255},
                 {1500, farthest, 127.5f},
                 {2000, -819, 0}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.distance);
        f32 q;
        const v4f screen = viewport.ProjectToScreenQ({0, 0, c.distance, 1}, &q);
        EXPECT_NEAR(screen.z, c.depth, 4);
        EXPECT_NEAR(screen.w, c.fog, 0.01f);
        EXPECT_NEAR(-q, 0.4f / c.distance, 1e-6f);
        EXPECT_NEAR(viewport.GetViewDepth({3, 4, c.distance, 0}), c.distance, 1e-3f);
    }
}

TEST_F(ViewportTest, DrawsWithAnyFog) {
    for (const v4f fog : {v4f{100, 255, 100, 0}, v4f{100, 200, 300, 200}, v4f{0, 255, 0, 255}}) {
        SCOPED_TRACE(::testing::Message() << fog.x << " " << fog.y << " " << fog.z << " " << fog.w);
        viewport.fog = fog;
        viewport.Update(false);
        const v4f screen = viewport.ProjectToScreen({10, 7.5f, 20, 1});
        EXPECT_NEAR(screen.x, 2176, 0.01f);
        EXPECT_NEAR(screen.y, 1920, 0.01f);
        EXPECT_GE(screen.w, fog.y - 0.1f);
        EXPECT_NEAR(viewport.screenScale.w * viewport.screenScaleInv.w, 1, 1e-5f);
    }
}

// The clip volume is the inner half of what vertices can reach: 1024 pixels each way from the target's
// centre.
TEST_F(ViewportTest, ClipsAtTheGuardBandAndNotAtThePicture) {
    const struct {
        const char* name;
        v4f point;
        int clipped;
    } cases[] = {{"ahead", {0, 0, 20, 1}, 0},
                 {"beside the picture", {30, 0, 20, 1}, 0},
                 {"just inside on the right", {79.9f, 0, 20, 1}, 0},
                 {"just outside on the right", {80.1f, 0, 20, 1}, 1},
                 {"just inside below", {0, -59.9f, 20, 1}, 0},
                 {"just outside below", {0, -60.1f, 20, 1}, 1},
                 {"too near", {0, 0, 0.39f, 1}, 1},
                 {"too far", {0, 0, 1501, 1}, 1},
                 {"behind", {0, 0, -20, 1}, 1},
                 {"at the eye", {0, 0, 0, 1}, 1}};
    for (const auto& c : cases)
        EXPECT_EQ(viewport.IsClipped(c.point), c.clipped) << c.name;

    // A view in the lower half reaches the end of the volume sooner, and is clipped alike above.
    viewport.SetAspectScale(2);
    place({0, 256, 512, 256}, 512, 512);
    EXPECT_NEAR(viewport.ProjectToScreen({0, -52.5f, 20, 1}).y, 3072, 0.1f);
    EXPECT_EQ(viewport.IsClipped({0, -52.4f, 20, 1}), 0);
    EXPECT_EQ(viewport.IsClipped({0, -52.6f, 20, 1}), 1);
    EXPECT_EQ(viewport.IsClipped({0, 52.6f, 20, 1}), 1);
}

TEST_F(ViewportTest, CanClipAtItsOwnEdges) {
    viewport.Update(true);
    EXPECT_EQ(viewport.IsClipped({19.9f, 0, 20, 1}), 0);
    EXPECT_EQ(viewport.IsClipped({20, 0, 20, 1}), 1);
    EXPECT_EQ(viewport.IsClipped({0, 14.9f, 20, 1}), 0);
    EXPECT_EQ(viewport.IsClipped({0, 15.1f, 20, 1}), 1);
    EXPECT_NEAR(viewport.ProjectToScreen({10, 7.5f, 20, 1}).x, 2176, 0.5f);
}

TEST_F(ViewportTest, BoundsWhatCanBeSeen) {
    camera.SetTransform({.r3 = {0, 0, -10, 1}});
    enum { left, right, bottom, top, nearPlane, farPlane, guardLeft, guardRight, guardBottom, guardTop };
    const struct {
        const char* name;
        int plane;
        v4f inside, outside;
    } cases[] = {{"left", left, {-19.9f, 0, 10, 1}, {-20.1f, 0, 10, 1}},
                 {"right", right, {19.9f, 0, 10, 1}, {20.1f, 0, 10, 1}},
                 {"bottom", bottom, {0, -14.9f, 10, 1}, {0, -15.1f, 10, 1}},
                 {"top", top, {0, 14.9f, 10, 1}, {0, 15.1f, 10, 1}},
                 {"near", nearPlane, {0, 0, -9.5f, 1}, {0, 0, -9.7f, 1}},
                 {"far", farPlane, {0, 0, 1489, 1}, {0, 0, 1491, 1}},
                 // 4095 / 512 is 7 in whole numbers.
                 {"guard band left", guardLeft, {-139, 0, 10, 1}, {-141, 0, 10, 1}},
                 {"guard band right", guardRight, {139, 0, 10, 1}, {141, 0, 10, 1}},
                 {"guard band bottom", guardBottom, {0, -104, 10, 1}, {0, -106, 10, 1}},
                 {"guard band top", guardTop, {0, 104, 10, 1}, {0, 106, 10, 1}}};
    for (const auto& c : cases) {
        EXPECT_LT(distance(c.plane, c.inside), 0) << c.name;
        EXPECT_GT(distance(c.plane, c.outside), 0) << c.name;
    }
}

TEST_F(ViewportTest, KnowsTheNearestAndFarthestCornerOfABoxForEachPlane) {
    constexpr v4f corners[8] = {{1, 1, 1, 1},  {-1, 1, 1, 1},  {-1, -1, 1, 1},  {1, -1, 1, 1},
                                {1, 1, -1, 1}, {-1, 1, -1, 1}, {-1, -1, -1, 1}, {1, -1, -1, 1}};
    for (const f32 turn : {0.2f, 1.7f, 3.3f, 4.9f})
        for (const f32 tilt : {-1.3f, -0.3f, 0.4f, 1.2f}) {
            camera.SetTransform(Matrix::FromEuler(tilt, turn, 0.1f));
            for (int plane = 0; plane < 10; plane++) {
                const auto nearer = [&](v4f a, v4f b) { return distance(plane, a) < distance(plane, b); };
                const auto [least, most] =
                    std::minmax_element(std::begin(corners), std::end(corners), nearer);
                EXPECT_EQ(viewport.planes[plane].nVertex, least - corners)
                    << plane << " " << turn << " " << tilt;
                EXPECT_EQ(viewport.planes[plane].pVertex, most - corners)
                    << plane << " " << turn << " " << tilt;
            }
        }

    // A side that runs along an axis counts as falling there.
    camera.SetTransform({});
    EXPECT_EQ(viewport.planes[5].nVertex, 4);
    EXPECT_EQ(viewport.planes[5].pVertex, 2);
}

// Textures see a change of the lens one update late.
TEST_F(ViewportTest, DerivesDetailFromTheLens) {
    Viewport fresh("fresh");
    fresh.width = fresh.height = 512;
    fresh.target = &target;
    fresh.SetCamera(&camera);
    camera.SetFov(std::atan(std::tan(0.34773904f) / 4));  // brings everything four times nearer
    EXPECT_NEAR(fresh.zoom, 4, 1e-4f);
    EXPECT_EQ(fresh.prevZoomInv, 1);
    EXPECT_EQ(fresh.mipK, -21);  // log2 of the near distance, in sixteenths
    EXPECT_NEAR(fresh.lodDistanceFactor, 0.0673f, 1e-3f);

    camera.UpdateViewports();
    EXPECT_NEAR(fresh.prevZoomInv, 0.25f, 1e-5f);
    EXPECT_NEAR(fresh.mipK, -21 - 32, 1);

    fresh.lodBias = 2;
    fresh.mipScale = 0.5f;
    Renderer::lodScale = 3;
    fresh.Update(false);
    Renderer::lodScale = 1;
    EXPECT_NEAR(fresh.lodDistanceFactor, 36 * 0.0673f, 36 * 1e-3f);
    EXPECT_NEAR(fresh.mipK, -21 - 16, 1);
}

TEST_F(ViewportTest, StaysAsItIsWhileSomethingIsMissing) {
    const Matrix before = viewport.viewProjScreen;
    camera.SetFov(0.3f);
    const Matrix after = viewport.viewProjScreen;
    EXPECT_NE(after, before);

    place({0, 0, 1, 512}, 512, 512);
    place({0, 0, 512, 0}, 512, 512);
    viewport.target = nullptr;
    camera.SetFov(0.2f);
    EXPECT_EQ(viewport.viewProjScreen, after);
}

using ViewportPackets = ChainTest;

Quadword received[20];  // what the vector unit holds from address 0 on

TEST_F(ViewportPackets, TellTheVectorUnitOfTheView) {
    constexpr u32 program = 2;
    platform::registerVu1Program(
        {program, [](platform::Vu1& unit, u32) { std::copy_n(unit.memory, std::size(received), received); },
         [](platform::Vu1&) {}});
    platform::testing::PacketMemory upload;
    platform::writeVu1Upload(upload.start, program, 1);
    platform::graphics::runVif1Chain(
        upload.address(), [](void*, u32) {}, nullptr);

    RenderTarget target;
    target.width = 640;
    target.height = 448;
    Camera camera;
    Viewport viewport("test");
    viewport.x = viewport.y = 0;
    viewport.width = 640;
    viewport.height = 448;
    viewport.target = &target;
    viewport.SetCamera(&camera);
    camera.SetTransform({.r3 = {1, 2, 3, 1}});
    WriteViewportBlock(viewport);
    *MasterChain::Append(1) = dma::tag(dma::cnt, 0, vif::mscal(0));
    RenderState::FlushChain();

    const auto reals = [](int address) {
        const f32* r = received[address].real;
        return v4f{r[0], r[1], r[2], r[3]};
    };
    for (int row = 0; row < 8; row++)
        for (int column = 0; column < 4; column++)
            EXPECT_EQ(received[row].real[column], row % 4 == column);
    EXPECT_EQ((Matrix{reals(8), reals(9), reals(10), reals(11)}), viewport.viewProjScreen);
    EXPECT_EQ(reals(12), viewport.screenOffset);
    EXPECT_EQ(reals(13), viewport.screenScale);
    EXPECT_EQ(reals(14), viewport.screenScaleInv);
    EXPECT_EQ(reals(15), (v4f{0, 255, 3072, 0}));
    EXPECT_EQ(reals(16), (v4f{1, 2, 3, 1}));
    EXPECT_EQ(i32(received[17].word[0]), 4095);
    EXPECT_EQ(i32(received[17].word[1]), -53);
    EXPECT_EQ(i32(received[17].word[2]), -300);
    EXPECT_EQ(i32(received[17].word[3]), -25);
    EXPECT_EQ(reals(18), (v4f{-1 / viewport.zoom, -1 / viewport.zoom, 0, viewport.zoom / 0.1f}));
}

}  // namespace
}  // namespace corvanta
