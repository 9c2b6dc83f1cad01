#pragma once

#include "Core/Destructable.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Optics/LightingFixtureOptics.h"
#include "Model/Base/Resources/FrameList.h"
#include "Model/Base/Resources/Gobo.h"
#include "Model/Base/Resources/ImageStoredImage.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <vector>

namespace Model::Base {

/// All that the mechanics of a fixture make of one beam, in one frame. Angles are in degrees, colours linear
/// in the primaries AP1 (ACEScg).
class LightBeamRealTimeParameters : public Core::Destructable {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    static constexpr uint32_t MaxCells = 512;
    static constexpr uint32_t MaxPhases = 256;
    static constexpr uint32_t SlotFrameCount = 10;
    static constexpr uint32_t MaxWheels = 10;

    /// The facets of a prism, which outlive the gobo that they come from.
    struct Facets : Core::ReferenceCounted {
        explicit Facets(const Gobo::Profile& gobo) : profile(gobo) {}

        const Gobo::Profile profile;
    };

    /// What stands in the beam: a frame of a wheel, or of the fixture's slot.
    struct Slot {
        enum class Kind : uint32_t { Empty, Filter, Gobo };

        Slot() = default;
        /// Null stands for an open one.
        explicit Slot(const FrameList::Frame* frame);

        /// Whether it looks the same.
        bool operator==(const Slot& other) const;
        /// A gobo that changes by itself, or a prism.
        bool IsAnimated() const { return kind == Kind::Gobo && goboType > 1; }

        /// It shows the beam several times. Other gobos that change by themselves have no facets that count.
        bool IsPrism() const { return IsAnimated() && goboType >= 12 && facets; }
        /// As `Gobo::EvaluateProfile`; 1 for everything but prisms.
        float EvaluateProfile(float lensRatio) const;

        Kind kind = Kind::Empty;

        // Of a gobo:

        uint32_t goboType = 0;
        Core::Types::Ref<const Facets> facets; ///< Null for patterns.
        ImageStoredImage::Handle image;
        float factor = 0;

        // Of a filter:

        Vector3f color;
        float horizontalFrost = 0;
        float verticalFrost = 0;
    };

    /// A wheel, turned from one frame towards the next.
    struct Wheel {
        Slot current;
        Slot next;
        float blend = 0;     ///< How far: from 0 to 1.
        float rotation = 0;  ///< Of the frames in their places.
        float insertion = 1; ///< 0 out of the beam to 1 in it.
        float orientation = 0;

        /// The one that covers more of the beam.
        const Slot& GetMainSlot() const { return blend < 0.5f ? current : next; }
    };

    /// Values of which only the first ones count; copies take no others. Most beams need one or none, so only
    /// those that somebody has written take memory. All others are the same.
    template <typename T>
    class Values {
    public:
        explicit Values(const T& others = {}) : others_(others) {}
        Values(const Values& other) = default;
        Values& operator=(const Values& other) {
            count = other.count;
            const size_t copied = std::min<size_t>(count, other.written_.size());
            written_.assign(other.written_.data(), other.written_.data() + copied);
            return *this;
        }

        T& operator[](uint32_t index) {
            if (index >= written_.size())
                written_.resize(index + 1, others_);
            return written_[index];
        }
        const T& operator[](uint32_t index) const {
            return index < written_.size() ? written_[index] : others_;
        }

        bool operator==(const Values& other) const {
            uint32_t same = 0;
            while (same < count && (*this)[same] == other[same])
                ++same;
            return count == other.count && same == count;
        }

        uint32_t count = 0;

    private:
        std::vector<T> written_;
        T others_;
    };

    /// A value of the beam's profiles at the present zoom.
    float Interpolate(float LightingFixtureOptics::BeamProfile::*value) const {
        return profiles.wide.*value - (profiles.wide.*value - profiles.narrow.*value) * zoom;
    }
    /// How wide the field is in the beam's picture, which ends at the extent angle or at the cut-off angle.
    float GetFieldAngleRatio(bool useCutOff) const;

    Matrix4f matrix; ///< From the fixture into the world.
    LightingFixtureOptics::BeamProfiles profiles;
    float rotationFactor = 1;
    float intensityScale = 1;

    Values<Vector3f> cellColors{Vector3f{1, 1, 1}};
    Values<float> phases; ///< Of the openings of a beam that spins, from -1 to 1.

    float zoom = 0; ///< 0 wide to 1 narrow.
    float iris = 0; ///< 0 open to 1 closed.
    float focus = 1;
    float frost = 0;
    float filamentAngle = 0;

    std::array<Slot, SlotFrameCount> slotFrames;
    float slotFramesAngle = 0;
    std::vector<Wheel> wheels; ///< Those of the fixture, and then those of what is mounted before it.

    // Of the picture that is shown

    Vector2f pictureOffset;
    Vector2f pictureScale{1, 1};
    Vector2f keystone;
    Vector2f shift;

    // Of the framing shutters

    std::array<float, 4> bladeInsertions{}; ///< 0 out, 1 to the centre of the beam, 2 right across it.
    std::array<float, 4> bladeAngles{};
    float framingRotation = 0;
};

} // namespace Model::Base
