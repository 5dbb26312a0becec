#include "tests/support/menu_frames.h"

#include <sstream>

#include "core/lua/lua_heap.h"
#include "core/thread.h"
#include "database/team.h"
#include "frontend/graph/fe_input_source.h"
#include "game/current_game.h"
#include "game/j4_frontend.h"
#include "saves/save_manager.h"
#include "tests/support/sample_game.h"

namespace corvanta::sample_game {
namespace {

constexpr int framesOfFade = 16;

}  // namespace

void OpenMenus(const std::string& node, const std::string& graph) {
    [[maybe_unused]] static const bool hasPool = (LuaHeap::Resize(3 << 20), true);
    J4Frontend& frontend = *J4Frontend::self();
    selectInputSource(true);
    for (const auto& team : g_Teams)
        frontend.loadCar(team->model);
    frontend.load(("Frontend/Graphs/" + graph + ".grf").c_str());
    frontend.activate(graph.c_str(), node.c_str());
    MenuFrames(framesOfFade);
}

void CloseMenus() {
    for (const char* const graph : {"main", "online"})
        J4Frontend::self()->remove(graph);
    J4Frontend::self()->unloadCars();
}

bool MenuFrames(int count) {
    for (int frame = 0; frame < count; frame++) {
        if (!J4Frontend::self()->frame(true))
            return false;
        J4Frontend::self()->endFrame();
    }
    return true;
}

void Press(const std::string& buttons) {
    const auto pass = [](int frames) {
        for (int frame = 0; frame < frames; frame++)
            HasCurrentGame() ? Frames(1) : MenuFrames(1);
    };
    std::istringstream names(buttons);
    for (std::string button; names >> button;) {
        const bool moves = button == "up" || button == "down" || button == "left" || button == "right";
        Act("pad0 press " + button);
        pass(3);
        Act("pad0 release " + button);
        pass(moves ? 3 : framesOfFade);
    }
}

void PressSlowly(const std::string& buttons) {
    std::istringstream names(buttons);
    for (std::string button; names >> button; MenuFrames(100))
        Press(button);
}

bool MakeProfile(const char* name) {
    SaveManager& saves = SaveManager::get();
    if (!saves.initSaveUCC(0, SaveKind::Profile, name, 0))
        return false;
    saves.executeInitialisedAction();
    while (!saves.queryActionHasFinished())
        Thread::Sleep(20);
    return true;
}

}  // namespace corvanta::sample_game
