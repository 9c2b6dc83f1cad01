#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/RealTime/Video.h"

#include <memory>

namespace Model::Base {

class ProjectSerializationContext;

/// A video input of the computer, whose picture materials can show. Its record:
///
///   str name | str source | str stored text
///
/// Each load gives it a new identity.
class VideoCapture : public ProjectItem {
public:
    enum PropertyId : uint32_t {
        NameId = 0x460001,
        SourceId = 0x460002,
        StoredTextId = 0x460003,
    };

    explicit VideoCapture(Project* project) : ProjectItem(project, TypeValue::VideoCapture) {}

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    /// Null when the context has failed.
    static std::unique_ptr<VideoCapture> Deserialize(ProjectDeserializationContext& context,
                                                     Core::IO::StreamReader& reader, Project* project);

    void Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) override;
    void Detach(bool byUndo) override;
    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;

    DocumentProperty<Core::Types::String> name{this, NameId, U""};        ///< Also that of the stream.
    DocumentProperty<Core::Types::String> source{this, SourceId};         ///< Which device.
    DocumentProperty<Core::Types::String> storedText{this, StoredTextId}; ///< Kept as it is.

private:
    std::unique_ptr<RealTime::Video> video_; ///< While the item is attached. Null without live links.
};

} // namespace Model::Base
