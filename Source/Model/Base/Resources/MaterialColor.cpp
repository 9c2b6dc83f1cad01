/*
 * Turns a stored surface colour into values for rendering and for plots, and reads and writes it
 * for several project versions. Both conversions branch on the kind: RGB is scaled down from its
 * thousandths, while the two L*a*b* kinds share one path through XYZ. The layout of the record
 * depends on the version in the context, so writer and reader must test the same limits and keep
 * the same field order.
 */
#include "Model/Base/Resources/MaterialColor.h"

#include "Core/Types/ColorMatrix.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>

namespace Model::Base {

using Core::Types::Color;
using Core::Types::Composite::Vector3f;

namespace {

namespace Since {
constexpr uint32_t Kind = 2019000004;
constexpr uint32_t Name = 2019000011;
} // namespace Since

Vector3f ConvertLabToXyz(const std::array<int32_t, 3>& components) {
    const auto unfold = [](float value) {
        return value > 6 / 29.0f ? value * value * value : (value - 16 / 116.0f) * 0.12841856f;
    };
    // The divisors carry the factor of a thousand: the usual 500 and 200 become 500000 and 200000.
    // For L* = 100, stored as 100000, y is (100 + 16) / 116 = 1, which unfolds to 1 and gives the
    // white's own y.
    const float y = (static_cast<float>(components[0]) / 1000 + 16) / 116;
    const float x = y + static_cast<float>(components[1]) / 500000;
    const float z = y - static_cast<float>(components[2]) / 200000;
    const Vector3f& white = Core::Types::WhiteD65;
    return {white.x * unfold(x), white.y * unfold(y), white.z * unfold(z)};
}

} // namespace

MaterialColor::MaterialColor(Color color)
    : components{color.GetRed() * 1000, color.GetGreen() * 1000, color.GetBlue() * 1000} {}

Vector3f MaterialColor::ToAcesCg() const {
    const auto scale = [this](int index) { return static_cast<float>(components[index]) / 255000; };
    switch (kind) {
    case Kind::Rgb:
        return Core::Types::ConvertXyzToAp1(Core::Types::ConvertSrgbToXyz({scale(0), scale(1), scale(2)}));
    case Kind::Lab:
    case Kind::MeasuredLab:
        return Core::Types::ConvertXyzToAp1(ConvertLabToXyz(components));
    }
    // Reached only by a kind that is none of the enumerators.
    return {};
}

Color MaterialColor::ToRgb8() const {
    const auto round = [this](int index) {
        // Clamped first, so that the cast can't wrap; adding 500 then rounds to the nearest byte:
        // 127500 gives 128, 127499 gives 127.
        return static_cast<uint8_t>((std::clamp(components[index], 0, 255000) + 500) / 1000);
    };
    switch (kind) {
    case Kind::Rgb:
        return Color::FromBytes(round(0), round(1), round(2));
    case Kind::Lab:
    case Kind::MeasuredLab:
        return Core::Types::ConvertXyzToColor(ConvertLabToXyz(components));
    }
    return Color::FromBytes(0, 0, 0);
}

void MaterialColor::Serialize(const ProjectSerializationContext& context,
                              Core::IO::StreamWriter& writer) const {
    if (context.version < Since::Kind) {
        WriteColor(writer, ToRgb8());
        return;
    }
    if (context.version < Since::Name) {
        // Rgb, which is 0, goes out as 1; the other kinds keep their number, and the name is
        // dropped.
        writer.Write<int32_t>(std::max(static_cast<int32_t>(kind), 1));
    } else {
        writer.Write<Kind>(kind);
        writer.WriteString(name);
    }
    writer.Write<std::array<int32_t, 3>>(components);
}

MaterialColor MaterialColor::Deserialize(const ProjectDeserializationContext& context,
                                         Core::IO::StreamReader& reader) {
    if (context.version < Since::Kind)
        return ReadColor(reader);
    MaterialColor color;
    color.kind = reader.Read<Kind>();
    if (context.version >= Since::Name)
        color.name = reader.ReadString();
    color.components = reader.Read<std::array<int32_t, 3>>();
    return color;
}

} // namespace Model::Base
