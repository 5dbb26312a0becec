#pragma once

#include "platform/types.h"

// The I/O processor as the game sees it: modules, and packets of command records that are answered
// record by record.
namespace platform::iop {

// A command or its reply, which has the same type. Each type lists the words of the command, then those of
// the reply.
struct Record {
    enum Type : u32 {
        Handshake = 0,          // main address of the string buffer; address of the core module's own
        Allocate = 2,           // -, -, size; address, 0 when nothing fits
        Free = 3,               // address
        CopyToMain = 4,         // source, main address, size
        CopyToIop = 5,          // main address, destination, size: copied by copyToIop before the send
        OpenFile = 6,           // -, -, chunk size, path in the string buffer; handle or 0, -, file size
        CloseFile = 7,          // handle
        ReadFile = 8,           // handle, main address, chunk size; bytes that came from the file
        SeekFile = 10,          // handle, -, position
        SetDataDirectory = 11,  // directory in the string buffer
        RunSound = 13,          // -, address, size; the sound driver's answer
    };
    u32 type, word[3];
};
static_assert(sizeof(Record) == 16);

struct Packet {
    u32 header[3];
    u32 count;
    Record record[6];
};
static_assert(sizeof(Packet) == 112);

using ReceiveHandler = void (*)(void* argument, const Packet& reply);

bool reset(const char* imagePath);  // true when done; nothing is left to wait for
i32 loadModule(const char* path, const char* args, u32 argBytes, i32* startResult);  // id or negative
i32 stopModule(i32 id);                                                              // 0 or negative
i32 unloadModule(i32 id);

void setReceiveHandler(u32 channel, ReceiveHandler handler, void* argument);  // channels 0 to 3
void send(u32 channel, const Packet& packet);  // the reply has been handled when it returns
void copyToIop(u32 mainAddress, u32 iopAddress, u32 bytes);

}  // namespace platform::iop
