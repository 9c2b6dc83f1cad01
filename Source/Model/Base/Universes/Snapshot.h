#pragma once

#include "Core/Imaging/Image.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Ref.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"

#include <cstdint>
#include <memory>
#include <vector>

namespace Communication::Base {
class LaserImage;
}

namespace Model::Base {

class ProjectSerializationContext;

/// A recorded piece of a show: what cameras, patched devices and streams did, frame by frame. Its record:
///
///   u32 playback rate | u8 uses camera records | str name | u8 has thumbnail | image data
///        | u32 count | frames ... | u32 duration
///
/// The rate came with 2021000019, the flag with 2022000015. A frame:
///
///   u32 time offset | u32 count | camera records ... | u32 count | levels records ...
///        | u32 count | media stream records ...
class Snapshot : public ProjectItem {
public:
    enum PropertyId : uint32_t {
        NameId = 0x3F0001,
        ThumbnailId = 0x3F0002,
    };

    using Bytes = Core::Types::Collections::ValBuffer<uint8_t>;

    struct CameraRecord;
    struct DmxLevelsRecord;
    struct MediaStreamRecord;
    struct Frame;

    explicit Snapshot(Project* project);

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, and for a block of another name.
    static std::unique_ptr<Snapshot> Deserialize(ProjectDeserializationContext& context,
                                                 Core::IO::StreamReader& reader, Project* project);
    static std::unique_ptr<Snapshot> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                          const Core::IO::BlockTree& block, Project* project);

    DocumentProperty<Core::Types::String> name{this, NameId};
    DocumentProperty<Core::Types::Ref<Core::Imaging::Image>> thumbnail{this, ThumbnailId}; ///< May be null.

    // Nobody changes the recording after it was read.

    uint32_t playbackRate = 25;    ///< Steps per second.
    bool useCameraRecords = false; ///< Otherwise cameras follow their levels.
    std::vector<Frame> frames;     ///< In the order in which they play.
    uint32_t duration = 0;         ///< Of the loop, in ms; 0: it plays once.
};

/// Its record: uuid | matrix | f field of view | f ambient lighting | f exposure. The last three came with
/// 2021000008.
struct Snapshot::CameraRecord {
    static constexpr float NotRecorded = -1;

    Core::Types::Uuid cameraIdentifier;
    Core::Types::Composite::Matrix4f transformation;
    float verticalFieldOfView = NotRecorded;
    float ambientLighting = NotRecorded;
    float exposure = NotRecorded;
};

/// What a device got from its first channel on. Its record: uuid device | uuid mode | u32 count | levels ...
struct Snapshot::DmxLevelsRecord {
    Core::Types::Uuid fixtureIdentifier; ///< Of anything that is patched.
    Core::Types::Uuid modeIdentifier;
    Bytes levels;
};

/// What a stream showed. Its record: str stream | u32 size | picture ... | u32 size | laser frame ...
struct Snapshot::MediaStreamRecord {
    /// The picture is stored as JPEG. Either may be null. What can't be encoded is left out.
    static MediaStreamRecord Create(const Core::Types::String& stream, const Core::Imaging::Image* picture,
                                    const Communication::Base::LaserImage* laserFrame);

    Core::Types::String recreationData; ///< The name by which materials and fixtures refer to the stream.
    Bytes videoFrameData;               ///< A file of any format that images are decoded from, or nothing.
    Bytes laserFrameData;               ///< A stored `LaserImage`, or nothing.
};

struct Snapshot::Frame {
    /// The first one of exactly this name, or null.
    const MediaStreamRecord* FindMediaStreamRecord(const Core::Types::String& stream) const;

    uint32_t timeOffset = 0; ///< In ms, from the start of the snapshot.
    std::vector<CameraRecord> cameraRecords;
    std::vector<DmxLevelsRecord> dmxLevelsRecords;
    std::vector<MediaStreamRecord> mediaStreamRecords;
};

} // namespace Model::Base
