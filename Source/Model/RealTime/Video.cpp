/*
 * Turns a file, a camera or a laser show into what a media stream's conduit shows. Choosing a
 * source closes the old one in `Open`, and a file is then read in the background of the steps:
 * each `Step` asks whether its content has come, and `ShowContent` turns that into a film, a still
 * or a laser show. From then on `Step` drives whatever is open and starts it again at its end. The
 * conduit shows either an image or a laser frame, so setting one clears the other.
 */
#include "Model/RealTime/Video.h"

#include "Core/FailAssertion.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Resources/Services.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Model/RealTime/VideoMediaServer.h"

#include <algorithm>
#include <utility>

namespace Model::RealTime {

using Communication::Base::LaserImage;
using Core::Types::Ref;
using Core::Types::String;
using Interoperability::ILDA::ILDAFile;

/// Plays a laser show in a loop.
class Video::ILDAReader {
public:
    // One image serves all frames, so it is created with room for the largest: frames of 300, 900
    // and 500 points need a capacity of 900.
    explicit ILDAReader(const Ref<ILDAFile>& file) : file_(file) {
        size_t capacity = 0;
        for (const ILDAFile::Frame& frame : file->GetFrames())
            capacity = std::max(capacity, frame.size());
        image_ = LaserImage::Create(static_cast<uint32_t>(capacity));
        CORE_ASSERT(image_);
    }

    const Ref<LaserImage>& GetImage() const { return image_; }

    void Step(uint32_t time, bool isPlaying, uint32_t framesPerSecond) {
        // The time of the last step is kept also while paused, so a pause doesn't count as playing
        // time and the show goes on from the frame where it stood.
        if (isPlaying && previousTime_)
            position_ += time - previousTime_;
        previousTime_ = time;
        const std::vector<ILDAFile::Frame>& frames = file_->GetFrames();
        // At 25 frames per second, 1000 ms give frame 25. A show of 20 frames is held at 19 by the
        // limit, for instance after a long step.
        const uint64_t frame = std::min<uint64_t>(position_ * framesPerSecond / 1000, frames.size() - 1);
        // The points are copied only when the frame number changes. The initial `UINT64_MAX`
        // equals no frame, so the first step draws even while paused.
        if (std::exchange(shownFrame_, frame) != frame)
            image_->SetPoints(frames[frame]);
        if (isPlaying && frame + 1 == frames.size())
            Restart();
    }
    void Restart() { position_ = 0; }

private:
    const Ref<ILDAFile> file_;
    Ref<LaserImage> image_;
    uint32_t previousTime_ = 0; ///< 0: it hasn't stepped yet.
    uint64_t position_ = 0;     ///< In milliseconds.
    uint64_t shownFrame_ = UINT64_MAX;
};

// The constructor dereferences both the manager and its video server, so they are checked here.
std::unique_ptr<Video> Video::Create(const Settings& settings) {
    RealTimeManager* const manager = Base::GetServices().realTimeManager;
    if (!manager || !manager->GetVideoServer())
        return nullptr;
    return std::unique_ptr<Video>(new Video(*manager, settings));
}

Video::Video(RealTimeManager& manager, const Settings& settings)
    : MediaStream(*manager.GetVideoServer(), Kind::Player, settings.identity), manager_(manager),
      settings_(settings) {
    // Registering comes last, when the settings are in place, because other threads can then ask
    // for the name. The destructor goes the opposite way.
    manager_.AddTask(this);
    Register();
}

Video::~Video() {
    Unregister();
    manager_.RemoveTask(this);
}

String Video::GetPathKey() const {
    return Core::Types::Format(U"VideoPlayers/{0}", settings_.name);
}

Video::Entry Video::CreateEntry() const {
    return {.server = GetServer().GetIdentity(),
            .kind = GetKind(),
            .identity = GetIdentity(),
            .serverName = GetServer().GetName(),
            .displayName = GetDisplayName(),
            .pathKey = GetPathKey()};
}

// Settings

void Video::SetName(const String& name) {
    // The path key is made from the name, so the stream has to be registered anew to be found
    // under the new one.
    Unregister();
    settings_.name = name;
    Register();
}

void Video::SetSize(uint32_t width, uint32_t height) {
    settings_.width = width;
    settings_.height = height;
    // Dropping the picture makes `Open` create one of the new size for a camera. A laser show has
    // no pixels and plays on undisturbed.
    picture_ = nullptr;
    if (!laserShow_)
        Open();
}

void Video::SetLaserFrameRate(uint32_t framesPerSecond) {
    settings_.laserFrameRate = framesPerSecond;
    // The position is in milliseconds, so a new rate would make the frame jump: 2000 ms are frame
    // 50 at 25 per second, but frame 100 at 50.
    if (laserShow_)
        laserShow_->Restart();
}

void Video::SetSource(const String& device) {
    // With the paths forgotten, a later `SetFile` with the same file counts as a change and opens
    // it again.
    paths_.clear();
    device_ = device;
    Open();
    Play();
}

void Video::SetFile(std::vector<String> paths) {
    device_ = nullptr;
    // `exchange` returns the old paths, which are compared with the new ones already stored. Equal
    // paths leave the film or show where it is, and only `Play` takes effect.
    if (std::exchange(paths_, std::move(paths)) != paths_)
        Open();
    Play();
}

void Video::Play() {
    isPlaying_ = true;
    film_.ResetClock();
}

void Video::Pause() {
    isPlaying_ = false;
    film_.Pause();
}

void Video::Restart() {
    film_.Restart();
    if (laserShow_)
        laserShow_->Restart();
}

// Playing

void Video::Open() {
    // Everything is closed first, whichever source comes next. The conduit isn't touched, so the
    // last picture stays until new content arrives.
    file_ = nullptr;
    camera_ = nullptr;
    film_ = {};
    laserShow_ = nullptr;
    if (!device_.IsNullOrEmpty()) {
        camera_ = std::make_unique<Core::Imaging::Video::WMFVideoCaptureSession>(device_);
        if (!picture_)
            picture_ = MediaFile::CreatePicture(settings_.width, settings_.height);
        camera_->SetTarget(picture_);
        camera_->Start();
        camera_->Open();
    } else if (!paths_.empty()) {
        file_ = std::make_unique<MediaFile>(paths_, settings_.width, settings_.height);
    }
}

void Video::Step(uint32_t time) {
    if (MediaFile::Content* const content = file_ ? file_->GetContent() : nullptr) {
        ShowContent(*content);
        // The content is taken over once; without the file, later steps skip this part.
        file_ = nullptr;
    }
    bool hasNewFrame = false;
    if (camera_)
        camera_->Update(hasNewFrame);
    else
        film_.Update(hasNewFrame);
    if (hasNewFrame)
        ShowPicture();
    if (isPlaying_ && film_.IsAtEnd())
        film_.Restart();
    if (laserShow_)
        laserShow_->Step(time, isPlaying_, settings_.laserFrameRate);
}

void Video::ShowContent(MediaFile::Content& content) {
    if (content.picture) {
        picture_ = content.picture;
        film_ = std::move(content.film);
        if (isPlaying_)
            film_.ResetClock();
        ShowPicture();
    } else if (content.laserShow) {
        laserShow_ = std::make_unique<ILDAReader>(content.laserShow);
        // The conduit gets the laser image once. Later steps change the points within that same
        // image.
        GetConduit().SetFrame(laserShow_->GetImage());
        GetConduit().SetImage(nullptr);
    }
}

void Video::ShowPicture() {
    GetConduit().SetImage(picture_);
    GetConduit().SetFrame(nullptr);
}

} // namespace Model::RealTime
