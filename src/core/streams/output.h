#pragma once

#include <memory>

#include "core/text/string.h"

namespace corvanta {

// A stream of bytes to write. It lives on the stream heap and belongs to whoever opened it.
class Output {
public:
    virtual ~Output() = default;
    Output(const Output&) = delete;
    Output& operator=(const Output&) = delete;

    virtual int write(const void* data, int count) = 0;  // bytes written
    virtual String describe() const = 0;

    int status() const { return failure; }  // 0 while healthy
    int written() const { return total; }

    static std::unique_ptr<Output> open(StringRef path);  // lookup as for Input

    static void* operator new(size_t size);
    static void operator delete(void* stream);

protected:
    Output() = default;
    int failure = 0;
    int total = 0;
};

// Turns paths into output streams once it is mounted. The host's files are always the first source.
class OutputSource {
public:
    virtual ~OutputSource() = default;
    OutputSource(const OutputSource&) = delete;
    OutputSource& operator=(const OutputSource&) = delete;

    virtual std::unique_ptr<Output> open(StringRef path) = 0;          // creates or truncates
    virtual std::unique_ptr<Output> openExisting(StringRef path) = 0;  // truncates
    virtual std::unique_ptr<Output> openAppend(StringRef) { return nullptr; }

    const String name;

protected:
    explicit OutputSource(StringRef sourceName) : name(sourceName) {}

    void mount();
    void unmount();
};

}  // namespace corvanta
