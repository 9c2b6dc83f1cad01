/*
 * Writes and reads the stored record of a lighting fixture, and copies its settings to another
 * fixture. Serialize and Deserialize walk through the same sequence, and nothing in the stream
 * marks where a field begins, so a change to one needs its match in the other. The field lists are
 * shared by both directions and, in part, by the copying. The version in the context decides which
 * fields are there, so that older versions can be written as well as read.
 */
#include "Model/Base/Fixtures/LightingFixtureRecord.h"

#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

using Core::Types::String;
using AccessoryTypes = LightingFixture::AccessoryTypes;
using Colors = LightingFixtureDefinition::Colors;
using F = LightingFixture;

namespace {

namespace Since {
// Versions at which the record changed, compared as plain numbers. Most mark the first version
// with a field; from CircuitOfFixtures and LocationOfObjects on, a field is no longer in this
// place. Changing a value misreads the records of the versions in between.
constexpr uint32_t SpillLighting = 220000008;
constexpr uint32_t Location = 240000002;
constexpr uint32_t ColorExtender = 240000012;
constexpr uint32_t CircuitOfFixtures = 2019000002;
constexpr uint32_t IntensityScale = 2019001002;
constexpr uint32_t UnitLabel = 2021000016;
constexpr uint32_t LocationOfObjects = 2022000020;
constexpr uint32_t EquipmentLabel = 2023000013;
} // namespace Since

// The order is that of the stream. A new field needs a version of its own, as the three in the
// middle have, or existing records are read out of step.
void ListMounting(const auto& fields) {
    fields(&F::invertPan, &F::limitPanStart, &F::limitPanEnd, &F::invertTilt, &F::limitTiltStart,
           &F::limitTiltEnd, &F::invertPitch);
    fields.Since(Since::IntensityScale, &F::intensityScale, &F::invertZoom, &F::invertIris);
    fields(&F::invertColorMix, &F::simulateFocus);
}

// Kept apart from the other settings, because CopyPlotSettings takes these alone.
void ListPlotSettings(const auto& fields) {
    fields(&F::plotSymbolSnap, &F::plotSymbolUse, &F::plotSymbolColorByFilter, &F::plotSymbolFocus,
           &F::plotSymbolShowOptics, &F::plotSymbolShowWattage);
}

void ListLighting(const auto& fields) {
    fields(&F::throwsLight);
    fields.Since(Since::SpillLighting, &F::spillLighting);
}

// The start belongs to the span and the end doesn't: 240000002 has the location here, 2022000020
// no longer does.
bool IsInLocationRow(uint32_t version) {
    return version >= Since::Location && version < Since::LocationOfObjects;
}

// Parts, light sources, wheels

void WriteParts(const LightingFixture& fixture, ProjectSerializationContext& context,
                Core::IO::StreamWriter& writer) {
    // The count comes first, as the reader has no other way to know where a list ends.
    const auto write = [&](const auto& items) {
        writer.Write<uint32_t>(items.GetCount());
        for (const auto* const item : items)
            item->Serialize(context, writer);
    };
    write(fixture.parts);
    write(fixture.lightSources);
    write(fixture.wheels);
}

/// The colours are for light sources without their own.
void ReadParts(LightingFixture& fixture, ProjectDeserializationContext& context,
               Core::IO::StreamReader& reader, const Colors& colors) {
    Project* const project = fixture.GetProject();
    const auto read = [&](auto& items, const auto& readItem) {
        const auto count = reader.Read<uint32_t>();
        // The count comes from the stream and may be anything in a damaged file, so the loop also
        // ends once the context or the reader has failed.
        for (uint32_t i = 0; i < count && !context.IsFailed() && !reader.IsFailed(); ++i) {
            if (auto item = readItem())
                items.AppendWithoutUndo(std::move(item));
            // The limit holds for each list by itself, and counts only items that were really
            // added. The first one beyond it fails the context, which ends the loop.
            if (items.GetCount() > LightingFixtureDefinition::MaxParts)
                context.SetFailure({});
        }
    };
    // The definition must have been read by now, as the location of the power connector comes from
    // it.
    read(fixture.parts, [&] {
        return LightingFixturePart::Deserialize(context, reader, project,
                                                fixture.definition.powerConnectorLocation);
    });
    read(fixture.lightSources,
         [&] { return LightingFixtureLightSource::Deserialize(context, reader, project, colors); });
    read(fixture.wheels, [&] { return LightingFixtureWheel::Deserialize(context, reader, project); });
}

} // namespace

void LightingFixtureRecord::CopySettings(const LightingFixture& source, LightingFixture& target) {
    const auto fields = SetFields(source, target);
    ListMounting(fields);
    ListLighting(fields);
    // Not in the shared lists, because the record holds the stream as a mere string and puts other
    // fields between these two and the rest.
    fields(&F::videoStream, &F::displayTestCard);
}

void LightingFixtureRecord::CopyPlotSettings(const LightingFixture& source, LightingFixture& target) {
    ListPlotSettings(SetFields(source, target));
}

void LightingFixtureRecord::Serialize(const LightingFixture& fixture, ProjectSerializationContext& context,
                                      Core::IO::StreamWriter& writer) {
    const uint32_t version = context.version;
    const auto fields = WriteFields(context, writer, fixture);
    const LightingFixtureLightSource* const source = fixture.GetMainLightSource();
    // The colours belong to the main light source but are stored with the definition. A fixture
    // without a light source writes default ones.
    fixture.definition.Serialize(context, writer, source ? source->auxiliaryColors : Colors());
    WriteParts(fixture, context, writer);
    if (fixture.slotFrames.Get()) {
        fixture.slotFrames->Serialize(context, writer);
    } else {
        // The reader expects a frame list in every record, so a fixture without one writes an
        // empty list under the usual name. Leaving it out would shift everything behind it.
        FrameList none(nullptr);
        none.SetIdentity({});
        none.originalIdentity = {};
        none.name.Store(LightingFixture::SlotFramesName);
        none.Serialize(context, writer);
    }

    fields.Before(Since::CircuitOfFixtures, &F::circuit);
    if (IsInLocationRow(version))
        fields(&F::location);
    ListMounting(fields);
    fields(&F::internalAccessory);
    const AccessoryTypes external = fixture.externalAccessory.Get();
    // Versions before this accessory get None in its place: 240000011 is written without it,
    // 240000012 with it. The value still takes up its place in the stream.
    const bool isUnknown = external == AccessoryTypes::ColorExtender && version < Since::ColorExtender;
    writer.Write<AccessoryTypes>(isUnknown ? AccessoryTypes::None : external);
    ListPlotSettings(fields);
    ListLighting(fields);
    // Only the path key is stored. Deserialize leaves the other members of the stream at their
    // defaults.
    const String& stream = fixture.videoStream.Get().pathKey;
    writer.WriteString(stream.IsNullOrEmpty() ? String(U"") : stream);
    fields(&F::displayTestCard);
    fixture.features.Serialize(context, writer);

    if (version >= Since::EquipmentLabel)
        fixture.annotations[0]->Serialize(context, writer);
    if (version >= Since::UnitLabel)
        fixture.annotations[1]->Serialize(context, writer);
    fixture.annotations[2]->Serialize(context, writer);
    // The front mount comes before the yoke, and the reader relies on this order. Each accessory
    // is written with its whole record, which may hold accessories in turn.
    for (const LightingFixture* const accessory : {fixture.frontMount.Get(), fixture.yoke.Get()}) {
        writer.Write<bool>(accessory);
        if (accessory)
            accessory->Serialize(context, writer);
    }
}

void LightingFixtureRecord::Deserialize(LightingFixture& fixture, ProjectDeserializationContext& context,
                                        Core::IO::StreamReader& reader) {
    const uint32_t version = context.version;
    const auto fields = ReadFields(context, reader, fixture);
    // Kept until the light sources are read, which come later in the stream and may need them.
    const Colors colors = fixture.definition.Deserialize(context, reader);
    ReadParts(fixture, context, reader, colors);
    fixture.SetSlotFrames(FrameList::Deserialize(context, reader, fixture.GetProject()));

    fields.Before(Since::CircuitOfFixtures, &F::circuit);
    if (IsInLocationRow(version))
        fields(&F::location);
    ListMounting(fields);
    fields(&F::internalAccessory, &F::externalAccessory);
    ListPlotSettings(fields);
    ListLighting(fields);
    fixture.videoStream.Store({{}, reader.ReadString(), {}});
    fields(&F::displayTestCard);
    fixture.features.Deserialize(context, reader);

    const auto readLabel = [&](size_t index, uint32_t since) {
        // A label that the version doesn't have yet takes nothing from the stream. Its plot
        // transformations are reset instead.
        if (version >= since)
            fixture.annotations[index]->Deserialize(context, reader);
        else
            fixture.annotations[index]->ResetPlotTransformations(false);
    };
    readLabel(0, Since::EquipmentLabel);
    readLabel(1, Since::UnitLabel);
    // No version is below 0, so this label is read from every record, just as it is always
    // written.
    readLabel(2, 0);
    for (DocumentNodeProperty<LightingFixture>* const place : {&fixture.frontMount, &fixture.yoke}) {
        // The flag is read before the failure check, and nothing follows it when it is 0. After a
        // failure no accessory is begun.
        if (reader.Read<bool>() && !context.IsFailed())
            fixture.TakeAccessory(context, *place,
                                  Object::Deserialize(context, reader, *fixture.GetProject()));
    }
}

} // namespace Model::Base
