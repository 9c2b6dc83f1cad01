/*
 * Inserts a handle behind the selected one in distance and cable measures, along with a label for
 * the new segment. One write transaction spans the visit of the whole project; each measure is
 * judged by itself, so several can be split in one run. The selection moves on to the new handle,
 * so that a further run continues from there.
 */
#include "Model/Operations/Geometry/SplitOperation.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Selection/ObjectVisitor.h"

#include <algorithm>
#include <vector>

namespace Model::Operations {

using Base::Measure;
using Base::MeasureHandle;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// Null when none is selected, or several are.
MeasureHandle* FindSelectedHandle(const Measure& measure) {
    // The whole chain is searched even after a find, because a second selected handle makes the
    // choice ambiguous and turns the result into null.
    MeasureHandle* found = nullptr;
    for (MeasureHandle* const handle : measure.handles) {
        if (handle->selected.Get() && found)
            return nullptr;
        if (handle->selected.Get())
            found = handle;
    }
    return found;
}

/// Not far from the handle, towards the next one, or else away from the one before.
Vector3f GetNewPlace(const Measure& measure, uint32_t index) {
    constexpr float LargestStep = 0.3f;
    const auto getPlace = [&measure](uint32_t handle) {
        return measure.handles.At(handle)->GetTransformation().GetTranslation();
    };
    const Vector3f place = getPlace(index);
    // The last handle has no successor, so the direction comes from its predecessor. One of these
    // neighbours must exist: with a single handle, `index - 1` would wrap around. `Run` therefore
    // asks for more than one handle.
    const bool isLast = index + 1 == measure.handles.GetCount();
    const Vector3f way = isLast ? place - getPlace(index - 1) : getPlace(index + 1) - place;
    // Half the segment, but no more than the largest step: neighbours 0.4 apart give a step of
    // 0.2, and those 2 apart give 0.3 instead of 1. Behind the last handle, the length of the
    // segment before it counts.
    return place + way.GetNormalized() * std::min(way.GetLength() / 2, LargestStep);
}

void Split(Measure& measure, MeasureHandle& selected, const Base::DocumentWriteTransactionLock& transaction) {
    const uint32_t index = measure.handles.IndexOf(&selected);
    // Must be worked out before the insertion, after which `index + 1` would be the new handle
    // itself.
    const Matrix4f place = Matrix4f::CreateTranslation(GetNewPlace(measure, index));
    MeasureHandle* const handle =
        measure.handles.Insert(index + 1, std::make_unique<MeasureHandle>(measure), true);
    handle->SetTransformation(place, false);
    // There can be fewer labels than handles, so the position is limited to the end of the list:
    // with index 2 and 2 labels, min(3, 2) = 2 appends.
    measure.labels.Insert(std::min(index + 1, measure.labels.GetCount()),
                          measure.CreateLabel(Base::MeasureAnnotation::Place::Segment), true);
    selected.SetSelected(transaction, false, false);
    handle->SetSelected(transaction, true, false);
}

} // namespace

void SplitOperation::Run(Base::Project& project) {
    using Type = Measure::MeasureType;
    const Base::DocumentWriteTransactionLock transaction(&project);
    Base::Selection::ObjectVisitor([&transaction](Base::Object& object) {
        if (object.GetKind() != Base::Object::Kind::Measure)
            return;
        auto& measure = static_cast<Measure&>(object);
        // Measures of other types get no selected handle below and so stay as they are.
        const bool isChain = measure.measureType == Type::Distance || measure.measureType == Type::Cable;
        MeasureHandle* const selected = isChain ? FindSelectedHandle(measure) : nullptr;
        if (selected && measure.handles.GetCount() > 1)
            Split(measure, *selected, transaction);
    }).VisitProject(project);
}

} // namespace Model::Operations
