/*
 * Gives a snapper its shape, bounds and record according to its type. Both handles exist for every
 * type, but only lines show them to visitors and take their bounds from them; rings work out their
 * points from radius, angle and sections. Changes of layer and scene membership are passed on to
 * the handles. The record differs by type and version, and Serialize and Deserialize have to take
 * the same steps in the same order.
 */
#include "Model/Base/Scenery/Snapper.h"

#include "Core/SuperFastHash.h"
#include "Core/Types/Composite/Angles.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Project/Visitor.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>
#include <cmath>

namespace Model::Base {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

namespace Since {
constexpr uint32_t Snappers = 2020000010;
constexpr uint32_t Match = 2020000012;
constexpr uint32_t Lines = 2022000001;
constexpr uint32_t Rings = 2024000023;
} // namespace Since

/// Of rings.
void ListRing(const auto& fields) {
    fields.Since(Since::Rings, &Snapper::radius, &Snapper::angle, &Snapper::sections);
}

} // namespace

Snapper::Snapper(Project* project) : Object(Kind::Snapper, OnPlots::Movable, project, TypeValue::Snapper) {
    // Made for every type, so that the methods below can use them without a check.
    firstHandle.Store(std::make_unique<SnapperHandle>(*this));
    secondHandle.Store(std::make_unique<SnapperHandle>(*this));
}

std::vector<Vector3f> Snapper::GetRingPoints() const {
    constexpr int32_t MostSections = 10'000;
    std::vector<Vector3f> points;
    const int32_t count = std::min(sections.Get(), MostSections);
    // The product is finite only if both factors are, so one test covers both.
    const bool isRing = snapperType == SnapperType::Ring && std::isfinite(radius.Get() * angle.Get());
    if (!isRing || count < 1)
        return points;
    const float step = angle.Get() * Core::Types::Composite::StoredDegree / static_cast<float>(count);
    // There is one point more than sections, starting towards -z and turning towards +x. Radius 4,
    // 90 degrees and 2 sections give (0, 0, -4), about (2.83, 0, -2.83) and (4, 0, 0). At 360
    // degrees the last point falls on the first.
    for (int32_t i = 0; i <= count; ++i) {
        const float turn = static_cast<float>(i) * step;
        points.push_back(Vector3f{std::sin(turn), 0, -std::cos(turn)} * radius.Get());
    }
    return points;
}

uint32_t Snapper::GetMatchKey() const {
    const std::string text = match.Get().ToStdString();
    // Equal texts have equal keys, but as with any hash two different texts can share one. The
    // closing zero is hashed too, so leaving it out would change the keys.
    uint32_t key = Core::SuperFastHashSeed;
    Core::UpdateSuperFastHash(key, text.c_str(), static_cast<int32_t>(text.size() + 1)); // With its zero.
    return key;
}

void Snapper::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    Object::PropertyChanged(propertyId, flags);
    if (!IsAttached())
        return;
    if (propertyId == RadiusId || propertyId == AngleId || propertyId == SectionsId) {
        PropertyChanged(DrawingChanged, flags);
    } else if (propertyId == LayerId) {
        // Not recorded, because undoing the snapper's own layer comes through here and sets the
        // handles again.
        firstHandle->layer.Set(layer.Get(), false);
        secondHandle->layer.Set(layer.Get(), false);
    } else if (propertyId == SceneMembershipChanged) {
        firstHandle->PropertyChanged(propertyId, flags);
        secondHandle->PropertyChanged(propertyId, flags);
    }
}

std::unique_ptr<Object> Snapper::Clone(Project& project) const {
    auto clone = std::make_unique<Snapper>(&project);
    clone->CopyFrom(*this, CopyContent | CopyState);
    return clone;
}

void Snapper::CopyFrom(const Object& source, uint32_t flags) {
    const DocumentWriteTransactionLock transaction(GetDocument());
    Object::CopyFrom(source, flags);
    if (source.GetKind() != Kind::Snapper)
        return;
    const auto& snapper = static_cast<const Snapper&>(source);
    if (flags & CopyContent)
        snapperType = snapper.snapperType;
    firstHandle->CopyFrom(*snapper.firstHandle.Get(), flags);
    secondHandle->CopyFrom(*snapper.secondHandle.Get(), flags);
    const auto fields = SetFields(snapper, *this);
    ListRing(fields);
    fields(&Snapper::match);
}

void Snapper::VisitParts(Visitor& visitor) {
    if (snapperType != SnapperType::Line)
        return;
    visitor.VisitObject(*firstHandle.Get());
    visitor.VisitObject(*secondHandle.Get());
}

void Snapper::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitSnapper(*this);
}

void Snapper::AcceptParts(ProjectVisitor& visitor) {
    if (visitor.scope == ProjectVisitor::Scope::Nothing || snapperType != SnapperType::Line)
        return;
    firstHandle->Accept(visitor);
    secondHandle->Accept(visitor);
}

Extent Snapper::GetBounds(const BoundsRequest& request) const {
    Extent bounds;
    if (snapperType == SnapperType::Line) {
        BoundsRequest points = request;
        points.handlesAsPoints = true;
        bounds.Include(firstHandle->GetBounds(points));
        bounds.Include(secondHandle->GetBounds(points));
        return bounds;
    }
    // Types are compared by their order, so one added after Ring has to be let through here.
    if (snapperType > SnapperType::Ring) // Of a newer program.
        return bounds;
    const Matrix4f place = GetTransformation() * request.matrix;
    // Comes before the Include calls because it replaces the bounds. In modes other than World and
    // Plot the marker adds nothing, and only the points of a ring count.
    if (request.mode == BoundsMode::World)
        bounds = SnapperHandle::GetMarkerBounds(place, request.style);
    else if (request.mode == BoundsMode::Plot)
        bounds.Include(place.GetTranslation());
    if (snapperType == SnapperType::Direction && request.mode == BoundsMode::World) {
        bounds.Include(place.TransformPoint({-0.5f, 0, 0}));
        bounds.Include(place.TransformPoint({0, 0.2f, 0}));
    }
    for (const Vector3f& point : GetRingPoints())
        bounds.Include(place.TransformPoint(point));
    return bounds;
}

// Records

bool Snapper::CanSerialize(const ProjectSerializationContext& context) const {
    // Each type needs the version that brought it; unknown types fall under the oldest rule.
    switch (snapperType) {
    case SnapperType::Line:
        return context.version >= Since::Lines;
    case SnapperType::Ring:
        return context.version >= Since::Rings;
    default:
        return context.version >= Since::Snappers;
    }
}

void Snapper::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    // Writes not even the kind, so whoever counts the objects of a record has to ask CanSerialize
    // first.
    if (!CanSerialize(context))
        return;
    SerializeKind(context, writer);
    SerializeFields(context, writer);
    writer.Write<SnapperType>(snapperType);
    // From this version on the handles are written for every type, not just for lines. After the
    // common fields, version 2020000010 has only the type, 2020000012 adds the match text, and
    // 2022000001 puts the handles between them.
    if (context.version >= Since::Lines) {
        firstHandle->Serialize(context, writer);
        secondHandle->Serialize(context, writer);
    }
    const auto fields = WriteFields(context, writer, *this);
    if (snapperType == SnapperType::Ring)
        ListRing(fields);
    fields.Since(Since::Match, &Snapper::match);
}

std::unique_ptr<Object> Snapper::Deserialize(ProjectDeserializationContext& context,
                                             Core::IO::StreamReader& reader, Project& project) {
    auto snapper = std::make_unique<Snapper>(&project);
    snapper->DeserializeFields(context, reader);
    snapper->snapperType = reader.Read<SnapperType>();
    if (context.version >= Since::Lines) {
        for (SnapperHandle* const handle : {snapper->firstHandle.Get(), snapper->secondHandle.Get()}) {
            handle->Deserialize(context, reader);
            // PropertyChanged passes the layer on only once the snapper is attached, so it is done
            // by hand here.
            handle->layer.Set(snapper->layer.Get(), false);
        }
    }
    const auto fields = ReadFields(context, reader, *snapper);
    if (snapper->snapperType == SnapperType::Ring)
        ListRing(fields);
    fields.Since(Since::Match, &Snapper::match);
    return CompleteRecord<Object>(context, reader, std::move(snapper));
}

} // namespace Model::Base
