#include "tests/physics/testdrive_roadside.h"

#include <cmath>
#include <map>

#include "core/maths/trigonometry.h"
#include "core/text/string.h"
#include "database/geometry/sod_mesh.h"
#include "devices/polled_device.h"
#include "physics/car/car_ground.h"
#include "physics/rigid_body_state.h"
#include "render/packets/mesh_builder.h"
#include "render/packets/object_packets.h"
#include "render/renderer.h"
#include "render/shaders/shader.h"
#include "tests/support/published.h"

namespace corvanta {
namespace {

constexpr const char* pieceNames[] = {".nose",     ".frontwing", ".rearwing", ".wheel_fl",
                                      ".wheel_fr", ".wheel_rr",  ".wheel_rl"};
constexpr f32 camberShown = 2.5f;   // times what the tyres have: a real lean is hard to see
constexpr int firstWheelPiece = 4;  // among the car's pieces, behind the body and its three parts

Matrix placeOf(const RigidBodyState& body) {
    Matrix m = body.rows;
    m.r3 = {body.position.x, body.position.y, body.position.z, 1};
    return m;
}

// The place of a part on the car, where it is attached.
Matrix placeOn(const Matrix& body, v4f attachment) {
    Matrix m = body;
    m.r3 = v4f{attachment.x, attachment.y, attachment.z, 1} * body;
    return m;
}

// The wheel steers and leans with its hub, and turns round it.
void poseWheel(CarScene::Piece& piece, int wheel, const Matrix& body, v4f attachment,
               const CarDynamicsState& dynamics) {
    const f32 steer = isFront(wheel) ? isLeft(wheel) ? dynamics.steerLeft : dynamics.steerRight : 0;
    const Matrix hub = Matrix::RotationZ(camberShown * dynamics.camber[wheel]) * Matrix::RotationY(steer) *
                       placeOn(body, attachment - v4f{0, dynamics.travel[wheel] - restTravel, 0, 0});
    piece.place = Matrix::RotationX(dynamics.wheelAngle[wheel]) * hub;
    piece.shapes = {hub, hub};
}

}  // namespace

// The edges of the ground's triangles along the main straight, in the colours of their surfaces.
class RoadsideScene::Ground : public SceneObject {
public:
    Ground() : SceneObject(RL_Landscape, renders) {
        std::map<int, std::vector<const SodTriangle*>> stretches;
        for (const SodTriangle& triangle : g_SodMesh->Triangles()) {
            const v4f corner = g_SodMesh->Vertices()[triangle.vertex[0]];
            if (std::abs(corner.x) < 60 && corner.z > -60 && corner.z < 1060)
                stretches[int(std::floor(corner.z / stretchLength))].push_back(&triangle);
        }
        for (const auto& [place, triangles] : stretches)
            packets.push_back({f32(place) * stretchLength, Draw(triangles)});
    }

    void Render(SceneView* view) override {
        Shader& shader = GetLineShader();
        Shader::Use(shader);
        Renderer::SetBlendMode(128, Blend::ByAlpha);
        SetObjectTransform(shader, 0, Matrix(), 1, false);
        for (const Stretch& stretch : packets)
            if (std::abs(stretch.z - view->camera.transform.r3.z) < sight)
                EmitPacket(shader, stretch.packet.get());
    }

private:
    static constexpr f32 stretchLength = 20, sight = 120;  // m
    struct Stretch {
        f32 z;
        MeshBlock packet;
    };

    static MeshBlock Draw(const std::vector<const SodTriangle*>& triangles) {
        constexpr u32 colours[] = {0x80706C68, 0x802020C0, 0x80306030, 0x804080A0};  // by surface
        const int packetSize = 4096 + int(triangles.size()) * 200;
        MeshBlock packet = NewMeshBlock(packetSize);
        MeshBuilder mesh;
        mesh.Begin(packet.get(), packetSize);
        mesh.BeginPrimitive(MeshBuilder::LineList, false, false, false, false, int(triangles.size()) * 6);
        for (const SodTriangle* triangle : triangles)
            for (int edge = 0; edge < 3; ++edge)
                for (const int corner : {edge, (edge + 1) % 3}) {
                    mesh.AddVertex(g_SodMesh->Vertices()[triangle->vertex[corner]]);
                    mesh.AddColour(colours[surfaceKind(triangle->surface)]);
                }
        mesh.EndPrimitive(true, 0);
        mesh.End();
        return packet;
    }

    std::vector<Stretch> packets;
};

RoadsideScene::RoadsideScene() : CarScene("cars/aldermor/aldermor", "cars/wheels/wheels"), view("roadside") {
    for (Piece& piece : car) {
        attachments.push_back(piece.place.r3);
        for (auto& [hash, shape] : piece.model.shapes)
            shape.hasOwnMatrix = true;
    }
    view.viewport.x = view.viewport.y = 0;
    view.camera.SetClipRange(0.5f, 1500);
    layers.AddView(&view);
    ground = std::make_unique<Ground>();
}

RoadsideScene::~RoadsideScene() = default;

void RoadsideScene::Pose() {
    const auto dynamics = published<CarDynamicsState>("car00.dynamics");
    const Matrix whole = placeOf(published<RigidBodyState>("car00.rigidbody"));
    pieces = ~0u;
    for (int i = 0; i < int(car.size()); ++i) {
        const v4f attachment = dynamics.bodyOffset + attachments[i];
        if (i < firstWheelPiece)
            car[i].place = placeOn(whole, attachment);
        else
            poseWheel(car[i], i - firstWheelPiece, whole, attachment, dynamics);
        if (i > 0)
            PoseLoose(i);
    }

    // The suspension's rods follow the front wheels.
    for (int i = 0; i < 2; ++i) {
        Matrix strut;
        strut.r0.y = (isLeft(i) ? 1 : -1) * (dynamics.travel[i] - restTravel) / 0.68f;
        car[0].shapes[i] = strut * car[0].place;
    }
}

// A piece that has come off lies by itself, until it is cleared away.
void RoadsideScene::PoseLoose(int i) {
    const String name("car00", pieceNames[i - 1]);
    if (!published<PieceState>(name).loose)
        return;
    const auto body = published<RigidBodyState>(String(name, ".rigidbody"));
    car[i].place = placeOf(body);
    if (!body.active)
        pieces &= ~(1u << i);
}

// The nearest camera along the road follows the car, and always shows it in the same size.
void RoadsideScene::MoveCameras() {
    constexpr f32 between = 40, above = 0.6f, width = 2.6f;  // m
    const v4f at = car[0].place.r3 + v4f{0, 0.4f, 0, 0};
    const v4f eye{side, at.y + above, between * std::round(at.z / between), 0};
    view.camera.SetLens(LookingFrom(eye, at), false, width / length(at - eye));
}

void RoadsideScene::Frame() {
    PolledDevice::PollAll();
    Pose();
    ShowViews();
}

}  // namespace corvanta
