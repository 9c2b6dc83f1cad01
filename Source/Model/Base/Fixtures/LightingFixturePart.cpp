/*
 * Builds, copies, moves and stores one part of a fixture, which is a fixed joint with a body. Both
 * ways of reading fill the joint first, because the body needs its origin, and give a part only
 * when there is a body. The transformations are derived, so neither a clone nor a record carries
 * them, and they have to be worked out again for a new part.
 */
#include "Model/Base/Fixtures/LightingFixturePart.h"

#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

namespace {

using Joint = LightingFixturePart::Joint;

// The one list of joint fields for writing and reading. Its order is that of the stored record, so
// a field moved here makes existing records unreadable.
void ListFields(const auto& fields) {
    fields(&Joint::parentIndex, &Joint::axis, &Joint::axisIndex, &Joint::origin, &Joint::direction,
           &Joint::range, &Joint::minimumTime);
}

} // namespace

LightingFixturePart::LightingFixturePart(Project* project, const Joint& partJoint,
                                         std::unique_ptr<LightingFixtureBody> partBody)
    : ProjectItem(project, TypeValue::LightingFixturePart), joint(partJoint) {
    body.Store(std::move(partBody));
    // Each part starts with a new lens body. It is neither cloned nor stored.
    lensBody.Store(std::make_unique<LightingFixtureLensBody>(project));
}

std::unique_ptr<LightingFixturePart> LightingFixturePart::Clone(Project* project) const {
    return std::make_unique<LightingFixturePart>(project, joint, body->Clone(project));
}

void LightingFixturePart::Move(const Core::Types::Composite::Matrix4f& matrix) {
    // An axis at rest gives the same matrix in frame after frame. Leaving here spares the
    // listeners a change that is none.
    if (movingTransformation.Get() == matrix)
        return;
    movingTransformation.Store(matrix);
    PropertyChanged(MovingTransformationId, {.propagate = false});
}

void LightingFixturePart::Serialize(ProjectSerializationContext& context,
                                    Core::IO::StreamWriter& writer) const {
    ListFields(WriteFields(context, writer, joint));
    body->Serialize(context, writer);
}

// Reads in the order in which Serialize writes: the joint, then the body. The location of the
// power connector isn't in this record and has to come from the caller.
std::unique_ptr<LightingFixturePart> LightingFixturePart::Deserialize(ProjectDeserializationContext& context,
                                                                      Core::IO::StreamReader& reader,
                                                                      Project* project,
                                                                      uint32_t powerConnectorLocation) {
    Joint joint;
    ListFields(ReadFields(context, reader, joint));
    std::unique_ptr<LightingFixtureBody> body =
        LightingFixtureBody::Deserialize(context, reader, project, joint.origin, powerConnectorLocation);
    return body ? std::make_unique<LightingFixturePart>(project, joint, std::move(body)) : nullptr;
}

std::unique_ptr<LightingFixturePart>
LightingFixturePart::DeserializeBlockTree(ProjectDeserializationContext& context,
                                          const Core::IO::BlockTree& block, Project* project,
                                          uint32_t powerConnectorLocation) {
    // A block of another name gives null without marking the context as failed, so a caller can
    // tell it from a broken part.
    if (block.GetName() != U"FixturePart")
        return nullptr;
    Joint joint;
    block.GetValue(context, U"HostPartIndex", joint.parentIndex);
    block.GetValue(context, U"HostAxis", joint.axis);
    block.GetValue(context, U"HostAxisIndex", joint.axisIndex);
    block.GetValue(context, U"HostAxisOrigin", joint.origin);
    block.GetValue(context, U"HostAxisDirection", joint.direction);
    block.GetValue(context, U"HostAxisRange", joint.range);
    block.GetValue(context, U"HostAxisMinTime", joint.minimumTime);
    const Core::IO::BlockTree* const content = block.FindChild(U"Body");
    std::unique_ptr<LightingFixtureBody> body;
    // Without this check a body would be built around a joint whose values couldn't be read.
    if (content && !context.IsFailed())
        body = LightingFixtureBody::DeserializeBlockTree(context, *content, U"Body", project, joint.origin,
                                                         powerConnectorLocation);
    // A part can't do without its body, so a missing block fails the context just as an unreadable
    // one does.
    if (!body)
        context.SetFailure(U"Body");
    return body ? std::make_unique<LightingFixturePart>(project, joint, std::move(body)) : nullptr;
}

} // namespace Model::Base
