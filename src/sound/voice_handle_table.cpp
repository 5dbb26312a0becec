#include "sound/voice_handle_table.h"

#include <algorithm>
#include <atomic>
#include <span>

#include "platform/memory.h"
#include "sound/sound_client.h"

namespace corvanta {
namespace {

enum class HandleState : u8 { Free, Idle, Playing };

// Both live as long as the program: the driver may store a mark at any time.
constinit std::span<HandleState> handleStates;
constinit std::span<u8> handleStatus;
constinit size_t nextHandle = 0;

std::atomic_ref<u8> statusOf(size_t handle) { return std::atomic_ref(handleStatus[handle]); }

bool isHandle(int handle) { return handle >= 0 && size_t(handle) < handleStates.size(); }

}  // namespace

u32 VoiceHandleTable::create(int handleCount) {
    handleStates = {new HandleState[handleCount](), size_t(handleCount)};
    handleStatus = {new u8[handleCount](), size_t(handleCount)};
    return platform::memory::toDevice(handleStatus.data());
}

int VoiceHandleTable::allocate() {
    const SoundLock held;
    for (size_t tried = 0; tried < handleStates.size(); tried++) {
        const size_t handle = (nextHandle + tried) % handleStates.size();
        if (handleStates[handle] != HandleState::Free)
            continue;
        handleStates[handle] = HandleState::Idle;
        nextHandle = handle + 1;
        return int(handle);
    }
    return -1;
}

void VoiceHandleTable::release(int handle) {
    const SoundLock held;
    if (!isHandle(handle))
        return;
    handleStates[handle] = HandleState::Free;
    statusOf(handle) = 0;
    nextHandle = handle;
}

int VoiceHandleTable::usedCount() {
    const SoundLock held;
    return int(handleStates.size() - std::ranges::count(handleStates, HandleState::Free));
}

void VoiceHandleTable::markPlaying(int handle) {
    const SoundLock held;
    if (!isHandle(handle))
        return;
    statusOf(handle) = 0;
    handleStates[handle] = HandleState::Playing;
}

void VoiceHandleTable::markIdle(int handle) {
    const SoundLock held;
    if (isHandle(handle))
        handleStates[handle] = HandleState::Idle;
}

bool VoiceHandleTable::isPlaying(int handle) {
    const SoundLock held;
    if (!isHandle(handle))
        return false;
    SoundClient::poll();
    return handleStates[handle] == HandleState::Playing;
}

void VoiceHandleTable::tick() {
    for (size_t handle = 0; handle < handleStates.size(); handle++) {
        if (handleStates[handle] == HandleState::Playing && statusOf(handle) == snd::endMark) {
            statusOf(handle) = 0;
            handleStates[handle] = HandleState::Idle;
        }
    }
}

}  // namespace corvanta
