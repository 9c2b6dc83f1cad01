/*
 * Turns one command of the pane into feature requests for each fixture of a column and writes them
 * into a buffer that the caller delivers. RequestCommand makes a short-lived Requests object for
 * each fixture. Its Run sets the blinder first, then each light source, and for the two home
 * commands goes on to wheels, blades, flags and axes. The requests end in Set or SetCells, which
 * add the fixture and the buffer. What a fixture has is read from the features of its column, so
 * one description serves all fixtures in it.
 */
#include "UI/Support/ControlPane/PaneCommand.h"

#include "Model/Base/Fixtures/FeatureDefinition.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "UI/Support/ControlPane/EmitterMix.h"

#include <algorithm>

namespace UI::Support::ControlPane {

using Model::Base::FeatureDefinition;
using Model::Base::Fixture;
using Model::Base::FrameList;
using Model::Base::LightingFixture;
using Model::Base::LightingFixtureWheel;
using CellSet = FixtureFeatures::CellSet;
using Cells = FixtureFeatures::Cells;
using LightSource = FixtureFeatures::LightSource;

namespace {

/// The first frame without a gobo and a filter.
uint32_t FindOpenFrame(const Fixture& fixture, uint32_t wheelIndex) {
    // The cast isn't checked, so the fixture must be a LightingFixture. GoHome asks once for each
    // entry of the column's wheels.
    const LightingFixtureWheel* const wheel =
        static_cast<const LightingFixture&>(fixture).wheels.At(wheelIndex);
    const FrameList* const list = wheel ? wheel->frameList.Get() : nullptr;
    // A missing wheel or frame list skips the loop and gives 0, as does a wheel without an open
    // frame. With a gobo in frame 0, a filter in frame 1 and neither in frame 2, the result is 2.
    for (uint32_t i = 0; list && i < list->frames.GetCount(); ++i)
        if (!list->frames.At(i)->gobo.Get() && !list->frames.At(i)->filter.Get())
            return i;
    return 0;
}

/// What a command asks of one fixture.
class Requests {
public:
    Requests(PaneCommand command, const FixtureFeatures& features, Fixture& fixture,
             Model::Base::DmxUniverseFeedbackBuffer& levels)
        : command_(command), features_(features), fixture_(fixture), levels_(levels) {}

    void Run() {
        // This one works against the light: 1 for LightOff, 0 for the other commands.
        if (features_.hasBlinder) // It darkens.
            Set(Fixture::BlinderFeature, IsOff() ? 1.0f : 0.0f);
        // The position of the source goes along because zoom is requested by it.
        for (uint32_t i = 0; i < features_.lightSources.size(); ++i)
            SetLight(features_.lightSources[i], i);
        if (IsHome())
            GoHome();
    }

private:
    bool IsOff() const { return command_ == PaneCommand::LightOff; }
    bool IsHome() const { return command_ == PaneCommand::Home || command_ == PaneCommand::HomeAll; }

    void Set(uint32_t feature, float value, uint32_t index = 0) {
        fixture_.RequestFeature(feature, index, value, false, &levels_);
    }
    void SetHome(uint32_t feature, uint32_t index = 0) {
        Set(feature, FeatureDefinition::Get(feature).home, index);
    }
    void SetCells(uint32_t feature, const Cells& cells, float value, uint8_t group = 0) {
        // Cells count from 1, but requests from 0: cell 1 becomes index 0. A cell of 0 would wrap
        // around to the largest unsigned number.
        for (const uint16_t cell : cells)
            fixture_.RequestFeatureInGroup(feature, group, cell - 1u, value, false, &levels_);
    }
    /// Home, or 0 where the light goes off.
    void SetLevel(uint32_t feature, const Cells& cells, uint8_t group = 0) {
        // LightOn has no value of its own: it gets the same home value as the home commands.
        SetCells(feature, cells, IsOff() ? 0.0f : FeatureDefinition::Get(feature).home, group);
    }

    void SetLight(const LightSource& light, uint32_t index);
    void SetColors(const std::vector<uint32_t>& features, const Cells& cells, bool haveLevel, bool haveMaster,
                   uint8_t group);
    void SetXyWhite(const LightSource& light);
    void GoHome();

    const PaneCommand command_;
    const FixtureFeatures& features_;
    Fixture& fixture_;
    Model::Base::DmxUniverseFeedbackBuffer& levels_;
};

/// What dims all colours together does it alone. At home, the colours are at full, too.
void Requests::SetColors(const std::vector<uint32_t>& features, const Cells& cells, bool haveLevel,
                         bool haveMaster, uint8_t group) {
    // With a cell level and a master, LightOn and LightOff touch just the cell level, and the
    // colours keep their mix. At home, all three are set.
    if (haveLevel)
        SetLevel(Fixture::CellLevelFeature, cells);
    if (haveMaster && (!haveLevel || IsHome()))
        SetLevel(Fixture::IntensityFeature, cells, group);
    // Without anything that dims them together, the colours themselves must go to 0 or home. The
    // mix is then lost: LightOn after LightOff gives each colour its home value.
    if (IsHome() || !(haveLevel || haveMaster))
        for (const uint32_t feature : features)
            SetLevel(feature, cells, group);
}

// Needs a colorimetry, which SetLight checks before the call.
void Requests::SetXyWhite(const LightSource& light) {
    constexpr Core::Types::XyColor D65{0.3127f, 0.329f};
    // The white point is turned into the control values of this source first, because its controls
    // may not cover the chromaticity plane directly.
    const auto controls = GetXyControls(light.colorimetry->GetDefinition(), D65);
    const Cells& cells = light.groups[0].xyCells;
    SetCells(Fixture::XFractionFeature, cells, controls.x);
    SetCells(Fixture::YFractionFeature, cells, controls.y);
}

void Requests::SetLight(const LightSource& light, uint32_t index) {
    using Control = FixtureFeatures::LightControl;
    const uint8_t group = light.GetLightGroup();
    const CellSet& set = light.groups[group];
    // A source is lit through one kind of control, so just one case sets its level.
    switch (light.GetLightControl()) {
    case Control::Dimmer:
        SetLevel(Fixture::DimmerFeature, set.dimmerCells);
        break;
    case Control::RgbEmitters:
    case Control::Emitters: {
        std::vector<uint32_t> emitters;
        // The features of the emitters follow each other from DimmerFeature on: emitter 0 is
        // DimmerFeature itself, emitter 2 is DimmerFeature + 2. Without colorimetry the list stays
        // empty, and just the cell level or the intensity can be set.
        for (uint32_t i = 0; i < Model::RealTime::MechanicalColorimetry::MostEmitters; ++i)
            if (light.colorimetry && light.colorimetry->GetDefinition().HasEmitter(i))
                emitters.push_back(Fixture::DimmerFeature + i);
        const bool isRgb = light.GetLightControl() == Control::RgbEmitters;
        SetColors(emitters, isRgb ? set.rgbEmitterCells : set.emitterCells, set.emittersHaveCellLevel,
                  set.emittersHaveIntensity, group);
        break;
    }
    case Control::RgbColor:
        SetColors({Fixture::RedFeature, Fixture::GreenFeature, Fixture::BlueFeature}, set.rgbColorCells,
                  set.rgbColorsHaveCellLevel, set.rgbColorsHaveIntensity, 0);
        break;
    case Control::HueColor:
        // LightOn and LightOff leave the saturation alone, so they keep the colour that was set.
        if (IsHome())
            SetLevel(Fixture::SaturationFeature, set.hueCells);
        SetLevel(Fixture::HsiIntensityFeature, set.hueCells);
        break;
    case Control::XyColor:
        // Here, too, the colour changes at home alone; the other commands move just the
        // brightness.
        if (IsHome() && light.colorimetry)
            SetXyWhite(light);
        SetLevel(Fixture::XyBrightnessFeature, set.xyCells);
        break;
    case Control::Cti:
        SetLevel(Fixture::IntensityFeature, set.ctiCells);
        break;
    case Control::None:
        break;
    }

    using Shutter = FixtureFeatures::ShutterCell;
    // A closed shutter would hide the light whatever its level, so all commands but LightOff open
    // it. LightOff leaves it as it is, as the level is enough. Cells that can neither open nor
    // strobe open get no request.
    if (!IsOff())
        for (const Shutter& shutter : light.groups[0].shutterCells)
            if (shutter.capabilities & (Shutter::Open | Shutter::StrobeOpen))
                SetHome(Fixture::ShutterFeature, shutter.cell - 1u);
    if (IsHome() && light.hasZoom)
        SetHome(Fixture::ZoomFeature, index);
}

void Requests::GoHome() {
    // These media features are requested with index 0, so they are set for the first source alone,
    // and not if it has segments.
    if (!features_.lightSources.empty() && !features_.lightSources[0].hasSegments) {
        const LightSource& light = features_.lightSources[0];
        const auto setBoth = [this](bool isThere, uint32_t horizontal, uint32_t vertical) {
            if (!isThere)
                return;
            SetHome(horizontal);
            SetHome(vertical);
        };
        setBoth(light.hasScale, Fixture::MediaScaleXFeature, Fixture::MediaScaleYFeature);
        setBoth(light.hasKeystone, Fixture::MediaKeystoneXFeature, Fixture::MediaKeystoneYFeature);
        setBoth(light.hasShift, Fixture::MediaShiftXFeature, Fixture::MediaShiftYFeature);
    }
    for (uint32_t i = 0; i < features_.wheels.size(); ++i) {
        // The frame number travels as a float, like any other value: frame 2 is requested as 2.0.
        Set(Fixture::WheelFrameFeature, static_cast<float>(FindOpenFrame(fixture_, i)), i);
        if (features_.wheels[i].isAnimationWheel)
            SetHome(Fixture::WheelInsertionFeature, i);
    }
    // Home leaves the fixtures aimed where they are; HomeAll turns the axes as well. SetLevel
    // gives home here, since the command can't be LightOff.
    if (command_ == PaneCommand::HomeAll) {
        SetLevel(Fixture::PanFeature, features_.panAxes);
        SetLevel(Fixture::TiltFeature, features_.tiltAxes);
        SetLevel(Fixture::PitchFeature, features_.pitchAxes);
    }
    // Each of the four blades has two values: the depths of its two ends, or an insertion and an
    // angle. The type of the fixture decides which pair is requested.
    const bool byDepths = features_.type.framingShuttersByDepths;
    for (uint32_t blade = 0; features_.hasFramingShutters && blade < 4; ++blade) {
        SetHome(byDepths ? Fixture::BladeEndBFeature : Fixture::BladeInsertionFeature, blade);
        SetHome(byDepths ? Fixture::BladeEndAFeature : Fixture::BladeAngleFeature, blade);
    }
    for (const FixtureFeatures::FrostFlag& frost : features_.frostFlags)
        SetHome(Fixture::FrostFeature, frost.index);

    // Single features that need no cells. A pump and a valve share one feature, so either of them
    // is enough for the request.
    const struct {
        bool isThere;
        uint32_t feature;
    } others[] = {
        {features_.hasCyanFlag, Fixture::CyanFlagFeature},
        {features_.hasMagentaFlag, Fixture::MagentaFlagFeature},
        {features_.hasYellowFlag, Fixture::YellowFlagFeature},
        {features_.hasWarmFlag, Fixture::WarmFlagFeature},
        {features_.hasColdFlag, Fixture::ColdFlagFeature},
        {features_.hasFramingShutterRotation, Fixture::FramingRotationFeature},
        {features_.hasIris, Fixture::IrisFeature},
        {features_.hasFocus, Fixture::FocusFeature},
        {features_.hasMotionAxis[0], Fixture::MotionXFeature},
        {features_.hasMotionAxis[1], Fixture::MotionYFeature},
        {features_.hasMotionAxis[2], Fixture::MotionZFeature},
        {features_.hasRotation, Fixture::MotionRotationFeature},
        {features_.hasPump || features_.hasValve, Fixture::EffectOutputFeature},
    };
    for (const auto& [isThere, feature] : others)
        if (isThere)
            SetHome(feature);
}

} // namespace

void RequestCommand(PaneCommand command, const FixtureWindow& column,
                    Model::Base::DmxUniverseFeedbackBuffer& levels) {
    // A column without fixtures writes nothing.
    for (Fixture* const fixture : column.GetFixtures())
        Requests(command, column.GetFeatures(), *fixture, levels).Run();
}

} // namespace UI::Support::ControlPane
