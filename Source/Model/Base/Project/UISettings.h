#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Process.h"
#include "Core/Types/Collections/ValPtrMap.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"
#include "Core/Windows/WindowPlacementState.h"

#include <cstdint>
#include <span>

namespace Model::Base {

/// What windows and dialogs keep in the project: bytes under a name, which only they understand. In a
/// project's stream:
///
///   u32 count, { str name | u32 size | data ... } ...
class UISettings : public Core::IO::BlockTree::Unstreamable {
public:
    using Bytes = Core::Types::Collections::ValBuffer<uint8_t>;
    using WindowPlacementState = Core::Windows::WindowPlacementState;

    /// Replaces what is in the buffer. False, and no change, when there is nothing of this name.
    bool GetData(const Core::Types::String& name, Bytes& bytes) const;
    void SetData(const Core::Types::String& name, std::span<const uint8_t> bytes);

    // Where the window of an item stands. It counts on the computer that it was saved on, for others have
    // other screens. But it is kept there, too:
    //
    //   u32 2 | u32 machine | window user state

    void SaveWindowPlacement(const Core::Types::String& prefix, const Core::Types::Uuid& item,
                             const WindowPlacementState& placement,
                             uint32_t machine = Core::Process::GetSystemVolumeSerialNumber());
    /// False, and no change, when the window is to keep its default place.
    bool LoadWindowPlacement(const Core::Types::String& prefix, const Core::Types::Uuid& item,
                             WindowPlacementState& placement,
                             uint32_t machine = Core::Process::GetSystemVolumeSerialNumber()) const;

    void Serialize(Core::IO::StreamWriter& writer) const;
    /// Into new settings.
    void Deserialize(Core::IO::StreamingContext& context, Core::IO::StreamReader& reader);
    /// From older projects: one child for each name.
    bool ReadFromBlock(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block) override;

private:
    using Data = Core::Types::Collections::DestructableValBuffer<uint8_t>;

    Core::Types::Collections::ValPtrMap<Core::Types::String, Data> data_;
};

} // namespace Model::Base
