#include "core/thread.h"

#include <algorithm>

#include "platform/kernel.h"

namespace corvanta {

namespace kernel = platform::kernel;

namespace {

constexpr i32 kernelPriorities[] = {16, 15, 14, 13, 12, 11, 1};  // smaller runs first

i32 kernelPriority(Thread::Priority level) { return kernelPriorities[static_cast<int>(level)]; }

}  // namespace

Thread::~Thread() { Join(); }

void Thread::Start() {
    id =
        kernel::start({.entry = Enter, .argument = this, .priority = kernelPriority(priority), .name = name});
}

void Thread::Enter(void* thread) {
    Thread& self = *static_cast<Thread*>(thread);
    self.id = kernel::current();  // the thread may run before Start has stored the id
    self.running = true;
    self.Run();
    self.running = false;
    self.done.Signal();
}

void Thread::Wait() { done.Wait(); }

void Thread::Join() {
    if (id > 0)
        kernel::join(id);
    id = 0;
}

void Thread::SetPriority(Priority level) {
    priority = level;
    if (id > 0)
        kernel::setPriority(id, kernelPriority(level));
}

void Thread::Sleep(int milliseconds) { kernel::sleep(u64(std::max(milliseconds, 0)) * 1000); }

}  // namespace corvanta
