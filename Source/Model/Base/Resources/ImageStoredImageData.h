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

/// One use of a picture as its file holds it: in materials, meshes, environment images. A store gives all
/// equal ones the same bytes; without a store (null), as in built-in models, the handle has its own.
///
/// A stream holds each picture once. The record is
///
///   u8 1 | uuid                 for one that was written before
///   u8 0 | image data           for a new one, see Core::Imaging::ImageData
class ImageStoredImageData : public Core::ReferenceCounted {
public:
    using Handle = Core::Types::Ref<ImageStoredImageData>;

    /// For new data. Where the store has this picture already, its data are used. Null for null.
    static Handle Create(const Core::Types::Ref<Core::Imaging::ImageData>& data, ImageStore* store);
    /// Null when the store doesn't have it.
    static Handle Find(const Core::Types::Uuid& id, ImageStore* store);
    /// The handle itself when it belongs there already.
    static Handle MoveToStore(const Handle& handle, ImageStore* store);
    ~ImageStoredImageData() override;

    const Core::Types::Uuid& GetId() const { return data_->GetId(); }
    const Core::Types::Ref<Core::Imaging::ImageData>& GetData() const { return data_; }
    /// The store's decoded image, or else decoded anew by each call. Null when the bytes are no picture.
    Core::Types::Ref<Core::Imaging::Image> GetImage() const;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    /// Null without a failure for a reference to a picture that nobody has.
    static Handle Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                              ImageStore* store);
    static Handle DeserializeBlockTree(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block,
                                       ImageStore* store);

private:
    ImageStoredImageData(Core::Types::Ref<Core::Imaging::ImageData> data, ImageStore* store)
        : data_(std::move(data)), store_(store) {}

    const Core::Types::Ref<Core::Imaging::ImageData> data_;
    const Core::Types::Ref<ImageStore> store_; ///< Where the use is counted; may be null.
};

} // namespace Model::Base
