#include "cars/car_model.h"

#include <algorithm>

#include "cars/car_visual.h"
#include "cars/effects/car_shadows.h"
#include "cars/meshes/car_graphics_manager.h"
#include "database/driver.h"
#include "database/team.h"
#include "models/resource_cache.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

constexpr StringRef partBlockSuffixes[CarModel::partCount] = {"", ".nose", ".frontwing", ".rearwing"};
constexpr StringRef wheelBlockSuffixes[wheelCount] = {"fl", "fr", "rr", "rl"};

// Shapes that steer with a wheel but don't spin.
constexpr StringRef hubShapes[wheelCount] = {"Scoop_L", "Scoop_R", "RearRightWheel_inner",
                                             "RearLeftWheel_inner"};

constexpr f32 ghostShadowStrength = 0.5f;

String driverIdOf(const Team* team, const Driver* driver) {
    if (driver)
        return driver->name;
    return team ? String(team->name, "_CustomDriver") : String("CustomDriver");
}

CarPartSlot partSlot(StringRef car, CarModelRole role, CarModel::Part part) {
    return CarPartSlot(role == CarModelRole::Garage ? CarModel::FakePieceName(part)
                                                    : String(car, partBlockSuffixes[part]));
}

CarWheelSlot wheelSlot(StringRef car, CarModelRole role, int wheel) {
    return CarWheelSlot(role == CarModelRole::Garage ? CarModel::FakeWheelName(wheel)
                                                     : String(car, ".wheel_", wheelBlockSuffixes[wheel]));
}

LodShape* findShape(LodModel& mesh, StringRef name) {
    const auto found = mesh.shapes.find(name.hash());
    return found == mesh.shapes.end() ? nullptr : &found->second;
}

void takeAlloys(CarWheelInstance& wheel, const CarMeshRecord& record) {
    wheel.alloyTexture = ResourceCache::FindByName(record.alloysNormal);
    wheel.alloyBlurTexture = ResourceCache::FindByName(record.alloysBlurred);
}

CarModel* carOfNumber(int number) {
    return SceneContext::current ? SceneContext::current->GetCar(number) : nullptr;
}

StringRef bodyShadowOf(const Team* team) {
    return team && !team->chassis_texture_name.empty() ? StringRef(team->chassis_texture_name)
                                                       : "cars/shadows/Chassis_Default_64.mip";
}

}  // namespace

DriverKind DriverKindOf(const Team& team, StringRef driver) {
    return driver == team.driver1   ? DriverKind::First
           : driver == team.driver2 ? DriverKind::Second
                                    : DriverKind::Other;
}

StringRef CarModel::FakeStateName(FakeState state) {
    static constexpr StringRef names[] = {"fakestate.dynamics", "fakestate.logic", "fakestate.rigidbody"};
    return names[state];
}

String CarModel::FakePieceName(Part part) { return {"fakepiece", partBlockSuffixes[part]}; }

String CarModel::FakeWheelName(int wheel) { return {"fakewheel_", wheelBlockSuffixes[wheel]}; }

CarModel::CarModel(StringRef carName, const Team* carTeam, const Driver* carDriver, DriverKind kind,
                   CarModelRole carRole, StringRef mesh)
    : name(carName),
      meshName(mesh),
      driverId(driverIdOf(carTeam, carDriver)),
      team(carTeam),
      driver(carDriver),
      driverKind(kind),
      role(carRole),
      dynamics(role == CarModelRole::Garage ? FakeStateName(FakeDynamics).hash()
                                            : hashStrings(name, ".dynamics")),
      logic(role == CarModelRole::Garage ? FakeStateName(FakeLogic).hash() : hashStrings(name, ".logic")),
      parts{partSlot(name, role, Body), partSlot(name, role, NosePart), partSlot(name, role, FrontWingPart),
            partSlot(name, role, RearWingPart)},
      wheels{wheelSlot(name, role, 0), wheelSlot(name, role, 1), wheelSlot(name, role, 2),
             wheelSlot(name, role, 3)} {
    partDrawSet.kind = wheelDrawSet.kind = role;
}

CarModel::~CarModel() {
    CarGraphicsManager::Get().RemoveDrawSet(&partDrawSet);
    CarGraphicsManager::Get().RemoveDrawSet(&wheelDrawSet);
}

void CarModel::Build() {
    CreateParts();
    const CarMeshRecord* const record = CarMeshCatalogue::Get().FindCarMesh(meshName.hash());
    if (record && parts[Body].IsPresent()) {
        CreateWheels(*record);
        if (record->sixWheeler)
            CreateExtraWheels(*record);
    }
    RegisterDrawSets();
    if (g_CarShadows)
        CreateShadows();
    visual = std::make_unique<CarVisual>(*this);
    SetRenderFlags(CarMeshInstance::Shown, false);
    SetRenderFlags(CarMeshInstance::Built, true);
    SetInstancesEnabled(true);
    SetFade(1);
}

void CarModel::CreateParts() {
    const CarMeshCatalogue& catalogue = CarMeshCatalogue::Get();
    for (int i = 0; i < partCount; i++) {
        CarPartSlot& part = parts[i];
        const String plainName(meshName, CarMeshCatalogue::BodyPartSuffix(i));
        part.meshEntry =
            catalogue.FindMesh(hashStrings(plainName, CarMeshCatalogue::DriverSuffix(int(driverKind))));
        if (!part.meshEntry)
            part.meshEntry = catalogue.FindMesh(plainName.hash());
        if (part.meshEntry)
            part.instance.meshes = {part.meshEntry->model};
    }
    if (!parts[Body].IsPresent())
        return;
    LodShape* const left = findShape(*parts[Body].meshEntry->model, "Strut_L");
    LodShape* const right = findShape(*parts[Body].meshEntry->model, "Strut_R");
    if (left && right)
        left->hasOwnMatrix = right->hasOwnMatrix = true;
}

// A wheel has a mesh for each compound and, within that, each blur.
void CarModel::CreateWheels(const CarMeshRecord& record) {
    const CarMeshCatalogue& catalogue = CarMeshCatalogue::Get();
    const int maker = team ? std::clamp(team->wheel_vendor, 0, CarMeshCatalogue::tyreMakers - 1) : 0;
    for (int i = 0; i < wheelCount; i++) {
        CarWheelSlot& wheel = wheels[i];
        HString set = record.wheels.hash();
        if (!catalogue.FindWheelMesh(set, i, maker, 0, 0))
            set = meshName.hash();
        wheel.meshEntry = catalogue.FindWheelMesh(set, i, maker, 0, 0);
        if (!wheel.meshEntry)
            continue;
        takeAlloys(wheel.instance, record);
        for (int compound = 0; compound < CarMeshCatalogue::compounds; compound++)
            for (int blur = 0; blur < CarMeshCatalogue::blurLevels; blur++)
                wheel.instance.meshes.push_back(
                    catalogue.FindWheelMesh(set, i, maker, compound, blur)->model);
        for (LodModel* mesh : wheel.instance.meshes)
            if (LodShape* const hub = findShape(*mesh, hubShapes[i]))
                hub->hasOwnMatrix = true;
    }
}

void CarModel::CreateExtraWheels(const CarMeshRecord& record) {
    for (int side = 0; side < 2; side++) {
        CarExtraWheelSlot& wheel = extraWheels[side];
        wheel.meshEntry = CarMeshCatalogue::Get().FindMesh(hashStrings(record.name, side ? ".fr1" : ".fl1"));
        if (!wheel.meshEntry)
            continue;
        takeAlloys(wheel.instance, record);
        wheel.instance.meshes = {wheel.meshEntry->model};
        hasExtraWheels = true;
    }
}

void CarModel::RegisterDrawSets() {
    const auto list = [](CarDrawSet& set, auto& slots) {
        for (auto& slot : slots)
            if (slot.IsPresent())
                set.instances.push_back(&slot.instance);
    };
    list(partDrawSet, parts);
    list(wheelDrawSet, wheels);
    list(wheelDrawSet, extraWheels);
    CarGraphicsManager::Get().AddDrawSet(&partDrawSet);
    CarGraphicsManager::Get().AddDrawSet(&wheelDrawSet);
}

// Off the ground mesh the shadows of the body and the first wheel take the height of its border; the others
// keep their own.
void CarModel::CreateShadows() {
    const auto create = [&](auto& slot, const Matrix& follows, bool keepsHeight) {
        if (!slot.IsPresent())
            return;
        const bool isBody = &follows == &parts[Body].instance.worldMatrix;
        slot.shadow = isBody ? ShadowMesh::Create(ShadowMesh::Kind::OwnTexture, bodyShadowOf(team))
                             : ShadowMesh::Create(ShadowMesh::Kind::Square, "");
        if (!slot.shadow)
            return;
        const LodModel& mesh = *slot.meshEntry->model;
        slot.shadow->Build(
            mesh.boundsCentre - mesh.boundsHalfExtent, mesh.boundsCentre + mesh.boundsHalfExtent, &follows,
            keepsHeight ? slot.shadow.get() : nullptr, role == CarModelRole::Ghost ? ghostShadowStrength : 1);
    };
    for (int i = 0; i < partCount; i++)
        create(parts[i], parts[i].instance.worldMatrix, i != Body);
    for (int i = 0; i < wheelCount; i++)
        create(wheels[i], wheels[i].instance.hubFrame, i != 0);
    for (CarExtraWheelSlot& wheel : extraWheels)
        create(wheel, wheel.instance.hubFrame, true);
}

bool CarModel::GetBodyLocator(HString locator, v4f& out) const {
    const bool found = parts[Body].IsPresent() && parts[Body].meshEntry->model->GetLocator(locator, out);
    out += dynamics->bodyOffset;
    return found;
}

CarModel* CarModel::GetTrackNeighbourA() const { return carOfNumber(logic->nextOnTrack); }
CarModel* CarModel::GetTrackNeighbourB() const { return carOfNumber(logic->previousOnTrack); }
CarModel* CarModel::GetCarAhead() const { return carOfNumber(logic->carAhead); }
CarModel* CarModel::GetCarBehind() const { return carOfNumber(logic->carBehind); }

void CarModel::SetPieceFlags(CarMeshInstance& instance, ShadowMesh* shadow, u32 mask, bool on) {
    instance.renderFlags = on ? instance.renderFlags | mask : instance.renderFlags & ~mask;
    // A piece also casts its shadow while the pit crew's copy is drawn in its place.
    constexpr u32 casts = CarMeshInstance::Shown & ~CarMeshInstance::Built;
    if (shadow)
        shadow->visible = (instance.renderFlags & casts) == casts;
}

void CarModel::SetRenderFlags(u32 mask, bool on) {
    ForEachPiece(
        [&](CarMeshInstance& instance, ShadowMesh* shadow) { SetPieceFlags(instance, shadow, mask, on); });
}

void CarModel::SetFade(f32 opacity) {
    if (opacity == fade)
        return;
    fade = opacity;
    ForEachPiece([&](CarMeshInstance& instance, ShadowMesh* shadow) {
        instance.fade = opacity;
        SetPieceFlags(instance, shadow, CarMeshInstance::FadedOut, opacity <= 0);
        if (shadow)
            shadow->intensity = opacity;
    });
}

void CarModel::SetInstancesEnabled(bool enabled) {
    ForEachPiece([&](CarMeshInstance& instance, ShadowMesh*) { instance.enabled = enabled; });
}

void CarModel::SetOwnCar(bool own) {
    ForEachPiece([&](CarMeshInstance& instance, ShadowMesh*) { instance.ownCar = own; });
}

void CarModel::SetViewIndex(int view) {
    viewIndex = view;
    AttachCockpitDriver();
}

void CarModel::AttachCockpitDriver() {
    if (visual)
        visual->AttachCockpitDriver();
}

void CarModel::ResetVisual() {
    if (visual)
        visual->Reset();
}

}  // namespace corvanta
