#include <algorithm>

#include "core/streams/stored_values.h"
#include "physics/parameters/dynamics_database.h"

// The prepared file has no padding, so most of its fields are unaligned. Transfer lists its contents once,
// for reading and for writing.
namespace corvanta {

class DynamicsDatabase::FileReader {
public:
    FileReader(Input& stream, DynamicsDatabase& target) : file(stream), database(target) {}

    bool Failed() const { return file.damaged || file.stream.status() != 0; }

    template <class T>
    void Value(T& value) {
        file.read(&value, sizeof value);
    }
    template <class Record>
    void Parameters(Record& record) {
        Value(record);
        Record::Set().Check(&record);
    }
    void Points(std::vector<v4f>& points) { points = file.list<v4f>(); }
    void PartName(const CollisionGeometry& part) { database.SetPart(file.get<HString>(), &part); }
    void Reference(const CollisionGeometry*& part) { part = database.FindPart(file.get<HString>()); }
    void Reference(const CarGeometry*& geometry) { geometry = database.FindGeometry(file.get<HString>()); }

    template <class Records, class Transfer>
    void Entries(Records& records, size_t smallestEntry, Transfer transfer) {
        for (u32 left = file.count(smallestEntry); left > 0 && !Failed(); --left) {
            typename Records::key_type key;
            EntryKey(key);
            transfer(records[key]);
        }
    }

private:
    void EntryKey(HString& key) { Value(key); }
    void EntryKey(String& name) {
        FString stored = file.get<FString>();
        stored.text[15] = 0;
        name = stored;
    }

    ValueReader file;
    DynamicsDatabase& database;
};

class DynamicsDatabase::FileWriter {
public:
    explicit FileWriter(const DynamicsDatabase& source) : database(source) {}

    template <class T>
    void Value(const T& value) {
        bytes += bytesOf(value);
    }
    template <class Record>
    void Parameters(const Record& record) {
        Value(record);
    }
    void Points(const std::vector<v4f>& points) { bytes += bytesOfList(points); }
    void PartName(const CollisionGeometry& part) { Value(database.GetPartName(&part)); }
    void Reference(const CollisionGeometry* part) { Value(database.GetPartName(part)); }
    void Reference(const CarGeometry* geometry) {
        const auto isIt = [geometry](const auto& entry) { return &entry.second == geometry; };
        const auto found = std::ranges::find_if(database.sets.geometries, isIt);
        Value(found == database.sets.geometries.end() ? HString() : found->first);
    }

    template <class Records, class Transfer>
    void Entries(const Records& records, size_t, Transfer transfer) {
        Value(u32(records.size()));
        for (const auto& [key, record] : records) {
            EntryKey(key);
            transfer(record);
        }
    }

    std::string bytes;

private:
    void EntryKey(HString key) { Value(key); }
    void EntryKey(const String& name) { Value(FString(name)); }

    const DynamicsDatabase& database;
};

template <class File, class Database>
void DynamicsDatabase::Transfer(File& file, Database& database) {
    const auto parameters = [&file](auto& records) {
        constexpr size_t keySize = sizeof(HString);  // or more
        using Record = typename std::remove_reference_t<decltype(records)>::mapped_type;
        file.Entries(records, keySize + sizeof(Record), [&](auto& record) { file.Parameters(record); });
    };
    auto& sets = database.sets;
    parameters(sets.teamModels);
    parameters(sets.chassis);
    parameters(sets.engines);
    parameters(sets.gearboxes);
    parameters(sets.aero);
    parameters(sets.suspensions);
    parameters(sets.steering);
    parameters(sets.trackModels);
    parameters(sets.brakeModels);
    parameters(sets.tyreCompounds);

    const auto part = [&file](auto& geometry) {
        file.Points(geometry.points);
        file.Value(geometry.min);
        file.Value(geometry.max);
    };
    constexpr size_t emptyPart = sizeof(u32) + 2 * sizeof(v4f);
    constexpr size_t emptyGeometry = 5 * sizeof(HString) + 4 * emptyPart + 7 * sizeof(v4f);
    file.Entries(sets.geometries, emptyGeometry, [&](auto& geometry) {
        part(geometry.ChassisCol);
        part(geometry.FrontWingCol);
        part(geometry.RearWingCol);
        part(geometry.NoseCol);
        file.Value(geometry.frontWingCentre);
        file.Value(geometry.noseCentre);
        file.Value(geometry.rearWingCentre);
        file.Value(geometry.halfExtents);
        file.PartName(geometry.ChassisCol);
        file.PartName(geometry.FrontWingCol);
        file.PartName(geometry.NoseCol);
        file.PartName(geometry.RearWingCol);
    });

    constexpr size_t wheelSet = 5 * sizeof(HString) + sizeof(WheelSet::boxes);
    file.Entries(sets.wheelSets, wheelSet, [&](auto& wheels) {
        u32 reserved = 0;
        file.Reference(wheels.geometry);
        file.Reference(wheels.frontWheel);
        file.Reference(wheels.rearWheel);
        file.Value(reserved);
        file.Value(wheels.boxes);
    });
    file.Value(database.breakableHeights);
}

bool DynamicsDatabase::Load(Input& stream) {
    FileReader file(stream, *this);
    Transfer(file, *this);
    return !file.Failed();
}

std::string DynamicsDatabase::Save() const {
    FileWriter file(*this);
    file.Value(fileVersion);
    Transfer(file, *this);
    return std::move(file.bytes);
}

}  // namespace corvanta
