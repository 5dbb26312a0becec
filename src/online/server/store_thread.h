#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

#include "online/server/store.h"

namespace corvanta {

// Does a store's jobs in their order, so that no race waits for the disk.
class StoreThread {
public:
    explicit StoreThread(Store& worked);
    ~StoreThread();  // waits for the jobs that were asked for

    void ask(store::Job job);
    std::deque<store::Job> takeDone();
    int doneSignal() const { return signal; }  // a file that can be read while finished jobs wait

private:
    void run();

    Store& store;
    const int signal;
    std::mutex lock;
    std::condition_variable changed;
    std::deque<store::Job> asked, done;
    bool ending = false;
    std::thread thread;
};

}  // namespace corvanta
