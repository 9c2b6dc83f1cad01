#pragma once

#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Optics/LuminosityImage.h"
#include "Model/Base/Optics/ResponseCurve.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Resources/IesData.h"

#include <memory>

namespace Model::Base {

/// A lens, or a range of zoom, that a light source can be fitted with. Its record:
///
///   uuid library | str name | u32 rating | f horizontal shift | f vertical shift | f rotation factor
///                | f lens angle | minimum field | maximum field | zoom curve
///
/// where a field is
///
///   f horizontal angle | f vertical angle | f flux | u8 0, or u8 1 and the photometric data
class LightingFixtureOptics : public ProjectItem {
public:
    /// One end of the zoom.
    struct Field {
        float horizontalAngle = 0; ///< In degrees, from edge to edge.
        float verticalAngle = 0;
        float flux = 0; ///< In lumen.
        IesData::Handle iesData{};

        float GetMeanAngle() const { return (horizontalAngle + verticalAngle) / 2; }
    };

    /// How the light falls off at one end of the zoom. Angles are in degrees, from edge to edge; levels are
    /// parts of the brightest.
    struct BeamProfile {
        float fieldAngle = 0;
        float extentAngle = 0;
        float flux = 0;
        float extentThreshold = 0; ///< The level at the extent angle.
        LuminosityImage::Handle image{};
        float cutOffAngle = 0; ///< Beyond it there is no light.
        float cutOffLevel = 0;
        LuminosityImage::Handle cutOffImage{}; ///< With the weak light around the beam.
    };
    struct BeamProfiles {
        BeamProfile narrow{};
        BeamProfile wide{};
    };

    explicit LightingFixtureOptics(Project* project)
        : ProjectItem(project, TypeValue::LightingFixtureOptics) {}

    std::unique_ptr<LightingFixtureOptics> Clone(Project* project) const;

    /// The angle of a beam whose picture is so many times as wide. Pictures lie on a plane across the beam,
    /// so their size grows with the tangent of half the angle.
    static float Widen(float angle, float factor);

    /// From the photometric data; without usable ones, what is typical of the aperture type.
    BeamProfiles ComputeBeamProfiles(uint32_t apertureType) const;

    // Texts for users

    struct DescriptionOptions {
        bool angles = false; ///< Also when the name says enough.
        bool asRatio = false;
        bool flux = false;
        Core::Types::String photometricText{}; ///< Added when there are photometric data.
    };
    /// Null when there is nothing to say.
    Core::Types::String GetDescription(const DescriptionOptions& options) const;
    /// As angles, "10° - 40°", or as throw ratios.
    Core::Types::String GetFieldText(bool asRatio) const;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, and for a block of another name.
    static std::unique_ptr<LightingFixtureOptics>
    Deserialize(ProjectDeserializationContext& context, Core::IO::StreamReader& reader, Project* project);
    static std::unique_ptr<LightingFixtureOptics> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                                       const Core::IO::BlockTree& block,
                                                                       Project* project);

    Core::Types::Uuid libraryIdentity;
    Core::Types::String name = U"";
    /// No other optics of the light source is called so. The light source keeps it up to date.
    bool hasDistinctName = false;
    uint32_t rating = 0; ///< In watts.
    // How far the beam can be shifted.
    float largestHorizontalShift = 0;
    float largestVerticalShift = 0;
    float rotationFactor = 1; ///< Of beams that spin.
    float lensAngle = 0;      ///< Of the glowing front of tubes and battens.
    Field minimumField;
    Field maximumField;
    ResponseCurve zoomCurve; ///< From the control to the zoom: 0 is the widest beam.
};

} // namespace Model::Base
