#include "sample/gen/scenery/scene.h"

#include <algorithm>

#include "sample/gen/common/side_by_side.h"

namespace corvanta::samplegen::park {

Material Scene::named(const Row& row, const std::string& column) const {
    const auto look = std::ranges::find(looks, row[column], &Look::name);
    if (look == looks.end())
        row.fail("no look is called '" + row[column] + "'");
    return Material(look - looks.begin());
}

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
