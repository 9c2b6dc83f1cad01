/*
 * Checks that a slider and a label bound to a camera's exposure follow that value, and that a drag
 * writes it back as one step of undo. The tests change the document, let TakeShown run the next
 * frame, and compare what both widgets then hold. The last test renders a table cell and looks at
 * the colour that reaches the primitive buffer.
 */
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "UI/Support/Tables/StringUIProperty.h"
#include "UI/Support/Tables/UIPropertyWindow.h"
#include "UI/Support/WidgetFixture.h"
#include "UI/Support/Widgets/GxUiDocumentPropertyExpressionLabel.h"
#include "UI/Support/Widgets/GxUiDocumentPropertySlider.h"

using namespace UI::Support;
using namespace Model::Base;
using Core::Types::MakeRef;
using Core::Types::Expression::Kind;

namespace {

class GxBoundWidgets : public WidgetFixture {
protected:
    GxBoundWidgets() {
        parent->SetBounds(Place(0, 0, 400, 300));
        slider->SetBounds(Place(0, 0, 204, 20)); // a track of 200 pixels, and a thumb of 6
        label->SetBounds(Place(0, 50, 100, 20));
        RunFrames();
    }

    /// Of the next frame, which only comes when it was asked for.
    std::pair<float, std::string> TakeShown() {
        // Exactly one frame must come, so a call without a pending change fails here.
        const int before = window->frames;
        RunFrames();
        EXPECT_EQ(window->frames, before + 1);
        return {slider->GetRange().low, label->text.ToStdString()};
    }

    // Members die in reverse order, so the widgets go before the project that owns their camera.
    const std::unique_ptr<Project> project = Project::Create();
    Camera& camera =
        *project->views.AppendWithoutUndo(SimulatorView::Create(project.get(), 1, {0, 0, 10}, {}))
             ->camera.Get();
    Ref<GxUiWindow> parent = MakeRef<GxUiWindow>(*space);
    Ref<GxUiSlider> slider = MakeRef<GxUiDocumentPropertySlider>(*parent, camera.exposure, -3.0f, 3.0f);
    Ref<GxUiLabel> label =
        MakeRef<GxUiDocumentPropertyExpressionLabel>(*parent, camera.exposure, Kind::Exposure);
};

TEST_F(GxBoundWidgets, ShowWhatTheDocumentHoldsInTheNextFrame) {
    // The slider counts from 0 to 1 along its range: (-1.5 + 3) / 6 = 0.25.
    camera.exposure.Set(-1.5f, true);
    EXPECT_EQ(TakeShown(), std::pair(0.25f, std::string("-1.50EV")));
    camera.exposure.Set(7, true); // The thumb stays where it can be reached.
    EXPECT_EQ(TakeShown(), std::pair(1.0f, std::string("+7EV")));
    // This leads back to -1.5 and not to 0, so the two calls of Set above were two steps.
    project->GetUndo().Undo();
    EXPECT_EQ(TakeShown(), std::pair(0.25f, std::string("-1.50EV")));

    // With both ends at 2, the place on the track would be 0 / 0, a NaN that equals nothing. The
    // slider has to show 0 instead.
    const Ref<GxUiSlider> still = MakeRef<GxUiDocumentPropertySlider>(*parent, camera.exposure, 2.0f, 2.0f);
    still->SetBounds(Place(0, 100, 204, 20));
    camera.exposure.Set(2, false);
    TakeShown();
    EXPECT_EQ(still->GetRange().low, 0);
}

TEST_F(GxBoundWidgets, WriteADragAsOneStepOfUndo) {
    PressAt({102, 10});
    for (int i = 0; i < 4; ++i) {
        PointAt({152, 10}); // The pointer comes back after each step.
        RunFrames();
    }
    Release();
    EXPECT_GT(camera.exposure.Get(), 0.5f);
    EXPECT_EQ(TakeShown().first, (camera.exposure.Get() + 3) / 6);

    project->GetUndo().Undo();
    EXPECT_EQ(camera.exposure.Get(), 0);
    EXPECT_EQ(TakeShown(), std::pair(0.5f, std::string("0EV")));
    // Nothing is left to undo, so the four moves made one entry and appending the camera made
    // none.
    EXPECT_FALSE(project->GetUndo().CanUndo());
}

TEST_F(GxBoundWidgets, CellsOfATableAreWrittenInTheColourOfTheirRow) {
    DmxUniverse& universe =
        *project->universes.AppendWithoutUndo(std::make_unique<DmxUniverse>(project.get()));
    universe.name.Store(U"Stage");
    const StringUIProperty name(*window, U"", universe.name);
    UIPropertyWindow::Look row{0xFF102030, 0xFF405060, 20, true};
    // These two would add batches of their own, and the loop below expects the cell's text alone.
    slider = nullptr;
    label = nullptr;
    // The cell has to notice when row.isSelected changes later, so row must outlive it.
    const auto cell = MakeRef<UIPropertyWindow>(*parent, name, row);
    cell->SetBounds(Place(10, 10, 100, 30));
    for (const Core::Types::Color color : {row.selectedTextColor, row.textColor}) {
        PrimitiveBuffer buffer(false);
        space->RenderWindows(buffer, {400, 300});
        ASSERT_EQ(buffer.GetTriangles().batches.GetCount(), 1u);
        EXPECT_EQ(buffer.GetTriangles().batches[0].color, color);
        row.isSelected = false;
    }
}

} // namespace
