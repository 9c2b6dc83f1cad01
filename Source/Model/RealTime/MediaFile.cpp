/*
 * Finds and reads a media file on a detached thread and hands the result over once it is complete.
 * The constructor starts the thread with only a weak pointer to the shared result, so dropping the
 * object tells the reader that it can stop. Read takes the first path that exists and chooses by
 * its extension between a picture, a laser show and a film. GetContent can be polled meanwhile, as
 * it gives null until the flag is set.
 */
#include "Model/RealTime/MediaFile.h"

#include "Core/IO/File.h"
#include "Core/Imaging/ExifOrientation.h"
#include "Platform/Clock.h"
#include "Platform/Threads.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <utility>

namespace Model::RealTime {

using Core::Imaging::Image;
using Core::Imaging::ImageData;
using Core::IO::File;
using Core::Types::Ref;
using Core::Types::String;
using Interoperability::ILDA::ILDAFile;

// Owned by the MediaFile; the thread shares it just while it stores the content. The content may
// be touched by others only after the flag is set.
struct MediaFile::Result {
    Content content;
    std::atomic<bool> isComplete = false;
};

MediaFile::MediaFile(std::vector<String> paths, uint32_t width, uint32_t height)
    : result_(std::make_shared<Result>()) {
    Platform::RunDetached("Media file",
                          [paths = std::move(paths), width, height, target = std::weak_ptr(result_)] {
                              const auto isWanted = [&target] { return !target.expired(); };
                              Content content = Read(paths, width, height, isWanted);
                              // The locked pointer keeps the result alive during the move, even if
                              // the MediaFile goes away meanwhile.
                              if (const std::shared_ptr<Result> result = target.lock()) {
                                  result->content = std::move(content);
                                  // Must come after the content: a reader that sees true then also
                                  // sees the finished content.
                                  result->isComplete = true;
                              }
                          });
}

Ref<Image> MediaFile::CreatePicture(uint32_t width, uint32_t height) {
    if (!width || !height)
        return nullptr;
    return Image::Create(Core::Types::Uuid::Create(), width, height, Core::Imaging::Alpha::Opaque,
                         Core::Imaging::PixelFormat::Bgra8);
}

MediaFile::Content* MediaFile::GetContent() const {
    return result_->isComplete ? &result_->content : nullptr;
}

MediaFile::Content MediaFile::Read(const std::vector<String>& paths, uint32_t width, uint32_t height,
                                   const std::function<bool()>& isWanted) {
    // If this file turns out to be unreadable, the later paths aren't tried.
    const auto path = std::ranges::find_if(paths, [](const String& each) { return File::Exists(each); });
    if (path == paths.end())
        return {};
    const String extension = File::GetExtension(*path).ToLower();
    if (extension == U"jpg" || extension == U"jpeg" || extension == U"png")
        return {.picture = ReadPicture(*path, width, height, isWanted)};
    if (extension != U"ild")
        return ReadFilm(*path, width, height, isWanted);
    const Ref<ILDAFile> laserShow = ILDAFile::Load(*path);
    return {.laserShow = laserShow && !laserShow->GetFrames().empty() ? laserShow : nullptr};
}

Ref<Image> MediaFile::ReadPicture(const String& path, uint32_t width, uint32_t height,
                                  const std::function<bool()>& isWanted) {
    const Ref<ImageData> data = ImageData::LoadFromFile(path);
    // A large one takes much memory while it is decoded, so this is done one after the other.
    static std::mutex decoding;
    const std::lock_guard guard(decoding);
    // Asked after the wait for the mutex, so a picture dropped while it queued isn't decoded.
    const Ref<Image> source = isWanted() ? Image::FromImageData(data, Core::Imaging::KeepData::No) : nullptr;
    if (!source || source->GetPixels().empty())
        return nullptr;
    const Ref<Image> picture = CreatePicture(width, height);
    if (picture)
        picture->SetPixelsScaled(source->GetBytes().data(), source->GetWidth(), source->GetHeight(),
                                 source->GetWidth() * 4,
                                 Core::Imaging::ReadExifOrientation(data->GetBytes()));
    return picture;
}

MediaFile::Content MediaFile::ReadFilm(const String& path, uint32_t width, uint32_t height,
                                       const std::function<bool()>& isWanted) {
    constexpr uint64_t Pause = 5'000'000; ///< In nanoseconds.
    Content content{.picture = CreatePicture(width, height)};
    if (!content.picture || !content.film.Open(path))
        return {};
    // The film draws into the very picture that the content holds, so the first frame shows up
    // there.
    content.film.SetTarget(content.picture);
    content.film.ResetClock();
    content.film.Pause();
    for (bool isOver = false, hasFrame = false; !isOver;) {
        // Noted before the update, so that a last frame still gets its chance: the loop ends only
        // after one more update.
        isOver = content.film.IsAtEnd() || !isWanted();
        if (!content.film.Update(hasFrame))
            return {};
        if (hasFrame)
            return content;
        // Gives the film 5 ms to deliver its frame instead of keeping a core busy.
        Platform::SleepUntil(Platform::Nanoseconds() + Pause);
    }
    return {};
}

} // namespace Model::RealTime
