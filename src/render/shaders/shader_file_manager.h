#pragma once

#include <map>
#include <vector>

#include "core/text/string_ref.h"

namespace corvanta {

// The mesh of a shadow, from a ".shd" file. Its jobs and its chain are for vector unit 0, and never run.
struct ShaderData {
    static constexpr size_t maxJobs = 256;

    struct Job {
        i16 waitsForChannel;
        u16 source, scratchOffset, count;  // of the results that are copied, in quadwords
        u32 callback;
        u16 scratchSource, padding;  // of the transfer to main memory that follows
        u32 destination, transferSize;
    };
    static_assert(sizeof(Job) == 24);

    // False when the file is missing, damaged or made for a program at another address. Then one line says
    // so, and the record is empty.
    bool Read(StringRef path);

    bool loaded = false;
    u32 thirdCount = 0;
    std::vector<u32> indices;
    std::vector<Quadword> data;  // normals of faces and records of edges, four in each quadword
    std::vector<Job> jobs;
    std::vector<Quadword> chain;
};

// Shader data, shared by name.
class ShaderFileManager {
public:
    static ShaderFileManager& Instance();

    const ShaderData& Load(StringRef name);  // without ".shd"; each file is read only once

private:
    std::map<HString, ShaderData> files;
};

}  // namespace corvanta
