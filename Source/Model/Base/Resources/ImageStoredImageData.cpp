/*
 * Shares the encoded bytes of pictures between handles, and decodes them only on request. A handle
 * with a store owns one use there, taken by Create or Find and released by the destructor. On
 * writing, the bytes go into the stream once, or to the context's image sink if it has one. On
 * reading, an id is looked up in the store first and then in the context's image source.
 */
#include "Model/Base/Resources/ImageStoredImageData.h"

#include "Core/Types/StringFormatter.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

using Core::Imaging::Image;
using Core::Imaging::ImageData;
using Core::Types::Ref;
using Core::Types::Uuid;

ImageStoredImageData::Handle ImageStoredImageData::Create(const Ref<ImageData>& data, ImageStore* store) {
    if (!data)
        return nullptr;
    // For an equal picture the store returns the data it has already, and the handle drops the
    // ones passed in. Data that the store doesn't take stay with a handle whose store is null, so
    // that its destructor releases nothing.
    if (const Ref<ImageData> stored = store ? store->AddImageData(data) : nullptr)
        return new ImageStoredImageData(stored, store);
    return new ImageStoredImageData(data, nullptr);
}

ImageStoredImageData::Handle ImageStoredImageData::Find(const Uuid& id, ImageStore* store) {
    const Ref<ImageData> data = store ? store->FindImageData(id) : nullptr;
    return data ? new ImageStoredImageData(data, store) : nullptr;
}

ImageStoredImageData::Handle ImageStoredImageData::MoveToStore(const Handle& handle, ImageStore* store) {
    if (!handle || (store && handle->store_ == store))
        return handle;
    return Create(handle->data_, store);
}

ImageStoredImageData::~ImageStoredImageData() {
    if (store_)
        store_->ReleaseImageData(GetId());
}

Ref<Image> ImageStoredImageData::GetImage() const {
    // GetDecoded only looks: it neither counts a use nor starts decoding. A known failure returns
    // null at once instead of trying the same bytes again.
    const ImageStore::Decoded decoded = store_ ? store_->GetDecoded(GetId()) : ImageStore::Decoded();
    if (decoded.image || decoded.failed)
        return decoded.image;
    return Image::FromImageData(data_, Core::Imaging::KeepData::Yes);
}

void ImageStoredImageData::Serialize(ProjectSerializationContext& context,
                                     Core::IO::StreamWriter& writer) const {
    const bool known = store_ && context.writtenImages.contains(GetId());
    // The flag says that a uuid follows. Without a sink, two handles of one stored picture write 0
    // with the bytes, then 1 with the id; with a sink, even the first writes 1.
    writer.Write<bool>(context.imageSink || known);
    if (context.imageSink) {
        writer.WriteUuid(GetId());
        if (!context.imageSink(data_))
            context.SetFailure(
                Core::Types::Format(U"Failed to store data externally for image '{0}'.", GetId().ToString()));
    } else if (known) {
        writer.WriteUuid(GetId());
    } else {
        if (!data_->Serialize(writer))
            context.SetFailure({});
        context.writtenImages.insert(GetId());
    }
}

ImageStoredImageData::Handle ImageStoredImageData::Deserialize(ProjectDeserializationContext& context,
                                                               Core::IO::StreamReader& reader,
                                                               ImageStore* store) {
    if (!reader.Read<bool>())
        return Create(ImageData::Deserialize(context, reader), store);
    const Uuid id = reader.ReadUuid();
    // A picture that came earlier in the stream with its bytes is in the store by now, so the
    // external source is asked only for the rest.
    if (Handle handle = Find(id, store))
        return handle;
    const Ref<Image> image = context.imageSource ? context.imageSource(id) : nullptr;
    if (!image)
        return nullptr;
    const Ref<ImageData> data = image->GetImageData();
    // An image without data is a failure, unlike an id that nobody knows. Create then turns the
    // null data into a null handle.
    if (!data)
        context.SetFailure(Core::Types::Format(U"No data for external (imagestored image data) image '{0}'.",
                                               id.ToString()));
    return Create(data, store);
}

ImageStoredImageData::Handle ImageStoredImageData::DeserializeBlockTree(Core::IO::StreamingContext& context,
                                                                        const Core::IO::BlockTree& block,
                                                                        ImageStore* store) {
    const Ref<Image> image = Image::Deserialize(context, block, block.GetName());
    if (!image) {
        Uuid id;
        return block.GetUuid(context, U"I", id) ? Find(id, store) : nullptr;
    }
    // Where the store has the picture, its bytes are used, and none have to be fetched from the
    // image just read.
    if (Handle handle = Find(image->GetId(), store))
        return handle;
    const Ref<ImageData> data = image->GetImageData();
    if (!data)
        context.SetFailure(U"No data for block tree (imagestored image data) image.");
    return Create(data, store);
}

} // namespace Model::Base
