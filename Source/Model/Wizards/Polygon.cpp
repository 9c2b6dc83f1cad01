/*
 * Builds an upright prism from a closed outline. BuildPart places the outline half the extrusion
 * above or below the origin for the two flat parts, and hands the ring of walls to BuildSides.
 * AddToKey feeds the key with the same two values from which the mesh is made.
 */
#include "Model/Wizards/Polygon.h"

#include "Core/Types/Composite/Outline.h"
#include "Model/Wizards/FloorOutline.h"

#include <span>
#include <utility>

namespace Model::Wizards {

using Base::BodyModelBuilder;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Triangle;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

const WizardClass Polygon::Description{
    .type = Type::Polygon,
    .typeValue = 0x510000,
    .since = 2021000011,
    .create = [](Base::Project* project) -> std::unique_ptr<Wizard> {
        return std::make_unique<Polygon>(project);
    },
    .name = {},
    .seed = 0x9282BDA0,
    .isPartInKey = true,
    .fields = {WizardField::List(&Polygon::outline), WizardField::Number({}, &Polygon::extrusion),
               WizardField::Look(0, {}), WizardField::Look(1, {}), WizardField::Look(2, {})},
};

Polygon::Polygon(Base::Project* project) : Wizard(project, Description) {
    // HasMesh and BuildPart tell the parts apart by partId, so each is added under the id of its
    // own property.
    for (auto* const part : {&top, &bottom, &side})
        AddPart(*part, part->GetId(), WizardPart::MaterialAssignable | WizardPart::MappingAdjustable);
}

void Polygon::AddToKey(Base::MeshKey& key) const {
    const std::span<const Vector2f> points = outline.Get();
    // An empty outline has no first point to take an address from. Otherwise the points are read
    // as one run of floats, x and y by turns, so Vector2f must hold these two and nothing else.
    if (!points.empty())
        key.AddList({&points.front().x, 2 * points.size()});
    key.Add(extrusion.Get());
}

bool Polygon::HasMesh(const WizardPart& part) const {
    return part.partId == TopId || extrusion.Get() != 0;
}

void Polygon::BuildPart(const WizardPart& part, BodyModelBuilder& builder) const {
    if (part.partId == SideId) {
        BuildSides(builder);
        return;
    }
    const bool isTop = part.partId == TopId;
    builder.transform = true;
    // An extrusion of 0.5 puts the top at 0.25 and the bottom at -0.25.
    builder.pointMatrix = Matrix4f::CreateTranslation(0, (isTop ? 1.0f : -1.0f) * extrusion.Get() / 2, 0);
    AddFloorOutline(builder, outline.Get(), isTop);
}

void Polygon::BuildSides(BodyModelBuilder& builder) const {
    const Outline& points = outline.Get();
    // The sign of the area tells which way round the points were given.
    const bool isReversed = Core::Types::Composite::GetOutlineArea(points) < 0;
    const float height = extrusion.Get();
    const Vector3f up{0, height / 2, 0};
    float length = 0; // Along the ring.
    for (uint32_t i = 0; i < points.GetCount(); ++i) {
        const Vector2f& point = points[i];
        const Vector2f& next = points[(i + 1) % points.GetCount()];
        Vector3f from{point.x, 0, point.y};
        Vector3f to{next.x, 0, next.y};
        // The coordinate runs on from wall to wall, so a texture does not start again at the
        // corners: on a square of side 2, the first wall goes from 0 to -2 and the second from -2
        // to -4.
        float u = -length;
        length += (to - from).GetLength();
        float nextU = -length;
        if (isReversed) { // Else the wall would look inwards.
            std::swap(from, to);
            // The coordinates change places along with the ends, so each end keeps its own.
            std::swap(u, nextU);
        }
        const BodyModelBuilder::Tangent tangent{(from - to).GetNormalized(), 1};
        const BodyModelBuilder::Tangent tangents[] = {tangent, tangent, tangent};
        Triangle upper{{from + up, to + up, to - up}, {}};
        upper.SetFaceNormal();
        builder.AddTriangle(upper, {{u, height}, {nextU, height}, {nextU, 0}}, 0, tangents);
        Triangle lower{{to - up, from - up, from + up}, {}};
        lower.SetFaceNormal();
        builder.AddTriangle(lower, {{nextU, 0}, {u, 0}, {u, height}}, 2, tangents);
    }
}

} // namespace Model::Wizards
