#include <algorithm>
#include <cstdio>
#include <cstring>
#include <mutex>

#include "platform/iop.h"
#include "platform/iop/data_directory.h"
#include "platform/iop/driver.h"
#include "platform/iop/file_server.h"
#include "platform/iop/io_memory.h"
#include "platform/memory.h"
#include "platform/sound/driver.h"
#include "platform/testing.h"

// The core module: it answers the records that the game sends over the command link.
namespace platform::iop {
namespace {

constexpr u32 channelCount = 4;
constexpr u32 keptRecords = 1024;

struct Channel {
    ReceiveHandler handler;
    void* argument;
    Record received[keptRecords];  // for tests: a ring of the latest
    u64 receivedCount;
};

std::mutex lock;
Channel channels[channelCount];

// The text that the game has put into the string buffer.
std::string_view sentText(char (&text)[io_memory::stringBytes]) {
    std::memcpy(text, io_memory::at(io_memory::stringBuffer, io_memory::stringBytes), sizeof(text));
    return {text, strnlen(text, sizeof(text))};
}

void copy(void* to, const void* from, u32 mainAddress, u32 iopAddress, u32 bytes) {
    if (to && from)
        std::memcpy(to, from, bytes);
    else
        std::printf("IOP: bad copy of %u bytes, main memory 0x%X, I/O memory 0x%X\n", bytes, mainAddress,
                    iopAddress);
}

u32 readChunk(u32 handle, u32 mainAddress, u32 bytes) {
    if (void* const to = memory::fromDevice(mainAddress, bytes))
        return file_server::read(handle, static_cast<u8*>(to), bytes);
    std::printf("IOP: bad address 0x%X for %u bytes of a file\n", mainAddress, bytes);
    return 0;
}

Record answer(const Record& record) {
    const auto& [type, word] = record;
    char text[io_memory::stringBytes];
    Record reply{type, {}};
    switch (type) {
        case Record::Handshake:
            reply.word[0] = io_memory::stringBuffer;
            break;
        case Record::Allocate:
            reply.word[0] = io_memory::allocate(word[2]);
            break;
        case Record::Free:
            io_memory::release(word[0]);
            break;
        case Record::CopyToMain:
            copy(memory::fromDevice(word[1], word[2]), io_memory::at(word[0], word[2]), word[1], word[0],
                 word[2]);
            break;
        case Record::CopyToIop:
            break;  // copyToIop has done it
        case Record::OpenFile:
            reply.word[0] = file_server::open(sentText(text), reply.word[2]);
            break;
        case Record::CloseFile:
            file_server::close(word[0]);
            break;
        case Record::ReadFile:
            reply.word[0] = readChunk(word[0], word[1], word[2]);
            break;
        case Record::SeekFile:
            file_server::seek(word[0], word[2]);
            break;
        case Record::SetDataDirectory:
            disc::setDataDirectory(sentText(text));
            break;
        case Record::RunSound:
            reply.word[0] = sound::runCommands(word[1], word[2]);
            break;
        default:
            std::printf("IOP: unknown record %d\n", i32(type));
    }
    return reply;
}

[[gnu::constructor]] void registerCore() {
    registerDriver({"core.irx", nullptr, [] {
                        io_memory::releaseAll();
                        file_server::closeAll();
                    }});
}

}  // namespace

void setReceiveHandler(u32 channel, ReceiveHandler handler, void* argument) {
    const std::scoped_lock guard(lock);
    channels[channel].handler = handler;
    channels[channel].argument = argument;
}

void send(u32 channel, const Packet& packet) {
    ReceiveHandler handler = nullptr;
    void* argument = nullptr;
    if (channel < channelCount && packet.count <= std::size(packet.record)) {
        const std::scoped_lock guard(lock);
        Channel& to = channels[channel];
        handler = to.handler;
        argument = to.argument;
        for (u32 i = 0; handler && i < packet.count; ++i)
            to.received[to.receivedCount++ % keptRecords] = packet.record[i];
    }
    if (!handler) {
        std::printf("IOP: packet of %u records for channel %u dropped\n", packet.count, channel);
        return;
    }
    Packet reply{};
    reply.count = packet.count;
    std::transform(packet.record, packet.record + packet.count, reply.record, answer);
    handler(argument, reply);
}

void copyToIop(u32 mainAddress, u32 iopAddress, u32 bytes) {
    copy(io_memory::at(iopAddress, bytes), memory::fromDevice(mainAddress, bytes), mainAddress, iopAddress,
         bytes);
}

}  // namespace platform::iop

namespace platform::testing {

std::vector<iop::Record> iopRecords(u32 channel) {
    const std::scoped_lock guard(iop::lock);
    const iop::Channel& from = iop::channels[channel];
    std::vector<iop::Record> records;
    for (u64 i = from.receivedCount - std::min<u64>(from.receivedCount, iop::keptRecords);
         i < from.receivedCount; ++i)
        records.push_back(from.received[i % iop::keptRecords]);
    return records;
}

}  // namespace platform::testing
