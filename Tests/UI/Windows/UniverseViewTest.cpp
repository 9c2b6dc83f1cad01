#include "UI/Windows/UniverseView.h"

#include "Model/Base/Project/Project.h"
#include "UI/Support/WidgetFixture.h"

using Core::Windows::Controls::ScrollWindow;
using Model::Base::DmxUniverse;
using UI::Windows::UniverseView;

namespace {

/// 600 x 300 pixels at (0, 0), without the scroll bar.
class GxUniverseView : public WidgetFixture {
protected:
    GxUniverseView() {
        window->Destroy();
        top.Move({0, 0}, {600, 300});
        scrollWindow = ScrollWindow::Create(top, Core::Windows::Orientation::Vertical, false);
        view = UniverseView::Create(*scrollWindow, *resources, *project, coordinator);
        scrollWindow->Move({0, 0}, {600, 300});
        Settle();
    }
    ~GxUniverseView() override { top.Destroy(); }

    const std::unique_ptr<Model::Base::Project> project = Model::Base::Project::Create();
    DmxUniverse& universe =
        *project->universes.AppendWithoutUndo(std::make_unique<DmxUniverse>(project.get()));
    UI::Support::ProjectCoordinator coordinator;
    ScrollWindow* scrollWindow = nullptr;
    UniverseView* view = nullptr;
};

TEST_F(GxUniverseView, Scrolls) {
    scrollWindow->ScrollBy(500);
    EXPECT_EQ(scrollWindow->GetPosition(), 0);
    view->SetUniverse(&universe);
    scrollWindow->ScrollBy(500);
    EXPECT_EQ(scrollWindow->GetPosition(), 500);
    scrollWindow->Move({0, 0}, {600, 250});
    EXPECT_EQ(scrollWindow->GetPosition(), 500);
    view->SetUniverse(&universe);
    EXPECT_EQ(scrollWindow->GetPosition(), 0);
    view->SetFocus();
    display->PointAt({50, 50});
    display->Turn(-120);
    Settle();
    EXPECT_EQ(scrollWindow->GetPosition(), 40);
}

} // namespace
