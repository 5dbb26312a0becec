#pragma once

#include <memory>

#include "core/text/string.h"

namespace corvanta {

enum class Seek {
    Relative,  // from the present position
    Absolute,  // from the start
    FromEnd,   // counted backwards from the end
};

// A stream of bytes to read. It lives on the stream heap and belongs to whoever opened it.
class Input {
public:
    virtual ~Input() = default;
    Input(const Input&) = delete;
    Input& operator=(const Input&) = delete;

    virtual int read(void* buffer, int count) = 0;  // bytes delivered; fewer only at the end
    virtual int query() { return 0; }
    virtual int seek(int offset, Seek mode) = 0;  // the new position
    virtual int remaining() = 0;
    virtual String describe() const = 0;

    int status() const { return failure; }  // 0 while healthy

    // A prefix ending in a colon names the source; otherwise the first source that has the file wins.
    static std::unique_ptr<Input> open(StringRef path);
    static std::unique_ptr<char[]> load(StringRef path, int& size);  // the whole file; null and 0 when absent

    static void* operator new(size_t size);
    static void operator delete(void* stream);

protected:
    Input() = default;

    // The position that a seek leads to, kept between 0 and size; a target outside is a failure.
    int boundedSeek(int offset, Seek mode, int position, int size);

    int failure = 0;
};

// Turns paths into input streams once it is mounted: a disc, an archive, a file in memory.
class InputSource {
public:
    virtual ~InputSource() = default;
    InputSource(const InputSource&) = delete;
    InputSource& operator=(const InputSource&) = delete;

    virtual std::unique_ptr<Input> open(StringRef path) = 0;  // null when it doesn't have the file
    virtual String describe() const = 0;

    const String name;

protected:
    enum class Order { First, Last };  // asked before or after all sources mounted earlier

    explicit InputSource(StringRef sourceName) : name(sourceName) {}

    // Concrete sources enter the registry when they are complete and leave it before any part of them is
    // destroyed: other threads may be opening files.
    void mount(Order order);
    void unmount();
};

inline bool fileExists(StringRef path) { return Input::open(path) != nullptr; }

}  // namespace corvanta
