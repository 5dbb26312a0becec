#include "sample/gen/check/check_texts.h"

#include <cstdio>
#include <set>
#include <sstream>

#include "database/driver.h"
#include "database/team.h"
#include "hud/hud_label.h"
#include "sample/gen/common/made_files.h"
#include "ui/captions/caption_icons.h"
#include "ui/draw/font_metrics.h"
#include "ui/fe_localised.h"

namespace corvanta::samplegen {
namespace {

constexpr f32 widestHudLabel = 76;  // pixels

// Texts that must fit on the captions' lines without being condensed, and the widths of these lines. A text
// that is no key is shown as it is.
constexpr struct {
    const char* text;
    i32 lineWidth;
} captionTexts[] = {
    {"Race Classification after 88 Laps", TVMetrics::titleWidth},
    {"IG_WorldChampionship", TVMetrics::titleWidth},
    {"IG_DriverStandings", TVMetrics::titleWidth},
    {"IG_ConstructorStandings", TVMetrics::titleWidth},
    {"IG_SeasonStandings", TVMetrics::titleWidth},
    {"Hotseat Qualification Results", TVMetrics::titleWidth},
    {"Unsuccessful Test", TVMetrics::titleWidth},
    {"Ghost Car Replay", TVMetrics::titleWidth},
    {"Flying Lap Completed", TVMetrics::wideNameWidth},
    {"Game Over", TVMetrics::wideNameWidth},
    {"Take Control", TVMetrics::nameWidth},
    {"Lose Control", TVMetrics::nameWidth},
    {"The Car Drives Itself in the Pit Lane", TVMetrics::sentenceWidth},
    {"No Time Set", TVMetrics::timeWidth},
    {"1:48:48.888", TVMetrics::timeWidth},
};

// In UTF-8 accented letters begin with a byte that is itself a letter in Latin-1, but one that none of our
// languages has.
bool isInUtf8(const std::string& text) { return text.find('\xC3') != text.npos; }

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
    const FontMetrics captionFont("Fonts/tv2004_frb");
    const auto checkCaption = [&](const std::string& source, const char* text, i32 lineWidth) {
        if (captionFont.measure(text) > f32(lineWidth - 2 * TVMetrics::textMargin))
            report(source, "has no room in a caption for", text);
    };
    for (const auto& team : g_Teams)
        checkCaption(team->name.text, team->fullname.text, TVMetrics::nameWidth);
    for (const auto& driver : g_Drivers)
        checkCaption(driver->name.text, driver->name_tv.text, TVMetrics::nameWidth);

    const std::string folder = "Frontend/Text/";
    std::set<std::string> allKeys(std::begin(hudLabels), std::end(hudLabels));
    std::vector<std::string> languages = listFolder(made + '/' + folder);
    std::erase_if(languages, [](const std::string& name) { return !name.ends_with(".txt"); });
    for (const std::string& name : languages)
        allKeys.merge(keysOfLanguage(made + '/' + folder + name));

    for (const std::string& name : languages) {
        std::istringstream lines(readFile(made + '/' + folder + name));
        for (std::string line; std::getline(lines, line);)
            if (isInUtf8(line))
                report(name, "is in Latin-1, but not", line);
        const FELanguageTable table((folder + name).c_str());
        for (const std::string& key : allKeys)
            if (!table.find(StringRef(key.c_str()).hash()))
                report(name, "lacks", key);
        for (const std::string_view key : hudLabels)
            if (const char* const label = table.find(StringRef(key.data()).hash());
                labelFont.measure(label) > widestHudLabel)
                report(name, "has no room in the HUD for", label);
        for (const auto& [text, lineWidth] : captionTexts) {
            const char* const translated = table.find(StringRef(text).hash());
            checkCaption(name, translated ? translated : text, lineWidth);
        }
    }
    return faults;
}

}  // namespace corvanta::samplegen
