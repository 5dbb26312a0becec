#include "sample/gen/car/catalogue.h"

#include <map>

#include "cars/meshes/car_mesh_catalogue.h"
#include "sample/gen/common/elements.h"
#include "sample/gen/common/files.h"

namespace corvanta::samplegen {
namespace {

constexpr int tyreMakers = 2;

std::string textOf(StringRef text) { return std::string(std::string_view(text)); }

std::string texSwap(const std::string& name, bool isSource, const std::vector<std::string>& textures) {
    std::string lines = "<TexSwap name=\"" + name + (isSource ? "\" source=\"true\">\n" : "\">\n");
    for (const std::string& texture : textures)
        lines += elementLines({{"Texture", texture}});
    return lines + "</TexSwap>\n";
}

std::string named(const std::string& tag, const std::string& name, const std::string& lines) {
    return '<' + tag + " name=\"" + name + "\">\n" + lines + "</" + tag + ">\n";
}

}  // namespace

std::vector<TeamCar> teamCars() {
    const Table teams = readTables("tables/world.txt").at("teams");
    std::map<std::string, int> listed;
    std::vector<TeamCar> cars;
    for (const Row& team : teams)
        cars.push_back({team["key"], team, listed[team["list"]]++, team["list"] == "teamsClassic"});
    return cars;
}

std::string Tyre::name() const {
    return textOf(CarMeshCatalogue::TyreMakerKey(maker)) + '_' +
           textOf(CarMeshCatalogue::CompoundKey(compound)) + '_' + textOf(CarMeshCatalogue::BlurKey(blur));
}

std::string Tyre::tread() const {
    constexpr const char* kinds[] = {"standard_alpha", "intermediate", "wet"};
    return std::string("sourceimages/tyre_tred_") + kinds[compound] + ".mip";
}

std::string Tyre::sidewall() const {
    return "cars/wheels/wall" + std::to_string(maker) + std::to_string(compound) + std::to_string(blur) +
           ".mip";
}

std::string Tyre::rim() const {
    return maker == 0 && blur == 0
               ? "sourceimages/Alloy_standard_128.mip"
               : "cars/wheels/rim" + std::to_string(maker) + std::to_string(blur) + ".mip";
}

std::vector<Tyre> allTyres() {
    std::vector<Tyre> tyres;
    for (int maker = 0; maker < tyreMakers; maker++)
        for (int compound = 0; compound < CarMeshCatalogue::compounds; compound++)
            for (int blur = 0; blur < CarMeshCatalogue::blurLevels; blur++)
                tyres.push_back({maker, compound, blur});
    return tyres;
}

void writeCatalogue(const std::string& made) {
    std::string meshes, swaps;
    for (const TeamCar& car : teamCars()) {
        meshes += record("CarMesh", car.loadName(),
                         {{"Wheels", wheelSet},
                          {"Alloys_Normal", Tyre().rim()},
                          {"Alloys_Blurred", Tyre{.blur = 2}.rim()}});
        swaps += named("SwapSet", car.loadName(),
                       texSwap("officialdriver1", true, {car.livery(1)}) +
                           texSwap("officialdriver2", false, {car.livery(2)}) +
                           texSwap("unbranded", false, {car.livery(0)}));
    }
    meshes += named("MeshGroup", "0",
                    elementLines({{"MeshGroupMember", "cars/studio/studio"}, {"MeshGroupMember", wheelSet}}));

    std::string tyres;
    for (const Tyre& tyre : allTyres())
        tyres += texSwap(tyre.name(), tyres.empty(), {tyre.tread(), tyre.sidewall(), tyre.rim()});
    writeFile(made + "/cars/CarMeshes.xml", meshes);
    writeFile(made + "/cars/TextureSwapTable.xml", swaps + named("SwapSet", wheelSet, tyres));
}

}  // namespace corvanta::samplegen
