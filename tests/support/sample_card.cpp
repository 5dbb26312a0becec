#include "tests/support/sample_card.h"

#include <fstream>
#include <sstream>

#include "platform/host/script.h"
#include "platform/testing.h"

namespace corvanta::sample_card {

namespace fs = std::filesystem;

fs::path Directory() { return fs::path(platform::settings::text(platform::settings::Key::Data)) / "card0"; }

Files Read() {
    Files files;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(Directory())) {
        const std::string path = entry.path().lexically_relative(Directory());
        if (entry.is_directory())
            files[path + '/'];
        else
            files[path] = (std::ostringstream() << std::ifstream(entry.path()).rdbuf()).str();
    }
    return files;
}

void Write(const Files& files) {
    fs::create_directories(Directory());
    for (const fs::directory_entry& entry : fs::directory_iterator(Directory()))
        fs::remove_all(entry);
    for (const auto& [path, contents] : files) {
        if (path.ends_with('/'))
            fs::create_directories(Directory() / path);
        else
            std::ofstream(Directory() / path) << contents;
    }
}

void Act(const std::string& action) {
    platform::testing::runScript("0 card0 " + action);
    platform::script::update();
}

}  // namespace corvanta::sample_card
