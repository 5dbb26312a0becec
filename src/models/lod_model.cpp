#include "models/lod_model.h"

#include <algorithm>
#include <cstdio>

#include "core/streams/stored_values.h"
#include "core/streams/stream_readers.h"
#include "core/text/strings.h"
#include "models/resource_cache.h"
#include "models/stored_packet.h"
#include "render/packets/object_packets.h"

namespace corvanta {

namespace {

bool reportDamage(const String& path) {
    std::printf("%s is damaged: it gives no model\n", path.text);
    return false;
}

constexpr f32 squared(f32 x) { return x * x; }

// Reads the pieces that the model's user can move separately: each line gives a piece one of its packets.
// False when the file is damaged.
bool readShapes(LodModel& model, const String& path) {
    Strings lines(path, true);
    lines.removeEmpty();
    for (const String& line : lines) {
        Strings fields = split(line, ' ');
        if (fields.size() < 7)
            return reportDamage(path);
        fields[0].removeAll("shape");
        const HString name = fields[0].hash();
        LodShape& shape = model.shapes[name];
        shape.name = name;
        shape.matrixIndex = name == StringRef("strut_r").hash();
        shape.claims.push_back({fields[2].toInt(0), fields[3].toInt(0)});
        shape.flag = fields[4].toInt(0) == 1;
        shape.distanceA = squared(fields[5].toFloat(0));
        shape.distanceB = squared(fields[6].toFloat(0));
    }
    return true;
}

std::vector<LodPacket>& packetsOf(LodPart& part, LodShape* shape) {
    if (!shape)
        return part.packets;
    for (ShapeGroup& group : part.groups)
        if (group.shape == shape)
            return group.packets;
    return part.groups.emplace_back(ShapeGroup{shape, {}}).packets;
}

// Reads a ".lod" file.
class GeometryReader {
public:
    GeometryReader(Input& stream, LodModel& target) : file(stream), model(target) {}

    bool read(bool dropFinestLevel);

private:
    v4f getPoint() {
        const v4f point = file.get<v4f>();
        return {point.x, point.y, point.z, 1};
    }
    std::shared_ptr<const Quadword[]> getData(u32 quadwords) {
        return StoredPacket::Read(file, quadwords * sizeof(Quadword)).data;
    }

    void readDistances(int levels, bool dropFinestLevel);
    void readLevel();
    u32 readPackets(int partIndex, LodPart& part);
    u32 drawingModes(u32 flags) const;

    ValueReader file;
    LodModel& model;
    i32 version = 0;
    v4f low, high;  // corners of the whole model
};

bool GeometryReader::read(bool dropFinestLevel) {
    version = file.get<i32>();
    const i32 levels = file.get<i32>();
    if (levels < 1 || levels > LodModel::maxLevels)
        return false;
    low = getPoint();
    high = getPoint();
    model.boundsCentre = (low + high) * 0.5f;
    model.boundsHalfExtent = (high - low) * 0.5f;
    if (version >= 2) {
        const f32 offset = file.get<f32>(), scale = file.get<f32>(), shift = offset * scale;
        model.vertexTransform = {
            {scale, 0, 0, 0}, {0, scale, 0, 0}, {0, 0, scale, 0}, {shift, shift, shift, 1}};
    }
    readDistances(levels, dropFinestLevel);
    for (int level = 0; level < levels && !file.damaged; level++)
        readLevel();
    if (file.damaged)
        return false;
    // With only two or three levels, the coarsest one is dropped instead.
    if (dropFinestLevel && levels > 1)
        model.levels.erase(levels > 3 ? model.levels.begin() : model.levels.end() - 1);
    return true;
}

void GeometryReader::readDistances(int levels, bool dropFinestLevel) {
    f32 from[LodModel::maxLevels];  // the distance in metres from which each level is drawn
    for (int level = 0; level < levels; level++)
        from[level] = file.get<f32>();

    f32(&table)[LodModel::maxLevels + 1] = model.lodDistance;
    if (levels == 1) {
        table[0] = -1;
        table[1] = squared(100 * length(high - low));
        return;
    }
    const int dropped = dropFinestLevel;
    const f32 end = squared(10 * from[levels - 1]);
    table[0] = dropped ? from[0] + from[1] : from[0];
    for (int level = 1; level < levels - dropped; level++)
        table[level] = squared(from[level + dropped]);
    // A model that drops its finest level is seen from afar.
    table[levels - dropped] = dropped ? squared(end) : end;
}

void GeometryReader::readLevel() {
    std::vector<LodPart>& parts = model.levels.emplace_back(file.count(9));
    for (LodPart& part : parts)
        part.texture = ResourceCache::FindByName(readZString(file.stream));
    for (size_t i = 0; i < parts.size() && !file.damaged; i++)
        parts[i].flags = drawingModes(readPackets(int(i), parts[i]));
    std::stable_partition(parts.begin(), parts.end(),
                          [](const LodPart& part) { return !(part.flags & LodPart::seeThrough); });
}

// Returns the part's flags as they are stored.
u32 GeometryReader::readPackets(int partIndex, LodPart& part) {
    if (version < 4) {
        const i32 header = file.get<i32>();
        part.packets.push_back({low, high, getData(file.count(16))});
        return u32(header >> 15);
    }
    const u32 packets = file.count(36);
    const u32 flags = file.get<u32>();
    for (u32 i = 0; i < packets && !file.damaged; i++) {
        const u32 quadwords = file.count(16);
        const v4f packetLow = getPoint(), packetHigh = getPoint();
        LodShape* const shape =
            model.levels.size() == 1 ? model.FindShapeForPacket(partIndex, int(i)) : nullptr;
        packetsOf(part, shape).push_back({packetLow, packetHigh, getData(quadwords)});
    }
    return flags;
}

u32 GeometryReader::drawingModes(u32 flags) const {
    if (version < 6)
        flags |= LodPart::reflective;
    if (flags & LodPart::seeThrough)
        flags |= LodPart::noDepthWrite;
    if (flags & (LodPart::seeThrough | LodPart::matt))
        flags &= ~LodPart::reflective;
    return flags;
}

bool readGeometry(LodModel& model, const String& path, bool dropFinestLevel) {
    const std::unique_ptr<Input> file = Input::open(path);
    if (!file) {
        std::printf("%s is missing\n", path.text);
        return false;
    }
    return GeometryReader(*file, model).read(dropFinestLevel) || reportDamage(path);
}

}  // namespace

struct LodModel::TextureReferences {
    TextureReferences(StringRef listPath, bool reduce) {
        Strings names(listPath, true);
        names.removeEmpty();
        for (const String& name : names)
            if (Texture* const texture = ResourceCache::Add(name, reduce))
                textures.push_back(texture);
    }
    ~TextureReferences() {
        for (Texture* texture : textures)
            ResourceCache::Remove(texture);
    }
    TextureReferences(const TextureReferences&) = delete;
    TextureReferences& operator=(const TextureReferences&) = delete;

    std::vector<Texture*> textures;
};

LodModel LodModel::Load(StringRef name, bool dropFinestLevel, bool reduceTextures) {
    LodModel model;
    model.name = name.hash();
    model.textures = std::make_shared<TextureReferences>(String(name, ".txt"), reduceTextures);
    const String locatorPath(name, ".loc");
    if (!readShapes(model, String(name, ".pkt")) ||
        !readGeometry(model, String(name, ".lod"), dropFinestLevel) ||
        !(model.locators.Load(locatorPath) || reportDamage(locatorPath)))
        return {};
    return model;
}

LodModel LodModel::CreateShared(const LodModel& source, const TextureSwapMap& swaps) {
    LodModel model(source);
    for (std::vector<LodPart>& level : model.levels)
        for (LodPart& part : level) {
            if (const auto swap = swaps.find(part.texture); swap != swaps.end()) {
                part.texture = swap->second;
                part.textureSwapped = true;
            }
            for (ShapeGroup& group : part.groups)
                group.shape = &model.shapes[group.shape->name];
        }
    return model;
}

void LodModel::EmitLevel(int level, Shader& shader) const {
    if (level >= int(levels.size()))
        return;
    const auto emit = [&shader](const std::vector<LodPacket>& packets) {
        for (const LodPacket& packet : packets)
            EmitPacket(shader, packet.data.get());
    };
    for (const LodPart& part : levels[level]) {
        emit(part.packets);
        for (const ShapeGroup& group : part.groups)
            emit(group.packets);
    }
}

std::vector<LodPart*> LodModel::FindPartsByTexture(const Texture* texture) {
    std::vector<LodPart*> found;
    for (std::vector<LodPart>& level : levels)
        for (LodPart& part : level)
            if (part.texture == texture)
                found.push_back(&part);
    return found;
}

void LodModel::ClearPartFlags(const Texture* texture, u32 mask) {
    for (LodPart* part : FindPartsByTexture(texture))
        part->flags &= ~mask;
}

LodShape* LodModel::FindShapeForPacket(int part, int packet) {
    for (auto& [key, shape] : shapes)
        for (const LodShape::Claim& claim : shape.claims)
            if (claim.part == part && claim.packet == packet)
                return &shape;
    return nullptr;
}

}  // namespace corvanta
