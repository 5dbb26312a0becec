#include "core/streams/file_iop.h"

#include <cstdio>

#include "core/iop/iop.h"
#include "platform/memory.h"

namespace corvanta {
namespace {

constexpr int channel = 0;

// One request at a time for all files. Its answer outlives the file that asked.
Semaphore requestLock(Semaphore::Type::Mutex);
Semaphore answered(Semaphore::Type::Signal);
IOPCommand answer;

void keepAnswer(const IOPCommand& reply, intptr_t) {
    if (reply.type != IOPCommand::OpenFile && reply.type != IOPCommand::CloseFile &&
        reply.type != IOPCommand::ReadFile) {
        std::printf("FileIOP: Unknown SIF Command (%d)\n", int(reply.type));
        return;
    }
    answer = reply;
    answered.Signal();
}

// The caller holds requestLock.
IOPCommand request(const IOPCommand& command) {
    g_IOP.queueCommand(command, keepAnswer, 0, channel);
    g_IOP.flush(channel);
    answered.Wait();
    return answer;
}

}  // namespace

std::unique_ptr<FileIOP> FileIOP::open(StringRef serverPath, int chunkSize) {
    const ScopedLock lock(requestLock);
    if (!g_IOP.sendString(serverPath, channel)) {
        std::printf("FileIOP: path too long: '%.*s'\n", serverPath.length, serverPath.text);
        return nullptr;
    }
    const IOPCommand opened = request({IOPCommand::OpenFile, {0, 0, u32(chunkSize)}});
    g_IOP.releaseString();
    const u32 handle = opened.word[0];
    return handle ? std::unique_ptr<FileIOP>(new FileIOP(handle, chunkSize, int(opened.word[2]))) : nullptr;
}

FileIOP::~FileIOP() {
    const ScopedLock lock(requestLock);
    request({IOPCommand::CloseFile, {handle}});
}

int FileIOP::readChunk(void* to) {
    const ScopedLock lock(requestLock);
    return int(
        request({IOPCommand::ReadFile, {handle, platform::memory::toDevice(to), u32(chunkSize)}}).word[0]);
}

void FileIOP::seek(int position) {
    g_IOP.queueCommand({IOPCommand::SeekFile, {handle, 0, u32(position)}}, nullptr, 0, channel);
}

}  // namespace corvanta
