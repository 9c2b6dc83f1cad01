/*
 * Draws control panes side by side: a wide one with many kinds of wells, and a narrow one in which
 * nothing can be set. Each Stand has its own project, coordinator and pane, so disabling one
 * leaves the other alone. DrawWells fills and opens both in one space, runs the real-time manager
 * through a minute of simulated time, and then renders the space once. The clock is a plain
 * counter, so the result does not hang on how fast the machine is.
 */
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "Gallery/DrawnPage.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Resources/Services.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Support/ControlPane/PaneWindow.h"

namespace Gallery {
namespace {

using namespace Model::Base;
using namespace UI::Support;
using Core::Types::MakeRef;
using Core::Windows::WindowHandle;
using LightKind = LightingFixtureLightSource::Kind;

constexpr int Height = 2100; ///< of the longest column, for 96 DPI
constexpr int Width = 914;
constexpr int DisabledWidth = 250; ///< of a second pane, where nothing can be set
constexpr uint32_t Ground = 0xFF60422A;

/// A control pane with a lamp that has most wells.
class Stand {
public:
    explicit Stand(GxUiSpace& space) {
        // The universe comes first, since the lamp is patched and the levels are set after it, and
        // AddOthers takes it by index 0.
        builder_.AddNamed(project_.universes, Core::Types::String(U"Stage"));
        Add(SampleFixtures::CreateAllRounder(builder_, LightKind::Panel), 1,
            {{Fixture::MediaOffsetXFeature, -1},
             {Fixture::MediaOffsetYFeature, -1},
             {Fixture::MediaScaleXFeature, 2},
             {Fixture::MediaScaleYFeature, 2}});
        builder_.SetLevels(1, {150, 0,  90,  0,   135, 153, 204, 255, 90, 0,   128, 200,
                               60,  90, 200, 170, 146, 0,   255, 128, 90, 0,   80,  100,
                               0,   60, 160, 128, 128, 90,  170, 217, 80, 128, 0,   255});
        pane_ = MakeRef<ControlPane::PaneWindow>(space, project_, coordinator_,
                                                 *builder_.AddView({0, 0, 10}, {}).camera.Get());
    }

    /// All other wells: two lamps that differ, and what moves or sprays.
    void AddOthers() {
        for (const uint16_t address : {101, 151})
            Add(SampleFixtures::CreateAllRounder(builder_, LightKind::Video), address);
        // Each of these 36 channels gets its own number as level, 150 to 185, so the cast to eight
        // bits loses nothing.
        for (uint32_t channel = 150; channel < 186; ++channel)
            project_.universes.At(0)->SetChannelLevel(channel, static_cast<uint8_t>(channel));
        using Way = MotionFixture::MotionType;
        auto hoist = SampleFixtures::CreateMotion(builder_, Way::Travel);
        // The ranges are stored before Add, because Add requests the positions at once: 2.347 lies
        // within 4, and 12.058 within 20.
        hoist->xRange.Store(4);
        hoist->yRange.Store(20);
        Add(std::move(hoist), 0,
            {{Fixture::MotionXFeature, 2.347f},
             {Fixture::MotionYFeature, 12.058f},
             {Fixture::MotionZFeature, 0.85f}});
        auto revolve = SampleFixtures::CreateMotion(builder_, Way::Rotation);
        revolve->rotationOrigin.Store(-180);
        Add(std::move(revolve), 0, {{Fixture::MotionRotationFeature, 57.5f}});
        for (const auto kind : {EffectFixture::EffectKind::Water, EffectFixture::EffectKind::Fire})
            Add(std::make_unique<EffectFixture>(&project_, kind), 0);
    }
    void Disable() { coordinator_.isSnapshotActive = true; }

    void Open(const Rectangle& area) {
        pane_->SetArea(area);
        pane_->SetHeight(area.GetHeight());
        pane_->SetOpen(true);
    }

private:
    /// Selected, and patched from this address on; 0 for not at all.
    void Add(std::unique_ptr<Fixture> fixture, uint16_t address,
             std::initializer_list<std::pair<uint32_t, float>> values = {}) {
        // The reference is taken before the pointer is moved into the project, as the features are
        // requested after that.
        Fixture& added = *fixture;
        if (address)
            SampleFixtures::Patch(added, address);
        added.selected.Store(true);
        project_.objects.AppendWithoutUndo(std::move(fixture));
        for (const auto& [feature, value] : values)
            added.RequestFeature(feature, 0, value, false, nullptr);
    }

    Builder builder_;
    // Refers into builder_, so it has to be declared after it. The pane comes last and is released
    // before the project and coordinator it was given.
    Project& project_ = *builder_.project;
    ProjectCoordinator coordinator_;
    Ref<ControlPane::PaneWindow> pane_;
};

void DrawWells(const DrawnPage& page) {
    static uint32_t time = 0;
    // Both are static: the lambda reads the counter without a capture, and the pointer in the
    // services stays valid after this function returns.
    static Model::RealTime::RealTimeManager manager([] { return time; });
    GetServices().realTimeManager = &manager;
    PrimitiveBuffer buffer(false);
    DrawingState ground = page.GetState();
    ground.color = Ground;
    // The ground is given in units for 96 DPI with the page's state, while the panes below get
    // areas scaled by the space.
    buffer.AddRectangle(ground, 0, 0, Width + DisabledWidth, Height);
    const auto space = MakeRef<GxUiSpace>(WindowHandle(), page.resources, nullptr);
    Stand all(*space);
    all.AddOthers();
    all.Open(Rectangle::FromSize({0, 0}, {space->Scale(Width), page.size.height}));
    Stand disabled(*space);
    disabled.Disable();
    disabled.Open(
        Rectangle::FromSize({space->Scale(Width), 0}, {space->Scale(DisabledWidth), page.size.height}));
    // Runs 60 frames, the first at the old time and the last at 59'000 more. The counter goes on
    // from there at the next drawing. As it moves in steps of 1000 towards an end 60'000 away, it
    // meets the end exactly, even if the unsigned value wraps.
    for (const uint32_t end = time + 60'000; time != end; time += 1000) // Heavy things take their time.
        manager.RunFrame();
    space->RenderWindows(buffer, {page.size.width, page.size.height});
    page.Draw(buffer);
}

const AddPage wells{{.name = "wells", .size = {Width + DisabledWidth, Height}, .draw = DrawWells}};

} // namespace
} // namespace Gallery
