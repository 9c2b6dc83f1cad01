#pragma once

#include "Model/Base/Fixtures/Fixture.h"

#include <array>
#include <compare>
#include <map>
#include <vector>

namespace UI::Support {

/// What users can set by hand on a type of fixtures: which light sources, wheels, flags and axes it has, and
/// which of them its DMX modes drive.
///
/// Cells, axes and frost filters count from 1, as in commands. `Fixture::RequestFeature` counts from 0.
struct FixtureFeatures {
    using Cells = std::vector<uint16_t>; ///< Each one once.

    /// Fixtures with equal types have equal features.
    struct Type {
        explicit Type(const Model::Base::Fixture& fixture);
        friend auto operator<=>(const Type&, const Type&) = default;

        Core::Types::Uuid libraryIdentifier;
        uint32_t libraryRevision = 0;
        uint32_t librarySchemeRevision = 0;
        std::vector<Core::Types::Uuid> activeModes; ///< Of those controllers that count; nil for none.

        bool hasBarndoors = false;
        bool hasIris = false;        ///< An accessory.
        bool hasGobosInSlot = false; ///< The user may turn them.
        bool isManuallyFocusable = false;
        bool framingShuttersByDepths = false; ///< Each blade by its two ends.
        bool doBladesTurnAboutBeam = false;   ///< Not about their own edge.
    };

    /// What a cell's shutter can be asked for.
    struct ShutterCell {
        enum Capabilities : uint16_t {
            Open = 0x01,
            Strobe = 0x02, ///< At the frequency of `StrobeFrequency`.
            Close = 0x04,
            StrobeFrequency = 0x08,
            StrobeOpen = 0x10, ///< A strobe at rest, where there is no shutter.
            StrobeClosed = 0x20,
        };
        uint16_t cell = 0;
        uint16_t capabilities = 0;
    };

    /// The cells of a light source by how their brightness and colour are given.
    struct CellSet {
        Cells dimmerCells;                  ///< Only a dimmer.
        Cells rgbEmitterCells;              ///< Emitters, with red, green and blue among them.
        Cells emitterCells;                 ///< Other emitters, each by itself.
        bool emittersHaveCellLevel = false; ///< Each of both lists has a `CellLevelFeature`,
        bool emittersHaveIntensity = false; ///< or an `IntensityFeature`.

        Cells rgbColorCells;                 ///< Any colour as red, green and blue,
        Cells hueCells;                      ///< as hue, saturation and intensity,
        Cells xyCells;                       ///< or as x, y and brightness.
        bool rgbColorsHaveCellLevel = false; ///< As above, for the first of these lists.
        bool rgbColorsHaveIntensity = false;

        Cells ctiCells;   ///< Colour temperature and intensity.
        float ctiMin = 0; ///< K
        float ctiMax = 0;

        std::vector<ShutterCell> shutterCells; ///< By cell.
    };

    /// What sets the light of a light source: the list of cells that counts.
    enum class LightControl { None, Dimmer, RgbEmitters, Emitters, RgbColor, HueColor, XyColor, Cti };

    struct LightSource {
        LightControl GetLightControl() const;
        /// In which group its cells stand: only `RgbEmitters` may have those of group 1.
        uint8_t GetLightGroup() const { return groups[1].rgbEmitterCells.empty() ? 0 : 1; }

        /// By the group of the requests, see `Fixture::RequestFeatureInGroup`.
        std::array<CellSet, 2> groups;

        /// Which emitters there are, and what they do together.
        Model::RealTime::MechanicalColorimetries::Handle colorimetry;

        float minStrobeFrequency = 0; ///< Hz
        float maxStrobeFrequency = 0;

        bool hasFilamentAngle = false;
        bool hasZoom = false;
        bool isZoomControllable = false; ///< By DMX, as all that is controllable.
        bool hasSegments = false;
        bool hasScale = false;
        bool hasKeystone = false;
        bool hasShift = false;
    };

    struct Wheel {
        bool hasType = false;
        bool isGoboWheel = false;
        bool isAnimationWheel = false; ///< It spins, and rests outside the beam.
    };

    struct FrostFlag {
        uint32_t index = 0; ///< From 0.
        Core::Types::String name;
    };

    explicit FixtureFeatures(const Model::Base::Fixture& fixture);

    Type type;
    bool hasBlinder = false;
    std::vector<LightSource> lightSources;
    std::vector<Wheel> wheels;

    bool hasCyanFlag = false;
    bool hasMagentaFlag = false;
    bool hasYellowFlag = false;
    bool hasWarmFlag = false;
    bool hasColdFlag = false;
    std::vector<FrostFlag> frostFlags;

    bool hasFramingShutters = false;
    bool areFramingShuttersControllable = false;
    bool hasFramingShutterAngles = false;
    float largestFramingShutterAngle = 45; ///< Degrees, to both sides.
    bool hasFramingShutterRotation = false;
    float framingShutterRotationMin = 0; ///< Degrees.
    float framingShutterRotationMax = 0;

    bool hasIris = false;
    bool isIrisControllable = false;
    bool hasFocus = false;
    bool isFocusControllable = false;

    Cells panAxes; ///< Up to 64, in ascending order, like the next ones.
    Cells tiltAxes;
    Cells pitchAxes;

    std::array<bool, 3> hasMotionAxis{};
    bool hasRotation = false;
    bool hasPump = false;
    bool hasValve = false;
};

/// The features of all types that were seen so far. They stay in their places.
class FixtureFeaturesCache {
public:
    const FixtureFeatures& Find(const Model::Base::Fixture& fixture);

private:
    std::map<FixtureFeatures::Type, FixtureFeatures> features_;
};

} // namespace UI::Support
