/*
 * Keeps a list of frames that hold a filter, a gobo or nothing, and brings its copies in step
 * after an edit. Changes arrive in two ways: PropertyChanged hears of the list's own properties
 * and of frames that come or go, ChildItemPropertyChanged of a new filter or gobo in a frame. Both
 * pass the edit on through UpdateCopies, if the list was made to do so, and then hand the
 * announcement to the base class. Copies find each other by identity, which Clone therefore keeps.
 * The remaining code writes lists to streams and reads them from streams and block trees.
 */
#include "Model/Base/Resources/FrameList.h"

#include "Model/Base/Document/VisitedNode.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>

namespace Model::Base {

using Core::IO::BlockTree;
using Core::Types::Composite::Vector3f;

namespace {

using Frame = FrameList::Frame;

/// As the record marks a frame. Whatever else stands there is an open one.
enum class FrameKind : uint8_t { Filter, Gobo, Open };

// Null gives null, so that emptying a frame can be repeated in a copy like any other change.
template <typename T>
std::unique_ptr<T> CloneNode(const T* node, Project* target) {
    return node ? node->Clone(target) : nullptr;
}

// One byte for the kind, then the record of the filter or gobo. An open frame is that byte alone.
// A filter is looked for first, as in Frame::Clone.
void WriteFrame(const Frame& frame, ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
    if (const Filter* const filter = frame.filter.Get()) {
        writer.Write<FrameKind>(FrameKind::Filter);
        filter->Serialize(context, writer);
    } else if (const Gobo* const gobo = frame.gobo.Get()) {
        writer.Write<FrameKind>(FrameKind::Gobo);
        gobo->Serialize(context, writer);
    } else {
        writer.Write<FrameKind>(FrameKind::Open);
    }
}

std::unique_ptr<Frame> ReadFrame(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                                 Project* project) {
    auto frame = std::make_unique<Frame>(project);
    const auto kind = reader.Read<FrameKind>();
    // Without a kind there is nothing to choose by. The open frame returned here does no harm,
    // because CompleteRecord drops the whole list when the reader has failed.
    if (reader.IsFailed())
        return frame;
    if (kind == FrameKind::Filter)
        frame->filter.Set(Filter::Deserialize(context, reader, project), false);
    else if (kind == FrameKind::Gobo)
        frame->gobo.Set(Gobo::Deserialize(context, reader, project), false);
    return frame;
}

/// Null for a block that is no frame.
std::unique_ptr<Frame> ReadFrame(ProjectDeserializationContext& context, const BlockTree& block,
                                 Project* project) {
    auto frame = std::make_unique<Frame>(project);
    if (block.GetName() == U"OpenFrame")
        return frame;
    // The filter's reader gives null for a block of another name, which leaves the block to the
    // gobo's. When neither takes it, the frame is dropped.
    frame->filter.Set(Filter::DeserializeBlockTree(context, block, project), false);
    if (!frame->filter.Get())
        frame->gobo.Set(Gobo::DeserializeBlockTree(context, block, project), false);
    return frame->filter.Get() || frame->gobo.Get() ? std::move(frame) : nullptr;
}

/// The first place where the lists differ.
uint32_t FindDifference(const DocumentNodeList<Frame>& a, const DocumentNodeList<Frame>& b) {
    // Where one list is the beginning of the other, the result is the length of the shorter one:
    // for A B and A B C it is 2, the place of C.
    const uint32_t count = std::min(a.GetCount(), b.GetCount());
    uint32_t index = 0;
    while (index < count && a.At(index)->IsEqual(*b.At(index)))
        ++index;
    return index;
}

} // namespace

std::unique_ptr<FrameList::Frame> FrameList::Frame::Clone(Project* target) const {
    auto clone = std::make_unique<Frame>(target);
    if (filter.Get())
        clone->filter.Set(filter->Clone(target), false);
    else
        clone->gobo.Set(CloneNode(gobo.Get(), target), false);
    return clone;
}

// Two open frames are equal. Filters are compared by content, since a cloned filter has an
// identity of its own; for gobos the identity stands for the content.
bool FrameList::Frame::IsEqual(const Frame& other) const {
    const Filter* const filters[] = {filter.Get(), other.filter.Get()};
    const Gobo* const gobos[] = {gobo.Get(), other.gobo.Get()};
    // Both must be present or both absent. The comparison below relies on it when it follows the
    // second pointer after testing the first.
    if (!filters[0] != !filters[1] || !gobos[0] != !gobos[1])
        return false;
    return (!filters[0] || filters[0]->IsEqual(*filters[1])) &&
           (!gobos[0] || gobos[0]->GetIdentity() == gobos[1]->GetIdentity());
}

// The base class is constructed first, so its identity can be taken here. A new list is its own
// original until Clone or a reader puts another identity in place.
FrameList::FrameList(Project* project, PassEdits passEdits)
    : SynchronizedItem(project, TypeValue::FrameList), originalIdentity(GetIdentity()),
      passEdits_(passEdits) {}

std::unique_ptr<FrameList> FrameList::Clone(Project* target, Contents contents) const {
    auto clone = std::make_unique<FrameList>(target, passEdits_);
    // Makes the clone a copy that later edits reach: CopyVisitor looks for this identity.
    clone->SetIdentity(GetIdentity());
    clone->originalIdentity = originalIdentity;
    clone->originalFrameCount = originalFrameCount;
    clone->make.Store(make.Get());
    clone->name.Store(name.Get());
    for (const Frame* const frame : frames) {
        // An unwanted filter or gobo takes its frame with it instead of leaving an open one. Open
        // frames pass both tests and stay, whatever is asked for.
        const bool isWanted =
            (contents.filters || !frame->filter.Get()) && (contents.gobos || !frame->gobo.Get());
        if (isWanted)
            clone->frames.AppendWithoutUndo(frame->Clone(target));
    }
    return clone;
}

bool FrameList::HasGobo() const {
    return frames.FindIf([](const Frame& frame) { return frame.gobo.Get(); });
}

// Multiplies the colours channel by channel, as light passes one filter after the other: two that
// let through half of the red leave 0.25. Without a filter the result is 1, 1, 1. Frames with a
// gobo and open ones don't count.
Vector3f FrameList::GetCombinedFilterColor() const {
    Vector3f combined{1, 1, 1};
    for (const Frame* const frame : frames) {
        if (!frame->filter.Get())
            continue;
        // 6504 K is also the default reference temperature, at which a colour needs no adaptation.
        const Vector3f color = frame->filter->color.Get().GetColorForTemperature(6504);
        combined = {combined.x * color.x, combined.y * color.y, combined.z * color.z};
    }
    return combined;
}

void FrameList::Accept(ProjectVisitor& visitor) {
    const VisitedNode visited(*this);
    visitor.VisitFrameList(*this);
    // The visitor may have removed the list, and then its frames must not be touched.
    if (visited.IsGone())
        return;
    frames.ForEach([&visitor](Frame& frame) {
        if (frame.filter.Get())
            visitor.VisitFilter(*frame.filter.Get());
        if (frame.gobo.Get())
            visitor.VisitGobo(*frame.gobo.Get());
    });
}

void FrameList::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    if (passEdits_ == PassEdits::Yes) {
        UpdateCopies<FrameList>(propertyId, flags);
        // The announcement doesn't tell which frame came or went, so each copy works that out by
        // comparing its frames with those of this list.
        if (propertyId == FramesId)
            UpdateCopies<FrameList>(flags,
                                    [&](FrameList& copy) { copy.FollowFrames(*this, flags.recorded); });
    }
    SynchronizedItem::PropertyChanged(propertyId, flags);
}

// Repeats one insertion or one removal. With A B here and A X B in the source, the first
// difference is at 1 and X is inserted there; with the two swapped, X is removed at 1. Any other
// difference in length leaves the frames alone.
void FrameList::FollowFrames(const FrameList& source, bool undo) {
    const uint32_t index = FindDifference(frames, source.frames);
    // One is added on either side rather than subtracted, because the counts are unsigned and 0 -
    // 1 would wrap around.
    if (frames.GetCount() + 1 == source.frames.GetCount())
        frames.Insert(index, source.frames.At(index)->Clone(GetProject()), undo);
    else if (frames.GetCount() != source.frames.GetCount() + 1)
        return;
    else if (undo)
        frames.RemoveAt(index);
    else
        frames.RemoveAtWithoutUndo(index);
}

void FrameList::ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) {
    if (passEdits_ == PassEdits::Yes && (propertyId == Frame::FilterId || propertyId == Frame::GoboId)) {
        // The ids tested above belong to Frame, which is what the cast relies on.
        const auto& changed = static_cast<const Frame&>(child);
        // The frames of a copy are matched by position, so the copies must have theirs in the same
        // order.
        const uint32_t index = frames.IndexOf(&child);
        UpdateCopies<FrameList>(flags, [&](FrameList& copy) {
            Frame* const frame = copy.frames.At(index);
            if (frame && propertyId == Frame::FilterId)
                frame->filter.Set(CloneNode(changed.filter.Get(), GetProject()), flags.recorded);
            else if (frame)
                frame->gobo.Set(CloneNode(changed.gobo.Get(), GetProject()), flags.recorded);
        });
    }
    SynchronizedItem::ChildItemPropertyChanged(child, propertyId, flags);
}

// Whether edits are passed on isn't part of the record; Deserialize gets that from its caller. The
// order of the fields is the one in which it reads them.
void FrameList::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    writer.WriteUuid(GetIdentity());
    writer.WriteUuid(originalIdentity);
    writer.Write<uint32_t>(originalFrameCount);
    writer.WriteString(make.Get());
    writer.WriteString(name.Get());
    writer.Write<uint32_t>(frames.GetCount());
    for (const Frame* const frame : frames)
        WriteFrame(*frame, context, writer);
}

std::unique_ptr<FrameList> FrameList::Deserialize(ProjectDeserializationContext& context,
                                                  Core::IO::StreamReader& reader, Project* project,
                                                  PassEdits passEdits) {
    auto list = std::make_unique<FrameList>(project, passEdits);
    list->TakeIdentity(reader.ReadUuid());
    list->originalIdentity = reader.ReadUuid();
    list->originalFrameCount = reader.Read<uint32_t>();
    list->make.Store(reader.ReadString());
    list->name.Store(reader.ReadString());
    const auto count = reader.Read<uint32_t>();
    // The count comes from the stream and may be too large for it. The loop ends at the first
    // failure instead of adding frames up to that number.
    for (uint32_t i = 0; i < count && !reader.IsFailed() && !context.IsFailed(); ++i)
        list->frames.AppendWithoutUndo(ReadFrame(context, reader, project));
    return CompleteRecord(context, reader, std::move(list));
}

std::unique_ptr<FrameList> FrameList::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                           const BlockTree& block, Project* project,
                                                           PassEdits passEdits) {
    if (block.GetName() != U"FrameList")
        return nullptr;
    auto list = std::make_unique<FrameList>(project, passEdits);
    list->TakeIdentity(context, block);
    block.GetUuid(context, U"OriginalIdentifier", list->originalIdentity);
    block.GetValue(context, U"OriginalFrameCount", list->originalFrameCount);
    ReadProperty(context, block, U"Make", list->make);
    ReadProperty(context, block, U"Name", list->name);
    for (const BlockTree* const child : block.GetChildren()) {
        // Children that are no frames give null and are skipped.
        if (std::unique_ptr<Frame> frame = ReadFrame(context, *child, project))
            list->frames.AppendWithoutUndo(std::move(frame));
    }
    // Comes after the loop, because it needs the frames: a block with five of them and a count of
    // 0 gets 5.
    if (list->originalFrameCount == 0)
        list->originalFrameCount = list->frames.GetCount();
    return context.IsFailed() ? nullptr : std::move(list);
}

} // namespace Model::Base
