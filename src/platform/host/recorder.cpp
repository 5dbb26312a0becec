#include "platform/host/recorder.h"

#include <png.h>
#include <pthread.h>
#include <sys/stat.h>
#include <zlib.h>

#include <cerrno>
#include <condition_variable>
#include <cstdio>
#include <cstring>
#include <mutex>
#include <optional>

#include "platform/kernel/exit_hooks.h"
#include "platform/settings.h"

namespace platform::recorder {
namespace {

// Pictures on their way into files. A recording loses nothing: while the queue is full, the game waits.
constexpr u32 queueLength = 16;
constinit Picture queue[queueLength];
u32 queued = 0, written = 0;  // so far
bool failed = false;          // nothing more will be written
bool ending = false;          // nothing more will be queued
std::mutex lock;
std::condition_variable changed;

std::optional<bool> on;  // set once the settings have been read

[[noreturn]] void leavePng(png_structp png, png_const_charp message) {
    std::snprintf(static_cast<char*>(png_get_error_ptr(png)), 100, "%s", message);
    png_longjmp(png, 1);
}

// Only plain data here, since an error jumps out of the library. `reason` has room for 100 characters.
bool encode(std::FILE* file, const Picture& picture, u8* row, char* reason) {
    png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, reason, leavePng, nullptr);
    png_infop info = png_create_info_struct(png);
    if (setjmp(png_jmpbuf(png))) {
        png_destroy_write_struct(&png, &info);
        return false;
    }
    png_init_io(png, file);
    png_set_compression_level(png, 1);  // 50 pictures a second are worth more than small files
    png_set_compression_strategy(png, Z_RLE);
    png_set_filter(png, PNG_FILTER_TYPE_BASE, PNG_FILTER_SUB);
    png_set_IHDR(png, info, picture.width, picture.height, 8, PNG_COLOR_TYPE_RGB, PNG_INTERLACE_NONE,
                 PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
    png_write_info(png, info);
    for (u32 y = 0; y < picture.height; y++) {
        for (u32 x = 0; x < picture.width; x++)
            std::memcpy(row + x * 3, &picture.pixels[y * picture.width + x], 3);
        png_write_row(png, row);
    }
    png_write_end(png, info);
    png_destroy_write_struct(&png, &info);
    return true;
}

// A picture gets its name only when it is whole: the program may be interrupted at any time.
bool write(const Picture& picture, HostVector<u8>& row) {
    char path[4096], unfinished[4096], reason[100] = "";
    std::snprintf(path, sizeof path, "%s/%06u.png", settings::text(settings::Key::Frames), picture.number);
    std::snprintf(unfinished, sizeof unfinished, "%s/.unfinished", settings::text(settings::Key::Frames));
    row.resize(picture.width * 3);
    std::FILE* const file = std::fopen(unfinished, "we");
    bool complete = file && encode(file, picture, row.data(), reason);
    if (file)
        complete &= std::fclose(file) == 0;
    complete = complete && std::rename(unfinished, path) == 0;
    if (!complete)
        std::printf("Frames: can't write %s: %s\n", path, *reason ? reason : std::strerror(errno));
    return complete;
}

void* writeQueue(void*) {
    HostVector<u8> row;
    std::unique_lock guard(lock);
    while (!failed) {
        changed.wait(guard, [] { return written < queued; });
        const Picture& next = queue[written % queueLength];
        guard.unlock();
        const bool complete = write(next, row);
        guard.lock();
        failed = !complete;
        written++;
        changed.notify_all();
    }
    return nullptr;
}

void finish() {
    std::unique_lock guard(lock);
    ending = true;
    changed.wait(guard, [] { return written == queued || failed; });
}

bool start() {
    const char* const directory = settings::text(settings::Key::Frames);
    if (!*directory)
        return false;
    mkdir(directory, 0777);  // when it can't be made, the first picture says so
    pthread_t thread;
    if (pthread_create(&thread, nullptr, writeQueue, nullptr) != 0) {
        std::printf("Frames: no thread can be started to write them\n");
        return false;
    }
    pthread_detach(thread);
    system::atExit(finish);
    return true;
}

}  // namespace

void record(const Picture& picture) {
    if (!on)
        on = start();
    if (!*on || picture.number % u32(settings::number(settings::Key::FramesEvery)) != 0)
        return;
    std::unique_lock guard(lock);
    changed.wait(guard, [] { return queued - written < queueLength || failed; });
    if (failed || ending)
        return;
    queue[queued++ % queueLength] = picture;
    changed.notify_all();
}

}  // namespace platform::recorder
