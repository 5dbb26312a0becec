#include "core/streams/input_cd.h"

#include <algorithm>
#include <cstring>

#include "core/streams/file_iop.h"

namespace corvanta {

std::atomic<u32> g_discBytesRead = 0;

namespace {

constexpr int chunkSize = 65536;

// A file of the disc, read in chunks of which the last two are kept.
class InputCDFile : public Input {
public:
    InputCDFile(StringRef path, std::unique_ptr<FileIOP> openFile) : name(path), file(std::move(openFile)) {}

    int read(void* buffer, int count) override;
    int seek(int offset, Seek mode) override;
    int remaining() override { return file->size() - position; }
    String describe() const override { return String("InputCDFile '", name, "'"); }

private:
    struct alignas(64) Half {
        char bytes[chunkSize];
    };

    const char* chunk(int index);

    const String name;
    const std::unique_ptr<FileIOP> file;
    const std::unique_ptr<Half[]> halves = std::make_unique_for_overwrite<Half[]>(2);
    int held[2] = {-1, -1};  // index of the chunk in each half
    int current = 0;         // half read last
    int serverChunk = 0;     // index of the chunk that the server delivers next
    int position = 0;
};

int InputCDFile::read(void* buffer, int count) {
    char* to = static_cast<char*>(buffer);
    const int delivered = std::clamp(count, 0, remaining());
    if (delivered != count)
        failure = 1;
    for (int left = delivered; left > 0;) {
        const int offset = position % chunkSize;
        const int bytes = std::min(left, chunkSize - offset);
        std::memcpy(to, chunk(position / chunkSize) + offset, bytes);
        to += bytes;
        left -= bytes;
        position += bytes;
        if (position % chunkSize == 0 && remaining() > 0)
            chunk(position / chunkSize);  // fetched at once, so that the next small read finds it
    }
    g_discBytesRead += delivered;
    return delivered;
}

const char* InputCDFile::chunk(int index) {
    if (held[current] != index)
        current = 1 - current;
    if (held[current] != index) {
        if (serverChunk != index)
            file->seek(index * chunkSize);
        serverChunk = index + 1;
        held[current] = index;
        if (file->readChunk(&halves[current]) < std::min(chunkSize, file->size() - index * chunkSize))
            failure = 1;
    }
    return halves[current].bytes;
}

int InputCDFile::seek(int offset, Seek mode) {
    return position = boundedSeek(offset, mode, position, file->size());
}

// The disc's form of a name: upper case, directories and file names cut to 8 characters.
String serverPath(StringRef root, StringRef path) {
    constexpr int longest = 8;
    String text("\\", root, toUpperLatin1(path));
    text.replaceChar('/', '\\');

    const int name = text.findLastChar('\\') + 1;
    const int dot = text.findLastChar('.');
    if (dot - name > longest)
        text.erase(name + longest, dot - name - longest);

    for (int start = 1, end; (end = text.findChar('\\', start)) >= 0; start = end + 1) {
        if (end - start > longest) {
            text.erase(start + longest, end - start - longest);
            end = start + longest;
        }
    }
    return text;
}

}  // namespace

InputCDSource::InputCDSource(StringRef sourceName, StringRef rootDirectory, StringRef detailText)
    : InputSource(sourceName), root(rootDirectory), detail(detailText) {
    mount(Order::Last);
}

std::unique_ptr<Input> InputCDSource::open(StringRef path) {
    std::unique_ptr<FileIOP> file = FileIOP::open(serverPath(root, path), chunkSize);
    return file ? std::make_unique<InputCDFile>(path, std::move(file)) : nullptr;
}

String InputCDSource::describe() const { return String("InputCDSource (", root, ", ", detail, ")"); }

}  // namespace corvanta
