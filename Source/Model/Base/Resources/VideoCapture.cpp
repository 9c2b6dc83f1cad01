/*
 * Gives a project item a live video stream while it is attached. Attach creates the stream with
 * the item's identity, name and source, PropertyChanged passes later changes of name and source on
 * to it, and Detach drops it. The record holds three texts only, so a loaded item has no stream
 * before Attach.
 */
#include "Model/Base/Resources/VideoCapture.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

void VideoCapture::Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) {
    ProjectItem::Attach(owner, byUndo, reparentOnly);
    // An item that only changes its owner keeps the stream it has.
    if (reparentOnly)
        return;
    video_ = RealTime::Video::Create({GetIdentity(), name.Get(), 640, 360});
    if (video_)
        video_->SetSource(source.Get());
}

void VideoCapture::Detach(bool byUndo) {
    ProjectItem::Detach(byUndo);
    video_ = nullptr;
}

void VideoCapture::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    // Without a stream nothing is lost: Attach reads both properties again.
    if (video_ && propertyId == NameId)
        video_->SetName(name.Get());
    else if (video_ && propertyId == SourceId)
        video_->SetSource(source.Get());
    ProjectItem::PropertyChanged(propertyId, flags);
}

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
