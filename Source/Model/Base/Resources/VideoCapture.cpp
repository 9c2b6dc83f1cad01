#include "Model/Base/Resources/VideoCapture.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

void VideoCapture::Serialize(ProjectSerializationContext&, Core::IO::StreamWriter& writer) const {
    WriteProperties(writer, name, source, storedText);
}

std::unique_ptr<VideoCapture> VideoCapture::Deserialize(ProjectDeserializationContext& context,
                                                        Core::IO::StreamReader& reader, Project* project) {
    auto capture = std::make_unique<VideoCapture>(project);
    ReadProperties(reader, capture->name, capture->source, capture->storedText);
    return CompleteRecord(context, reader, std::move(capture));
}

} // namespace Model::Base
