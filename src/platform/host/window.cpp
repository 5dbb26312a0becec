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
#include "platform/host/scaler.h"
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
bool closed = false;    // there is no window any more
bool listed = false;    // the controllers that were there at the start are known

std::once_flag starting;
bool started = false;
pthread_t thread;

// The window's own pixel format if it has a byte for each colour: a picture is converted before it is scaled.
u32 colours(u32 ofWindow) {
    return SDL_PIXELLAYOUT(ofWindow) == SDL_PACKEDLAYOUT_8888 ? ofWindow : u32(SDL_PIXELFORMAT_XRGB8888);
}

class Window {
public:
    Window();
    ~Window();
    Window(const Window&) = delete;
    Window& operator=(const Window&) = delete;

    explicit operator bool() const { return window; }
    void take(const Picture& picture);
    void draw(bool isAnew);  // `isAnew`: clears the screen's edges, too

private:
    SDL_Rect area(const SDL_Surface& screen) const;

    const bool wide = system::aspect() == 2;
    SDL_Window* window = nullptr;
    SDL_Surface* shown = nullptr;  // the picture, moved to its place
    Scaler scaler;
};

// The desktop's 3D drivers aren't used: they would run inside the program, with their C++ parts on the
// game's heaps.
Window::Window() {
    SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");
    SDL_SetHint(SDL_HINT_VIDEODRIVER, std::getenv("WAYLAND_DISPLAY") ? "x11,wayland" : "x11");
    if (SDL_Init(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER) != 0)
        return;
    const i32 steps = i32(settings::number(settings::Key::Window));
    const i32 lines = stepHeight * std::max(steps, 1);
    window = SDL_CreateWindow("Corvanta", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED,
                              wide ? lines * 16 / 9 : lines * 4 / 3, lines,
                              steps ? SDL_WINDOW_RESIZABLE : SDL_WINDOW_FULLSCREEN_DESKTOP);
    SDL_ShowCursor(SDL_DISABLE);
}

Window::~Window() {
    steering_wheels::release();
    SDL_QuitSubSystem(SDL_INIT_VIDEO | SDL_INIT_GAMECONTROLLER);  // the sound device may play on
}

void Window::take(const Picture& picture) {
    const i32 width = i32(picture.width), height = i32(picture.height);
    if (!shown || shown->w != width || shown->h != height) {
        SDL_FreeSurface(shown);
        shown =
            SDL_CreateRGBSurfaceWithFormat(0, width, height, 32, colours(SDL_GetWindowPixelFormat(window)));
    }
    if (!shown)
        return;
    const u32 background = picture.background;
    if (picture.moveX || picture.moveY)
        SDL_FillRect(shown, nullptr,
                     SDL_MapRGB(shown->format, u8(background), u8(background >> 8), u8(background >> 16)));
    const i32 x = std::max(picture.moveX, 0), y = std::max(picture.moveY, 0);
    const i32 across = width - std::abs(picture.moveX), down = height - std::abs(picture.moveY);
    if (across > 0 && down > 0)
        SDL_ConvertPixels(across, down, SDL_PIXELFORMAT_XBGR8888,
                          &picture.pixels[size_t((y - picture.moveY) * width + x - picture.moveX)], width * 4,
                          shown->format->format, static_cast<u32*>(shown->pixels) + y * width + x, width * 4);
}

// The largest part of the screen that has the picture's shape.
SDL_Rect Window::area(const SDL_Surface& screen) const {
    const i32 across = wide ? 16 : 4, down = wide ? 9 : 3;
    const i32 width = std::min(screen.w, screen.h * across / down),
              height = std::min(screen.h, screen.w * down / across);
    return {(screen.w - width) / 2, (screen.h - height) / 2, width, height};
}

void Window::draw(bool isAnew) {
    SDL_Surface* const screen = SDL_GetWindowSurface(window);
    if (!screen)
        return;
    if (isAnew)
        SDL_FillRect(screen, nullptr, 0);
    if (shown) {
        SDL_Rect place = area(*screen);
        if (screen->format->format == shown->format->format) {
            u32* const target = static_cast<u32*>(screen->pixels) + place.y * (screen->pitch / 4) + place.x;
            scaler.scale(static_cast<const u32*>(shown->pixels), {shown->w, shown->h}, target,
                         {place.w, place.h}, screen->pitch / 4);
        } else {
            SDL_BlitScaled(shown, nullptr, screen, &place);
        }
    }
    SDL_UpdateWindowSurface(window);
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
            window.draw(draw);
    }
}

void* run(void*) {
    End end;
    {
        Window window;
        if (!window) {  // nobody can play
            std::printf("Window: none can be opened: %s\n", SDL_GetError());
            system::exit(1);
        }
        end = serve(window);
    }
    {
        const std::scoped_lock guard(lock);
        closed = true;
        changed.notify_all();
    }
    if (end == End::Player)
        system::exit(0);
    return nullptr;
}

void close() {
    if (pthread_equal(pthread_self(), thread))
        return;
    std::unique_lock guard(lock);
    stopping = true;
    changed.notify_all();
    changed.wait_for(guard, 1s, [] { return closed; });  // a desktop that hangs can't hold the program up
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
    std::unique_lock guard(lock);
    changed.wait_for(guard, 5s, [] { return listed || closed; });  // a hanging desktop can't stop the start
    return true;
}

}  // namespace

bool open() {
    std::call_once(starting, [] { started = start(); });
    return started;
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
