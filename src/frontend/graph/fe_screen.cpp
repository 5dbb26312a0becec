#include "frontend/graph/fe_screen.h"

#include "frontend/graph/definition_file.h"
#include "frontend/graph/frontend_lua.h"

namespace corvanta {

// While this lives, the screen's fade is the view's.
class FEScreen::Faded {
public:
    explicit Faded(FEScreen& screen) { FEView::get()->pushFade(&screen.fade); }
    ~Faded() { FEView::get()->popFade(); }
};

FEScreen::FEScreen(StringRef path) {
    Strings lines = readDefinition(path, "screen");
    depthPosition = takeText(lines, "depthposition").toInt(0);
    for (const Strings& include : takeList(lines, "includelist", "include")) {
        const String file = include.concat().trim();
        if (file.empty())
            break;
        script.load(file, true);
    }
    script.load(takeText(lines, "scriptfile"), false);
    root.buildChildren(lines, path);
    inputList.read(lines, path);
    transitions.read(lines, path);
    collectLuaGarbage();
}

void FEScreen::dispatch(ScreenEvent event) {
    using enum ScreenEvent;
    const Faded faded(*this);
    if (event == Render || event == Update || event == Deactivate || event == Focus)
        root.dispatchPreOrder(event);
    else
        root.dispatchPostOrder(event);
    if (event == Init)
        collectLuaGarbage();
}

void FEScreen::input(f32 now) {
    const FEControl::Entered entered(root);
    inputList.process(now);
}

bool FEScreen::transitionStep(f32 elapsed) {
    const Faded faded(*this);
    const FEControl::Entered entered(root);
    return transitions.step(elapsed);
}

}  // namespace corvanta
