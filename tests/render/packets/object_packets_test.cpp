#include "render/packets/object_packets.h"

#include <cstring>
#include <functional>
#include <string>

#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/render_target.h"
#include "render/scene/camera.h"
#include "render/scene/light.h"
#include "render/scene/viewport.h"
#include "render/shaders/shader.h"
#include "tests/support/chain_fixture.h"

namespace corvanta {
namespace {

constexpr u32 program = 3;
constexpr u16 entries[] = {10, 11, 12, 13, 20, 21, 22, 23, 30, 31, 32, 33};
constexpr int chunk = 99;  // in the log, where the others are entries

// A shader of three modes whose program writes down what happens to it.
struct TestShader : Shader {
    TestShader() : Shader("TestShader", upload(), entries) {}

    static const Quadword* upload() {
        static platform::testing::PacketMemory packet(8);
        platform::writeVu1Upload(packet.start, program, 1);
        return packet.start;
    }
};

class ObjectPackets : public ChainTest {
protected:
    static inline std::vector<int> log;

    void SetUp() override {
        ChainTest::SetUp();
        platform::registerVu1Program({program,
                                      [](platform::Vu1& unit, u32 entry) {
                                          if (entry >= 10)
                                              log.push_back(int(entry));
                                          else if (entry > 0)
                                              unit.kick(unit.top);
                                      },
                                      [](platform::Vu1&) { log.push_back(chunk); }});
        packet.add({dma::tag(dma::ret, 0, vif::mscnt, vif::nop)});
        Shader::Use(*shader);
        calls();
    }

    // Runs what was written since the last call. Returns the entries that were called.
    static std::vector<int> calls() {
        RenderState::FlushChain();
        return std::exchange(log, {});
    }

    static ptrdiff_t cost(const std::function<void()>& write) {
        const Quadword* const before = MasterChain::write;
        write();
        return MasterChain::write - before;
    }

    template <class T>
    static T inMemory(u32 address) {
        T value;
        std::memcpy(static_cast<void*>(&value), &platform::testing::vu1().memory[address], sizeof value);
        return value;
    }

    const std::unique_ptr<TestShader> shader = std::make_unique<TestShader>();
    platform::testing::PacketMemory packet{1};
    const Matrix m = Matrix::RotationY(0.5f) * Matrix{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {3, 4, 5, 1}};
};

// What each object of a frame costs: all drawing is made of these.
TEST_F(ObjectPackets, OnlyChangesOfStateTakeRoomInTheChain) {
    EXPECT_EQ(cost([&] { Shader::Use(*shader); }), 0);
    EXPECT_EQ(cost([&] { SelectVariant(*shader, 1); }), 0) << "there is no object yet";
    EXPECT_EQ(cost([&] { EmitPacketVariant(*shader, packet.start, 1); }), 1);
    EXPECT_EQ(calls(), (std::vector<int>{chunk}));

    EXPECT_EQ(cost([&] { SendTransform(*shader, 2, m, 0, false); }), 6);
    EXPECT_EQ(cost([&] { EmitPacket(*shader, packet.start); }), 1);
    EXPECT_EQ(cost([&] { EmitPacketVariant(*shader, packet.start, 7); }), 1);
    EXPECT_EQ(cost([&] { EmitPacketVariant(*shader, packet.start, 1); }), 1);
    EXPECT_EQ(cost([&] { SelectVariant(*shader, 1); }), 0);
    EXPECT_EQ(cost([&] { SelectVariant(*shader, 0); }), 1);
    EXPECT_EQ(calls(), (std::vector<int>{30, 31, chunk, 33, 33, chunk, chunk, 31, 31}));
}

TEST_F(ObjectPackets, AChangedColourTravelsWithTheNextPacket) {
    const v4f before = inMemory<v4f>(28);
    shader->colour = {0.5f, 1, 2, 3};
    EXPECT_EQ(cost([&] { EmitPacket(*shader, packet.start); }), 1);
    calls();
    EXPECT_EQ(inMemory<v4f>(28), before) << "nobody said that it has changed";

    shader->colourPending = 1;
    EXPECT_EQ(cost([&] { EmitPacket(*shader, packet.start); }), 4);
    EXPECT_EQ(cost([&] { EmitPacket(*shader, packet.start); }), 1);
    EXPECT_EQ(calls(), (std::vector<int>{chunk, chunk}));
    EXPECT_EQ(inMemory<v4f>(28), shader->colour);
}

TEST_F(ObjectPackets, LitModesTakeTheLightsOfTheScene) {
    Light light({0, -1, 0, 0}, 0x00FF00);
    LightSet::global.AddLight(&light);
    const Matrix unlit[2];
    const struct {
        int mode;
        bool inverse;
        const Matrix* lights[2];  // null: they stay
        std::vector<int> calls;
    } cases[] = {
        {0, false, {nullptr, nullptr}, {12, 13}},
        {0, true, {nullptr, nullptr}, {12, 13}},
        {1, true, {&LightSet::global.directionMatrix, &LightSet::global.colourMatrix}, {22, 23}},
        {2, false, {&unlit[0], &unlit[1]}, {32, 33}},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.mode);
        std::memset(platform::testing::vu1().memory, 0, 40 * 16);
        SetObjectTransform(*shader, c.mode, m, 1, c.inverse);
        EXPECT_EQ(calls(), c.calls);
        EXPECT_EQ(inMemory<Matrix>(0), m);
        const Matrix none{{}, {}, {}, {}};
        EXPECT_EQ(inMemory<Matrix>(4), c.inverse ? RigidInverse(m) : none);
        EXPECT_EQ(inMemory<Matrix>(19), c.lights[0] ? *c.lights[0] : none);
        EXPECT_EQ(inMemory<Matrix>(23), c.lights[1] ? *c.lights[1] : none);
    }
}

TEST_F(ObjectPackets, AStreamDrawsTheSameAsTheChain) {
    const v4f data[3] = {{1, 2, 3, 4}, {5, 6, 7, 8}, {9, 10, 11, 12}};
    const auto reset = [&] {
        shader->ResetState();
        shader->colourPending = 1;
        std::memset(platform::testing::vu1().memory, 0, 60 * 16);
    };
    reset();
    SendTransform(*shader, 1, m, 0, true);
    SelectVariant(*shader, 1);
    EmitPacket(*shader, packet.start);
    EmitPacketVariant(*shader, packet.start, 0);
    UnpackInline(data, 3, 50);
    const std::vector<int> expected = calls();
    const std::vector<Quadword> memory(platform::testing::vu1().memory, platform::testing::vu1().memory + 60);
    EXPECT_EQ(expected.size(), 8u);
    EXPECT_EQ(inMemory<v4f>(52), data[2]);

    reset();
    {
        SpadStream stream(0x2000, 256);  // it fills up in between
        SendTransformToStream(*shader, stream, 1, m, 0, true);
        SelectVariantToStream(*shader, stream, 1);
        EmitPacketToStream(*shader, stream, packet.start);
        EmitPacketVariantToStream(*shader, stream, packet.start, 0);
        UnpackInlineToStream(data, 3, 50, stream);
    }
    EXPECT_EQ(calls(), expected);
    EXPECT_EQ(std::memcmp(memory.data(), platform::testing::vu1().memory, 60 * 16), 0);
}

TEST_F(ObjectPackets, DataIsReadWhereItLies) {
    const platform::testing::PacketMemory data{2};
    EXPECT_EQ(cost([&] { UnpackRef(data.start, 2, 60); }), 2);
    data.start[1] = {{1, 2, 3, 4}};
    calls();
    EXPECT_EQ(inMemory<Quadword>(61).word[3], 4u);
}

TEST_F(ObjectPackets, AShaderThatComesBackHasForgottenItsObject) {
    SendTransform(*shader, 2, m, 1, false);
    shader->colour = {0, 0, 0, 1};
    Shader::Use(GetDefaultShader());
    EXPECT_EQ(shader->current, 0);
    Shader::Use(*shader);
    EXPECT_EQ(shader->current, 1);
    EXPECT_EQ(shader->mode, Shader::noMode);
    EXPECT_EQ(shader->colour, (v4f{1, 1, 1, 1}));
}

TEST_F(ObjectPackets, AShaderStartsWithTheViewportInForce) {
    RenderTarget target;
    target.width = target.height = 512;
    Camera camera;
    Viewport viewport("test");
    viewport.target = &target;
    viewport.x = 16;
    viewport.y = 32;
    viewport.width = 100;
    viewport.height = 50;
    RenderState::SetViewport(&viewport);
    EXPECT_EQ(run(), std::vector<Written>{}) << "without a camera there is nothing to see";

    viewport.SetCamera(&camera);
    for (const bool newShader : {false, true}) {
        SCOPED_TRACE(newShader);
        if (newShader)
            Shader::Use(GetDefaultShader());
        else
            RenderState::SetViewport(&viewport);
        EXPECT_EQ(run(), (std::vector<Written>{{gs::SCISSOR_1, gs::scissor(16, 115, 32, 81)}}));
        EXPECT_EQ(inMemory<Matrix>(8), viewport.viewProjScreen);
        EXPECT_EQ(inMemory<Matrix>(0), Matrix());
    }
    RenderState::SetViewport(nullptr);
}

TEST_F(ObjectPackets, ModesCallTheEntriesOfTheirProgram) {
    const Shader& all = GetDefaultShader();
    EXPECT_EQ(all.objectCalls[4][0][0], 0x140002F5u);
    EXPECT_EQ(all.objectCalls[4][0][1], 0x140002F7u);
    EXPECT_EQ(all.objectCalls[4][1][0], 0x14000341u);
    EXPECT_EQ(all.objectCalls[4][1][1], 0x14000343u);
    EXPECT_EQ(GetLineShader().objectCalls[1][1][0], 0x14000000u + 810);
    EXPECT_EQ(GetBillboardShader().layoutPacket[1].word[0], 0x03000000u + 20);
    EXPECT_EQ(GetBillboardShader().layoutPacket[1].word[1], 0x02000000u + 502);
}

}  // namespace
}  // namespace corvanta
