/*
 * Works out which controls a fixture can offer, from the commands of its active modes and from its
 * definition. The constructor first takes the key, Type, then gathers the commands and branches by
 * the kind of fixture. For light sources, each command adds bits to the cells in its range, and
 * sets of cells are then picked by the bits they have or lack. The cache builds a key for every
 * request, but derives features only for a key it hasn't met.
 */
#include "UI/Support/Console/FixtureFeatures.h"

#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Base/Fixtures/MotionFixture.h"

#include <algorithm>
#include <bitset>
#include <cmath>
#include <initializer_list>
#include <tuple>

namespace UI::Support {

using Model::Base::ApertureType;
using Model::Base::EffectFixture;
using Model::Base::Fixture;
using Model::Base::FixtureController;
using Model::Base::FixtureControllerMode;
using Model::Base::FixtureControllerParameter;
using Model::Base::LightingFixture;
using Model::Base::LightingFixtureLightSource;
using Definition = Model::Base::LightingFixtureDefinition;
using Model::Base::LightingFixtureOptics;
using Model::Base::LightingFixtureWheel;
using Request = Model::RealTime::ControlRequest;
using Command = FixtureControllerParameter::Command;

namespace {

/// The modes whose commands count: those that a universe drives, or all while the fixture is unpatched. Null
/// for a controller without one.
std::vector<const FixtureControllerMode*> GetActiveModes(const Fixture& fixture) {
    // Being driven takes both a universe and an active mode. If one of two controllers is driven,
    // the result has one entry. If none is, it has two, and a controller without a mode leaves a
    // null, which Type records as nil.
    const auto isDriven = [](const FixtureController* controller) {
        return controller->patch.universe.Get() && controller->GetActiveMode();
    };
    const bool isAnyDriven = std::ranges::any_of(fixture.controllers, isDriven);
    std::vector<const FixtureControllerMode*> modes;
    for (const FixtureController* const controller : fixture.controllers)
        if (!isAnyDriven || isDriven(controller))
            modes.push_back(controller->GetActiveMode());
    return modes;
}

using Commands = std::vector<const Command*>;

Commands GetActiveCommands(const Fixture& fixture) {
    Commands commands;
    for (const FixtureControllerMode* const mode : GetActiveModes(fixture))
        if (mode)
            for (const FixtureControllerParameter& parameter : mode->parameters)
                for (const Command& command : parameter.commands)
                    commands.push_back(&command);
    return commands;
}

bool Has(const Commands& commands, uint32_t type) {
    return std::ranges::any_of(commands, [=](const Command* command) { return command->type == type; });
}

bool IsBetween(uint32_t value, uint32_t first, uint32_t last) {
    return first <= value && value <= last;
}

// Cells

// What commands can do with a cell.

constexpr uint32_t AnyEmitter = 1;   ///< Also while it is held, or in another way.
constexpr uint32_t EmitterLevel = 2; ///< The base emitter included.
constexpr uint32_t RedGreenBlue = 4; ///< One of these emitters.
constexpr uint32_t BaseLevel = 8;
constexpr uint32_t CellLevel = 0x10; ///< Of both groups.
constexpr uint32_t GroupIntensity = 0x20;
constexpr uint32_t RgbColor = 0x40;
constexpr uint32_t HsiColor = 0x80;
constexpr uint32_t XyColor = 0x100;
constexpr uint32_t Temperature = 0x200;

// A command whose type lies from first to last, and whose identifier is one of the color modes,
// grants the abilities. Rules may overlap: Emitter1 with EmitterLevels matches two of them and
// gets EmitterLevel | RedGreenBlue, while Emitter8 matches one and gets EmitterLevel.
struct Rule {
    uint32_t firstType;
    uint32_t lastType;
    std::array<uint32_t, 2> colorModes;
    uint32_t abilities;
};
constexpr Rule Rules[] = {
    {Request::Dimmer, Request::Dimmer, {Request::EmitterLevels}, BaseLevel | EmitterLevel},
    {Request::Emitter1, Request::Emitter1 + 2, {Request::EmitterLevels}, EmitterLevel | RedGreenBlue},
    {Request::Emitter1, Request::Emitter8, {Request::EmitterLevels}, EmitterLevel},
    {Request::Red, Request::Blue, {Request::RgbColor, Request::RgbColor2}, RgbColor},
    {Request::Hue, Request::Saturation, {Request::HsiColor, Request::HsiColor2}, HsiColor},
    {Request::XFraction, Request::XyBrightness, {Request::XyColor}, XyColor},
    {Request::ColorTemperature,
     Request::ColorTemperature,
     {Request::TemperatureColor, Request::TemperatureColor2},
     Temperature},
};

// Held commands give no more than AnyEmitter, which is enough to keep a cell from counting as a
// plain dimmer.
uint32_t GetAbilities(const Command& command) {
    uint32_t abilities = IsBetween(command.type, Request::Emitter1, Request::Emitter8) ? AnyEmitter : 0;
    if (command.hold)
        return abilities;
    if (command.type == Request::Intensity)
        abilities |= GroupIntensity;
    // Rules with one color mode have 0 in the second place. Without the check for 0, a command
    // whose identifier is 0 would match there.
    for (const Rule& rule : Rules)
        if (IsBetween(command.type, rule.firstType, rule.lastType) && command.identifier != 0 &&
            std::ranges::find(rule.colorModes, command.identifier) != rule.colorModes.end())
            abilities |= rule.abilities;
    // A temperature range that starts or ends at 0 is dropped, since FindCells takes a ctiMin of 0
    // for one that isn't set yet.
    return abilities == Temperature && (command.fromValue == 0 || command.toValue == 0) ? 0 : abilities;
}

uint16_t GetShutterCapabilities(const Command& command) {
    using Shutter = FixtureFeatures::ShutterCell;
    if (command.hold)
        return 0;
    switch (command.type) {
    case Request::Shutter:
        return command.identifier == Request::OpenShutter    ? Shutter::Open
               : command.identifier == Request::Strobe       ? Shutter::Strobe
               : command.identifier == Request::CloseShutter ? Shutter::Close
                                                             : 0;
    case Request::StrobeFrequency:
        return Shutter::StrobeFrequency;
    case Request::StrobeOpen:
        return Shutter::StrobeOpen;
    case Request::StrobeClosed:
        return Shutter::StrobeClosed;
    default:
        return 0;
    }
}

/// The cells of one light source in ascending order, with what the commands of a group can do with each.
class CellAbilities {
public:
    // Refers to the cells without copying them, so they must outlive it and be in ascending order
    // for the binary search in Add.
    explicit CellAbilities(const FixtureFeatures::Cells& cells) : cells_(cells), abilities_(cells.size()) {}

    /// False when the command is about none of the cells. Its range comes from a file, and may be huge.
    bool Add(const Command& command, uint32_t abilities) {
        // The effort depends on the cells, not on the range. For cells 1, 2, 5 and a command from
        // 2 to 1000, it starts at 2, ends behind 5 and marks both. A range whose end lies before
        // its start marks nothing.
        const auto first = std::ranges::lower_bound(cells_, command.first);
        const auto last = std::upper_bound(first, cells_.end(), command.last);
        for (auto cell = first; cell < last; ++cell)
            abilities_[static_cast<size_t>(cell - cells_.begin())] |= abilities;
        return first < last;
    }

    /// With all of these and none of those.
    FixtureFeatures::Cells Find(uint32_t wanted, uint32_t unwanted = 0) const {
        FixtureFeatures::Cells found;
        // One comparison tests both: bits outside wanted and unwanted are masked away, and of the
        // rest exactly the wanted ones must be set.
        for (size_t i = 0; i < cells_.size(); ++i)
            if ((abilities_[i] & (wanted | unwanted)) == wanted)
                found.push_back(cells_[i]);
        return found;
    }
    /// Whether all cells with the first one, and there are some, have the second one, too.
    bool DoAllHave(uint32_t first, uint32_t second) const {
        return !Find(first).empty() && Find(first, second).empty();
    }

    uint32_t operator[](size_t index) const { return abilities_[index]; }

private:
    const FixtureFeatures::Cells& cells_;
    std::vector<uint32_t> abilities_;
};

std::vector<FixtureFeatures::ShutterCell> FindShutterCells(const FixtureFeatures::Cells& cells,
                                                           const Commands& commands, uint8_t group) {
    // Here the bits are those of ShutterCell, not the abilities above. They are 16 bits wide when
    // they go in, so the cast below loses nothing.
    CellAbilities shutters(cells);
    for (const Command* const command : commands)
        if (const uint16_t capabilities = GetShutterCapabilities(*command);
            capabilities && command->group == group)
            shutters.Add(*command, capabilities);
    std::vector<FixtureFeatures::ShutterCell> found;
    for (size_t i = 0; i < cells.size(); ++i)
        if (shutters[i])
            found.push_back({cells[i], static_cast<uint16_t>(shutters[i])});
    return found;
}

FixtureFeatures::CellSet FindCells(const FixtureFeatures::Cells& cells, const Commands& commands,
                                   uint8_t group) {
    FixtureFeatures::CellSet set;
    CellAbilities abilities(cells);
    for (const Command* const command : commands) {
        // Cell levels count whatever their group, so this comes before the test for it.
        if (command->type == Request::CellLevel)
            abilities.Add(*command, CellLevel);
        const uint32_t added = command->group == group ? GetAbilities(*command) : 0;
        if (!added || !abilities.Add(*command, added) || added != Temperature)
            continue;
        // From 6500 to 2700 and then from 3200 to 5600, the limits become 2700 and 6500: the
        // direction of a command doesn't matter, and a ctiMin of 0 gives way to the first range.
        // Commands that reach none of the cells were passed over above.
        const auto [least, most] = std::minmax(command->fromValue, command->toValue);
        set.ctiMin = set.ctiMin == 0 ? least : std::min(set.ctiMin, least);
        set.ctiMax = std::max(set.ctiMax, most);
    }
    // A dimmer command gives 8 | 2 = 0xA. Masked with 8 | 1 | 0x20 = 0x29, it leaves 8, so the
    // cell is a plain dimmer. An emitter command adds the 1, which leaves 9, and the cell drops
    // out.
    set.dimmerCells = abilities.Find(BaseLevel, AnyEmitter | GroupIntensity);
    set.rgbEmitterCells = abilities.Find(RedGreenBlue);
    // Cells with nothing but a dimmer are in here, too, as BaseLevel comes with EmitterLevel.
    // GetLightControl asks for dimmers first, so they don't pass for emitters there.
    set.emitterCells = abilities.Find(EmitterLevel, RedGreenBlue);
    set.emittersHaveCellLevel = abilities.DoAllHave(EmitterLevel, CellLevel);
    set.emittersHaveIntensity = abilities.DoAllHave(EmitterLevel, GroupIntensity);
    set.rgbColorCells = abilities.Find(RgbColor);
    set.hueCells = abilities.Find(HsiColor);
    set.xyCells = abilities.Find(XyColor);
    set.rgbColorsHaveCellLevel = abilities.DoAllHave(RgbColor, CellLevel);
    set.rgbColorsHaveIntensity = abilities.DoAllHave(RgbColor, GroupIntensity);
    set.ctiCells = abilities.Find(Temperature | GroupIntensity);
    return set;
}

FixtureFeatures::LightSource FindLightSource(const Fixture& fixture, uint32_t index,
                                             const FixtureFeatures::Cells& cells, const Commands& commands) {
    FixtureFeatures::LightSource found;
    for (uint8_t group = 0; group < 2; ++group)
        found.groups[group] = FindCells(cells, commands, group);
    if (index < fixture.GetColorimetries().size())
        found.colorimetry = fixture.GetColorimetries()[index];
    return found;
}

// Lamps

/// A field that is no circle and never changes.
bool HasFixedOval(const LightingFixtureOptics& optics) {
    // 20 by 40 degrees at both ends, with equal flux, is a fixed oval. 20 by 40 that grows to 30
    // by 60 is not, nor is one whose flux alone changes.
    const auto& [narrow, wide] = std::tie(optics.minimumField, optics.maximumField);
    return narrow.horizontalAngle != narrow.verticalAngle && narrow.horizontalAngle == wide.horizontalAngle &&
           narrow.verticalAngle == wide.verticalAngle && narrow.flux == wide.flux;
}

bool CanZoom(const LightingFixtureOptics& optics) {
    return optics.minimumField.horizontalAngle != optics.maximumField.horizontalAngle ||
           optics.minimumField.verticalAngle != optics.maximumField.verticalAngle;
}

bool CanShift(const LightingFixtureOptics& optics) {
    return optics.largestHorizontalShift > 0 || optics.largestVerticalShift > 0;
}

FixtureFeatures::LightSource FindLightSource(const LightingFixture& fixture, uint32_t index,
                                             const Commands& commands) {
    using Kind = LightingFixtureLightSource::Kind;
    const LightingFixtureLightSource& source = *fixture.lightSources.At(index);
    FixtureFeatures::Cells cells;
    // Larger numbers are capped at 0xFFFF, where a bare cast would wrap: 0x10001 would pass for
    // cell 1.
    for (const LightingFixtureLightSource::Aperture& aperture : source.apertures)
        cells.push_back(static_cast<uint16_t>(std::min(aperture.cell, 0xFFFFu)));
    // CellAbilities needs ascending cells, and unique drops only equal neighbours, so sorting
    // comes first: 3, 1, 3 become 1, 3.
    std::ranges::sort(cells);
    cells.erase(std::ranges::unique(cells).begin(), cells.end());

    const auto hasOptics = [&](bool (*predicate)(const LightingFixtureOptics&)) {
        return std::ranges::any_of(source.optics,
                                   [=](const LightingFixtureOptics* optics) { return predicate(*optics); });
    };
    constexpr uint32_t LinearFilament = 4;
    // The other overload finds the color cells of both groups. What is added from here on is for
    // lamps, so the source of a lighting shape gets no shutter cells.
    FixtureFeatures::LightSource found = FindLightSource(fixture, index, cells, commands);
    for (uint8_t group = 0; group < 2; ++group)
        found.groups[group].shutterCells = FindShutterCells(cells, commands, group);
    found.minStrobeFrequency = fixture.definition.minimumStrobeFrequency;
    found.maxStrobeFrequency = fixture.definition.maximumStrobeFrequency;
    found.hasFilamentAngle = source.apertureType == LinearFilament && hasOptics(HasFixedOval);
    found.hasZoom = hasOptics(CanZoom);
    // A zoom command counts for nothing when none of the optics has a range to zoom through.
    found.isZoomControllable = found.hasZoom && Has(commands, Request::Zoom);
    found.hasSegments = source.kind == Kind::Panel;
    found.hasScale = source.kind == Kind::Video || source.kind == Kind::Laser;
    found.hasKeystone = source.kind == Kind::Video;
    found.hasShift = source.kind == Kind::Video && hasOptics(CanShift);
    return found;
}

FixtureFeatures::Wheel FindWheel(const LightingFixtureWheel& wheel) {
    FixtureFeatures::Wheel found{.hasType = wheel.type != 0};
    if (!wheel.frameList.Get())
        return found;
    // Frames without a gobo say nothing. Gobos of type 1 suggest an animation wheel, but a single
    // one of another type makes it a gobo wheel, wherever it stands. So the verdict has to wait
    // until the loop has ended.
    for (const Model::Base::FrameList::Frame* const frame : wheel.frameList->frames) {
        const Model::Base::Gobo* const gobo = frame->gobo.Get();
        if (gobo && gobo->type.Get() == 1)
            found.isAnimationWheel = true;
        else if (gobo)
            found.isGoboWheel = true;
    }
    found.isAnimationWheel = found.isAnimationWheel && !found.isGoboWheel;
    return found;
}

// Axes

FixtureFeatures::Cells FindAxes(const Commands& commands, uint32_t type) {
    // Bit i stands for axis i + 1. The set removes duplicates and puts the axes in ascending
    // order, whatever the order of the commands.
    std::bitset<64> numbers;
    // Both ends are clamped to 1 and 64 before the loop, so a huge range takes 64 steps at the
    // most, and axis 0 is left out: from 0 to 3 gives 1, 2 and 3.
    for (const Command* const command : commands)
        if (command->type == type && command->group == 0)
            for (size_t i = std::max<size_t>(command->first, 1);
                 i <= std::min<size_t>(command->last, numbers.size()); ++i)
                numbers.set(i - 1);
    FixtureFeatures::Cells axes;
    for (size_t i = 0; i < numbers.size(); ++i)
        if (numbers[i])
            axes.push_back(static_cast<uint16_t>(i + 1));
    return axes;
}

void FindFraming(FixtureFeatures& features, const LightingFixture& fixture, const Commands& commands) {
    float& least = features.framingShutterRotationMin;
    float& most = features.framingShutterRotationMax;
    const auto turnByHand = [&] {
        features.hasFramingShutterRotation = true;
        least = -90;
        most = 90;
    };
    // Three cases in order of precedence. Barndoors end the search, even when the mode has blade
    // commands. Then the commands decide, and the definition is asked only when there are none for
    // blades.
    if (features.type.hasBarndoors) {
        features.hasFramingShutters = true;
        const LightingFixtureLightSource* const source = fixture.GetMainLightSource();
        // With a rectangular opening, turnByHand is skipped. A lamp without a main source is
        // treated like one whose opening has another shape.
        if (!source || ApertureType::Get(source->apertureType).shape != ApertureType::OpeningShape::Rectangle)
            turnByHand();
        return;
    }
    const auto has = [&](std::initializer_list<uint32_t> types) {
        return std::ranges::any_of(types, [&](uint32_t type) { return Has(commands, type); });
    };
    if (has({Request::BladeInsertion, Request::BladeEndB, Request::BladeEndA})) {
        features.hasFramingShutters = features.areFramingShuttersControllable = true;
        features.hasFramingShutterAngles = has({Request::BladeAngle, Request::BladeEndB, Request::BladeEndA});
        for (const Command* const command : commands) {
            // Each command reaches to the larger of its two ends, and the smallest reach counts:
            // -30 to 45 gives 45, and -20 to 20 then lowers it to 20. The value the member starts
            // with is a limit, too. Rotation below goes the other way, its limits widening to
            // cover each command.
            if (command->type == Request::BladeAngle)
                features.largestFramingShutterAngle =
                    std::min(features.largestFramingShutterAngle,
                             std::max(std::abs(command->fromValue), std::abs(command->toValue)));
            if (command->type != Request::FramingRotation)
                continue;
            features.hasFramingShutterRotation = true;
            least = std::min({least, command->fromValue, command->toValue});
            most = std::max({most, command->fromValue, command->toValue});
        }
    } else if (fixture.definition.framingShutters == Definition::ShuttersByInsertion ||
               fixture.definition.framingShutters == Definition::ShuttersAboutBeam) {
        features.hasFramingShutters = features.hasFramingShutterAngles = true;
        turnByHand();
    }
}

void FindLampFeatures(FixtureFeatures& features, const LightingFixture& fixture, const Commands& commands) {
    features.hasBlinder = Has(commands, Request::Blinder);
    for (uint32_t i = 0; i < fixture.lightSources.GetCount(); ++i)
        features.lightSources.push_back(FindLightSource(fixture, i, commands));
    for (const LightingFixtureWheel* const wheel : fixture.wheels)
        features.wheels.push_back(FindWheel(*wheel));
    features.hasCyanFlag = Has(commands, Request::CyanFlag);
    features.hasMagentaFlag = Has(commands, Request::MagentaFlag);
    features.hasYellowFlag = Has(commands, Request::YellowFlag);
    features.hasWarmFlag = Has(commands, Request::WarmFlag);
    features.hasColdFlag = Has(commands, Request::ColdFlag);
    FindFraming(features, fixture, commands);
    features.isIrisControllable = Has(commands, Request::Iris);
    // The type must be filled by now: it knows of an iris or a focus that no command moves.
    features.hasIris = features.type.hasIris || features.isIrisControllable;
    features.isFocusControllable = Has(commands, Request::Focus);
    features.hasFocus = features.type.isManuallyFocusable || features.isFocusControllable;
    // Commands count frosts from 1, the definition from 0. With three frosts and a command for 2
    // to 3, indices 1 and 2 are listed, each once however many commands reach it.
    for (uint32_t i = 0; i < fixture.definition.frosts.size(); ++i)
        if (std::ranges::any_of(commands, [&](const Command* command) {
                return command->type == Request::Frost && IsBetween(i + 1, command->first, command->last);
            }))
            features.frostFlags.push_back({i, fixture.definition.frosts[i].name});
}

void FindMotion(FixtureFeatures& features, const Commands& commands) {
    features.hasRotation = Has(commands, Request::Pan);
    // Only the start of the range names an axis. 1 to 3 become 0 to 2, and the test keeps other
    // values from reaching outside these.
    for (const Command* const command : commands)
        if (command->type == Request::ExtraChannel && IsBetween(command->first, 1, 3))
            features.hasMotionAxis[command->first - 1u] = true;
}

} // namespace

FixtureFeatures::LightControl FixtureFeatures::LightSource::GetLightControl() const {
    // The first that fits wins: a source with xy and temperature cells in group 0, and none of the
    // kinds before them, is XyColor. The second group is asked for RGB emitters alone.
    const CellSet& first = groups[0];
    return !first.dimmerCells.empty()                                             ? LightControl::Dimmer
           : !groups[1].rgbEmitterCells.empty() || !first.rgbEmitterCells.empty() ? LightControl::RgbEmitters
           : !first.emitterCells.empty()                                          ? LightControl::Emitters
           : !first.rgbColorCells.empty()                                         ? LightControl::RgbColor
           : !first.hueCells.empty()                                              ? LightControl::HueColor
           : !first.xyCells.empty()                                               ? LightControl::XyColor
           : !first.ctiCells.empty()                                              ? LightControl::Cti
                                                                                  : LightControl::None;
}

FixtureFeatures::Type::Type(const Fixture& fixture)
    : libraryIdentifier(fixture.libraryIdentifier), libraryRevision(fixture.libraryRevision.Get()),
      librarySchemeRevision(fixture.librarySchemeRevision) {
    // The entries depend on the patch as well as on the modes: once one controller is driven,
    // those that aren't drop out, and the key becomes another.
    for (const FixtureControllerMode* const mode : GetActiveModes(fixture))
        activeModes.push_back(mode ? mode->identity : Core::Types::Uuid());
    if (fixture.GetFixtureKind() != Fixture::FixtureKind::Lighting)
        return;
    const auto& lamp = static_cast<const LightingFixture&>(fixture);
    hasBarndoors = lamp.externalAccessory.Get() == LightingFixture::AccessoryTypes::BarnDoors;
    hasIris = lamp.internalAccessory.Get() == LightingFixture::AccessoryTypes::Iris;
    hasGobosInSlot = lamp.definition.hasGoboSlot && lamp.slotFrames.Get() && lamp.slotFrames->HasGobo();
    isManuallyFocusable = lamp.definition.isManuallyFocusable;
    framingShuttersByDepths = lamp.definition.framingShutters == Definition::ShuttersByEnds;
    doBladesTurnAboutBeam = lamp.definition.framingShutters == Definition::ShuttersAboutBeam;
}

FixtureFeatures::FixtureFeatures(const Fixture& fixture) : type(fixture) {
    const Commands commands = GetActiveCommands(fixture);
    using Kind = Fixture::FixtureKind;
    const Kind kind = fixture.GetFixtureKind();
    // What is neither lamp, shape nor motion is cast to EffectFixture without a test, so a further
    // kind needs a branch of its own before that. A shape counts as one source with the single
    // cell 1.
    if (kind == Kind::Lighting)
        FindLampFeatures(*this, static_cast<const LightingFixture&>(fixture), commands);
    else if (kind == Kind::LightingShape)
        lightSources.push_back(FindLightSource(fixture, 0, {1}, commands));
    else if (kind == Kind::Motion)
        FindMotion(*this, commands);
    else if (static_cast<const EffectFixture&>(fixture).effectKind == EffectFixture::EffectKind::Water)
        hasPump = true;
    else
        hasValve = true;

    if (kind == Kind::Lighting || kind == Kind::Effect) {
        panAxes = FindAxes(commands, Request::Pan);
        tiltAxes = FindAxes(commands, Request::Tilt);
        pitchAxes = FindAxes(commands, Request::Pitch);
    }
}

const FixtureFeatures& FixtureFeaturesCache::Find(const Fixture& fixture) {
    FixtureFeatures::Type type(fixture);
    // Fixtures with equal keys share the features of the first one asked for. If the constructor
    // comes to read a property that can differ between such fixtures, it has to become part of
    // Type.
    const auto known = features_.find(type);
    if (known != features_.end())
        return known->second;
    return features_.emplace(std::move(type), FixtureFeatures(fixture)).first->second;
}

} // namespace UI::Support
