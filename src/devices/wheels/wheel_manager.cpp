#include "devices/wheels/wheel_manager.h"

#include <algorithm>

#include "core/iop/iop.h"

namespace corvanta {

namespace wheels = platform::wheels;

WheelManager::WheelManager() {
    g_IOP.load("lgdevW.irx");
    thread.Start();
}

WheelManager::~WheelManager() {
    closeWheels();
    thread.Stop();
}

void WheelManager::Poll() {
    // New wheels are looked for in every second frame only.
    if (wheelCount == 0 && (skipped = !skipped))
        return;
    if (wheels::enumHint()) {
        closeWheels();
        openWheels();
        return;
    }
    if (wheelCount == 0)
        return;

    {
        const ScopedLock hold(queue.queueLock);
        queue.operations.AskRead();
    }
    thread.work.Signal();
    for (int i = 0; i < wheelCount; ++i) {
        reportLock.Wait();
        const wheels::Report report = latest[i];
        reportLock.Signal();
        ports[i].Read(report);
    }
}

void WheelManager::closeWheels() {
    const ScopedLock library(queue.libraryLock);
    wheels::idle(true);
    const ScopedLock hold(queue.queueLock);
    for (WheelPort& port : ports)
        port.Close();
    wheelCount = 0;
    queue.operations.Clear();
    std::ranges::fill(arriving, wheels::Report());
    std::ranges::fill(latest, wheels::Report());
}

void WheelManager::openWheels() {
    const ScopedLock library(queue.libraryLock);
    for (int index = 0; wheelCount < WheelOperations::maxWheels; ++index) {
        const i32 type = wheels::enumerate(index);
        if (type == 0)
            break;
        wheelCount += ports[wheelCount].Open(type, wheels::open(index));
    }
}

void WheelManager::WheelThread::Run() {
    for (work.Wait(); !stopping; work.Wait())
        while (manager.makeNextCall()) {
        }
}

void WheelManager::WheelThread::Stop() {
    stopping = true;
    work.Signal();
    Wait();
}

bool WheelManager::makeNextCall() {
    wheels::idle(true);  // only this thread starts calls that last
    const ScopedLock library(queue.libraryLock);
    WheelOperations::Operation next;
    WheelPort::Effect effect{};
    {
        const ScopedLock hold(queue.queueLock);
        next = queue.operations.Take();
        if (next.kind == WheelOperations::None)
            return false;
        if (next.kind != WheelOperations::Read)
            effect = ports[next.wheel].GetEffect(next.effect);
    }
    {
        const ScopedLock reports(reportLock);  // the calls before are done, so a read among them is, too
        std::ranges::copy(arriving, latest);
    }
    switch (next.kind) {
        case WheelOperations::Read: {
            const i32 handles[] = {ports[0].GetHandle(), ports[1].GetHandle()};
            wheels::readMulti(std::span(handles, size_t(wheelCount)), arriving);
            break;
        }
        case WheelOperations::Stop:
            wheels::stopEffect(effect.number);
            break;
        case WheelOperations::Start:
            wheels::startEffect(effect.number);
            break;
        case WheelOperations::Update:
            wheels::updateEffect(effect.number, effect.force);
            break;
        default:
            break;
    }
    return true;
}

}  // namespace corvanta
