#include "core/streams/wad.h"

#include <algorithm>
#include <cstdio>

#include "core/semaphore.h"
#include "core/streams/lzss.h"
#include "core/streams/memory_streams.h"

namespace corvanta {

struct Wad::Archive {
    explicit Archive(std::unique_ptr<Input> file) : stream(std::move(file)) {}

    const std::unique_ptr<Input> stream;  // read and moved under the lock
    const Semaphore lock{Semaphore::Type::Mutex};
};

// The stored bytes of one member. Each has a position of its own, so several threads can read from
// one archive, and what is open stays readable when the archive is unmounted.
class Wad::Member : public Input {
public:
    Member(std::shared_ptr<Archive> from, const WadEntry& entry)
        : archive(std::move(from)), start(int(entry.offset)), size(entry.storedSize) {}

    int read(void* buffer, int count) override {
        const int wanted = std::clamp(count, 0, remaining());
        const ScopedLock hold(archive->lock);
        archive->stream->seek(start + position, Seek::Absolute);
        const int delivered = archive->stream->read(buffer, wanted);
        if (delivered != count)
            failure = 1;
        position += delivered;
        return delivered;
    }
    int query() override {
        const ScopedLock hold(archive->lock);
        return archive->stream->query();
    }
    int seek(int offset, Seek mode) override { return position = boundedSeek(offset, mode, position, size); }
    int remaining() override { return size - position; }
    String describe() const override { return String("InputSection of ", archive->stream->describe()); }

private:
    const std::shared_ptr<Archive> archive;
    const int start, size;
    int position = 0;
};

Wad::Wad(StringRef file, StringRef label) : InputSource(label), path(file) {
    if (std::unique_ptr<Input> stream = Input::open(path)) {
        archive = std::make_shared<Archive>(std::move(stream));
        readDirectory();
    }
    mount(Order::First);
}

// Entries that can't be right stay in the directory, but don't open.
void Wad::readDirectory() {
    constexpr int mostUnpackedBytes = 8;  // from one packed byte

    Input& stream = *archive->stream;
    const int fileSize = stream.remaining();
    WadHeader header = {};
    if (fileSize >= int(sizeof header))
        stream.read(&header, sizeof header);
    directory.resize(std::clamp(header.count, 0, stream.remaining() / int(sizeof(WadEntry))));
    if (!directory.empty())
        stream.read(directory.data(), int(directory.size() * sizeof(WadEntry)));

    bool damaged = fileSize < int(sizeof header) || header.count != int(directory.size());
    for (WadEntry& entry : directory) {
        const bool packed = entry.storedSize != entry.unpackedSize;
        if (entry.storedSize < 0 || entry.unpackedSize < 0 ||
            i64(entry.offset) + entry.storedSize > fileSize ||
            (packed && entry.unpackedSize > i64(entry.storedSize) * mostUnpackedBytes)) {
            entry.unpackedSize = 0;
            damaged = true;
        }
    }
    if (damaged)
        std::printf("%s is damaged: not all of its files can be read\n", path.text);
}

std::unique_ptr<Input> Wad::open(StringRef member) {
    const u32 hash = member.pathHash().value;
    const auto entry = std::find_if(directory.begin(), directory.end(),
                                    [hash](const WadEntry& other) { return other.pathHash == hash; });
    if (entry == directory.end() || entry->unpackedSize == 0)
        return nullptr;

    auto stored = std::make_unique<Member>(archive, *entry);
    if (entry->storedSize != entry->unpackedSize)
        return std::make_unique<LZSSExpander>(std::move(stored), entry->unpackedSize, entry->storedSize);
    if (member.endsWith(".wad") || member.endsWith(".twd"))  // whole in memory, to read its members from
        return std::make_unique<InputMem>(std::move(stored));
    return stored;
}

String Wad::describe() const { return String("Wad (", String(name, ": ", path), ")"); }

namespace {
std::unique_ptr<Wad> specialWad;
}

Wad* MountSpecialWad(StringRef path, StringRef label) {
    UnmountSpecialWad();
    specialWad = std::make_unique<Wad>(path, label);
    return specialWad.get();
}

void UnmountSpecialWad() { specialWad.reset(); }

}  // namespace corvanta
