/*
 * Builds a column of wells from the features that its fixtures share, and keeps it in step with
 * them. The wells are added once, in the constructor; later only the fixtures, their values and
 * the enabled state change. Values from outside come in through `FollowLevels`, which refreshes
 * the wells unless the user is busy. Values set by hand go out through `Deliver`, which notes the
 * time and so holds `FollowLevels` back for a while. Fixtures can leave the project at any moment,
 * so the code reaches them through `GetFixtures`, which drops those.
 */
#include "UI/Support/ControlPane/FixtureWindow.h"

#include "Core/Clock.h"
#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "UI/Support/ControlPane/AxisWell.h"
#include "UI/Support/ControlPane/CmyFlagWell.h"
#include "UI/Support/ControlPane/CtiWell.h"
#include "UI/Support/ControlPane/DirectWell.h"
#include "UI/Support/ControlPane/FramingWell.h"
#include "UI/Support/ControlPane/HeaderWell.h"
#include "UI/Support/ControlPane/HsiWell.h"
#include "UI/Support/ControlPane/MotionWell.h"
#include "UI/Support/ControlPane/SegmentWell.h"
#include "UI/Support/ControlPane/ShutterWell.h"
#include "UI/Support/ControlPane/SliderWell.h"
#include "UI/Support/ControlPane/WheelWell.h"
#include "UI/Support/ControlPane/ZoomWell.h"

#include <algorithm>
#include <numeric>

namespace UI::Support::ControlPane {

using Core::Types::String;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Vector3f;
using Model::Base::Fixture;
using Model::Base::LightingFixture;

namespace {

// How long after the last change by hand the wells ignore new levels, so that sliders don't jump
// back before the change has taken effect.
constexpr uint32_t HandChangePause = 1000; ///< In milliseconds.

/// Features count cells from 0.
std::vector<uint32_t> GetIndexes(const FixtureFeatures::Cells& cells) {
    std::vector<uint32_t> indexes;
    // Cells count from 1: cell 1 gives index 0. A cell of 0 would wrap round to 4294967295, as the
    // subtraction is unsigned.
    for (const uint16_t cell : cells)
        indexes.push_back(cell - 1u);
    return indexes;
}

} // namespace

// Kinds compare the pointer to the features, not their content, so two fixtures share a column
// only if the cache returns the same object for both. That object has to outlive the column.
FixtureWindow::Kind::Kind(const Fixture& fixture, FixtureFeaturesCache& cache)
    : features(&cache.Find(fixture)) {
    // Only lighting fixtures have wheels, and the cast below is valid only for them.
    if (fixture.GetFixtureKind() != Fixture::FixtureKind::Lighting)
        return;
    // A wheel without frames adds a nil identity instead of nothing, which keeps the entries in
    // line with the wheels: {nil, A} and {A, nil} remain different kinds.
    for (const Model::Base::LightingFixtureWheel* const wheel :
         static_cast<const LightingFixture&>(fixture).wheels)
        frameLists.push_back(wheel->frameList.Get() ? wheel->frameList->GetIdentity() : Core::Types::Uuid());
}

FixtureWindow::FixtureWindow(GxUiWindow& parent, const PaneState& state, Kind kind, const Fixtures& fixtures)
    : GxUiWindow(parent, Plain), state_(state), kind_(std::move(kind)),
      fixtures_(fixtures.begin(), fixtures.end()),
      layout_(Core::Types::MakeRef<GxUiLayout>(GetSpace(), Orientation::Vertical)) {
    layout_->minimumWidth = state.style.fixtureWindowWidth;
    SetLayout(layout_);
    // The layout has to exist by now, as each well is put into it, and the wells have to exist
    // before `Update` runs through them.
    AddWells();
    Update();
}

// Defined here because the header only declares `Well`, which has to be complete to release the
// wells.
FixtureWindow::~FixtureWindow() = default;

// Keeps the order of `fixtures_`. The indexes from `GetFanningFixtureIndexes` refer to this
// result, not to `fixtures_`, where removed fixtures still take up places.
FixtureWindow::Fixtures FixtureWindow::GetFixtures() const {
    Fixtures fixtures;
    for (const Model::Base::DocumentNodePointer& fixture : fixtures_)
        if (fixture && fixture.Get()->IsAttached())
            fixtures.push_back(static_cast<Fixture*>(fixture.Get()));
    return fixtures;
}

void FixtureWindow::SetFixtures(const Fixtures& fixtures) {
    // Choosing the same fixtures again leaves the input alone. Otherwise it ends before the list
    // changes, so that anything still sent on the way goes to the old fixtures.
    if (fixtures != GetFixtures()) // A console selects, too, while the user holds a slider, or types.
        GetSpace().EndInputIn(*this);
    fixtures_.assign(fixtures.begin(), fixtures.end());
}

/// Begins with the one that lies farthest out on the lower side of the rig's longest direction. The others
/// follow by their distance from it.
std::vector<uint32_t> FixtureWindow::GetFanningFixtureIndexes() const {
    std::vector<Vector3f> places;
    Extent rig;
    for (const Fixture* const fixture : GetFixtures()) {
        places.push_back(fixture->GetTransformation().GetTranslation());
        rig.Include(places.back());
    }
    if (places.empty())
        return {};
    const Vector3f size = rig.maximum - rig.minimum;
    const Vector3f centre = rig.minimum + size / 2;
    // On equal sizes x wins over y, and y over z. A rig of 10 x 4 x 4 is ordered along x.
    const auto getAlong = [isX = size.x >= size.y && size.x >= size.z,
                           isY = size.y >= size.z](const Vector3f& place) {
        return isX ? place.x : isY ? place.y : place.z;
    };
    // Remains the start if no place lies below the centre, as when all fixtures hang at one point.
    Vector3f start = places[0];
    float farthest = 0;
    for (const Vector3f& place : places) {
        const float distance = (place - centre).GetLength();
        // Distance counts in all directions, but only places on the lower side qualify. Of two
        // equally far ones the first is kept.
        if (getAlong(place) >= getAlong(centre) || distance <= farthest)
            continue;
        farthest = distance;
        start = place;
    }

    std::vector<uint32_t> order(places.size());
    std::iota(order.begin(), order.end(), 0);
    // With fixtures at x = 4, 0 and 2, the centre is 2 and the start 0, which gives the order 1,
    // 2, 0. Being stable, the sort leaves fixtures at equal distance in the order of the list.
    std::ranges::stable_sort(order, {}, [&](uint32_t index) { return (places[index] - start).GetLength(); });
    return order;
}

// Following

void FixtureWindow::Update() {
    for (const Ref<Well>& well : wells_)
        well->Update();
    UpdateEnabledState();
}

void FixtureWindow::FollowLevels(uint32_t levelChanges) {
    // Returns before the new count is noted, so a change that arrives while the user is busy isn't
    // lost but shown by a later call.
    if (IsInUse() || GetSpace().IsHeld(*this))
        return;
    // Resetting the time makes this true just once after a change by hand. That one call refreshes
    // the wells even if the count is the same, since a refused change may leave the levels as they
    // were.
    const bool wasInUse = std::exchange(handChangeTime_, 0) != 0;
    // The exchange comes first in the condition so that the count is stored in either case.
    if (std::exchange(seenLevelChanges_, levelChanges) == levelChanges && !wasInUse)
        return;
    for (const Ref<Well>& well : wells_)
        well->Refresh();
}

bool FixtureWindow::IsInUse() const {
    // After a change at 5000 ms the column is in use up to 5999 ms, and no longer at 6000.
    return handChangeTime_ && Core::GetMilliseconds() - handChangeTime_ < HandChangePause;
}

void FixtureWindow::UpdateEnabledState() {
    const Fixtures fixtures = GetFixtures();
    // One patched fixture is enough to make the whole column follow the console. A column without
    // any stays enabled, whatever the console does.
    const bool isPatched = std::ranges::any_of(fixtures, &Fixture::IsPatched);
    const ProjectCoordinator& coordinator = state_.coordinator;
    isEnabled_ = !isPatched || (!coordinator.isSnapshotActive &&
                                coordinator.GetConsoleState() != ConsoleFeedback::State::DrivesItself);
    for (const Ref<Well>& well : wells_)
        well->EnableSliders(isEnabled_);
}

void FixtureWindow::Deliver(Model::Base::DmxUniverseFeedbackBuffer& levels) {
    // Noted before the levels go out, so that a call of `FollowLevels` in the course of delivery
    // already finds the column in use.
    handChangeTime_ = Core::GetMilliseconds();
    state_.coordinator.DeliverLevels(levels);
}

// The wells, from top to bottom

template <typename T, typename... Arguments>
void FixtureWindow::Add(Arguments&&... arguments) {
    // `wells_` and the layout get the wells in the same order, so the order of calls is the order
    // in the column.
    wells_.push_back(Core::Types::MakeRef<T>(*this, std::forward<Arguments>(arguments)...));
    layout_->AddWindow(*wells_.back());
}

void FixtureWindow::AddWells() {
    const PaneStyle& style = state_.style;
    const FixtureFeatures& features = GetFeatures();
    const auto addSlider = [this](const PaneStyle::Image& icon, const String& key, uint32_t feature,
                                  bool followsEnabledState = true) {
        Add<SliderWell>(SliderWell::Definition{.icon = icon,
                                               .title = Core::GetPhrase(U"Control", key),
                                               .controls = {{feature}},
                                               .followsEnabledState = followsEnabledState});
    };
    // Unlike `addSlider`, with a range in degrees, shown as it is, and independent of the enabled
    // state.
    const auto addAngle = [this](const PaneStyle::Image& icon, const String& key, uint32_t feature) {
        Add<SliderWell>(SliderWell::Definition{.icon = icon,
                                               .title = Core::GetPhrase(U"Control", key),
                                               .controls = {{feature, -180, 180}},
                                               .textFactor = 1,
                                               .textFormat{U"{0}\u00B0"},
                                               .followsEnabledState = false});
    };

    Add<HeaderWell>();
    if (features.hasBlinder)
        addSlider(style.blinder, U"Blinder", Fixture::BlinderFeature);
    for (const FixtureFeatures::LightSource& light : features.lightSources)
        AddLightWells(light);
    // A wheel may have no well, but `i` still counts all wheels, so the well gets the right one.
    for (uint32_t i = 0; i < features.wheels.size(); ++i)
        if (WheelWell::Find(*this, i))
            Add<WheelWell>(i);
    // The three flags share a well, which needs all of them.
    if (features.hasCyanFlag && features.hasMagentaFlag && features.hasYellowFlag)
        Add<CmyFlagWell>();
    if (features.hasWarmFlag)
        addSlider(style.ctoFlag, U"CTO", Fixture::WarmFlagFeature);
    if (features.hasColdFlag)
        addSlider(style.ctbFlag, U"CTB", Fixture::ColdFlagFeature);
    if (!features.panAxes.empty() || !features.tiltAxes.empty() || !features.pitchAxes.empty())
        Add<AxisWell>();
    if (features.hasFramingShutters)
        Add<FramingWell>();
    // An iris that can't be controlled gets its slider all the same, but one that doesn't follow
    // the enabled state.
    if (features.hasIris)
        addSlider(style.iris, U"Iris", Fixture::IrisFeature, features.isIrisControllable);
    if (!features.lightSources.empty() && features.lightSources.front().hasFilamentAngle)
        addAngle(style.filamentAngle, U"FilamentAngle", Fixture::FilamentAngleFeature);
    if (features.type.hasGobosInSlot)
        addAngle(style.goboRotation, U"GoboRotation", Fixture::SlotFramesAngleFeature);
    // Each light source can have its own zoom. The wells for the picture exist only for the first,
    // right after its zoom; `FindShiftLimits` reads that same source.
    for (uint32_t i = 0; i < features.lightSources.size(); ++i) {
        if (features.lightSources[i].hasZoom)
            Add<ZoomWell>(i);
        if (i == 0)
            AddImageWells(features.lightSources[i]);
    }
    if (features.hasFocus)
        addSlider(style.focus, U"Focus", Fixture::FocusFeature, features.isFocusControllable);
    AddFrostWells();
    if (std::ranges::count(features.hasMotionAxis, true) > 0)
        Add<MotionWell>(MotionWell::Way::Travel);
    if (features.hasRotation)
        Add<MotionWell>(MotionWell::Way::Rotation);
    if (features.hasPump)
        addSlider(style.pump, U"Pump", Fixture::EffectOutputFeature);
    if (features.hasValve)
        addSlider(style.valve, U"Valve", Fixture::EffectOutputFeature);
}

void FixtureWindow::AddLightWells(const FixtureFeatures::LightSource& light) {
    using Control = FixtureFeatures::LightControl;
    switch (light.GetLightControl()) {
    case Control::Dimmer:
        // The members are given by position here: icon, title, controls, indexes. Reordering
        // `Definition` would break this.
        Add<SliderWell>(SliderWell::Definition{state_.style.dimmer,
                                               Core::GetPhrase(U"Control", U"Dimmer"),
                                               {{Fixture::DimmerFeature}},
                                               GetIndexes(light.groups[0].dimmerCells)});
        break;
    case Control::Emitters:
        Add<DirectWell>(light);
        break;
    case Control::RgbEmitters:
    case Control::RgbColor:
    case Control::HueColor:
    case Control::XyColor:
        Add<HsiWell>(light);
        break;
    case Control::Cti:
        Add<CtiWell>(light);
        break;
    case Control::None:
        break;
    }
    // Independent of the control above: even a light with `Control::None` gets a shutter if it has
    // cells for one.
    if (!light.groups[0].shutterCells.empty())
        Add<ShutterWell>(light);
}

/// What a projector does to its picture.
void FixtureWindow::AddImageWells(const FixtureFeatures::LightSource& light) {
    const PaneStyle& style = state_.style;
    // Both directions share a well, each from -1 to 1 with 0 in the middle.
    const auto add = [this](const PaneStyle::Image& icon, const String& key, uint32_t horizontal,
                            uint32_t vertical, std::function<std::vector<float>()> findLimits = {}) {
        Add<SliderWell>(SliderWell::Definition{.icon = icon,
                                               .title = Core::GetPhrase(U"Control", key),
                                               .controls = {{horizontal, -1, 1}, {vertical, -1, 1}},
                                               .followsEnabledState = false,
                                               .findLimits = std::move(findLimits)});
    };
    // Segments take the place of scale: a light with both gets only the well for segments.
    if (light.hasSegments)
        Add<SegmentWell>();
    else if (light.hasScale)
        add(style.scale, U"Scale", Fixture::MediaScaleXFeature, Fixture::MediaScaleYFeature);
    if (light.hasKeystone)
        add(style.keystone, U"Keystone", Fixture::MediaKeystoneXFeature, Fixture::MediaKeystoneYFeature);
    if (light.hasShift)
        add(style.keystone, U"Shift", Fixture::MediaShiftXFeature, Fixture::MediaShiftYFeature,
            [this] { return FindShiftLimits(); });
}

std::vector<float> FixtureWindow::FindShiftLimits() const {
    CommonValue<float> horizontal;
    CommonValue<float> vertical;
    // Fixtures without a first light source or active optics don't take part, so they can't make
    // the limits differ. Shifts of 0.5 and 0.5 give 0.5, while 0.5 and 0.6 give 0.
    for (const Fixture* const fixture : GetFixtures()) {
        if (fixture->GetFixtureKind() != Fixture::FixtureKind::Lighting)
            continue;
        const auto* const light = static_cast<const LightingFixture*>(fixture)->lightSources.At(0);
        const auto* const optics = light ? light->GetActiveOptics() : nullptr;
        if (!optics)
            continue;
        horizontal.Add(optics->largestHorizontalShift);
        vertical.Add(optics->largestVerticalShift);
    }
    return {horizontal.Get().value_or(0), vertical.Get().value_or(0)};
}

/// Several filters are told apart by their names; where these are just numbers, by their place.
void FixtureWindow::AddFrostWells() {
    const std::vector<FixtureFeatures::FrostFlag>& flags = GetFeatures().frostFlags;
    const String frost = Core::GetPhrase(U"Control", U"Frost");
    // One name that isn't a number is enough to use names for all. It is true without flags, too,
    // but then the loop below adds nothing.
    const bool areNumbered = std::ranges::all_of(
        flags, [](const FixtureFeatures::FrostFlag& flag) { return flag.name.IsUInt32(); });
    for (const FixtureFeatures::FrostFlag& flag : flags) {
        // A single filter is just "Frost". Those named "1" and "2", at indexes 0 and 1, become
        // "Frost 1" and "Frost 2", and one named "Light" becomes "Light Frost".
        const String title = flags.size() == 1 ? frost
                             : areNumbered     ? Core::Types::Format(U"{0} {1}", frost, flag.index + 1)
                                               : Core::Types::Format(U"{0} {1}", flag.name, frost);
        // All filters use the same feature and differ only in the index. Titles with a number or
        // name are longer and get more room.
        Add<SliderWell>(SliderWell::Definition{.icon = state_.style.frost,
                                               .title = title,
                                               .controls = {{Fixture::FrostFeature}},
                                               .indexes = {flag.index},
                                               .titleStretch = flags.size() == 1 ? 3 : 4});
    }
}

} // namespace UI::Support::ControlPane
