#pragma once

#include "platform/types.h"

// The two memory cards, each a directory on the host. One request is in flight at a time.
namespace platform::cards {

struct Entry {
    static constexpr u16 directory = 0x20;  // set in `attributes`

    u64 created, modified;
    u32 size;
    u16 attributes, pad;
    u32 reserved[2];
    char name[32];
};
static_assert(sizeof(Entry) == 64);

enum class Wait { Block, Poll };

enum Result : i32 {
    sameCard = 0,      // from `info`
    anotherCard = -1,  // from `info`
    notFormatted = -2,
    full = -3,  // or the host can't write
    notFound = -4,
    refused = -6,  // the entry exists already, isn't empty, has a bad name or is of the wrong kind
    noHandle = -7,
    noCard = -11,
};

enum Mode : i32 { forReading = 1, forWriting = 2, forUpdate = 3, forCreating = 514 };
enum Origin : i32 { fromHere, fromStart, fromEnd };

constexpr i32 ports = 2;
constexpr i32 memoryCardType = 2;
constexpr i32 clusterBytes = 1024;

// Requests: true when accepted, false while another one is in flight or for a bad argument.
bool info(i32 port, i32 slot, i32* type, i32* freeClusters, i32* formatted);  // outputs may be null
bool format(i32 port, i32 slot);
bool unformat(i32 port, i32 slot);
bool list(i32 port, i32 slot, const char* pattern, i32 page, i32 maximum, Entry* to);  // "*" or "/*"
bool changeDirectory(i32 port, i32 slot, const char* name);
bool makeDirectory(i32 port, i32 slot, const char* name);
bool remove(i32 port, i32 slot, const char* name);
bool freeEntries(i32 port, i32 slot, const char* directory);  // how many more fit without a new cluster
bool open(i32 port, i32 slot, const char* name, i32 mode);    // a relative name starts at the root
bool seek(i32 handle, i32 offset, i32 mode);
bool read(i32 handle, void* to, i32 bytes);
bool write(i32 handle, const void* from, i32 bytes);
bool close(i32 handle);

bool sync(Wait wait, i32* result);  // false while the request runs

// A file is written to a copy, which replaces the file when it is closed without an error. Within a job the
// copies replace their files together at its end, or not at all; other programs that use the same card wait
// meanwhile.
bool beginJob(i32 port);           // false when another program doesn't let go of the card
bool endJob(i32 port, bool keep);  // true when the copies were kept

}  // namespace platform::cards
