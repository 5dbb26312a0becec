#pragma once

#include <initializer_list>
#include <map>
#include <string>
#include <utility>

#include "core/streams/memory_streams.h"

namespace corvanta {

// Files of a test, given as path and text and found before all others. Notes which paths are opened.
class TextFiles : public InputSource {
public:
    TextFiles(std::initializer_list<std::pair<const std::string, std::string>> pathsAndTexts)
        : TextFiles(std::map(pathsAndTexts)) {}
    explicit TextFiles(std::map<std::string, std::string> pathsAndTexts)
        : InputSource("text files"), texts(std::move(pathsAndTexts)) {
        mount(Order::First);
    }
    ~TextFiles() override { unmount(); }

    std::unique_ptr<Input> open(StringRef path) override {
        const std::string file(path.text, path.length);
        ++opened[file];
        const auto found = texts.find(file);
        if (found == texts.end())
            return nullptr;
        return std::make_unique<InputMem>(found->second.data(), int(found->second.size()));
    }
    String describe() const override { return "TextFiles ()"; }

    std::map<std::string, int> opened;  // how often, whether there is such a file or not

private:
    const std::map<std::string, std::string> texts;
};

}  // namespace corvanta
