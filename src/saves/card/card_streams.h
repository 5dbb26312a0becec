#pragma once

#include "core/streams/input.h"
#include "core/streams/output.h"
#include "platform/kernel.h"
#include "saves/card/memory_card.h"

// Files of a card as streams. Their calls wait for the card.
namespace corvanta {

// An open file of a card. The device rests while there is one.
class CardFileHandle {
public:
    CardFileHandle(MemoryCard& device, int slot, StringRef filePath, platform::cards::Mode mode);
    CardFileHandle(CardFileHandle&& other) noexcept;
    ~CardFileHandle();

    bool isOpen() const { return number >= 0; }
    operator i32() const { return number; }
    String describe() const { return {path, " on ", card.slots[port].describe()}; }

private:
    MemoryCard& card;
    int port;
    String path;
    i32 number;
};

// After an incomplete transfer the stream has failed, and so do all later transfers.
class MCInput : public Input {
public:
    explicit MCInput(CardFileHandle opened);

    int read(void* buffer, int count) override;
    int seek(int offset, Seek mode) override;
    int remaining() override { return size - position; }
    String describe() const override { return {"MCInput: ", file.describe()}; }

private:
    CardFileHandle file;
    int size = 0, position = 0;
};

class MCOutput : public Output {
public:
    MCOutput(CardFileHandle opened, int offset);

    int write(const void* data, int count) override;
    String describe() const override { return {"MCOutput: ", file.describe()}; }

private:
    CardFileHandle file;
};

// Mounts a directory of a card under a name, for the thread that does so: other threads find no file in it.
class MemoryCard::Source {
public:
    Source(MemoryCard& device, int cardSlot, StringRef pathPrefix, StringRef name);

    std::unique_ptr<Input> openForReading(StringRef path);
    std::unique_ptr<Output> openForWriting(StringRef path, platform::cards::Mode mode, int offset = 0);
    String describe() const;

private:
    struct Reading : InputSource {
        Reading(Source& owner, StringRef sourceName) : InputSource(sourceName), source(owner) {
            mount(Order::Last);
        }
        ~Reading() override { unmount(); }
        std::unique_ptr<Input> open(StringRef path) override { return source.openForReading(path); }
        String describe() const override { return source.describe(); }

        Source& source;
    };
    struct Writing : OutputSource {
        Writing(Source& owner, StringRef sourceName) : OutputSource(sourceName), source(owner) { mount(); }
        ~Writing() override { unmount(); }
        std::unique_ptr<Output> open(StringRef path) override {
            return source.openForWriting(path, platform::cards::forCreating);
        }
        std::unique_ptr<Output> openExisting(StringRef path) override {
            return source.openForWriting(path, platform::cards::forWriting);
        }

        Source& source;
    };

    MemoryCard& card;
    const int slot;
    const String prefix;
    const platform::kernel::ThreadId thread = platform::kernel::current();
    Reading reading;
    Writing writing;
};

}  // namespace corvanta
