#pragma once

namespace corvanta {

// The meshes of all cars and their liveries. None load yet.
class CarMeshCatalogue {
public:
    static CarMeshCatalogue& Get() {
        static CarMeshCatalogue catalogue;
        return catalogue;
    }
    void Init() {}
    void LoadCarMeshes(int /*group*/) {}
};

}  // namespace corvanta
