#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Mesh.h"
#include "Model/Base/Bodies/BodyModel.h"

#include <cstdint>

namespace Model::Base {

/// Puts a mesh together from simple shapes. All generated scenery goes through it.
///
///     BodyModelBuilder builder;
///     builder.AddBox({2, 3, 4});
///     body->model.Set(StoredBodyModel::Share(builder.Finish(), project->bodyModelStore.Get()), false);
///
/// Keys of stored meshes are made of the bits of the floats. So the order of operations in here must not
/// change.
class BodyModelBuilder {
public:
    using Vector2f = BodyModel::Vector2f;
    using Vector3f = BodyModel::Vector3f;
    using Triangle = Core::Types::Composite::Triangle;
    using Tangent = BodyModel::Tangent;
    using EdgeBits = BodyModel::EdgeBits;

    BodyModelBuilder() = default;
    /// Goes on with a copy: `BodyModel::Clone` or `BodyModel::CopyGeometry`.
    explicit BodyModelBuilder(Core::Types::Ref<BodyModel> copy) : model_(std::move(copy)) {}

    // Where the next shapes go. A matrix that mirrors turns the triangles round, so that outside stays
    // outside.

    bool transform = false; ///< Without it the matrices do nothing.
    Core::Types::Composite::Matrix4f pointMatrix;
    /// For normals and tangents. They aren't normalised afterwards, so give one without a scale.
    Core::Types::Composite::Matrix4f normalMatrix;

    // Triangles

    /// Counter-clockwise as seen from the visible side.
    void AddTriangle(const Triangle& triangle, const Vector2f (&textureCoordinates)[3], EdgeBits edges,
                     const Tangent* tangents = nullptr);
    /// The same order of corners. Here the normals go through the point matrix and are normalised.
    void AddTexturedTriangle(const BodyModel::TexturedTriangle& triangle);
    /// A triangle of an outline in the plan (x and z), which faces up or down.
    void AddPlanarTriangle(const Vector2f (&points)[3], EdgeBits edges, bool upperSide);
    /// Around the origin, facing up: from -width / 2 to width / 2, and the same along z.
    void AddRectangle(float width, float depth);
    /// Without outlines.
    void AddTriangleList(const Core::Types::Composite::Mesh& mesh);
    /// The triangles alone, without blocks, images, tangents, weights and lines.
    void AddBodyModel(const BodyModel& model);

    // Quadrilaterals: clockwise as seen from the visible side. Tangents are stored negated.

    void AddQuad(const Vector3f (&positions)[4], const Vector3f (&normals)[4], const Tangent (&tangents)[4],
                 const Vector2f (&textureCoordinates)[4]);
    /// The normals are stored negated, too.
    void AddQuadWithNormals(const Vector3f (&positions)[4], const Vector3f (&normals)[4],
                            const Tangent& tangent, const Vector2f (&textureCoordinates)[4]);
    void AddFlatQuad(const Vector3f (&positions)[4], const Tangent& tangent,
                     const Vector2f (&textureCoordinates)[4]);
    /// A grid of cells between a corner and two edges, with outlines between the cells. Seen from its visible
    /// side, b turns counter-clockwise into a.
    void AddSubdividedQuad(const Vector3f& origin, const Vector3f& a, const Vector3f& b, uint32_t countAlongB,
                           uint32_t countAlongA);

    // Solids

    /// Around the origin. A size of 0 leaves a single face.
    void AddBox(const Vector3f& size);

    /// A cylinder, cone or half-open tube between two points. Angles are in degrees.
    struct Cylinder {
        Vector3f start{};
        Vector3f end{};
        float startDiameter = 0;
        float endDiameter = 0;
        float openFraction = 0; ///< Of the circle: 0.5 makes a gutter.
        float flattening = 0;   ///< The second axis is (1 - flattening) times the diameter.
        bool noStartCap = false;
        bool noEndCap = false;
        bool hideStartRingEdges = false;
        bool hideEndRingEdges = false;
        uint32_t segmentCount = 0;
        float startCutAngle = 0;
        float endCutAngle = 0;
        float rollAngle = 0;
        bool closeOpenSides = false;
    };
    void AddCylinder(const Cylinder& cylinder);

    // Of trusses

    void SetCenterPoint(const Vector3f& point) { model_->centrePoint = point; }
    void AddGuideLine(const Vector3f& start, const Vector3f& end) { model_->guideLines.Add({start, end}); }
    void AddChordSegment(const Vector3f& start, const Vector3f& end) {
        model_->chordSegments.Add({start, end});
    }

    /// What was built so far, for those who refine its edges or add lines.
    BodyModel& GetModel() { return *model_; }
    /// Hands the finished model out, and begins an empty one.
    Core::Types::Ref<const BodyModel> Finish(bool dropTangents = false);

private:
    Core::Types::Ref<BodyModel> model_ = Core::Types::MakeRef<BodyModel>();
};

} // namespace Model::Base
