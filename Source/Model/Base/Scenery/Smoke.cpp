/*
 * Keeps a box of haze whose size is set by hand or fitted around the project, and whose density
 * and variation can follow the levels of a universe. A change of size comes through
 * PropertyChanged, which renews the mesh; Clone and Deserialize call UpdateMesh themselves. With
 * automatic size on, changes of the project's geometry lead back to FitToProject. Copying, writing
 * and reading share one list of fields.
 */
#include "Model/Base/Scenery/Smoke.h"

#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Base/Selection/ObjectVisitor.h"

#include <algorithm>
#include <cmath>

namespace Model::Base {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

namespace Since {
constexpr uint32_t EdgeSoftness = 230000022;
} // namespace Since

// The order here is the order in the record, so a new field goes last, with the version it came
// with.
void ListFields(const auto& fields) {
    fields(&Smoke::autoSize, &Smoke::width, &Smoke::height, &Smoke::depth, &Smoke::density,
           &Smoke::variation);
    fields.Since(Since::EdgeSoftness, &Smoke::edgeSoftness);
}

/// About one cell every 4 m, and every 40 m in a large volume.
StoredBodyModel::Mesh BuildBox(const Vector3f& size) {
    uint32_t counts[3];
    // A side of 10 m gets 2 cells and one below 4 m gets 1. Sides of 500, 20 and 8 m give 125, 5
    // and 2, and as one is above 100 they all shrink, to 12, 1 and 1.
    std::transform(&size.x, &size.x + 3, counts,
                   [](float length) { return std::max(1u, static_cast<uint32_t>(length / 4)); });
    auto& [x, y, z] = counts;
    if (std::max({x, y, z}) > 100) {
        for (uint32_t& count : counts)
            count = std::clamp(count / 10, 1u, 100u);
    }
    const Vector3f half = size * 0.5f;
    const Vector3f right{size.x, 0, 0}, up{0, size.y, 0}, front{0, 0, size.z}, back{0, 0, -size.z};
    BodyModelBuilder builder;
    // Opposite faces come in pairs. The first count divides the second edge and the second count
    // the first, so faces that meet have equal counts along their common edge.
    builder.AddSubdividedQuad({-half.x, -half.y, half.z}, up, right, x, y);
    builder.AddSubdividedQuad({-half.x, -half.y, -half.z}, up, right, x, y);
    builder.AddSubdividedQuad({-half.x, half.y, half.z}, back, right, x, z);
    builder.AddSubdividedQuad({-half.x, -half.y, half.z}, back, right, x, z);
    builder.AddSubdividedQuad({-half.x, -half.y, -half.z}, up, front, z, y);
    builder.AddSubdividedQuad({half.x, -half.y, -half.z}, up, front, z, y);
    return builder.Finish();
}

/// What is no size counts as none.
float GetLength(const DocumentProperty<float>& length) {
    return std::isfinite(length.Get()) ? std::max(length.Get(), 0.0f) : 0;
}

} // namespace

Smoke::Smoke(Project* project)
    : PatchedObject(Kind::Smoke, OnPlots::Fixed, project, TypeValue::Smoke, PatchId) {
    body.Store(std::make_unique<Body>(project));
    venue_.Store(project);
    UpdateMesh();
}

void Smoke::UpdateMesh() {
    const Vector3f size{GetLength(width), GetLength(height), GetLength(depth)};
    // Whatever BuildBox depends on has to be in the key, as volumes with equal keys share a mesh.
    // It takes the lengths after GetLength, so a width of -1 counts as 0.
    MeshKey key(0x612E716D);
    key.Add(size.x, size.y, size.z);
    body->model.Set(StoredBodyModel::Generate(key, Project::GetBodyModelStore(GetProject()),
                                              [&size] { return BuildBox(size); }),
                    false);
}

void Smoke::FitToProject(bool undo) {
    Extent bounds;
    Selection::ObjectVisitor(
        [&bounds](Object& object) {
            // Smoke is not among these kinds, or the volume would include itself and grow with
            // each fit.
            const Kind kind = object.GetKind();
            if (kind == Kind::Fixture || kind == Kind::Static || kind == Kind::Truss || kind == Kind::Wizard)
                bounds.Include(object.GetBounds({}));
        },
        FilterMode::NotMarked)
        .VisitProject(*GetProject());
    const Vector3f size = bounds.maximum - bounds.minimum;
    // One length that is not finite makes the sum so, and the volume then stays as it is.
    if (!std::isfinite(size.x + size.y + size.z))
        return;

    const DocumentWriteTransactionLock transaction(GetDocument());
    // The centre is raised by 2.5 m and the height gets 15 m more, which leaves 5 m below and 10 m
    // above; the sides get 4 m each. Objects from 0 to 6 m high give a box from -5 to 16 m.
    const Matrix4f place =
        Matrix4f::CreateTranslation((bounds.minimum + bounds.maximum) * 0.5f + Vector3f{0, 2.5f, 0});
    if (GetTransformation() != place)
        SetTransformation(place, undo);
    const auto set = [undo](DocumentProperty<float>& property, float length) {
        length = std::clamp(length, 1.0f, 1000.0f);
        if (property.Get() != length)
            property.Set(length, undo);
    };
    set(width, size.x + 8);
    set(height, size.y + 15);
    set(depth, size.z + 8);
}

void Smoke::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    const bool isSize = propertyId == WidthId || propertyId == HeightId || propertyId == DepthId;
    // Not on undo, which brings back the place and sizes that were recorded with the fit.
    if (IsAttached() && propertyId == AutoSizeId && autoSize.Get() && !flags.byUndo)
        FitToProject(flags.recorded);
    if (IsAttached() && isSize)
        UpdateMesh();
    if (IsAttached() && propertyId == UnitId)
        AnnouncePatch(flags);
    if (IsAttached() && propertyId == patch.universe.GetId()) {
        // No fraction is -1, so the next levels apply even if they equal the last ones of the old
        // universe.
        levelDensity_ = levelVariation_ = -1;
        if (flags.recorded) // The levels overwrite these, and undo brings them back.
            for (DocumentProperty<float>* const property : {&density, &variation})
                property->Set(property->Get(), true);
    }
    PatchedObject::PropertyChanged(propertyId, flags);
    if (IsAttached() && (isSize || propertyId == AutoSizeId))
        PropertyChanged(DrawingChanged, flags);
}

void Smoke::ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                          ChangeFlags flags) {
    PatchedObject::ReferencedItemPropertyChanged(referencedNode, propertyId, flags);
    if (IsAttached() && propertyId == Project::GeometryChanged && autoSize.Get())
        FitToProject(false);
}

// Control by a universe

Core::Types::Uuid Smoke::GetModeIdentifier() const {
    return Core::Types::Uuid("30c609c2-dbc7-4d25-ad56-439ae9a8c6f9");
}

std::vector<UniversePatchable::Channel> Smoke::GetChannels() const {
    using enum Channel::Resolution;
    // The third value is the index of the other half: 0 and 1 belong together, as do 2 and 3.
    // ApplyLevels reads at 0 and 2, so the order matters to both.
    return {{U"Density", Coarse, 1, 1},
            {U"Density Fine", Fine, 0, 1},
            {U"Variation", Coarse, 3, 0},
            {U"Variation Fine", Fine, 2, 0}};
}

void Smoke::ApplyLevels(const DmxUniverse::Levels& levels) {
    // Acts only when a level moves. With the level at 0.5 a user can set 0.2 and keep it while 0.5
    // comes in; a level of 0.6 then takes over.
    const auto apply = [](float value, float& previous, DocumentProperty<float>& property) {
        if (value != previous)
            property.Set(previous = value, false);
    };
    apply(DmxUniverse::GetFraction(levels, 2), levelVariation_, variation);
    apply(DmxUniverse::GetFraction(levels, 0), levelDensity_, density);
}

std::unique_ptr<Object> Smoke::Clone(Project& project) const {
    auto clone = std::make_unique<Smoke>(&project);
    clone->CopyFrom(*this, CopyContent | CopyState);
    ListFields(CopyFields(*this, *clone));
    // Has to follow the copying of the fields, which brings the softness of the source.
    clone->edgeSoftness.Store(0.5f);
    clone->UpdateMesh();
    return clone;
}

Extent Smoke::GetBounds(const BoundsRequest& request) const {
    return body->GetBounds(GetTransformation() * request.matrix);
}

void Smoke::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitSmoke(*this);
}

void Smoke::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    SerializeKind(context, writer);
    SerializeFields(context, writer);
    ListFields(WriteFields(context, writer, *this));
    patch.Serialize(writer);
}

std::unique_ptr<Object> Smoke::Deserialize(ProjectDeserializationContext& context,
                                           Core::IO::StreamReader& reader, Project& project) {
    auto smoke = std::make_unique<Smoke>(&project);
    smoke->DeserializeFields(context, reader);
    // Set before the fields are read, so that a stored value replaces it.
    smoke->edgeSoftness.Store(0.3f); // Of older versions, which had no choice.
    ListFields(ReadFields(context, reader, *smoke));
    smoke->patch.Deserialize(reader);
    if (!reader.IsFailed())
        smoke->UpdateMesh();
    return CompleteRecord<Object>(context, reader, std::move(smoke));
}

} // namespace Model::Base
