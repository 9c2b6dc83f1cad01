/*
 * Ties each handle on a decoded picture to one counted use in a store. The factories obtain that
 * use through AddImage, FindImage or DecodeAhead, and the destructor gives it back. Where no store
 * takes the picture, the handle keeps its own image and a null store, so nothing is released. A
 * handle made by decoding ahead starts with just the id and asks the store for the image when it
 * is needed.
 */
#include "Model/Base/Resources/ImageStoredImage.h"

#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

namespace Model::Base {

using Core::Imaging::Image;
using Core::Imaging::ImageData;
using Core::Types::Ref;
using Core::Types::Uuid;

ImageStoredImage::Handle ImageStoredImage::Create(const Ref<Image>& image, ImageStore* store) {
    if (!image)
        return nullptr;
    // The store may return an equal image that it had already, so the handle is built from the
    // result and not from the argument.
    if (const Ref<Image> stored = store ? store->AddImage(image) : nullptr)
        return new ImageStoredImage(stored, store);
    return new ImageStoredImage(image, nullptr);
}

ImageStoredImage::Handle ImageStoredImage::Find(const Uuid& id, ImageStore* store) {
    const Ref<Image> image = store ? store->FindImage(id) : nullptr;
    return image ? new ImageStoredImage(image, store) : nullptr;
}

ImageStoredImage::Handle ImageStoredImage::MoveToStore(const Handle& handle, ImageStore* store) {
    // With a null store the shortcut doesn't apply: even a handle without a store is made anew, on
    // the same image.
    if (!handle || (store && handle->store_ == store))
        return handle;
    return Create(handle->GetImage(), store);
}

ImageStoredImage::~ImageStoredImage() {
    if (store_)
        store_->ReleaseImage(GetId());
}

void ImageStoredImage::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    const bool known = store_ && context.writtenImages.contains(GetId());
    writer.Write<bool>(known);
    if (known) {
        writer.WriteUuid(GetId());
        return;
    }
    // The image itself doesn't keep what it encodes.
    const Ref<ImageData> data = store_ ? store_->GetImageData(GetId()) : image_->GetImageData();
    // The id is recorded only after the bytes were written, because later handles in a store then
    // write a mere reference to them.
    if (data && data->Serialize(writer))
        context.writtenImages.insert(data->GetId());
    else
        context.SetFailure(U"(Imagestored image) image serialisation.");
}

ImageStoredImage::Handle ImageStoredImage::Deserialize(ProjectDeserializationContext& context,
                                                       Core::IO::StreamReader& reader, ImageStore* store) {
    const bool isAhead = store && context.decodesAhead;
    if (!reader.Read<bool>()) {
        const Ref<ImageData> data = ImageData::Deserialize(context, reader);
        // True means that one use was counted, which the new handle takes over. After false
        // nothing is counted, so Create has to count its own.
        if (isAhead && data && store->DecodeAhead(data->GetId(), data))
            return new ImageStoredImage(data->GetId(), store);
        return Create(Image::FromImageData(data, Core::Imaging::KeepData::Yes), store);
    }
    const Uuid id = reader.ReadUuid();
    // A reference brings no bytes, hence the null. If this fails, the store is searched, and the
    // context's image source comes last.
    if (isAhead && store->DecodeAhead(id, nullptr))
        return new ImageStoredImage(id, store);
    if (Handle handle = Find(id, store))
        return handle;
    return Create(context.imageSource ? context.imageSource(id) : nullptr, store);
}

ImageStoredImage::Handle ImageStoredImage::DeserializeBlockTree(Core::IO::StreamingContext& context,
                                                                const Core::IO::BlockTree& block,
                                                                ImageStore* store) {
    // The block holds either a whole image or just the id of one, which only a store can resolve.
    if (const Ref<Image> image = Image::Deserialize(context, block, block.GetName()))
        return Create(image, store);
    Uuid id;
    return block.GetUuid(context, U"I", id) ? Find(id, store) : nullptr;
}

} // namespace Model::Base
