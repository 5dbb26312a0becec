#include "frontend/graph/fe_control.h"

#include "frontend/graph/definition_file.h"
#include "render/display.h"

namespace corvanta {

FEControl::FEControl(FEScript& screenScript)
    : script(screenScript), region{0, 0, f32(Display::width), f32(Display::height)} {
    events.fill(FEScript::noFunction);
}

void FEControl::buildChildren(Strings& lines, StringRef file) {
    for (Strings& definition : takeList(lines, "children", "child")) {
        FEControl& child = children.emplace_back(script);
        child.path = path;
        child.path.push_back(script.ref(takeText(definition, "name")));
        for (Strings& event : takeList(definition, "eventlist", "event"))
            if (const auto number = findKnownName(screenEventNames, takeText(event, "type"), file, "event"))
                child.events[*number] = script.ref(takeText(event, "function"));
        child.buildChildren(definition, file);
    }
}

void FEControl::dispatchPreOrder(ScreenEvent event) {
    const Entered entered(*this);
    script.callPath(path, events[size_t(event)]);
    for (FEControl& child : children)
        child.dispatchPreOrder(event);
}

void FEControl::dispatchPostOrder(ScreenEvent event) {
    const Entered entered(*this);
    for (FEControl& child : children)
        child.dispatchPostOrder(event);
    script.callPath(path, events[size_t(event)]);
}

}  // namespace corvanta
