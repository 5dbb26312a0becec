#include "cars/car_model.h"

#include "cars/car_visual.h"
#include "cars/effects/car_shadows.h"
#include "core/maths/trigonometry.h"
#include "database/team.h"
#include "models/resource_cache.h"
#include "tests/cars/car_field_test.h"
#include "tests/support/archive.h"
#include "tests/support/loaded_ground.h"
#include "tests/support/text_files.h"
#include "track/track_data.h"

namespace corvanta {
namespace {

class CarPose : public CarFieldTest {
protected:
    static void expectNear(v4f actual, v4f expected) {
        EXPECT_LT(length(actual - expected), 0.005f) << actual.x << ", " << actual.y << ", " << actual.z;
    }
    static bool isShown(const auto& piece) {
        EXPECT_EQ(piece.shadow->visible, piece.instance.renderFlags == CarMeshInstance::Shown);
        return piece.shadow->visible;
    }
    static bool shows(const CarMeshInstance& instance, StringRef texture) {
        return !instance.meshes[instance.meshIndex]
                    ->FindPartsByTexture(ResourceCache::FindByName(texture))
                    .empty();
    }
};

TEST_F(CarPose, WheelsSteerSpinAndDropAndTheRodsOfBothSidesFollow) {
    CarField field;
    StandingCar& car = *field.Add("corrin", {10, 0, 20});
    car.body.rows = Matrix::RotationY(pi / 2);  // it looks along x
    car.dynamics.travel[0] = car.dynamics.travel[1] = restTravel + 0.05f;
    car.dynamics.steerRight = 0.3f;
    car.dynamics.wheelAngle[1] = pi / 2;
    car.dynamics.camber[2] = 0.04f;
    field.Update();

    const CarWheelInstance& right = car.model->wheels[1].instance;
    expectNear(right.worldMatrix.r3, {11.705f, 0.275f, 19.27f});
    const v4f steered{std::cos(0.3f), 0, -std::sin(0.3f)};
    expectNear(right.auxMatrices[0].r2, steered);
    expectNear(right.worldMatrix.r1, steered);  // its top has rolled to the front
    EXPECT_NEAR(car.model->wheels[2].instance.hubFrame.r0.y, 0.1, 0.002);

    const CarMeshInstance& body = car.model->parts[CarModel::Body].instance;
    EXPECT_NEAR((v4f{-0.68f, 0.42f, 1.7f, 1} * body.auxMatrices[0]).y, 0.37, 1e-3);
    EXPECT_NEAR((v4f{0.68f, 0.42f, 1.7f, 1} * body.auxMatrices[1]).y, 0.37, 1e-3);
}

TEST_F(CarPose, DriverMakerCompoundAndSpeedChooseTheMeshes) {
    CarField field;
    StandingCar& car = *field.Add("brightwr", {}, DriverKind::Second);
    EXPECT_TRUE(shows(car.model->parts[CarModel::NosePart].instance, "cars/brightwr/livery2.mip"));
    const struct {
        i8 compound;
        f32 speed;
        const char* sidewall;
    } cases[] = {{0, 20, "100"}, {0, 20.1f, "101"}, {1, 60, "112"}, {9, 0, "120"}, {-3, 0, "100"}};
    for (const auto& c : cases) {
        car.dynamics.compound = c.compound;
        car.dynamics.wheelSpeed[3] = c.speed;
        field.Update();
        EXPECT_TRUE(shows(car.model->wheels[3].instance, String("cars/wheels/wall", c.sidewall, ".mip")))
            << c.sidewall;
    }
}

TEST_F(CarPose, LostPiecesLieAtTheirBodiesUntilTheseRest) {
    CarField field;
    StandingCar& car = *field.Add("corrin", {});
    CarModel& model = *car.model;
    for (const auto pose : {&CarModel::UpdatePose, &CarModel::UpdatePoseFast}) {
        const v4f place{3, 0.1f, pose == &CarModel::UpdatePose ? 7.0f : 9.0f};
        for (StandingCar::Piece* piece : {&car.frontWing, &car.frontLeftWheel}) {
            piece->state.loose = piece->body.active = 1;
            piece->body.position = place;
        }
        (model.*pose)();
        expectNear(model.parts[CarModel::FrontWingPart].instance.worldMatrix.r3, place);
        expectNear(model.wheels[0].instance.worldMatrix.r3, place);
        expectNear(model.wheels[0].instance.auxMatrices[0].r3, {-0.73f, 0.325f, 1.705f});
        EXPECT_TRUE(isShown(model.wheels[0]));

        car.frontWing.body.active = car.frontLeftWheel.body.active = 0;
        (model.*pose)();
        model.SetRenderFlags(CarMeshInstance::InView, true);  // as for every view's own car
        EXPECT_FALSE(isShown(model.parts[CarModel::FrontWingPart]));
        EXPECT_FALSE(isShown(model.wheels[0]));
        EXPECT_TRUE(isShown(model.wheels[1]));
    }
    car.logic.solid = 0;
    model.UpdatePoseFast();
    EXPECT_FALSE(model.visible || isShown(model.parts[CarModel::Body]) || isShown(model.wheels[1]));
}

TEST_F(CarPose, FarCarsGetFewerFullPosesButAllOnACut) {
    CarField field(true);
    const v4f eye{0, 1, 0};
    field.Look(eye, {0, 1, 1});
    field.Draw();
    const f32 metre = 1 / std::sqrt(field.View().viewport.prevZoomInv);
    for (const f32 distance : {2.9f, 19.9f, 20.1f})
        field.Add("corrin", {0, 0, distance * metre});
    field.Update();

    const auto countFullPoses = [&](int frames) {
        std::vector<int> counts(field.cars.size());
        for (int frame = 0; frame < frames; frame++) {
            for (StandingCar& car : field.cars)
                car.dynamics.tyreDirt[0] += 0.01f;
            field.Update();
            for (size_t i = 0; i < counts.size(); i++)
                counts[i] += field.cars[i].model->wheels[0].instance.tyreBlend.dirt ==
                             field.cars[i].dynamics.tyreDirt[0];
        }
        return counts;
    };
    EXPECT_EQ(countFullPoses(16), (std::vector{16, 8, 2}));
    field.Look(eye - v4f{0, 0, 4.1f}, {0, 1, 1});
    EXPECT_EQ(countFullPoses(1), (std::vector{1, 1, 1}));
}

TEST_F(CarPose, ACarAppearsInTheLightOfItsPlaceAndEasesIntoShade) {
    samplegen::GroundMesh mesh;
    mesh.vertices = {{-9, 0, -9}, {9, 0, -9}, {9, 0, 9}, {-9, 0, 9}};
    mesh.add(0, 1, 2, samplegen::Tarmac, 255);
    mesh.add(2, 3, 0, samplegen::Tarmac, 102);
    mesh.linkNeighbours();
    const LoadedGround ground(mesh);
    CarField field;
    StandingCar& car = *field.Add("corrin", {});
    car.dynamics.groundTriangle = 0;
    field.Update();
    EXPECT_EQ(car.model->GetLightLevel(), 1);

    car.dynamics.groundTriangle = 1;
    field.Update();
    EXPECT_FLOAT_EQ(car.model->wheels[2].instance.lightLevel, 0.95f);
    for (int frame = 0; frame < 20; frame++)
        field.Update();
    EXPECT_FLOAT_EQ(car.model->visual->GetWheelParam(), 0.4f);
}

TEST_F(CarPose, AGhostFadesNearTheCameraAndFarFromIt) {
    CarField field;
    CarModel& ghost = *field.Add("studio", {}, DriverKind::Other, CarModelRole::Ghost)->model;
    for (const auto& [distance, opacity] :
         {std::pair{4.0f, 0.0f}, {10, 0.5f}, {30, 1}, {72.5f, 0.5f}, {96, 0}}) {
        field.Look({distance, StandingCar::centreOfMassHeight, 0}, {});
        field.Draw();
        EXPECT_NEAR(ghost.wheels[3].shadow->intensity, opacity, 1e-4) << distance;
        EXPECT_EQ(ghost.IsDrawn(), opacity > 0) << distance;
    }
}

TEST_F(CarPose, ASixWheelerBringsItsOwnWheels) {
    std::vector<ArchivedFile> members;
    {
        const Wad wheels("cars/wheels/wheels.wad", "donor");
        int size;
        const auto lod = Input::load("donor:wheels.fl.lod", size);
        for (const char* name : {"six.lod", "six.fl.lod", "six.fl1.lod", "six.fr1.lod"})
            members.push_back({name, std::string(lod.get(), size_t(size))});
    }
    members.push_back({"six.pos",
                       "<positions>\n<mesh>\n<name>fl</name>\n</mesh>\n<mesh>\n<name>fr1</name>\n"
                       "<pos>(0.7,0.3,1)</pos>\n</mesh>\n</positions>\n"});
    const TextFiles files{
        {"Cars/CarMeshes.xml", "<CarMesh name=\"six\">\n<6wheeler>true</6wheeler>\n</CarMesh>\n"},
        {"six.wad", ArchiveOf(members)}};
    CarMeshCatalogue::Get().Init();
    g_Teams.Find(hashOf("corrin"))->model = "six";

    CarField field;
    StandingCar& car = *field.Add("corrin", {});
    car.dynamics.travel[1] += 0.1f;
    field.Draw();
    const CarModel& model = *car.model;
    EXPECT_TRUE(model.wheels[0].IsPresent());
    EXPECT_FALSE(model.wheels[1].IsPresent() || model.extraWheels[0].IsPresent() ||
                 model.parts[1].IsPresent());
    expectNear(model.extraWheels[1].instance.worldMatrix.r3, {0.7f, 0.2f, 1});
    EXPECT_TRUE(isShown(model.extraWheels[1]));
    car.logic.solid = 0;
    field.Update();
    EXPECT_FALSE(isShown(model.extraWheels[1]));
}

TEST_F(CarPose, FullPoolsMakeNoMoreCarsOrShadows) {
    CarField field(false, 23);
    for (int i = 0; i < 23; i++)
        ASSERT_TRUE(field.Add("studio", {}));
    EXPECT_FALSE(field.Add("studio", {}));
    EXPECT_TRUE(field.cars.back().model->parts[3].shadow);  // the 180th
    EXPECT_FALSE(field.cars.back().model->wheels[0].shadow);
    field.Draw();
}

TEST_F(CarPose, AShadowLiesOnTheGroundAndBeyondItsEdgeOnALentHeight) {
    samplegen::GroundMesh mesh;
    mesh.vertices = {{-9, 1, -10}, {9, 1, -10}, {9, 3, 10}, {-9, 3, 10}};
    mesh.add(0, 1, 2, samplegen::Tarmac, 255);
    mesh.add(2, 3, 0, samplegen::Tarmac, 255);
    mesh.linkNeighbours();
    const LoadedGround ground(mesh);

    Matrix place;
    const auto shadow = ShadowMesh::Create(ShadowMesh::Kind::Square, "");
    shadow->Build({-1, 0, -2}, {1, 0, 2}, &place, nullptr, 1);
    const auto cornerAt = [&](v4f position) {
        place.r3 = position;
        shadow->Update(0);
        return shadow->Corner(0, 3);
    };
    expectNear(cornerAt({0, 7, 0, 1}), {1.75f, 2.37f, 3.5f});
    expectNear(cornerAt({8, 7, 0, 1}), {9.75f, 2.02f, 3.5f});    // as high as its centre
    expectNear(cornerAt({20, 7, 0, 1}), {21.75f, 7.02f, 3.5f});  // nothing is known of the ground
    shadow->groundHint = 0;
    EXPECT_LT(cornerAt({20, 7, 0, 1}).y, 3.1f);  // the border's height

    shadow->fallback = shadow.get();
    cornerAt({0, 7, 5, 1});
    EXPECT_NEAR(cornerAt({20, 7, 5, 1}).y, 2.52, 1e-3);
}

TEST_F(CarPose, TheDriverFeelsTheBendAheadAndTheGround) {
    CarField field;
    StandingCar& car = *field.Add("corrin", {});
    car.dynamics.speed = 40;
    std::ranges::copy(std::array{0, 9, 24, 25}, car.dynamics.surface);

    std::vector<v4f> circle;  // to the right, from the origin along z
    for (int i = 0; i < 1000; i++)
        circle.push_back({300 - 300 * std::cos(f32(i) * pi / 500), 0, 300 * std::sin(f32(i) * pi / 500), 1});
    const TrackLine line("line", circle);
    TrackData track;
    track.racingLine = &line;
    track.finishPoint = 750;
    car.logic.lapFraction = 0.25f;
    g_TrackData = &track;

    const DrivingCues cues = car.model->visual->GetDrivingCues();
    EXPECT_NEAR(cues.bend, 0.79, 0.01);
    EXPECT_NEAR(cues.lookTarget.z, 58.4, 0.5);
    EXPECT_FLOAT_EQ(cues.speedFactor, 0.4f);
    EXPECT_FLOAT_EQ(cues.roughness, 3);
    car.body.position.x = 30;
    EXPECT_LT(car.model->visual->GetDrivingCues().bend, 0);
    g_TrackData = nullptr;
}

}  // namespace
}  // namespace corvanta
