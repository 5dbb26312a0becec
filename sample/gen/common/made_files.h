#pragma once

#include <algorithm>

#include "core/streams/memory_streams.h"
#include "sample/gen/common/files.h"

namespace corvanta::samplegen {

// Lets the engine read the files that the build has made, as it will read them from the disc.
class MadeFiles : public InputSource {
public:
    using InputSource::Order;
    explicit MadeFiles(const std::string& made, Order order = Order::Last)
        : InputSource("made"), folder(made) {
        mount(order);
    }
    ~MadeFiles() override { unmount(); }

    std::unique_ptr<Input> open(StringRef path) override {
        std::string file(path);
        std::ranges::replace(file, '\\', '/');
        if (!std::filesystem::is_regular_file(folder + "/" + file))
            return nullptr;
        return streamOf(readFile(folder + "/" + file));
    }
    String describe() const override { return String("MadeFiles (", folder.c_str(), ")"); }

protected:
    static std::unique_ptr<Input> streamOf(const std::string& bytes) {
        auto data = std::make_unique_for_overwrite<char[]>(bytes.size());
        std::ranges::copy(bytes, data.get());
        return std::make_unique<InputMem>(std::move(data), int(bytes.size()));
    }

private:
    const std::string folder;
};

}  // namespace corvanta::samplegen
