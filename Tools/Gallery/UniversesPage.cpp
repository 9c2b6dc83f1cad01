/*
 * Draws the channel view and the fixture view of a universe from the demo project, each as a page
 * of its own. For each drawing a Stage builds the project, a view state with two selected groups,
 * and a space without a real window. AddPage lays a view out in that space, and Draw then renders
 * ground and view into one buffer. The real-time manager is published through the global services
 * for as long as the Stage lives.
 */
#include "DemoProject/DemoProjects.h"
#include "Gallery/DrawnPage.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/Services.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Windows/Universes/UniverseViewChannelsWindow.h"
#include "UI/Windows/Universes/UniverseViewFixturesWindow.h"

namespace Gallery {
namespace {

using namespace UI::Support;
using UI::Windows::UniversePatchables;
using UI::Windows::UniverseView;
using UI::Windows::UniverseViewMetrics;
using UI::Windows::UniverseViewState;

/// The first universe of the demo. Its second and third device are selected.
class Stage {
public:
    explicit Stage(const DrawnPage& page) : page_(page) {
        state.universe = project_->universes.At(0);
        state.patchables.Collect(*project_, state.GetUniverse());
        // This needs at least three groups. SelectOnly drops any other selection, so the toggle
        // must follow it, and the count comes after both.
        UniversePatchables::SelectOnly(*project_, state.patchables.GetGroups()[1]);
        UniversePatchables::ToggleSelection(*project_, state.patchables.GetGroups()[2]);
        state.patchables.CountSelected();
        state.metrics = UniverseViewMetrics(static_cast<uint32_t>(page.scale * 96));
        state.viewHeight = page.size.height;
    }
    // Runs before the members are destroyed, so the services hold no pointer to the manager once
    // clock_ is gone.
    ~Stage() { Model::Base::GetServices().realTimeManager = nullptr; }

    template <typename T>
    Ref<T> AddPage() {
        const auto view = Core::Types::MakeRef<T>(*space_, state);
        // Arrange takes the width and returns the height that the view needs for it.
        view->SetBounds(Rectangle::FromSize({}, {page_.size.width, view->Arrange(page_.size.width)}));
        return view;
    }

    void Draw() {
        PrimitiveBuffer buffer(false);
        DrawingState ground = page_.GetState();
        ground.color = UniverseViewMetrics::BackgroundColor;
        ground.transform = {};
        buffer.AddRectangle(ground, 0, 0, static_cast<float>(page_.size.width),
                            static_cast<float>(page_.size.height));
        space_->RenderWindows(buffer, {page_.size.width, page_.size.height});
        page_.Draw(buffer);
    }

private:
    struct Clock {
        // clock_ is declared before project_ and space_, so the manager is registered before the
        // demo is created and outlives both.
        Clock() { Model::Base::GetServices().realTimeManager = &manager; }
        Model::RealTime::RealTimeManager manager;
    };

    const DrawnPage& page_;
    Clock clock_;
    const std::unique_ptr<Model::Base::Project> project_ = DemoProjects::CreateDemo();
    const Ref<GxUiSpace> space_ =
        Core::Types::MakeRef<GxUiSpace>(Core::Windows::WindowHandle(), page_.resources, nullptr);

public:
    // Declared after project_, because members are initialised in order of declaration and this
    // one dereferences it.
    UniverseViewState state{*project_};
};

void DrawChannels(const DrawnPage& page) {
    Stage stage(page);
    const auto channels = stage.AddPage<UniverseView::ChannelsWindow>();
    channels->dropPlace = {82, 11};
    stage.Draw();
}

void DrawFixtures(const DrawnPage& page) {
    Stage stage(page);
    const auto fixtures = stage.AddPage<UniverseView::FixturesWindow>();
    stage.Draw();
}

const AddPage channels{{.name = "universe channels", .size = {760, 442}, .draw = DrawChannels}};
const AddPage fixtures{{.name = "universe fixtures", .size = {760, 442}, .draw = DrawFixtures}};

} // namespace
} // namespace Gallery
