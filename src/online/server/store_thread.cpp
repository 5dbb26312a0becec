#include "online/server/store_thread.h"

#include <sys/eventfd.h>
#include <unistd.h>

#include <utility>

namespace corvanta {

StoreThread::StoreThread(Store& worked)
    : store(worked), signal(eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)), thread([this] { run(); }) {}

StoreThread::~StoreThread() {
    {
        const std::lock_guard held(lock);
        ending = true;
    }
    changed.notify_one();
    thread.join();
    close(signal);
}

void StoreThread::ask(store::Job job) {
    const std::lock_guard held(lock);
    asked.push_back(std::move(job));
    changed.notify_one();
}

std::deque<store::Job> StoreThread::takeDone() {
    const std::lock_guard held(lock);
    if (eventfd_t count; !done.empty())
        eventfd_read(signal, &count);
    return std::exchange(done, {});
}

void StoreThread::run() {
    std::unique_lock held(lock);
    while (true) {
        changed.wait(held, [this] { return ending || !asked.empty(); });
        if (asked.empty())
            return;
        store::Job job = std::move(asked.front());
        asked.pop_front();
        held.unlock();
        store.work(job);
        held.lock();
        done.push_back(std::move(job));
        eventfd_write(signal, 1);
    }
}

}  // namespace corvanta
