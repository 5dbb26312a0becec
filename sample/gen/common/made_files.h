#pragma once

#include <algorithm>
#include <fstream>
#include <iterator>

#include "core/streams/memory_streams.h"

namespace corvanta::samplegen {

// Lets the engine read the files that the build has made, as it will read them from the disc.
class MadeFiles : public InputSource {
public:
    explicit MadeFiles(const std::string& made) : InputSource("made"), folder(made) { mount(Order::Last); }
    ~MadeFiles() override { unmount(); }

    std::unique_ptr<Input> open(StringRef path) override {
        std::string file(path);
        std::ranges::replace(file, '\\', '/');
        std::ifstream stream(folder + "/" + file, std::ios::binary);
        if (!stream)
            return nullptr;
        const std::string bytes(std::istreambuf_iterator<char>(stream), {});
        auto data = std::make_unique_for_overwrite<char[]>(bytes.size());
        std::ranges::copy(bytes, data.get());
        return std::make_unique<InputMem>(std::move(data), int(bytes.size()));
    }
    String describe() const override { return String("MadeFiles (", folder.c_str(), ")"); }

private:
    const std::string folder;
};

}  // namespace corvanta::samplegen
