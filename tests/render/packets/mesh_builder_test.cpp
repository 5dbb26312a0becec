#include "render/packets/mesh_builder.h"

#include <string>

#include "render/packets/master_chain.h"
#include "tests/support/chain_fixture.h"

namespace corvanta {
namespace {

constexpr f32 noDrawBit = 2048;  // the w of a vertex that completes nothing is above this

// What the vector unit finds in its buffer: the numbers of the vertices, and those that complete something.
struct Chunk {
    std::vector<int> vertices, completing;
    bool operator==(const Chunk&) const = default;
};

void PrintTo(const Chunk& chunk, std::ostream* to) {
    *to << "vertices " << ::testing::PrintToString(chunk.vertices) << " completing "
        << ::testing::PrintToString(chunk.completing);
}

// The program reads the chunks as shaders do.
class MeshBuilderTest : public ChainTest {
protected:
    static inline std::vector<Chunk> seen;
    static inline bool normals;

    static void readChunk(platform::Vu1& unit) {
        const u32 count = unit.in(0).word[0] & 0x7FFF, perVertex = normals ? 4 : 3;
        Chunk& chunk = seen.emplace_back();
        for (u32 i = 0; i < count; i++) {
            const auto vertex = [&](u32 part) { return unit.in(4 + perVertex * i + part); };
            const f32 number = vertex(0).real[0];
            EXPECT_EQ(vertex(0).real[1], 2);
            EXPECT_EQ(vertex(0).real[2], 3);
            for (const u32 component : {0, 1, 2, 3})
                EXPECT_EQ(vertex(1).word[component], u32(number) + component);
            EXPECT_EQ(vertex(2).real[0], number + 0.25f);
            for (const u32 component : {1, 2, 3})
                EXPECT_EQ(vertex(2).real[component], 1);
            if (normals) {
                EXPECT_EQ(vertex(3).real[0], -number);
            }
            chunk.vertices.push_back(int(number));
            if (vertex(0).real[3] < noDrawBit)
                chunk.completing.push_back(int(number));
        }
    }

    void SetUp() override {
        ChainTest::SetUp();
        seen.clear();
        constexpr u32 program = 2;
        platform::registerVu1Program({program, [](platform::Vu1&, u32) {}, readChunk});
        const u32 size = platform::writeVu1Upload(MasterChain::Reserve(8), program, 1);
        MasterChain::write->word[0] = dma::cnt | (size - 1);
        MasterChain::write += size;

        const u32 one = std::bit_cast<u32>(1.0f);
        Quadword* const buffers = MasterChain::Append(4);
        buffers[0] = dma::tag(dma::cnt | 3);
        buffers[1] = {{vif::base(96), vif::offset(440), vif::strow, one}};
        buffers[2] = {{one, one, one, vif::stcol}};
        buffers[3] = {{one, one, one, one}};
    }

    static void addVertices(MeshBuilder& mesh, int count) {
        for (int i = 0; i < count; i++) {
            mesh.AddVertexXYZ(f32(i), 2, 3);
            mesh.AddColourBytes(i, i + 1, i + 2, i + 3);
            mesh.AddTexCoord(f32(i) + 0.25f, 1);
            if (normals)
                mesh.AddNormalXYZ(f32(-i), 0, 0);
        }
    }

    std::vector<Chunk> draw(MeshBuilder& mesh) {
        mesh.End();
        EmitDmaCall(buffer.get());
        RenderState::FlushChain();
        return std::exchange(seen, {});
    }

    static constexpr int bufferSize = 0x4000;
    const PacketBuffer buffer = MakePacketBuffer(bufferSize / 16);
};

std::vector<int> numbers(int from, int to, int step = 1) {
    std::vector<int> all;
    for (; from < to; from += step)
        all.push_back(from);
    return all;
}

TEST_F(MeshBuilderTest, LongPrimitivesAreCutIntoChunksThatTheVectorUnitHolds) {
    struct Case {
        const char* name;
        MeshBuilder::Kind kind;
        bool withNormals;
        int maxVertices, vertices;
        std::vector<Chunk> expected;
    };
    const auto plain = [](int from, int to) { return Chunk{numbers(from, to), numbers(from, to)}; };
    const Case cases[] = {
        {"points", MeshBuilder::Point, false, 0, 100, {plain(0, 72), plain(72, 100)}},
        {"strip", MeshBuilder::TriangleStrip, false, 0, 73, {plain(0, 72), plain(70, 73)}},
        {"full strip", MeshBuilder::TriangleStrip, false, 0, 72, {plain(0, 72)}},
        {"strip with normals", MeshBuilder::TriangleStrip, true, 0, 60, {plain(0, 54), plain(52, 60)}},
        {"tiny chunks", MeshBuilder::TriangleStrip, false, 1, 5, {plain(0, 3), plain(1, 4), plain(2, 5)}},
        {"huge chunks", MeshBuilder::TriangleStrip, true, 900, 54, {plain(0, 54)}},
        {"line strip", MeshBuilder::LineStrip, false, 2, 3, {plain(0, 2), plain(1, 3)}},
        {"triangles",
         MeshBuilder::TriangleList,
         false,
         0,
         100,
         {{numbers(0, 72), numbers(2, 72, 3)}, {numbers(72, 100), numbers(74, 100, 3)}}},
        {"triangles in small chunks",
         MeshBuilder::TriangleList,
         false,
         10,
         12,
         {{numbers(0, 9), numbers(2, 9, 3)}, {numbers(9, 12), {11}}}},
        {"lines",
         MeshBuilder::LineList,
         false,
         0,
         50,
         {{numbers(0, 48), numbers(1, 48, 2)}, {numbers(48, 50), {49}}}},
        {"fan", MeshBuilder::TriangleFan, false, 0, 5, {}},
        {"nothing", MeshBuilder::TriangleStrip, false, 0, 0, {}},
    };
    for (const Case& c : cases) {
        for (const bool packed : {true, false}) {
            if (!packed && (c.kind == MeshBuilder::TriangleList || c.kind == MeshBuilder::LineList))
                continue;  // they need the packed layout
            SCOPED_TRACE(std::string(c.name) + (packed ? ", packed" : ", unpacked"));
            normals = c.withNormals;
            MeshBuilder mesh;
            mesh.Begin(buffer.get(), bufferSize);
            mesh.BeginPrimitive(c.kind, true, true, false, false, c.vertices);
            addVertices(mesh, c.vertices);
            mesh.EndPrimitive(packed, c.maxVertices);
            EXPECT_EQ(draw(mesh), c.expected);
        }
    }
}

TEST_F(MeshBuilderTest, SeveralStripsAreDrawnAsOne) {
    normals = false;
    MeshBuilder mesh;
    mesh.Begin(buffer.get(), bufferSize);
    mesh.flagged = true;
    mesh.BeginPrimitive(MeshBuilder::TriangleStrip, true, true, false, false, 7);
    addVertices(mesh, 7);
    for (const int vertex : numbers(0, 7))
        mesh.AddVertexFlag(vertex % 4 < 2);
    mesh.EndPrimitive(true, 0);
    EXPECT_EQ(draw(mesh), (std::vector<Chunk>{{numbers(0, 7), {2, 3, 6}}}));
}

// Owners change colours and positions in the packet; its layout is also that of model files.
TEST_F(MeshBuilderTest, AnUnpackedMeshCanBeChangedInPlace) {
    normals = false;
    MeshBuilder mesh;
    mesh.Begin(buffer.get(), bufferSize);
    mesh.BeginPrimitive(MeshBuilder::TriangleStrip, false, true, true, false, 4);
    addVertices(mesh, 4);
    mesh.EndPrimitive(false, 0);
    EXPECT_EQ(mesh.End(), buffer.get() + 15);
    EXPECT_EQ(mesh.GetSize(), 240);

    const Quadword* const words = buffer.get();
    EXPECT_EQ(words[0].word[0], 0x6000000Eu);
    EXPECT_EQ(words[0].half[1], 0x6C01C000'01000404u);
    EXPECT_EQ(words[1].half[0], 0x302A4000'00008004u);  // blended, textured triangle strip
    EXPECT_EQ(words[1].half[1], 0x412u);
    EXPECT_EQ(words[2].word[0], 0x01000103u);
    EXPECT_EQ(words[2].word[3], 0x6E04C005u);
    EXPECT_EQ(words[4].word[3], 0x6C048006u);
    EXPECT_EQ(words[9].word[3], 0x6C048004u);
    EXPECT_EQ(words[14].half[1], 0x17000000'00000000u);

    ASSERT_EQ(mesh.GetChunks().size(), 1u);
    const MeshChunk& chunk = mesh.GetChunks()[0];
    EXPECT_EQ(chunk.vertices, 4);
    EXPECT_EQ(chunk.colours, words[3].word);
    EXPECT_EQ(chunk.texCoords, words[5].real);
    EXPECT_EQ(chunk.positions, words[10].real);
    EXPECT_EQ(chunk.normals, nullptr);
}

TEST_F(MeshBuilderTest, WhatDoesNotFitIsLeftOut) {
    normals = false;
    constexpr u32 canary = 0xDEADBEEF;
    buffer[60].word[0] = canary;
    MeshBuilder mesh;
    mesh.Begin(buffer.get(), 60 * 16);
    for (const int vertices : {4, 72, 5}) {
        mesh.BeginPrimitive(MeshBuilder::TriangleStrip, true, true, false, false, vertices);
        addVertices(mesh, vertices);
        mesh.EndPrimitive(true, 0);
    }
    EXPECT_EQ(draw(mesh),
              (std::vector<Chunk>{{numbers(0, 4), numbers(0, 4)}, {numbers(0, 5), numbers(0, 5)}}));
    EXPECT_EQ(buffer[60].word[0], canary);
}

TEST_F(MeshBuilderTest, ColoursHave128AsFullIntensity) {
    MeshBuilder mesh;
    mesh.Begin(buffer.get(), bufferSize);
    mesh.BeginPrimitive(MeshBuilder::Point, false, false, false, false, 2);
    mesh.AddVertex({});
    mesh.AddColourFloats(1, 0.5f, 0, 1);
    mesh.AddVertex({});
    mesh.AddColourVector({2, 0.25f, 0, 1});  // beyond the range it starts anew
    mesh.EndPrimitive(true, 0);
    EXPECT_EQ(mesh.GetChunks()[0].colours[0], 0x80004080u);
    EXPECT_EQ(mesh.GetChunks()[0].colours[1], 0x80002000u);
}

}  // namespace
}  // namespace corvanta
