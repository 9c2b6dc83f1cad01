#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Imaging/Video/WMFVideoReader.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Interoperability/ILDA/ILDAFile.h"

#include <cstdint>
#include <functional>
#include <memory>
#include <vector>

namespace Model::RealTime {

/// A file that a video shows. It is looked for and read on a thread of its own, so that nobody waits for a
/// disk or a large photograph. Closing doesn't wait either.
class MediaFile {
public:
    /// One of these, or nothing when there is no such file or it can't be read.
    struct Content {
        Core::Types::Ref<Core::Imaging::Image> picture{}; ///< A still, or the first one of the film.
        Core::Types::Ref<Interoperability::ILDA::ILDAFile> laserShow{}; ///< Has frames.
        Core::Imaging::Video::WMFVideoReader film{}; ///< Paused; it goes on into that picture.
    };

    /// The first of the paths that is there. Pictures are stretched to this size.
    MediaFile(std::vector<Core::Types::String> paths, uint32_t width, uint32_t height);
    MediaFile(const MediaFile&) = delete;
    MediaFile& operator=(const MediaFile&) = delete;

    /// For pictures of this size. Null when nothing can have it.
    static Core::Types::Ref<Core::Imaging::Image> CreatePicture(uint32_t width, uint32_t height);

    /// Null until it was read.
    Content* GetContent() const;

private:
    struct Result;

    static Content Read(const std::vector<Core::Types::String>& paths, uint32_t width, uint32_t height,
                        const std::function<bool()>& isWanted);
    /// Null when it is no picture, and when nobody wants it any more.
    static Core::Types::Ref<Core::Imaging::Image> ReadPicture(const Core::Types::String& path, uint32_t width,
                                                              uint32_t height,
                                                              const std::function<bool()>& isWanted);
    /// Whatever else it is, it may be a film.
    static Content ReadFilm(const Core::Types::String& path, uint32_t width, uint32_t height,
                            const std::function<bool()>& isWanted);

    /// The thread knows by it whether somebody still wants the file.
    const std::shared_ptr<Result> result_;
};

} // namespace Model::RealTime
