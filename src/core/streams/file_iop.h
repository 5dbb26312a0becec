#pragma once

#include <memory>

#include "core/text/string_ref.h"

namespace corvanta {

// An open file of the I/O processor's file server, which delivers whole chunks one after another.
class FileIOP {
public:
    static std::unique_ptr<FileIOP> open(StringRef serverPath, int chunkSize);  // null when absent
    ~FileIOP();
    FileIOP(const FileIOP&) = delete;
    FileIOP& operator=(const FileIOP&) = delete;

    int size() const { return fileSize; }
    int readChunk(void* to);  // `to` is in main memory; the bytes that came from the file, the rest is zero
    void seek(int position);  // of the next chunk; sent along with the next request

private:
    FileIOP(u32 serverHandle, int chunkBytes, int fileBytes)
        : handle(serverHandle), chunkSize(chunkBytes), fileSize(fileBytes) {}

    const u32 handle;
    const int chunkSize;
    const int fileSize;
};

}  // namespace corvanta
