/*
 * Copies, stores and reads a wheel, which is a few times and a type with an optional list of
 * frames. The shared field list keeps cloning, writing and reading in step. A wheel's name once
 * lived only in its frame list, so both ways of reading can take it from there, which works only
 * after the list has been read.
 */
#include "Model/Base/Fixtures/LightingFixtureWheel.h"

#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>

namespace Model::Base {

namespace {

constexpr uint32_t Named = 2024000005;

void ListFields(const auto& fields) {
    using Wheel = LightingFixtureWheel;
    // The name stands before the other fields in the stream, but only from this version on.
    fields.Since(Named, &Wheel::name);
    fields(&Wheel::type, &Wheel::minimumTime, &Wheel::maximumTime, &Wheel::minimumFrameTime,
           &Wheel::maximumFrameTime);
}

} // namespace

std::unique_ptr<LightingFixtureWheel> LightingFixtureWheel::Clone(Project* project) const {
    auto clone = std::make_unique<LightingFixtureWheel>(project);
    ListFields(CopyFields(*this, *clone));
    if (frameList.Get())
        clone->frameList.Store(frameList->Clone(project, {}));
    return clone;
}

// False without a frame list and for an empty one. The search looks for an exception, so a single
// frame without a gobo is enough for false: types 1 and 1 give true, 1 and 2 give false.
bool LightingFixtureWheel::HasOnlyTypeOneGobos() const {
    return frameList.Get() && !frameList->frames.IsEmpty() &&
           !frameList->frames.FindIf([](const FrameList::Frame& frame) {
               return !frame.gobo.Get() || frame.gobo->type.Get() != 1;
           });
}

void LightingFixtureWheel::Serialize(ProjectSerializationContext& context,
                                     Core::IO::StreamWriter& writer) const {
    ListFields(WriteFields(context, writer, *this));
    // The flag tells the reader whether a frame list follows.
    writer.Write<bool>(frameList.Get());
    if (frameList.Get())
        frameList->Serialize(context, writer);
}

std::unique_ptr<LightingFixtureWheel>
LightingFixtureWheel::Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                                  Project* project) {
    auto wheel = std::make_unique<LightingFixtureWheel>(project);
    ListFields(ReadFields(context, reader, *wheel));
    if (reader.Read<bool>())
        wheel->frameList.Store(FrameList::Deserialize(context, reader, project));
    // Older records have no name of their own for the wheel. Without a frame list either, it keeps
    // its default.
    if (context.version < Named && wheel->frameList.Get())
        wheel->name = wheel->frameList->name.Get();
    return CompleteRecord(context, reader, std::move(wheel));
}

std::unique_ptr<LightingFixtureWheel>
LightingFixtureWheel::DeserializeBlockTree(ProjectDeserializationContext& context,
                                           const Core::IO::BlockTree& block, Project* project) {
    if (block.GetName() != U"FixtureWheel")
        return nullptr;
    auto wheel = std::make_unique<LightingFixtureWheel>(project);
    block.GetValue(context, U"Type", wheel->type);
    block.GetValue(context, U"MinTime", wheel->minimumTime);
    block.GetValue(context, U"MaxTime", wheel->maximumTime);
    block.GetValue(context, U"MinFrameTime", wheel->minimumFrameTime);
    block.GetValue(context, U"MaxFrameTime", wheel->maximumFrameTime);
    // A wheel without this block is accepted and has no frames.
    if (const Core::IO::BlockTree* const content = block.FindChild(U"FrameList"))
        wheel->frameList.Store(FrameList::DeserializeBlockTree(context, *content, project));
    // Blocks give no name for the wheel itself, so here that of the list is used in every version.
    if (wheel->frameList.Get())
        wheel->name = wheel->frameList->name.Get();
    // A value or frame list that failed the context costs the whole wheel, so callers never get a
    // half-filled one.
    return context.IsFailed() ? nullptr : std::move(wheel);
}

} // namespace Model::Base
