#pragma once

#include <string_view>

#include "platform/cards.h"
#include "platform/host_heap.h"

// The host's directory that stands for a card. Links in it are not followed. Results are those of cards.h.
namespace platform::cards {

// An open file or directory of the host.
class Descriptor {
public:
    Descriptor(i32 opened = -1) : number(opened) {}
    Descriptor(Descriptor&& other) noexcept { std::swap(number, other.number); }
    Descriptor& operator=(Descriptor other) noexcept;
    ~Descriptor();

    operator i32() const { return number; }  // negative when it isn't open

private:
    i32 number = -1;
};

using Path = HostVector<HostString>;  // names, starting at the root

bool follow(std::string_view name, Path& path);  // false for a name that no card can hold
HostString stagedName(const HostString& name);   // of the copy that is written in its place
i32 hostError(const char* name);                 // the result for errno; prints what isn't the caller's fault
constexpr i32 clustersOf(i64 bytes) { return i32((bytes + clusterBytes - 1) / clusterBytes); }

class CardDirectory {
public:
    static constexpr i32 capacity = 8000;  // clusters

    bool mount(i32 port);  // makes the directory if there is none, and deletes abandoned staged files

    // Keeps out other programs that use the same card. Waits 10 seconds for them, then fails.
    bool lock() const;
    void unlock() const;

    bool isFormatted() const;
    i32 format();
    i32 unformat();
    i32 usedClusters() const;

    Descriptor open(const Path& directory) const;
    Descriptor openParent(const Path& path) const;

    static HostVector<Entry> entries(i32 directory);  // those that a card shows, sorted by name
    static i32 entryCount(i32 directory);             // with staged files and the directory's own two

private:
    Descriptor root;
};

}  // namespace platform::cards
