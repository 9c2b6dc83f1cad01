#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"

#include <array>
#include <bitset>
#include <memory>

namespace Model::Base {

class ProjectSerializationContext;

/// A universe of the project: what is patched to it follows its levels. Its record:
///
///   item | str name | u32 patch base | u32 patch style | u8 blocks connection | u8 shows levels
///        | str external universe | u8 levels[512]
///
/// The style came with 240000003.
///
/// The levels are changed on the main thread.
class DmxUniverse : public ProjectItem {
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
    enum class BlindLevelsMode : uint32_t { Never, Automatic, Only };

    using Levels = std::array<uint8_t, 512>;

    explicit DmxUniverse(Project* project) : ProjectItem(project, TypeValue::DmxUniverse) {}

    /// What patched objects decode.
    const Levels& GetOutput() const { return output_; }
    /// Of the channels in the mask; the others keep their levels.
    void SetLevels(const Levels& levels, const std::bitset<512>& mask);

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
    DocumentProperty<bool> blockAutoConnection{this, BlockAutoConnectionId};
    DocumentProperty<bool> showLevelsInDmx{this, ShowLevelsInDmxId};
    DocumentProperty<BlindLevelsMode> blindLevelsMode{this, BlindLevelsModeId, BlindLevelsMode::Automatic};

    uint32_t index = 0; ///< In the list of the project.

    /// The path key of the universe of a live link that this one follows.
    Core::Types::String externalUniverseKey;

private:
    void Mix();

    Levels live_{}; ///< Stored in projects.
    Levels output_{};
};

} // namespace Model::Base
