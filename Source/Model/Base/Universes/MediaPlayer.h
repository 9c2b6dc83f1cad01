#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Universes/UniversePatchProperty.h"
#include "Model/Base/Universes/UniversePatchable.h"
#include "Model/RealTime/Video.h"

#include <memory>

namespace Model::Base {

class ProjectSerializationContext;

/// Plays films, stills and laser shows into a stream of its name. A console starts and stops it like a lamp,
/// by two channels: what it does, and which entry of the playlist it shows. Its record:
///
///   patch | str name | u32 resolution | u32 laser frame rate | u32 mode | str playlist
///
/// The rate came with 2022000011, the mode with 2024000010. The playlist has its paths with "|" between them.
///
/// Each load gives it a new identity.
class MediaPlayer : public ProjectItem, public UniversePatchable {
public:
    enum PropertyId : uint32_t {
        PlaylistId = 0x330001,
        PatchId = 0x330002,
        NameId = 0x330003,
        OutputResolutionId = 0x330004,
        ILDAFrameRateId = 0x330005,
        ModeId = 0x330006,
    };

    /// How the second channel chooses.
    enum class Mode : uint32_t {
        Legacy, ///< One of eight entries, 32 levels for each.
        Full,   ///< Each level stands for an entry; 255 for none.
    };

    class PlaylistEntry : public ProjectItem {
    public:
        static constexpr uint32_t PathId = 0x3D0001;

        PlaylistEntry(Project* project, const Core::Types::String& path)
            : ProjectItem(project, TypeValue::MediaPlayerPlaylistEntry), path(this, PathId, path) {}

        /// As it was typed, perhaps on another computer.
        DocumentProperty<Core::Types::String> path;
    };

    explicit MediaPlayer(Project* project) : ProjectItem(project, TypeValue::MediaPlayer) {}

    /// Plays it, unless it is the present one already. None where the playlist has no such entry.
    void SelectEntry(uint32_t index);
    bool HasEntry() const { return entry_ != NoEntry; }

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, and for a block of another name.
    static std::unique_ptr<MediaPlayer> Deserialize(ProjectDeserializationContext& context,
                                                    Core::IO::StreamReader& reader, Project* project);
    static std::unique_ptr<MediaPlayer> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                             const Core::IO::BlockTree& block,
                                                             Project* project);

    const Core::Types::Uuid& GetIdentifier() const override { return GetIdentity(); }
    UniversePatchProperty& GetPatchProperty() override { return patch; }
    Core::Types::String GetMake() const override { return U"Trelvan"; }
    Core::Types::String GetModel() const override { return U"Video Player"; }
    Core::Types::Uuid GetModeIdentifier() const override;
    uint16_t GetChannelCount() const override { return 2; }
    std::vector<Channel> GetChannels() const override;

    void Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) override;
    void Detach(bool byUndo) override;
    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) override;
    void ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                       ChangeFlags flags) override;

    DocumentNodeList<PlaylistEntry> playlist{this, PlaylistId};
    UniversePatchProperty patch{this, PatchId};
    DocumentProperty<Mode> mode{this, ModeId, Mode::Full};
    DocumentProperty<Core::Types::String> name{this, NameId}; ///< Also that of the stream.
    /// A code. One that this program doesn't know makes no picture.
    DocumentProperty<uint32_t> outputResolution{this, OutputResolutionId, 43};
    DocumentProperty<uint32_t> ildaFrameRate{this, ILDAFrameRateId, 25}; ///< In frames per second.

private:
    /// What the levels of the first channel ask for, eight for each.
    enum class Command : uint8_t { Pause, Play, Restart, Stop, None };

    static constexpr uint32_t NoEntry = UINT32_MAX;

    void OpenEntry();
    void TakeLevels();
    void Follow(Command command);
    void ChangeVideo(uint32_t propertyId);

    Core::Types::String GetPlaylistText() const;
    void AddToPlaylist(const Core::Types::String& text);

    std::unique_ptr<RealTime::Video> video_; ///< While the player is attached. Null without live links.
    uint32_t entry_ = NoEntry;

    // What the levels asked for last: each change counts once.

    Command command_ = Command::None;
    uint8_t entryLevel_ = 255;
};

} // namespace Model::Base
