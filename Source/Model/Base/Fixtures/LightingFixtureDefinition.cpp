/*
 * Reads and writes how the axes of a lighting fixture move and what it is equipped with, as a
 * versioned stream or from a block tree. Both readers fill the members in place, let Complete
 * check and mend them, and return the colours of the light sources apart from them. Serialize and
 * Deserialize share the two field lists and have to take the same steps in the same order under
 * the same version tests, as one step out of place would shift all that follows.
 */
#include "Model/Base/Fixtures/LightingFixtureDefinition.h"

#include "Core/Types/ColorMatrix.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>
#include <cmath>

namespace Model::Base {

using Core::Types::Color;
using Core::Types::String;
using Core::Types::XyyColor;
using Core::Types::Composite::Vector3f;
using Definition = LightingFixtureDefinition;

namespace {

namespace Since {
// Versions are compared as plain numbers. The longer ones are greater, 2023000002 against
// 230000015, so these four ascend, and a record with frosts has flag colours, too.
constexpr uint32_t ColorsOfLightSources = 230000009;
constexpr uint32_t FlagColors = 230000015;
constexpr uint32_t Frosts = 2023000002;
constexpr uint32_t BladeLayout = 2023000009;
} // namespace Since

// Apart from ListEquipment because frosts and colours stand between the two lists in the record.
void ListAxes(const auto& fields) {
    fields(&Definition::cellCount);
    fields(&Definition::panRange, &Definition::tiltRange, &Definition::pitchRange, &Definition::panTrim,
           &Definition::tiltTrim);
    fields(&Definition::panInverse, &Definition::tiltInverse, &Definition::pitchInverse);
    fields(&Definition::panMinimumTime, &Definition::tiltMinimumTime, &Definition::pitchMinimumTime);
    fields(&Definition::minimumStrobeFrequency, &Definition::maximumStrobeFrequency,
           &Definition::minimumStrobeDuration, &Definition::maximumStrobeDuration);
}

void ListEquipment(const auto& fields) {
    fields(&Definition::hasFilterSlot, &Definition::hasGoboSlot, &Definition::framingShutters);
    fields.Since(Since::BladeLayout, &Definition::largestBladeAngle, &Definition::bladeLayout,
                 &Definition::smallestBladeGap);
    fields(&Definition::isManuallyFocusable, &Definition::acceptsFrontMount, &Definition::acceptsYoke,
           &Definition::powerConnectorLocation);
}

/// As the screen shows it.
FilterColor MakeFlagColor(const Vector3f& srgb) {
    return {XyyColor::FromXyz(Core::Types::ConvertSrgbToXyz(srgb)), 6500};
}

/// Projects once stored for the warm and the cold flag what these take away, or had the two exchanged. Hardly
/// any light was left.
bool IsFormerDefault(const XyyColor& flag) {
    // All three values have to agree within 0.001, so a flag that differs in luminance alone is
    // kept.
    const auto isNear = [&flag](const Vector3f& srgb) {
        const XyyColor former = MakeFlagColor(srgb);
        return std::abs(flag.x - former.x) < 0.001f && std::abs(flag.y - former.y) < 0.001f &&
               std::abs(flag.luminance - former.luminance) < 0.001f;
    };
    return isNear({0.5f, 0.25f, 0}) || isNear({0, 0.36f, 0.69f});
}

Definition::Colors FromScreen(const Core::Types::Collections::ValBuffer<Color>& screenColors) {
    Definition::Colors colors;
    for (const Color color : screenColors)
        colors.Add(FilterColor::FromSrgb(color));
    return colors;
}

} // namespace

LightingFixtureDefinition::LightingFixtureDefinition() {
    std::ranges::transform(FlagsOnScreen, flagColors.begin(), MakeFlagColor);
}

// Has to run after the fields are read, as it judges their final values. Too many cells fail the
// context but don't stop the repairs below.
void LightingFixtureDefinition::Complete(Core::IO::StreamingContext& context) {
    if (cellCount > MaxCells)
        context.SetFailure(U"CellCount");
    // A strobe without a frequency or a duration would divide by 0.
    const Definition usual;
    for (const auto limit : {&Definition::minimumStrobeFrequency, &Definition::maximumStrobeFrequency,
                             &Definition::minimumStrobeDuration, &Definition::maximumStrobeDuration}) {
        // The negation catches NaN along with 0 and negative values, because NaN > 0 is false.
        // Each limit is replaced by itself; a minimum isn't compared with its maximum.
        if (!(this->*limit > 0))
            this->*limit = usual.*limit;
    }
    // The indices follow the order of the flag names in DeserializeBlockTree: cyan, magenta,
    // yellow, warm, cold.
    for (const size_t flag : {3, 4}) { // Warm and cold.
        if (IsFormerDefault(flagColors[flag]))
            flagColors[flag] = usual.flagColors[flag];
    }
}

void LightingFixtureDefinition::Serialize(ProjectSerializationContext& context,
                                          Core::IO::StreamWriter& writer, const Colors& colors) const {
    const auto fields = WriteFields(context, writer, *this);
    ListAxes(fields);
    if (context.version >= Since::Frosts) {
        // No count is written, so the number of frosts is part of the format.
        for (const Frost& frost : frosts) {
            writer.WriteString(frost.name);
            writer.Write<float>(frost.weight);
        }
    }
    // Only older records carry the colours of the light sources here, turned into screen colours.
    // For newer versions the argument goes unused.
    if (context.version < Since::ColorsOfLightSources) {
        Core::Types::Collections::ValBuffer<Color> screenColors;
        for (const XyyColor& color : colors)
            screenColors.Add(Core::Types::ConvertXyzToColor(color.ToXyz()));
        writer.WriteBuffer(screenColors);
    }
    if (context.version >= Since::FlagColors) {
        for (const FilterColor& color : flagColors)
            color.Serialize(writer);
    }
    ListEquipment(fields);
}

Definition::Colors LightingFixtureDefinition::Deserialize(ProjectDeserializationContext& context,
                                                          Core::IO::StreamReader& reader) {
    const auto fields = ReadFields(context, reader, *this);
    ListAxes(fields);
    // An older record leaves the frosts as they are in this object.
    if (context.version >= Since::Frosts) {
        for (Frost& frost : frosts) {
            frost.name = reader.ReadString();
            frost.weight = reader.Read<float>();
        }
    }
    Core::Types::Collections::ValBuffer<Color> screenColors;
    // For newer versions the buffer stays empty, and so does the result.
    if (context.version < Since::ColorsOfLightSources)
        context.ReadBuffer(reader, screenColors);
    if (context.version >= Since::FlagColors) {
        for (FilterColor& color : flagColors)
            color.Deserialize(reader);
    }
    ListEquipment(fields);
    Complete(context);
    return FromScreen(screenColors);
}

Definition::Colors LightingFixtureDefinition::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                                   const Core::IO::BlockTree& block) {
    const auto read = [&](const String& name, auto& value) {
        // The parameter is a reference, so its decltype is one, too. A test for plain bool would
        // never match.
        if constexpr (std::is_same_v<decltype(value), bool&>)
            block.GetBool(context, name, value);
        else
            block.GetValue(context, name, value);
    };
    uint32_t columns = 0;
    uint32_t rows = 0;
    read(U"CellColumns", columns);
    read(U"CellRows", rows);
    // Multiplied in 64 bits, because 65536 by 65536 would wrap to 0 in 32. The cap of MaxCells + 1
    // makes the product fit again and still fail in Complete.
    cellCount = static_cast<uint32_t>(std::min<uint64_t>(uint64_t{columns} * rows, MaxCells + 1));
    // A count given by itself replaces the product, but it can't hide a grid that is too large, as
    // it isn't read then.
    if (cellCount <= MaxCells) // The grid is built in any case.
        read(U"CellCount", cellCount);
    read(U"PanRange", panRange);
    read(U"TiltRange", tiltRange);
    read(U"PitchRange", pitchRange);
    read(U"PanTrim", panTrim);
    read(U"TiltTrim", tiltTrim);
    read(U"PanInverse", panInverse);
    read(U"TiltInverse", tiltInverse);
    read(U"PitchInverse", pitchInverse);
    read(U"PanMinTime", panMinimumTime);
    read(U"TiltMinTime", tiltMinimumTime);
    read(U"PitchMinTime", pitchMinimumTime);
    read(U"MinStrobeFrequency", minimumStrobeFrequency);
    read(U"MaxStrobeFrequency", maximumStrobeFrequency);
    read(U"MinStrobeDuration", minimumStrobeDuration);
    read(U"MaxStrobeDuration", maximumStrobeDuration);
    Core::Types::Collections::ValBuffer<Color> colors{Color::FromBytes(250, 217, 148)};
    block.GetArray(context, U"AuxiliaryLightColors", colors);
    // In the order of flagColors, which mustn't have more entries than there are names.
    const String flags[] = {U"CyanFlagColor", U"MagentaFlagColor", U"YellowFlagColor", U"WarmFlagColor",
                            U"ColdFlagColor"};
    for (size_t i = 0; i < flagColors.size(); ++i)
        block.ReadChildren(context, flags[i], flagColors[i]);
    read(U"HasFilterSlot", hasFilterSlot);
    read(U"HasGoboSlot", hasGoboSlot);
    // Two names fill one field. The second is read last and prevails where a block has both.
    read(U"HasFramingShutters", framingShutters);
    read(U"FramingShutters", framingShutters);
    read(U"IsManuallyFocusable", isManuallyFocusable);
    read(U"AcceptsFrontMount", acceptsFrontMount);
    read(U"AcceptsYoke", acceptsYoke);
    read(U"PowerConnectorLocation", powerConnectorLocation);
    Complete(context);
    return FromScreen(colors);
}

} // namespace Model::Base
