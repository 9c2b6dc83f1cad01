/*
 * Keeps the entries of a group in step with their fixtures and stores them as uuids. An entry that
 * loses its fixture in a recorded change is removed at once, while one that loses it otherwise
 * stays in the list and is skipped when writing. Reading looks the uuids up in the context, so the
 * fixtures have to be there first.
 */
#include "Model/Base/Fixtures/FixtureGroup.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>

namespace Model::Base {

using Core::Types::Uuid;

void FixtureGroup::ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) {
    ProjectItem::ChildItemPropertyChanged(child, propertyId, flags);
    // The test of the property id is also what justifies the cast below, as FixtureId belongs to
    // FixtureEntry.
    if (!IsAttached() || propertyId != FixtureEntry::FixtureId || !flags.recorded)
        return;
    if (!static_cast<const FixtureEntry&>(child).fixture.Get())
        entries.RemoveAt(entries.IndexOf(&child));
}

void FixtureGroup::Serialize(ProjectSerializationContext&, Core::IO::StreamWriter& writer) const {
    const auto hasFixture = [](const FixtureEntry* entry) { return entry->fixture.Get() != nullptr; };
    writer.WriteUuid(GetIdentity());
    WriteProperties(writer, number, name);
    // Counted by the same test as in the loop, since the reader takes as many uuids as this number
    // says.
    writer.Write<uint32_t>(static_cast<uint32_t>(std::ranges::count_if(entries, hasFixture)));
    for (const FixtureEntry* const entry : entries) {
        if (hasFixture(entry))
            writer.WriteUuid(entry->fixture.Get()->GetIdentity());
    }
}

std::unique_ptr<FixtureGroup> FixtureGroup::Deserialize(ProjectDeserializationContext& context,
                                                        Core::IO::StreamReader& reader, Project* project) {
    auto group = std::make_unique<FixtureGroup>(project);
    group->TakeIdentity(reader.ReadUuid());
    ReadProperties(reader, group->number, group->name);
    const auto count = reader.Read<uint32_t>();
    for (uint32_t i = 0; i < count && !context.IsFailed() && !reader.IsFailed(); ++i)
        group->ReadEntry(context, reader);
    return CompleteRecord(context, reader, std::move(group));
}

void FixtureGroup::ReadEntry(ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
    const Uuid identity = reader.ReadUuid();
    // A uuid that was cut short would otherwise be looked up and reported as unresolved.
    if (reader.IsFailed())
        return;
    // An unknown fixture is a failure, which ends the loop in Deserialize, unless the context has
    // loose fixtures. Then it is counted and skipped: three uuids with one unknown give two
    // entries.
    const auto found = context.fixtures.find(identity);
    if (found != context.fixtures.end())
        entries.AppendWithoutUndo(
            std::make_unique<FixtureEntry>(GetProject(), static_cast<Object*>(found->second)));
    else if (context.HasLooseFixtures())
        ++context.unresolvedGroupMembers;
    else
        context.SetFailure(
            Core::Types::Format(U"Unresolved fixture group fixture '{0}'.", identity.ToString()));
}

} // namespace Model::Base
