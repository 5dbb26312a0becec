#include "sample/gen/check/check_models.h"

#include <cstdio>
#include <cstring>
#include <set>
#include <sstream>

#include "core/text/string.h"
#include "platform/packets.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {
namespace {

constexpr size_t largestTexture = 480 * 1024;

// What a packet of flagged strips draws: each vertex whose flag is 0 completes a triangle.
int countTriangles(const u32* word, const u32* end) {
    int triangles = 0;
    word += 2;  // the tag; codes begin in its second half
    while (word < end) {
        const u32 code = *word++, command = code >> 24 & 0x7F,
                  count = (code >> 16 & 255) ? code >> 16 & 255 : 256;
        if (code == platform::vif::stmask)
            word++;
        if (command < 0x60)
            continue;
        const u32 components = (command >> 2 & 3) + 1, bits = 32 >> (command & 3);
        if (code == platform::vif::unpackV4_32(count, platform::vif::toBuffer | 4))
            for (u32 i = 0; i < count; i++)
                triangles += word[i * 4 + 3] == 0;
        word += count * components * bits / 32;
    }
    return triangles;
}

struct ModelFacts {
    std::vector<int> triangles;  // of each level
    std::set<std::string> textures;
};

ModelFacts readModel(const std::string& file) {
    const char* next = file.data();
    const auto take = [&]<class T>(T value) {
        std::memcpy(&value, next, sizeof value);
        next += sizeof value;
        return value;
    };
    constexpr int sizeOfBounds = 32, sizeOfScale = 8;
    take(i32());  // version
    const i32 levels = take(i32());
    next += sizeOfBounds + sizeOfScale + levels * 4;
    ModelFacts facts;
    for (i32 level = 0; level < levels; level++) {
        const i32 parts = take(i32());
        for (i32 i = 0; i < parts; i++) {
            facts.textures.insert(next);
            next += std::strlen(next) + 1;
        }
        facts.triangles.push_back(0);
        for (i32 i = 0; i < parts; i++) {
            const i32 packets = take(i32());
            take(i32());  // flags
            for (i32 k = 0; k < packets; k++) {
                std::vector<u32> words(size_t(take(i32())) * 4);
                next += sizeOfBounds;
                std::memcpy(words.data(), next, words.size() * 4);
                next += words.size() * 4;
                facts.triangles.back() += countTriangles(words.data(), words.data() + words.size());
            }
        }
    }
    return facts;
}

// The part of a car is named behind a dot: "aldermor.nose.lod".
std::vector<int> expectedTriangles(const std::string& model) {
    const std::string stem = model.substr(0, model.rfind('.'));
    const size_t dot = stem.rfind('.');
    const std::string part = dot == std::string::npos ? "body" : stem.substr(dot + 1);
    const Table parts = readTables("tables/shapes.txt").at("triangles");
    for (const std::string& name : {stem, part})
        for (const Row& row : parts)
            if (row["part"] == name)
                return {row.integer("near"), row.integer("far"), row.integer("far")};
    return {};
}

}  // namespace

int checkModels(const Manifest& manifest, const std::string& made) {
    int faults = 0;
    const auto report = [&](const std::string& name, const char* fault, const std::string& what) {
        std::fprintf(stderr, "%s %s %s\n", name.c_str(), fault, what.c_str());
        faults++;
    };
    std::set<HString> names;
    for (const Manifest::Archive& archive : manifest.archives)
        for (const Manifest::Member& member : archive.members)
            names.insert(StringRef(member.name.c_str()).pathHash());
    const auto mustExist = [&](const std::string& texture, const std::string& model) {
        if (!names.contains(StringRef(texture.c_str()).pathHash()))
            report(model, "asks for a texture that isn't there:", texture);
    };

    for (const Manifest::Archive& archive : manifest.archives)
        for (const auto& [packed, name, source] : archive.members) {
            const std::string path = made + '/' + source;
            if (name.ends_with(".mip") && std::filesystem::file_size(path) > largestTexture)
                report(name, "is too large:", std::to_string(std::filesystem::file_size(path)) + " bytes");
            const bool ofModel =
                std::filesystem::exists(std::filesystem::path(path).replace_extension("lod"));
            if (name.ends_with(".txt") && ofModel) {
                std::istringstream lines(readFile(path));
                for (std::string line; std::getline(lines, line);)
                    mustExist(line, name);
            }
            if (!name.ends_with(".lod"))
                continue;
            const ModelFacts facts = readModel(readFile(path));
            for (const std::string& texture : facts.textures)
                mustExist(texture, name);
            if (archive.name.starts_with("cars/") && facts.triangles != expectedTriangles(name))
                report(name, "has other triangles than tables/shapes.txt says:",
                       std::to_string(facts.triangles[0]) + " and " + std::to_string(facts.triangles[1]));
        }
    return faults;
}

}  // namespace corvanta::samplegen
