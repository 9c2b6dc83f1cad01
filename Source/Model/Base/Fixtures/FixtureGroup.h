#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/Object.h"

#include <memory>

namespace Model::Base {

/// A named list of fixtures, as lighting consoles keep them. A fixture that is removed leaves its groups, and
/// undo brings it back there. Its record:
///
///   uuid | u32 number | str name | u32 count, uuid of each fixture
class FixtureGroup : public ProjectItem {
public:
    enum PropertyId : uint32_t {
        NumberId = 0x490001,
        NameId = 0x490002,
        EntriesId = 0x490003,
    };

    class FixtureEntry;

    explicit FixtureGroup(Project* project) : ProjectItem(project, TypeValue::FixtureGroup) {}

    void ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) override;

    /// Entries that have lost their fixture without undo are left out.
    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    /// After the fixtures, which the context knows. Null when the context has failed.
    static std::unique_ptr<FixtureGroup> Deserialize(ProjectDeserializationContext& context,
                                                     Core::IO::StreamReader& reader, Project* project);

    DocumentProperty<uint32_t> number{this, NumberId};
    DocumentProperty<Core::Types::String> name{this, NameId, U""};
    DocumentNodeList<FixtureEntry> entries{this, EntriesId};

private:
    void ReadEntry(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);
};

class FixtureGroup::FixtureEntry : public ProjectItem {
public:
    enum PropertyId : uint32_t {
        FixtureId = 0x4A0001,
    };

    FixtureEntry(Project* project, Object* newFixture) : ProjectItem(project, TypeValue::FixtureGroupEntry) {
        fixture.Store(newFixture);
    }

    DocumentNodeReferenceProperty<Object> fixture{this, FixtureId};
};

} // namespace Model::Base
