/*
 * Checks what a Body derives from its model, its scale and a given matrix: bounds, emitted lines
 * and triangles, copies for another project and bodies cut from one polygon block. The fixture
 * owns a project and a body in it. Tests hand the body a mesh through a StoredBodyModel handle and
 * set the scale apart from it, and the results have to follow whatever is set at the time of the
 * call.
 */
#include "Model/Base/Bodies/Body.h"

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Bodies/GeometrySink.h"
#include "Model/Base/Project/Project.h"

#include <gtest/gtest.h>

namespace Model::Base {
namespace {

using Core::Types::MakeRef;
using Core::Types::Ref;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Triangle;
using Core::Types::Composite::Vector3f;

class BodyTest : public testing::Test {
protected:
    void SetBox(const Vector3f& size) {
        BodyModelBuilder builder;
        builder.AddBox(size);
        body.model.Set(StoredBodyModel::Share(builder.Finish(), project->bodyModelStore.Get()), false);
    }

    const std::unique_ptr<Project> project = Project::Create();
    // Built from the project's pointer, so it has to be declared after the project, which also
    // makes it go first.
    Body body{project.get()};
};

TEST_F(BodyTest, HasBounds) {
    EXPECT_FALSE(body.GetBounds({}).valid);
    SetBox({2, 4, 6});
    // acos(0) is a quarter turn in radians, so the X half of 1 and the Z half of 3 change places
    // in the bounds.
    const Matrix4f quarterTurn = Matrix4f::CreateRotationY(std::acos(0.0f));
    const auto expectBounds = [this](const Matrix4f& matrix, const Vector3f& minimum,
                                     const Vector3f& maximum) {
        const Extent bounds = body.GetBounds(matrix);
        EXPECT_TRUE(bounds.valid);
        EXPECT_LT((bounds.minimum - minimum).GetLength() + (bounds.maximum - maximum).GetLength(), 1e-5f)
            << bounds.minimum.x << " " << bounds.minimum.y << " " << bounds.minimum.z;
    };
    // More transformations than are kept, in and out of order, moved and not.
    for (int round = 0; round < 3; ++round) {
        const auto offset = static_cast<float>(round);
        expectBounds(Matrix4f::CreateTranslation(offset, 0, 0), {offset - 1, -2, -3}, {offset + 1, 2, 3});
        expectBounds(quarterTurn * Matrix4f::CreateTranslation(0, offset, 0), {-3, offset - 2, -1},
                     {3, offset + 2, 1});
        // The factor runs up to 7, 11 and 15 in the three rounds. It stretches X, while the last
        // row of the matrix shifts Z by the offset.
        for (float factor = 1; factor < 8 + 4 * offset; ++factor)
            expectBounds({{factor, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 0, 0, offset, 1}},
                         {-factor, -2, offset - 3}, {factor, 2, offset + 3});
    }
    // The scale comes before the matrix: halves of 1, 2, 3 become 0.5, 1, 1.5 around X = 5. Bounds
    // from the former scale mustn't come back.
    body.scale.Set(0.5f, false);
    expectBounds(Matrix4f::CreateTranslation(5, 0, 0), {4.5f, -1, -1.5f}, {5.5f, 1, 1.5f});
    SetBox({2, 2, 2});
    expectBounds({}, {-0.5f, -0.5f, -0.5f}, {0.5f, 0.5f, 0.5f});

    const auto lines = MakeRef<BodyModel>();
    // Without triangles the bounds come from the ends of the line, halved by the scale that is
    // still set.
    lines->lines.Add({{0, 0, 0}, {2, 4, 6}, 0});
    body.model.Set(StoredBodyModel::Share(lines, nullptr), false);
    expectBounds({}, {}, {1, 2, 3});
}

TEST_F(BodyTest, EmitsItsGeometry) {
    struct Sink : GeometrySink {
        void AddLine(const Vector3f&, const Vector3f& end) override { lineEnd = end; }
        void AddTriangle(const Triangle& triangle, uint8_t bits) override {
            last = triangle;
            edges = bits;
        }
        Vector3f lineEnd;
        Triangle last;
        uint8_t edges = 0;
    };
    const auto model = MakeRef<BodyModel>();
    model->AddTriangle({{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {{1, 0, 0}, {1, 0, 0}, {1, 0, 0}}}, {}, 5);
    model->lines.Add({{}, {0, 0, 1}, 0});
    Sink sink;
    // A body without a model emits nothing, so the sink keeps its initial 0.
    body.EmitGeometry({}, sink);
    EXPECT_EQ(sink.edges, 0);
    body.model.Set(StoredBodyModel::Share(model, nullptr), false);
    body.scale.Set(2, false);
    body.EmitGeometry(Matrix4f::CreateTranslation(1, 0, 0), sink);
    EXPECT_EQ(sink.lineEnd, (Vector3f{1, 0, 2}));
    // The corner at X = 1 is scaled first and moved then: 1 * 2 + 1 = 3. The other order would
    // give 4.
    EXPECT_EQ(sink.last.positions[1], (Vector3f{3, 0, 0}));
    EXPECT_EQ(sink.last.normals[1], (Vector3f{0, 0, 1})) << "of its plane, not the model's";
    EXPECT_EQ(sink.edges, 5);
}

TEST_F(BodyTest, IsCopiedAndTakenApart) {
    SetBox({1, 1, 1});
    body.scale.Set(3, false);
    const auto target = Project::Create();
    const auto copy = body.Clone(target.get());
    EXPECT_EQ(copy->scale.Get(), 3);
    EXPECT_EQ(copy->model.Get()->GetHash(), body.model.Get()->GetHash());
    // The copy's mesh is entered in the store of the target project.
    EXPECT_EQ(target->bodyModelStore->GetCount(), 1);

    // The box is a single block with all of its 12 triangles, two for each side. An index past the
    // last block gives a body without a model.
    const auto part = body.ExtractPolygonBlock(project.get(), 0);
    EXPECT_EQ(part->scale.Get(), 3);
    EXPECT_EQ(part->model.Get()->GetModel().GetFaceCount(), 12);
    EXPECT_FALSE(body.ExtractPolygonBlock(project.get(), 1)->model.Get());
}

} // namespace
} // namespace Model::Base
