#pragma once

#include "core/streams/input.h"
#include "core/streams/output.h"

namespace corvanta {

// Reads a buffer in memory.
class InputMem : public Input {
public:
    InputMem(const void* data, int length);  // the data must outlive the stream
    InputMem(std::unique_ptr<char[]> data, int length);
    explicit InputMem(std::unique_ptr<Input> source);  // all that remains in it

    int read(void* buffer, int count) override;
    int seek(int offset, Seek mode) override;
    int remaining() override { return int(end - position); }
    String describe() const override;

private:
    std::unique_ptr<char[]> owned;
    const char* base;
    const char* position;
    const char* end;
};

// Mounts one buffer as a named file, asked before all earlier sources.
class InputMemSource : public InputSource {
public:
    InputMemSource(StringRef file, const void* fileData, int length, StringRef sourceName);
    ~InputMemSource() override { unmount(); }

    std::unique_ptr<Input> open(StringRef path) override;
    String describe() const override;

private:
    const String fileName;
    const void* const data;
    const int dataLength;
};

// Reads a window of another stream, starting at the parent's position. While it lives nothing else may move
// the parent; its destructor leaves the parent at the end of the window.
class InputSection : public Input {
public:
    InputSection(Input& parentStream, int length);
    ~InputSection() override;

    int read(void* buffer, int count) override;
    int query() override { return parent.query(); }
    int seek(int offset, Seek mode) override;
    int remaining() override { return sectionLength - sectionPosition; }
    String describe() const override;

private:
    Input& parent;
    const int sectionLength;
    int sectionPosition = 0;
};

// Writes into a caller's buffer.
class OutputMem : public Output {
public:
    OutputMem(void* buffer, int bufferSize) : base(static_cast<char*>(buffer)), capacity(bufferSize) {}

    int write(const void* data, int count) override;
    String describe() const override;

private:
    char* const base;
    const int capacity;
};

}  // namespace corvanta
