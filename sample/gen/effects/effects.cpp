#include <set>

#include <algorithm>
#include "core/maths/trigonometry.h"
#include "effects/particles/particle_system_desc.h"
#include "sample/gen/car/model_files.h"
#include "sample/gen/car/solids.h"
#include "sample/gen/commands.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/shaping.h"
#include "sample/gen/common/tables.h"
#include "sample/gen/effects/effect_pictures.h"
#include "sample/gen/image/flags.h"

namespace corvanta::samplegen {

namespace {

constexpr f32 widthOfScale = 2.9f;  // metres of a billboard at scale 1

FloatRange rangeOf(const Row& row, const std::string& column, f32 unit = 1) {
    const std::vector<f64> values = row.numbers(column);
    const f32 spread = f32(values.at(1)) / unit;
    return {f32(values[0]) / unit, spread, spread};
}

v4f vectorOf(const Row& row, const std::string& column) {
    const std::vector<f64> values = row.numbers(column);
    return {f32(values[0]), f32(values.at(1)), f32(values.at(2)), 0};
}

VectorRange coloursOf(const Row& row, const std::string& column) {
    const std::vector<std::string> words = row.words(column);
    const Colour colour = parseColour(words.at(0));
    const v4f base{255 * colour.r, 255 * colour.g, 255 * colour.b, std::stof(words.at(1))};
    v4f darker = base * f32(row.number("shade") / 255);
    darker.w = 0;
    return {base, darker, {}};
}

ParticleSystemDesc describeGroup(const Row& row) {
    const auto is = [&](const char* kind) {
        return row.has("kind") && row["kind"].find(kind) != std::string::npos;
    };
    ParticleSystemDesc group;
    group.SetName(row["name"].c_str());
    group.SetTextureName((row["texture"] + ".mip").c_str());
    group.colourKeyA = group.colourKeyB = coloursOf(row, "birth");
    group.colourKeyC = group.colourKeyD = coloursOf(row, "death");
    group.positionRange = {{}, vectorOf(row, "scatter"), vectorOf(row, "scatter")};
    group.velocityRange = {vectorOf(row, "direction"), vectorOf(row, "cone"), vectorOf(row, "cone")};
    if (is("added"))
        group.blendB = 2;
    if (is("attached"))
        group.space = ParticleSystemDesc::Space::Emitter;
    if (is("burst"))
        group.emissionMode = ParticleSystemDesc::Emission::Burst;
    group.startRate = f32(row.number("rate"));
    group.gravityScale = f32(row.number("gravity"));
    const f32 turns = f32(row.number("turns")), grows = f32(row.number("grows"));
    group.spinTurns = {turns, turns / 2, turns / 2};
    group.scaleTime = {grows, grows / 5, grows / 5};
    group.lifetime = rangeOf(row, "life");
    group.speed = rangeOf(row, "speed");
    group.startScale = rangeOf(row, "first width", widthOfScale);
    group.endScale = rangeOf(row, "last width", widthOfScale);
    return group;
}

void writeParticles(const std::string& made) {
    const Table groups = readTables("tables/particle.txt").at("groups");
    std::set<std::string> textures;
    for (const Row& row : groups) {
        writeFile(made + "/particles/configs/" + row["name"] + ".pb", describeGroup(row).FileBytes());
        textures.insert(row["texture"]);
    }
    for (const std::string& name : textures)
        writeTexture(made + "/particles/textures/" + name + ".mip", drawParticle(name), Levels::One);
}

// A four-sided arrowhead that points down at its car.
void writeIdSymbol(const std::string& made) {
    constexpr f32 radius = 0.55f, tip = -1.05f, girdle = -0.25f, top = -0.05f;
    Mesh mesh;
    const auto corner = [](int i) {
        return at(radius * std::cos(f32(i) * pi / 2), girdle, radius * std::sin(f32(i) * pi / 2));
    };
    for (int i = 0; i < 4; i++) {
        const auto addSide = [&](v4f apex, v4f from, v4f to) {
            const Skin flat = [=](f32 u, f32 v) { return from + (to - from) * u + (apex - from) * v; };
            mesh.addFace(Material::Livery, {0, 0, textureSide, textureSide}, flat, {{0, 0}, {1, 0}, {0, 1}});
        };
        addSide(at(0, tip, 0), corner(i), corner(i + 1));
        addSide(at(0, top, 0), corner(i + 1), corner(i));
    }
    const std::string texture = "cars/idsymbol/idsymbol.mip";
    ModelFiles(mesh, mesh, {{Material::Livery, {texture}}})
        .write(made + "/cars/idsymbol/idsymbol.wad/idsymbol", {});
    writeTexture(made + '/' + texture, drawPicture(32, 32, [](f32, f32 y) {
                     return mix(parseColour("FFE23C"), parseColour("FF8A00"), smoothStep(0.05f, 0.9f, y));
                 }));
}

void writeWavedFlags(const std::string& made) {
    const Table countries = readTables("tables/world.txt").at("countries");
    for (const Row& row : countries) {
        std::string name = row["name"] == "Germany" ? "german" : row["name"];
        std::ranges::transform(name, name.begin(), lowerAscii);
        writeTexture(made + "/flags/shaded/" + name + ".mip", drawFlag(row["name"], 32, 32), Levels::One);
    }
}

}  // namespace

bool effects(char** arguments) {
    const std::string made = arguments[0];
    writeParticles(made);
    writeIdSymbol(made);
    writeWavedFlags(made);
    const std::pair<const char*, Picture> textures[] = {
        {"Noise3.mip", drawWarmAir(4, 91)},
        {"Noise4.mip", drawWarmAir(8, 92)},
        {"weather/rainnoise_128.mip", drawRainStreaks()},
        {"cars/textures/allskids.mip", drawSkidMarks()},
        {"cars/textures/envmap_mask.mip", drawMapMask()},
        {"cars/effects/brakeglow3.mip", drawBrakeGlow()},
        {"flags/cameraflash_new.mip", drawCameraFlash()},
        {"cars/effects/streams2.mip", drawVortex()},
    };
    for (const auto& [name, picture] : textures)
        writeTexture(made + '/' + name, picture, Levels::One);
    return true;
}

}  // namespace corvanta::samplegen
