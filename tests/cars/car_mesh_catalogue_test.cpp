#include "cars/meshes/car_mesh_catalogue.h"

#include "models/resource_cache.h"
#include "render/textures/texture.h"
#include "tests/cars/car_field_test.h"
#include "tests/support/console.h"
#include "tests/support/text_files.h"

namespace corvanta {
namespace {

class Catalogue : public CarFieldTest {
protected:
    bool shows(StringRef mesh, StringRef texture) {
        const MeshEntry* const entry = catalogue.FindMesh(mesh.hash());
        const Texture* const cached = ResourceCache::FindByName(texture);
        return entry && cached && !entry->model->FindPartsByTexture(cached).empty();
    }

    CarMeshCatalogue& catalogue = CarMeshCatalogue::Get();
};

TEST_F(Catalogue, ACarGoesWithAllItsVariantsAndTexturesByEitherName) {
    for (const char* name : {"cars/corrin/corrin", "CORRIN"}) {
        SCOPED_TRACE(name);
        ASSERT_TRUE(catalogue.LoadCar("cars/corrin/corrin"));
        EXPECT_TRUE(catalogue.IsCarLoaded(hashOf(name)));
        EXPECT_TRUE(shows("cars/corrin/corrin.nose.officialdriver2", "cars/corrin/livery2.mip"));
        EXPECT_NEAR(catalogue.FindMesh(hashOf("cars/corrin/corrin.rwing.unbranded"))->position.z, -1.75,
                    0.05);

        EXPECT_TRUE(catalogue.UnloadCars(hashOf(name)));
        EXPECT_FALSE(catalogue.IsCarLoaded(hashOf(name)));
        for (const char* suffix : {"", ".nose", ".officialdriver1", ".nose.unbranded"})
            EXPECT_FALSE(catalogue.FindMesh(hashStrings("cars/corrin/corrin", suffix))) << suffix;
        EXPECT_FALSE(ResourceCache::FindByName("cars/corrin/livery2.mip"));
        EXPECT_FALSE(catalogue.UnloadCars(hashOf(name)));
    }
}

TEST_F(Catalogue, ALoaderUnloadsOnlyWhatItHasLoaded) {
    {
        CarMeshLoader loader;
        for (const char* car :
             {"cars/isenby/isenby", "cars/isenby/isenby", "cars/studio/studio", "no/record"})
            loader.Load(car);
        EXPECT_TRUE(catalogue.IsCarLoaded(hashOf("isenby")));
    }
    EXPECT_FALSE(catalogue.IsCarLoaded(hashOf("isenby")));
    EXPECT_TRUE(catalogue.IsCarLoaded(hashOf("cars/studio/studio")));
    EXPECT_TRUE(catalogue.IsCarLoaded(hashOf("cars/wheels/wheels")));
}

TEST_F(Catalogue, AGroupLeavesAndComesBackWithWhatIsBlendedOverTreads) {
    EXPECT_FALSE(catalogue.LoadCarMeshes(7));
    EXPECT_FALSE(catalogue.UnloadCarMeshes(7));
    EXPECT_TRUE(catalogue.UnloadCarMeshes(0));
    EXPECT_FALSE(catalogue.IsCarLoaded(hashOf("wheels")));
    EXPECT_FALSE(catalogue.dirtTexture);

    EXPECT_TRUE(catalogue.LoadCarMeshes(0));
    EXPECT_TRUE(catalogue.dirtTexture);
    EXPECT_EQ(ResourceCache::FindByName("sourceimages/tyre_tred_wet.mip")->flags, TreadMark);
}

TEST_F(Catalogue, OddFilesGiveWhatTheyCan) {
    catalogue.UnloadCarMeshes(0);
    const TextFiles files{{"Cars/CarMeshes.xml", R"(
<carmesh x="cars/gone/gone">
<WHEELS>cars/wheels/wheels</WHEELS>
<6wheeler>TRUE</6wheeler>
</carmesh>
<CarMesh name="other">
<6wheeler>yes</6wheeler>
</CarMesh>
<MeshGroup id="3">
<MeshGroupMember>nobody</MeshGroupMember>
<MeshGroupMember>cars/gone/gone</MeshGroupMember>
<MeshGroupMember>cars/wheels/wheels</MeshGroupMember>
</MeshGroup>)"},
                          {"Cars/TextureSwapTable.xml", R"(
<SwapSet name="cars/wheels/wheels">
<TexSwap name="blur1">
<Texture>cars/wheels/rim01.mip</Texture>
</TexSwap>
<TexSwap source="true">
<Texture>sourceimages/Alloy_standard_128.mip</Texture>
<Texture>cars/wheels/wall000.mip</Texture>
</TexSwap>
</SwapSet>)"}};
    catalogue.Init();
    EXPECT_TRUE(catalogue.FindCarMesh(hashOf("cars/gone/gone"))->sixWheeler);
    EXPECT_FALSE(catalogue.FindCarMesh(hashOf("other"))->sixWheeler);

    EXPECT_EQ(printed([&] { catalogue.LoadCarMeshes(3); }),
              "Cars/CarMeshes.xml: group 3 names the unknown car nobody\ncars/gone/gone.wad is missing\n");
    EXPECT_FALSE(catalogue.IsCarLoaded(hashOf("cars/gone/gone")));

    // The short swap pairs what it has, and a wheel falls back to its blur and then to itself.
    EXPECT_TRUE(shows("cars/wheels/wheels.fr.blur1", "cars/wheels/rim01.mip"));
    EXPECT_TRUE(shows("cars/wheels/wheels.fr.blur1", "cars/wheels/wall000.mip"));
    const HString wheels = hashOf("cars/wheels/wheels");
    EXPECT_EQ(catalogue.FindWheelMesh(wheels, 1, 4, 2, 1),
              catalogue.FindMesh(hashOf("cars/wheels/wheels.fr.blur1")));
    EXPECT_EQ(catalogue.FindWheelMesh(wheels, 1, 0, 0, 2),
              catalogue.FindMesh(hashOf("cars/wheels/wheels.fr")));
    EXPECT_FALSE(catalogue.FindWheelMesh(hashOf("other"), 1, 0, 0, 0));
}

}  // namespace
}  // namespace corvanta
