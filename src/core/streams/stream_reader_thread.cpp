#include "core/streams/stream_reader_thread.h"

#include <algorithm>
#include <utility>

namespace corvanta {

StreamReaderThread::StreamReaderThread(StringRef fileName) : Thread(Priority::Level5) {
    constexpr int openAttempts = 3, usualRequests = 16;
    name = "stream reader";
    for (int attempt = 0; attempt < openAttempts && !stream; attempt++)
        stream = Input::open(fileName);
    size = stream ? stream->remaining() : 0;
    requests.reserve(usualRequests);
}

StreamReaderThread::~StreamReaderThread() {
    stop();
    if (started)
        Wait();
}

void StreamReaderThread::queueRead(void* buffer, int bytes) { queue({Request::Kind::Read, buffer, bytes}); }

void StreamReaderThread::queueSeek(int position) { queue({Request::Kind::Seek, nullptr, position}); }

bool StreamReaderThread::isIdle() const { return !first(); }

void StreamReaderThread::stop() {
    quit = true;
    wake.Signal();
}

void StreamReaderThread::Run() {
    while (!quit) {
        const std::optional<Request> request = first();
        if (!request) {
            wake.Wait();
            continue;
        }
        carryOut(*request);
        const ScopedLock lock(queueLock);
        requests.erase(requests.begin());
    }
}

void StreamReaderThread::queue(const Request& request) {
    {
        const ScopedLock lock(queueLock);
        requests.push_back(request);
        if (!std::exchange(started, true))
            Start();
    }
    wake.Signal();
}

std::optional<StreamReaderThread::Request> StreamReaderThread::first() const {
    const ScopedLock lock(queueLock);
    return requests.empty() ? std::nullopt : std::optional(requests.front());
}

void StreamReaderThread::carryOut(const Request& request) {
    if (request.kind == Request::Kind::Seek) {
        if (stream)
            stream->seek(request.amount, Seek::Absolute);
    } else if (request.amount > 0) {
        const int got = stream ? std::max(stream->read(request.buffer, request.amount), 0) : 0;
        std::fill_n(static_cast<char*>(request.buffer) + got, request.amount - got, 0);
    }
}

}  // namespace corvanta
