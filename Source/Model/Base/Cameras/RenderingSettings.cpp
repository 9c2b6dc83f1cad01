/*
 * Writes and reads rendering settings in the layout of the version that the context names. A run
 * of fixed values comes first, then the settings, some of them only from a certain version on.
 * Writer and reader must take the same steps under the same conditions, or each value behind the
 * first difference is read from the wrong place.
 */
#include "Model/Base/Cameras/RenderingSettings.h"

#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

namespace {

/// What former editions could set, as this one stores it.
template <typename T>
struct Fixed {
    uint32_t firstVersion;
    T value;
};

/// Calls the function with each fixed value that the version has, in order.
template <typename Function>
void ForEachFixedValue(uint32_t version, Function function) {
    const auto apply = [&](const auto&... values) {
        ((version >= values.firstVersion ? function(values.value) : void()), ...);
    };
    // The order is that of the record, not of the versions, and each type sets the width of its
    // value. Version 220000004 has eight of the twelve values, version 0 only six.
    apply(Fixed<uint32_t>{0, 1}, Fixed<uint8_t>{220000004, 0}, Fixed<float>{220000004, 1},
          Fixed<uint32_t>{240000017, 900}, Fixed<uint32_t>{0, 1}, Fixed<uint32_t>{0, 3},
          Fixed<uint32_t>{0, 128}, Fixed<uint8_t>{0, 1}, Fixed<uint8_t>{0, 1}, Fixed<uint8_t>{230000002, 1},
          Fixed<uint8_t>{230000011, 1}, Fixed<uint32_t>{230000019, 2});
}

namespace Since {
constexpr uint32_t Machine = 2020000007;
constexpr uint32_t SettingsOfMachine = 2023000008;
constexpr uint32_t PerformanceInformation = 2020000021;
// Older than the performance switch, yet behind it in the record: version 2020000010 has the
// heatmap values but not the switch.
constexpr uint32_t Heatmap = 2020000009;
} // namespace Since

} // namespace

void RenderingSettings::Serialize(ProjectSerializationContext& context,
                                  Core::IO::StreamWriter& writer) const {
    ForEachFixedValue(context.version, [&writer](auto value) { writer.Write<decltype(value)>(value); });
    WriteProperty(writer, animationSpeed);
    if (context.version >= Since::Machine) {
        writer.Write<uint32_t>(context.machine);
        writer.Write<uint32_t>(2);
    }
    if (context.version >= Since::SettingsOfMachine)
        WriteProperties(writer, prioritise, adaptiveQuality, resolutionLimit);
    if (context.version >= Since::PerformanceInformation)
        WriteProperty(writer, showPerformanceInformation);
    if (context.version >= Since::Heatmap)
        WriteProperties(writer, heatmapMinimum, heatmapMaximum);
}

void RenderingSettings::Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
    // The values are read only to get past them; nothing is kept.
    ForEachFixedValue(context.version, [&reader](auto value) { reader.Read<decltype(value)>(); });
    ReadProperty(reader, animationSpeed);
    uint32_t machine = 0;
    if (context.version >= Since::Machine) {
        machine = reader.Read<uint32_t>();
        reader.Read<uint32_t>();
    }
    if (context.version >= Since::SettingsOfMachine) {
        // The three values have to be read in any case to reach what stands behind them, so they
        // land in a settings object of their own until it is clear whether they count.
        RenderingSettings stored(nullptr);
        ReadProperties(reader, stored.prioritise, stored.adaptiveQuality, stored.resolutionLimit);
        // 0 stands for no known machine: a record with it leaves the settings alone, even when the
        // context's machine is 0 too.
        if (machine != 0 && machine == context.machine) {
            prioritise.Store(stored.prioritise.Get());
            adaptiveQuality.Store(stored.adaptiveQuality.Get());
            resolutionLimit.Store(stored.resolutionLimit.Get());
        }
    }
    if (context.version >= Since::PerformanceInformation)
        ReadProperty(reader, showPerformanceInformation);
    if (context.version >= Since::Heatmap)
        ReadProperties(reader, heatmapMinimum, heatmapMaximum);
}

} // namespace Model::Base
