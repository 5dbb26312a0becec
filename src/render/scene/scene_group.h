#pragma once

#include <algorithm>
#include <memory>
#include <utility>
#include <vector>

#include "render/scene/scene_object.h"

namespace corvanta {

// Scene objects that are destroyed together, the newest first.
class SceneGroup {
public:
    SceneGroup() = default;
    ~SceneGroup() { Clear(); }
    SceneGroup(const SceneGroup&) = delete;
    SceneGroup& operator=(const SceneGroup&) = delete;

    template <class Object, class... Arguments>
    Object& Make(Arguments&&... arguments) {
        objects.push_back(std::make_unique<Object>(std::forward<Arguments>(arguments)...));
        objects.back()->ownerGroup = this;
        return static_cast<Object&>(*objects.back());
    }
    void End(const SceneObject& object) {
        const auto owned = std::ranges::find(objects, &object, &std::unique_ptr<SceneObject>::get);
        const std::unique_ptr<SceneObject> last = std::move(*owned);
        objects.erase(owned);
    }
    void Clear() {
        while (!objects.empty())
            objects.pop_back();
    }

private:
    std::vector<std::unique_ptr<SceneObject>> objects;
};

}  // namespace corvanta
