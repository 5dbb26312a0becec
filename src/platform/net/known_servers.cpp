#include "platform/net/known_servers.h"

#include <cstdio>
#include <cstring>

#include "platform/iop/host_paths.h"

namespace platform::net {

bool trustServer(const HostString& path, const HostString& server, u16 port, const ServerKey& key) {
    char place[300], digits[2 * sizeof key + 1];
    const size_t placeLength = std::snprintf(place, sizeof place, "%.255s:%u ", server.c_str(), port);
    sodium_bin2hex(digits, sizeof digits, key.data(), key.size());

    bool endsOpenly = false;  // the file lacks its last newline, as an editor may leave it
    if (std::FILE* const file = std::fopen(path.c_str(), "re")) {
        char line[sizeof place + sizeof digits];
        int number = 0;
        bool found = false;
        while (!found && std::fgets(line, sizeof line, file)) {
            number += !endsOpenly;
            endsOpenly = !std::strchr(line, '\n');
            found = strncasecmp(line, place, placeLength) == 0;
        }
        std::fclose(file);
        if (found && std::strncmp(line + placeLength, digits, sizeof digits - 1) == 0)
            return true;
        if (found) {
            std::printf("online: %shas another key than before. If that is expected, remove line %d of %s\n",
                        place, number, path.c_str());
            return false;
        }
    }

    paths::makeDirectories(path);
    std::FILE* const file = std::fopen(path.c_str(), "ae");
    if (file)
        std::fprintf(file, "%s%s%s\n", endsOpenly ? "\n" : "", place, digits);
    if (!file || std::fclose(file) != 0)
        std::printf("online: %s can't be written: the server's key isn't remembered\n", path.c_str());
    return true;
}

}  // namespace platform::net
