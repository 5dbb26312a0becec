#include "core/iop/iop.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "core/iop/iop_command_channel.h"
#include "core/text/strings.h"
#include "platform/disc.h"
#include "platform/memory.h"
#include "platform/system.h"

namespace corvanta {

IOP g_IOP;

namespace {

constexpr int loadAttempts = 10;

// The text that goes to the core module's own buffer of the same size.
struct StringBuffer {
    char text[256];
};
platform::memory::DeviceStatic<StringBuffer> stringBuffer;
u32 coreBuffer = 0;  // address of the core module's text buffer, from the handshake
std::atomic<bool> connected = false;

void keepCoreBuffer(const IOPCommand& reply, intptr_t) {
    coreBuffer = reply.word[0];
    connected = true;
}

// Tells the drive what kind of disc it holds.
void selectMediaMode() {
    constexpr i32 cdTypes[] = {0x10, 0x11, 0x12, 0xFD}, dvdType = 0x14;
    constexpr i32 cdMode = 1, dvdMode = 2;
    const i32 type = platform::disc::type();
    if (type == dvdType)
        platform::disc::setMediaMode(dvdMode);
    else if (std::ranges::count(cdTypes, type))
        platform::disc::setMediaMode(cdMode);
}

}  // namespace

String MakeIOPModulePath(StringRef fileName) {
    return String("cdrom0:\\J4_61873\\IOP\\", toUpperLatin1(fileName), ";1");
}

IOP::IOP() {
    platform::iop::reset(MakeIOPModulePath("IOPRP280.IMG").text);
    platform::disc::init(0);
    selectMediaMode();
    load("sio2man.irx");
}

int IOP::load(StringRef module, StringRef arguments) {
    if (const auto known = modules.find(module); known != modules.end())
        return known->second.id;

    const String path = MakeIOPModulePath(module);
    const String block = arguments;
    Module loaded;
    for (int attempt = 0; attempt < loadAttempts && loaded.id < 0; ++attempt)
        loaded.id = platform::iop::loadModule(path.text, block.text, block.length, &loaded.startResult);
    if (loaded.id >= 0)
        modules[module] = loaded;
    return loaded.id;
}

int IOP::load(StringRef module, const char* const* arguments) { return load(module, Strings(arguments)); }

int IOP::load(StringRef module, const Strings& arguments) { return load(module, arguments.join('\0')); }

int IOP::stopAndUnload(StringRef module) {
    const auto known = modules.find(module);
    if (known == modules.end())
        return 0;
    platform::iop::stopModule(known->second.id);
    platform::iop::unloadModule(known->second.id);
    modules.erase(known);
    return 0;
}

void IOP::hasBeenUnloaded(StringRef module) { modules.erase(module); }

int IOP::getModuleRecord(StringRef module) {
    const auto known = modules.find(module);
    return known == modules.end() ? 0 : known->second.startResult;
}

void IOP::queueCommand(const IOPCommand& command, IOPReplyHandler handler, intptr_t argument, int channel) {
    channels[channel]->queue(command, handler, argument);
}

void IOP::flush(int channel) { channels[channel]->flush(); }

void IOP::flushUntil(const std::atomic<bool>& done, int channel) {
    for (flush(channel); !done; flush(channel))
        platform::kernel::yield();
}

bool IOP::sendString(StringRef text, int channel) {
    if (text.length >= int(sizeof(StringBuffer)))
        return false;
    stringLock.Wait();
    std::memcpy(stringBuffer->text, text.text, text.length);
    stringBuffer->text[text.length] = 0;
    queueCommand({IOPCommand::CopyToIop,
                  {platform::memory::toDevice(&*stringBuffer), coreBuffer, sizeof(StringBuffer)}},
                 nullptr, 0, channel);
    return true;
}

void IOP::releaseString() { stringLock.Signal(); }

void IOP::setDataDirectory(const String& directory) {
    if (!sendString(directory, 0)) {
        std::printf("IOP: data directory '%s' is too long, the old one stays\n", directory.text);
        return;
    }
    queueCommand(
        {IOPCommand::SetDataDirectory, {}}, [](const IOPCommand&, intptr_t) { g_IOP.releaseString(); }, 0, 0);
    flush(0);
}

void IOP::boot() {
    if (const int result = load("core.irx"); result < 0) {
        std::printf("IOP: core.irx doesn't load (%d)\n", result);
        platform::system::exit(1);
    }
    for (int i = 0; i < 3; ++i)
        channels[i] = std::make_unique<IOPCommandChannel>(i);

    queueCommand({IOPCommand::Handshake, {platform::memory::toDevice(&*stringBuffer)}}, keepCoreBuffer, 0, 0);
    flushUntil(connected, 0);
}

}  // namespace corvanta
