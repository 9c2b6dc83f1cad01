/*
 * Plays frames of a snapshot into the project: levels for universes, placement of cameras, and
 * pictures and laser images of media streams. ApplyFrame collects the levels under a read lock,
 * sets them as overrides once it is released, and starts the decoding of pictures, which workers
 * do in Content objects. Each stream holds the content of the current frame, the one prepared for
 * the next frame, and the picture that its consumers show. ShowPictures passes on whatever is
 * ready and leaves the rest waiting for a later call. Release ends the playback and gives up the
 * overrides.
 */
#include "Model/Operations/Fixtures/PlaySnapshotOperationContext.h"

#include "Communication/Base/LaserImage.h"
#include "Core/Concurrency/WorkerPool.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/TextureGenerator.h"
#include "Model/Base/Universes/DmxUniverseFeedbackBuffer.h"

#include <algorithm>
#include <array>
#include <atomic>
#include <functional>
#include <tuple>
#include <vector>

namespace Model::Operations {

using Communication::Base::LaserImage;
using Core::Imaging::Image;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;
using Model::Base::Camera;
using Model::Base::DmxUniverse;
using Model::Base::MediaStreamBroker;
using Model::Base::Snapshot;
using Model::Base::TextureGenerator;
using Frame = Snapshot::Frame;
using UniverseLevels = Model::Base::DmxUniverseFeedbackBuffer::UniverseDmxLevels;

namespace {

/// Those of recordings, which aren't the ones that texture generators have in patch lists.
Uuid GetRecordedMode(const TextureGenerator& generator) {
    using PatchMode = TextureGenerator::PatchMode;
    // These have to match the identifiers in the recorded frames exactly, or Find gets no record.
    // Modes without a case of their own share the last one.
    switch (generator.patchMode.Get()) {
    case PatchMode::Rgb:
        return Uuid("402eac60-bf26-4f5e-aead-b827d49fb127");
    case PatchMode::Wrgb:
        return Uuid("44b5abe7-9f3c-4b31-a5ff-38de2227ec8d");
    case PatchMode::Rgbw:
        return Uuid("013da5f9-df58-44cc-ae06-8845236b3480");
    case PatchMode::Irgb:
        return Uuid("7d20c913-fbf8-4874-ae54-2d05efa19926");
    case PatchMode::Irgbw:
        return Uuid("8b80054e-01fb-416f-a575-ba1458c6cde8");
    default:
        return Uuid("d32ca1a7-f336-4235-8a09-f15b5815ddcf");
    }
}

/// Finds what a frame says to the channels of each universe.
class LevelsVisitor : public Base::ProjectVisitor {
public:
    /// Without a frame, 0 to all of them.
    explicit LevelsVisitor(const Frame* frame) : frame_(frame) { scope = Scope::Nothing; }

    // Each controller of a fixture is recorded as a device of its own, under its own identifier
    // and mode.
    void VisitFixture(Base::Fixture& fixture) override {
        for (Base::FixtureController* const controller : fixture.controllers)
            Add(*controller, controller->GetModeIdentifier());
    }

    void Add(Base::UniversePatchable& device, const Uuid& mode) {
        // As long as the largest count that the minimum below lets through, so SetLevels gets
        // enough zeros to read.
        static constexpr std::array<uint8_t, 512> Zeros{};
        const Base::UniversePatchProperty& patch = device.GetPatchProperty();
        DmxUniverse* const universe = patch.universe.Get();
        if (!universe)
            return;
        const uint16_t channel = patch.channel.Get();
        const uint16_t count = std::min<uint16_t>(device.GetChannelCount(), Zeros.size());
        // There are three outcomes: zeros without a frame, recorded levels with a record, and
        // nothing at all when the frame has no record of the device.
        if (!frame_) {
            GetLevels(*universe).SetLevels(channel, count, Zeros.data());
        } else if (const Snapshot::DmxLevelsRecord* const record = Find(device.GetIdentifier(), mode)) {
            // A record may be shorter than the device: of 16 channels with 12 recorded levels,
            // only the first 12 are set.
            const uint32_t recorded = std::min<uint32_t>(count, record->levels.GetCount());
            GetLevels(*universe).SetLevels(channel, static_cast<uint16_t>(recorded),
                                           record->levels.GetData());
        }
    }

    /// In the order of first use.
    const std::vector<UniverseLevels>& GetUniverses() const { return universes_; }

private:
    using Key = std::tuple<const Uuid&, const Uuid&>;
    // The key refers to the identifiers instead of copying them, so it must not outlive the
    // record.
    static Key GetKey(const Snapshot::DmxLevelsRecord& record) {
        return {record.fixtureIdentifier, record.modeIdentifier};
    }

    /// Devices stand in the same order in project and snapshot, so the next one is mostly the right one.
    const Snapshot::DmxLevelsRecord* Find(const Uuid& device, const Uuid& mode) {
        const auto& records = frame_->dmxLevelsRecords;
        const Key key(device, mode);
        // With records A, B, C and devices A, C, the first is found at 0 and next_ becomes 1.
        // There B doesn't match, the search finds C at 2, and next_ becomes 3. A device without a
        // record leaves next_ alone, so the following one can still match directly.
        if (next_ == records.size() || GetKey(records[next_]) != key) {
            const Snapshot::DmxLevelsRecord* const found = Search(key);
            if (!found)
                return nullptr;
            next_ = static_cast<size_t>(found - records.data());
        }
        return &records[next_++];
    }

    /// Of several equal ones, the next one after the last that was found.
    const Snapshot::DmxLevelsRecord* Search(const Key& key) {
        if (sorted_.empty()) {
            for (const Snapshot::DmxLevelsRecord& record : frame_->dmxLevelsRecords)
                sorted_.push_back(&record);
            // Has to be stable: records with equal keys stay in the order of the frame, and thus
            // of their addresses, which the search by address below depends on.
            std::ranges::stable_sort(sorted_, {}, [](const auto* record) { return GetKey(*record); });
        }
        const auto equal =
            std::ranges::equal_range(sorted_, key, {}, [](const auto* record) { return GetKey(*record); });
        // With equal records at 2 and 7, a next_ of 3 gives 7. A next_ of 8 is past both, so the
        // first one is taken again.
        const auto next = std::ranges::lower_bound(equal, frame_->dmxLevelsRecords.data() + next_);
        return next != equal.end() ? *next : equal.empty() ? nullptr : equal.front();
    }

    // The reference is good only until another universe is added, as the vector may then move its
    // elements. Add uses it at once.
    UniverseLevels& GetLevels(DmxUniverse& universe) {
        const auto found = std::ranges::find(universes_, &universe, &UniverseLevels::universe);
        if (found != universes_.end())
            return *found;
        UniverseLevels& levels = universes_.emplace_back();
        levels.universe = &universe;
        return levels;
    }

    const Frame* const frame_;
    size_t next_ = 0;
    std::vector<const Snapshot::DmxLevelsRecord*> sorted_; ///< Made when it is first needed.
    std::vector<UniverseLevels> universes_;
};

/// Whatever shows streams: lamps, and the materials of objects.
class StreamVisitor : public Base::ProjectVisitor {
public:
    using Function = std::function<void(const String& stream, MediaStreamBroker& broker, bool showsLaser)>;

    explicit StreamVisitor(Function function) : function_(std::move(function)) {}

    // The last argument tells the function that lamps can also show laser images; materials pass
    // false.
    void VisitLightingFixture(Base::LightingFixture& fixture) override {
        function_(fixture.videoStream.Get().pathKey, fixture.GetMediaStreamBroker(), true);
    }
    void VisitMaterial(Base::Material& material) override {
        function_(material.videoStream.Get().pathKey, material.videoBroker, false);
    }

private:
    const Function function_;
};

// The function runs while the read lock is held, once for each lamp or material that the visitor
// reaches.
void ForEachConsumer(Base::Project& project, StreamVisitor::Function function) {
    const Base::DocumentReadLock lock(&project);
    StreamVisitor visitor(std::move(function));
    project.Accept(visitor, true);
}

} // namespace

/// What a stream shows in a frame. Once it is ready, it belongs to the main thread.
struct PlaySnapshotOperationContext::Content {
    /// A worker does it, unless nobody waits for it any more.
    static std::shared_ptr<Content> Decode(const Snapshot::MediaStreamRecord& record) {
        auto content = std::make_shared<Content>();
        content->record = &record;
        // The job holds only a weak pointer and its own handles to the data. If the stream has
        // dropped the content before the job begins, nothing is decoded.
        Core::Concurrency::PostJob(nullptr, [target = std::weak_ptr(content), file = record.videoFrameData,
                                             laser = record.laserFrameData] {
            // From here on the shared pointer keeps the content alive until the job ends, even if
            // the stream drops it meanwhile.
            const std::shared_ptr<Content> wanted = target.lock();
            if (!wanted)
                return;
            if (!file.IsEmpty())
                wanted->picture = Image::Decode(Uuid::Create(), {file.GetData(), file.GetCount()},
                                                Core::Imaging::Alpha::Opaque, Core::Imaging::KeepData::No);
            if (!laser.IsEmpty())
                wanted->laserFrame = LaserImage::Deserialize({laser.GetData(), laser.GetCount()});
            // Must come last: the atomic store makes the picture and the laser image visible to
            // whoever sees true. Before that, nobody else may read them.
            wanted->isReady = true;
        });
        return content;
    }

    const Snapshot::MediaStreamRecord* record = nullptr; ///< Only compared.
    Ref<Image> picture;
    Ref<LaserImage> laserFrame;
    std::atomic<bool> isReady = false;
};

PlaySnapshotOperationContext::PlaySnapshotOperationContext(Base::Project& project) : project_(project) {}

PlaySnapshotOperationContext::~PlaySnapshotOperationContext() = default;

void PlaySnapshotOperationContext::ApplyFrame(const Snapshot& snapshot, uint32_t index) {
    // An index past the end gives no frame. All patched devices then get 0, cameras stay where
    // they are and no pictures are decoded.
    const Frame* const frame = index < snapshot.frames.size() ? &snapshot.frames[index] : nullptr;
    LevelsVisitor levels(frame);
    {
        const Base::DocumentReadLock lock(&project_);
        project_.Accept(levels, true);
        for (Base::SimulatorView* const view : project_.views) {
            // Cameras follow their recorded levels only if the snapshot doesn't place them by
            // camera records; otherwise PlaceCameras does it.
            if (!snapshot.useCameraRecords)
                levels.Add(*view->camera.Get(), view->camera->GetModeIdentifier());
        }
        for (TextureGenerator* const generator : project_.textureGenerators)
            levels.Add(*generator, GetRecordedMode(*generator));
    }
    // From here on the read lock is released; the levels are complete, and ForEachConsumer takes a
    // lock of its own.
    if (frame && snapshot.useCameraRecords)
        PlaceCameras(*frame);
    for (const UniverseLevels& universe : levels.GetUniverses())
        universe.universe->SetOverrides(universe.levels, universe.changed);
    if (frame)
        DecodePictures(snapshot, index);
    // Also called without a frame, so contents still waiting from an earlier one can appear.
    ShowPictures();
}

void PlaySnapshotOperationContext::PlaceCameras(const Frame& frame) {
    const auto set = [](Base::DocumentProperty<float>& property, float value) {
        // Values that weren't recorded leave the property as it is.
        if (value != Snapshot::CameraRecord::NotRecorded)
            property.Set(value, false);
    };
    for (Base::SimulatorView* const view : project_.views) {
        Camera& camera = *view->camera.Get();
        const auto record = std::ranges::find(frame.cameraRecords, camera.GetIdentity(),
                                              &Snapshot::CameraRecord::cameraIdentifier);
        // A camera that isn't patched keeps its place, even if there is a record for it.
        if (!camera.patch.universe.Get() || record == frame.cameraRecords.end())
            continue;
        camera.SetTransformation(record->transformation, false);
        set(camera.verticalFieldOfView, record->verticalFieldOfView);
        set(camera.ambientLighting, record->ambientLighting);
        set(camera.exposure, record->exposure);
    }
}

PlaySnapshotOperationContext::Stream* PlaySnapshotOperationContext::FindStream(const String& name) {
    const auto found = std::ranges::find(streams_, name, &Stream::name);
    return found == streams_.end() ? nullptr : &*found;
}

PlaySnapshotOperationContext::Stream& PlaySnapshotOperationContext::GetStream(const String& name) {
    if (Stream* const stream = FindStream(name))
        return *stream;
    Stream& stream = streams_.emplace_back();
    stream.name = name;
    return stream;
}

void PlaySnapshotOperationContext::DecodePictures(const Snapshot& snapshot, uint32_t index) {
    const auto forEachStream = [this](const Frame& frame, auto function) {
        for (const Snapshot::MediaStreamRecord& record : frame.mediaStreamRecords) {
            const String& name = record.recreationData;
            // If a frame has several records of one name, only the one that the lookup returns
            // counts, so a stream isn't set twice for one frame.
            if (!name.IsNullOrEmpty() && frame.FindMediaStreamRecord(name) == &record)
                function(GetStream(name), record);
        }
    };
    forEachStream(snapshot.frames[index], [](Stream& stream, const Snapshot::MediaStreamRecord& record) {
        // The address of the record tells whether the prepared content belongs to this frame.
        // After a jump to another frame it doesn't, and the decoding starts anew.
        const bool isPrepared = stream.next && stream.next->record == &record;
        stream.current = isPrepared ? stream.next : Content::Decode(record);
        stream.next = nullptr;
        stream.isWaiting = true;
    });
    // Prepares the following frame ahead of time. Of three frames, 1 prepares 2, and 2 prepares 0
    // if the duration isn't 0. A single frame then prepares itself again.
    const bool isLast = index + 1 == snapshot.frames.size();
    if (!isLast || snapshot.duration)
        forEachStream(snapshot.frames[isLast ? 0 : index + 1],
                      [](Stream& stream, const Snapshot::MediaStreamRecord& record) {
                          stream.next = Content::Decode(record);
                      });
}

void PlaySnapshotOperationContext::TakePicture(Stream& stream) {
    const Ref<Image>& decoded = stream.current->picture;
    // With the same size and format, the pixels are copied into the picture that the consumers
    // already have. Otherwise, or when the decoded image gives no pixels, the picture is
    // exchanged.
    const bool isContinued = decoded && stream.picture && decoded->GetWidth() == stream.picture->GetWidth() &&
                             decoded->GetHeight() == stream.picture->GetHeight() &&
                             decoded->GetFormat() == stream.picture->GetFormat() &&
                             !decoded->GetPixels().empty();
    if (isContinued) {
        stream.picture->CopyPixels(0, decoded->GetWidth(), decoded->GetHeight(), decoded->GetPixels().data(),
                                   decoded->GetWidth());
        return;
    }
    // Stream and content share this image from now on, and later frames of the same size are
    // copied into it. It becomes null if the record had no picture.
    stream.picture = decoded;
    if (decoded)
        decoded->MarkChanged();
}

void PlaySnapshotOperationContext::ShowPictures() {
    // Points into streams_, so no stream may be added before the end of this method.
    std::vector<const Stream*> ready;
    for (Stream& stream : streams_) {
        // isWaiting has to be tested first: a stream known only from the next frame, or one that
        // was released, has no current content.
        if (!stream.isWaiting || !stream.current->isReady)
            continue;
        stream.isWaiting = false;
        TakePicture(stream);
        ready.push_back(&stream);
    }
    if (ready.empty())
        return;
    ForEachConsumer(project_, [&ready](const String& name, MediaStreamBroker& broker, bool showsLaser) {
        const auto stream = std::ranges::find(ready, name, [](const Stream* each) { return each->name; });
        // Consumers of other streams aren't touched and go on showing what they have.
        if (stream != ready.end())
            broker.SetPlayback((*stream)->picture, showsLaser ? (*stream)->current->laserFrame : nullptr);
    });
}

void PlaySnapshotOperationContext::Release() {
    // Jobs that haven't begun find their content gone and do nothing. The names and the last
    // pictures stay in the streams.
    for (Stream& stream : streams_) {
        stream.current = nullptr;
        stream.next = nullptr;
        stream.isWaiting = false;
    }
    // Clears all consumers, whether or not a picture reached them, and then releases every channel
    // of the universes, not just those of the last frame.
    ForEachConsumer(project_, [](const String&, MediaStreamBroker& broker, bool) { broker.ClearPlayback(); });
    project_.universes.ForEach(
        [](DmxUniverse& universe) { universe.ReleaseOverrides(DmxUniverse::Mask().set()); });
}

} // namespace Model::Operations
