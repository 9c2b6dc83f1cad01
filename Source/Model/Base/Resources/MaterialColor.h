#pragma once

#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/Color.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/String.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

#include <array>

namespace Model::Base {

/// The colour of a surface: as the screen shows it, or measured. Its record:
///
///   i32 kind | str name | i32 components[3]
///
/// The name came with 2019000011; before 2019000004 there were only the bytes red, green, blue and alpha.
struct MaterialColor {
    enum class Kind : int32_t {
        Rgb = 0, ///< sRGB, each component a thousand times its byte.
        Lab = 1, ///< CIE L*a*b* under the white D65, times a thousand.
        MeasuredLab = 2,
    };

    MaterialColor() = default;
    MaterialColor(Core::Types::Color color);
    MaterialColor(Kind kind, const std::array<int32_t, 3>& components) : kind(kind), components(components) {}

    /// For the renderer: linear in the primaries AP1 (ACEScg). White stays that of D65.
    Core::Types::Composite::Vector3f ToAcesCg() const;
    /// For plots and generated geometry; opaque.
    Core::Types::Color ToRgb8() const;

    /// Versions that have no name and take RGB for L*a*b* get it marked so.
    void Serialize(const ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    static MaterialColor Deserialize(const ProjectDeserializationContext& context,
                                     Core::IO::StreamReader& reader);

    friend bool operator==(const MaterialColor&, const MaterialColor&) = default;

    Kind kind = Kind::Rgb;
    Core::Types::String name;
    std::array<int32_t, 3> components{};
};

} // namespace Model::Base
