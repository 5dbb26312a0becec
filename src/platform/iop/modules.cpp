#include <algorithm>
#include <cstring>
#include <mutex>

#include "platform/host_heap.h"
#include "platform/iop.h"
#include "platform/iop/driver.h"
#include "platform/testing.h"

namespace platform::iop {
namespace {

constexpr i32 loadFailed = -203;
constexpr i32 noSuchId = -202;

struct Module {
    i32 id;
    HostString name;
    HostString arguments;  // each ends with a NUL
    bool running;
};

struct Registry {
    std::mutex lock;
    // These modules have no driver of their own: the other drivers do here what they did on the console.
    HostVector<Driver> drivers{{"sio2man.irx"}, {"usbd.irx"},   {"libsd.irx"},       {"mcman.irx"},
                               {"mcserv.irx"},  {"netcnf.irx"}, {"veskarsound.irx"}, {"veskarcomm.irx"}};
    HostVector<Module> modules;
    i32 lastId = 0;
    bool ready = false;  // true after the first reset
    HostString failing;  // for tests
    i32 failures = 0;

    const Driver* driver(const HostString& name) const {
        const auto at = std::ranges::find_if(drivers, [&](const Driver& d) { return name == d.module; });
        return at == drivers.end() ? nullptr : &*at;
    }
    bool isRunning(const HostString& name) const {
        return std::ranges::any_of(modules, [&](const Module& m) { return m.running && m.name == name; });
    }
    HostVector<Module>::iterator module(i32 id) { return std::ranges::find(modules, id, &Module::id); }
};

Registry& registry() {
    static Registry all;
    return all;
}

// "cdrom0:\J4_61873\IOP\CORE.IRX;1" is "core.irx".
HostString moduleName(std::string_view path) {
    path.remove_prefix(path.find_last_of("\\/") + 1);
    if (path.ends_with(";1"))
        path.remove_suffix(2);
    HostString name(path);
    for (char& c : name)
        c = c >= 'A' && c <= 'Z' ? char(c + 32) : c;
    return name;
}

i32 startDriver(const Driver& driver, const HostString& arguments) {
    HostVector<const char*> list;
    for (size_t at = 0; at < arguments.size(); at += std::strlen(&arguments[at]) + 1)
        list.push_back(&arguments[at]);
    return driver.start(list);
}

}  // namespace

void registerDriver(const Driver& driver) {
    Registry& all = registry();
    const std::scoped_lock guard(all.lock);
    all.drivers.push_back(driver);
}

// The processor's image is not needed: its drivers are part of this program.
bool reset(const char*) {
    Registry& all = registry();
    HostVector<Driver> drivers;
    {
        const std::scoped_lock guard(all.lock);
        all.modules.clear();
        all.lastId = 0;
        all.ready = true;
        drivers = all.drivers;
    }
    for (const Driver& driver : drivers) {
        if (driver.stop)
            driver.stop();
    }
    return true;
}

i32 loadModule(const char* path, const char* args, u32 argBytes, i32* startResult) {
    Registry& all = registry();
    const HostString name = moduleName(path);
    HostString arguments(args ? args : "", args ? argBytes : 0);
    if (!arguments.empty() && arguments.back() != '\0')
        arguments.push_back('\0');

    Driver driver;
    bool first;
    i32 id;
    {
        const std::scoped_lock guard(all.lock);
        const Driver* const known = all.driver(name);
        if (!known || !all.ready)
            return loadFailed;
        if (all.failures > 0 && name == all.failing) {
            --all.failures;
            return loadFailed;
        }
        driver = *known;
        first = !all.isRunning(name);
        id = ++all.lastId;
        all.modules.push_back({id, name, arguments, true});
    }
    const i32 result = first && driver.start ? startDriver(driver, arguments) : 0;
    if (startResult)
        *startResult = result;
    return id;
}

i32 stopModule(i32 id) {
    Registry& all = registry();
    Driver driver;
    {
        const std::scoped_lock guard(all.lock);
        const auto module = all.module(id);
        if (module == all.modules.end())
            return noSuchId;
        module->running = false;
        if (all.isRunning(module->name))  // loaded twice
            return 0;
        driver = *all.driver(module->name);
    }
    if (driver.stop)
        driver.stop();
    return 0;
}

i32 unloadModule(i32 id) {
    Registry& all = registry();
    const std::scoped_lock guard(all.lock);
    const auto module = all.module(id);
    if (module == all.modules.end() || module->running)
        return noSuchId;
    all.modules.erase(module);
    return 0;
}

}  // namespace platform::iop

namespace platform::testing {

void failModule(const char* name, i32 times) {
    iop::Registry& all = iop::registry();
    const std::scoped_lock guard(all.lock);
    all.failing = name;
    all.failures = times;
}

std::string moduleArguments(const char* name) {
    iop::Registry& all = iop::registry();
    const std::scoped_lock guard(all.lock);
    const auto module = std::ranges::find_if(all.modules, [&](const auto& m) { return m.name == name; });
    return module == all.modules.end() ? std::string()
                                       : std::string(module->arguments.data(), module->arguments.size());
}

}  // namespace platform::testing
