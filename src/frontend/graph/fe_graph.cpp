#include "frontend/graph/fe_graph.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "frontend/graph/definition_file.h"
#include "frontend/graph/fe_screen.h"
#include "frontend/graph/frontend_lua.h"

namespace corvanta {
namespace {

bool holdsScreen(const std::vector<FEScreen*>& list, const FEScreen* screen) {
    return std::ranges::find(list, screen) != list.end();
}

// Inserts the screen behind those of the same depth.
void insertByDepth(std::vector<FEScreen*>& list, FEScreen* screen) {
    list.insert(std::ranges::upper_bound(list, screen->depthPosition, {}, &FEScreen::depthPosition), screen);
}

}  // namespace

String resolveScreenPath(StringRef graphFilePath, StringRef screenPath) {
    String graphFile = graphFilePath, screenFile = screenPath;
    graphFile.replaceChar('\\', '/');
    screenFile.replaceChar('\\', '/');
    StringRef folder = graphFile.beforeLast("/"), rest = screenFile;
    while (!folder.empty() && rest.startsWith("../")) {
        folder = folder.beforeLast("/");
        rest = rest.after("/");
    }
    return String(folder, folder.empty() ? "" : "/", rest);
}

StringRef graphBaseName(StringRef path) {
    const StringRef file = path.slice(path.findLastChar('/') + 1, path.length);
    return file.findLastChar('.') > 0 ? file.beforeLast(".") : file;
}

// ---- Loading

FEGraph::FEGraph(StringRef path) : name(graphBaseName(path)) {
    acquireFrontendLuaState();
    Strings lines = readDefinition(path, "graph");
    readNodes(lines, path);
    clearScriptCache();
    readLinks(lines, path);
    activeScreens.reserve(screens.size());
}

FEGraph::~FEGraph() {
    enableLuaCollector(true);
    restart();  // screens that terminate may still call the graph
    start = next = nullptr;
    nodes.clear();
    std::exchange(screens, {}).clear();
    collectLuaGarbage();
    releaseFrontendLuaState();
}

void FEGraph::readNodes(Strings& lines, StringRef path) {
    for (Strings& definition : takeList(lines, "nodes", "node")) {
        FEGraphNode node;
        node.name = takeText(definition, "ID");
        for (Strings& entry : takeList(definition, "screenclass", "screen")) {
            const String screenPath = resolveScreenPath(path, takeText(entry, "path"));
            std::unique_ptr<FEScreen>& screen = screens[screenPath.hash()];
            if (!screen)
                screen = std::make_unique<FEScreen>(screenPath);
            if (holdsScreen(node.screens, screen.get()))
                continue;
            insertByDepth(node.screens, screen.get());
            if (takeText(entry, "input").toInt(0) != 0)
                node.inputScreens.push_back(screen.get());
        }
        const HString key = node.name.hash();
        FEGraphNode& stored = nodes.try_emplace(key, std::move(node)).first->second;
        if (!start)
            start = &stored;
    }
}

void FEGraph::readLinks(Strings& lines, StringRef path) {
    for (Strings& definition : takeList(lines, "links", "node")) {
        FEGraphNode* const from = findNode(takeText(definition, "ID"), path);
        for (Strings& link : takeList(definition, "linklist", "link"))
            if (FEGraphNode* const to = findNode(takeText(link, "goto"), path); from && to)
                from->links.try_emplace(takeText(link, "outcome").hash(), to);
    }
}

FEGraphNode* FEGraph::findNode(StringRef nodeName, StringRef askedBy) {
    if (const auto found = nodes.find(nodeName.hash()); found != nodes.end())
        return &found->second;
    reportUnknown(askedBy, "node", nodeName);
    return nullptr;
}

// ---- Requests. They only note what the next update will do.

void FEGraph::init() {
    for (const auto& [path, screen] : screens)
        screen->dispatch(ScreenEvent::Init);
    restart();
}

void FEGraph::restart() {
    current = next = nullptr;
    activeScreens.clear();
    hasFocus = announced = transitioning = setupPending = finishRequested = false;
    pendingOutcome = noName;
    outcomeCount = 0;
    setNext(start);
}

void FEGraph::setNext(FEGraphNode* node) {
    if (node == current)
        return;
    next = node;
    transitioning = setupPending = true;
}

void FEGraph::gotoNode(StringRef nodeName) {
    if (FEGraphNode* const node = findNode(nodeName, name))
        setNext(node);
}

void FEGraph::postOutcome(StringRef outcome) {
    if (transitioning)
        return;
    pendingOutcome = outcome.hash();
    outcomeCount++;
}

void FEGraph::finish() {
    if (transitioning)
        finishRequested = true;
    else
        setNext(nullptr);
}

// ---- A frame. Lists are walked by index, since any call of a script can empty them.

bool FEGraph::update(f32 now, bool isTop) {
    followOutcome();
    announce(isTop && !transitioning);
    if (transitioning) {
        if (std::exchange(setupPending, false))
            beginTransition(now);
        if (stepScreens(now))
            endTransition(now, isTop);
    } else if (isTop) {
        for (size_t i = 0; current && i < current->inputScreens.size(); i++)
            current->inputScreens[i]->input(now);
    }

    for (size_t i = 0; i < activeScreens.size(); i++) {
        FEScreen* const screen = activeScreens[i];
        screen->dispatch(ScreenEvent::Update);
        screen->dispatch(ScreenEvent::Render);
    }
    return activeScreens.empty() && !setupPending;
}

// Two pending outcomes cancel each other. An outcome without a link stays pending, and so cancels the next.
void FEGraph::followOutcome() {
    if (outcomeCount == 1) {
        if (transitioning || !current || !current->links.contains(pendingOutcome))
            return;
        next = current->links[pendingOutcome];
        transitioning = setupPending = true;
    }
    pendingOutcome = noName;
    outcomeCount = 0;
}

void FEGraph::announce(bool takesInput) {
    takesInput = takesInput && current && !current->inputScreens.empty();
    if (!std::exchange(announced, takesInput) && takesInput)
        std::printf("screen %s/%s\n", name.text, current->name.text);
}

// A transition may begin while another is running, whose screens are then half in or half out.
void FEGraph::beginTransition(f32 now) {
    transitionStart = now;
    for (FEScreen* const screen : activeScreens) {
        if (!next || !holdsScreen(next->screens, screen))
            screen->phase() = FETransitions::Leaving;
        else if (screen->phase() == FETransitions::Leaving)
            screen->phase() = FETransitions::Entering;
    }
    if (std::exchange(hasFocus, false) && next)
        activeScreens.back()->dispatch(ScreenEvent::Defocus);

    for (size_t i = 0; !setupPending && next && i < next->screens.size(); i++) {
        FEScreen* const screen = next->screens[i];
        if (holdsScreen(activeScreens, screen))
            continue;
        insertByDepth(activeScreens, screen);
        screen->phase() = FETransitions::Entering;
        screen->dispatch(ScreenEvent::Activate);
    }
}

// True when all screens are done, and no script has asked for another transition.
bool FEGraph::stepScreens(f32 now) {
    bool allDone = true;
    for (size_t i = 0; !setupPending && i < activeScreens.size();) {
        FEScreen* const screen = activeScreens[i];
        const bool done = screen->transitionStep(now - transitionStart);
        allDone &= done;
        if (done && screen->phase() == FETransitions::Leaving) {
            std::erase(activeScreens, screen);
            screen->dispatch(ScreenEvent::Deactivate);
            continue;
        }
        if (done)
            screen->phase() = FETransitions::Staying;
        i++;
    }
    return allDone && !setupPending;
}

void FEGraph::endTransition(f32 now, bool isTop) {
    transitioning = false;
    current = std::exchange(next, nullptr);
    announce(isTop && !finishRequested);
    if (!activeScreens.empty()) {
        hasFocus = true;
        FEInputState::get().resetTimers(now);
        activeScreens.back()->dispatch(ScreenEvent::Focus);
    }
    if (std::exchange(finishRequested, false))
        setNext(nullptr);
}

}  // namespace corvanta
