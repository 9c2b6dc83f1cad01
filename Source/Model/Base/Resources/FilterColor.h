#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/Types/Color.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/XyColor.h"

namespace Model::Base {

/// What a filter makes of the white light of a black body: a chromaticity, and in `luminance` the part of the
/// light that passes. A new one is clear. Streams and old blocks hold
///
///   f x | f y | f luminance | f reference temperature
class FilterColor : public Core::IO::BlockTree::Unstreamable, public Core::Types::XyyColor {
public:
    FilterColor();
    FilterColor(const XyyColor& color, float temperature);
    /// Older projects store colours as the screen shows them.
    static FilterColor FromSrgb(Core::Types::Color color);
    Core::Types::Color ToSrgb() const;

    /// What passes of the light of a black body, linear in the primaries AP1 (ACEScg).
    Core::Types::Composite::Vector3f GetColorForTemperature(float kelvin) const;
    /// What passes of the white that the renderer's colours are relative to.
    Core::Types::Composite::Vector3f GetColorForWhite() const;
    /// For a swatch on the screen: its white stands for the light that the colour was measured in.
    Core::Types::Color GetDisplayColor() const;

    void Serialize(Core::IO::StreamWriter& writer) const;
    void Deserialize(Core::IO::StreamReader& reader);
    /// False, and no change, for a block of another size.
    bool ReadFromBlock(Core::IO::StreamingContext& context, const Core::IO::BlockTree& block) override;

    float referenceTemperature = 6504; ///< Of the light that the colour was measured in, in kelvin.

private:
    /// As XYZ, for eyes that are used to this white.
    Core::Types::Composite::Vector3f GetXyzUnderWhite(const Core::Types::Composite::Vector3f& white) const;
};

} // namespace Model::Base
