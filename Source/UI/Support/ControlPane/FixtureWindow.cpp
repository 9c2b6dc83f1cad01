#include "UI/Support/ControlPane/FixtureWindow.h"

#include "Core/Clock.h"
#include "Core/Phrases.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "UI/Support/ControlPane/HeaderWell.h"
#include "UI/Support/ControlPane/SliderWell.h"

#include <algorithm>
#include <numeric>

namespace UI::Support::ControlPane {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Vector3f;
using Model::Base::Fixture;
using Model::Base::LightingFixture;

namespace {

constexpr uint32_t HandChangePause = 1000; ///< In milliseconds.

/// Features count cells from 0.
std::vector<uint32_t> GetIndexes(const FixtureFeatures::Cells& cells) {
    std::vector<uint32_t> indexes;
    for (const uint16_t cell : cells)
        indexes.push_back(cell - 1u);
    return indexes;
}

} // namespace

FixtureWindow::Kind::Kind(const Fixture& fixture, FixtureFeaturesCache& cache)
    : features(&cache.Find(fixture)) {
    if (fixture.GetFixtureKind() != Fixture::FixtureKind::Lighting)
        return;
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
    AddWells();
    Update();
}

FixtureWindow::~FixtureWindow() = default;

FixtureWindow::Fixtures FixtureWindow::GetFixtures() const {
    Fixtures fixtures;
    for (const Model::Base::DocumentNodePointer& fixture : fixtures_)
        if (fixture && fixture.Get()->IsAttached())
            fixtures.push_back(static_cast<Fixture*>(fixture.Get()));
    return fixtures;
}

void FixtureWindow::SetFixtures(const Fixtures& fixtures) {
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
    const auto getAlong = [isX = size.x >= size.y && size.x >= size.z,
                           isY = size.y >= size.z](const Vector3f& place) {
        return isX ? place.x : isY ? place.y : place.z;
    };
    Vector3f start = places[0];
    float farthest = 0;
    for (const Vector3f& place : places) {
        const float distance = (place - centre).GetLength();
        if (getAlong(place) >= getAlong(centre) || distance <= farthest)
            continue;
        farthest = distance;
        start = place;
    }

    std::vector<uint32_t> order(places.size());
    std::iota(order.begin(), order.end(), 0);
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
    const bool isInUse = handChangeTime_ && Core::GetMilliseconds() - handChangeTime_ < HandChangePause;
    if (isInUse || std::exchange(seenLevelChanges_, levelChanges) == levelChanges)
        return;
    for (const Ref<Well>& well : wells_)
        well->Refresh();
}

void FixtureWindow::UpdateEnabledState() {
    const Fixtures fixtures = GetFixtures();
    const bool isPatched = std::ranges::any_of(fixtures, [](const Fixture* fixture) {
        return std::any_of(fixture->controllers.begin(), fixture->controllers.end(),
                           [](const auto* controller) { return controller->patch.universe.Get(); });
    });
    const ProjectCoordinator& coordinator = state_.coordinator;
    isEnabled_ = !isPatched || (!coordinator.isSnapshotActive &&
                                coordinator.GetConsoleState() != ConsoleFeedback::State::DrivesItself);
    for (const Ref<Well>& well : wells_)
        well->EnableSliders(isEnabled_);
}

void FixtureWindow::Deliver(Model::Base::DmxUniverseFeedbackBuffer& levels) {
    handChangeTime_ = Core::GetMilliseconds();
    state_.coordinator.DeliverLevels(levels);
}

// The wells, from top to bottom

template <typename T, typename... Arguments>
void FixtureWindow::Add(Arguments&&... arguments) {
    wells_.push_back(Core::Types::MakeRef<T>(*this, std::forward<Arguments>(arguments)...));
    layout_->AddWindow(*wells_.back());
}

void FixtureWindow::AddWells() {
    using Core::GetPhrase;
    const PaneStyle& style = state_.style;
    const FixtureFeatures& features = GetFeatures();
    Add<HeaderWell>();
    if (features.hasBlinder)
        Add<SliderWell>(SliderWell::Definition{
            style.blinder, GetPhrase(U"Control", U"Blinder"), {{Fixture::BlinderFeature}}});
    for (const FixtureFeatures::LightSource& light : features.lightSources)
        AddLightWells(light);
}

void FixtureWindow::AddLightWells(const FixtureFeatures::LightSource& light) {
    if (light.GetLightControl() == FixtureFeatures::LightControl::Dimmer)
        Add<SliderWell>(SliderWell::Definition{state_.style.dimmer,
                                               Core::GetPhrase(U"Control", U"Dimmer"),
                                               {{Fixture::DimmerFeature}},
                                               GetIndexes(light.groups[0].dimmerCells)});
}

} // namespace UI::Support::ControlPane
