#include "platform/modules.h"

#include <algorithm>
#include <cstdio>
#include <string_view>

#include "platform/host_heap.h"

namespace platform::modules {
namespace {

struct BuiltIn {
    std::string_view name;
    Entry entry;
    const void* block = nullptr;  // while it is linked
};
constinit HostVector<BuiltIn> builtIns;

bool refuseModule(const char* reason) {
    std::printf("module: %s\n", reason);
    return false;
}

}  // namespace

void registerBuiltIn(const char* name, Entry entry) { builtIns.push_back({name, entry}); }

bool link(const void* block, u32 bytes) {
    if (!block)
        return true;
    constexpr std::string_view keyword = "module ";
    const std::string_view text(static_cast<const char*>(block), bytes);
    const std::string_view line = text.substr(0, text.find_first_of("\r\n"));
    if (!line.starts_with(keyword))
        return refuseModule("the file names no module");

    const auto module = std::ranges::find(builtIns, line.substr(keyword.size()), &BuiltIn::name);
    if (module == builtIns.end())
        return refuseModule("the file names one that this program doesn't have");
    if (module->block)
        return refuseModule("it is linked already");
    if (!module->entry(true))
        return refuseModule("it could not start");
    module->block = block;
    return true;
}

bool unlink(const void* block) {
    const auto module = std::ranges::find(builtIns, block, &BuiltIn::block);
    if (!block || module == builtIns.end() || !module->entry(false))
        return false;
    module->block = nullptr;
    return true;
}

}  // namespace platform::modules
