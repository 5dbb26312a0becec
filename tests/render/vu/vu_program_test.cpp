#include <gtest/gtest.h>

#include <array>
#include <cstring>
#include <random>

#include "render/render_target.h"
#include "render/scene/camera.h"
#include "render/scene/viewport.h"
#include "render/vu/catalogue.h"
#include "tests/support/packets.h"

namespace corvanta {
namespace {

using platform::testing::halves;
using platform::testing::RegisterWrite;
namespace gs = platform::gs;
namespace vif = platform::vif;
namespace dma = platform::dma;

enum Prim : u32 { points = 0, lines = 2, triangles = 4, gouraud = 8, blended = 0x40 };

constexpr f32 drawsNothing = 3072;  // as a position's fourth number

struct Corner {
    v4f position;
    u32 colour[4] = {128, 128, 128, 128};
    v4f texture{0, 0, 1, 1};
    v4f direction{0, 0, 1, 0};
};

// What reached the drawing registers.
struct Drawn {
    u32 colour[4];
    f32 s, t, q;
    i32 x, y, z;  // x and y in sixteenths of a pixel
    u32 fog;
    bool completes;
};

// The vector unit with a view of 512 x 512 pixels: 20 m ahead it is 40 m wide and high.
class VuProgramTest : public ::testing::Test {
protected:
    VuProgramTest() {
        camera.fov = 0.785398163f;
        camera.nearClip = 1;
        camera.farClip = 200;
        target.width = target.height = viewport.width = viewport.height = 512;
        viewport.x = viewport.y = 0;
        viewport.target = &target;
        viewport.SetCamera(&camera);
        viewport.Update(false);
        place(vu::objectMatrix, Matrix{});
        place(vu::screenMatrix, viewport.viewProjScreen);
        place(vu::screenOffset, viewport.screenOffset);
        place(vu::screenScale, viewport.screenScale);
        place(vu::screenScaleInverse, viewport.screenScaleInv);
        unit.top = 96;
        platform::testing::gsRegisters();
    }

    template <class T>
    void place(u32 address, const T& value) {
        std::memcpy(unit.memory + address, &value, sizeof(value));
    }

    void fillChunk(u32 prim, const std::vector<Corner>& corners, u32 vertexSize) {
        unit.in(0) = halves(0x3000400000008000 | u64(prim) << 47 | corners.size(), 0x412);
        for (u32 i = 0; i < corners.size(); i++)
            std::memcpy(&unit.in(4 + i * vertexSize), &corners[i], vertexSize * 16);
    }

    // A mode has its plain loop as variant 0 and the clipping one as 1.
    std::vector<RegisterWrite> draw(int mode, int variant, u32 prim, const std::vector<Corner>& corners) {
        fillChunk(prim, corners, mode == 0 || mode == 4 ? 3 : 4);
        vu::nativeProgram(vu::Program::Default).call(unit, vu::defaultEntries[4 * mode + 2 * variant]);
        vu::nativeProgram(vu::Program::Default).resume(unit);
        return platform::testing::gsRegisters();
    }

    static std::vector<Drawn> vertices(const std::vector<RegisterWrite>& writes) {
        std::vector<Drawn> all;
        Drawn next = {};
        for (const RegisterWrite& write : writes) {
            const u64 v = write.value;
            if (write.number == gs::ST) {
                std::memcpy(&next.s, &v, 8);
            } else if (write.number == gs::RGBAQ) {
                for (int i = 0; i < 4; i++)
                    next.colour[i] = u32(v >> 8 * i & 255);
                const u32 q = u32(v >> 32);
                std::memcpy(&next.q, &q, 4);
            } else if (write.number == gs::XYZF2 || write.number == gs::XYZF3) {
                next.x = v & 0xFFFF;
                next.y = v >> 16 & 0xFFFF;
                next.z = v >> 32 & 0xFFFFFF;
                next.fog = u32(v >> 56);
                next.completes = write.number == gs::XYZF2;
                all.push_back(next);
            }
        }
        return all;
    }

    RenderTarget target;
    Camera camera;
    Viewport viewport{"test"};
    platform::Vu1& unit = platform::testing::vu1();
};

// The object is turned by a quarter, its z axis points to the right, and moved by (2, 1, 4).
TEST_F(VuProgramTest, ModesColourAndTextureAVertex) {
    place(vu::objectMatrix, Matrix{{0, 0, -1, 0}, {0, 1, 0, 0}, {1, 0, 0, 0}, {2, 1, 4, 1}});
    // Lights from the right, from above and from the left; the ambient light.
    place(vu::lightDirections, Matrix{{1, 0, -1, 0}, {0, 1, 0, 0}, {0, 0, 0, 0}, {0.25f, 0.25f, 0.25f, 1}});
    place(vu::lightColours, Matrix{{0.5f, 0.25f, 0, 0}, {0, 0.5f, 0, 0}, {1, 1, 1, 1}, {0, 0, 0, 0}});
    place(vu::tint, v4f{0.5f, 1, 2, 0.25f});
    const v4f right{0, 0, 1, 0}, rightAndUp{0, 0.5f, 0.5f, 0}, farRight{0, 0, 4, 0}, left{0, 0, -0.5f, 0};
    const struct {
        const char* name;
        int mode;
        v4f direction;
        u32 colour[4];
        f32 s, t;
    } cases[] = {
        {"as it is", 0, right, {200, 100, 160, 128}, 0.5f, 3},
        {"lit from the right", 1, right, {150, 50, 40, 128}, 0.5f, 3},
        {"lit by two lights", 1, rightAndUp, {100, 62, 40, 128}, 0.5f, 3},
        {"never lit above its colour", 1, farRight, {200, 100, 40, 128}, 0.5f, 3},
        {"lit from the left", 1, left, {150, 75, 120, 128}, 0.5f, 3},
        {"textured by its direction", 2, {0.5f, 0, -1, 0}, {200, 100, 160, 128}, 0.75f, 0},
        {"as it is, with a normal", 3, right, {200, 100, 160, 128}, 0.5f, 3},
        {"tinted, at most full", 4, right, {100, 100, 255, 32}, 0.5f, 3},
        {"lit and tinted", 5, right, {75, 50, 80, 32}, 0.5f, 3},
        {"tinted, with a normal", 6, right, {100, 100, 255, 32}, 0.5f, 3},
    };
    for (const auto& c : cases) {
        for (int variant : {0, 1}) {
            SCOPED_TRACE(c.name);
            // At (3, 3, 8) in the world, fog 17.
            const std::vector<Drawn> drawn =
                vertices(draw(c.mode, variant, points,
                              {{{-4, 2, 1, 17}, {200, 100, 160, 128}, {0.5f, 3, 1, 1}, c.direction}}));
            ASSERT_EQ(drawn.size(), 1u);
            const Drawn& v = drawn[0];
            for (int i = 0; i < 4; i++)
                EXPECT_EQ(v.colour[i], c.colour[i]) << "channel " << i;
            EXPECT_EQ(v.q, -1.0f / 8);
            EXPECT_EQ(v.s / v.q, c.s);
            EXPECT_EQ(v.t / v.q, c.t);
            EXPECT_EQ(v.x, (2048 + 256 * 3 / 8) * 16);
            EXPECT_EQ(v.y, (2048 - 256 * 3 / 8) * 16);
            EXPECT_NEAR(v.z, viewport.ProjectToScreen({3, 3, 8, 1}).z, 2);
            EXPECT_EQ(v.fog, 17u);
            EXPECT_TRUE(v.completes);
        }
    }
}

TEST_F(VuProgramTest, PlacesBesideTheEyeAreLimited) {
    const std::vector<Drawn> drawn = vertices(draw(0, 0, points, {{{-1, 0, 0, 0}}, {{1, 0, 0, 0}}}));
    ASSERT_EQ(drawn.size(), 2u);
    EXPECT_EQ(drawn[0].x, 0xFFFF);  // the lower half of the greatest number, and of the least
    EXPECT_EQ(drawn[1].x, 0);
    EXPECT_EQ(drawn[0].y, 2048 * 16);
}

// Strips of three to twelve vertices in one chunk, all inside the view.
TEST_F(VuProgramTest, BothLoopsDrawTheSameWhileNothingIsClipped) {
    std::mt19937 random(1);
    const auto between = [&](f32 low, f32 high) {
        return std::uniform_real_distribution<f32>(low, high)(random);
    };
    for (int round = 0; round < 200; round++) {
        const int mode = round % 7;
        std::vector<Corner> corners;
        for (int strip = 0; corners.size() < 54; strip = int(random() % 10) + 3) {
            for (int i = 0; i < strip && corners.size() < 54; i++) {
                const f32 z = between(1.01f, 199);
                corners.push_back({{z * between(-1, 1), z * between(-1, 1), z, i < 2 ? drawsNothing : 0},
                                   {u32(random() & 255), u32(random() & 255), 128, 128},
                                   {between(-2, 2), between(-2, 2), 1, 1},
                                   {between(-1, 1), between(-1, 1), between(-1, 1), 0}});
            }
        }
        const std::vector<RegisterWrite> plain = draw(mode, 0, triangles | gouraud, corners);
        ASSERT_EQ(vertices(plain).size(), 54u);
        ASSERT_EQ(draw(mode, 1, triangles | gouraud, corners), plain) << "round " << round;
    }
}

// A chunk of one register passes through any program; uploading a program selects it.
TEST_F(VuProgramTest, UploadsSelectTheirProgram) {
    platform::testing::PacketMemory packets;
    packets.add({dma::tag(dma::cnt | 3, 0, vif::stcycl(4, 4), vif::unpackV4_32(2, vif::toBuffer)),
                 halves(platform::gif::registersTag(1), platform::gif::addressAndData),
                 halves(5, gs::TEXA),
                 {{vif::mscal(2), 0, 0, 0}},
                 dma::tag(dma::end)});
    for (const vu::Program program : {vu::Program::Default, vu::Program::Line}) {
        const Quadword* const upload = vu::uploadPacket(program);
        const auto run = [](u32 address) {
            return platform::graphics::runVif1Chain(address, nullptr, nullptr);
        };
        EXPECT_TRUE(run(platform::memory::toDevice(upload)));
        EXPECT_TRUE(run(packets.address()));
        EXPECT_EQ(platform::testing::gsRegisters(), (std::vector<RegisterWrite>{{0, 1, gs::TEXA, 5}}));
    }
}

TEST_F(VuProgramTest, TextureLevelsFollowTheView) {
    const struct {
        const char* name;
        i32 view, texture, k;
    } cases[] = {
        {"ordinary view", -21, 45, -66},
        {"texture that is sharp for long", -21, -16, -25},
        {"not above the greatest", 100, 45, -25},
        {"not below the least", -300, 45, -300},
    };
    for (const auto& c : cases) {
        place(vu::textureLevels, v4i{{4095, c.view, -300, -25}});
        unit.in(0) = halves(platform::gif::registersTag(2), platform::gif::addressAndData);
        unit.in(1) = halves(7, gs::TEX0_1);
        unit.in(2) = halves(u64(c.texture & 0xFFF) << 32 | 0x61, gs::TEX1_1);
        vu::nativeProgram(vu::Program::Default).call(unit, 4);
        const std::vector<RegisterWrite> writes = platform::testing::gsRegisters();
        ASSERT_EQ(writes.size(), 2u);
        EXPECT_EQ(writes[1].value, u64(c.k & 0xFFF) << 32 | 0x61) << c.name;
    }
}

// Counts how often each pixel is drawn.
class PixelCount {
public:
    PixelCount() {
        const std::pair<u32, u64> registers[] = {
            {gs::FRAME_1, u64(gs::CT32) << 24 | 8 << 16},
            {gs::ZBUF_1, u64(1) << 32 | 128},  // not written
            {gs::XYOFFSET_1, u64(1792 * 16) << 32 | 1792 * 16},
            {gs::SCISSOR_1, u64(511) << 48 | 511 << 16},
            {gs::TEST_1, 0x30000},
            {gs::ALPHA_1, 0x48},  // adds the source's colour, at alpha 128 whole
            {gs::COLCLAMP, 1},
            {gs::PRIM, 6},
            {gs::RGBAQ, 0},
            {gs::XYZ2, u64(1792 * 16) << 16 | 1792 * 16},
            {gs::XYZ2, u64(2304 * 16) << 16 | 2304 * 16},
        };
        std::vector<Quadword> packet = {
            halves(platform::gif::registersTag(std::size(registers)), platform::gif::addressAndData)};
        for (const auto& [number, value] : registers)
            packet.push_back(halves(value, number));
        platform::graphics::sendGif(packet.data(), u32(packet.size()));
    }

    static std::vector<u32> read() {
        std::vector<u32> pixels(512 * 512);
        platform::graphics::readImage(0, 8, gs::CT32, 0, 0, 512, 512, pixels.data());
        for (u32& pixel : pixels)
            pixel &= 255;
        return pixels;
    }
};

// A wide floor below the eye that reaches behind it and beyond both sides of the guard band.
// Its corners lie askew, and where two triangles meet neither a gap nor a double pixel may appear.
TEST_F(VuProgramTest, ClippedTrianglesMeetTheirNeighbours) {
    for (const f32 cell : {2.0f, 9.0f, 40.0f}) {
        for (int turn = 0; turn < 8; turn++) {
            std::mt19937 random(turn + 1);
            const auto shift = [&] { return (f32(random() % 1000) / 1000 - 0.5f) * 0.4f * cell; };
            const int cells = int(160 / cell);
            std::vector<std::vector<v4f>> rows(cells + 1, std::vector<v4f>(cells + 1));
            for (int z = 0; z <= cells; z++)
                for (int x = 0; x <= cells; x++)
                    rows[z][x] = {f32(x) * cell - 80 + shift(), 0, f32(z) * cell - 80 + shift(), 0};

            Matrix object = Matrix::RotationY(f32(turn) * 0.7f);
            const u32 end = turn % 2 ? 512 : 384;  // where the near plane cuts it
            object.r3 = {0, turn % 2 ? -1 : -0.5f, 0, 1};
            place(vu::objectMatrix, object);
            PixelCount count;
            for (int z = 0; z < cells; z++) {
                for (int first = 0; first < cells; first += 30) {
                    std::vector<Corner> strip;
                    for (int x = first; x <= std::min(first + 30, cells); x++)
                        for (int side : {0, 1})
                            strip.push_back({rows[z + side][x], {1, 1, 1, 128}});
                    draw(0, 1, triangles | blended, strip);
                }
            }
            const std::vector<u32> drawn = count.read();
            for (u32 i = 0; i < 512 * 512; i++) {
                const u32 x = i % 512, y = i / 512;
                if (y == end ||
                    (y > 255 && y < 264))  // its edges, the far one 1 to 7 pixels below the centre
                    continue;
                ASSERT_EQ(drawn[i], y >= 264 && y < end)
                    << x << ", " << y << ", turn " << turn << ", cells of " << cell;
            }
        }
    }
}

// The last corner lies behind the eye; both edges towards it are cut half way.
TEST_F(VuProgramTest, CutCornersShareColourTextureAndFog) {
    const std::vector<Corner> corners = {{{-4, 0, 9, 200}, {0, 40, 80, 128}, {0, 1, 1, 1}},
                                         {{4, 0, 9, 100}, {100, 40, 80, 128}, {1, 1, 1, 1}},
                                         {{0, 4, -7, 50}, {50, 0, 200, 0}, {0.5f, 3, 1, 1}}};
    for (const u32 shading : {0u, u32(gouraud)}) {
        const std::vector<RegisterWrite> writes = draw(0, 1, triangles | shading, corners);
        EXPECT_EQ(writes[0].value, 5 | shading);  // a fan
        const std::vector<Drawn> drawn = vertices(writes);
        ASSERT_EQ(drawn.size(), 4u);
        const struct {
            f32 x, y, s, t;
            u32 fog, red, green, blue, alpha;
        } expected[4] = {{-4.0f / 9, 0, 0, 1, 200, 0, 40, 80, 128},
                         {4.0f / 9, 0, 1, 1, 100, 100, 40, 80, 128},
                         {2, 2, 0.75f, 2, 75, 75, 20, 140, 64},
                         {-2, 2, 0.25f, 2, 125, 25, 20, 140, 64}};
        for (int i = 0; i < 4; i++) {
            SCOPED_TRACE(i);
            const auto& e = expected[i];
            EXPECT_NEAR(drawn[i].x, (2048 + 256 * e.x) * 16, 1);
            EXPECT_NEAR(drawn[i].y, (2048 - 256 * e.y) * 16, 1);
            EXPECT_NEAR(drawn[i].s / drawn[i].q, e.s, 1e-5f);
            EXPECT_NEAR(drawn[i].t / drawn[i].q, e.t, 1e-5f);
            EXPECT_NEAR(drawn[i].fog, e.fog, 1);
            const u32 own[4] = {e.red, e.green, e.blue, e.alpha};
            for (int k = 0; k < 4; k++)
                EXPECT_NEAR(drawn[i].colour[k], shading ? own[k] : corners[2].colour[k], 1);
        }
    }
}

// Wide triangles that reach from far away to behind the eye: rounding is greatest where the near plane cuts
// them, and the next greater depth would be the farthest one.
TEST_F(VuProgramTest, CutCornersHaveTheDepthOfTheirPlace) {
    for (int i = 0; i < 100; i++) {
        const f32 side = f32(i) / 7;
        const std::vector<Drawn> drawn =
            vertices(draw(0, 1, triangles,
                          {{{-900, -1, 3000, 0}}, {{900 + side, -1, 3000, 0}}, {{side, -1, -40 - side, 0}}}));
        ASSERT_GE(drawn.size(), 4u);
        for (const Drawn& v : drawn)
            EXPECT_NEAR(v.z, viewport.ProjectToScreen({0, 0, -1 / v.q, 1}).z, 10000) << "triangle " << i;
    }
}

// The first two lines share a corner in front of the eye; the strip then goes behind it and comes back, and
// starts anew for its last line.
TEST_F(VuProgramTest, LinesAreCutOneByOne) {
    const v4f places[] = {{0, 0, 4, 0},
                          {1, 0, 4, 0},
                          {2, 0, 9, 0},
                          {2, 0, -7, 0},
                          {2, 2, -7, 0},
                          {2, 2, 9, 0},
                          {3, 0, 3, drawsNothing},
                          {3, 3, 3, 0}};
    std::vector<Corner> corners;
    for (const v4f& p : places)
        corners.push_back({p});
    fillChunk(lines, corners, 3);
    for (const u32 mode : {0, 1}) {
        vu::nativeProgram(vu::Program::Line).call(unit, vu::lineEntries[4 * mode + 2]);
        vu::nativeProgram(vu::Program::Line).resume(unit);
        std::vector<std::array<i32, 4>> drawn;
        const Drawn* before = nullptr;
        const std::vector<RegisterWrite> writes = platform::testing::gsRegisters();
        const std::vector<Drawn> all = vertices(writes);
        const auto pixel = [](i32 place) { return (place + 8) / 16 - 2048; };
        size_t entered = 0;
        for (const RegisterWrite& write : writes) {
            if (write.number == gs::PRIM) {
                EXPECT_EQ(write.value, lines);
                before = nullptr;
            } else if (write.number == gs::XYZF2 || write.number == gs::XYZF3) {
                const Drawn& v = all[entered++];
                if (before && v.completes)
                    drawn.push_back({pixel(before->x), pixel(before->y), pixel(v.x), pixel(v.y)});
                before = &v;
            }
        }
        EXPECT_EQ(
            drawn,
            (std::vector<std::array<i32, 4>>{
                {0, 0, 64, 0}, {64, 0, 57, 0}, {57, 0, 512, 0}, {512, -512, 57, -57}, {256, 0, 256, -256}}));
    }
}

}  // namespace
}  // namespace corvanta
