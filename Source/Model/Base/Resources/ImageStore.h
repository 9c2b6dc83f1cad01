#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/Imaging/Image.h"
#include "Core/Imaging/ImageData.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"
#include "Core/Types/Uuid.h"

#include <cstdint>
#include <map>
#include <memory>
#include <mutex>

namespace Model::Base {

/// All pictures of a project, each once: its encoded bytes, and the decoded image while somebody uses it.
///
/// Only `ImageStoredImageData` and `ImageStoredImage` talk to it; everybody else holds one of these. An entry
/// lives as long as one of them refers to it. Any thread may come; decoding one large picture doesn't hold up
/// the others.
class ImageStore : public Core::ReferenceCounted {
public:
    // What is found or added counts as one use, until it is released.

    /// The entry's own data: an equal picture may be there already. Null for a picture without an identity.
    Core::Types::Ref<Core::Imaging::ImageData>
    AddImageData(const Core::Types::Ref<Core::Imaging::ImageData>& data);
    Core::Types::Ref<Core::Imaging::ImageData> FindImageData(const Core::Types::Uuid& id);
    void ReleaseImageData(const Core::Types::Uuid& id);

    /// The same for an image, which is encoded when its picture is new. Null also when that fails.
    Core::Types::Ref<Core::Imaging::Image> AddImage(const Core::Types::Ref<Core::Imaging::Image>& image);
    /// Decodes it unless that was done or has failed before.
    Core::Types::Ref<Core::Imaging::Image> FindImage(const Core::Types::Uuid& id);
    void ReleaseImage(const Core::Types::Uuid& id);

    /// While a project is loaded: the worker pool decodes the picture meanwhile. New ones come with their
    /// data, others with null. False when there is no such picture, or it is known to be none; then nothing
    /// is counted.
    bool DecodeAhead(const Core::Types::Uuid& id, const Core::Types::Ref<Core::Imaging::ImageData>& data);
    /// Waits for all of them. False when bytes were no picture that somebody uses.
    bool FinishDecoding();

    // These count nothing.

    /// Null also for bytes that are no picture. Waits for who decodes it, or does so.
    Core::Types::Ref<Core::Imaging::Image> GetImage(const Core::Types::Uuid& id);

    /// Null when there is no such entry.
    Core::Types::Ref<Core::Imaging::ImageData> GetImageData(const Core::Types::Uuid& id) const;
    struct Decoded {
        Core::Types::Ref<Core::Imaging::Image> image; ///< Null while nobody has asked for it.
        bool failed = false;                          ///< The bytes are no picture.
    };
    Decoded GetDecoded(const Core::Types::Uuid& id) const;

    uint32_t GetCount() const;

    /// For old projects, which store pictures that nothing refers to.
    void RemoveUnused();

    /// Adds the pictures of an old project's "ImageStore" block. False for a block of another name.
    bool DeserializeBlockTree(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block);

private:
    struct Entry {
        Core::Types::Ref<Core::Imaging::ImageData> data;
        Core::Types::Ref<Core::Imaging::Image> image;
        uint32_t dataUses = 0;
        uint32_t imageUses = 0;
        uint32_t decoders = 0; ///< Threads that need the entry although nothing counts yet.
        bool abandoned = false;
        bool failed = false;
        bool isAhead = false; ///< Its uses were counted before it was decoded.
        std::mutex decoding; ///< Held while the image is decoded, and never taken under the store's lock.
    };

    // With the lock held.

    Entry* Find(const Core::Types::Uuid& id) const;
    /// Or finds it. Null without data or an identity.
    Entry* Add(const Core::Types::Ref<Core::Imaging::ImageData>& data);
    Core::Types::Ref<Core::Imaging::Image> Use(Entry& entry);
    /// Unless that was done or has failed before. Gives the lock back meanwhile. The entry may be gone then.
    Core::Types::Ref<Core::Imaging::Image> Decode(Entry& entry, std::unique_lock<std::mutex>& lock,
                                                  bool isUse);
    /// Removes the entry when its last use has gone. What it returns is destroyed after the lock was given
    /// back.
    std::unique_ptr<Entry> RemoveUnused(Entry& entry);

    std::map<Core::Types::Uuid, std::unique_ptr<Entry>> entries_;
    mutable std::mutex lock_;
};

} // namespace Model::Base
