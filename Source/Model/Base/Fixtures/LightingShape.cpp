/*
 * Turns the control values of a glowing ball into the state of its LightSphere, and sizes, copies
 * and stores that ball. UpdateMechanics puts the emitters into a mechanical definition,
 * RequestFeature passes requests on to the controls, and Update computes the outputs and hands
 * colour, flux, place and radius to the sphere. PropertyChanged starts only those steps that
 * depend on the changed property. The emitter colours are plain members that announce nothing, so
 * the definition has to be rebuilt after they are set, as Clone does with ResetMechanics. Binary
 * records and block trees are read separately, but both end in CompleteFixture.
 */
#include "Model/Base/Fixtures/LightingShape.h"

#include "Core/Types/ColorMatrix.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Fixtures/LightingFixtureDefinition.h"
#include "Model/Base/Fixtures/LightingFixtureMechanics.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Project/Visitor.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Base/Resources/FilterColor.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/Base/Resources/Services.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace Model::Base {

using Core::Types::XyColor;
using Core::Types::XyyColor;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using RealTime::ControlRequest;
using RealTime::MechanicalDefinition;

namespace {

namespace Since {
// Versions are compared as plain integers. This one has nine digits and the others ten, so every
// version from Location on also has the emitter colours.
constexpr uint32_t EmitterColors = 230000009;
constexpr uint32_t Location = 2020000002;
constexpr uint32_t UnitLabel = 2021000016;
// The first version without the location in this place, so it ends the row that Location begins.
constexpr uint32_t LocationOfObjects = 2022000020;
} // namespace Since

// One list serves Clone, CopyFrom, Serialize and Deserialize. Its order is that of the binary
// record, so a field moved or inserted here changes what older files are read as.
void ListLight(const auto& fields) {
    fields(&LightingShape::diameter, &LightingShape::throwsLight, &LightingShape::lumen,
           &LightingShape::colorTemperature);
}

// The lower end counts and the upper one does not: 2021000016 is in the row, 2022000020 no longer.
// Serialize and Deserialize must both ask this, or all that follows the location shifts.
bool IsInLocationRow(uint32_t version) {
    return version >= Since::Location && version < Since::LocationOfObjects;
}

/// Of the five colour flags, as light.
const std::array<Vector3f, 5>& GetFlagColors() {
    // Converted once, on the first call, as Update asks for these colours each time it runs. The
    // source may hold no more than the five entries the array has room for.
    static const std::array<Vector3f, 5> Colors = [] {
        std::array<Vector3f, 5> colors;
        std::ranges::transform(LightingFixtureDefinition::FlagsOnScreen, colors.begin(),
                               [](const Vector3f& srgb) {
                                   return Core::Types::ConvertXyzToAp1(Core::Types::ConvertSrgbToXyz(srgb));
                               });
        return colors;
    }();
    return Colors;
}

// Takes no diameter, since UpdateBodies sets the size by the scale of the body. Without a sphere
// the builder finishes with no triangles added.
StoredBodyModel::Mesh BuildSphere(const Core::Types::Ref<const Core::Types::Composite::Mesh>& sphere) {
    BodyModelBuilder builder;
    if (sphere)
        builder.AddTriangleList(*sphere);
    return builder.Finish();
}

} // namespace

LightingShape::LightingShape(Project* project)
    : Fixture(FixtureKind::LightingShape, OnPlots::Movable, project, TypeValue::LightingShape) {
    sphereBody.Store(std::make_unique<Body>(project));
    simpleSphereBody.Store(std::make_unique<Body>(project));
    // The order is fixed: the records, the block tree and the copying take index 0 for the unit
    // and index 1 for the addresses.
    annotations[0].Store(std::make_unique<FixtureAnnotation>(*this, FixtureAnnotation::Unit));
    annotations[1].Store(std::make_unique<FixtureAnnotation>(*this, FixtureAnnotation::Addresses));
}

// Light

void LightingShape::Update() {
    // Fills the member outputs_, whose storage is used again on the next call. The shape has a
    // single cell, and without cells it becomes black.
    ComputeCellOutputs(false, outputs_);
    const Vector3f color = outputs_.cells.empty() ? Vector3f() : outputs_.cells[0].color;
    const Vector3f filter = outputs_.GetFilteredColor(GetFlagColors());
    // The shape's own transformation acts first, then the relative one.
    const Matrix4f place = GetTransformation() * GetRelativeTransformation();
    lightSphere_->UpdateState([&](LightSphere::RealTimeState& state) {
        state.throwsLight = throwsLight.Get();
        state.parameters.transformation = place;
        // The filter works channel by channel: a cell of 0.5 under a filter of 0.4 leaves 0.2. The
        // flux is handed over apart from the colour, at its full value.
        state.parameters.color = {color.x * filter.x, color.y * filter.y, color.z * filter.z};
        state.parameters.flux = lumen.Get();
        state.parameters.radius = diameter.Get() / 2;
    });
}

// Rebuilds the definition from the colour temperature and the emitter colours: one cell and one
// set of emitters. Called whenever one of these may have changed, and it asks for an Update
// itself.
void LightingShape::UpdateMechanics() {
    MechanicalDefinition definition;
    definition.cells.emplace_back();
    LightingFixtureMechanics::ChooseColorModes(*this, definition.cells);
    auto& emitters = definition.emitters.emplace_back();
    // Where the colour controls give 0, the flags become 1, so that the set is never without an
    // emitter flag. Other values stay as they are.
    emitters.flags = std::max(GetCellColorControls(1, true), uint16_t{1});
    emitters.emitters[0] =
        XyColor::FromColorTemperature(colorTemperature.Get() == 0 ? 6600 : colorTemperature.Get());
    emitters.emitters[1] = red;
    emitters.emitters[2] = green;
    emitters.emitters[3] = blue;
    // White, red, green and blue take the slots 0 to 3. The smaller of the two counts keeps a
    // longer list from running past the end: with seven auxiliary colours only the first five are
    // copied.
    std::copy_n(auxiliaryColors.begin(),
                std::min<size_t>(auxiliaryColors.GetCount(), emitters.emitters.size() - 4),
                emitters.emitters.begin() + 4);
    SetDefinition(definition);
    RequestUpdate();
}

void LightingShape::ResetMechanics() {
    // The new definition has to be in place before the base class resets, or the reset would work
    // on the old one.
    UpdateMechanics();
    Fixture::ResetMechanics();
}

std::optional<Core::Types::Color> LightingShape::GetFeatureColor(uint32_t feature) const {
    return GetEmitterColor(feature, auxiliaryColors);
}

bool LightingShape::RequestFeature(uint32_t feature, uint32_t index, float value, bool /*isTemporary*/,
                                   DmxUniverseFeedbackBuffer* sink) {
    // False tells the caller that this feature isn't handled here. The range check relies on the
    // feature numbers from intensity to the eighth emitter being consecutive.
    if (feature < IntensityFeature || feature > Emitter8Feature)
        return false;
    ApplyControlRequest(MakeFeatureRequest(feature, 0, index), value, sink, nullptr);
    return true;
}

bool LightingShape::RequestFeatureInGroup(uint32_t feature, uint8_t /*group*/, uint32_t index, float value,
                                          bool isTemporary, DmxUniverseFeedbackBuffer* sink) {
    return RequestFeature(feature, index, value, isTemporary, sink);
}

// Changes and copies

void LightingShape::Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) {
    // The bodies get their meshes and scale before the base class attaches the shape.
    UpdateBodies();
    Fixture::Attach(owner, byUndo, reparentOnly);
    RequestUpdate();
}

void LightingShape::UpdateBodies() {
    // The mesh store comes from the project, so without one there is nothing to build into.
    if (!GetProject())
        return;
    BodyModelStore* const store = Project::GetBodyModelStore(GetProject());
    const ModelResources* const resources = GetServices().modelResources;
    MeshKey key(0xBE95102A);
    key.Add(diameter.Get());
    // Seeded with the hash of the first key and extended by 2, so that the two spheres of one
    // diameter get different keys and don't take each other's mesh.
    MeshKey simpleKey(key.GetHash());
    simpleKey.Add(uint32_t{2});
    sphereBody->ShowMesh(StoredBodyModel::Generate(
        key, store, [&] { return BuildSphere(resources ? resources->GetSphere() : nullptr); }));
    simpleSphereBody->ShowMesh(StoredBodyModel::Generate(
        simpleKey, store, [&] { return BuildSphere(resources ? resources->GetSimpleSphere() : nullptr); }));
    // The scale is the radius: a diameter of 0.1 gives 0.05, the same radius that Update hands to
    // the light.
    for (Body* const body : {sphereBody.Get(), simpleSphereBody.Get()})
        body->scale.Set(diameter.Get() / 2, false);
}

// The bodies and the definition are renewed before the base class passes the change on, so that
// whoever hears of it finds them up to date. The new shape is announced last, and only while
// attached.
void LightingShape::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    switch (propertyId) {
    case DiameterId:
        UpdateBodies();
        break;
    case ColorTemperatureId:
        UpdateMechanics();
        break;
    default:
        break;
    }
    // These are the values that Update reads directly from properties, besides the outputs of the
    // controls.
    const bool isShown =
        propertyId == TransformationId || propertyId == RelativeTransformationId || IsLightId(propertyId);
    if (isShown)
        RequestUpdate();
    Fixture::PropertyChanged(propertyId, flags);
    if (IsAttached() && propertyId == DiameterId)
        AnnounceNewShape(flags);
}

std::unique_ptr<Object> LightingShape::Clone(Project& project) const {
    auto clone = std::make_unique<LightingShape>(&project);
    // CopyFrom takes the light along only from an editable source, and never the emitter colours.
    // A clone has to match in any case, so the lines below copy these themselves.
    clone->CopyFrom(*this, CopyContent | CopyState);
    clone->isUserEditable = isUserEditable;
    clone->red = red;
    clone->green = green;
    clone->blue = blue;
    clone->auxiliaryColors = auxiliaryColors;
    ListLight(CopyFields(*this, *clone));
    // Needed at the end: the definition made within CopyFrom still had the default emitter
    // colours.
    clone->ResetMechanics();
    return clone;
}

void LightingShape::CopyFrom(const Object& source, uint32_t flags) {
    const DocumentWriteTransactionLock transaction(GetDocument());
    Fixture::CopyFrom(source, flags);
    // A fixture of another type gives only what the base class copies. The cast below relies on
    // this check.
    if (source.GetTypeValue() != TypeValue::LightingShape)
        return;
    const auto& shape = static_cast<const LightingShape&>(source);
    // A source that isn't editable leaves weight and light of this shape as they are.
    if (flags & CopyState && shape.isUserEditable) {
        weight.Set(shape.weight.Get(), false);
        ListLight(SetFields(shape, *this));
    }
    for (size_t i = 0; i < annotations.size(); ++i)
        annotations[i]->CopyFrom(*shape.annotations[i].Get(), flags);
    UpdateMechanics();
}

// An editable shape has an identifier derived from its name and make, so changing either changes
// its type. The fixed identifier is the name space for this and must stay, or stored references to
// such types no longer match.
Core::Types::Uuid LightingShape::GetTypeIdentifier() const {
    constexpr Core::Types::Uuid MadeByUsers("935b0c66-0b76-4ce8-9c19-c36340738445");
    return isUserEditable ? DeriveTypeIdentifier(MadeByUsers, name.Get(), make.Get()) : libraryIdentifier;
}

void LightingShape::SetSelected(const DocumentWriteTransactionLock& context, bool state, bool cascade) {
    if (cascade) {
        // The annotations follow only a cascading selection, and get false themselves so that it
        // ends with them.
        for (const auto& annotation : annotations)
            annotation->SetSelected(context, state, false);
    }
    Fixture::SetSelected(context, state, cascade);
}

// Visitors

void LightingShape::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitLightingShape(*this);
}

void LightingShape::AcceptParts(ProjectVisitor& visitor) {
    Fixture::AcceptParts(visitor);
    // With this scope the visitor still gets what the base class passes on, but no annotations.
    if (visitor.scope == ProjectVisitor::Scope::Nothing)
        return;
    for (const auto& annotation : annotations)
        annotation->Accept(visitor);
}

void LightingShape::VisitParts(Visitor& visitor) {
    for (const auto& annotation : annotations)
        visitor.VisitObject(*annotation.Get());
}

// Geometry

Extent LightingShape::GetBounds(const BoundsRequest& request) const {
    // Only a plot that has a symbol for the shape measures the symbol. Everything else measures
    // the simple sphere.
    if (request.mode == BoundsMode::Plot && plotSymbol.Get())
        return Fixture::GetBounds(request);
    return simpleSphereBody->GetBounds(GetBoundsMatrix(request));
}

Extent LightingShape::GetBodyBounds(const Matrix4f& matrix) const {
    return simpleSphereBody->GetBounds(matrix);
}

void LightingShape::EmitGeometry(GeometrySink& sink) const {
    simpleSphereBody->EmitGeometry({}, sink);
}

// Records

void LightingShape::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    SerializeKind(context, writer);
    SerializeFields(context, writer);
    writer.Write<bool>(isUserEditable);
    if (IsInLocationRow(context.version))
        WriteProperty(writer, location);
    if (context.version >= Since::EmitterColors) {
        for (const XyyColor& color : {red, green, blue})
            writer.Write<XyyColor>(color);
        writer.WriteBuffer(auxiliaryColors);
    } else {
        // Old versions get the auxiliary colours converted to screen colours. Red, green and blue
        // are left out, so reading such a record leaves them at their defaults.
        Core::Types::Collections::ValBuffer<Core::Types::Color> screenColors;
        for (const XyyColor& color : auxiliaryColors)
            screenColors.Add(Core::Types::ConvertXyzToColor(color.ToXyz()));
        writer.WriteBuffer(screenColors);
    }
    ListLight(WriteFields(context, writer, *this));
    if (context.version >= Since::UnitLabel)
        annotations[0]->Serialize(context, writer);
    annotations[1]->Serialize(context, writer);
}

std::unique_ptr<Object> LightingShape::Deserialize(ProjectDeserializationContext& context,
                                                   Core::IO::StreamReader& reader, Project& project) {
    auto shape = std::make_unique<LightingShape>(&project);
    // Starts with the fields, so the kind that Serialize writes first must already have been read.
    shape->DeserializeFields(context, reader);
    shape->isUserEditable = reader.Read<bool>();
    if (IsInLocationRow(context.version))
        ReadProperty(reader, shape->location);
    if (context.version >= Since::EmitterColors) {
        for (XyyColor* const color : {&shape->red, &shape->green, &shape->blue})
            *color = reader.Read<XyyColor>();
        context.ReadBuffer(reader, shape->auxiliaryColors);
    } else {
        Core::Types::Collections::ValBuffer<Core::Types::Color> screenColors;
        context.ReadBuffer(reader, screenColors);
        for (const Core::Types::Color color : screenColors)
            shape->auxiliaryColors.Add(FilterColor::FromSrgb(color));
    }
    ListLight(ReadFields(context, reader, *shape));
    // A record without the unit label gives it no place, so its plot transformations are reset
    // instead.
    if (context.version >= Since::UnitLabel)
        shape->annotations[0]->Deserialize(context, reader);
    else
        shape->annotations[0]->ResetPlotTransformations(false);
    shape->annotations[1]->Deserialize(context, reader);
    return CompleteFixture(context, CompleteRecord(context, reader, std::move(shape)));
}

std::unique_ptr<Object> LightingShape::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                            const Core::IO::BlockTree& block,
                                                            Project& project) {
    if (block.GetName() != U"LightingShape")
        return nullptr;
    auto shape = std::make_unique<LightingShape>(&project);
    shape->DeserializeFields(context, block);
    block.GetBool(context, U"UserEditable", shape->isUserEditable);
    // Both names fill the same buffer, so either one can bring the auxiliary colours.
    block.GetArray(context, U"AuxiliaryLightColors", shape->auxiliaryColors);
    block.GetArray(context, U"AuxiliaryColors", shape->auxiliaryColors);
    ReadProperty(context, block, U"Diameter", shape->diameter);
    ReadProperty(context, block, U"ThrowsLight", shape->throwsLight);
    ReadProperty(context, block, U"Lumen", shape->lumen);
    ReadProperty(context, block, U"ColorTemperature", shape->colorTemperature);
    block.GetValue(context, U"RedColor", shape->red);
    block.GetValue(context, U"GreenColor", shape->green);
    block.GetValue(context, U"BlueColor", shape->blue);
    // A missing symbol is fine, but one that is there and can't be read fails the whole context.
    if (const Core::IO::BlockTree* const child = block.FindChild(U"PlotSymbol")) {
        auto symbol = PlotSymbol::DeserializeBlockTree(context, *child, &project, child->GetName());
        if (!symbol)
            context.SetFailure({});
        shape->plotSymbol.Store(std::move(symbol));
    }
    // Only the second annotation finds its transformations in the block, under PlotBlock. The
    // first starts from reset ones.
    shape->annotations[0]->ResetPlotTransformations(false);
    shape->annotations[1]->DeserializeTransformations(context, block, U"PlotBlock");
    return CompleteFixture(context, std::move(shape));
}

} // namespace Model::Base
