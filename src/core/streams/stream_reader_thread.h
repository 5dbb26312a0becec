#pragma once

#include <atomic>
#include <memory>
#include <optional>
#include <vector>

#include "core/streams/input.h"
#include "core/thread.h"

namespace corvanta {

// Reads one file in the background, one request after another. What a read doesn't get from the file becomes
// zeros, even when there is no file. A buffer belongs to the reader until it is idle.
class StreamReaderThread : public Thread {
public:
    explicit StreamReaderThread(StringRef fileName);
    ~StreamReaderThread() override;

    bool hasFile() const { return stream != nullptr; }
    int fileSize() const { return size; }

    void queueRead(void* buffer, int bytes);
    void queueSeek(int position);
    bool isIdle() const;
    void stop();  // the thread ends after the request in hand

    void Run() override;

private:
    struct Request {
        enum class Kind { Read, Seek } kind;
        void* buffer;
        int amount;  // bytes, or the position
    };

    void queue(const Request& request);
    std::optional<Request> first() const;
    void carryOut(const Request& request);

    std::unique_ptr<Input> stream;
    int size = 0;
    bool started = false;  // by the first request, when a derived class is complete
    std::atomic<bool> quit = false;
    Semaphore wake{Semaphore::Type::Signal};
    Semaphore queueLock{Semaphore::Type::Mutex};
    std::vector<Request> requests;  // each stays until it has been carried out
};

}  // namespace corvanta
