#include "render/shaders/shader_file_manager.h"

#include <cstdio>

#include "core/streams/stored_values.h"
#include "render/vu/vu_code_manager.h"

namespace corvanta {

namespace {

// Null when all is well, else what is wrong with the file.
const char* readShadowMesh(Input& file, u16 programAddress, ShaderData& mesh) {
    ValueReader reader(file);
    if (reader.get<u16>() != programAddress)
        return "is made for another program";
    mesh.data.resize(reader.count(sizeof(Quadword)));
    mesh.indices.resize(reader.count(sizeof(u32)));
    mesh.thirdCount = reader.get<u32>();
    reader.read(mesh.indices.data(), mesh.indices.size() * sizeof(u32));
    reader.read(mesh.data.data(), mesh.data.size() * sizeof(Quadword));
    mesh.jobs = reader.list<ShaderData::Job>();
    mesh.chain = reader.list<Quadword>();
    return reader.damaged || mesh.jobs.size() > ShaderData::maxJobs ? "is damaged" : nullptr;
}

}  // namespace

bool ShaderData::Read(StringRef path) {
    const u16 programAddress = LoadDotProductCode();
    const std::unique_ptr<Input> file = Input::open(path);
    if (const char* const fault = file ? readShadowMesh(*file, programAddress, *this) : "is missing") {
        std::printf("%.*s %s: it gives no shadow data\n", path.length, path.text, fault);
        *this = {};
        return false;
    }
    return loaded = true;
}

ShaderFileManager& ShaderFileManager::Instance() {
    static ShaderFileManager manager;
    return manager;
}

const ShaderData& ShaderFileManager::Load(StringRef name) {
    const auto [entry, isNew] = files.try_emplace(name.pathHash());
    if (isNew)
        entry->second.Read(String(name, ".shd"));
    return entry->second;
}

}  // namespace corvanta
