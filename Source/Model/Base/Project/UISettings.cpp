/*
 * Keeps byte buffers under names and carries them through the project's stream. Window placements
 * are one kind of entry: they are packed into such a buffer behind a version and a machine number,
 * stored through SetData, and checked against both numbers when they are loaded. Deserialize and
 * ReadFromBlock fill the same map, one from a stream and the other from a block tree.
 */
#include "Model/Base/Project/UISettings.h"

#include "Core/IO/MemoryStreamReader.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Core/Types/StringFormatter.h"

#include <memory>

namespace Model::Base {

using Core::Types::String;
using Core::Types::Uuid;

namespace {

constexpr uint32_t PlacementVersion = 2;

// Saving and loading both build the name here, since a placement is found only under exactly the
// same text. The prefix "Main" gives "Main[" + identity + "]".
String GetPlacementName(const String& prefix, const Uuid& item) {
    return Core::Types::Format(U"{0}[{1}]", prefix, item.ToString());
}

} // namespace

bool UISettings::GetData(const String& name, Bytes& bytes) const {
    const Data* const data = data_.Find(name);
    if (data)
        bytes = data->buffer;
    return data;
}

void UISettings::SetData(const String& name, std::span<const uint8_t> bytes) {
    // A name that exists keeps its entry and gets a new buffer; only an unknown name adds one.
    Data* data = data_.Find(name);
    if (!data)
        data = data_.Add(name, std::make_unique<Data>());
    data->buffer = Bytes(bytes);
}

void UISettings::SaveWindowPlacement(const String& prefix, const Uuid& item,
                                     const WindowPlacementState& placement, uint32_t machine) {
    Bytes bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    writer.Write<uint32_t>(PlacementVersion);
    writer.Write<uint32_t>(machine);
    WriteWindowUserState(writer, placement);
    SetData(GetPlacementName(prefix, item), bytes);
}

bool UISettings::LoadWindowPlacement(const String& prefix, const Uuid& item, WindowPlacementState& placement,
                                     uint32_t machine) const {
    const Data* const data = data_.Find(GetPlacementName(prefix, item));
    if (!data)
        return false;
    Core::IO::MemoryStreamReader reader(data->buffer.GetData(), data->buffer.GetCount());
    const auto version = reader.Read<uint32_t>();
    const auto storedMachine = reader.Read<uint32_t>();
    // Versions 1 and 2 pass, 3 doesn't, for a later layout can't be known here. A stored machine
    // of 0 matches none, not even a caller that passes 0.
    if (version > PlacementVersion || storedMachine == 0 || storedMachine != machine)
        return false;
    // A context of its own, so that a damaged placement costs only itself and not the load of the
    // project. The result goes to a local first, which leaves the caller's placement untouched on
    // failure.
    Core::IO::StreamingContext context;
    const WindowPlacementState stored = Core::Windows::ReadWindowUserState(context, reader);
    if (context.IsFailed() || reader.IsFailed())
        return false;
    placement = stored;
    return true;
}

void UISettings::Serialize(Core::IO::StreamWriter& writer) const {
    writer.Write<uint32_t>(data_.GetCount());
    for (const auto* const pair : data_) {
        writer.WriteString(pair->key);
        writer.WriteBuffer(pair->value->buffer);
    }
}

void UISettings::Deserialize(Core::IO::StreamingContext& context, Core::IO::StreamReader& reader) {
    const auto count = reader.Read<uint32_t>();
    // The count comes from the stream and may be wrong, so the loop also ends at the first
    // failure.
    for (uint32_t i = 0; i < count && !context.IsFailed() && !reader.IsFailed(); ++i) {
        const String name = reader.ReadString();
        context.ReadBuffer(reader, data_.Add(name, std::make_unique<Data>())->buffer);
    }
}

bool UISettings::ReadFromBlock(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block) {
    for (const Core::IO::BlockTree* const child : block.GetChildren()) {
        Bytes bytes;
        // A child that yields no bytes is passed over and doesn't fail the whole.
        if (block.GetBytes(context, child->GetName(), bytes))
            SetData(child->GetName(), bytes);
    }
    return true;
}

} // namespace Model::Base
