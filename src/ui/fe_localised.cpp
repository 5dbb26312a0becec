#include "ui/fe_localised.h"

#include <algorithm>
#include <cstdio>

#include "core/streams/stored_values.h"
#include "core/text/strings.h"
#include "ui/lua_localised.h"

namespace corvanta {
namespace {

struct StoredText {
    HString key;
    u32 offset;
};
static_assert(sizeof(StoredText) == 8);

}  // namespace

FELanguageTable::FELanguageTable(StringRef path) {
    String compiledPath = path;
    compiledPath.replaceAll(".txt", ".hxt");
    if (const std::unique_ptr<Input> file = Input::open(compiledPath)) {
        if (readCompiled(*file))
            return;
        std::printf("%s is damaged\n", compiledPath.text);
    }
    readText(path);
}

bool FELanguageTable::readCompiled(Input& file) {
    ValueReader reader(file);
    std::vector<StoredText> entries(reader.count(sizeof(StoredText)));
    std::string values(reader.count(1), '\0');
    reader.read(entries.data(), entries.size() * sizeof(StoredText));
    reader.read(values.data(), values.size());
    if (reader.damaged || (!values.empty() && values.back() != 0) ||
        std::ranges::any_of(entries, [&](const StoredText& entry) { return entry.offset >= values.size(); }))
        return false;
    for (const StoredText& entry : entries)
        offsets[entry.key] = entry.offset;
    text = std::move(values);
    return true;
}

// Lines of the form "key"="value".
void FELanguageTable::readText(StringRef path) {
    constexpr StringRef separator = "\"=\"";
    std::map<HString, String> values;
    for (const StringRef whole : Strings(path, true)) {
        const StringRef line = whole.trim().unquote();
        if (whole.trim().startsWith("//") || line.find(separator) < 0)
            continue;
        String& value = values[line.before(separator).hash()] = line.after(separator);
        value.replaceAll("\\n", "\n");
    }
    for (const auto& [key, value] : values) {
        offsets[key] = u32(text.size());
        text.append(value.text, size_t(value.length) + 1);
    }
}

const char* FELanguageTable::find(HString key) const {
    const auto found = offsets.find(key);
    return found != offsets.end() ? &text[found->second] : nullptr;
}

std::string FELanguageTable::compiled() const {
    std::string bytes = bytesOf(u32(offsets.size()), u32(text.size()));
    for (const auto& [key, offset] : offsets)
        bytes += bytesOf(StoredText{key, offset});
    return bytes + text;
}

// The table keeps its place in the map, so the active language stays active.
void FELocalised::loadLanguage(int id, StringRef path) {
    languages.insert_or_assign(id, FELanguageTable(path));
}

void FELocalised::unloadLanguage(int id) {
    if (id == activeId)
        active = nullptr;
    languages.erase(id);
}

void FELocalised::removeInactive() {
    std::erase_if(languages, [this](const auto& language) { return language.first != activeId; });
}

void FELocalised::setActiveLanguage(int id) {
    const auto found = languages.find(id);
    if (found == languages.end())
        return;
    activeId = id;
    active = &found->second;
}

StringRef FELocalised::getTranslationForString(StringRef key) const {
    const char* const found = active ? active->find(key.hash()) : nullptr;
    return found ? StringRef(found) : key;
}

StringRef FELocalised::getTranslationForString(HString key) const {
    const char* const found = active ? active->find(key) : nullptr;
    return found ? found : "-";
}

StringRef localisedText(StringRef key) { return LuaLocalised::get()->getTranslationForString(key); }

}  // namespace corvanta
