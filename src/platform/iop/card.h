#pragma once

#include "platform/iop/card_directory.h"

namespace platform::cards {

// A file between its opening and its closing.
struct CardFile {
    Descriptor host;  // open on the staged copy while the file is written
    Path path;
    i32 mode = 0;
    u32 insertion = 0;  // the card's, when the file was opened
    i32 position = 0;
    bool whole = true;  // every transfer was complete
};

// The card in one port, if there is one. Requests return their results.
class Card {
public:
    void insert(i32 port);
    void pull();
    void leaveFree(i32 clusters);  // the other clusters count as used from now on

    i32 info(i32* type, i32* freeClusters, i32* formatted);
    i32 format();
    i32 unformat();
    i32 list(bool ofRoot, i32 page, i32 maximum, Entry* to);
    i32 changeDirectory(const char* name);
    i32 makeDirectory(const char* name);
    i32 remove(const char* name);
    i32 freeEntries(const char* name);

    i32 open(const char* name, i32 mode, CardFile& file);
    i32 seek(CardFile& file, i32 offset, i32 origin);
    i32 read(CardFile& file, void* to, i32 bytes);
    i32 write(CardFile& file, const void* from, i32 bytes);
    i32 close(CardFile& file);

    bool beginJob();  // false while another program works on the card
    bool endJob(bool keep);
    bool isInJob() const { return inJob; }

private:
    i32 locate(const char* name, Path& path) const;  // relative to the directory that `path` holds
    i32 locateEntry(const char* name, Path& path, Descriptor& parent) const;
    i32 room() const { return CardDirectory::capacity - directory.usedClusters() - filler; }
    bool holds(const CardFile& file) const { return isIn && file.insertion == insertion; }
    i32 stage(i32 parent, CardFile& file);
    bool isStaged(const Path& path) const;
    void dropStaged(const Path& path);
    i32 swapIn(const Path& path);

    CardDirectory directory;
    Path current;
    HostVector<Path> staged;  // in the order of their first opening
    u32 insertion = 0;        // counts insertions
    i32 filler = 0;           // clusters that count as used
    bool isIn = false;
    bool isNew = false;  // since the last `info`
    bool inJob = false;
    bool jobFailed = false;
};

}  // namespace platform::cards
