#pragma once

#include "Communication/Base/LaserImage.h"
#include "Core/Destructable.h"
#include "Core/Imaging/Image.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Optics/LightBeamRealTimeParameters.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"

#include <cstdint>
#include <mutex>

namespace Model::Base {

class MediaStreamBroker;

/// One light source of a fixture as the renderer sees it. The fixture writes its state in each frame, and the
/// renderer copies it, whenever it likes.
class LightBeam : public Core::Destructable {
public:
    using Aperture = LightingFixtureLightSource::Aperture;
    using Kind = LightingFixtureLightSource::Kind;
    using OpeningShape = ApertureType::OpeningShape;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    /// What never changes as long as the beam lives.
    struct Definition {
        Kind kind = Kind::Glow;
        uint32_t apertureType = 0;
        uint32_t lampTechnology = 0;
        Core::Types::Collections::ValBuffer<Aperture> apertures{};
        int32_t axisIndex = -1; ///< Of the axis that spins the beam, from 1 on; -1 for none.
        float axisRange = 0;    ///< In degrees.
        float aspect = 1;       ///< Of its video, width by height.

        friend bool operator==(const Definition&, const Definition&) = default;
    };

    struct RealTimeState {
        /// Whether the renderer has to go on drawing though nothing else changes.
        bool IsAnimated() const;

        bool spillLighting = true; ///< With the weak light around the beam.
        bool throwsLight = false;
        bool clipsAtBarnDoors = false;

        // Of tubes and battens, which shine to all sides. Of others, the size is that of the whole opening.

        bool isWideOpening = false;
        Vector2f openingSize{}; ///< Length and radius.
        float openingAngle = 0; ///< In radians.

        // Where the beam begins, in the fixture

        Vector3f origin{};
        Vector3f direction{0, -1, 0};
        Vector3f normal{0, 0, -1};

        bool showsTestCard = true; ///< While there is no picture.

        LightBeamRealTimeParameters parameters{};

        // In copies alone. The numbers move with each new picture.

        Core::Types::Ref<Core::Imaging::Image> videoFrame{};
        uint32_t videoFrameNumber = 0;
        Core::Types::Ref<Communication::Base::LaserImage> laserFrame{};
        uint32_t laserFrameNumber = 0;
    };

    /// The broker outlives the beam. Without one there are no pictures but the test cards.
    explicit LightBeam(Definition definition, const MediaStreamBroker* broker = nullptr);

    const Definition& GetDefinition() const { return definition_; }
    /// Of all openings, in square metres.
    float GetArea() const { return area_; }
    /// The largest width or height of what lies around the centre.
    float GetExtent() const { return extent_; }
    /// Nearly as wide as high.
    bool IsSquare() const { return isSquare_; }
    /// Round openings that fill a circle together.
    bool IsWithinCircle() const { return isWithinCircle_; }
    bool HasSeveralCells() const { return hasSeveralCells_; }

    /// How sharp the edge of a beam is at an angle in degrees; 0 for types without one.
    static float GetTypeScale(uint32_t apertureType, float angle);

    // Any thread may come.

    /// Calls the function with the state, which nobody else reads or writes meanwhile.
    template <typename Function>
    void UpdateState(Function function) {
        const std::lock_guard guard(lock_);
        function(state_);
    }
    void SetEmissionFrame(const Vector3f& origin, const Vector3f& direction, const Vector3f& normal);
    /// With the pictures of this moment.
    void CopyRealTimeState(RealTimeState& target) const;

private:
    const Definition definition_;
    const MediaStreamBroker* const broker_;
    float area_ = 0;
    float extent_ = 0;
    bool isSquare_ = false;
    bool isWithinCircle_ = false;
    bool hasSeveralCells_ = false;

    mutable std::mutex lock_; ///< Guards the state.
    RealTimeState state_;
};

} // namespace Model::Base
