#pragma once

#include "Model/Base/Fixtures/FixtureControllerMode.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Universes/UniversePatchProperty.h"
#include "Model/Base/Universes/UniversePatchable.h"

#include <functional>
#include <memory>

namespace Model::Base {

/// Lets a fixture follow the levels of a universe, from its patch on, in one of the DMX modes that the
/// fixture has. Its record:
///
///   str name | patch | u32 count, modes ... | u32 active mode
///
/// The name came with 2021000027.
class FixtureController : public ProjectItem, public UniversePatchable {
public:
    enum PropertyId : uint32_t {
        PatchId = 0x340001,
        ActiveModeId = 0x340002,

        PatchTextChanged = 0x34F001, ///< Announced when the patch may read differently.
    };

    static constexpr uint32_t NoMode = 0xFFFFFFFF;

    explicit FixtureController(Fixture& fixture);

    FixtureControllerMode* GetActiveMode(); ///< Null when there is none.
    const FixtureControllerMode* GetActiveMode() const;
    /// The first one with so many channels. False when there is none.
    [[nodiscard]] bool SelectModeByChannelCount(uint32_t count, bool undo);

    /// Does what the universe says now.
    void ApplyLevels();
    /// The same, also for what it has said before.
    void ReapplyLevels();
    /// Whether the active mode has a command for it.
    bool CanExpress(const RealTime::ControlRequest& request) const;

    /// The mode, found by its identity, name or size in fixtures of the same type, and the patch.
    void CopyFrom(const FixtureController& source, bool isSameType, bool copyPatch);

    const Core::Types::Uuid& GetIdentifier() const override;
    UniversePatchProperty& GetPatchProperty() override { return patch; }
    Core::Types::String GetMake() const override;
    Core::Types::String GetModel() const override;
    Core::Types::Uuid GetModeIdentifier() const override;
    uint16_t GetChannelCount() const override;
    std::vector<Channel> GetChannels() const override;

    void Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) override;
    void Detach(bool byUndo) override;
    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                       ChangeFlags flags) override;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, and for a block of another name.
    static std::unique_ptr<FixtureController> Deserialize(ProjectDeserializationContext& context,
                                                          Core::IO::StreamReader& reader, Fixture& fixture);
    static std::unique_ptr<FixtureController> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                                   const Core::IO::BlockTree& block,
                                                                   Fixture& fixture);

    UniversePatchProperty patch{this, PatchId};
    DocumentProperty<uint32_t> activeMode{this, ActiveModeId, NoMode}; ///< Its place in `modes`.

    Core::Types::String name;
    /// Change them only while nobody knows the controller.
    std::vector<FixtureControllerMode> modes;

private:
    /// The place of the first one.
    std::optional<uint32_t>
    FindMode(const std::function<bool(const FixtureControllerMode&)>& predicate) const;
    /// Of a mode of a fixture of the same type.
    uint32_t FindCounterpart(const FixtureControllerMode& mode) const;
    void CopyPatch(const UniversePatchProperty& source);
    /// For readers: some fixtures were stored without a choice.
    void SelectAnyMode();

    Fixture& fixture_;
};

} // namespace Model::Base
