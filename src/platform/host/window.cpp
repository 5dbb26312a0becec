#include "platform/host/window.h"

#include <SDL.h>
#include <pthread.h>

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <mutex>
#include <utility>

#include "platform/host/controllers.h"
#include "platform/host/keyboard_mouse.h"
#include "platform/host/steering_wheels.h"
#include "platform/kernel/exit_hooks.h"
#include "platform/settings.h"
#include "platform/system.h"

namespace platform::window {
namespace {

using namespace std::chrono_literals;

constexpr auto inputInterval = 4ms;
constexpr i32 stepHeight = 384;

// Shared with the game's threads.
std::mutex lock;
std::condition_variable changed;
constinit Picture newest;
bool waiting = false;   // `newest` hasn't been shown
bool stopping = false;  // the program ends
bool closed = false;    // there is no window, or none any more
bool listed = false;    // the controllers that were there at the start are known

std::once_flag starting;
bool started = false;
pthread_t thread;

class Window {
public:
    Window();
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    explicit operator bool() const { return renderer; }
    void take(const Picture& picture);
    void draw();

private:
    SDL_Rect screen() const;

    const bool wide = system::aspect() == 2;
    SDL_Renderer* renderer = nullptr;
    SDL_Texture* texture = nullptr;
    i32 width = 0, height = 0;  // of the texture
    i32 moveX = 0, moveY = 0;   // texels
    u32 background = 0;
    u32 format = SDL_PIXELFORMAT_XBGR8888;  // the window's: a scaled picture of another is converted again
};

// The desktop's 3D drivers aren't used: they would run inside the program, with their C++ parts on the
// game's heaps.
Window::Window() {
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    SDL_SetHint(SDL_HINT_RENDER_SCALE_QUALITY, "linear");
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    SDL_SetHint(SDL_HINT_VIDEODRIVER, std::getenv("WAYLAND_DISPLAY") ? "x11,wayland" : "x11");
    if (SDL_Init(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER) != 0)
        return;
    const i32 steps = i32(settings::number(settings::Key::Window));
    const i32 lines = stepHeight * std::max(steps, 1);
    SDL_Window* const window = SDL_CreateWindow("Corvanta", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                                                wide ? lines * 16 / 9 : lines * 4 / 3, lines,
                                                steps ? SDL_WINDOW_RESIZABLE : SDL_WINDOW_FULLSCREEN_DESKTOP);
    if (!window)
        return;
    if (steps == 0)
        SDL_ShowCursor(SDL_DISABLE);
    renderer = SDL_CreateRenderer(window, -1, SDL_RENDERER_SOFTWARE);
    format = SDL_GetWindowPixelFormat(window);
}

Window::~Window() {
    steering_wheels::release();
    SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER);  // the sound device may play on
}

void Window::take(const Picture& picture) {
    if (!texture || i32(picture.width) != width || i32(picture.height) != height) {
        if (texture)
            SDL_DestroyTexture(texture);
        width = i32(picture.width);
        height = i32(picture.height);
        texture = SDL_CreateTexture(renderer, format, SDL_TEXTUREACCESS_STREAMING, width, height);
    }
    void* pixels;
    i32 pitch;
    if (SDL_LockTexture(texture, nullptr, &pixels, &pitch) == 0) {
        SDL_ConvertPixels(width, height, SDL_PIXELFORMAT_XBGR8888, picture.pixels.data(), width * 4, format,
                          pixels, pitch);
        SDL_UnlockTexture(texture);
    }
    moveX = picture.moveX;
    moveY = picture.moveY;
    background = picture.background;
}

// The largest part of the window that has the screen's shape.
SDL_Rect Window::screen() const {
    i32 w, h;
    SDL_GetRendererOutputSize(renderer, &w, &h);
    const i32 across = wide ? 16 : 4, down = wide ? 9 : 3;
    const i32 inWidth = std::min(w, h * across / down), inHeight = std::min(h, w * down / across);
    return {(w - inWidth) / 2, (h - inHeight) / 2, inWidth, inHeight};
}

void Window::draw() {
    SDL_SetRenderDrawColor(renderer, 0, 0, 0, 255);
    SDL_RenderClear(renderer);
    if (texture) {
        const SDL_Rect area = screen();
        SDL_RenderSetViewport(renderer, &area);
        SDL_SetRenderDrawColor(renderer, u8(background), u8(background >> 8), u8(background >> 16), 255);
        if (moveX || moveY)
            SDL_RenderFillRect(renderer, nullptr);
        const SDL_Rect moved{moveX * area.w / width, moveY * area.h / height, area.w, area.h};
        SDL_RenderCopy(renderer, texture, nullptr, &moved);
        SDL_RenderSetViewport(renderer, nullptr);
    }
    SDL_RenderPresent(renderer);
}

enum class End { Program, Player };  // who wants the window closed

End serve(Window& window) {
    Picture picture;
    controllers::start();
    keyboard_mouse::start();
    for (bool draw = true;; draw = false) {
        for (SDL_Event event; SDL_PollEvent(&event);) {
            if (event.type == SDL_QUIT)
                return End::Player;
            draw |= event.type == SDL_WINDOWEVENT;
            controllers::handle(event);
            keyboard_mouse::handle(event);
            steering_wheels::handle(event);
        }
        controllers::update();
        steering_wheels::update();

        std::unique_lock guard(lock);
        if (!std::exchange(listed, true))
            changed.notify_all();
        changed.wait_for(guard, inputInterval, [] { return waiting || stopping; });
        if (stopping)
            return End::Program;
        const bool isNew = std::exchange(waiting, false);
        if (isNew)
            std::swap(picture, newest);
        guard.unlock();

        if (isNew)
            window.take(picture);
        if (isNew || draw)
            window.draw();
    }
}

void* run(void*) {
    End end = End::Program;
    bool opened;
    {
        Window window;
        if (window)
            end = serve(window);
        else
            std::printf("Window: none can be opened: %s\n", SDL_GetError());
        opened = bool(window);
    }
    {
        const std::scoped_lock guard(lock);
        closed = true;
        changed.notify_all();
    }
    if (end == End::Player || !opened)
        system::exit(opened ? 0 : 1);  // nobody can play without a window
    return nullptr;
}

void close() {
    if (pthread_equal(pthread_self(), thread))
        return;
    std::unique_lock guard(lock);
    stopping = true;
    changed.notify_all();
    changed.wait_for(guard, 1s, [] { return closed; });  // a desktop that hangs doesn't keep the program
}

bool start() {
    if (std::strcmp(settings::text(settings::Key::Video), "window") != 0 ||
        std::strcmp(settings::text(settings::Key::Clock), "real") != 0)
        return false;
    if (pthread_create(&thread, nullptr, run, nullptr) != 0) {
        std::printf("Window: no thread can be started for it\n");
        return false;
    }
    pthread_detach(thread);
    system::atExit(close);
    return true;
}

}  // namespace

bool open() {
    std::call_once(starting, [] { started = start(); });
    return started;
}

void awaitDevices() {
    if (!open())
        return;
    std::unique_lock guard(lock);
    changed.wait_for(guard, 5s, [] { return listed || closed; });  // a desktop that hangs has no wheels
}

void show(const Picture& picture) {
    if (!open())
        return;
    const std::scoped_lock guard(lock);
    if (closed)
        return;
    newest = picture;
    waiting = true;
    changed.notify_all();
}

}  // namespace platform::window
