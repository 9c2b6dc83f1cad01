#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Universes/DmxUniverse.h"

#include <optional>

namespace Model::Base {

/// Where in the project's universes an object begins to read. Both parts announce themselves under the id of
/// the patch. Its record:
///
///   u16 channel | uuid universe
///
/// Readers are for new objects; a universe that the project doesn't have leaves the object unpatched.
class UniversePatchProperty : public Core::IO::BlockTree::Unstreamable {
public:
    UniversePatchProperty(DocumentNode* owner, uint32_t id) : universe(owner, id), channel(owner, id) {}

    /// As the user reads and types it: "Stage.25", or 537 where the universe counts through.
    static Core::Types::String FormatPatch(const DmxUniverse* universe, uint16_t channel);
    Core::Types::String FormatPatch() const { return FormatPatch(universe.Get(), channel.Get()); }

    struct Address {
        DmxUniverse* universe = nullptr;
        uint16_t channel = 0;
    };
    /// Takes both forms for every universe, which may also be given by its number. An empty text stands for
    /// unpatched. Nothing when there is no such channel.
    static std::optional<Address> ParsePatch(const Core::Types::String& text, const Project& project);

    /// What the universe says from the channel on. 0 behind its end, and when there is none.
    DmxUniverse::Levels GetLevels() const;

    void Serialize(Core::IO::StreamWriter& writer) const;
    static void SerializeUnpatched(Core::IO::StreamWriter& writer);
    void Deserialize(Core::IO::StreamReader& reader);
    bool ReadFromBlock(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block) override;
    /// From the block of an object that has no block of its own for its patch.
    void ReadFromOwnerBlock(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block);

    DocumentNodeReferenceProperty<DmxUniverse> universe; ///< Null: unpatched.
    DocumentProperty<uint16_t> channel;                  ///< From 0 on.

private:
    DmxUniverse* FindUniverse(const Core::Types::Uuid& identity) const;
};

} // namespace Model::Base
