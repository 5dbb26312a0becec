#include "command_line.h"

#include <algorithm>
#include <cstdio>

#include "core/text/strings.h"

namespace corvanta {

CommandLine ReadCommandLine(int count, const char* const* arguments) {
    CommandLine command;
    Strings rest(count, arguments);

    if (count > 0 && (rest[0].endsWith(".lua") || rest[0].endsWith(".lub"))) {
        command.bootScript = rest.popFront();
        std::printf("J4200X: over-riding bootscript with: %s\n", command.bootScript.text);
    }
    while (!rest.empty()) {
        const String argument = rest.popFront();
        if (argument.startsWith("--luaheap=")) {
            command.luaHeapSize = argument.after("=").toInt(0);
            std::printf("J4200X: setting initial Lua heap size to %d bytes\n", command.luaHeapSize);
            command.luaHeapSize = std::max(command.luaHeapSize, 0);
        } else if (argument.startsWith("--data=")) {
            String directory("host0:", argument.after("="));
            directory.replaceChar('\\', '/');
            if (!directory.endsWith('/'))
                directory += '/';
            std::printf("J4200X: over-riding data directory with: %s\n", directory.text);
            command.dataDirectory = directory;
        } else {
            std::printf("Unrecognised argument '%s'\n", argument.text);
        }
    }
    return command;
}

}  // namespace corvanta
