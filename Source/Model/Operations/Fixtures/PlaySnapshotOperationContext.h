#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Model/Base/Universes/Snapshot.h"

#include <cstdint>
#include <deque>
#include <memory>

namespace Model::Base {
class Project;
}

namespace Model::Operations {

/// Lets a project do what a snapshot has recorded: its levels stand above those of consoles, and its pictures
/// above those of live streams, until they are released. Cameras stay where the snapshot has left them.
///
/// All calls come from the main thread, which holds no lock. Workers decode the pictures, one frame ahead.
class PlaySnapshotOperationContext {
public:
    explicit PlaySnapshotOperationContext(Base::Project& project);
    ~PlaySnapshotOperationContext();

    /// What the frame doesn't contain stays as it is. A frame that doesn't exist sets every patched channel
    /// to 0.
    void ApplyFrame(const Base::Snapshot& snapshot, uint32_t index);
    /// Once in each step: pictures that weren't ready with their frame may be now.
    void ShowPictures();
    /// Everything that was taken over, also from what is no longer patched as it was.
    void Release();

private:
    struct Content;

    struct Stream {
        Core::Types::String name;
        std::shared_ptr<Content> current; ///< Of the last frame that has the stream.
        std::shared_ptr<Content> next;    ///< Of the coming frame.
        bool isWaiting = false;           ///< `current` isn't shown yet.
        /// The same object as long as pictures have the same size, so that textures can be renewed.
        Core::Types::Ref<Core::Imaging::Image> picture;
    };

    Stream* FindStream(const Core::Types::String& name);
    /// A new one where there is none.
    Stream& GetStream(const Core::Types::String& name);
    void PlaceCameras(const Base::Snapshot::Frame& frame);
    void DecodePictures(const Base::Snapshot& snapshot, uint32_t index);
    static void TakePicture(Stream& stream);

    Base::Project& project_;
    std::deque<Stream> streams_;
};

} // namespace Model::Operations
