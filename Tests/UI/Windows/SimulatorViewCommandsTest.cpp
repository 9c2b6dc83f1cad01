/*
 * Runs the commands of the simulator view and checks what they do to the selection, the view's
 * settings and the camera. A test changes the model directly, settles, and then calls Choose,
 * which dispatches an action if it is enabled and settles again. The menu bar is there because it
 * asks for the actions' states, so that enabled and checked follow the model. The helpers that add
 * objects place them far apart, so that nothing is taken for connected by accident.
 */
#include "Core/Phrases.h"
#include "ExpectNear.h"
#include "Model/Base/Cameras/CameraPosition.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/Trusses/Truss.h"
#include "SimulatorViewFixture.h"
#include "UI/Support/Commands/MainMenu.h"

#include <numbers>

using namespace Model::Base;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Core::Windows::UserAction;
using UI::Support::MainMenu;

namespace {

/// The main window has its menu bar, which asks for the states of the actions.
class GxSimulatorViewCommands : public GxSimulatorView {
protected:
    GxSimulatorViewCommands() {
        Core::SetPhraseSource([](const auto&, const auto& key) { return key; });
        // The titles come from the phrases, so their source is set before the menu is made.
        menu = std::make_unique<MainMenu>(actions);
        Core::Windows::GetWindowObject(top)->SetMenu(menu.get());
        Settle();
    }
    ~GxSimulatorViewCommands() override {
        // The window belongs to the base class and is still there when the menu is destroyed, so
        // it has to let go of it first.
        Core::Windows::GetWindowObject(top)->SetMenu(nullptr);
        Core::SetPhraseSource(nullptr);
    }

    /// False: it is disabled.
    bool Choose(UserAction& action) {
        // The enabled state dates from the last Settle, so after a direct change to the model it
        // may be out of date. The comma runs Settle after a successful dispatch and still gives
        // true, which makes the states current for the next check.
        return action.enabled && Core::Windows::DispatchUserAction(*view, action) && (Settle(), true);
    }

    template <typename T>
    T& Add(std::unique_ptr<T> object) {
        // The reference is taken before the pointer is moved away. The project owns the object
        // from then on.
        T& added = *object;
        added.SetTransformation(Matrix4f::CreateTranslation(0, 100 * ++count, 0), false); // Nothing is near.
        project->objects.Append(std::move(object));
        return added;
    }
    LightingFixture& AddLamp() {
        LightingFixture& lamp =
            Add(LightingFixture::Create(project.get(), LightingFixture::FixtureTypes::Conventional));
        // A new identifier for each lamp makes it a type of its own, so two lamps are alike in
        // type only if a test copies the identifier.
        lamp.libraryIdentifier = Core::Types::Uuid::Create();
        return lamp;
    }
    Measure& AddCable(const Core::Types::String& type) {
        Measure& cable = Add(std::make_unique<Measure>(project.get(), Measure::MeasureType::Cable));
        cable.cableType.Set(type, false);
        return cable;
    }
    Truss& AddTruss(float x) {
        Truss& truss = Add(std::make_unique<Truss>(project.get()));
        truss.type.Set(TrussShape::Type::FourChords, false);
        truss.sectionLength.Set(3, false);
        // This replaces the place given by Add. Sections are 3 long, so trusses at x = 0 and x = 3
        // meet end to end, at a height where Add puts nothing.
        truss.SetTransformation(Matrix4f::CreateTranslation(x, -50, 0), false);
        return truss;
    }

    /// This one alone.
    void Select(Object& object) {
        {
            // The inner block ends the transaction before Settle lets the view and the menu react
            // to the new selection.
            const DocumentWriteTransactionLock transaction(project.get());
            // The visitor goes through the other objects too, as they have to lose their selection
            // in the same transaction.
            Selection::ObjectVisitor([&](Object& other) {
                other.SetSelected(transaction, &other == &object, false);
            }).VisitProject(*project);
        }
        Settle();
    }
    std::vector<const Object*> GetSelection() const {
        std::vector<const Object*> selected;
        Selection::ObjectVisitor([&](Object& object) { selected.push_back(&object); }, FilterMode::Selected)
            .VisitProject(*project);
        return selected;
    }

    std::unique_ptr<MainMenu> menu;
    float count = 0;
};

TEST_F(GxSimulatorViewCommands, SelectWhatIsAlike) {
    LightingFixture& lamp = AddLamp();
    LightingFixture& onLayer = AddLamp();
    lamp.layer.Set(&layer, false);
    onLayer.layer.Set(&layer, false);
    // This object serves below as the one with nothing in common, so it must not be on a layer.
    right.layer.Set(nullptr, false);
    LightingFixture& atPlace = AddLamp();
    lamp.location.Set(U"Bridge", false);
    atPlace.location.Set(U"Bridge", false);
    LightingFixture& ofType = AddLamp();
    // The two lamps share their type from here on, and no other lamp has it.
    ofType.libraryIdentifier = lamp.libraryIdentifier;
    LightingFixture& inGroup = AddLamp();
    FixtureGroup& group = *project->fixtureGroups.Append(std::make_unique<FixtureGroup>(project.get()));
    for (LightingFixture* const fixture : {&lamp, &inGroup})
        group.entries.Append(std::make_unique<FixtureGroup::FixtureEntry>(project.get(), fixture));
    Static& block = Add(std::make_unique<Static>(project.get()));
    left.drawingBlockName.Set(U"Door", false);
    block.drawingBlockName.Set(U"Door", false);
    MotionFixture& hoist = Add(std::make_unique<MotionFixture>(project.get()));
    onLayer.motionFixture.Set(&hoist, false);
    Truss& truss = AddTruss(0);
    Truss& joined = AddTruss(3);
    LightingFixture& hanging = AddLamp();
    // The lamp is 0.3 below the truss at x = 0, close enough to count as hanging on it.
    hanging.SetTransformation(Matrix4f::CreateTranslation(0, -50.3f, 0), false);
    Measure& cable = AddCable(U"Socapex");
    Measure& sameCable = AddCable(U"Socapex");
    // A cable of another type, which must stay out of the selection.
    AddCable(U"Cat 6");

    // For each action, the object to select first and the one that has to join it. The objects
    // above are made so that a pair shares what its action looks for and the rest don't.
    const struct {
        UserAction& action;
        Object& selected;
        const Object& alike;
    } cases[] = {
        {actions.selectAllByLayer, lamp, onLayer},
        {actions.selectAllByLocation, lamp, atPlace},
        {actions.selectAllByModel, left, right},
        {actions.selectAllByDrawingBlockName, left, block},
        {actions.selectAllMotionControlled, hoist, onLayer},
        {actions.selectAllConnectedTruss, truss, joined},
        {actions.selectAllFixturesOnTruss, truss, hanging},
        {actions.selectAllByFixtureType, lamp, ofType},
        {actions.selectAllByFixtureGroup, lamp, inGroup},
        {actions.selectAllByCableType, cable, sameCable},
    };
    for (const auto& [action, selected, alike] : cases) {
        Select(selected);
        EXPECT_TRUE(Choose(action)) << action.title.ToStdString();
        // Nothing but the pair and the parts they own may be selected. The check of alike follows
        // separately, since this loop would also pass if the selection hadn't grown.
        for (const Object* const object : GetSelection())
            EXPECT_TRUE(object == &selected || object == &alike || object->GetOwner() == &selected ||
                        object->GetOwner() == &alike)
                << action.title.ToStdString();
        EXPECT_TRUE(alike.IsSelected()) << action.title.ToStdString();
        Select(right); // has nothing of all this but its model
        // The addresses are compared to single out the action for models, as this object shares
        // its model with the left one. The other nine must be disabled.
        EXPECT_EQ(Choose(action), &action == &actions.selectAllByModel) << action.title.ToStdString();
    }

    Select(lamp);
    // The lamp still has the same type, but an object that the view leaves out isn't selected with
    // the others.
    ofType.SetHidden(true, false); // The view doesn't show it.
    EXPECT_TRUE(Choose(actions.selectAllByFixtureType));
    EXPECT_FALSE(ofType.IsSelected());

    const std::pair<UserAction&, int> labels[] = {{actions.selectOnlyFrontAnnotations, 0},
                                                  {actions.selectOnlyCentreAnnotations, 1},
                                                  {actions.selectOnlyTailAnnotations, 2}};
    EXPECT_FALSE(Choose(actions.selectOnlyFrontAnnotations)) << "only plots have labels";
    // The three actions for labels become available with this type of view.
    EXPECT_TRUE(Choose(actions.typePlot));
    for (const auto& [action, index] : labels) {
        Select(lamp);
        EXPECT_TRUE(Choose(action));
        // The label takes the place of its lamp in the selection: the lamp itself is no longer
        // selected.
        EXPECT_EQ(GetSelection(), std::vector<const Object*>{lamp.annotations[index].Get()}) << index;
    }
    EXPECT_TRUE(Choose(actions.deselect));
    EXPECT_EQ(GetSelection().size(), 0u);
    // With nothing selected, the action is disabled.
    EXPECT_FALSE(Choose(actions.deselect));
}

TEST_F(GxSimulatorViewCommands, SwitchTheView) {
    SimulatorView& saved = GetSavedView();
    using Types = SimulatorView::Types;
    const std::pair<UserAction&, Types> types[] = {{actions.typePlot, Types::Plot},
                                                   {actions.typeCustom, Types::Custom},
                                                   {actions.typeLive, Types::Live},
                                                   {actions.typeWireframe, Types::Wireframe}};
    for (const auto& [action, type] : types) {
        EXPECT_TRUE(Choose(action));
        EXPECT_EQ(saved.type.Get(), type);
        // Exactly one of the four actions is checked at a time, the one for the current type.
        for (const auto& [other, otherType] : types)
            EXPECT_EQ(other.checked, otherType == type);
    }
    const std::pair<UserAction&, DocumentProperty<bool>&> toggles[] = {
        {actions.grid, saved.grid},
        {actions.widgets, saved.widgets},
        {actions.hiddenObjects, saved.hiddenObjects},
        {actions.fixtureInformation, saved.fixtureInformation},
        {actions.selectionNavigator, saved.selectionNavigator},
        {actions.viewNavigator, saved.viewNavigator}};
    // The check mark follows the property, whichever value it starts with. Each action is chosen
    // once, so both must have turned into their opposite.
    for (const auto& [action, property] : toggles) {
        const bool before = property.Get();
        EXPECT_EQ(action.checked, before);
        EXPECT_TRUE(Choose(action));
        EXPECT_TRUE(property.Get() != before && action.checked != before) << action.title.ToStdString();
    }
    // The loop over the types has ended with Wireframe, so this holds for that type. Fixture
    // information could be switched there, but not in a plot.
    EXPECT_FALSE(actions.projectInformation.enabled);
    EXPECT_TRUE(Choose(actions.typePlot));
    EXPECT_FALSE(actions.fixtureInformation.enabled);
}

TEST_F(GxSimulatorViewCommands, MoveTheCamera) {
    Camera& camera = *GetSavedView().camera.Get();
    // Kept because position 0 leads back to it as long as nothing has been stored.
    const Matrix4f first = camera.GetTransformation();
    EXPECT_TRUE(Choose(actions.swingToTop) && camera.IsTopView());
    EXPECT_TRUE(Choose(actions.swingToFront) && camera.IsFrontView());
    EXPECT_TRUE(Choose(actions.swingToSection) && camera.IsSideView());
    EXPECT_TRUE(Choose(actions.swingToFront));

    // There is nothing selected yet that could be focused.
    EXPECT_FALSE(actions.focusSelection.enabled);
    Select(right);
    EXPECT_TRUE(Choose(actions.focusSelection));
    // The camera turns to the middle of what it is to show: x = 1.5 for this object alone and 0
    // for everything together.
    ExpectNear(camera.GetFocusPoint(), {1.5f, 0, 0}, 1e-3f);
    EXPECT_TRUE(Choose(actions.focusAll));
    ExpectNear(camera.GetFocusPoint(), {0, 0, 0}, 1e-3f);

    // Positions
    const Matrix4f place = camera.GetTransformation();
    const float distance = camera.focalDistance;
    const auto leadsTo = [&](size_t position, const Matrix4f& wanted, float wantedDistance) {
        // The camera is moved away first, so that a recall which does nothing can't pass. Both the
        // transformation and the distance have to come back.
        camera.LookAt({4, 5, 6}, {});
        return Choose(actions.recallPosition[position]) && camera.GetTransformation() == wanted &&
               camera.focalDistance == wantedDistance;
    };
    EXPECT_TRUE(leadsTo(0, first, 10)) << "none is stored";
    // The other positions can't be recalled until they exist.
    EXPECT_FALSE(Choose(actions.recallPosition[1]));
    // The attempts above have moved the camera, so it is put back before its position is stored.
    camera.SetTransformation(place, false);
    camera.focalDistance = distance;
    // Storing at index 3 of an empty list makes four entries, 0 to 3. They are a single step for
    // undo, which empties the list, and redo brings back all four.
    EXPECT_TRUE(Choose(actions.storePosition[3]));
    project->GetUndo().Undo();
    EXPECT_TRUE(project->cameraPositions.IsEmpty());
    project->GetUndo().Redo();
    EXPECT_EQ(project->cameraPositions.GetCount(), 4u);
    EXPECT_TRUE(leadsTo(3, place, distance));
    // The entries that were filled in hold the camera's first position with its distance of 10,
    // not the stored one.
    EXPECT_TRUE(leadsTo(0, first, 10) && leadsTo(2, first, 10)) << "made on the way";
    // Index 4 is just past the last entry.
    EXPECT_FALSE(Choose(actions.recallPosition[4]));
}

TEST_F(GxSimulatorViewCommands, ATurnedObjectHasItsOwnPlane) {
    Camera& camera = *GetSavedView().camera.Get();
    constexpr float Degree = std::numbers::pi_v<float> / 180;
    // After a turn of 30 degrees the object faces none of the directions of the top, front or side
    // view.
    right.SetTransformation(Matrix4f::CreateRotationY(30 * Degree), false);
    Select(right);
    EXPECT_TRUE(Choose(actions.swingToSelection));
    const Matrix4f place = camera.GetTransformation();
    // The camera takes over the object's third axis and keeps its own second axis upright.
    ExpectNear(place.GetAxis(2), right.GetTransformation().GetAxis(2), 1e-5f);
    ExpectNear(place.GetAxis(1), {0, 1, 0}, 1e-5f);

    // A frame is run first, so that the picture's state takes the camera's last change into
    // account.
    const auto hasGrid = [this] {
        RunFrames();
        return view->PreparePicture().state.grid;
    };
    EXPECT_TRUE(hasGrid());
    // Half a degree off still counts as the same plane, but two degrees don't.
    camera.SetTransformation(Matrix4f::CreateRotationY(0.5f * Degree) * place, false);
    EXPECT_TRUE(hasGrid());
    camera.SetTransformation(Matrix4f::CreateRotationY(2 * Degree) * place, false);
    Settle();
    EXPECT_FALSE(hasGrid());
    // Going back to the exact place doesn't bring the grid back: once the camera has left the
    // plane, the command has to be chosen again.
    camera.SetTransformation(place, false);
    EXPECT_FALSE(hasGrid());

    Matrix4f mirrored;
    mirrored.m[0] = -1;
    // Half a turn about the z axis puts the object upside down, and the other case is a
    // reflection. The camera must follow neither: it stays upright, and its determinant stays
    // positive.
    for (const Matrix4f& turn : {Matrix4f::CreateRotation({0, 0, 1}, 180 * Degree), mirrored}) {
        right.SetTransformation(turn, false);
        EXPECT_TRUE(Choose(actions.swingToSelection));
        ExpectNear(camera.GetTransformation().GetAxis(1), {0, 1, 0}, 1e-5f);
        EXPECT_GT(camera.GetTransformation().Determinant(), 0);
    }

    {
        // The left object joins the one that is already selected, so there are two planes to
        // choose from.
        const DocumentWriteTransactionLock transaction(project.get());
        left.SetSelected(transaction, true, false);
    }
    Settle();
    EXPECT_FALSE(actions.swingToSelection.enabled) << "which of both?";
}

} // namespace
