#include "sample/gen/check/check_screens.h"

#include <algorithm>
#include <cstdio>
#include <set>
#include <sstream>

#include "sample/gen/common/made_files.h"
#include "ui/fe_localised.h"

namespace corvanta::samplegen {
namespace {

using Names = std::vector<std::string>;

constexpr const char* screenScripts = "scripts/frontend/";

// All texts that begin behind `opening` and end before `closing`.
Names textsBetween(const std::string& text, const std::string& opening, char closing) {
    Names found;
    for (size_t at = text.find(opening); at != std::string::npos; at = text.find(opening, at + 1)) {
        const size_t first = at + opening.size();
        found.push_back(text.substr(first, text.find(closing, first) - first));
    }
    return found;
}

Names linesOfCode(const std::string& script) {
    Names code;
    std::istringstream lines(readFile(screenScripts + script));
    for (std::string line; std::getline(lines, line);)
        code.push_back(line.substr(0, line.find("-- ")));
    return code;
}

// Words of small letters and digits with dots between them.
bool looksLikeTextKey(const std::string& text) {
    return text.find('.') != std::string::npos && text.front() >= 'a' && text.back() != '.' &&
           text.find_first_not_of("abcdefghijklmnopqrstuvwxyz0123456789.") == std::string::npos;
}

Names textKeysIn(const std::string& line) {
    Names keys = line.find("globalDataStore") == std::string::npos ? textsBetween(line, "\"", '"') : Names();
    std::erase_if(keys, [](const std::string& text) { return !looksLikeTextKey(text); });
    return keys;
}

Names nodesIn(const std::string& line) {
    Names nodes;
    for (const char* const opening : {"menu.go(\"", " node = \"", " back = \""})
        std::ranges::move(textsBetween(line, opening, '"'), std::back_inserter(nodes));
    for (const std::string& arguments : textsBetween(line, "menu.link(", ')'))
        if (const Names later = textsBetween(arguments, ", \"", '"'); !later.empty())
            nodes.push_back(later.front());
    return nodes;
}

// The global functions and methods that a line defines, and the globals that it assigns to.
Names definitionsIn(const std::string& line) {
    if (line.starts_with("function ")) {
        const std::string name = line.substr(0, line.find('('));
        return {name.substr(name.find_last_of(" :.") + 1)};
    }
    Names names;
    if (line.starts_with(' ') || line.starts_with("local ") || line.find('=') == std::string::npos)
        return names;
    std::istringstream assigned(line.substr(0, line.find('=')));
    for (std::string name; assigned >> name;)
        names.push_back(name.substr(0, name.find(',')));
    return names;
}

std::set<std::string> definitionsOfScreen(const std::string& definition) {
    std::set<std::string> defined;
    for (const char* const tag : {"<include>", "<scriptfile>"})
        for (const std::string& path : textsBetween(definition, tag, '<'))
            for (const std::string& line : linesOfCode(path.substr(path.rfind('/') + 1)))
                for (const std::string& name : definitionsIn(line))
                    defined.insert(name);
    return defined;
}

}  // namespace

int checkScreens(const std::string& made) {
    int faults = 0;
    const auto report = [&](const std::string& file, const char* fault, const std::string& name) {
        std::fprintf(stderr, "%s %s \"%s\"\n", file.c_str(), fault, name.c_str());
        faults++;
    };
    const std::string graphs = made + "/Frontend/Graphs/", screens = made + "/Frontend/Screens/";

    std::set<std::string> nodes;
    for (const std::string& graph : listFolder(graphs))
        for (const std::string& node : textsBetween(readFile(graphs + graph), "<ID>", '<'))
            nodes.insert(node);

    const MadeFiles files(made);
    const FELanguageTable texts("Frontend/Text/english.txt");  // the others have the same keys
    for (const std::string& script : listFolder(screenScripts))
        for (const std::string& line : script.ends_with(".lua") ? linesOfCode(script) : Names()) {
            for (const std::string& key : textKeysIn(line))
                if (!texts.find(StringRef(key.c_str()).hash()))
                    report(script, "has no text for", key);
            for (const std::string& node : nodesIn(line))
                if (!nodes.contains(node))
                    report(script, "leads to the unknown node", node);
        }

    for (const std::string& screen : listFolder(screens)) {
        const std::string definition = readFile(screens + screen);
        const std::set<std::string> defined = definitionsOfScreen(definition);
        for (const std::string& function : textsBetween(definition, "<function>", '<'))
            if (!defined.contains(function))
                report(screen, "lacks the function", function);
    }
    return faults;
}

}  // namespace corvanta::samplegen
