#include "platform/disc.h"

#include <dirent.h>
#include <errno.h>
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <cstdio>
#include <deque>
#include <mutex>
#include <utility>

#include "platform/host_heap.h"
#include "platform/iop/data_directory.h"
#include "platform/iop/host_files.h"
#include "platform/iop/host_paths.h"
#include "platform/settings.h"

namespace platform::disc {
namespace {

constexpr std::string_view discPrefix = "cdrom0:", hostPrefix = "host0:";
constexpr std::string_view discDirectory = "J4_61873";
constexpr size_t shortLength = 8;
constexpr i64 largestFile = INT32_MAX;  // the game's positions are signed

// Upper case as in the disc's names: ASCII and ten Latin-1 letters, and "SS" for a sharp s.
HostString upperCase(std::string_view text) {
    constexpr std::string_view smallLetters = "\xE1\xE9\xED\xF3\xFA\xE4\xF6\xFC\xE8\xF1";
    HostString upper;
    for (const char c : text) {
        if (c == '\xDF')
            upper += "SS";
        else if ((c >= 'a' && c <= 'z') || smallLetters.find(c) != smallLetters.npos)
            upper += char(c - 0x20);
        else
            upper += c;
    }
    return upper;
}

// At most 8 characters for a directory, or before the last "." of a file.
HostString shortened(HostString name, bool isDirectory) {
    const size_t end = isDirectory ? name.size() : name.rfind('.');
    if (end != name.npos && end > shortLength)
        name.erase(shortLength, end - shortLength);
    return name;
}

struct Listing;

struct Entry {
    HostString name, upper, shortName;
    bool isDirectory;
    Listing* listing = nullptr;  // of a directory, once it has been read
};

struct Listing {
    HostString path;  // from the root, with a slash after each name
    HostVector<Entry> entries;
};

// A directory with all that is below it. Each listing is read once and kept.
class Tree {
public:
    void setRoot(i32 descriptor);  // negative: there is no directory, and no file
    void forgetListings() { listings.clear(); }
    i32 open(const paths::Names& names);  // a descriptor; negative when no file has these names

private:
    Listing* read(const HostString& path);  // null when it can't be read
    Entry* find(Listing& listing, std::string_view name, bool isDirectory);

    i32 root = -1;
    std::deque<Listing, HostAllocator<Listing>> listings;  // the root's first
    HostVector<HostString> reported;  // files whose short names were reported as ambiguous
};

void Tree::setRoot(i32 descriptor) {
    if (root >= 0)
        close(root);
    root = descriptor;
    listings.clear();
}

Listing* Tree::read(const HostString& path) {
    const i32 descriptor = paths::openBelow(root, root, path.empty() ? "." : path.c_str(), O_DIRECTORY);
    DIR* const directory = descriptor >= 0 ? fdopendir(descriptor) : nullptr;
    if (!directory)
        return nullptr;
    Listing& listing = listings.emplace_back(path);
    while (const dirent* const entry = readdir(directory)) {
        const std::string_view name = entry->d_name;
        if (name == "." || name == "..")
            continue;
        struct stat status;
        bool isDirectory = entry->d_type == DT_DIR;
        if (entry->d_type == DT_LNK || entry->d_type == DT_UNKNOWN)
            isDirectory = fstatat(descriptor, entry->d_name, &status, 0) == 0 && S_ISDIR(status.st_mode);
        const HostString upper = upperCase(name);
        listing.entries.push_back({HostString(name), upper, shortened(upper, isDirectory), isDirectory});
    }
    closedir(directory);
    std::ranges::sort(listing.entries, {}, &Entry::name);
    return &listing;
}

Entry* Tree::find(Listing& listing, std::string_view name, bool isDirectory) {
    const HostString upper = upperCase(name);
    Entry* found = nullptr;
    const Entry* second = nullptr;
    for (Entry& entry : listing.entries) {
        if (entry.isDirectory != isDirectory)
            continue;
        if (entry.upper == upper)
            return &entry;
        if (entry.shortName != upper)
            continue;
        if (!found)
            found = &entry;
        else if (!second)
            second = &entry;
    }
    if (second && std::ranges::find(reported, listing.path + found->name) == reported.end()) {
        reported.push_back(listing.path + found->name);
        std::printf("Disc: '%s' is short for '%s%s' and for '%s', the first is taken\n", upper.c_str(),
                    listing.path.c_str(), found->name.c_str(), second->name.c_str());
    }
    return found;
}

i32 Tree::open(const paths::Names& names) {
    if (root < 0 || names.empty())
        return -1;
    Listing* listing = listings.empty() ? read({}) : &listings.front();
    for (auto name = names.begin(); listing; ++name) {
        const bool last = name + 1 == names.end();
        Entry* const entry = find(*listing, *name, !last);
        if (!entry)
            return -1;
        const HostString path = listing->path + entry->name;
        if (last)
            return paths::openBelow(root, root, path.c_str(), O_RDONLY);
        if (!entry->listing)
            entry->listing = read(path + "/");
        listing = entry->listing;
    }
    return -1;
}

struct Files {
    std::mutex lock;
    Tree disc, host;
    bool opened = false;  // the disc was looked for
    bool onHost = false;  // a directory of the host's files has taken its place
    u32 filesMade = 0;    // hostfs::filesMade when the host's listings were read
};

Files& files() {
    static Files all;
    return all;
}

i32 openDisc() {
    HostString path(settings::text(settings::Key::Disc));
    const HostString data = path + "/" + HostString(discDirectory);
    const i32 root = ::open(data.c_str(), O_PATH | O_DIRECTORY | O_CLOEXEC);
    if (root < 0)
        std::printf("Disc: no directory '%s'\n",
                    access(path.c_str(), F_OK) == 0 ? data.c_str() : path.c_str());
    return root;
}

std::unique_ptr<File> openFile(std::string_view path, bool mayBeOnHost) {
    std::string_view name = path;
    if (name.starts_with(discPrefix))
        name.remove_prefix(discPrefix.size());
    if (name.ends_with(";1"))
        name.remove_suffix(2);
    paths::Names names;
    if (name.find(':') != name.npos || !paths::split(name, names)) {
        std::printf("Disc: path '%.*s' refused\n", int(path.size()), path.data());
        return nullptr;
    }
    if (!names.empty() && upperCase(names.front()) == discDirectory)
        names.erase(names.begin());

    Files& all = files();
    i32 descriptor;
    {
        const std::scoped_lock guard(all.lock);
        const bool host = mayBeOnHost && all.onHost;
        if (!host && !std::exchange(all.opened, true))
            all.disc.setRoot(openDisc());
        if (host && std::exchange(all.filesMade, hostfs::filesMade) != hostfs::filesMade)
            all.host.forgetListings();
        descriptor = (host ? all.host : all.disc).open(names);
    }
    struct stat status;
    if (descriptor < 0)
        return nullptr;
    if (fstat(descriptor, &status) == 0 && S_ISREG(status.st_mode))
        return std::unique_ptr<File>(new File(descriptor, u32(std::min<i64>(status.st_size, largestFile))));
    close(descriptor);
    return nullptr;
}

}  // namespace

bool init(i32) { return true; }

i32 type() { return 0x14; }

void setMediaMode(i32) {}

File::~File() { close(descriptor); }

void* File::operator new(size_t size) { return HostAllocator<u8>().allocate(size); }
void File::operator delete(void* p) { std::free(p); }

u32 File::read(u32 position, void* to, u32 count) {
    u32 done = 0;
    while (done < count) {
        const ssize_t got =
            pread(descriptor, static_cast<u8*>(to) + done, count - done, off_t(position) + done);
        if (got < 0 && errno == EINTR)
            continue;
        if (got <= 0)
            break;
        done += u32(got);
    }
    return done;
}

std::unique_ptr<File> open(std::string_view path) { return openFile(path, true); }
std::unique_ptr<File> openOnDisc(std::string_view path) { return openFile(path, false); }

void setDataDirectory(std::string_view directory) {
    Files& all = files();
    paths::Names names;
    const bool toHost = directory.starts_with(hostPrefix);
    const bool readable = paths::split(directory.substr(toHost ? hostPrefix.size() : 0), names);
    const std::scoped_lock guard(all.lock);
    if (readable && !toHost && names.size() == 1 && upperCase(names.front()) == discDirectory) {
        all.onHost = false;
        return;
    }
    HostString path(".");
    for (const std::string_view name : names)
        path.append("/").append(name);
    const i32 root =
        readable && toHost && hostfs::root() >= 0
            ? paths::openBelow(hostfs::root(), hostfs::root(), path.c_str(), O_PATH | O_DIRECTORY)
            : -1;
    if (root < 0) {
        std::printf("Disc: no data directory '%.*s'\n", int(directory.size()), directory.data());
        return;
    }
    all.host.setRoot(root);
    all.onHost = true;
}

}  // namespace platform::disc
