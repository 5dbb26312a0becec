#pragma once

#include <array>
#include <vector>

#include "core/text/strings.h"
#include "frontend/graph/fe_script.h"
#include "ui/widgets/fe_view.h"

namespace corvanta {

enum class ScreenEvent { Render, Update, Init, Terminate, Activate, Deactivate, Focus, Defocus };
constexpr StringRef screenEventNames[] = {"render",   "update",     "init",  "terminate",
                                          "activate", "deactivate", "focus", "defocus"};

// A table of a screen's script, whose functions handle the screen's events. They draw with the control's own
// render state and in its own region, which encloses those of its children.
class FEControl {
public:
    // While this lives, the control's render state and region are the view's.
    class Entered {
    public:
        explicit Entered(FEControl& control) : state(control.renderState) {
            FEView::get()->pushRegion(&control.region);
        }
        ~Entered() { FEView::get()->popRegion(); }

    private:
        const FEStateScope state;
    };

    explicit FEControl(FEScript& screenScript);  // a root: it has no table and no handlers

    void buildChildren(Strings& lines, StringRef file);  // from the first element "children" of the lines

    void dispatchPreOrder(ScreenEvent event);   // to itself, then to its children
    void dispatchPostOrder(ScreenEvent event);  // to its children, then to itself

private:
    FEScript& script;
    std::vector<int> path;  // the names that lead from the script's globals to its table
    std::array<int, std::size(screenEventNames)> events;
    std::vector<FEControl> children;

    FERenderState renderState;
    FERegion region;
};

}  // namespace corvanta
