/*
 * Tests the editing commands of the simulator view: the pivot that new selections set, adjustments
 * that hold for a plot alone, one step of undo per command, and a presentation in which editing is
 * disabled. Selections are made by visitors under a write transaction, and commands go through a
 * helper that refreshes their states first. The undo test compares the whole project as bytes
 * before and after a command. Its selections are random, so a command is tried again until one of
 * them lets it change something.
 */
#include "Core/Phrases.h"
#include "Core/RandomGenerator.h"
#include "DemoProject/DemoProjects.h"
#include "ExpectNear.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Resources/Filter.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/Selection/SetVisitor.h"
#include "Model/Operations/Fixtures/EquipOperation.h"
#include "ProjectFileWriter.h"
#include "SimulatorViewFixture.h"
#include "UI/Dialogs/InsertionPointDialog.h"

using namespace Model::Base;
using Core::Windows::UserAction;

namespace {

class GxSimulatorViewEditing : public GxSimulatorView {
protected:
    explicit GxSimulatorViewEditing(EditingLevel editingLevel = EditingLevel::Everything,
                                    std::unique_ptr<Project> opened = Project::Create())
        : GxSimulatorView(editingLevel, std::move(opened)) {
        // Each phrase is its own key here, so texts do not depend on a language. The source is set
        // through a free function and would outlive the test, which is why the destructor resets
        // it.
        Core::SetPhraseSource([](const auto&, const auto& key) { return key; });
    }
    ~GxSimulatorViewEditing() override { Core::SetPhraseSource(nullptr); }

    /// False: it is disabled.
    bool Choose(UserAction& action) {
        // Without this, `enabled` could still describe the previous selection. The comma below
        // lets Settle run after a successful dispatch and still yields true; if the dispatch
        // fails, Settle is skipped and the result is false.
        view->GetCommands().UpdateStates();
        return action.enabled && Core::Windows::DispatchUserAction(*view, action) && (Settle(), true);
    }
    void Select(const std::vector<Object*>& objects) {
        {
            // Objects that are not in the list are deselected, so an empty list clears the
            // selection. The block ends the transaction before Settle runs.
            const DocumentWriteTransactionLock transaction(project.get());
            Selection::ObjectVisitor([&](Object& object) {
                object.SetSelected(transaction, std::ranges::find(objects, &object) != objects.end(), false);
            }).VisitProject(*project);
        }
        Settle();
    }
};

TEST_F(GxSimulatorViewEditing, TurnsGoAboutTheMiddleOfEachNewSelection) {
    const auto getPivot = [this] { return view->GetNavigator().GetPivot(); };
    Select({&right});
    ExpectNear(getPivot(), {1.5f, 0, 0}, 1e-5f);
    // The boxes stand at -1.5 and 1.5, so their middle is 0.
    Select({&left, &right});
    ExpectNear(getPivot(), {0, 0, 0}, 1e-5f);
    // Moving a box that stays selected must not shift the pivot. The next selection takes the new
    // place, 8, into account.
    right.SetTransformation(Matrix4f::CreateTranslation(8, 0, 0), true);
    Settle();
    ExpectNear(getPivot(), {0, 0, 0}, 1e-5f);
    Select({&right});
    ExpectNear(getPivot(), {8, 0, 0}, 1e-5f);

    Select({&left});
    RunFrames();
    const auto& information = resources->images.selectionInformation;
    EXPECT_TRUE(FindButton(information));
    EXPECT_TRUE(Choose(actions.deleteSelected));
    EXPECT_FALSE(FindButton(information)) << "nothing is selected";
    EXPECT_FALSE(Choose(actions.deleteSelected));
}

TEST_F(GxSimulatorViewEditing, PlotsCanBeAdjustedAlone) {
    Select({&right});
    EXPECT_FALSE(Choose(actions.enablePlotAdjustments)) << "there is no plot";
    EXPECT_TRUE(Choose(actions.typePlot) && Choose(actions.swingToTop));
    EXPECT_EQ(view->GetEditedView().space, PlotSpace::World);
    EXPECT_TRUE(Choose(actions.enablePlotAdjustments));
    EXPECT_EQ(view->GetEditedView().space, PlotSpace::Top);

    EXPECT_FALSE(Choose(actions.clearPlotAdjustments)) << "there is none";
    const Matrix4f offset = Matrix4f::CreateTranslation(0.5f, 0, 0.2f);
    // An offset other than the identity is what makes the clear command available. Clearing gives
    // the identity back, and undo must restore exactly this matrix.
    right.FindPlotTransformation(PlotSpace::Top)->Set(offset, false);
    EXPECT_TRUE(Choose(actions.clearPlotAdjustments));
    EXPECT_EQ(right.FindPlotTransformation(PlotSpace::Top)->Get(), Matrix4f());
    EXPECT_TRUE(Choose(actions.undo));
    EXPECT_EQ(right.FindPlotTransformation(PlotSpace::Top)->Get(), offset);

    // A wireframe has no adjustments, so edits apply to the world again. The mode survives the
    // detour, though: back in the plot, choosing the command once more turns it off, hence World
    // and not Top.
    EXPECT_TRUE(Choose(actions.typeWireframe));
    EXPECT_EQ(view->GetEditedView().space, PlotSpace::World);
    EXPECT_TRUE(Choose(actions.typePlot) && Choose(actions.enablePlotAdjustments));
    EXPECT_EQ(view->GetEditedView().space, PlotSpace::World);
}

/// A project with every kind of object.
class GxEditingCommands : public GxSimulatorViewEditing {
protected:
    using Bytes = std::vector<uint8_t>;
    using Steps = std::vector<std::function<void()>>;

    // The base class has already put its two boxes into the project, so the visitor collects them
    // along with the demo objects.
    explicit GxEditingCommands(EditingLevel editingLevel = EditingLevel::Everything)
        : GxSimulatorViewEditing(editingLevel, DemoProjects::CreateCollection(DemoProjects::GetRows())) {
        Selection::ObjectVisitor([this](Object& object) {
            objects.push_back(&object);
        }).VisitProject(*project);
    }

    /// Up to four objects, each with all its parts.
    void SelectSome() {
        const DocumentWriteTransactionLock transaction(project.get());
        // Deselects everything first, so that nothing is left over from the previous attempt.
        Selection::SetVisitor(transaction, false, true).VisitProject(*project);
        Selection::SetVisitor select(transaction, true, true);
        // Draws one to four times: a random number of 7 gives 7 % 4 + 1 = 4. The same object may
        // be drawn twice, so fewer can end up selected.
        for (uint32_t count = random.Next() % 4 + 1; count > 0; --count)
            select.VisitObject(*objects[random.Next() % objects.size()]);
    }
    std::vector<Object*> GetSelected() const {
        std::vector<Object*> selected;
        std::ranges::copy_if(objects, std::back_inserter(selected), &Object::IsSelected);
        return selected;
    }
    Bytes GetBytes() const {
        // Snapshots are compared byte by byte, so the context has to be filled in the same way
        // each time.
        ProjectSerializationContext context(ProjectStream::NewestVersion);
        context.machine = 0;
        const auto bytes = ProjectFileWriter::GetBytes(*project, context);
        return {bytes.begin(), bytes.end()};
    }

    /// So that each command has something to do.
    void PrepareObjects() {
        BodyModelBuilder builder;
        // A single line, as a drawing that has lines to convert.
        builder.GetModel().lines.Add({{0, 0, 0}, {0, 3, 0}});
        auto drawing = std::make_unique<Static>(project.get());
        drawing->body->model.Store(StoredBodyModel::Share(builder.Finish(), project->bodyModelStore.Get()));
        // The list was filled in the constructor, before this drawing existed. Without adding it
        // here, no random selection could contain it.
        objects.push_back(project->objects.Append(std::move(drawing)));
        for (Object* const object : objects)
            object->FindPlotTransformation(PlotSpace::Top)->Set(Matrix4f::CreateTranslation(1, 0, 0), false);
        // The operation below equips what is selected, so the selection has to come first.
        Select(objects);
        Model::Operations::EquipOperation(*project, FilterMode::Selected).AddFilter(Filter(project.get()));
    }

    /// The steps are done in the dialog that opens. False: nothing has changed.
    bool ExpectOneStep(const std::function<void()>& edit, const Steps& steps) {
        DocumentUndo& undo = project->GetUndo();
        // Starts with an empty history, so that CanUndo tells whether the edit itself has added a
        // step.
        undo.Clear();
        if (!steps.empty()) {
            const std::vector<Object*> selected = GetSelected();
            // The steps are handed over before the edit, since they happen inside the dialog that
            // it opens. This first run is cancelled, which must leave nothing to undo.
            Play({Hit(Key::Escape)});
            edit();
            EXPECT_FALSE(undo.CanUndo());
            Play(steps); // It remembers what was typed.
            edit();
            undo.Undo();
            // The trial run may have changed the selection, and the real run needs the one that
            // the caller chose.
            Select(selected);
        }
        undo.Clear();
        // Taken after the trial run, so that input which the dialog now remembers can't pass for a
        // change made by the real run.
        const Bytes before = GetBytes();
        Play(steps);
        edit();
        const Bytes after = GetBytes();
        // The command ran but had no effect on this selection. The caller can try another one.
        if (after == before)
            return false;
        EXPECT_TRUE(Choose(actions.undo));
        // One undo has to use up the whole history; a command that recorded two steps would fail
        // here.
        EXPECT_FALSE(undo.CanUndo());
        EXPECT_TRUE(GetBytes() == before);
        EXPECT_TRUE(Choose(actions.redo));
        EXPECT_TRUE(GetBytes() == after);
        // Leaves the project as it was found, so that the next case can use the same objects.
        EXPECT_TRUE(Choose(actions.undo));
        return true;
    }

    // What a user does in a dialog

    std::function<void()> Hit(Key key) {
        // Like Fill and Click, this returns a function and does nothing yet, because the dialog is
        // not open while the list of steps is built.
        return [this, key] { display->Press(key); };
    }
    std::function<void()> Fill(const Core::Types::String& text) {
        // The text is copied into the function, which runs after the caller's string may be gone.
        return [this, text] { TypeInstead(text.GetView()); };
    }
    std::function<void()> Click(uint32_t id) {
        return [this, id] {
            // Looked up when the step runs, as the button does not exist earlier. The point lies 5
            // pixels inside its corner.
            const Core::Windows::WindowHandle button(Platform::Windows::FindChild(GetLast(), id));
            const auto place = button.ToScreen({5, 5});
            display->Click({place.x, place.y});
        };
    }

    /// Those that `SimulatorViewWindow::EditingLevel` is about.
    const std::vector<UI::Support::ManagedUserAction*> editing = {
        &actions.group,
        &actions.breakGroup,
        &actions.breakOutOfGroup,
        &actions.transform,
        &actions.align,
        &actions.spreadEven,
        &actions.mirror,
        &actions.enablePlotAdjustments,
        &actions.clearPlotAdjustments,
        &actions.mapMaterial,
        &actions.hideDistractingEdges,
        &actions.convertLinesToPipes,
        &actions.editModel,
        &actions.scaleDrawingUnit,
        &actions.unit,
        &actions.circuit,
        &actions.patch,
        &actions.channel,
        &actions.focus,
        &actions.removeFilters,
        &actions.removeGobos,
        &actions.unpatch,
        &actions.duplicate,
        &actions.replace,
        &actions.split,
        &actions.deleteSelected,
    };
    // Without shuffling, the seed is 0 and each run makes the same selections. With it, passing
    // the reported seed again repeats a failure.
    Core::RandomGenerator random{static_cast<uint32_t>(testing::UnitTest::GetInstance()->random_seed())};
    // The project owns these. An edit has to be undone before they are used again, since it may
    // have deleted some of them.
    std::vector<Object*> objects;
};

/// `--gtest_repeat` with `--gtest_shuffle` tries other selections.
TEST_F(GxEditingCommands, AreOneStepOfUndoEach) {
    PrepareObjects();
    // For a universe named "A", this is "A.1".
    const Core::Types::String firstAddress = project->universes.At(0)->name.Get() + U".1";
    const Steps confirm = {Hit(Key::Enter)};
    const Steps clickFirst = {Click(100)};
    const struct {
        UI::Support::ManagedUserAction& action;
        Steps steps{}; ///< in its dialog
    } cases[] = {
        {actions.group},
        {actions.breakGroup},
        {actions.breakOutOfGroup},
        {actions.hideDistractingEdges},
        {actions.convertLinesToPipes},
        {actions.removeFilters},
        {actions.removeGobos},
        {actions.unpatch},
        {actions.split},
        {actions.deleteSelected},
        {actions.duplicate, confirm},
        {actions.transform, {Hit(Key::Tab), Fill(U"1.5"), Hit(Key::Enter)}},
        {actions.align, clickFirst},
        {actions.spreadEven, clickFirst},
        {actions.mirror, confirm},
        {actions.unit, confirm},
        {actions.circuit, confirm},
        {actions.channel, confirm},
        {actions.patch, {Fill(firstAddress), Hit(Key::Enter)}},
        {actions.enablePlotAdjustments}, // From here on, the same on plots.
        {actions.transform, {Hit(Key::Tab), Fill(U"1.5"), Hit(Key::Enter)}},
        {actions.align, clickFirst},
        {actions.spreadEven, clickFirst},
        {actions.clearPlotAdjustments},
    };
    // The adjustments at the end of the table need a plot. The view stays on it for all cases.
    EXPECT_TRUE(Choose(actions.typePlot) && Choose(actions.swingToTop));
    for (const auto& [action, steps] : cases) {
        SCOPED_TRACE(action.id);
        bool hasChanged = false;
        // Stops at the first selection that the command can change. If there is none in 3,000
        // attempts, the expectation after the loop fails and the trace names the action.
        for (int attempt = 0; attempt < 3000 && !hasChanged; ++attempt) {
            SelectSome();
            view->GetCommands().UpdateStates();
            if (!action.enabled)
                continue;
            // May be called three times for one selection, and the action has to be enabled each
            // time.
            const auto choose = [&] { EXPECT_TRUE(Choose(action)); };
            // Enabling the adjustments is not checked for undo. It is chosen exactly once, because
            // a second time would turn it off again for the cases that follow.
            hasChanged =
                &action == &actions.enablePlotAdjustments ? Choose(action) : ExpectOneStep(choose, steps);
        }
        EXPECT_TRUE(hasChanged);
    }

    // This dialog is run directly and not through an action, so it gets a selection of its own.
    Select({objects.front()});
    constexpr uint32_t Remember = 101;
    EXPECT_TRUE(ExpectOneStep([&] { UI::Dialogs::InsertionPointDialog::Run(*view, GetSavedView()); },
                              {Fill(U"2"), Click(Remember), Hit(Key::Enter)}));
}

class GxPresentedProject : public GxEditingCommands {
protected:
    GxPresentedProject() : GxEditingCommands(EditingLevel::Presentation) {}
};

TEST_F(GxPresentedProject, CannotBeEdited) {
    const auto expectAllDisabled = [this] {
        view->GetCommands().UpdateStates();
        // Checks the states alone and dispatches nothing, so the project stays the same
        // throughout.
        for (const UI::Support::ManagedUserAction* const action : editing)
            EXPECT_FALSE(action->enabled) << action->id;
    };
    for (UserAction* const type : {&actions.typeLive, &actions.typePlot}) {
        EXPECT_TRUE(Choose(*type) && Choose(actions.swingToTop));
        for (Object* const object : objects) {
            Select({object});
            expectAllDisabled();
        }
        // Single objects were tried above; these are mixtures of up to four, which could enable
        // commands that need several.
        for (int i = 0; i < 200; ++i) {
            SelectSome();
            expectAllDisabled();
        }
    }
}

} // namespace
