#include "sound/sound_client.h"

#include <algorithm>
#include <atomic>
#include <cstdio>
#include <optional>
#include <string>
#include <utility>

#include "core/iop/iop_memory.h"
#include "platform/memory.h"
#include "platform/numbers.h"
#include "sound/sound_bank.h"
#include "sound/voice_handle_table.h"

namespace corvanta {
namespace {

constexpr int halfBytes = 8192, requestBytes = 2048, opcodeBytes = 4;
constexpr int transferAlignment = 64;

// A mutex that its holder may lock again.
class RecursiveMutex {
public:
    void lock() {
        const platform::kernel::ThreadId self = platform::kernel::current();
        if (holder.load(std::memory_order_relaxed) != self) {
            mutex.Wait();
            holder.store(self, std::memory_order_relaxed);
        }
        depth++;
    }
    void unlock() {
        if (--depth > 0)
            return;
        holder.store(0, std::memory_order_relaxed);
        mutex.Signal();
    }

private:
    Semaphore mutex{Semaphore::Type::Mutex};
    std::atomic<platform::kernel::ThreadId> holder = 0;
    int depth = 0;
};

// One half is filled while the driver runs the other. Each half has a counterpart in the I/O processor's
// memory.
struct CommandBuffers {
    alignas(transferAlignment) char halves[2][halfBytes];
    alignas(transferAlignment) char request[requestBytes];
    std::optional<IOPMemory> iopHalves;
    int current = 0;
    int used = 0;       // bytes of the current half
    int announced = 0;  // bytes that the last command still lacks
    bool polled = false;

    void put(const void* data, int bytes) {
        std::copy_n(static_cast<const char*>(data), bytes, halves[current] + used);
        used += bytes;
    }

    void send(const char* commands, int bytes, int bytesCopied, IOPReplyHandler handler, intptr_t argument) {
        const u32 from = platform::memory::toDevice(commands),
                  to = iopHalves->Address() + current * halfBytes;
        g_IOP.queueCommand({IOPCommand::CopyToIop, {from, to, u32(bytesCopied)}}, nullptr, 0,
                           SoundClient::channel);
        g_IOP.queueCommand({IOPCommand::RunSound, {from, to, u32(bytes)}}, handler, argument,
                           SoundClient::channel);
        g_IOP.flush(SoundClient::channel);
        current = 1 - current;
        used = 0;
    }
};

// The last values that were set.
struct SentSettings {
    struct Level {
        int value = -1;
    };
    Level buses[snd::busCount], groups[snd::groupCount];
    int effectMode = 0, effectDepth = 0;
};

struct PendingReply {
    i32 word = snd::noId;
    std::atomic<bool> arrived = false;

    static void keep(const IOPCommand& reply, intptr_t pending) {
        PendingReply& self = *reinterpret_cast<PendingReply*>(pending);
        self.word = i32(reply.word[0]);
        self.arrived = true;
    }
};

constinit RecursiveMutex clientMutex;
constinit std::atomic<bool> clientInitialised = false;
constinit SentSettings sentSettings;
platform::memory::DeviceStatic<CommandBuffers> commandBuffers;

bool payloadFits(snd::Opcode opcode, int bytes, int mostBytes) {
    if (bytes >= 0 && bytes <= mostBytes)
        return true;
    std::printf("Sound: opcode %u with %d bytes is too long\n", opcode, bytes);
    return false;
}

}  // namespace

void SoundClient::init(bool useVeskarModules, int handleCount, int parameter) {
    const SoundLock held;
    if (clientInitialised)
        return;
    if (useVeskarModules) {
        g_IOP.load("VeskarSound.irx");
        g_IOP.load("VeskarComm.irx");
    } else {
        g_IOP.load("libsd.irx");
    }
    g_IOP.load("Audio.irx");
    commandBuffers->iopHalves.emplace(2 * halfBytes).Address();
    const u32 statusBytes = VoiceHandleTable::create(handleCount);
    clientInitialised = true;
    request<snd::SND_Init>(statusBytes, handleCount, parameter);
}

bool SoundClient::isInitialised() { return clientInitialised; }

void SoundClient::lock() { clientMutex.lock(); }

void SoundClient::unlock() { clientMutex.unlock(); }

void SoundClient::beginCommand(snd::Opcode opcode, int payloadBytes) {
    CommandBuffers& buffers = *commandBuffers;
    buffers.announced = 0;
    if (!clientInitialised || !payloadFits(opcode, payloadBytes, halfBytes - 2 * opcodeBytes))
        return;
    if (buffers.used + opcodeBytes + payloadBytes >= halfBytes)
        flush();
    buffers.put(&opcode, opcodeBytes);
    buffers.announced = payloadBytes;
}

void SoundClient::append(const void* data, int bytes) {
    CommandBuffers& buffers = *commandBuffers;
    bytes = std::clamp(bytes, 0, buffers.announced);
    buffers.put(data, bytes);
    buffers.announced -= bytes;
}

void SoundClient::appendString(StringRef text) {
    constexpr char zeros[4] = {};
    append(text.text, text.length);
    append(zeros, snd::paddedNameBytes(text.length) - text.length);
}

void SoundClient::flush() {
    if (!clientInitialised)
        return;
    const SoundLock held;
    CommandBuffers& buffers = *commandBuffers;
    VoiceHandleTable::tick();
    if (std::exchange(buffers.polled, false) && buffers.used == 0) {
        std::printf("Just checking what's playing...\n");
        queue<snd::SND_Sync>();
    }
    if (buffers.used == 0)
        return;
    const int copied = (buffers.used + transferAlignment - 1) / transferAlignment * transferAlignment;
    buffers.send(buffers.halves[buffers.current], buffers.used, copied, nullptr, 0);
}

void SoundClient::poll() {
    const SoundLock held;
    commandBuffers->polled = true;
}

void SoundClient::request(snd::Opcode opcode, const void* payload, int bytes, i32* reply) {
    if (!clientInitialised)
        return;
    PendingReply pending;
    if (payloadFits(opcode, bytes, requestBytes - opcodeBytes)) {
        const SoundLock held;
        CommandBuffers& buffers = *commandBuffers;
        if (buffers.used > 0)
            flush();
        std::copy_n(reinterpret_cast<const char*>(&opcode), opcodeBytes, buffers.request);
        std::copy_n(static_cast<const char*>(payload), bytes, buffers.request + opcodeBytes);
        buffers.send(buffers.request, opcodeBytes + bytes, requestBytes, PendingReply::keep,
                     intptr_t(&pending));
        g_IOP.flushUntil(pending.arrived, SoundClient::channel);
    }
    if (reply)
        *reply = pending.word;
}

i32 SoundClient::requestWithName(snd::Opcode opcode, StringRef name, i32 word) {
    std::string payload(name.begin(), name.end());
    payload.resize(snd::paddedNameBytes(name.length));
    payload.append(reinterpret_cast<const char*>(&word), sizeof word);
    i32 reply = snd::noId;
    request(opcode, payload.data(), int(payload.size()), &reply);
    return reply;
}

void SoundClient::setMasterVolume(int index, int level) { queue<snd::SND_SetMasterVolume>(index, level); }

void SoundClient::setBusGroup(int bus, int group) { queue<snd::SND_SetBusGroup>(bus, group); }

void SoundClient::setBusVolume(int bus, int level) {
    const SoundLock held;
    if (bus >= 0 && bus < snd::busCount && std::exchange(sentSettings.buses[bus].value, level) != level)
        queue<snd::SND_SetBusVolume>(bus, level);
}

void SoundClient::setGroupVolume(int group, int level) {
    const SoundLock held;
    if (group >= 0 && group < snd::groupCount &&
        std::exchange(sentSettings.groups[group].value, level) != level)
        queue<snd::SND_SetGroupVolume>(group, level);
}

void SoundClient::setEffectMode(int mode) {
    const SoundLock held;
    if (std::exchange(sentSettings.effectMode, mode) != mode)
        queue<snd::SND_SetEffectMode>(mode);
}

void SoundClient::setEffectDepth(int depth) {
    const SoundLock held;
    if (std::exchange(sentSettings.effectDepth, depth) != depth)
        queue<snd::SND_SetEffectDepth>(depth);
}

int SoundClient::allocSoundMemory(int bytes) { return request<snd::SND_AllocSoundMemory>(bytes); }

void SoundClient::loadWaveBank(StringRef name, int region) {
    requestWithName(snd::SND_LoadWaveBank, name, region);
}

void SoundClient::playOneShot(const BankSound* sound, int volume, int pitch, int pan, int bus, int priority) {
    if (sound)
        queue<snd::SND_PlayOneShot>(sound->id, volume, pitch < 0 ? sound->basePitch : pitch, pan, priority,
                                    bus);
}

i32 soundLevel(f32 gain) { return platform::truncToInt(gain * snd::fullLevel); }

}  // namespace corvanta
