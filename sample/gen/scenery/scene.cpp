#include "sample/gen/scenery/scene.h"

#include "sample/gen/common/side_by_side.h"

namespace corvanta::samplegen::park {

void Scene::paintLooks() {
    std::vector<bool> isShown(looks.size());
    for (const Face& face : faces)
        isShown[size_t(face.material)] = true;
    sideBySide(looks.size(), [&](size_t i) {
        if (isShown[i])
            looks[i].picture = looks[i].paint();
    });
}

}  // namespace corvanta::samplegen::park
