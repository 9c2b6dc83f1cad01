#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Imaging/Image.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Resources/ImageStore.h"

namespace Model::Base {

class ProjectDeserializationContext;
class ProjectSerializationContext;

/// One use of a decoded picture: in gobos, plots, the project's logo. A store decodes it once for all, and
/// keeps the pixels as long as one such handle lives. Without a store (null) the handle has its own image.
///
/// The record is that of `ImageStoredImageData`.
class ImageStoredImage : public Core::ReferenceCounted {
public:
    using Handle = Core::Types::Ref<ImageStoredImage>;

    /// For a new image. Where the store has this picture already, its image is used. Null for null.
    static Handle Create(const Core::Types::Ref<Core::Imaging::Image>& image, ImageStore* store);
    /// Null when the store doesn't have it, or has bytes that are no picture.
    static Handle Find(const Core::Types::Uuid& id, ImageStore* store);
    /// The handle itself when it belongs there already.
    static Handle MoveToStore(const Handle& handle, ImageStore* store);
    ~ImageStoredImage() override;

    const Core::Types::Uuid& GetId() const { return id_; }
    /// Never null once the project is loaded.
    Core::Types::Ref<Core::Imaging::Image> GetImage() const {
        return image_ ? image_ : store_->GetImage(id_);
    }

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    /// Null without a failure for a reference to a picture that nobody has.
    static Handle Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                              ImageStore* store);
    static Handle DeserializeBlockTree(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block,
                                       ImageStore* store);

private:
    ImageStoredImage(const Core::Types::Ref<Core::Imaging::Image>& image, ImageStore* store)
        : id_(image->GetId()), image_(image), store_(store) {}
    ImageStoredImage(const Core::Types::Uuid& id, ImageStore* store) : id_(id), store_(store) {}

    const Core::Types::Uuid id_;
    const Core::Types::Ref<Core::Imaging::Image> image_; ///< Null when the store was still to decode it.
    const Core::Types::Ref<ImageStore> store_; ///< Where the use is counted; may be null.
};

} // namespace Model::Base
