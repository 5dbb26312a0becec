#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "render/scene/scene_object.h"

namespace corvanta {

// Scene objects that end together, the newest first.
class SceneGroup {
public:
    SceneGroup() = default;
    ~SceneGroup() { Clear(); }
    SceneGroup(const SceneGroup&) = delete;
    SceneGroup& operator=(const SceneGroup&) = delete;

    template <class Object, class... Arguments>
    Object& Make(Arguments&&... arguments) {
        objects.push_back(std::make_unique<Object>(std::forward<Arguments>(arguments)...));
        return static_cast<Object&>(*objects.back());
    }
    void Clear() {
        while (!objects.empty())
            objects.pop_back();
    }

private:
    std::vector<std::unique_ptr<SceneObject>> objects;
};

}  // namespace corvanta
