#pragma once

#include "Core/ReferenceCounted.h"
#include "Core/Types/Ref.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Resources/IesData.h"

#include <array>
#include <cstdint>
#include <numbers>

namespace Model::Base {

/// How light falls off over the cross-section of a beam. Never changed once it is made: any thread may read
/// it. Projects share them through their `LuminosityImageCache`.
class LuminosityImage : public Core::ReferenceCounted {
public:
    using Handle = Core::Types::Ref<const LuminosityImage>;

    static constexpr uint32_t Size = 128; ///< In pixels, of each edge.
    /// Row by row. Each is the square root of the level, which leaves more steps for the dark ones.
    using Pixels = std::array<uint8_t, Size * Size>;

    /// The fall-off that is typical of an aperture type.
    struct BuiltIn {
        uint32_t apertureType = 0;
        float aspect = 1;    ///< Width by height. Only some types heed it.
        uint8_t variant = 0; ///< 1 adds the weak light around the beam.

        Core::Types::Uuid GetKey() const;
    };
    /// What a lamp was measured to give.
    struct Photometric {
        enum class Shaping : uint32_t {
            None = 0,
            SharpEdge = 1,
            SoftEdge = 2,
            Spill = 3, ///< Fades from the extent angle to the edge.
        };

        IesData::Handle data;
        float extentAngle = 0;
        float edgeAngle = 0; ///< Between opposite edges of the image, in degrees as the other.
        Shaping shaping = Shaping::None;

        Core::Types::Uuid GetKey() const;
    };

    explicit LuminosityImage(const BuiltIn& source);
    /// The data must not be dark.
    explicit LuminosityImage(const Photometric& source);

    const Core::Types::Uuid& GetKey() const { return key_; }
    const Pixels& GetPixels() const { return pixels_; }
    /// From 0 to 1, over all pixels.
    float GetMeanLevel() const { return meanLevel_; }
    /// How large a cone would hold as much light, if all of it were as bright as the brightest ray; in
    /// steradian. `slope` is the tangent of half the angle between opposite edges. Quick: each change of a
    /// lamp's level asks for it.
    float GetSolidAngle(float slope) const;
    /// How much of all that the lamp sends out falls into the image, from 0 to 1.
    float GetShare() const { return share_; }

private:
    static constexpr uint32_t RingCount = 32;
    static constexpr float RingWidth = std::numbers::sqrt2_v<float> / RingCount;

    void AddUpLevels();

    const Core::Types::Uuid key_;
    Pixels pixels_;
    float meanLevel_ = 0;
    float share_ = 1;
    /// Around the middle of the image, out to its corners, and all of the same width. The mean level of each;
    /// what lies outside of the image is dark.
    std::array<float, RingCount> ringLevels_{};
};

} // namespace Model::Base
