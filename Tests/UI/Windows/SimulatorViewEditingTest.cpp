#include "Core/Phrases.h"
#include "ExpectNear.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "SimulatorViewFixture.h"

using namespace Model::Base;
using Core::Windows::UserAction;

namespace {

class GxSimulatorViewEditing : public GxSimulatorView {
protected:
    GxSimulatorViewEditing() : GxSimulatorView(EditingLevel::Everything) {}

    /// False: it is disabled.
    bool Choose(UserAction& action) {
        view->GetCommands().UpdateStates();
        return action.enabled && Core::Windows::DispatchUserAction(*view, action) && (Settle(), true);
    }
    void Select(const std::vector<Object*>& objects) {
        {
            const DocumentWriteTransactionLock transaction(project.get());
            Selection::ObjectVisitor([&](Object& object) {
                object.SetSelected(transaction, std::ranges::find(objects, &object) != objects.end(), false);
            }).VisitProject(*project);
        }
        Settle();
    }
};

TEST_F(GxSimulatorViewEditing, TurnsGoAboutTheMiddleOfEachNewSelection) {
    const auto getPivot = [this] { return view->GetEditingContext().pivot; };
    Select({&right});
    ExpectNear(getPivot(), {1.5f, 0, 0}, 1e-5f);
    Select({&left, &right});
    ExpectNear(getPivot(), {0, 0, 0}, 1e-5f);
    right.SetTransformation(Matrix4f::CreateTranslation(8, 0, 0), true);
    Settle();
    ExpectNear(getPivot(), {0, 0, 0}, 1e-5f);
    Select({&right});
    ExpectNear(getPivot(), {8, 0, 0}, 1e-5f);
}

TEST_F(GxSimulatorViewEditing, PlotsCanBeAdjustedAlone) {
    Select({&right});
    EXPECT_FALSE(Choose(actions.enablePlotAdjustments)) << "there is no plot";
    EXPECT_TRUE(Choose(actions.typePlot) && Choose(actions.swingToTop));
    EXPECT_EQ(view->GetEditingContext().space, PlotSpace::World);
    EXPECT_TRUE(Choose(actions.enablePlotAdjustments));
    EXPECT_EQ(view->GetEditingContext().space, PlotSpace::Top);

    EXPECT_FALSE(Choose(actions.clearPlotAdjustments)) << "there is none";
    const Matrix4f offset = Matrix4f::CreateTranslation(0.5f, 0, 0.2f);
    right.FindPlotTransformation(PlotSpace::Top)->Set(offset, false);
    EXPECT_TRUE(Choose(actions.clearPlotAdjustments));
    EXPECT_EQ(right.FindPlotTransformation(PlotSpace::Top)->Get(), Matrix4f());
    EXPECT_TRUE(Choose(actions.undo));
    EXPECT_EQ(right.FindPlotTransformation(PlotSpace::Top)->Get(), offset);

    EXPECT_TRUE(Choose(actions.typeWireframe));
    EXPECT_EQ(view->GetEditingContext().space, PlotSpace::World);
    EXPECT_TRUE(Choose(actions.typePlot) && Choose(actions.enablePlotAdjustments));
    EXPECT_EQ(view->GetEditingContext().space, PlotSpace::World);
}

} // namespace
