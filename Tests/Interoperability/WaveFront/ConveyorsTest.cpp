/*
 * Checks what three importers make of the same small model: a mesh, the shapes of a plot symbol
 * and a laser image. The model mixes faces, lines and a group on purpose, since each importer
 * picks different statements and the order of the results matters. Each test also tells an absent
 * model, which gives null, from one that is there.
 */
#include "Interoperability/WaveFront/LaserImageImporter.h"
#include "Interoperability/WaveFront/MeshImporter.h"
#include "Interoperability/WaveFront/PlotSymbolImporter.h"
#include "TestPack.h"

#include <gtest/gtest.h>

#include <string>

using namespace Interoperability::WaveFront;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

namespace {

class WaveFrontConveyors : public testing::Test {
private:
    // The points are the corners of a unit square at height 9, which makes a wrongly used y
    // coordinate stand out. The importers are given only names, and the tests never touch the pack
    // itself.
    const TestPack pack_{{{"Empty.obj", ""},
                          {"Model.obj", "v 0 9 0\nv 1 9 0\nv 1 9 -1\nv 0 9 -1\nvn 0 1 0\n"
                                        "f 1 2 3\n"
                                        "l 1 2 3\n"
                                        "g next\n"
                                        "l 3 4\n"
                                        "f 1//1 2//1 3//1 4//1\n"
                                        "l 4 1\n"
                                        "l 2 1\n"}}};
};

} // namespace

TEST_F(WaveFrontConveyors, MeshHasTheFaces) {
    const auto mesh = MeshImporter::ImportMesh(U"Model.obj");
    // The triangle and the two halves of the square. Lines add nothing.
    ASSERT_EQ(mesh->triangles.GetCount(), 3u);
    const Vector3f a{0, 9, 0}, b{1, 9, 0}, c{1, 9, -1}, d{0, 9, -1}, up{0, 1, 0}, none;
    // The square 1 2 3 4 is split along 1-3 into 1 2 3 and 1 3 4. The first face names no normals,
    // so its corners are compared with a default vector.
    const Vector3f expected[][6] = {
        {a, b, c, none, none, none}, {a, b, c, up, up, up}, {a, c, d, up, up, up}};
    for (uint32_t i = 0; i < 3; ++i) {
        for (int corner = 0; corner < 3; ++corner) {
            EXPECT_EQ(mesh->triangles[i].positions[corner], expected[i][corner]);
            EXPECT_EQ(mesh->triangles[i].normals[corner], expected[i][3 + corner]);
        }
    }
    EXPECT_TRUE(MeshImporter::ImportMesh(U"Empty.obj"));
    EXPECT_FALSE(MeshImporter::ImportMesh(U"None.obj"));
}

TEST_F(WaveFrontConveyors, PlotSymbolHasFacesAndLines) {
    const auto shapes = PlotSymbolImporter::ImportShapes(U"Model.obj");
    // Two faces and five lines, in the order of the file: "l 1 2 3" gives two lines, and the
    // square stays one shape of four points. The height is dropped, so x and z remain.
    ASSERT_EQ(shapes->size(), 7u);
    using Points = decltype(PlotSymbolImporter::Shape::points);
    const Vector2f a{0, 0}, b{1, 0}, c{1, -1}, d{0, -1};
    EXPECT_EQ((*shapes)[0].type, 0u);
    EXPECT_EQ((*shapes)[0].points, (Points{a, b, c}));
    EXPECT_EQ((*shapes)[1].type, 1u);
    EXPECT_EQ((*shapes)[1].points, (Points{a, b}));
    EXPECT_EQ((*shapes)[4].points, (Points{a, b, c, d}));
    EXPECT_FALSE(PlotSymbolImporter::ImportShapes(U"None.obj"));
}

TEST_F(WaveFrontConveyors, LaserImageMovesDarkBetweenChains) {
    const auto image = LaserImageImporter::ImportLaserImage(U"Model.obj", 0xFF102030);
    std::string path;
    for (const auto& point : image->GetPoints()) {
        const bool isLit = point.red == 0x10 && point.green == 0x20 && point.blue == 0x30;
        EXPECT_TRUE(isLit || point.red + point.green + point.blue == 0);
        path += isLit ? "-" : " ";
        path += std::to_string(static_cast<int>(point.x)) + std::to_string(static_cast<int>(point.y));
    }
    // Each point is a mark, "-" for lit and a space for dark, followed by x and the negated z. "l
    // 1 2 3" becomes a dark move to 00 and lit ones to 10 and 11. The next line starts at 11 as
    // well and still gets its own dark point. Faces leave no trace.
    EXPECT_EQ(path, " 00-10-11 11-01 01-00 10-00");
    EXPECT_EQ(LaserImageImporter::ImportLaserImage(U"Empty.obj", 0xFFFFFFFF)->GetPoints().size(), 0u);
    EXPECT_FALSE(LaserImageImporter::ImportLaserImage(U"None.obj", 0xFFFFFFFF));
}
