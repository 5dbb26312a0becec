#include "models/lod_model.h"
#include "sample/gen/car/ambient.h"
#include "sample/gen/car/catalogue.h"
#include "sample/gen/car/furniture.h"
#include "sample/gen/car/model_files.h"
#include "sample/gen/car/shapes.h"
#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"

namespace corvanta::samplegen {
namespace {

const MaterialFile carbonFile{"cars/textures/carbon.mip"}, darkFile{"cars/textures/dark.mip"};

// How the paths of the members of a load name's archive begin.
std::string archivePath(const std::string& made, const std::string& loadName) {
    return made + '/' + loadName + ".wad" + loadName.substr(loadName.rfind('/'));
}

// Moves a part so that the centre of its box is the origin. Returns where the centre was.
v4f centre(Mesh& fine, Mesh& coarse) {
    const Box box(fine);
    const v4f middle = (box.low + box.high) * 0.5f;
    fine.move(-middle);
    coarse.move(-middle);
    return middle;
}

void writeWheels(const std::string& made) {
    const Materials materials{{Material::Carbon, carbonFile},
                              {Material::Dark, darkFile},
                              {Material::Tread, {Tyre().tread()}},
                              {Material::Sidewall, {Tyre().sidewall()}},
                              {Material::Rim, {Tyre().rim(), LodPart::seeThrough}}};
    std::vector<std::string> others{dirtFile, grassFile, blistersFile};
    for (const Tyre& tyre : allTyres())
        others.insert(others.end(), {tyre.tread(), tyre.sidewall(), tyre.rim()});

    const std::string path = archivePath(made, wheelSet);
    std::vector<Locator> parts;
    for (int i = 0; i < 4; i++) {
        const Wheel wheel = Wheel(i);
        const std::string name = wheelNames[i];
        const v4f place = wheelCentre(wheel);
        parts.push_back({name, place});
        const Locator glow{"glow_" + name, {place.x > 0 ? 0.095f : -0.095f, 0, 0, 1}};  // behind the spokes
        ModelFiles(makeWheel(wheel, true), makeWheel(wheel, false), materials)
            .write(path + '.' + name, {glow}, others);
    }
    writePositions(path, parts);
}

std::vector<Locator> bodyLocators() {
    std::vector<Locator> locators{
        {"Driver", {0, 0.17f, -0.05f, 1}},        {"Dashboard", {0, 0.58f, 0.42f, 1}},
        {"VORTEX_L", {-0.48f, 0.95f, -1.95f, 1}}, {"VORTEX_R", {0.48f, 0.95f, -1.95f, 1}},
        {"taillight", {0, 0.34f, -1.97f, 1}},     {"exhaust_l", {-0.16f, 0.6f, -1.3f, 1}},
        {"exhaust_r", {0.16f, 0.6f, -1.3f, 1}},   {"NoseAttach", {0, 0.3f, 1.3f, 1}}};
    constexpr const char* axles[] = {"AxelFrontLeft", "AxelFrontRight", "AxelRearRight", "AxelRearLeft"};
    for (int i = 0; i < 4; i++)
        locators.push_back({axles[i], wheelCentre(Wheel(i))});
    return locators;
}

// The parts of one shape of car, shaded, and all but the body moved to their centres. Each team puts its
// livery on.
class CarShape {
public:
    explicit CarShape(bool classic) {
        const Materials materials{{Material::Livery, {anyLivery, LodPart::reflective}},
                                  {Material::Carbon, carbonFile},
                                  {Material::Dark, darkFile},
                                  {Material::Metal, {"cars/textures/metal.mip", LodPart::reflective}},
                                  {Material::RainLight, {rainLightFile}},
                                  {Material::Glass, {darkFile.texture, LodPart::seeThrough, 0.22f}}};
        const std::vector<Mesh> whole = makeShape(classic, true);
        std::vector<Mesh> near = whole, far = makeShape(classic, false);

        // The game lays the body's shadow under its box, and the shadow's soft edge must fit in.
        const f32 halfWidth = classic ? 0.72f : 1.15f;
        near[0].reach = {{-halfWidth, 0.1f, -2.4f, 1}, {halfWidth, 0.1f, 1.9f, 1}};

        for (size_t i = 0; i < whole.size(); i++) {
            for (Mesh* mesh : {&near[i], &far[i]}) {
                dimFolds(*mesh, whole);
                (i < firstWing ? lightFromAbove : lightenWing)(*mesh);
            }
            if (i > 0)
                places.push_back({partNames[i], centre(near[i], far[i])});
            parts.emplace_back(near[i], far[i], materials);
        }
    }

    void write(const std::string& made, const TeamCar& car) const {
        const std::string path = archivePath(made, car.loadName());
        for (size_t i = 0; i < parts.size(); i++) {
            ModelFiles part = parts[i];
            part.replaceTexture(anyLivery, car.livery(1));
            part.write(i ? path + '.' + partNames[i] : path, i ? std::vector<Locator>() : bodyLocators(),
                       {car.livery(2), car.livery(0)});
        }
        writePositions(path, places);
    }

private:
    static constexpr const char* anyLivery = "livery";

    std::vector<ModelFiles> parts;
    std::vector<Locator> places;
};

void writeCars(const std::string& made) {
    const CarShape modern(false), classic(true);
    for (const TeamCar& car : teamCars())
        (car.classic ? classic : modern).write(made, car);
    writeCatalogue(made);
}

// Shadows are drawn without their mesh, so the file has only the program's address and five counts of 0.
void writeEmptyShadow(const std::string& path) { writeFile(path, std::string(2 + 5 * 4, 0)); }

}  // namespace

bool car(char** arguments) {
    const std::string set = arguments[0], made = arguments[1];
    if (set == "wheels") {
        writeWheels(made);
        writeEmptyShadow(made + "/cars/DefaultShadow.shd");
    } else if (set == "furniture") {
        writeFurniture(made);
    } else {
        writeCars(made);
    }
    return true;
}

}  // namespace corvanta::samplegen
