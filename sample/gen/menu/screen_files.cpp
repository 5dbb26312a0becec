#include "sample/gen/menu/screen_files.h"

#include <sstream>
#include <stdexcept>

#include "sample/gen/common/elements.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/tables.h"

namespace corvanta::samplegen {
namespace {

// The functions of menu.lua.
constexpr const char* screenEvents[] = {"activate", "focus", "update", "render", "deactivate"};
constexpr std::pair<const char*, const char*> screenInputs[] = {
    {"digital up", "onUp"},         {"digital down", "onDown"},
    {"digital left", "onLeft"},     {"digital right", "onRight"},
    {"digital cross", "onCross"},   {"digital triangle", "onTriangle"},
    {"digital square", "onSquare"}, {"digital circle", "onCircle"},
    {"start", "onStart"},           {"select", "onSelect"},
    {"digital l1", "onL1"},         {"digital r1", "onR1"},
    {"stick left x", "onStickX"},   {"stick left y", "onStickY"},
    {"keyboard special", "onKey"},  {"keyboard standard", "onCharacter"},
};
constexpr f32 screenFadeSeconds = 0.25f;

std::string item(const std::string& tag, const std::vector<Element>& elements) {
    return enclose(tag, elementLines(elements));
}

std::string scriptOnDisc(const std::string& name) { return "Frontend/Scripts/" + name + ".lua"; }

std::string includesOf(const std::string& screen) {
    const std::string source = readFile("scripts/frontend/" + screen + ".lua"), mark = "-- include:";
    if (source.empty())
        throw std::runtime_error("tables/screens.txt names the screen " + screen + ", which has no script");
    std::vector<Element> includes{{"include", scriptOnDisc("world")},
                                  {"include", scriptOnDisc("style")},
                                  {"include", scriptOnDisc("menu")}};
    if (const size_t at = source.find(mark); at != std::string::npos) {
        std::istringstream names(source.substr(at + mark.size(), source.find('\n', at) - at - mark.size()));
        for (std::string name; names >> name;)
            includes.emplace_back("include", scriptOnDisc(name));
    }
    return item("includelist", includes);
}

std::string screenDefinition(const std::string& name, bool isOnTop) {
    std::string events, inputs, transitions;
    for (const char* const event : screenEvents)
        events += item("event", {{"type", event}, {"function", event}});
    for (const auto& [action, function] : screenInputs)
        inputs += item("input", {{"type", action}, {"port", "Player1"}, {"function", function}});
    for (const auto& [type, function] : {std::pair{"in", "fadeIn"}, {"out", "fadeOut"}})
        transitions +=
            item("transition", {{"type", type}, {"function", function}, {"duration", screenFadeSeconds}});

    const std::string control =
        enclose("child", elementLines({{"name", "screen"}}) + enclose("eventlist", events));
    return enclose(
        "screen", elementLines({{"scriptfile", scriptOnDisc(name)}, {"depthposition", int(isOnTop)}}) +
                      includesOf(name) + enclose("children", control) +
                      (isOnTop ? enclose("inputlist", inputs) : "") + enclose("transitionlist", transitions));
}

void writeGraph(const std::string& folder, const std::string& name, const Table& rows) {
    std::string nodes, links;
    for (const Row& node : rows) {
        const std::string id = elementLines({{"ID", node["node"]}});
        const std::vector<std::string> names = node.words("screens");
        std::string screens, ways;
        for (const std::string& screen : names) {
            const bool isOnTop = screen == names.back();
            writeFile(folder + "Screens/" + screen + ".scr", screenDefinition(screen, isOnTop));
            screens += item("screen", {{"path", "../Screens/" + screen + ".scr"}, {"input", int(isOnTop)}});
        }
        for (const Row& other : rows)
            if (&other != &node)
                ways += item("link", {{"outcome", other["node"]}, {"goto", other["node"]}});
        nodes += enclose("node", id + enclose("screenclass", screens));
        links += enclose("node", id + enclose("linklist", ways));
    }
    writeFile(folder + "Graphs/" + name + ".grf",
              enclose("graph", enclose("nodes", nodes) + enclose("links", links)));
}

std::string worldScript() {
    const auto tables = readTables("tables/world.txt");
    std::ostringstream lua;
    lua << "-- What the screens know of countries, teams and drivers besides their records.\n"
        << "if world then return end\n_G.world = {\ncountries = {\n";
    for (const Row& country : tables.at("countries"))
        lua << country["name"] << " = '" << country["letters"] << "',\n";
    lua << "},\nteams = {\n";
    for (const Row& team : tables.at("teams")) {
        lua << team["key"] << " = { name = [[" << team["full name"] << "]], country = '" << team["country"]
            << "', power = " << team["power"] << ", colours = { ";
        for (const std::string& colour : team.words("colours"))
            lua << '\'' << colour << "', ";
        lua << "} },\n";
    }
    lua << "},\ndrivers = {\n";
    for (const Row& driver : tables.at("drivers"))
        lua << driver["key"] << " = { country = '" << driver["country"] << "', skill = " << driver["skill"]
            << " },\n";
    lua << "},\n}\n";
    return lua.str();
}

}  // namespace

void writeScreenFiles(const std::string& made) {
    const std::string folder = made + "/Frontend/";
    for (const auto& [name, nodes] : readTables("tables/screens.txt"))
        writeGraph(folder, name, nodes);
    writeFile(made + "/world.lua", worldScript());
}

}  // namespace corvanta::samplegen
