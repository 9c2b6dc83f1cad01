/*
 * Converts a patch, which is a universe and a channel counted from 0, to the text that users see
 * and back, and stores it in streams and blocks. Stored patches name the universe by its identity,
 * and every reader resolves it through FindUniverse in the project that owns the property. What
 * isn't found there becomes null, which means unpatched.
 */
#include "Model/Base/Universes/UniversePatchProperty.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>

namespace Model::Base {

using Core::Types::Format;
using Core::Types::String;
using Core::Types::Uuid;

namespace {

constexpr uint32_t ChannelCount = 512; // of a universe

/// By its exact name, else by its name, else by its number.
DmxUniverse* FindTypedUniverse(const String& text, const Project& project) {
    // The exact pass covers all universes before the loose one begins, so "Stage" and "stage" can
    // exist side by side and each is found by its own spelling. Names go before numbers: a
    // universe named "2" wins over the one with number 2.
    for (const bool caseSensitive : {true, false}) {
        DmxUniverse* const found = project.universes.FindIf([&](const DmxUniverse& universe) {
            return universe.name.Get().Compare(text, caseSensitive) == 0;
        });
        if (found)
            return found;
    }
    size_t end = 0;
    const int64_t number = String::ParseInteger(text.GetView(), &end);
    // An end still at 0 means that no number was read, and then the 0 in number must not be looked
    // up.
    return end == 0 ? nullptr : project.universes.FindIf([number](const DmxUniverse& universe) {
        return universe.patchBase.Get() == number;
    });
}

} // namespace

String UniversePatchProperty::FormatPatch(const DmxUniverse* universe, uint16_t channel) {
    if (!universe)
        return Core::GetPhrase(U"Fixture", U"Unpatched");
    if (universe->patchStyle.Get() == DmxUniverse::PatchStyle::Contiguous)
        return Format(U"{0}", DmxUniverse::GetFirstAddress(universe->patchBase.Get()) + channel);
    // Users count channels from 1, so channel 24 is shown as 25. ParsePatch takes the 1 off again.
    return Format(U"{0}.{1}", universe->name.Get(), channel + 1);
}

std::optional<UniversePatchProperty::Address> UniversePatchProperty::ParsePatch(const String& text,
                                                                                const Project& project) {
    if (text.IsNullOrEmpty())
        return Address();
    // The last token, and whether there is another one before it.
    constexpr std::u32string_view Separators = U":.,/-";
    const std::u32string_view view = text.GetView();
    // In "Stage.25" end is 8 and start is 6, which gives "25" and "Stage". Only the last separator
    // splits, so "Truss-2.25" means universe "Truss-2". For text of nothing but separators npos +
    // 1 wraps to 0, and there is no universe.
    const auto end = static_cast<uint32_t>(view.find_last_not_of(Separators) + 1);
    const auto start = static_cast<uint32_t>(view.substr(0, end).find_last_of(Separators) + 1);
    const bool hasUniverse = view.find_first_not_of(Separators) < start;

    uint32_t number = 0;
    Address address;
    if (hasUniverse) {
        // A channel of 0 passes here and is rejected below, before 1 is subtracted from it.
        if (text.Substring(start, end).ParseUInt32(&number) && number <= ChannelCount)
            address.universe = FindTypedUniverse(text.Substring(0, start - 1), project);
    } else if (text.ParseUInt32(&number) && number) {
        address.universe = project.universes.FindIf([number](const DmxUniverse& universe) {
            // Addresses count through from 1: 512 is the last of universe 1, and 537 gives 536 /
            // 512 + 1 = 2, with channel 536 % 512 = 24.
            return universe.patchBase.Get() == (number - 1) / ChannelCount + 1;
        });
    }
    if (!address.universe || !number)
        return std::nullopt;
    address.channel = static_cast<uint16_t>((number - 1) % ChannelCount);
    return address;
}

DmxUniverse::Levels UniversePatchProperty::GetLevels() const {
    DmxUniverse::Levels levels{};
    if (const DmxUniverse* const source = universe.Get()) {
        const DmxUniverse::Levels& output = source->GetOutput();
        // The channel may lie behind the end, and min then makes the range empty. With 512 levels
        // and channel 500, the last 12 levels go to the front and the rest stays 0.
        std::copy(output.begin() + std::min<size_t>(channel.Get(), output.size()), output.end(),
                  levels.begin());
    }
    return levels;
}

void UniversePatchProperty::Serialize(Core::IO::StreamWriter& writer) const {
    writer.Write<uint16_t>(channel.Get());
    WriteReference(writer, universe.Get());
}

// For objects without a patch property; the layout must match Serialize, as Deserialize reads
// both.
void UniversePatchProperty::SerializeUnpatched(Core::IO::StreamWriter& writer) {
    writer.Write<uint16_t>(0);
    writer.WriteUuid({});
}

void UniversePatchProperty::Deserialize(Core::IO::StreamReader& reader) {
    channel.Store(reader.Read<uint16_t>());
    // The channel is kept even when the universe isn't found.
    universe.Set(FindUniverse(reader.ReadUuid()), false);
}

bool UniversePatchProperty::ReadFromBlock(Core::IO::StreamingContext& context,
                                          const Core::IO::BlockTree& block) {
    uint16_t storedChannel = channel.Get();
    Uuid identity;
    block.GetValue(context, U"Channel", storedChannel);
    block.GetUuid(context, U"Universe", identity);
    channel.Store(storedChannel);
    universe.Set(FindUniverse(identity), false);
    return true;
}

void UniversePatchProperty::ReadFromOwnerBlock(Core::IO::StreamingContext& context,
                                               const Core::IO::BlockTree& block) {
    uint16_t storedChannel = 0;
    Uuid identity;
    block.GetValue(context, U"DMXPatchChannel", storedChannel);
    block.GetUuid(context, U"DMXPatchUniverse", identity);
    DmxUniverse* const found = FindUniverse(identity);
    // Unlike ReadFromBlock, this leaves both parts as they were when there is no such universe.
    if (!found)
        return;
    channel.Store(storedChannel);
    universe.Set(found, false);
}

DmxUniverse* UniversePatchProperty::FindUniverse(const Uuid& identity) const {
    // The cast relies on the owner's document being a Project. An owner without a document finds
    // nothing.
    const auto* const project = static_cast<const Project*>(channel.GetOwner().GetDocument());
    return project && !identity.IsNil() ? project->universes.Find(identity) : nullptr;
}

} // namespace Model::Base
