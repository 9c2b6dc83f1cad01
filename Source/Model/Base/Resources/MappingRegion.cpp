/*
 * Converts a region from pixels to fractions of the picture, and from there to a matrix. The
 * bounds are checked in one place, on which both conversions rely.
 */
#include "Model/Base/Resources/MappingRegion.h"

#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

namespace Model::Base {

namespace {

// Reading and writing share this list, so its order is that of the record.
void ListFields(const auto& fields) {
    fields(&MappingRegion::name, &MappingRegion::resolutionWidth, &MappingRegion::resolutionHeight,
           &MappingRegion::xOffset, &MappingRegion::yOffset, &MappingRegion::width, &MappingRegion::height);
}

bool IsWithin(int32_t offset, int32_t size, int32_t resolution) {
    // The sum needs 64 bits, as offset 2147483647 plus size 1 would overflow. What passes also has
    // a resolution above zero, so it can be divided by.
    return offset >= 0 && size > 0 && int64_t{offset} + size <= resolution;
}

} // namespace

std::optional<MappingRegion::Rectangle> MappingRegion::GetNormalizedRectangle() const {
    if (!IsWithin(xOffset.Get(), width.Get(), resolutionWidth.Get()) ||
        !IsWithin(yOffset.Get(), height.Get(), resolutionHeight.Get()))
        return {};
    const auto x = static_cast<float>(resolutionWidth.Get());
    const auto y = static_cast<float>(resolutionHeight.Get());
    return Rectangle{{static_cast<float>(xOffset.Get()) / x, static_cast<float>(yOffset.Get()) / y},
                     {static_cast<float>(xOffset.Get() + width.Get()) / x,
                      static_cast<float>(yOffset.Get() + height.Get()) / y}};
}

Core::Types::Composite::Matrix4f MappingRegion::GetPlace() const {
    const auto [minimum, maximum] = GetNormalizedRectangle().value_or(Rectangle());
    const auto [width, height] = maximum - minimum;
    // The translation is in the last row. In 1920 x 1080, a region of 960 x 540 at (960, 0) gets
    // the scale (0.5, 0.5) and the translation (0.5, 0.5): the upper right quarter, counted from
    // the bottom.
    return {{width, 0, 0, 0, 0, height, 0, 0, 0, 0, 1, 0, minimum.x, 1 - maximum.y, 0, 1}};
}

void MappingRegion::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    SerializeItem(writer);
    ListFields(WriteFields(context, writer, *this));
}

std::unique_ptr<MappingRegion> MappingRegion::Deserialize(ProjectDeserializationContext& context,
                                                          Core::IO::StreamReader& reader, Project* project) {
    auto region = std::make_unique<MappingRegion>(project);
    region->DeserializeItem(context, reader);
    ListFields(ReadFields(context, reader, *region));
    return CompleteRecord(context, reader, std::move(region));
}

} // namespace Model::Base
