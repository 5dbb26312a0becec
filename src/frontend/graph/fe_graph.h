#pragma once

#include <map>
#include <memory>
#include <vector>

#include "core/text/strings.h"

namespace corvanta {

class FEScreen;

// Screens that are shown together.
struct FEGraphNode {
    String name;
    std::vector<FEScreen*> screens;         // by depth
    std::vector<FEScreen*> inputScreens;    // in the file's order
    std::map<HString, FEGraphNode*> links;  // by outcome
};

// The path of a screen's file, which the graph's file gives relative to its own folder.
String resolveScreenPath(StringRef graphFilePath, StringRef screenPath);
StringRef graphBaseName(StringRef path);  // without folder and extension

// Screens and the links between them. Their scripts may call any of these functions during an update.
class FEGraph {
public:
    explicit FEGraph(StringRef path);  // without its file the graph has no nodes
    ~FEGraph();

    void init();     // initialises all screens, and restarts
    void restart();  // at the first node; what is shown vanishes at once
    void gotoNode(StringRef nodeName);
    void postOutcome(StringRef outcome);  // not during a transition
    void finish();                        // all screens leave, once a running transition is over

    // One frame; `now` is in seconds. Only the graph on top gets input. True when it shows nothing any more.
    bool update(f32 now, bool isTop);

    bool isTransitioning() const { return transitioning; }
    bool isOnItsWayOut() const { return finishRequested || (transitioning && !next); }

    const String name;

private:
    void readNodes(Strings& lines, StringRef path);
    void readLinks(Strings& lines, StringRef path);
    FEGraphNode* findNode(StringRef nodeName, StringRef askedBy);

    void setNext(FEGraphNode* node);
    void followOutcome();
    void beginTransition(f32 now);
    bool stepScreens(f32 now);
    void endTransition(f32 now, bool isTop);
    void announce(bool takesInput);

    std::map<HString, std::unique_ptr<FEScreen>> screens;  // by their paths
    std::map<HString, FEGraphNode> nodes;
    FEGraphNode *start = nullptr, *current = nullptr, *next = nullptr;

    std::vector<FEScreen*> activeScreens;  // by depth: those that leave, stay and enter
    bool hasFocus = false;                 // the last active screen has it
    bool announced = false;                // the console says that the current node takes input

    HString pendingOutcome = noName;
    int outcomeCount = 0;

    bool transitioning = false;
    bool setupPending = false;  // the transition has not begun yet
    bool finishRequested = false;
    f32 transitionStart = 0;
};

}  // namespace corvanta
