/*
 * Keeps a chain of handles with labels, and works out lengths and bounds from where the handles
 * stand. The constructor makes two handles and one segment label; CopyFrom and the reading methods
 * bring both lists to the counts of their source. Layer and scene membership are passed on to the
 * handles, and a moved handle comes back as HandleMoved. Serialize and Deserialize share one
 * sequence: type, object fields, handles, own fields, segment labels, then start and end label,
 * with parts left out for older versions.
 */
#include "Model/Base/Scenery/Measure.h"

#include "Core/Types/Expression.h"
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
using Place = MeasureAnnotation::Place;

namespace {

namespace Since {
constexpr uint32_t Precision = 230000013;
constexpr uint32_t LineStyle = 2021000013; // And plain lines.
constexpr uint32_t Scales = 2021000014;
constexpr uint32_t Unit = 2022000010;
constexpr uint32_t Cables = 2022000012; // And as many handles as there are.
constexpr uint32_t Segments = 2022000014;
} // namespace Since

/// All but handles and labels.
void ListFields(const auto& fields) {
    // The record keeps this order, which is not that of the versions: cumulative, from 2022000014,
    // stands before segmentLength, from 2021000014.
    fields.Since(Since::Precision, &Measure::measurementPrecision);
    fields.Since(Since::Unit, &Measure::measurementUnit);
    fields.Since(Since::LineStyle, &Measure::lineStyle);
    fields.Since(Since::Segments, &Measure::cumulative);
    fields.Since(Since::Scales, &Measure::segmentLength, &Measure::alignment);
    fields.Since(Since::Cables, &Measure::cableType, &Measure::cableExtra, &Measure::cableRounding,
                 &Measure::cableStart, &Measure::cableEnd, &Measure::showCableType);
}

/// So that both lists have as many.
template <typename T, typename Create>
void MatchCount(DocumentNodeList<T>& list, const DocumentNodeList<T>& source, Create create) {
    // Works at the end of the list, so the elements that stay keep their index. New ones still
    // have to be filled by CopyEach.
    while (list.GetCount() > source.GetCount())
        list.RemoveAtWithoutUndo(list.GetCount() - 1);
    while (list.GetCount() < source.GetCount())
        list.AppendWithoutUndo(create());
}

// Copies in pairs up to the end of the shorter list. Without CopyContent the counts may differ:
// from 2 handles to 3, the third stays as it is.
template <typename T>
void CopyEach(const DocumentNodeList<T>& list, const DocumentNodeList<T>& source, uint32_t flags) {
    for (uint32_t i = 0; i < std::min(list.GetCount(), source.GetCount()); ++i)
        list.At(i)->CopyFrom(*source.At(i), flags);
}

} // namespace

Measure::Measure(Project* project, MeasureType type)
    : Object(Kind::Measure, OnPlots::Fixed, project, TypeValue::Measure), measureType(type) {
    // Both exist for every type, and copying and storing rely on that, but ForEachLabel hands them
    // out for cables only.
    startLabel.Store(CreateLabel(Place::Start));
    endLabel.Store(CreateLabel(Place::End));
    cableRounding.Store(Core::Types::Expression::IsImperial() ? 0.3048f : 1);
    if (type == MeasureType::Cable)
        lineStyle.Store(LineStyles::Solid);
    for (int i = 0; i < 2; ++i)
        handles.AppendWithoutUndo(std::make_unique<MeasureHandle>(*this));
    labels.AppendWithoutUndo(CreateLabel(Place::Segment));
}

std::unique_ptr<MeasureAnnotation> Measure::CreateLabel(Place place) {
    return std::make_unique<MeasureAnnotation>(*this, place);
}

// Adds up the straight distances between neighbours from first to last. With handles at (0,0,0),
// (3,0,0) and (3,4,0), the range 0 to 2 gives 7 and 1 to 2 gives 4. A cable adds its extra once in
// each call, also for a part: an extra of 2 makes these 9 and 6. A last index past the end is cut
// to the handles there are.
float Measure::GetLength(uint32_t first, uint32_t last) const {
    float length = measureType == MeasureType::Cable ? cableExtra.Get() : 0;
    for (uint32_t i = first; i < last && i + 1 < handles.GetCount(); ++i)
        length += (handles.At(i + 1)->GetPosition() - handles.At(i)->GetPosition()).GetLength();
    return length;
}

float Measure::GetCableLength() const {
    const float length = GetLength(0, handles.GetCount() - 1);
    const float step = cableRounding.Get();
    const float steps = length / step;
    constexpr float Tolerance = 1e-4f; // 10 feet are no 11, however they were added up.
    // A length of 7.2 with a step of 1 gives 8. A step of 0 makes steps infinite or not a number,
    // but then, as for a negative step or a quotient of two billion and more, the length is
    // returned unrounded.
    return step > 0 && std::abs(steps) < 2e9f ? std::ceil(steps - Tolerance) * step : length;
}

// As an object

void Measure::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    // Done before Object hears of the change, so by then the handles have been given the new
    // layer.
    if (IsAttached() && propertyId == LayerId)
        handles.ForEach([this](MeasureHandle& handle) { handle.layer.Set(layer.Get(), false); });
    Object::PropertyChanged(propertyId, flags);
    if (!IsAttached())
        return;
    if (propertyId == SceneMembershipChanged)
        handles.ForEach([=](MeasureHandle& handle) { handle.PropertyChanged(propertyId, flags); });
    else if (propertyId == LineStyleId || propertyId == SegmentLengthId || propertyId == AlignmentId)
        PropertyChanged(DrawingChanged, flags);
}

void Measure::ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) {
    Object::ChildItemPropertyChanged(child, propertyId, flags);
    // Only the property is tested, so the transformation of any child that reports here counts.
    if (IsAttached() && propertyId == TransformationId)
        PropertyChanged(HandleMoved, flags);
}

void Measure::SetSelected(const DocumentWriteTransactionLock& context, bool state, bool cascade) {
    if (cascade)
        labels.ForEach([&](MeasureAnnotation& label) { label.SetSelected(context, state, false); });
    Object::SetSelected(context, state, cascade);
}

std::unique_ptr<Object> Measure::Clone(Project& project) const {
    auto clone = std::make_unique<Measure>(&project, measureType);
    // Unlike a group, a measure needs nothing more, as CopyFrom also brings the type and the
    // number of handles and labels.
    clone->CopyFrom(*this, CopyContent | CopyState);
    return clone;
}

void Measure::CopyFrom(const Object& source, uint32_t flags) {
    const DocumentWriteTransactionLock transaction(GetDocument());
    Object::CopyFrom(source, flags);
    if (source.GetKind() != Kind::Measure)
        return;
    const auto& measure = static_cast<const Measure&>(source);
    // Counts are matched before the elements are copied, or handles beyond the own count would be
    // lost. New elements belong to this measure, not to the source.
    if (flags & CopyContent) {
        measureType = measure.measureType;
        MatchCount(handles, measure.handles, [this] { return std::make_unique<MeasureHandle>(*this); });
        MatchCount(labels, measure.labels, [this] { return CreateLabel(Place::Segment); });
    }
    CopyEach(handles, measure.handles, flags);
    if (flags & CopyState)
        ListFields(SetFields(measure, *this));
    CopyEach(labels, measure.labels, flags);
    startLabel->CopyFrom(*measure.startLabel.Get(), flags);
    endLabel->CopyFrom(*measure.endLabel.Get(), flags);
}

// VisitParts and AcceptParts both go through here, so they agree on which labels belong to the
// type.
template <typename Function>
void Measure::ForEachLabel(Function function) const {
    labels.ForEach(function);
    if (measureType != MeasureType::Cable)
        return;
    function(*startLabel.Get());
    function(*endLabel.Get());
}

void Measure::VisitParts(Visitor& visitor) {
    handles.ForEach([&visitor](MeasureHandle& handle) { visitor.VisitObject(handle); });
    ForEachLabel([&visitor](MeasureAnnotation& label) { visitor.VisitObject(label); });
}

void Measure::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitMeasure(*this);
}

void Measure::AcceptParts(ProjectVisitor& visitor) {
    // Here the scope keeps out the handles as well as the labels.
    if (visitor.scope == ProjectVisitor::Scope::Nothing)
        return;
    handles.ForEach([&visitor](MeasureHandle& handle) { handle.Accept(visitor); });
    ForEachLabel([&visitor](MeasureAnnotation& label) { label.Accept(visitor); });
}

Extent Measure::GetBounds(const BoundsRequest& request) const {
    BoundsRequest points = request;
    points.handlesAsPoints = true;
    Extent bounds;
    for (const MeasureHandle* const handle : handles)
        bounds.Include(handle->GetBounds(points));
    // An angle also takes in its own place, which is none of its handles.
    if (measureType == MeasureType::Angle)
        bounds.Include(request.matrix.TransformPoint(GetTransformation().GetTranslation()));
    return bounds;
}

// Records

bool Measure::CanSerialize(const ProjectSerializationContext& context) const {
    switch (measureType) {
    case MeasureType::Distance:
        // A distance with 3 handles is not stored for 2022000013, whose record holds a single
        // segment label. One with 2 handles is stored for every version.
        return handles.GetCount() <= 2 || context.version >= Since::Segments;
    case MeasureType::Line:
        return context.version >= Since::LineStyle;
    case MeasureType::Scale:
        return context.version >= Since::Scales;
    case MeasureType::Cable:
        return context.version >= Since::Cables;
    default:
        return true;
    }
}

void Measure::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    if (!CanSerialize(context))
        return;
    SerializeKind(context, writer);
    writer.Write<MeasureType>(measureType);
    SerializeFields(context, writer);
    // Before 2022000012 the record has two handles and no count, and ReadHandles assumes the same.
    const uint32_t handleCount = context.version < Since::Cables ? 2 : handles.GetCount();
    if (context.version >= Since::Cables)
        writer.Write<uint32_t>(handleCount);
    for (uint32_t i = 0; i < handleCount; ++i)
        handles.At(i)->Serialize(context, writer);
    ListFields(WriteFields(context, writer, *this));
    if (context.version >= Since::Segments)
        writer.Write<uint32_t>(labels.GetCount());
    // Versions 2022000012 and 2022000013 count handles but not labels: they have exactly one
    // segment label.
    const uint32_t labelCount = context.version < Since::Segments ? 1 : labels.GetCount();
    // The start label stands in when there are no segment labels, so that an older record still
    // gets its one label. From 2022000014 on, the count is 0 then and the loop does not run.
    for (uint32_t i = 0; i < labelCount; ++i)
        (labels.IsEmpty() ? startLabel.Get() : labels.At(i))->Serialize(context, writer);
    if (context.version < Since::Cables)
        return;
    startLabel->Serialize(context, writer);
    endLabel->Serialize(context, writer);
}

void Measure::ReadHandles(ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
    const uint32_t count = context.version < Since::Cables ? 2 : reader.Read<uint32_t>();
    // The failure also keeps the loop below from running.
    if (count < 2)
        context.SetFailure({});
    for (uint32_t i = 0; i < count && !context.IsFailed() && !reader.IsFailed(); ++i) {
        // The first two come from the constructor and are filled in place; the one at i = 2 is the
        // first to be appended.
        if (i == handles.GetCount())
            handles.AppendWithoutUndo(std::make_unique<MeasureHandle>(*this));
        handles.At(i)->Deserialize(context, reader);
        // The record of a handle holds no layer, so it comes from the measure, whose fields must
        // have been read before.
        handles.At(i)->layer.Set(layer.Get(), false);
    }
}

void Measure::ReadLabels(ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
    const uint32_t count = context.version < Since::Segments ? 1 : reader.Read<uint32_t>();
    // Drops the label from the constructor, since the record may have none.
    labels.Clear();
    for (uint32_t i = 0; i < count && !context.IsFailed() && !reader.IsFailed(); ++i)
        labels.AppendWithoutUndo(CreateLabel(Place::Segment))->Deserialize(context, reader);
}

std::unique_ptr<Object> Measure::Deserialize(ProjectDeserializationContext& context,
                                             Core::IO::StreamReader& reader, Project& project) {
    auto measure = std::make_unique<Measure>(&project, reader.Read<MeasureType>());
    measure->DeserializeFields(context, reader);
    measure->ReadHandles(context, reader);
    ListFields(ReadFields(context, reader, *measure));
    measure->ReadLabels(context, reader);
    if (context.version >= Since::Cables) {
        measure->startLabel->Deserialize(context, reader);
        measure->endLabel->Deserialize(context, reader);
    }
    return CompleteRecord<Object>(context, reader, std::move(measure));
}

std::unique_ptr<Object> Measure::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                      const Core::IO::BlockTree& block, Project& project) {
    // Any other block gives null without marking the context as failed.
    if (block.GetName() != U"Measure")
        return nullptr;
    auto measure = std::make_unique<Measure>(&project, MeasureType());
    measure->DeserializeFields(context, block);
    block.GetValue(context, U"Type", measure->measureType);
    const Core::Types::String keys[] = {U"StartHandleTransformation", U"EndHandleTransformation"};
    // This form has two handles, and the order of the keys is that of the handles the constructor
    // made.
    for (uint32_t i = 0; i < 2; ++i) {
        Matrix4f place;
        block.GetMatrix4f(context, keys[i], place);
        RepairTransformation(place);
        measure->handles.At(i)->transformation.Store(place);
        measure->handles.At(i)->layer.Set(measure->layer.Get(), false);
    }
    // Goes to the one segment label from the constructor. Start and end label are not read from a
    // block.
    measure->labels.At(0)->DeserializeTransformations(context, block, U"UnitAnnotation");
    return context.IsFailed() ? nullptr : std::move(measure);
}

} // namespace Model::Base
