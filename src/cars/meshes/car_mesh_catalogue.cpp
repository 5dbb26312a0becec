#include "cars/meshes/car_mesh_catalogue.h"

#include <algorithm>
#include <cstdio>

#include "core/streams/wad.h"
#include "models/resource_cache.h"
#include "render/renderer.h"
#include "render/textures/texture_manager.h"

namespace corvanta {
namespace {

constexpr const char* carMeshesPath = "Cars/CarMeshes.xml";
constexpr const char* swapTablePath = "Cars/TextureSwapTable.xml";

constexpr struct {
    const char* name;
    CarTextureMark mark;
    bool writesDepth;  // whatever the model says
} specialTextures[] = {
    {"sourceimages/Alloy_standard_128.mip", AlloyMark, true},
    {"sourceimages/tyre_tred_standard_alpha.mip", TreadMark, true},
    {"sourceimages/tyre_tred_intermediate.mip", TreadMark, false},
    {"sourceimages/tyre_tred_wet.mip", TreadMark, false},
    {"sourceimages/common_blight.mip", BrakeLightMark, false},
};

// Takes all elements with this tag out of the lines, and hands on each one's content and attributes.
template <class Visit>
void forEachElement(Strings& lines, StringRef tag, Visit visit) {
    Strings content, attributes;
    while (extractElement(lines, tag, content, attributes))
        visit(content, attributes);
}

StringRef firstAttribute(Strings& attributes) { return attributes[0].after("=").unquote(); }

// The value of the last attribute with this name.
StringRef attributeValue(const Strings& attributes, StringRef name, StringRef whenAbsent) {
    StringRef value = whenAbsent;
    for (const String& attribute : attributes)
        if (attribute.before("=") == name)
            value = attribute.afterLast("=").unquote();
    return value;
}

StringRef withoutFolders(StringRef name) { return name.slice(name.findLastChar('/') + 1, name.length); }

template <class Value>
const Value* findIn(const std::map<HString, Value>& table, HString key) {
    const auto found = table.find(key);
    return found == table.end() ? nullptr : &found->second;
}

}  // namespace

// Never destroyed: its textures would outlive the renderer.
CarMeshCatalogue& CarMeshCatalogue::Get() {
    static CarMeshCatalogue* const catalogue = new CarMeshCatalogue;
    return *catalogue;
}

void CarMeshCatalogue::Init() {
    LoadTextureSwapTable();
    LoadCarMeshTable();
    const TextureSettings smooth;
    if (!brakeLightTexture)
        brakeLightTexture = Renderer::textureManager->Load("cars/textures/brakelight.mip", &smooth);
}

void CarMeshCatalogue::LoadTextureSwapTable() {
    swapSets.clear();
    Strings lines(swapTablePath, true);
    forEachElement(lines, "SwapSet", [&](Strings& swaps, Strings& setAttributes) {
        SwapSet& set = swapSets.emplace_back();
        set.nameHash = setAttributes[0].afterLast("=").unquote().hash();
        forEachElement(swaps, "TexSwap", [&](Strings& textures, const Strings& attributes) {
            const bool isSource = attributeValue(attributes, "source", "") == "true";
            TexSwap& swap = isSource ? set.source : set.swaps.emplace_back();
            swap.name = attributeValue(attributes, "name", "undefined");
            forEachElement(textures, "Texture", [&](const Strings& text, const Strings&) {
                swap.textures.push_back(text.concat().hash());
            });
        });
    });
}

void CarMeshCatalogue::LoadCarMeshTable() {
    carMeshes.clear();
    Strings lines(carMeshesPath, true);
    forEachElement(lines, "CarMesh", [&](Strings& content, Strings& attributes) {
        CarMeshRecord car;
        car.name = firstAttribute(attributes);
        car.wheels = elementText(content, "Wheels");
        car.alloysNormal = elementText(content, "Alloys_Normal");
        car.alloysBlurred = elementText(content, "Alloys_Blurred");
        car.sixWheeler = elementText(content, "6wheeler") == "true";
        car.wheelRim = elementText(content, "wheelrim");
        carMeshes[car.name.hash()] = car;
        if (!car.wheels.empty())
            carMeshes[car.wheels.hash()].name = car.wheels;
    });
}

bool CarMeshCatalogue::LoadCarMeshes(int groupId) {
    Strings lines(carMeshesPath, true), members, attributes;
    do {
        if (!extractElement(lines, "MeshGroup", members, attributes))
            return false;
    } while (firstAttribute(attributes).toInt(0) != groupId);

    MeshGroupEntry& group = meshGroups.emplace_back(groupId);
    forEachElement(members, "MeshGroupMember", [&](Strings& member, const Strings&) {
        const CarMeshRecord* const record = FindCarMesh(member[0].hash());
        if (!record)
            std::printf("%s: group %d names the unknown car %s\n", carMeshesPath, groupId, member[0].text);
        else if (LoadCar(record->name))
            group.carHashes.push_back(record->name.hash());
    });
    return true;
}

bool CarMeshCatalogue::UnloadCarMeshes(int groupId) {
    const auto group = std::ranges::find(meshGroups, groupId, &MeshGroupEntry::groupId);
    if (group == meshGroups.end())
        return false;
    for (const HString car : group->carHashes)
        UnloadCars(car);
    meshGroups.erase(group);
    return true;
}

bool CarMeshCatalogue::LoadCar(StringRef name) {
    if (const auto car = std::ranges::find(loadedCars, name.hash(), &LoadedCar::nameHash);
        car != loadedCars.end()) {
        car->users++;
        return true;
    }
    const String path(name, ".wad");
    const Wad archive(path, "carwad");
    if (!archive.found()) {
        std::printf("%s is missing\n", path.text);
        return false;
    }
    const StringRef baseName = withoutFolders(name);
    LoadedCar& car = loadedCars.emplace_back(name.hash(), baseName.hash());
    LoadMesh(car, name, {0, 0, 0, 1});

    Strings lines(String("carwad:", baseName, ".pos"), true);
    Strings positions = getElement(lines, "positions");
    forEachElement(positions, "mesh", [&](Strings& mesh, const Strings&) {
        const String part = elementText(mesh, "name");
        LoadMesh(car, String(name, ".", part), ParseVector(elementText(mesh, "pos"), {}));
    });
    FindTreadBlends();
    return true;
}

bool CarMeshCatalogue::CarFileExists(StringRef member) {
    return Input::open(String("carwad:", member)) != nullptr;
}

void CarMeshCatalogue::LoadMesh(LoadedCar& car, StringRef name, v4f position) {
    const StringRef member = withoutFolders(name);
    if (!CarFileExists(String(member, ".lod")))
        return;
    auto model = std::make_unique<LodModel>(LodModel::Load(String("carwad:", member), true, true));
    if (model->levels.empty())
        return;
    MarkSpecialTextures(*model);
    const MeshEntry entry{model.get(), position};
    car.models.push_back(std::move(model));
    meshTable[name.hash()] = entry;
    AddTextureSwaps(car, name, entry);
}

void CarMeshCatalogue::AddTextureSwaps(LoadedCar& car, StringRef name, MeshEntry base) {
    for (const SwapSet& set : swapSets) {
        if (set.nameHash != car.nameHash)
            continue;
        meshTable[hashStrings(name, ".", set.source.name)] = base;
        for (const TexSwap& swap : set.swaps) {
            TextureSwapMap textures;
            for (size_t i = 0; i < std::min(set.source.textures.size(), swap.textures.size()); i++) {
                Texture* const from = ResourceCache::Find(set.source.textures[i]);
                Texture* const to = ResourceCache::Find(swap.textures[i]);
                if (from && to)
                    textures[from] = to;
            }
            car.models.push_back(std::make_unique<LodModel>(LodModel::CreateShared(*base.model, textures)));
            meshTable[hashStrings(name, ".", swap.name)] = {car.models.back().get(), base.position};
        }
    }
}

void CarMeshCatalogue::MarkSpecialTextures(LodModel& model) {
    for (const auto& special : specialTextures) {
        Texture* const texture = ResourceCache::FindByName(special.name);
        if (!texture)
            continue;
        texture->flags |= special.mark;
        if (special.writesDepth)
            model.ClearPartFlags(texture, LodPart::noDepthWrite);
    }
}

// These textures come and go with the models that name them.
void CarMeshCatalogue::FindTreadBlends() {
    dirtTexture = ResourceCache::FindByName("sourceimages/dirt_effect.mip");
    grassTexture = ResourceCache::FindByName("sourceimages/grass_effect.mip");
    blistersTexture = ResourceCache::FindByName("sourceimages/blisters_effect.mip");
}

bool CarMeshCatalogue::UnloadCars(HString name) {
    bool released = false;
    for (LoadedCar& car : loadedCars) {
        if (!car.AnswersTo(name) || --car.users > 0)
            continue;
        released = released || !car.models.empty();
        std::erase_if(meshTable, [&](const auto& entry) {
            return std::ranges::count(car.models, entry.second.model, &std::unique_ptr<LodModel>::get) > 0;
        });
    }
    std::erase_if(loadedCars, [](const LoadedCar& car) { return car.users == 0; });
    FindTreadBlends();
    return released;
}

bool CarMeshCatalogue::IsCarLoaded(HString name) const {
    return meshTable.contains(name) ||
           std::ranges::any_of(loadedCars, [&](const LoadedCar& car) { return car.AnswersTo(name); });
}

const CarMeshRecord* CarMeshCatalogue::FindCarMesh(HString name) const { return findIn(carMeshes, name); }

const MeshEntry* CarMeshCatalogue::FindMesh(HString name) const { return findIn(meshTable, name); }

StringRef CarMeshCatalogue::GetCarMeshName(HString name) const {
    const CarMeshRecord* const record = FindCarMesh(name);
    return record ? StringRef(record->name) : "";
}

const MeshEntry* CarMeshCatalogue::FindWheelMesh(HString wheels, int wheel, int tyreMaker, int compound,
                                                 int blur) const {
    const String base(GetCarMeshName(wheels), WheelSuffix(wheel));
    const String tyre(TyreMakerKey(tyreMaker), "_", CompoundKey(compound), "_", BlurKey(blur));
    for (const HString name :
         {hashStrings(base, ".", tyre), hashStrings(base, ".", BlurKey(blur)), base.hash()})
        if (const MeshEntry* const entry = FindMesh(name))
            return entry;
    return nullptr;
}

void CarMeshLoader::Load(StringRef car) {
    const CarMeshRecord* const record = CarMeshCatalogue::Get().FindCarMesh(car.hash());
    if (!record)
        return;
    Hold(record->name);
    if (!record->wheels.empty())
        Hold(record->wheels);
}

void CarMeshLoader::Hold(StringRef name) {
    if (CarMeshCatalogue::Get().LoadCar(name))
        held.push_back(name.hash());
}

void CarMeshLoader::UnloadAll() {
    for (const HString name : held)
        CarMeshCatalogue::Get().UnloadCars(name);
    held.clear();
}

}  // namespace corvanta
