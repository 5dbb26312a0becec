#pragma once

#include <atomic>
#include <map>
#include <memory>

#include "core/semaphore.h"
#include "core/text/string.h"
#include "platform/iop.h"

namespace corvanta {

class IOPCommandChannel;
class Strings;

using IOPCommand = platform::iop::Record;
using IOPReplyHandler = void (*)(const IOPCommand& reply, intptr_t argument);  // runs on the channel's thread

// The I/O processor: its driver modules and three channels of command records.
class IOP {
public:
    IOP();

    // The module's id, or the last negative error after ten attempts.
    int load(StringRef module, StringRef arguments = {});
    int load(StringRef module, const char* const* arguments);  // ends with a null pointer
    int load(StringRef module, const Strings& arguments);
    int stopAndUnload(StringRef module);
    void hasBeenUnloaded(StringRef module);
    int getModuleRecord(StringRef module);  // the start result; 0 when it isn't loaded

    // Records are sent once six are queued, or by flush. Each is answered once.
    void queueCommand(const IOPCommand& command, IOPReplyHandler handler, intptr_t argument, int channel);
    void flush(int channel);
    void flushUntil(const std::atomic<bool>& done, int channel);  // a handler sets `done`

    // Puts a text where the next record finds it. Call releaseString once that record is answered. False when
    // the text is too long.
    bool sendString(StringRef text, int channel);
    void releaseString();
    void setDataDirectory(const String& directory);

    void boot();  // loads the core module, opens the channels; ends the program when that fails

private:
    struct Module {
        int id = -1;
        int startResult = 0;
    };

    std::map<String, Module> modules;  // the loaded ones by file name
    std::unique_ptr<IOPCommandChannel> channels[3];
    Semaphore stringLock{Semaphore::Type::Mutex};
};

extern IOP g_IOP;

String MakeIOPModulePath(StringRef fileName);

}  // namespace corvanta
