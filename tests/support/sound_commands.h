#pragma once

#include <iterator>
#include <sstream>
#include <string>
#include <vector>

#include "platform/testing.h"
#include "sound/sound_client.h"

namespace corvanta {

// The commands that have reached the driver since the last `SentCommands` was made. Making one flushes first.
class SentCommands {
public:
    using Words = std::vector<i32>;

    SentCommands() : text((SoundClient::flush(), platform::testing::soundCommands())) {}

    // The remaining words of each command with this beginning: "SND_SetVoiceVolume", or "SND_SetVoiceVolume
    // 3".
    std::vector<Words> all(const std::string& beginning) const {
        std::vector<Words> found;
        std::istringstream lines(text);
        for (std::string line; std::getline(lines, line);) {
            if (!(line + ' ').starts_with(beginning + ' '))
                continue;
            std::istringstream rest(line.substr(beginning.size()));
            found.emplace_back(std::istream_iterator<i32>(rest), std::istream_iterator<i32>());
        }
        return found;
    }
    std::vector<Words> all(const std::string& name, i32 id) const {
        return all(name + ' ' + std::to_string(id));
    }
    bool has(const std::string& name, i32 id) const { return !all(name, id).empty(); }
    i32 value(const std::string& name,
              i32 id) const {  // the word behind the id in the last such command; -1 without one
        return has(name, id) ? all(name, id).back().at(0) : -1;
    }

    const std::string text;
};

}  // namespace corvanta
