#pragma once

#include "Model/Base/Document/DocumentNodePointer.h"
#include "UI/Support/Console/FixtureFeatures.h"
#include "UI/Support/ControlPane/PaneState.h"
#include "UI/Support/Widgets/GxUiLayout.h"

#include <compare>
#include <vector>

namespace UI::Support::ControlPane {

class Well;

/// A column of the pane: the wells for one fixture, or for several with the same features.
class FixtureWindow : public GxUiWindow {
public:
    using Fixture = Model::Base::Fixture;
    using Fixtures = std::vector<Fixture*>;

    /// Fixtures of one kind can share a column: they have the same features, and the same frames in their
    /// wheels.
    struct Kind {
        Kind(const Fixture& fixture, FixtureFeaturesCache& cache);
        friend auto operator<=>(const Kind&, const Kind&) = default;

        const FixtureFeatures* features;
        std::vector<Core::Types::Uuid> frameLists; ///< Nil for wheels without one.
    };

    /// With all wells that the features ask for. There is at least one fixture, and all are of this kind.
    FixtureWindow(GxUiWindow& parent, const PaneState& state, Kind kind, const Fixtures& fixtures);
    ~FixtureWindow() override;

    const PaneState& GetState() const { return state_; }
    const Kind& GetKind() const { return kind_; }
    const FixtureFeatures& GetFeatures() const { return *kind_.features; }
    /// Without those that were removed from the project meanwhile.
    Fixtures GetFixtures() const;
    void SetFixtures(const Fixtures& fixtures);
    /// The places of the fixtures in `GetFixtures`, from one end of the rig to the other: the order in which
    /// a range of values is spread over them.
    std::vector<uint32_t> GetFanningFixtureIndexes() const;

    /// Other fixtures, or other properties: shows everything anew.
    void Update();
    /// Shows the fixtures' values when levels have changed (`Project::levelChanges`). While the user is
    /// setting some, it waits, and then shows what has come of them: a console may have refused.
    void FollowLevels(uint32_t levelChanges);
    /// The user has set something a moment ago.
    bool IsInUse() const;
    /// Lets the user set values, or not: patched fixtures follow a snapshot that plays, and a console that
    /// drives itself.
    void UpdateEnabledState();
    bool IsEnabled() const { return isEnabled_; }

    /// For wells: what the user has set by hand.
    void Deliver(Model::Base::DmxUniverseFeedbackBuffer& levels);

private:
    void AddWells();
    void AddLightWells(const FixtureFeatures::LightSource& light);
    void AddImageWells(const FixtureFeatures::LightSource& light);
    void AddFrostWells();
    /// How far all fixtures can shift their picture, to the side and up; 0 where they differ.
    std::vector<float> FindShiftLimits() const;
    template <typename T, typename... Arguments>
    void Add(Arguments&&... arguments);

    const PaneState& state_;
    const Kind kind_;
    std::vector<Model::Base::DocumentNodePointer> fixtures_;
    const Ref<GxUiLayout> layout_;
    std::vector<Ref<Well>> wells_;
    uint32_t handChangeTime_ = 0; ///< 0: never.
    uint32_t seenLevelChanges_ = 0;
    bool isEnabled_ = true;
};

} // namespace UI::Support::ControlPane
