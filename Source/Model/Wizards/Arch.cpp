/*
 * Builds a wall with an opening that ends in an arch or, for small angles, in a straight lintel.
 * GetOpening gives the left half of the opening's upper edge as points with normals, and the right
 * half is mirrored from it. BuildPart makes the piers on both sides first and then one column of
 * wall above each piece of the edge. WallBuilder turns each outline into front, back and the faces
 * between. The outline is followed with the wall on the right, which decides where faces look.
 */
#include "Model/Wizards/Arch.h"

#include "Core/Types/Composite/Angles.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace Model::Wizards {

using Base::BodyModelBuilder;
using Core::Types::Composite::StoredDegree;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

const WizardClass Arch::Description{
    .type = Type::Arch,
    .typeValue = 0x200000,
    .create = [](Base::Project* project) -> std::unique_ptr<Wizard> {
        return std::make_unique<Arch>(project);
    },
    .name = U"Arch",
    .seed = 0x5B848D12,
    .isPartInKey = false,
    .fields = {WizardField::Number(U"OpeningWidth", &Arch::openingWidth),
               WizardField::Number(U"ExtraWidth", &Arch::extraWidth),
               WizardField::Number(U"OpeningHeight", &Arch::openingHeight),
               WizardField::Number(U"ExtraHeight", &Arch::extraHeight),
               WizardField::Number(U"ArchAngle", &Arch::archAngle),
               WizardField::Number(U"Depth", &Arch::depth),
               WizardField::Look(0, {.material = U"Material", .color = U"Color"})},
};

Arch::Arch(Base::Project* project) : Wizard(project, Description) {
    AddPart(part, WizardPart::OnlyPart, WizardPart::MaterialAssignable | WizardPart::MappingAdjustable);
}

namespace {

/// Where the opening ends, as seen from the front.
struct OpeningPoint {
    Vector2f position;
    Vector2f normal; ///< Into the opening.
};

/// Each quadrilateral of the front has its like on the back, and edges of the outline become faces between
/// them.
class WallBuilder {
public:
    WallBuilder(BodyModelBuilder& builder, float depth) : builder_(builder), half_(depth / 2) {}

    /// Clockwise, as seen from the front.
    void AddFaces(const Vector2f (&corners)[4]) {
        const auto& [a, b, c, d] = corners;
        builder_.AddFlatQuad({Front(a), Front(b), Front(c), Front(d)}, {{-1, 0, 0}, -1}, {a, b, c, d});
        const auto mirror = [](const Vector2f& point) { return Vector2f{-point.x, point.y}; };
        // The corners are taken in reverse, which makes them clockwise from behind. Their texture
        // coordinates have x negated, so that the pattern isn't mirrored there.
        builder_.AddFlatQuad({Back(d), Back(c), Back(b), Back(a)}, {{1, 0, 0}, -1},
                             {mirror(d), mirror(c), mirror(b), mirror(a)});
    }

    /// The wall lies on the right of the way from one to the other.
    void AddRim(const Vector2f& from, const Vector2f& to) {
        const Vector2f way = to - from;
        // The way turned by a quarter to the left, thus out of the wall: going up, (0, 1) gives
        // (-1, 0). Its length doesn't matter, as normals are normalized later.
        const Vector2f normal{-way.y, way.x};
        AddRim({from, normal}, {to, normal});
    }
    void AddRim(const OpeningPoint& from, const OpeningPoint& to) {
        const auto widen = [](const Vector2f& vector) {
            return Vector3f{vector.x, vector.y, 0}.GetNormalized();
        };
        // Each end keeps its own normal, so neighbouring pieces of the arch that share a point are
        // shaded as one curve.
        const Vector3f first = widen(from.normal);
        const Vector3f second = widen(to.normal);
        const Vector3f back = widen(from.position - to.position);
        const float length = (Front(to.position) - Front(from.position)).GetLength();
        builder_.AddQuad({Front(from.position), Back(from.position), Back(to.position), Front(to.position)},
                         {first, first, second, second}, {{back, -1}, {back, -1}, {back, -1}, {back, -1}},
                         {{0, 0}, {0, 2 * half_}, {length, 2 * half_}, {length, 0}});
    }

private:
    Vector3f Front(const Vector2f& point) const { return {point.x, point.y, half_}; }
    Vector3f Back(const Vector2f& point) const { return {point.x, point.y, -half_}; }

    BodyModelBuilder& builder_;
    float half_;
};

/// From the left springing to the right one.
std::vector<OpeningPoint> GetOpening(float width, float height, float archAngle) {
    const float degrees = archAngle > 0 ? std::min(archAngle, 90.0f) : 0;
    // One segment for about 9 degrees, rounded: 90 gives 10 and 60 gives 7. Below 4.5 degrees
    // there are none, and the straight edge stays.
    const int segments = static_cast<int>(degrees / 9 + 0.5f);
    std::vector<OpeningPoint> left{{{-width, height}, {0, -1}}, {{0, height}, {0, -1}}};
    if (segments > 0) {
        left.clear();
        const float angle = degrees * StoredDegree;
        // The radius that lets an arc of this angle span from the side to the middle. For a width
        // of 1 and 90 degrees it is 1, a half circle in all; for 60 degrees it is 1 / (1 - 0.5) =
        // 2, and the arch has a point. If the rise exceeds the height, only y is compressed: with
        // a height of 0.5, the half circle becomes an ellipse that starts at the floor.
        const float scaleX = width / (1 - std::cos(angle));
        const float rise = std::min(height, scaleX * std::sin(angle));
        const float scaleY = rise / std::sin(angle);
        for (int i = 0; i <= segments; ++i) {
            const float t = angle * static_cast<float>(i) / static_cast<float>(segments);
            // The normal is at right angles to the stretched curve, so each coordinate has the
            // scale of the other.
            left.push_back({{(1 - std::cos(t)) * scaleX - width, height - rise + std::sin(t) * scaleY},
                            {std::cos(t) * scaleY, -std::sin(t) * scaleX}});
        }
        // Removes rounding errors, so that both halves meet exactly in the middle.
        left.back().position = {0, height};
    }
    return left;
}

OpeningPoint Mirror(const OpeningPoint& point) {
    return {{-point.position.x, point.position.y}, {-point.normal.x, point.normal.y}};
}

} // namespace

void Arch::BuildPart(const WizardPart&, BodyModelBuilder& builder) const {
    const std::vector<OpeningPoint> left =
        GetOpening(openingWidth.Get(), openingHeight.Get(), archAngle.Get());
    // The opening reaches this far to either side of the middle, so OpeningWidth is half of its
    // whole width.
    const float inside = -openingWidth.Get();
    const float outside = inside - extraWidth.Get();
    const float top = openingHeight.Get() + extraHeight.Get();
    const float springing = left.front().position.y;
    WallBuilder wall(builder, depth.Get());

    // Split at the springing, so that faces meet only at their corners.
    for (const auto& [low, high] : {Vector2f{0, springing}, Vector2f{springing, top}}) {
        // Happens when the arch starts at the floor, or when a straight opening has no wall above
        // it.
        if (low == high)
            continue;
        wall.AddFaces({{outside, low}, {outside, high}, {inside, high}, {inside, low}});
        wall.AddFaces({{-inside, low}, {-inside, high}, {-outside, high}, {-outside, low}});
        // The type is spelled out for the first point to choose between the two overloads.
        wall.AddRim(Vector2f{outside, low}, {outside, high});
        wall.AddRim(Vector2f{-outside, high}, {-outside, low});
    }
    for (const auto& [from, to] : {Vector2f{outside, inside}, Vector2f{-inside, -outside}}) {
        // Tops run to the right and undersides to the left, which keeps the wall on the right of
        // both.
        wall.AddRim(Vector2f{from, top}, {to, top});
        wall.AddRim(Vector2f{to, 0}, {from, 0});
    }
    // With an arch from the floor, these sides would have no length and thus no direction.
    if (springing != 0) {
        wall.AddRim(Vector2f{inside, springing}, {inside, 0});
        wall.AddRim(Vector2f{-inside, 0}, {-inside, springing});
    }

    for (size_t i = 0; i + 1 < left.size(); ++i) {
        const auto addColumn = [&](const OpeningPoint& from, const OpeningPoint& to) {
            const Vector2f above{from.position.x, top};
            const Vector2f aboveNext{to.position.x, top};
            wall.AddFaces({from.position, above, aboveNext, to.position});
            wall.AddRim(above, aboveNext);
            // From right to left, since the wall is above this edge.
            wall.AddRim(to, from);
        };
        addColumn(left[i], left[i + 1]);
        // Mirroring swaps left and right, so the points change places to keep the corners
        // clockwise.
        addColumn(Mirror(left[i + 1]), Mirror(left[i]));
    }
    // Comes last, when all faces are in the model.
    builder.GetModel().RefineEdges(CreaseAngle, false);
}

} // namespace Model::Wizards
