#include "cars/effects/car_shadows.h"

#include <algorithm>

#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/packets/object_packets.h"
#include "render/shaders/shader.h"

namespace corvanta {
namespace {

OwnedTexture loadShadowTexture(StringRef name) {
    return name.empty() ? nullptr : LoadOwnedTexture(name, {.wrap = 0});
}

void buildShadowState(GsRegisterPacket& packet, u64 blend, u64 test) {
    packet.Begin();
    packet.Set(gs::ALPHA_1, blend);
    packet.Set(gs::TEST_1, test);
    packet.End();
}

}  // namespace

CarShadows::CarShadows() {
    buildShadowState(shadowState, gs::blendByAlpha, gs::depthGreater | gs::depthWhereSolid);
    buildShadowState(reflectionState, gs::alpha(0, 2, 0, 1), gs::depthGreaterOrEqual | gs::depthWhereSolid);
    squares.texture = loadShadowTexture("cars/shadows/square.mip");
    reflections.texture = loadShadowTexture("cars/shadows/lightreflect.mip");
    squares.meshes.reserve(ShadowMesh::capacity);
}

CarShadows::ShadowGroup* CarShadows::FindGroup(const ShadowMesh& mesh) {
    if (mesh.kind != ShadowMesh::Kind::OwnTexture)
        return mesh.kind == ShadowMesh::Kind::Square ? &squares : &reflections;
    const auto found = std::ranges::find(groups, mesh.name.hash(), &ShadowGroup::nameHash);
    return found == groups.end() ? nullptr : &*found;
}

void CarShadows::Add(ShadowMesh* mesh) {
    ShadowGroup* group = FindGroup(*mesh);
    if (!group)
        group = &groups.emplace_back(mesh->name.hash(), loadShadowTexture(mesh->name));
    if (std::ranges::count(group->meshes, mesh) == 0)
        group->meshes.push_back(mesh);
}

void CarShadows::Remove(ShadowMesh* mesh) {
    ShadowGroup* const group = FindGroup(*mesh);
    if (!group)
        return;
    std::erase(group->meshes, mesh);
    if (mesh->kind == ShadowMesh::Kind::OwnTexture && group->meshes.empty())
        groups.erase(groups.begin() + (group - groups.data()));
}

void CarShadows::ShadowGroup::Update(int index) const {
    for (ShadowMesh* mesh : meshes)
        mesh->Update(index);
}

void CarShadows::ShadowGroup::Draw(SpadStream& stream, int index) const {
    if (!texture || meshes.empty())
        return;
    Texture::BindToStream(texture.get(), stream);
    for (const ShadowMesh* mesh : meshes)
        mesh->Draw(stream, index);
}

void CarShadows::Update() {
    packetIndex ^= 1;
    for (const ShadowGroup& group : groups)
        group.Update(packetIndex);
    squares.Update(packetIndex);
    reflections.Update(packetIndex);
}

void CarShadows::Draw() {
    Shader& shader = GetDefaultShader();
    Shader::Use(shader);
    SetObjectTransform(shader, default_mode::tinted, Matrix(), Shader::clipping, false);
    shader.SetColour({1, 1, 1, 1});

    SpadStream stream(0, 0x1000);
    shadowState.EmitToStream(stream);
    for (const ShadowGroup& group : groups)
        group.Draw(stream, packetIndex);
    squares.Draw(stream, packetIndex);
    if (reflectionPass && !reflections.meshes.empty()) {
        reflectionState.EmitToStream(stream);
        reflections.Draw(stream, packetIndex);
        shadowState.EmitToStream(stream);
    }
    shader.SetColour({1, 1, 1, 1});
}

}  // namespace corvanta
