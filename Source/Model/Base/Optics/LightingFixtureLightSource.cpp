/*
 * Copies, writes and reads light sources, and works out the size and area of their openings. The
 * binary record takes the order of its fields from lists that the writer, the reader and `Clone`
 * share, while the apertures and optics follow as counted sequences. The block tree is read by
 * name instead, over defaults that are set first. Both readers end by completing the optics, which
 * needs the list and the active index to be read already.
 */
#include "Model/Base/Optics/LightingFixtureLightSource.h"

#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Model::Base {

using Core::Types::XyColor;
using Core::Types::XyyColor;

namespace {

using LightSource = LightingFixtureLightSource;
using OpeningShape = ApertureType::OpeningShape;

namespace Since {
// The first version that has each of these fields. They compare as plain integers, so the order
// holds across both ways of numbering: 2022000004 is above 230000015.
constexpr uint32_t Colors = 230000009;
constexpr uint32_t RgbModeModel = 230000010;
constexpr uint32_t VideoSize = 230000015;
constexpr uint32_t ChromaticityRange = 2022000004;
constexpr uint32_t ReservedValue = 2022000018;
} // namespace Since

// An aperture is 4 bytes of cell, 8 of centre and 4 * 4 of dimensions. Another member or a changed
// order in it would change the record, as the whole array is written in one go.
static_assert(sizeof(LightSource::Aperture) == 28 && sizeof(XyyColor) == 12,
              "both are stored as they stand in memory");

// What stands between the aperture type and the colours, and what follows them.

void ListPlaceFields(const auto& fields) {
    // The order here is the order in the record, for the writer and the reader alike. Swapping two
    // fields would make existing records unreadable.
    fields(&LightSource::kind, &LightSource::partIndex, &LightSource::location, &LightSource::customCentre,
           &LightSource::customDirection, &LightSource::customNormal);
    fields.Since(Since::VideoSize, &LightSource::videoWidth, &LightSource::videoHeight);
    fields.Since(Since::ReservedValue, &LightSource::reserved);
}

void ListColors(const auto& fields) {
    fields(&LightSource::white, &LightSource::red, &LightSource::green, &LightSource::blue);
}

void ListLampFields(const auto& fields) {
    fields.Since(Since::RgbModeModel, &LightSource::rgbModeModel);
    fields.Since(Since::ChromaticityRange, &LightSource::chromaticityRange);
    fields(&LightSource::lampTechnology);
}

// For records that hold a temperature in place of colours. A white for which none can be computed
// counts as 6500 K.
float GetColorTemperature(const XyyColor& white) {
    float kelvin = 0;
    return Core::Types::ComputeCorrelatedColorTemperature(white.ToXyz(), kelvin) ? kelvin : 6500;
}

} // namespace

LightSource::Vector2f LightingFixtureLightSource::Aperture::GetExtent(OpeningShape shape) const {
    const auto getExtent = [this](float x, float y) {
        return Vector2f{2 * std::abs(centre.x) + x, 2 * std::abs(centre.y) + y};
    };
    switch (shape) {
    case OpeningShape::Round:
    case OpeningShape::Tube:
        return getExtent(dimensionA, dimensionA);
    case OpeningShape::Rectangle:
        return getExtent(dimensionA, dimensionB);
    case OpeningShape::RingSector:
        return getExtent(dimensionB, dimensionB);
    default:
        return {};
    }
}

float LightingFixtureLightSource::Aperture::GetArea(OpeningShape shape) const {
    switch (shape) {
    case OpeningShape::Round:
        return std::numbers::pi_v<float> / 4 * dimensionA * dimensionA;
    case OpeningShape::Rectangle:
        return dimensionA * dimensionB;
    // A and B are the inner and outer diameter, C and D the angles in degrees where the sector
    // starts and ends. With 0.1, 0.2, 0 and 90 the ring has about 0.0236, and a quarter of it is
    // 0.0059. More than a full turn counts as one.
    case OpeningShape::RingSector: {
        const float circle =
            std::numbers::pi_v<float> / 4 * (dimensionB * dimensionB - dimensionA * dimensionA);
        return circle * std::min(dimensionD - dimensionC, 360.0f) / 360;
    }
    case OpeningShape::Tube:
        return dimensionA;
    default:
        return 0;
    }
}

// The optics are cloned one by one in their order, so the copied index of the active optics points
// to the same place in the new list.
std::unique_ptr<LightSource> LightingFixtureLightSource::Clone(Project* project) const {
    auto clone = std::make_unique<LightingFixtureLightSource>(project);
    const auto fields = CopyFields(*this, *clone);
    fields(&LightSource::apertureType, &LightSource::apertures, &LightSource::auxiliaryColors,
           &LightSource::activeOptics);
    ListPlaceFields(fields);
    ListColors(fields);
    ListLampFields(fields);
    for (const LightingFixtureOptics* const item : optics)
        clone->optics.AppendWithoutUndo(item->Clone(project));
    return clone;
}

// A name is distinct only among at least two optics: of "A", "A" and "B", just "B" gets the flag,
// and a single optics never does. An item has to be left out of its own search, or it would find
// itself.
void LightingFixtureLightSource::UpdateOpticsNameFlags() {
    for (LightingFixtureOptics* const item : optics) {
        const bool hasNamesake = optics.FindIf([item](const LightingFixtureOptics& other) {
            return &other != item && other.name == item->name;
        });
        item->hasDistinctName = optics.GetCount() >= 2 && !hasNamesake;
    }
}

// Where optics exist but none is chosen, the first becomes active. An empty list keeps -1, and an
// index that was read stays as it is.
void LightingFixtureLightSource::CompleteOptics() {
    UpdateOpticsNameFlags();
    if (activeOptics.Get() == -1 && !optics.IsEmpty())
        activeOptics.Store(0);
}

void LightingFixtureLightSource::Serialize(ProjectSerializationContext& context,
                                           Core::IO::StreamWriter& writer) const {
    const auto fields = WriteFields(context, writer, *this);
    // An aperture type that the target version doesn't know yet is written as 0.
    writer.Write<uint32_t>(context.version >= ApertureType::Get(apertureType).firstVersion ? apertureType
                                                                                           : 0);
    ListPlaceFields(fields);
    if (context.version >= Since::Colors) {
        ListColors(fields);
        writer.WriteBuffer(auxiliaryColors);
    } else {
        // Older versions get a single temperature computed from white; red, green, blue and the
        // auxiliary colours are not written.
        writer.Write<float>(GetColorTemperature(white));
    }
    ListLampFields(fields);
    writer.Write<uint32_t>(apertures.GetCount());
    writer.Write(apertures.GetData(), apertures.GetCount() * sizeof(Aperture));
    writer.Write<uint32_t>(optics.GetCount());
    for (const LightingFixtureOptics* const item : optics)
        item->Serialize(context, writer);
    WriteProperty(writer, activeOptics);
}

// Reads in exactly the order in which `Serialize` writes. The colours passed in are used only for
// records from before `Since::Colors`, which have none of their own.
std::unique_ptr<LightSource> LightingFixtureLightSource::Deserialize(ProjectDeserializationContext& context,
                                                                     Core::IO::StreamReader& reader,
                                                                     Project* project,
                                                                     const ValBuffer<XyyColor>& colors) {
    auto source = std::make_unique<LightingFixtureLightSource>(project);
    const auto fields = ReadFields(context, reader, *source);
    fields(&LightSource::apertureType);
    ListPlaceFields(fields);
    if (context.version >= Since::Colors) {
        ListColors(fields);
        context.ReadBuffer(reader, source->auxiliaryColors);
    } else {
        source->white = XyColor::FromColorTemperature(reader.Read<float>());
        source->auxiliaryColors = colors;
    }
    ListLampFields(fields);
    // Checked before each item, as a damaged count could be as high as 4294967295 and would
    // otherwise keep the loops running long after a failure.
    const auto isFailed = [&] { return reader.IsFailed() || context.IsFailed(); };
    const auto apertureCount = reader.Read<uint32_t>();
    for (uint32_t i = 0; i < apertureCount && !isFailed(); ++i)
        source->apertures.Add(reader.Read<Aperture>());
    const auto opticsCount = reader.Read<uint32_t>();
    for (uint32_t i = 0; i < opticsCount && !isFailed(); ++i) {
        // Optics that come back null are left out, and reading goes on with the next.
        if (auto item = LightingFixtureOptics::Deserialize(context, reader, project))
            source->optics.AppendWithoutUndo(std::move(item));
    }
    ReadProperty(reader, source->activeOptics);
    source->CompleteOptics();
    return CompleteRecord(context, reader, std::move(source));
}

std::unique_ptr<LightSource>
LightingFixtureLightSource::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                 const Core::IO::BlockTree& block, Project* project,
                                                 const ValBuffer<XyyColor>& colors, int32_t part) {
    if (block.GetName() != U"LightSource")
        return nullptr;
    auto source = std::make_unique<LightingFixtureLightSource>(project);
    // The caller's part and colours go in first, so that values in the block can replace them.
    source->partIndex = part;
    source->auxiliaryColors = colors;
    const auto read = [&](const Core::Types::String& name, auto& value) {
        block.GetValue(context, name, value);
    };
    read(U"ApertureType", source->apertureType);
    read(U"Kind", source->kind);
    read(U"HostPartIndex", source->partIndex);
    read(U"Location", source->location);
    read(U"CustomLocationCenter", source->customCentre);
    read(U"CustomLocationDirection", source->customDirection);
    read(U"CustomLocationNormal", source->customNormal);
    read(U"VideoResolutionWidth", source->videoWidth);
    read(U"VideoResolutionHeight", source->videoHeight);
    float kelvin = 6500;
    read(U"ColorTemperature", kelvin);
    // White comes from the temperature first, and `WhiteColor` is read after it: where a block has
    // both, the colour wins. In the other order the temperature would overwrite it.
    source->white = XyColor::FromColorTemperature(kelvin);
    read(U"WhiteColor", source->white);
    read(U"RedColor", source->red);
    read(U"GreenColor", source->green);
    read(U"BlueColor", source->blue);
    read(U"RgbModeModel", source->rgbModeModel);
    read(U"LampTechnology", source->lampTechnology);
    block.GetArray(context, U"AuxiliaryColors", source->auxiliaryColors);
    for (const Core::IO::BlockTree* const child : block.GetChildren()) {
        if (child->GetName() == U"Aperture") {
            Aperture aperture;
            child->GetValue(context, U"Cell", aperture.cell);
            child->GetValue(context, U"Center", aperture.centre);
            child->GetValue(context, U"DimA", aperture.dimensionA);
            child->GetValue(context, U"DimB", aperture.dimensionB);
            child->GetValue(context, U"DimC", aperture.dimensionC);
            child->GetValue(context, U"DimD", aperture.dimensionD);
            source->apertures.Add(aperture);
        } else if (auto item = LightingFixtureOptics::DeserializeBlockTree(context, *child, project)) {
            source->optics.AppendWithoutUndo(std::move(item));
        }
    }
    ReadProperty(context, block, U"ActiveOptics", source->activeOptics);
    source->CompleteOptics();
    // Failure is looked at only here, after the whole block; the light source built so far is then
    // dropped.
    return context.IsFailed() ? nullptr : std::move(source);
}

} // namespace Model::Base
