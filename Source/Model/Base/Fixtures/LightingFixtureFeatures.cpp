/*
 * Stores, loads and looks up the values that were set by hand. Binary writing and reading go
 * through one shared list of fields, so their order can't drift apart, while block trees are read
 * by name. Find reaches stored values through the definition of their feature.
 */
#include "Model/Base/Fixtures/LightingFixtureFeatures.h"

#include "Model/Base/Fixtures/FeatureDefinition.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

namespace {

using Features = LightingFixtureFeatures;

namespace Since {
constexpr uint32_t FilamentAngle = 230000021;
constexpr uint32_t MediaOffset = 240000004;
constexpr uint32_t MediaShift = 2022000007;
} // namespace Since

// The order here is the order in the stream, so moving a field would break the reading of stored
// projects. Fields with a Since number stand at their place among the others, not at the end.
void ListFeatures(const auto& fields) {
    fields(&Features::slotFramesAngle);
    fields.Since(Since::FilamentAngle, &Features::filamentAngle);
    fields(&Features::zoom, &Features::iris, &Features::focus);
    fields.Since(Since::MediaOffset, &Features::mediaOffset);
    fields(&Features::mediaScale, &Features::mediaKeystone);
    fields.Since(Since::MediaShift, &Features::mediaShift);
    fields(&Features::bladeInsertions, &Features::bladeAngles, &Features::framingRotation);
}

} // namespace

float* LightingFixtureFeatures::Find(uint32_t feature, uint32_t index) {
    const FeatureDefinition& definition = FeatureDefinition::Get(feature);
    if (!definition.getStored)
        return nullptr;
    const std::span<float> values = definition.getStored(*this);
    // A feature with one value ignores the index. With several, an index past the end gives null:
    // of four blades, 3 is the last.
    if (values.size() == 1)
        return values.data();
    return index < values.size() ? &values[index] : nullptr;
}

void LightingFixtureFeatures::Serialize(ProjectSerializationContext& context,
                                        Core::IO::StreamWriter& writer) const {
    ListFeatures(WriteFields(context, writer, *this));
}

void LightingFixtureFeatures::Deserialize(ProjectDeserializationContext& context,
                                          Core::IO::StreamReader& reader) {
    ListFeatures(ReadFields(context, reader, *this));
}

void LightingFixtureFeatures::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                   const Core::IO::BlockTree& block) {
    // No key leads to filamentAngle, mediaOffset or mediaShift, so these keep what they held
    // before the call.
    block.GetValue(context, U"SlotFramesAngle", slotFramesAngle);
    block.GetValue(context, U"Zoom", zoom);
    block.GetValue(context, U"Iris", iris);
    block.GetValue(context, U"Focus", focus);
    block.GetValue(context, U"XScale", mediaScale.x);
    block.GetValue(context, U"YScale", mediaScale.y);
    block.GetValue(context, U"XKeystone", mediaKeystone.x);
    block.GetValue(context, U"YKeystone", mediaKeystone.y);
    block.GetValue(context, U"FramingShutterDepths", bladeInsertions);
    block.GetValue(context, U"FramingShutterAngles", bladeAngles);
    block.GetValue(context, U"FramingShuttersAngle", framingRotation);
}

} // namespace Model::Base
