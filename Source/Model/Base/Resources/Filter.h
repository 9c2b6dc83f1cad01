#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/LibraryOrigin.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Resources/FilterColor.h"

#include <memory>

namespace Model::Base {

/// A colour filter (gel) from the fixture library. Its record:
///
///   uuid | library origin | str make, code, name, part number, origin | filter color
///        | f horizontal frost | f vertical frost
///
/// Before 230000006 the colour was u8 red, green, blue, 255, as the screen shows it.
class Filter : public ProjectItem {
public:
    enum PropertyId : uint32_t {
        MakeId = 0x100001,
        CodeId = 0x100002,
        NameId = 0x100003,
        PartNumberId = 0x100004,
        OriginId = 0x100006,
        ColorId = 0x100007,
        HorizontalFrostId = 0x100008,
        VerticalFrostId = 0x100009,
    };

    explicit Filter(Project* project) : ProjectItem(project, TypeValue::Filter) {}

    /// With an identity of its own.
    std::unique_ptr<Filter> Clone(Project* target) const;
    /// Whether it is the same filter to the user, wherever it came from.
    bool IsEqual(const Filter& other) const;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, and for a block of another name.
    static std::unique_ptr<Filter> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project* project);
    static std::unique_ptr<Filter> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                        const Core::IO::BlockTree& block, Project* project);

    DocumentProperty<Core::Types::String> make{this, MakeId, U""};
    DocumentProperty<Core::Types::String> code{this, CodeId, U""};
    DocumentProperty<Core::Types::String> name{this, NameId, U""};
    DocumentProperty<Core::Types::String> partNumber{this, PartNumberId, U""};
    DocumentProperty<Core::Types::String> origin{this, OriginId, U""};
    DocumentProperty<FilterColor> color{this, ColorId};
    // How much it softens the beam: 0 is clear.
    DocumentProperty<float> horizontalFrost{this, HorizontalFrostId};
    DocumentProperty<float> verticalFrost{this, VerticalFrostId};

    LibraryOrigin libraryOrigin;
};

} // namespace Model::Base
