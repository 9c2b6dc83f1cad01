/*
 * Stores and restores styles in two forms, a binary stream and a tree of blocks, and turns the
 * switches of old plots into a style. Writing and reading a stream run through the same two lists
 * of fields, so both keep one order of bytes, and the version in the context decides which fields
 * take part. Sizes and switches that an old version lacks are filled in once the rest has been
 * read. A change to a drawn property goes out a second time as StyleChanged, so that a listener
 * needs to know just one id.
 */
#include "Model/Plots/PlotStyle.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>
#include <utility>

namespace Model::Plots {

using Base::ReadFlag;
using Base::ReadProperty;

namespace {

// The first versions that tell these apart

namespace Since {
// Versions are compared as plain integers, so the nine-digit ones come before the ten-digit ones:
// 240000009 is less than 2019000014.
constexpr uint32_t SizesOfObjectsAndSymbols = 230000012;
constexpr uint32_t SizeOfTrusses = 2019000014;
constexpr uint32_t ScaleFactor = 240000009;
constexpr uint32_t AlternateAnnotations = 2019000015;
constexpr uint32_t AlternateSlotFrames = 2021000026;
} // namespace Since

// What stands before and behind the switches for slot frames

void ListSizesAndLabels(const auto& fields) {
    // The order of these calls is the order of bytes in the record. Moving a field, or changing
    // the version it came with, shifts whatever follows it in projects that are already stored.
    fields(&PlotStyle::name);
    fields.Since(Since::SizesOfObjectsAndSymbols, &PlotStyle::objectTextSize, &PlotStyle::symbolTextSize);
    fields.Since(Since::SizeOfTrusses, &PlotStyle::trussTextSize);
    fields(&PlotStyle::regularTextSize, &PlotStyle::smallTextSize);
    fields.Since(Since::ScaleFactor, &PlotStyle::scaleFactor);
    fields(&PlotStyle::objectAnnotations);
    fields.Since(Since::AlternateAnnotations, &PlotStyle::objectAnnotationsAlternate);
    fields(&PlotStyle::symbolAnnotations, &PlotStyle::trussAnnotations, &PlotStyle::lightingFixtureFocus);
}

void ListLampLabels(const auto& fields) {
    fields(&PlotStyle::lightingFixtureOptics, &PlotStyle::lightingFixtureUnit,
           &PlotStyle::lightingFixturePowerLocation, &PlotStyle::lightingFixtureWattage,
           &PlotStyle::lightingFixtureChannel, &PlotStyle::lightingFixturePatch,
           &PlotStyle::lightingFixtureCircuit);
}

} // namespace

// One table serves both to search and to fill a new style, so a style made here is found again for
// the next plot with the same flags, and the two share it. When flags.slotFrames is false, both
// slot frame switches must be off to match. Text sizes, annotations and the power location are not
// compared, and a new style keeps its defaults for them.
PlotStyle& PlotStyle::Convert(Base::Project& project, const OldFlags& flags) {
    const std::pair<Property<bool> PlotStyle::*, bool> values[] = {
        {&PlotStyle::lightingFixtureFocus, flags.focus},
        {&PlotStyle::lightingFixtureSlotFrames, flags.slotFrames},
        {&PlotStyle::lightingFixtureSlotFramesAlternate, flags.slotFrames},
        {&PlotStyle::lightingFixtureOptics, flags.optics},
        {&PlotStyle::lightingFixtureUnit, flags.unit},
        {&PlotStyle::lightingFixtureWattage, flags.wattage},
        {&PlotStyle::lightingFixtureChannel, flags.channel},
        {&PlotStyle::lightingFixturePatch, flags.patch},
        {&PlotStyle::lightingFixtureCircuit, flags.circuit},
    };
    PlotStyle* const same = project.plotStyles.FindIf([&values](const PlotStyle& style) {
        return std::ranges::all_of(
            values, [&style](const auto& value) { return (style.*value.first).Get() == value.second; });
    });
    if (same)
        return *same;
    auto style = std::make_unique<PlotStyle>(&project);
    style->name.Store(Core::Types::Format(U"{0} ({1})",
                                          Core::GetPhrase(U"PlotStylesToolPane", U"NewPlotStyleName"),
                                          Core::GetPhrase(U"Common", U"Converted")));
    for (const auto& [property, value] : values)
        (style.get()->*property).Store(value);
    // The project owns the style from here on, and the caller gets a reference to the stored
    // object.
    return *project.plotStyles.AppendWithoutUndo(std::move(style));
}

void PlotStyle::PropertyChanged(uint32_t propertyId, Base::ChangeFlags flags) {
    ProjectItem::PropertyChanged(propertyId, flags);
    // StyleChanged lies above the range of IsDrawnId, so the inner call does not announce itself
    // again. NameId lies below the range: a new name alone does not count as a change of what is
    // drawn.
    if (IsAttached() && IsDrawnId(propertyId))
        PropertyChanged(StyleChanged, flags);
}

void PlotStyle::Serialize(Base::ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    const auto fields = Base::WriteFields(context, writer, *this);
    writer.WriteUuid(GetIdentity());
    ListSizesAndLabels(fields);
    // Older versions have room for one switch, which is on when either of the two is. Off and on
    // is thus written as on, and comes back as on for both.
    if (context.version >= Since::AlternateSlotFrames)
        fields(&PlotStyle::lightingFixtureSlotFrames, &PlotStyle::lightingFixtureSlotFramesAlternate);
    else
        writer.Write<bool>(lightingFixtureSlotFrames.Get() || lightingFixtureSlotFramesAlternate.Get());
    ListLampLabels(fields);
}

std::unique_ptr<PlotStyle> PlotStyle::Deserialize(Base::ProjectDeserializationContext& context,
                                                  Core::IO::StreamReader& reader, Base::Project* project) {
    const uint32_t version = context.version;
    auto style = std::make_unique<PlotStyle>(project);
    const auto fields = Base::ReadFields(context, reader, *style);
    // Plot views refer to their style by this identity, so the style has to keep the stored one.
    style->TakeIdentity(reader.ReadUuid());
    ListSizesAndLabels(fields);
    fields(&PlotStyle::lightingFixtureSlotFrames);
    fields.Since(Since::AlternateSlotFrames, &PlotStyle::lightingFixtureSlotFramesAlternate);
    ListLampLabels(fields);

    // The order matters: symbolTextSize must be settled before trussTextSize takes it over. At
    // version 230000000, a regular size of 0.09 also becomes the size for objects, symbols and
    // trusses. At 240000009 the symbols have a stored size of their own, and the trusses take that
    // one.
    if (version < Since::SizesOfObjectsAndSymbols) {
        style->objectTextSize.Store(style->regularTextSize.Get());
        style->symbolTextSize.Store(style->regularTextSize.Get());
    }
    if (version < Since::SizeOfTrusses)
        style->trussTextSize.Store(style->symbolTextSize.Get());
    if (version < Since::AlternateAnnotations)
        style->objectAnnotationsAlternate.Store(style->objectAnnotations.Get());
    if (version < Since::AlternateSlotFrames)
        style->lightingFixtureSlotFramesAlternate.Store(style->lightingFixtureSlotFrames.Get());
    return CompleteRecord(context, reader, std::move(style));
}

std::unique_ptr<PlotStyle> PlotStyle::DeserializeBlockTree(Base::ProjectDeserializationContext& context,
                                                           const Core::IO::BlockTree& block,
                                                           Base::Project* project) {
    if (block.GetName() != U"PlotStyle")
        return nullptr;
    auto style = std::make_unique<PlotStyle>(project);
    style->TakeIdentity(context, block);
    ReadProperty(context, block, U"Name", style->name);
    ReadProperty(context, block, U"RegularTextSize", style->regularTextSize);
    ReadProperty(context, block, U"SmallTextSize", style->smallTextSize);
    // Needs the regular size, so it has to follow the reading of RegularTextSize. Without it,
    // trusses would keep their default of 0.1 whatever the block says.
    for (auto* const size : {&style->objectTextSize, &style->symbolTextSize, &style->trussTextSize})
        size->Store(style->regularTextSize.Get());
    ReadFlag(context, block, U"ObjectAnnotations", style->objectAnnotations);
    // One stored switch fills both variants, here and for the slot frames below.
    ReadFlag(context, block, U"ObjectAnnotations", style->objectAnnotationsAlternate);
    ReadFlag(context, block, U"SymbolAnnotations", style->symbolAnnotations);
    ReadFlag(context, block, U"TrussAnnotations", style->trussAnnotations);
    ReadFlag(context, block, U"LightingFixtureFocus", style->lightingFixtureFocus);
    ReadFlag(context, block, U"LightingFixtureSlotFrames", style->lightingFixtureSlotFrames);
    ReadFlag(context, block, U"LightingFixtureSlotFrames", style->lightingFixtureSlotFramesAlternate);
    ReadFlag(context, block, U"LightingFixtureOptics", style->lightingFixtureOptics);
    ReadFlag(context, block, U"LightingFixtureUnit", style->lightingFixtureUnit);
    ReadFlag(context, block, U"LightingFixturePowerLocation", style->lightingFixturePowerLocation);
    ReadFlag(context, block, U"LightingFixtureWattage", style->lightingFixtureWattage);
    ReadFlag(context, block, U"LightingFixtureChannel", style->lightingFixtureChannel);
    ReadFlag(context, block, U"LightingFixturePatch", style->lightingFixturePatch);
    ReadFlag(context, block, U"LightingFixtureCircuit", style->lightingFixtureCircuit);
    return context.IsFailed() ? nullptr : std::move(style);
}

} // namespace Model::Plots
