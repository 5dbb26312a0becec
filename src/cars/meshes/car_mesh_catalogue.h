#pragma once

#include <map>
#include <memory>
#include <vector>

#include "core/text/strings.h"
#include "models/lod_model.h"

namespace corvanta {

// A loaded mesh, and where it is attached in the car's frame.
struct MeshEntry {
    LodModel* model = nullptr;
    v4f position;
};

// A car's entry in "Cars/CarMeshes.xml". A wheel set only has its name.
struct CarMeshRecord {
    String name;                         // also of its archive
    String wheels;                       // name of its wheel set
    String alloysNormal, alloysBlurred;  // textures
    String wheelRim;
    bool sixWheeler = false;
};

// Bits of Texture::flags that tell the cars' renderer which textures it must compose.
enum CarTextureMark : u32 {
    ReflectiveMark = 0x01,
    AlloyMark = 0x02,
    TreadMark = 0x04,
    BrakeLightMark = 0x80
};

// Owns the meshes of all loaded cars and their variants with other textures: liveries, tyres, blurred rims. A
// mesh is found by its car's name followed by suffixes: "cars/wheels/wheels.fl.kovo_wet_blur1".
class CarMeshCatalogue {
public:
    static constexpr int tyreMakers = 6, compounds = 3, blurLevels = 3;

    static CarMeshCatalogue& Get();
    void Init();  // reads both catalogue files

    // Load or unload the cars of one group in the file. False when there is no such group.
    bool LoadCarMeshes(int groupId);
    bool UnloadCarMeshes(int groupId);

    // A car stays until each of its users has unloaded it again. It is loaded from the archive of its name;
    // if that is missing, LoadCar prints a message and returns false.
    bool LoadCar(StringRef name);
    bool UnloadCars(HString name);  // `name` with or without its folders; true when a mesh was unloaded
    bool IsCarLoaded(HString name) const;

    // Null for unknown names.
    const CarMeshRecord* FindCarMesh(HString name) const;
    const MeshEntry* FindMesh(HString name) const;
    const MeshEntry* FindWheelMesh(HString wheels, int wheel, int tyreMaker, int compound, int blur) const;
    StringRef GetCarMeshName(HString name) const;  // empty for an unknown one

    // The parts of a mesh's name.
    static StringRef WheelSuffix(int wheel) { return wheelSuffixes[wheel]; }
    static StringRef BodyPartSuffix(int part) { return bodyPartSuffixes[part]; }
    static StringRef DriverSuffix(int driverKind) { return driverSuffixes[driverKind]; }
    static StringRef TyreMakerKey(int tyreMaker) { return tyreMakerKeys[tyreMaker]; }
    static StringRef CompoundKey(int compound) { return compoundKeys[compound]; }
    static StringRef BlurKey(int blur) { return blurKeys[blur]; }

    // Blended over treads and the rain light. Each may be null.
    Texture *dirtTexture = nullptr, *grassTexture = nullptr, *blistersTexture = nullptr;
    Texture* brakeLightTexture = nullptr;

private:
    static constexpr StringRef wheelSuffixes[] = {".fl", ".fr", ".rr", ".rl", ".fl2", ".fr2"};
    static constexpr StringRef bodyPartSuffixes[] = {"", ".nose", ".fwing", ".rwing"};
    static constexpr StringRef driverSuffixes[] = {".officialdriver1", ".officialdriver2", ".unbranded"};
    static constexpr StringRef tyreMakerKeys[tyreMakers] = {"kovo", "lumo", "", "", "", ""};
    static constexpr StringRef compoundKeys[compounds] = {"dry", "inter", "wet"};
    static constexpr StringRef blurKeys[blurLevels] = {"noblur", "blur1", "blur2"};

    struct TexSwap {
        String name = "undefined";
        std::vector<HString> textures;  // each replaces the source's of the same index
    };
    struct SwapSet {
        HString nameHash;  // of the car
        TexSwap source;
        std::vector<TexSwap> swaps;
    };
    struct LoadedCar {
        bool AnswersTo(HString hash) const { return hash == nameHash || hash == baseNameHash; }

        HString nameHash, baseNameHash;
        std::vector<std::unique_ptr<LodModel>> models;  // with their variants
        int users = 1;
    };
    struct MeshGroupEntry {
        int groupId;
        std::vector<HString> carHashes;
    };

    void LoadTextureSwapTable();
    void LoadCarMeshTable();
    static bool CarFileExists(StringRef member);
    void LoadMesh(LoadedCar& car, StringRef name, v4f position);
    void AddTextureSwaps(LoadedCar& car, StringRef name, MeshEntry base);
    void MarkSpecialTextures(LodModel& model);
    void FindTreadBlends();

    std::vector<SwapSet> swapSets;
    std::map<HString, CarMeshRecord> carMeshes;
    std::map<HString, MeshEntry> meshTable;
    std::vector<LoadedCar> loadedCars;
    std::vector<MeshGroupEntry> meshGroups;
};

// Loads the cars that its owner shows, and unloads them when it is destroyed, if not before.
class CarMeshLoader {
public:
    CarMeshLoader() = default;
    ~CarMeshLoader() { UnloadAll(); }
    CarMeshLoader(const CarMeshLoader&) = delete;
    CarMeshLoader& operator=(const CarMeshLoader&) = delete;

    void Load(StringRef car);  // with its wheel set; does nothing for a car without a record
    void UnloadAll();          // once the CarModels that show them are gone

private:
    void Hold(StringRef name);

    std::vector<HString> held;
};

}  // namespace corvanta
