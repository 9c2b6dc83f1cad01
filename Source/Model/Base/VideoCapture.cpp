/*
 * Stores a video capture as three strings, its name, source and stored text, and reads them back
 * in the same order.
 */
#include "Model/Base/VideoCapture.h"

#include "Model/Base/Project.h"

namespace Model::Base {

void VideoCapture::Serialize(ProjectSerializationContext&, Core::IO::StreamWriter& writer) const {
    writer.WriteString(name.Get());
    writer.WriteString(source.Get());
    writer.WriteString(storedText.Get());
}

std::unique_ptr<VideoCapture> VideoCapture::Deserialize(ProjectDeserializationContext& context,
                                                        Core::IO::StreamReader& reader, Project* project) {
    auto capture = std::make_unique<VideoCapture>(project);
    capture->name.Store(reader.ReadString());
    capture->source.Store(reader.ReadString());
    capture->storedText.Store(reader.ReadString());
    if (!reader.IsFailed() && !context.IsFailed())
        return capture;
    // The reader alone may have failed, so the failure is passed on to the context, where the
    // caller can see it.
    context.SetFailure({});
    return nullptr;
}

} // namespace Model::Base
