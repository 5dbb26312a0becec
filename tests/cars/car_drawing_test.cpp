#include <algorithm>

#include "cars/meshes/car_graphics_manager.h"
#include "core/memory/memory.h"
#include "database/team.h"
#include "platform/host_heap.h"
#include "platform/packets.h"
#include "render/detail_levels.h"
#include "render/display.h"
#include "render/packets/object_packets.h"
#include "render/renderer.h"
#include "render/scene/light.h"
#include "render/shaders/shader.h"
#include "render/textures/texture.h"
#include "render/textures/vram_manager.h"
#include "tests/cars/car_field_test.h"

namespace corvanta {
namespace {

using Pixels = std::vector<u32>;

int channel(u32 pixel, int index) { return int(pixel >> 8 * index & 0xFF); }

class CarDrawing : public CarFieldTest {
protected:
    static u32 pixelAt(CarField& field, const Pixels& picture, v4f point) {
        point.w = 1;
        const v4f place = field.View().viewport.ProjectToScreen(point);
        const int x = int(place.x) - 2048 + Display::width / 2, y = int(place.y) - 2048 + Display::height / 2;
        return picture.at(size_t(y * Display::width + x));
    }
    static int differences(const Pixels& a, const Pixels& b) {
        int count = 0;
        for (size_t i = 0; i < a.size(); i++)
            count += a[i] != b[i];
        return count;
    }
    static Pixels depths() {
        const u32 block = Display::DrawTarget().depth->start / 256, width = u32(Display::width);
        return platform::testing::framePixels(block, width / 64, platform::gs::Z24,
                                              {0, 0, width, u32(Display::height)});
    }
    int entries() const {
        int count = 0;
        for (const CarBatch& batch : manager.Batches())
            count += int(batch.Entries().size());
        return count;
    }

    CarGraphicsManager& manager = CarGraphicsManager::Get();
};

// Draws every piece of every car with clipping and without any test, in place of the manager.
class AllPieces : public SceneObject {
public:
    explicit AllPieces(const CarField& cars) : SceneObject(RL_CarAccessories, renders), field(cars) {}

    void Render(SceneView* view) override {
        Shader::Use(GetDefaultShader());
        GetDefaultShader().colourPending = 1;
        for (const StandingCar& car : field.cars) {
            for (const CarPartSlot& part : car.model->parts)
                Draw(part.instance, *view);
            for (const CarWheelSlot& wheel : car.model->wheels)
                Draw(wheel.instance, *view);
        }
    }

private:
    static void Draw(const CarMeshInstance& piece, const SceneView& view) {
        const v4f way = piece.worldMatrix.r3 - view.camera.transform.r3;
        const int level = dot(way, way) * view.viewport.prevZoomInv >= piece.Mesh().lodDistance[1];
        Renderer::SetBlendMode(128, Blend::ByFixed);
        for (const LodPart& part : piece.Mesh().levels[size_t(level)]) {
            if (part.flags & LodPart::seeThrough)
                continue;
            Texture::Bind(part.texture);
            Emit(piece.worldMatrix, part.packets);
            for (const ShapeGroup& group : part.groups)
                Emit(piece.auxMatrices[group.shape->matrixIndex], group.packets);
        }
    }
    static void Emit(const Matrix& place, const std::vector<LodPacket>& packets) {
        Matrix lights = LightSet::global.directionMatrix;
        lights.r3 = {0.6f, 0.6f, 0.6f, 1};
        SendTransformAndLights(GetDefaultShader(), place, lights, LightSet::global.colourMatrix, 5, 1, false);
        for (const LodPacket& packet : packets)
            EmitPacket(GetDefaultShader(), packet.data.get());
    }

    const CarField& field;
};

TEST_F(CarDrawing, TheCullLeavesThePictureOfAllCarsDrawnWithClipping) {
    CarField field;
    field.AddGrid();
    manager.envMap = nullptr;
    for (StandingCar& car : field.cars) {  // see-through parts depend on the order of drawing
        const auto dropSeeThrough = [](CarMeshInstance& piece) {
            for (std::vector<LodPart>& level : piece.meshes[0]->levels)
                std::erase_if(level, [](const LodPart& part) { return part.flags & LodPart::seeThrough; });
        };
        dropSeeThrough(car.model->parts[CarModel::Body].instance);
        for (CarWheelSlot& wheel : car.model->wheels)
            dropSeeThrough(wheel.instance);
    }
    const AllPieces reference(field);
    const struct {
        const char* name;
        v4f eye, at;
        f32 lens;
    } cameras[] = {
        {"from the last place", {2.5f, 2, -158}, {0, 0, -100}, 0.35f},
        {"in a cockpit", {-2.5f, 0.85f, -64}, {-2.5f, 0.5f, -54}, 0.6f},
        {"at a wheel", {-1.45f, 0.4f, -46.6f}, {-3, 0.3f, -48}, 0.6f},
        {"across the grid", {14, 3, -60}, {0, 0, -70}, 0.35f},
        {"zoomed from the front", {6, 8, 90}, {0, 0, -20}, 0.04f},
        {"from above", {1, 30, -80}, {0, 0, -79}, 0.5f},
    };
    for (const auto& camera : cameras) {
        field.Look(camera.eye, camera.at, camera.lens);
        RenderLayers::records[RL_CarGraphics].renderEnabled = 1;
        RenderLayers::records[RL_CarAccessories].renderEnabled = 0;
        const Pixels culledPicture = field.Draw();
        const Pixels culledDepths = depths();
        const auto seen =
            std::ranges::count_if(field.cars, [](const StandingCar& car) { return car.model->IsDrawn(); });
        RenderLayers::records[RL_CarGraphics].renderEnabled = 0;
        RenderLayers::records[RL_CarAccessories].renderEnabled = 1;

        // Where two surfaces meet at one depth, the later one wins.
        const int covered = differences(culledPicture, Pixels(culledPicture.size(), CarField::groundColour));
        EXPECT_GT(covered, 2000) << camera.name;
        EXPECT_LT(differences(culledPicture, field.Draw()), covered / 100) << camera.name;
        EXPECT_EQ(differences(culledDepths, depths()), 0) << camera.name;
        if (camera.lens > 0.4f) {
            EXPECT_LT(seen, 12) << camera.name;
        }
    }
}

TEST_F(CarDrawing, DistanceAndDetailChooseTheLevelButTheOwnCarKeepsTheFinest) {
    CarField field;
    CarModel& car = *field.Add("corrin", {})->model;
    const auto entriesFrom = [&](f32 distance) {
        field.Look({distance, 1, 0}, {});
        field.Draw();
        return entries();
    };
    const int fine = entriesFrom(30), coarse = entriesFrom(60);
    EXPECT_LT(coarse, fine);
    EXPECT_GT(coarse, 0);
    LowerDetail(0);
    EXPECT_EQ(entriesFrom(30), coarse);
    field.View().ownCar = &car;
    EXPECT_EQ(entriesFrom(60), fine);
    car.SetRenderFlags(CarMeshInstance::InView, false);
    EXPECT_EQ(entriesFrom(30), 0);
    car.SetViewIndex(0);
    EXPECT_EQ(entriesFrom(30), fine);
}

TEST_F(CarDrawing, PaintIsOpaqueGleamsAndStandsOnAShadow) {
    CarField field;
    field.Add("aldermor", {});
    field.Look({-5, 4, 2}, {0, 0.3f, 0});
    const Pixels gleaming = field.Draw();
    manager.envMap = nullptr;
    const Pixels matt = field.Draw();

    const u32 paint = pixelAt(field, matt, {0, 0.62f, 1.05f});
    EXPECT_NEAR(channel(paint, 0), 0xC8, 8);
    EXPECT_NEAR(channel(paint, 1), 0x10, 8);
    int bright = 0, darker = 0;
    for (size_t i = 0; i < matt.size(); i++) {
        const int added = channel(gleaming[i], 1) - channel(matt[i], 1);
        bright += added > 60;
        darker += added < 0;
    }
    EXPECT_GT(bright, 200);
    EXPECT_EQ(darker, 0);

    const int ground = channel(CarField::groundColour, 0);
    const int near = channel(pixelAt(field, matt, {-0.76f, 0, 0}), 0),
              far = channel(pixelAt(field, matt, {-0.95f, 0, 0}), 0);
    EXPECT_TRUE(near < ground * 3 / 4 && near < far && far < ground) << near << " " << far;
}

TEST_F(CarDrawing, EachWheelHasItsOwnDirtAndEachCarItsOwnRainLight) {
    CarField field;
    StandingCar& left = *field.Add("corrin", {-1.1f, 0, 0});
    field.Add("corrin", {1.1f, 0, 0});
    left.dynamics.tyreGrass[2] = 1;
    left.dynamics.tyreDirt[3] = 1;
    left.logic.status = CarStatus::RearLight;
    field.Look({0, 0.5f, -8}, {0, 0.4f, 0});
    const Pixels picture = field.Draw();

    const auto treadAt = [&](f32 x, int colour) {
        int sum = 0;
        for (int i = -5; i < 5; i++)
            sum += channel(pixelAt(field, picture, {x + 0.025f * f32(i), 0.38f + 0.012f * f32(i), -1.72f}),
                           colour);
        return sum / 10;
    };
    EXPECT_NEAR(treadAt(0.39f, 1), treadAt(0.39f, 2), 3) << "clean";
    EXPECT_GT(treadAt(-0.39f, 1), treadAt(-0.39f, 0) + 5) << "green";
    EXPECT_GT(treadAt(-1.81f, 0), treadAt(0.39f, 0) + 25) << "sandy";
    EXPECT_GT(channel(pixelAt(field, picture, {-1.1f, 0.32f, -1.96f}), 0),
              channel(pixelAt(field, picture, {1.1f, 0.32f, -1.96f}), 0) + 60);

    CarMeshCatalogue::Get().grassTexture = nullptr;
    EXPECT_EQ(pixelAt(field, field.Draw(), {-1.81f, 0.38f, -1.72f}),
              pixelAt(field, picture, {-1.81f, 0.38f, -1.72f}));
}

TEST_F(CarDrawing, AGhostOnlyAddsLightAndACarOfTheGarageFadesAsAWhole) {
    {
        CarField field;
        CarModel& ghost = *field.Add("aldermor", {}, DriverKind::Other, CarModelRole::Ghost)->model;
        field.Look({-16, 6, 6}, {}, 0.15f);
        RenderLayers::records[RL_ShadowRender].renderEnabled = 0;
        const Pixels picture = field.Draw();
        EXPECT_TRUE(ghost.IsDrawn());
        EXPECT_GT(differences(picture, Pixels(picture.size(), CarField::groundColour)), 5000);
        EXPECT_TRUE(std::ranges::all_of(
            picture, [](u32 pixel) { return channel(pixel, 1) >= channel(CarField::groundColour, 1); }));
    }
    Published<CarDynamicsState> dynamics(CarModel::FakeStateName(CarModel::FakeDynamics).hash());
    std::ranges::fill(dynamics.travel, restTravel);
    const Published<CarLogicState> logic(CarModel::FakeStateName(CarModel::FakeLogic).hash());
    const Published<RigidBodyState> body(hashOf("fakepiece.rigidbody"));
    CarField garage;
    CarModel& car = *garage.Add("aldermor", {}, DriverKind::Other, CarModelRole::Garage)->model;
    manager.envMap = nullptr;
    RenderLayers::records[RL_ShadowRender].renderEnabled = 0;
    const u32 whole = pixelAt(garage, garage.Draw(), {0, 0.62f, 1.05f});
    car.SetFade(0.5f);
    const u32 half = pixelAt(garage, garage.Draw(), {0, 0.62f, 1.05f});
    EXPECT_GT(channel(whole, 0), 180);
    EXPECT_NEAR(channel(half, 0), (channel(whole, 0) + channel(CarField::groundColour, 0)) / 2, 3);
}

TEST_F(CarDrawing, ACarWithoutArchiveRacesUnseenAndBatchesMayBeMadeAndDroppedTwice) {
    g_Teams.Find(hashOf("isenby"))->model = "cars/gone/gone";
    CarField field;
    field.Add("isenby", {});
    const Pixels empty = field.Draw();
    EXPECT_EQ(std::ranges::count(empty, CarField::groundColour), std::ssize(empty));

    field.Add("corrin", {});
    const Pixels picture = field.Draw();
    manager.SetupCars();
    EXPECT_TRUE(field.Draw() == picture);
    manager.ReleaseCars();
    manager.ReleaseCars();
    field.Draw();
    EXPECT_EQ(entries(), 0);
}

TEST_F(CarDrawing, AFrameOfTheGridAllocatesNothingAndAFieldLeavesNothingBehind) {
    const auto allocations = [] { return Memory::GetAllocationCount() + platform::hostAllocations; };
    int used = 0;
    for (int round = 0; round < 3; round++) {
        {
            CarField field(true);
            field.AddGrid();
            field.cars.back().dynamics.tyreDirt[2] = 0.5f;
            field.Look({2.5f, 2, -158}, {0, 0, -100});
            for (int frame = 0; frame < 3; frame++)
                field.Frame();
            const u64 before = allocations();
            field.Frame();
            EXPECT_EQ(allocations(), before);
        }
        EXPECT_TRUE(round == 0 || Memory::GetUsedBytes() == used);
        used = Memory::GetUsedBytes();
    }
    EXPECT_EQ(platform::testing::chainsBrokenOff(), 0u);
}

}  // namespace
}  // namespace corvanta
