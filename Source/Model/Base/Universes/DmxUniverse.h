#pragma once

#include "Communication/Base/UniverseHandler.h"
#include "Core/CriticalSection.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"

#include <bitset>
#include <memory>
#include <vector>

namespace Model::Base {

class ProjectSerializationContext;

/// A universe of the project. What is patched to it follows its output, which is mixed of three sets of
/// levels: channel by channel the override of a snapshot counts, else the blind levels while a console
/// previews, else the live ones.
///
/// It follows one universe of a live link. That one's levels wait in an inbox: only the main thread mixes
/// them, tells who is patched, and changes what the universe follows. Its record:
///
///   item | str name | u32 patch base | u32 patch style | u8 blocks connection | u8 shows levels
///        | str external universe | u8 live levels[512]
///
/// The style came with 240000003.
class DmxUniverse : public ProjectItem, public Communication::Base::UniverseHandler {
public:
    enum PropertyId : uint32_t {
        NameId = 0xB0001,
        PatchBaseId = 0xB0002,
        PatchStyleId = 0xB0003,
        BlockAutoConnectionId = 0xB0004,
        ShowLevelsInDmxId = 0xB0005,
        BlindLevelsModeId = 0xB0006,

        // Announcements

        PatchUsersChanged = 0xBF001, ///< Something was patched to the universe, or is no longer.
        OutputMixed = 0xBF002,       ///< After a change in this program.
        OutputReceived = 0xBF003,    ///< After new levels from outside.
    };

    enum class PatchStyle : uint32_t {
        Indexed,    ///< "Universe.channel"
        Contiguous, ///< One number, counted through all universes.
    };
    enum class BlindLevelsMode : uint32_t {
        Never,
        Automatic, ///< As long as blind levels keep coming.
        Only,
    };

    using Levels = Communication::Base::Levels;
    using Mask = std::bitset<512>; ///< Of channels.

    explicit DmxUniverse(Project* project) : ProjectItem(project, TypeValue::DmxUniverse) {}
    ~DmxUniverse() override { Follow({}); }

    /// What patched objects decode.
    const Levels& GetOutput() const { return output_; }
    /// Of a coarse and a fine channel, from 0 to 65535.
    static uint16_t GetPair(const Levels& levels, size_t coarse) {
        return static_cast<uint16_t>(levels[coarse] << 8 | levels[coarse + 1]);
    }
    static float GetFraction(const Levels& levels, size_t coarse) {
        return static_cast<float>(GetPair(levels, coarse)) / 65535;
    }

    // Live levels, until the universe that this one follows brings others.

    /// Those of channels outside the mask stay.
    void SetLevels(const Levels& levels, const Mask& mask);
    /// Counted from 0; a channel that doesn't exist is ignored.
    void SetChannelLevel(uint32_t channel, uint8_t level);
    /// To 0, until the universe that this one follows sends any, also the same as before.
    void ResetLevels();

    // Overrides hold until they are released.

    void SetOverrides(const Levels& levels, const Mask& mask);
    void ReleaseOverrides(const Mask& mask);

    /// Mixes what has come since the last call, packet by packet. Hold no lock of the document: who is
    /// patched may write.
    void TakeReceivedLevels();
    /// For who can't follow the output at once: the next call of `TakeReceivedLevels` announces it again.
    void RepeatOutput() { mustRepeat_ = true; }

    // The universe of a live link that this one follows

    /// The user's choice; nil for none. It lasts where `blockAutoConnection` is set, too. One that has just
    /// gone is found again by its key, as soon as it is back: `UpdateBinding`.
    void BindExternalUniverse(const Core::Types::Uuid& identity, const Core::Types::String& key);
    /// Looks for the user's choice again where it isn't there, and then for a universe of the same number.
    void UpdateBinding();
    Core::Types::Uuid GetExternalUniverse() const; ///< Nil when there is none.
    /// For the user. Null when it follows none, and searches for none either.
    Core::Types::String GetExternalUniverseText() const;

    /// Of channel 1, where all universes are counted through.
    static int32_t GetFirstAddress(uint32_t patchBase) { return static_cast<int32_t>(patchBase * 512 - 511); }
    /// "2.1-512", or "513-1024"
    static Core::Types::String FormatPatchBaseRange(uint32_t patchBase, PatchStyle style);

    void Detach(bool byUndo) override;
    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, and for a block of another name.
    static std::unique_ptr<DmxUniverse> Deserialize(ProjectDeserializationContext& context,
                                                    Core::IO::StreamReader& reader, Project* project);
    static std::unique_ptr<DmxUniverse> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                             const Core::IO::BlockTree& block,
                                                             Project* project);

    DocumentProperty<Core::Types::String> name{this, NameId, U""};
    DocumentProperty<uint32_t> patchBase{this, PatchBaseId}; ///< The universe's number, from 1 on.
    DocumentProperty<PatchStyle> patchStyle{this, PatchStyleId};
    /// The universe follows nothing but the user's choice.
    DocumentProperty<bool> blockAutoConnection{this, BlockAutoConnectionId};
    DocumentProperty<bool> showLevelsInDmx{this, ShowLevelsInDmxId};
    DocumentProperty<BlindLevelsMode> blindLevelsMode{this, BlindLevelsModeId, BlindLevelsMode::Automatic};

    uint32_t index = 0; ///< In the list of the project.

    /// The path key of the user's choice. It stays while that universe is missing.
    Core::Types::String externalUniverseKey;

private:
    using Uuid = Core::Types::Uuid;

    /// What the universe that this one follows has sent, and nobody has mixed yet.
    struct Inbox {
        struct Packet {
            Levels live;
            Levels blind;
            uint8_t flags; ///< What has changed.
        };
        /// Further ones are joined with the last: a flash of one packet survives a slow picture, and a
        /// stalled program doesn't collect a whole show.
        static constexpr size_t MaxPackets = 32;

        std::vector<Packet> packets; ///< Without those that have changed nothing.
        uint32_t blindTime = 0;
        bool isEmpty = true;
    };

    // On any thread, under locks of the live link.

    void OnUniverseGone(Communication::Base::Universe& universe) override;
    void OnLevels(Communication::Base::Universe& universe, const Levels& live, const Levels& blind,
                  uint32_t blindTime, uint8_t flags) override;

    /// Instead of the present one. Nil, or one that isn't there, for none.
    void Follow(const Uuid& universe);
    Core::Types::Ref<Communication::Base::Universe> FindExternalUniverse() const;

    bool IsBlindActive() const;
    /// With the flags of what has changed.
    void MixReceived(uint8_t flags);
    void Mix(uint32_t announcement = OutputMixed);

    Levels live_{}; ///< Stored in projects.
    Levels blind_{};
    uint32_t blindTime_ = 0; ///< When blind levels came last; 0 stands for never.
    Levels overrides_{};
    Mask overridden_;
    Levels output_{};
    bool isOutputBlind_ = false;
    bool mustRepeat_ = false;

    mutable Core::CriticalSection lock_; ///< Guards what follows. Nobody else is called under it.
    Uuid externalUniverse_;
    Inbox inbox_;
    bool isReset_ = false; ///< The next live levels count as changed.
};

} // namespace Model::Base
