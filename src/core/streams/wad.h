#pragma once

#include <memory>
#include <vector>

#include "core/streams/input.h"

namespace corvanta {

// One member of an archive, as the directory in the file lists it.
struct WadEntry {
    u32 pathHash;      // StringRef::pathHash of the member's path
    u32 offset;        // of its data, from the start of the archive
    i32 unpackedSize;  // 0: can't be opened
    i32 storedSize;    // differs from unpackedSize when the member is packed
};
static_assert(sizeof(WadEntry) == 16);

// The beginning of an archive; the directory follows.
struct WadHeader {
    u32 tag;  // not read
    i32 count;
};
static_assert(sizeof(WadHeader) == 8);

// An archive file, mounted under its label and asked before all earlier sources. It finds its members
// by the hash of their path; each is stored, packed or an archive itself.
class Wad : public InputSource {
public:
    Wad(StringRef path, StringRef label);  // a missing archive stays mounted and is empty
    ~Wad() override { unmount(); }

    bool found() const { return archive != nullptr; }
    std::unique_ptr<Input> open(StringRef path) override;
    String describe() const override;

private:
    struct Archive;  // the file, shared with the members that are being read
    class Member;

    void readDirectory();

    const String path;
    std::shared_ptr<Archive> archive;
    std::vector<WadEntry> directory;
};

// The one archive that can be exchanged while the game runs: mounting another replaces it.
Wad* MountSpecialWad(StringRef path, StringRef label);
void UnmountSpecialWad();

}  // namespace corvanta
