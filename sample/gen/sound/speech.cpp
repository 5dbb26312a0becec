#include "sample/gen/sound/speech.h"

#include <algorithm>
#include <bit>
#include <optional>

#include "core/streams/stored_values.h"
#include "core/text/string.h"
#include "database/game_options.h"
#include "sample/gen/common/files.h"
#include "sample/gen/common/side_by_side.h"
#include "sample/gen/sound/bank_writer.h"

namespace corvanta::samplegen {
namespace {

constexpr size_t messageWords = sizeof(SpeechMessage) / sizeof(i32);

std::string withName(std::string wording, const std::string& name) {
    if (const size_t place = wording.find("{}"); place != std::string::npos)
        wording.replace(place, 2, name);
    return wording;
}

// "Wyre [takes the lead.]" is heard as "takes the lead."
std::string heardOf(const std::string& sentence) {
    const size_t opening = sentence.find('[');
    return opening == std::string::npos ? sentence
                                        : sentence.substr(opening + 1, sentence.find(']') - opening - 1);
}

// Clips without words are pauses: an empty one, "," and ".". Other clips give none.
std::optional<f32> pauseOf(const std::string& sentence) {
    constexpr f32 inSentence = 0.1f, betweenSentences = 0.22f;  // s
    if (sentence.size() > 1)
        return std::nullopt;
    return sentence == "," ? inSentence : sentence == "." ? betweenSentences : 0;
}

std::string pauseAfter(const std::string& said) {
    return said.ends_with(',') ? "," : said.ends_with('.') || said.ends_with('!') ? "." : "";
}

}  // namespace

PhraseBook::PhraseBook(Tongue spokenTongue)
    : tongue(spokenTongue),
      language(tongue == Tongue::English ? "English" : "French"),
      choices{
          {"driver", {1, {}}}, {"team", {2, {}}}, {"place", {3, {}}}, {"lap", {4, {}}}, {"round", {5, {}}}} {
    const std::map<std::string, Table> texts = readTables("tables/speech.txt");
    readNames(texts);
    for (const Row& row : texts.at("phrases"))
        addPart(row);
}

void PhraseBook::readNames(const std::map<std::string, Table>& texts) {
    constexpr int countedLaps = 100;
    const auto name = [&](const char* choice, i32 value, const std::string& text) {
        std::vector<std::string>& names = choices.at(choice).names;
        names.resize(std::max(names.size(), size_t(value) + 1));
        names[size_t(value)] = text;
    };
    const auto spoken = [&](const std::string& written) {
        const Table& table = texts.at("pronunciations");
        const auto row = std::ranges::find(table, written, [](const Row& each) { return each["name"]; });
        return row != table.end() ? (*row)[language] : written;
    };

    std::string nameless;
    for (const Row& row : texts.at("names"))
        if (row["of"] == "nameless")
            nameless = row[language];
        else
            name(row["of"].c_str(), row.integer("value"), row[language]);
    std::vector<std::string>& rounds = choices.at("round").names;
    std::ranges::replace(rounds, std::string(), std::string(rounds.front()));
    for (int lap = 0; lap < countedLaps; lap++)
        name("lap", lap, std::to_string(lap + 1));

    const std::map<std::string, Table> world = readTables("tables/world.txt");
    const Table &drivers = world.at("drivers"), &teams = world.at("teams");
    for (size_t i = 0; i < std::size(speechDrivers); i++) {
        const std::string full = drivers.at(i)["name"];
        name("driver", speechDrivers[i], spoken(full.substr(full.find(' ') + 1)));
    }
    name("driver", speechDriverOfPlayer, spoken(playersSpeechName.text));
    for (size_t i = 0; i < std::size(speechDrivers) / 2; i++) {
        const i32 number = speechDrivers[2 * i] / 2;
        const std::string team = spoken(teams.at(i)["full name"]);
        name("team", number, team);
        name("driver", speechDriversByTeam + number, withName(nameless, team));
    }
    name("team", speechNoTeam, "");
}

void PhraseBook::addPart(const Row& row) {
    std::vector<std::string> wordings(1);
    for (const std::string& word : row.words(language)) {
        if (word == "/")
            wordings.emplace_back();
        else
            wordings.back() += (wordings.back().empty() ? "" : " ") + word;
    }

    const size_t event = size_t(row.integer("event"));
    events.resize(std::max(events.size(), event + 1));
    if (events[event].wordCount == 0)
        events[event].firstWord = u16(words.size());
    else
        addPause();
    events[event].wordCount = u16(words.size() + 1 - events[event].firstWord);
    const Choice& choice = choices.at(row["by"]);
    words.push_back({u16(clips.size()), choice.field});
    for (size_t value = 0; value < choice.names.size(); value++)
        clips.push_back(choice.names[value].empty()
                            ? ""
                            : withName(wordings[value % wordings.size()], choice.names[value]));
}

void PhraseBook::addPause() {
    const auto [first, field] = words.back();
    words.push_back({u16(clips.size()), field});
    for (size_t said = first; said < words.back().clip; said++)
        clips.push_back(pauseAfter(heardOf(clips[said])));
}

std::string PhraseBook::textOf(const SpeechMessage& message) const {
    const auto values = std::bit_cast<std::array<i32, messageWords>>(message);
    const SpeechBanks::Event& event = events.at(size_t(message.event));
    std::string text;
    for (size_t i = event.firstWord; i < size_t(event.firstWord + event.wordCount); i++) {
        const std::string part = heardOf(clips.at(size_t(words[i].clip + values.at(words[i].field))));
        if (!pauseOf(part))
            text += (text.empty() ? "" : " ") + part;
    }
    return text;
}

void PhraseBook::write(const std::string& stem) const {
    constexpr f32 level = 0.43f;  // just under an engine at its limiter
    std::map<std::string, std::string> samples;
    for (const std::string& sentence : clips)
        samples[sentence];
    sideBySide(samples.size(), [&](size_t i) {
        auto& [sentence, sample] = *std::next(samples.begin(), std::ptrdiff_t(i));
        const std::optional<f32> pause = pauseOf(sentence);
        const std::vector<f32> sound = pause ? std::vector<f32>(size_t(*pause * 48000) + 1)
                                             : (spokenClip(tongue, sentence) * level).samples;
        sample = encodeSample({&sound, 1}, false);
    });
    std::vector<std::string> stored;
    for (const std::string& sentence : clips)
        stored.push_back(samples.at(sentence));
    std::string wordBytes;
    for (const SpeechBanks::Word& word : words)
        wordBytes += bytesOf(word.clip, word.field);
    writeFile(stem + ".idx", bytesOfList(events));
    writeFile(stem + ".bin", wordBytes);
    writeFile(stem + ".wad", waveBankBytes(stored));
}

void writeSpeechBanks(const std::string& made) {
    const std::string folder = made + '/' + lowerCase(speechDirectory).text;
    PhraseBook(Tongue::English).write(folder + speechBankNames[English]);
    PhraseBook(Tongue::French).write(folder + speechBankNames[French]);
}

}  // namespace corvanta::samplegen
