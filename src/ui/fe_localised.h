#pragma once

#include <map>
#include <string>

#include "core/text/string_ref.h"

namespace corvanta {

class Input;

// The texts of one language, by the hashes of their keys.
class FELanguageTable {
public:
    explicit FELanguageTable(StringRef path);  // of the text file; a compiled file beside it is preferred

    const char* find(HString key) const;  // null when there is none
    std::string compiled() const;         // the bytes of a ".hxt" file

private:
    bool readCompiled(Input& file);
    void readText(StringRef path);

    std::string text;  // the values, each followed by a NUL
    std::map<HString, u32> offsets;
};

// The game's texts in the player's language. A text lasts until its language is loaded again or unloaded.
class FELocalised {
public:
    void loadLanguage(int id, StringRef path);
    void unloadLanguage(int id);
    void removeInactive();
    void setActiveLanguage(int id);  // a language that isn't loaded changes nothing
    int activeLanguage() const { return active ? activeId : -1; }

    StringRef getTranslationForString(StringRef key) const;  // the key when there is none
    StringRef getTranslationForString(HString key) const;    // "-" when there is none

private:
    std::map<int, FELanguageTable> languages;
    int activeId = 0;
    const FELanguageTable* active = nullptr;
};

StringRef localisedText(StringRef key);  // from the object that scripts know as "localised"

}  // namespace corvanta
