#pragma once

#include <array>
#include <vector>

#include "cars/meshes/car_batch_renderer.h"
#include "cars/meshes/car_mesh_instance.h"

namespace corvanta {

struct SceneView;

// Draws the pieces of all cars together, in batches that are sorted by texture.
class CarGraphicsManager {
public:
    static CarGraphicsManager& Get();
    void Init();

    void AddDrawSet(CarDrawSet* set);
    void RemoveDrawSet(CarDrawSet* set);  // does nothing if it isn't there
    bool Contains(const CarDrawSet* set) const;

    // Makes the batches, without which nothing is drawn. They have room for the worst frame of the sets that
    // are registered now, and for `spareCopies` further copies of any one set.
    void SetupCars(int spareCopies = 0);
    void ReleaseCars() { batches = std::vector<CarBatch>(); }

    void Draw(SceneView* view);  // its viewport is the current one

    std::span<const CarBatch> Batches() const { return batches; }

    // The picture that paint and visors reflect.
    Texture* MirroredPicture() const { return dynamicEnvMap ? dynamicEnvMap : envMap; }
    Texture* envMap = nullptr;         // the sky
    Texture* dynamicEnvMap = nullptr;  // the surroundings as they are now, while there is such a picture
    v4f altEyePosition;                // the eye for reflections on a car that is seen from inside

private:
    template <class Visit>
    void ForEachInstance(Visit visit) const;
    void DrawList(CarModelRole role, const SceneView& view);

    std::array<std::vector<CarDrawSet*>, carModelRoles> drawLists;
    std::vector<CarBatch> batches;
    CarBatchRenderer renderer;
};

}  // namespace corvanta
