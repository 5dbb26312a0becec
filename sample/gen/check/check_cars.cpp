#include "sample/gen/check/check_cars.h"

#include <bit>
#include <cstdio>

#include "cars/meshes/car_mesh_catalogue.h"
#include "models/resource_cache.h"
#include "render/renderer.h"
#include "render/textures/texture_manager.h"
#include "sample/gen/car/catalogue.h"
#include "sample/gen/car/shapes.h"
#include "sample/gen/common/made_files.h"
#include "sample/gen/disc/archive_writer.h"

namespace corvanta::samplegen {
namespace {

// The cars' folder as the disc will have it: found with a capital too, and with its inner folders as
// archives.
class MadeCars : public MadeFiles {
public:
    explicit MadeCars(const std::string& made) : MadeFiles(made), root(made) {}

    std::unique_ptr<Input> open(StringRef path) override {
        if (!path.startsWith("cars/"))
            return MadeFiles::open(path);
        const String lower("cars/", path.after("/"));
        if (!std::filesystem::is_directory(root / lower.text))
            return MadeFiles::open(lower);
        ArchiveWriter archive;
        for (const auto& member : std::filesystem::directory_iterator(root / lower.text)) {
            const std::string bytes = readFile(member.path());
            archive.add(member.path().filename().c_str(), bytes.size(), bytes);
        }
        return streamOf(archive.bytes());
    }

private:
    const std::filesystem::path root;
};

class CarCheck {
public:
    void lookAtCar(const TeamCar& car) {
        const std::string name = car.loadName();
        CarMeshLoader loader;
        loader.Load(name.c_str());
        const MeshEntry* const body = catalogue.FindMesh(StringRef(name.c_str()).hash());
        if (!body)
            return report(name.c_str(), "doesn't", "load");
        for (int part = 0; part < int(std::size(partNames)); part++)
            for (int driver = 0; driver < liveriesOfCar; driver++)
                lookAtMesh(String(name.c_str(), CarMeshCatalogue::BodyPartSuffix(part),
                                  CarMeshCatalogue::DriverSuffix(driver)),
                           {car.livery((driver + 1) % liveriesOfCar)});

        for (const StringRef shape : {"Strut_L", "Strut_R"})
            if (!body->model->shapes.contains(shape.hash()))
                report(name.c_str(), "has no shape", shape);
    }

    void lookAtWheels() {
        for (int wheel = 0; wheel < int(std::size(wheelNames)); wheel++)
            for (const Tyre& tyre : allTyres())
                lookAtMesh(String(wheelSet, CarMeshCatalogue::WheelSuffix(wheel), ".", tyre.name().c_str()),
                           {tyre.tread(), tyre.sidewall(), tyre.rim()});
        if (!catalogue.dirtTexture || !catalogue.grassTexture || !catalogue.blistersTexture)
            report(wheelSet, "doesn't load", "all that is blended over treads");
    }

    CarMeshCatalogue& catalogue = CarMeshCatalogue::Get();
    int faults = 0;

private:
    void lookAtMesh(StringRef name, const std::vector<std::string>& textures) {
        const MeshEntry* const entry = catalogue.FindMesh(name.hash());
        if (!entry)
            return report(name, "doesn't", "load");
        for (const std::string& file : textures) {
            const Texture* const texture = ResourceCache::FindByName(file.c_str());
            if (!texture || entry->model->FindPartsByTexture(texture).empty())
                report(name, "doesn't show", file.c_str());
            else if (!std::has_single_bit(texture->desc.width) || !std::has_single_bit(texture->desc.height))
                report(file.c_str(), "has a side that is", "no power of two");
        }
    }

    void report(StringRef name, const char* fault, StringRef what) {
        std::fprintf(stderr, "%s %s %s\n", String(name).text, fault, String(what).text);
        faults++;
    }
};

}  // namespace

int checkCars(const std::string& made) {
    const MadeCars files(made);
    CarCheck check;
    check.catalogue.Init();
    check.catalogue.LoadCarMeshes(0);
    check.lookAtWheels();
    for (const TeamCar& car : teamCars())
        check.lookAtCar(car);
    return check.faults;
}

}  // namespace corvanta::samplegen
