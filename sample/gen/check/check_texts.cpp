#include "sample/gen/check/check_texts.h"

#include <cstdio>
#include <set>
#include <sstream>

#include "sample/gen/common/made_files.h"
#include "ui/draw/font_metrics.h"
#include "ui/fe_localised.h"

namespace corvanta::samplegen {
namespace {

constexpr f32 widestHudLabel = 76, widestCaption = 194;  // pixels
constexpr const char* longestCaption = "Race Classification after 50 Laps";
constexpr const char* hudLabels[] = {
    "PING",     "DAMAGE",     "PENALTY",   "BIAS",   "TC",
    "POSITION", "CURRENT",    "FASTEST",   "TARGET", "SESSION TIME REMAINING",
    "TOP 5",    "WORLD BEST", "CUMULATIVE"};

std::set<std::string> keysOfLanguage(const std::string& file) {
    std::set<std::string> keys;
    std::istringstream lines(readFile(file));
    for (std::string line; std::getline(lines, line);)
        if (line.starts_with('"'))
            keys.insert(line.substr(1, line.find('"', 1) - 1));
    return keys;
}

}  // namespace

int checkTexts(const std::string& made) {
    int faults = 0;
    const auto report = [&](const std::string& file, const char* fault, const std::string& text) {
        std::fprintf(stderr, "%s %s \"%s\"\n", file.c_str(), fault, text.c_str());
        faults++;
    };
    const MadeFiles files(made);
    const FontMetrics labelFont("HUD/Fonts/Small");
    if (FontMetrics("Fonts/tv2004_frb").measure(longestCaption) > widestCaption)
        report("Fonts/tv2004_frb", "is too wide for", longestCaption);

    const std::string folder = "Frontend/Text/";
    std::set<std::string> allKeys(std::begin(hudLabels), std::end(hudLabels));
    std::vector<std::string> languages = listFolder(made + '/' + folder);
    std::erase_if(languages, [](const std::string& name) { return !name.ends_with(".txt"); });
    for (const std::string& name : languages)
        allKeys.merge(keysOfLanguage(made + '/' + folder + name));

    for (const std::string& name : languages) {
        const FELanguageTable table((folder + name).c_str());
        for (const std::string& key : allKeys)
            if (!table.find(StringRef(key.c_str()).hash()))
                report(name, "lacks", key);
        for (const char* const key : hudLabels)
            if (const char* const label = table.find(StringRef(key).hash());
                labelFont.measure(label) > widestHudLabel)
                report(name, "has no room in the HUD for", label);
    }
    return faults;
}

}  // namespace corvanta::samplegen
