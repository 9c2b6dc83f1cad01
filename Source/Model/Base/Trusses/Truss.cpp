/*
 * Turns the stored numbers of a truss into a mesh, announces what changes, and copies, reads and
 * writes its record. Changing a shape number of an attached truss rebuilds the mesh before the
 * change is passed on, and the body's new model comes back as a change of a child, which announces
 * the new shape. Shared field lists keep reading, writing and copying in step. Old records hold
 * one length for a junction and the middle diameter of an arc; reading converts them after the
 * sizes they depend on are there, and writing an old version runs the inverse.
 */
#include "Model/Base/Trusses/Truss.h"

#include "Core/SuperFastHash.h"
#include "Core/Types/Expression.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Project/Visitor.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Base/Trusses/TrussCorner.h"
#include "Model/Base/Trusses/TrussJunction.h"
#include "Model/Base/Trusses/TrussSection.h"

#include <algorithm>
#include <string_view>

namespace Model::Base {

using Core::Types::String;
using Core::Types::Composite::Extent;
using Type = TrussShape::Type;

Truss::Truss(Project* project) : Object(Kind::Truss, OnPlots::Movable, project, TypeValue::Truss) {
    affectsLight.Store(true);
    // The body and the annotation exist from here on. Other methods dereference both without a
    // test, so neither may be left empty.
    body.Store(std::make_unique<Body>(project));
    annotation.Store(std::make_unique<TrussAnnotation>(*this));
}

// Shape

TrussShape Truss::GetShape() const {
    return {type.Get(),
            endings.Get(),
            verticalBracings.Get(),
            topBracings.Get(),
            bottomBracings.Get(),
            tubeDiameter.Get(),
            braceDiameter.Get(),
            sectionWidth.Get(),
            sectionHeight.Get(),
            sectionLength.Get(),
            circleAngle.Get(),
            circleDiameter.Get(),
            {arm1Length.Get(), arm2Length.Get(), arm3Length.Get(), arm4Length.Get(), arm5Length.Get(),
             arm6Length.Get()},
            verticalBracingCount.Get(),
            topBracingCount.Get(),
            bottomBracingCount.Get()};
}

namespace {

// Whatever is neither a section nor one of the two corner types is built as a junction. A new
// section type must therefore be known to `IsSection`, or it ends up there.
StoredBodyModel::Mesh Build(const TrussShape& shape) {
    BodyModelBuilder builder;
    if (TrussSection::IsSection(shape.type))
        TrussSection(shape, builder).Build();
    else if (shape.type == Type::ThreeChordCorner || shape.type == Type::FourChordCorner)
        TrussCorner(shape, builder).Build();
    else
        TrussJunction(shape, builder).Build();
    return builder.Finish();
}

} // namespace

void Truss::UpdateMesh() {
    const TrussShape shape = GetShape();
    // Equal keys mean one shared mesh, so each number that `Build` depends on has to be added: if
    // one were left out, two different trusses could get the same mesh. The colour counts as well,
    // although the shape doesn't contain it.
    MeshKey key(Core::SuperFastHashSeed);
    key.Add(shape.type, shape.endings, shape.verticalBracings, shape.topBracings, shape.bottomBracings,
            color.Get().value, shape.tubeDiameter, shape.braceDiameter, shape.width, shape.height,
            shape.length, shape.circleAngle, shape.circleDiameter);
    for (const float arm : shape.arms)
        key.Add(arm);
    key.Add(shape.verticalBracingCount, shape.topBracingCount, shape.bottomBracingCount);
    // The mesh isn't recorded for undo because it follows from the numbers: when undo puts one of
    // those back, `PropertyChanged` computes the mesh again.
    body->model.Set(StoredBodyModel::Generate(key, Project::GetBodyModelStore(GetProject()),
                                              [&shape] { return Build(shape); }),
                    false);
}

String Truss::GetDimensionText() const {
    using Core::Types::Expression::Kind;
    const auto format = [](const DocumentProperty<float>& value, Kind unit) {
        return Core::Types::Expression::FormatValue(value.Get(), unit, true, true);
    };
    switch (type.Get()) {
    case Type::Tube:
    case Type::TwoChords:
    case Type::ThreeChords:
    case Type::FourChords:
        // An arc shows its angle and diameter, as 90 degrees and 6 metres with a slash between
        // them. With an angle of 0 the piece is straight and falls through to its length. A close
        // pair shows its length whatever its angle is.
        if (circleAngle.Get() != 0)
            return Core::Types::Format(U"{0} / {1}", format(circleAngle, Kind::Angle),
                                       format(circleDiameter, Kind::Length));
        [[fallthrough]];
    case Type::ClosePair:
        return format(sectionLength, Kind::Length);
    case Type::ThreeChordCorner:
    case Type::FourChordCorner:
        return format(circleAngle, Kind::Angle);
    default:
        return {};
    }
}

// Changes

void Truss::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    // The mesh comes first, so that whoever hears of the change through the base class already
    // finds the new one. A detached truss builds nothing; filling in its many fields while loading
    // costs no mesh, and attaching it builds the mesh once.
    if (IsAttached() && (propertyId == AttachmentChanged || IsShapeId(propertyId)))
        UpdateMesh();
    Object::PropertyChanged(propertyId, flags);
    if (IsAttached() && propertyId == MaterialId)
        PropertyChanged(DrawingChanged, flags);
}

void Truss::ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) {
    Object::ChildItemPropertyChanged(child, propertyId, flags);
    if (!IsAttached())
        return;
    // `UpdateMesh` ends up here when it sets the body's model. Of the material's own changes, a
    // new name is the one that needs no new drawing.
    if (propertyId == Body::ModelId)
        AnnounceNewShape(flags);
    else if (child.GetTypeValue() == TypeValue::Material && propertyId != Material::NameId)
        PropertyChanged(DrawingChanged, flags);
}

void Truss::SetSelected(const DocumentWriteTransactionLock& context, bool state, bool cascade) {
    // The label follows the truss only when the call cascades. A visitor that selects without
    // cascading reaches the label through `VisitParts` instead.
    if (cascade)
        annotation->SetSelected(context, state, false);
    Object::SetSelected(context, state, cascade);
}

// Visitors and geometry

void Truss::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitTruss(*this);
}

void Truss::AcceptParts(ProjectVisitor& visitor) {
    // The material is visited only when everything is asked for and the truss passes the visitor's
    // filter. The label needs neither, just a scope other than `Nothing`.
    if (visitor.scope == ProjectVisitor::Scope::Everything && Matches(visitor.filterMode))
        material.Accept(visitor);
    if (visitor.scope != ProjectVisitor::Scope::Nothing)
        annotation->Accept(visitor);
}

void Truss::VisitParts(Visitor& visitor) {
    visitor.VisitObject(*annotation.Get());
}

Extent Truss::GetBounds(const BoundsRequest& request) const {
    return body->GetBounds(GetBoundsMatrix(request));
}

void Truss::EmitGeometry(GeometrySink& sink) const {
    body->EmitGeometry({}, sink);
}

// Fields

namespace {

constexpr uint32_t LibraryScheme = 4;

/// The first versions that have these.
namespace Since {
constexpr uint32_t OutsideDiameter = 220000020;
constexpr uint32_t Bracings = 240000011; ///< And who may edit the truss.
constexpr uint32_t Materials = 240000019;
constexpr uint32_t Arms = 2019000010;
constexpr uint32_t BracingCounts = 2022000009;
constexpr uint32_t PartName = 230000016;
constexpr uint32_t Height = 2019000007;
constexpr uint32_t MeasurementPrecision = 2019001001;
constexpr uint32_t MeasurementUnit = 2022000010;
constexpr uint32_t OwnLocation = 2024000006; ///< Before, the number was the location, too.
} // namespace Since

// `fields` is a reader, a writer or a copier, so one list serves all of them. The order here is
// the order in the record: moving a field makes existing records unreadable.
void ListDesign(const auto& fields) {
    fields(&Truss::make, &Truss::name, &Truss::part, &Truss::shortName, &Truss::type);
}

void ListSection(const auto& fields) {
    fields.Since(Since::Bracings, &Truss::endings, &Truss::verticalBracings, &Truss::topBracings,
                 &Truss::bottomBracings);
    fields(&Truss::weight, &Truss::color, &Truss::tubeDiameter, &Truss::braceDiameter, &Truss::sectionWidth,
           &Truss::sectionHeight);
}

// `Serialize` doesn't use this list, since older versions need a converted length and diameter. It
// writes the same three values by hand, and the order there must match this one.
void ListLengths(const auto& fields) {
    fields(&Truss::sectionLength, &Truss::circleAngle, &Truss::circleDiameter);
}

void ListArms(const auto& fields) {
    fields.Since(Since::Arms, &Truss::arm1Length, &Truss::arm2Length, &Truss::arm3Length, &Truss::arm4Length,
                 &Truss::arm5Length, &Truss::arm6Length);
    fields.Since(Since::BracingCounts, &Truss::verticalBracingCount, &Truss::topBracingCount,
                 &Truss::bottomBracingCount);
}

void ListLabel(const auto& fields) {
    fields(&Truss::labelText);
    fields.Since(Since::PartName, &Truss::showPartName);
    fields(&Truss::showDimensions);
    fields.Since(Since::Height, &Truss::showHeight);
    fields.Since(Since::MeasurementPrecision, &Truss::measurementPrecision);
    fields.Since(Since::MeasurementUnit, &Truss::measurementUnit);
}

} // namespace

std::unique_ptr<Object> Truss::Clone(Project& project) const {
    auto clone = std::make_unique<Truss>(&project);
    // This brings over the material, the label and what the base class copies. `CopyFrom` leaves
    // out the design and the shape, which is why the lists below copy them.
    clone->CopyFrom(*this, CopyContent | CopyState);
    clone->editable = editable;
    clone->libraryOrigin = libraryOrigin;
    const auto copy = CopyFields(*this, *clone);
    ListDesign(copy);
    ListSection(copy);
    ListLengths(copy);
    ListArms(copy);
    clone->body->model.Store(StoredBodyModel::MoveToProject(body->model.Get(), &project));
    return clone;
}

void Truss::CopyFrom(const Object& source, uint32_t flags) {
    const DocumentWriteTransactionLock transaction(GetDocument());
    Object::CopyFrom(source, flags);
    // A source of another kind gives only what all objects have in common. The cast below relies
    // on this test.
    if (source.GetKind() != Kind::Truss)
        return;
    const auto& other = static_cast<const Truss&>(source);
    if (flags & CopyState) {
        material.CopyFrom(other.material);
        ListLabel(SetFields(other, *this));
    }
    annotation->CopyFrom(*other.annotation.Get(), flags);
}

// Junctions. Old ones have one length, from end to end, and an arm that begins at the outside of the others
// is longer by their thickness.

namespace {

struct Junction {
    uint32_t type;
    float turnOfMirrored;  ///< See `GetTurnOfMirrored`.
    std::string_view arms; ///< Half as long, the one that the length was taken from first.
    std::string_view longArms{};
};

// Each digit is the number of an arm, from 1 to 6. No arm is in both lists of a junction, and
// `arms` is never empty, because `GetStoredLength` takes its first digit. Type 301 has arms 1 and
// 2, which form an L; its mirror image fills a neighbouring quarter, so a turn of 90 degrees
// brings it back.
constexpr Junction Junctions[] = {
    {301, 90, "12"},       {302, 0, "24", "1"}, {303, 0, "1234"}, {304, 0, "15"},
    {305, 180, "13", "5"}, {306, 90, "125"},    {307, 90, "125"}, {308, 180, "13", "25"},
    {351, 90, "21"},       {352, 0, "24", "1"}, {353, 0, "2134"}, {401, 90, "21"},
    {402, 0, "24", "1"},   {403, 0, "2134"},    {404, 90, "215"}, {405, 0, "24", "15"},
    {406, 0, "2134", "5"}, {407, 0, "213456"},  {502, 0, "15"},   {503, 180, "13", "5"},
    {504, 90, "125"},      {505, 90, "125"},    {506, 90, "21"},  {507, 90, "21"},
    {508, 0, "24", "1"},   {509, 0, "24", "1"}, {510, 0, "2134"}, {511, 0, "2134"},
};

// The order matters: `GetArm` takes the digit as a position, so '1' is the first entry and '5' the
// one at index 4.
constexpr DocumentProperty<float> Truss::*ArmLengths[] = {&Truss::arm1Length, &Truss::arm2Length,
                                                          &Truss::arm3Length, &Truss::arm4Length,
                                                          &Truss::arm5Length, &Truss::arm6Length};

const Junction* FindJunction(const Truss& truss) {
    const auto* const found = std::ranges::find_if(Junctions, [&truss](const Junction& junction) {
        return junction.type == static_cast<uint32_t>(truss.type.Get());
    });
    return found == std::end(Junctions) ? nullptr : found;
}

template <typename T>
auto& GetArm(T& truss, char number) {
    return truss.*ArmLengths[number - '1'];
}

} // namespace

float Truss::GetTurnOfMirrored() const {
    const TrussShape::Type shape = type.Get();
    // An angle above 360 counts as a full circle. An arc or a corner of 90 degrees gives 270; a
    // section without an angle or a diameter is no arc and goes on to the table, and a type that
    // isn't in there gives 0.
    const float angle = std::min(circleAngle.Get(), 360.0f);
    const bool isArc = TrussSection::IsSection(shape) && angle > 0 && circleDiameter.Get() > 0;
    if (isArc || shape == TrussShape::Type::ThreeChordCorner || shape == TrussShape::Type::FourChordCorner)
        return angle + 180;
    const Junction* const junction = FindJunction(*this);
    return junction ? junction->turnOfMirrored : 0;
}

float Truss::GetStoredLength(uint32_t version) const {
    // Old versions want the length from end to end, which is twice the first listed arm: 0.5
    // becomes 1. Types outside the table, and newer versions, keep the section length.
    const Junction* const junction = version < Since::Arms ? FindJunction(*this) : nullptr;
    return junction ? 2 * GetArm(*this, junction->arms[0]).Get() : sectionLength.Get();
}

bool Truss::IsAsymmetric() const {
    const Junction* const junction = FindJunction(*this);
    if (!junction)
        return false;
    // The long arms are compared with an ordinary one. Where arm 1 is itself a long one, as in
    // type 302, arm 4 takes its place; each junction of the table has one of the two among its
    // ordinary arms. An old record keeps only this yes or no, not by how much the arm is longer.
    const char other = junction->arms.find('1') != std::string_view::npos ? '1' : '4';
    return std::ranges::any_of(
        junction->longArms, [&](char arm) { return GetArm(*this, arm).Get() > GetArm(*this, other).Get(); });
}

// Needs the type, the length and the section's width and height, so it has to run after they are
// read. With a length of 1 and a width of 0.34, ordinary arms get 0.5 and the long ones of an
// asymmetric junction (1 + 0.34) / 2 = 0.67. Arm 5 points down, so the height is its thickness.
void Truss::TakeOldArms(bool isAsymmetric) {
    const Junction* const junction = FindJunction(*this);
    if (!junction)
        return;
    const float length = sectionLength.Get();
    for (const char arm : junction->arms)
        GetArm(*this, arm).Store(length / 2);
    for (const char arm : junction->longArms) {
        const float thickness = arm == '5' ? sectionHeight.Get() : sectionWidth.Get();
        GetArm(*this, arm).Store((length + (isAsymmetric ? thickness : 0)) / 2);
    }
    // The length now lives in the arms. A second call would find 0 here and shorten them, so this
    // must run once per record.
    sectionLength.Store(0);
}

namespace {

/// By how much an arc is larger outside than in its middle.
float GetThickness(const Truss& truss) {
    // Types without an entry, corners and junctions among them, give 0, so their diameter passes
    // through both conversions unchanged.
    switch (truss.type.Get()) {
    case Type::Tube:
        return truss.tubeDiameter.Get();
    case Type::TwoChords:
    case Type::ThreeChords:
    case Type::FourChords:
    case Type::SingleChordInside:
    case Type::SingleChordOutside:
        return truss.sectionWidth.Get();
    default:
        return 0;
    }
}

} // namespace

// The inverse of `TakeOldDiameter`, under the same condition on the angle. An arc with an outside
// diameter of 6 and a width of 0.34 is stored as 5.66, and reading adds the 0.34 again.
float Truss::GetStoredDiameter(uint32_t version) const {
    const bool isOfMiddle = version < Since::OutsideDiameter && circleAngle.Get() != 0;
    return circleDiameter.Get() - (isOfMiddle ? GetThickness(*this) : 0);
}

void Truss::TakeOldDiameter() {
    if (circleAngle.Get() != 0)
        circleDiameter.Store(circleDiameter.Get() + GetThickness(*this));
}

// Records

void Truss::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    const auto write = WriteFields(context, writer, *this);
    SerializeKind(context, writer);
    SerializeFields(context, writer);
    write.Since(Since::Bracings, &Truss::editable);
    libraryOrigin.Serialize(writer, LibraryScheme);
    ListDesign(write);
    // This flag has a place only in records from before the separate arms. `Deserialize` expects
    // it at this very position, between the design and the section.
    if (context.version < Since::Arms)
        writer.Write<bool>(IsAsymmetric());
    ListSection(write);
    writer.Write<float>(GetStoredLength(context.version));
    WriteProperty(writer, circleAngle);
    writer.Write<float>(GetStoredDiameter(context.version));
    ListArms(write);
    if (context.version >= Since::Materials)
        material.Serialize(context, writer);
    ListLabel(write);
    annotation->Serialize(context, writer);
}

std::unique_ptr<Object> Truss::Deserialize(ProjectDeserializationContext& context,
                                           Core::IO::StreamReader& reader, Project& project) {
    auto truss = std::make_unique<Truss>(&project);
    const auto read = ReadFields(context, reader, *truss);
    truss->DeserializeFields(context, reader);
    if (context.version < Since::OwnLocation)
        truss->location.Store(truss->unit.Get());
    read.Since(Since::Bracings, &Truss::editable);
    truss->libraryOrigin.Deserialize(reader);
    ListDesign(read);
    // Old records don't say who may edit the truss, so the make decides. It must have been read by
    // now, which is why this follows the design.
    if (context.version < Since::Bracings)
        truss->editable = truss->make.Get() == U"Generic";
    // The order of the operands matters: newer records have no such flag, and reading one would
    // shift everything after it.
    const bool isAsymmetric = context.version < Since::Arms && reader.Read<bool>();
    ListSection(read);
    ListLengths(read);
    ListArms(read);
    if (context.version >= Since::Materials)
        truss->material.Deserialize(context, reader);
    ListLabel(read);
    truss->annotation->Deserialize(context, reader);
    // Both conversions wait until the type and all sizes are there. They don't disturb each other,
    // since one changes lengths and the other the diameter.
    if (context.version < Since::Arms)
        truss->TakeOldArms(isAsymmetric);
    if (context.version < Since::OutsideDiameter)
        truss->TakeOldDiameter();
    return CompleteRecord<Object>(context, reader, std::move(truss));
}

std::unique_ptr<Object> Truss::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                    const Core::IO::BlockTree& block, Project& project) {
    if (block.GetName() != U"Truss")
        return nullptr;
    auto truss = std::make_unique<Truss>(&project);
    const auto read = [&](const String& name, auto property) {
        ReadProperty(context, block, name, (*truss).*property);
    };
    truss->DeserializeFields(context, block);
    truss->location.Store(truss->unit.Get());
    truss->libraryOrigin.DeserializeBlockTree(context, block);
    read(U"Make", &Truss::make);
    read(U"Name", &Truss::name);
    read(U"Part", &Truss::part);
    read(U"ShortName", &Truss::shortName);
    // The make gives the value to start from, so it has to be read before this.
    auto isEditable = static_cast<uint8_t>(truss->make.Get() == U"Generic");
    block.GetUInt8(context, U"Editable", isEditable);
    truss->editable = isEditable != 0;
    read(U"Type", &Truss::type);
    bool isAsymmetric = false;
    block.GetBool(context, U"Asymmetric", isAsymmetric);
    read(U"Endings", &Truss::endings);
    read(U"VerticalBracings", &Truss::verticalBracings);
    read(U"TopBracings", &Truss::topBracings);
    read(U"BottomBracings", &Truss::bottomBracings);
    read(U"Weight", &Truss::weight);
    read(U"Color", &Truss::color);
    read(U"TubeDiameter", &Truss::tubeDiameter);
    read(U"BraceDiameter", &Truss::braceDiameter);
    read(U"SectionWidth", &Truss::sectionWidth);
    read(U"SectionHeight", &Truss::sectionHeight);
    read(U"SectionLength", &Truss::sectionLength);
    read(U"CircleAngle", &Truss::circleAngle);
    read(U"CircleDiameter", &Truss::circleDiameter);
    // This form has one length for all arms whatever the version, so the conversion isn't tied to
    // one. It comes after the section's sizes, which it needs.
    truss->TakeOldArms(isAsymmetric);
    // Version 0 is the exception: its diameter is taken as it stands.
    if (context.version != 0)
        truss->TakeOldDiameter();
    read(U"Annotation", &Truss::labelText);
    read(U"ShowDimensions", &Truss::showDimensions);
    truss->annotation->DeserializeTransformations(context, block, U"UnitAnnotation");
    return context.IsFailed() ? nullptr : std::move(truss);
}

} // namespace Model::Base
