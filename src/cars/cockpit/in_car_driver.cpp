#include "cars/cockpit/in_car_driver.h"

#include "cars/car_model.h"
#include "core/streams/input.h"
#include "database/driver.h"
#include "database/team.h"
#include "models/model_drawing.h"

namespace corvanta {

namespace {

String helmetPicture(const Driver& driver, StringRef file) {
    return {driver.helmetdir.empty() ? driver.resourcedir : driver.helmetdir, "\\Helmet\\", file};
}

// Returns false if the skeleton's file is missing.
bool loadIfPresent(AnimatedModel& model, StringRef folder, StringRef skin) {
    const String skeleton(folder, "skeleton.skel");
    if (!fileExists(skeleton))
        return false;
    model.SetSkeleton(skeleton);
    model.Load(String(folder, skin));
    return true;
}

}  // namespace

CockpitModels::CockpitModels(const Team& team, const Driver& driver, Texture* display) {
    LoadHelmet(driver);
    LoadBody(team);
    LoadWheel(team);
    LoadDashboard(team);
    for (AnimatedModel* model : {&wheelDisplay, &dashboardDisplay}) {
        model->SetDrawMode("SWDisplay", DrawMode::FullBright);
        model->SetTexture("SWDisplay", display, false);
    }
}

void CockpitModels::LoadHelmet(const Driver& driver) {
    const String folder("Skins\\Cockpit\\helmetHi", driver.helmetModelSuffix, "\\");
    helmetHigh.SetSkeleton(String(folder, "skeleton.skel"));
    for (const StringRef skin : {"helmetface.skin", "helmet.skin", "helmetvisor.skin"})
        helmetHigh.Load(String(folder, skin));
    helmetHigh.bounds.Set({-0.14f, 0, -0.12f}, {0.14f, 0.35f, 0.25f});
    for (const StringRef material : {"j-buttonmat", "helmethimat"})
        helmetHigh.SwapTexture(material, helmetPicture(driver, "HelmetHiMat.mip"), false);
    for (const StringRef material : {"j-buttonshiny", "helmethishiny"})
        helmetHigh.SwapTexture(material, helmetPicture(driver, "HelmetHiShiny.mip"), false);
}

void CockpitModels::LoadBody(const Team& team) {
    const StringRef folder =
        team.shortCockpit ? StringRef("Skins\\Cockpit\\driverclassic\\") : "Skins\\Cockpit\\driver\\";
    body.SetSkeleton(String(folder, "skeleton.skel"));
    body.Load(String(folder, "DriverSkin.skin"));
    for (const StringRef name :
         {"steer", "ReleaseLeft", "ReleaseRight", "Visor", "Victory", "ButtonLeft", "ButtonRight"})
        body.AddAnimation(String(folder, name, ".anim"));
    body.PlayAnimation("steer");
    body.bounds.Set({-0.3f, 0.3f, -0.55f}, {0.3f, 0.75f, 0.25f});
    body.SwapTexture("overalls_driver", String(team.resourceDir, "\\InCarOveralls.mip"), false);
    wheelBone = body.GetBoneMatrixByName("Wheel");
}

void CockpitModels::LoadWheel(const Team& team) {
    String folder(team.resourceDir, "\\Cockpit\\Wheel\\");
    if (!fileExists(String(folder, "Mat.skin")))
        folder = "Skins\\Cockpit\\GenericWheel\\";
    const auto load = [&](AnimatedModel& model, StringRef skin) {
        model.ShareBoneMatrices(body);
        model.ShareSkeleton(body);
        if (const String path(folder, skin); fileExists(path))
            model.Load(path);
    };
    load(wheelMat, "Mat.skin");
    load(wheelCarbon, "CarbonFibre.skin");
    load(wheelDisplay, "Display.skin");
}

void CockpitModels::LoadDashboard(const Team& team) {
    if (loadIfPresent(dashboard, String(team.resourceDir, "\\Cockpit\\DashBoard\\"), "Dashboard.skin"))
        loadIfPresent(dashboardDisplay, String(team.resourceDir, "\\Cockpit\\DashBoardDisplay\\"),
                      "DashboardDisplay.skin");
}

InCarDriver::InCarDriver(const CarModel& ownCar) : car(ownCar) {
    if (!car.driver)
        return;
    const String folder("Skins\\Cockpit\\helmetLow", car.driver->helmetModelSuffix, "\\");
    helmetLow = std::make_unique<AnimatedModel>();
    helmetLow->SetSkeleton(String(folder, "skeleton.skel"));
    helmetLow->Load(String(folder, "helmetLow.skin"));
    helmetLow->bounds.Set({-0.14f, -0.1f, -0.12f}, {0.14f, 0.3f, 0.25f});
    for (const StringRef material : {"HelmetLow", "HelmetHiShiny"})
        helmetLow->SwapTexture(material, helmetPicture(*car.driver, "HelmetLow.mip"), false);
}

void InCarDriver::AttachToCar(Texture* display) {
    if (cockpit || !car.driver || !car.team)
        return;
    cockpit = std::make_unique<CockpitModels>(*car.team, *car.driver, display);
    gestures.emplace(cockpit->body);
    helmetInside.emplace(helmetPicture(*car.driver, "HelmetInside.tga"));
}

void InCarDriver::ClearVisorTime() {
    if (gestures)
        gestures->ClearVisorTime();
}

void InCarDriver::DrawFromOutside() {
    Model::DrawCarDriver(helmetLow.get(), NeckPosition(), car.bodyMatrix, car.GetLightLevel());
}

v4f InCarDriver::SeatPosition() const {
    static const HString name = StringRef("Driver").hash();
    return Locator(name, {0, 0.03f, 0.4f});
}

v4f InCarDriver::NeckPosition() const { return SeatPosition() + v4f{0, 0.49f, -0.04f}; }

v4f InCarDriver::DashPosition() const {
    static const HString name = StringRef("Dashboard").hash();
    return Locator(name, {});
}

v4f InCarDriver::Locator(HString name, v4f otherwise) const {
    v4f found;
    return car.GetBodyLocator(name, found) ? v4f{found.x, found.y, found.z, 0} : otherwise;
}

}  // namespace corvanta
