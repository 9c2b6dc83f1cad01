/*
 * Stores equipment for reports and tells patch lists about its channels. The record has changed
 * several times, so Serialize and Deserialize go through the same version checks in the same
 * order, and the field lists are shared between them and Clone. Levels from the universe have no
 * effect, as ApplyLevels isn't overridden.
 */
#include "Model/Base/Scenery/ReportItem.h"

#include "Core/SuperFastHash.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Base/Scenery/OldLocation.h"

#include <algorithm>

namespace Model::Base {

using Core::Types::Uuid;
using Core::Types::Composite::Extent;

namespace {

namespace Since {
constexpr uint32_t Items = 240000002;
constexpr uint32_t Multiplier = 240000015;
constexpr uint32_t Patch = 2023000007; // And more than one section.
constexpr uint32_t ExtraText = 2024000017;
} // namespace Since

/// Around patch and location.
void ListTexts(const auto& fields) {
    // Apart from the numbers because patch, channel count and location stand between the two
    // groups in the record.
    fields(&ReportItem::text, &ReportItem::modelName);
}

void ListNumbers(const auto& fields) {
    // Records from 240000002 to 240000014 lack it. Their items keep the default of 1, so weight
    // and rating count once.
    fields.Since(Since::Multiplier, &ReportItem::multiplier);
    fields(&ReportItem::rating, &ReportItem::weight);
    fields.Since(Since::ExtraText, &ReportItem::extraText);
}

} // namespace

// Items with the same channel count get the same identifier, in whatever project. Changing the
// name space, the seed or the hashed bytes would give existing modes new identifiers.
Uuid ReportItem::GetModeIdentifier() const {
    constexpr Uuid Space("72b24c44-e11d-4ebe-9eda-e79a373a4c41");
    uint32_t key = Core::SuperFastHashSeed;
    Core::UpdateSuperFastHash(key, &channelCount.Get(), sizeof(int32_t));
    return Uuid::CreateNameBased(Space, key);
}

uint16_t ReportItem::GetChannelCount() const {
    // Clamped before the cast, which would turn -1 into 65535. So -1 gives 0 and 600 gives 512.
    return static_cast<uint16_t>(std::clamp(channelCount.Get(), 0, 512));
}

void ReportItem::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    // The base class announces a change of universe but knows nothing of the channel count. The
    // levels stay the same, so none are taken.
    if (IsAttached() && propertyId == ChannelCountId)
        AnnouncePatch(flags);
    PatchedObject::PropertyChanged(propertyId, flags);
}

std::unique_ptr<Object> ReportItem::Clone(Project& project) const {
    auto clone = std::make_unique<ReportItem>(&project);
    clone->CopyFrom(*this, CopyContent | CopyState);
    // Neither this nor the lists name the patch, which leaves the clone without one. A new field
    // has to be added to one of them, or clones lose it.
    const auto fields = CopyFields(*this, *clone);
    fields(&ReportItem::section, &ReportItem::channelCount);
    ListTexts(fields);
    ListNumbers(fields);
    return clone;
}

Extent ReportItem::GetBounds(const BoundsRequest& request) const {
    Extent bounds;
    bounds.Include((GetTransformation() * request.matrix).GetTranslation());
    return bounds;
}

void ReportItem::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitReportItem(*this);
}

// Records

bool ReportItem::CanSerialize(const ProjectSerializationContext& context) const {
    return context.version >= Since::Items;
}

void ReportItem::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    if (!CanSerialize(context))
        return;
    SerializeKind(context, writer);
    SerializeFields(context, writer);
    // Older projects don't know the second and third section. An item in the third is written to
    // version 2022000020 as one in the first.
    const bool isKnownSection = context.version >= Since::Patch ||
                                (section.Get() != Sections::Second && section.Get() != Sections::Third);
    writer.Write<Sections>(isKnownSection ? section.Get() : Sections::First);
    const auto fields = WriteFields(context, writer, *this);
    ListTexts(fields);
    if (context.version >= Since::Patch) {
        patch.Serialize(writer);
        WriteProperty(writer, channelCount);
    }
    // Never together with the patch: the location ends with 2022000019, and the patch begins with
    // 2023000007. Versions between them have neither.
    if (HasLocationInOwnRecord(context.version))
        WriteProperty(writer, location);
    ListNumbers(fields);
}

std::unique_ptr<Object> ReportItem::Deserialize(ProjectDeserializationContext& context,
                                                Core::IO::StreamReader& reader, Project& project) {
    auto item = std::make_unique<ReportItem>(&project);
    item->DeserializeFields(context, reader);
    ReadProperty(reader, item->section);
    const auto fields = ReadFields(context, reader, *item);
    ListTexts(fields);
    if (context.version >= Since::Patch) {
        item->patch.Deserialize(reader);
        ReadProperty(reader, item->channelCount);
    }
    if (HasLocationInOwnRecord(context.version))
        ReadProperty(reader, item->location);
    ListNumbers(fields);
    return CompleteRecord<Object>(context, reader, std::move(item));
}

} // namespace Model::Base
