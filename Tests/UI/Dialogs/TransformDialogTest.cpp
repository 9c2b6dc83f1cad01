/*
 * Moves and turns boxes through the dialog and compares their places after each run. Where a run
 * changes something, ExpectUndoTo brings the old places back, so the next run starts from a known
 * state.
 */
#include "UI/Dialogs/TransformDialog.h"

#include "UI/Dialogs/EditingFixture.h"

namespace {

class TransformDialogs : public EditingFixture {
protected:
    void Run(SimulatorView& view, const Vector3f& pivot, std::vector<std::function<void()>> steps) {
        Play(std::move(steps));
        UI::Dialogs::TransformDialog::Run({}, {view, {}}, pivot);
    }
};

TEST_F(TransformDialogs, TurnClockwiseInAlignedViews) {
    Static& box = AddBox({});
    // A quarter turn clockwise takes a box from the right of the view to below its middle: in the
    // top view from +x to +z.
    const struct {
        SimulatorView& view;
        Vector3f right;
        Vector3f down;
    } cases[] = {{top, {1, 0, 0}, {0, 0, 1}}, {front, {1, 0, 0}, {0, -1, 0}}, {side, {0, 0, 1}, {0, -1, 0}}};
    for (const auto& [view, right, down] : cases) {
        box.SetTransformation(Matrix4f::CreateTranslation(right), false);
        Run(view, {}, {Fill(nullptr), Fill(U"0"), Fill(U"0"), Fill(U"0"), Fill(U"90"), Hit(Key::Enter)});
        ExpectPlaces({down});
        ExpectUndoTo({right});
    }
}

TEST_F(TransformDialogs, MoveByAWayOrToAPlace) {
    AddBox({1, 0, 0});
    AddBox({5, 0, 0});
    const std::vector<Vector3f> before = GetPlaces();
    const auto expectNothingToDo = [] { EXPECT_FALSE(FindButton(1).IsEnabled()); };

    // The way comes before the turn about the pivot.
    Run(top, {3, 0, 0},
        {expectNothingToDo, Fill(nullptr), Fill(U"1"), Fill(nullptr), Fill(nullptr), Fill(U"90"),
         Hit(Key::Enter)});
    // The way takes x from 1 and 5 to 2 and 6, which is -1 and 3 from the pivot; the turn makes
    // that z.
    ExpectPlaces({{3, 0, -1}, {3, 0, 3}});
    ExpectUndoTo(before);

    Run(top, {}, {Hit(Key::Down), Fill(nullptr), Fill(U"10"), Fill(U"2"), Hit(Key::Enter)});
    // The middle of the boxes, x = 3, goes to 10, so both move by 7 and keep their distance.
    ExpectPlaces({{8, 2, 0}, {12, 2, 0}});
    ExpectUndoTo(before);

    // The project remembers the mode, and the way and the angle of the other one.
    Run(top, {3, 0, 0}, {Hit(Key::Up), Hit(Key::Enter)});
    ExpectPlaces({{3, 0, -1}, {3, 0, 3}});
    ExpectUndoTo(before);

    Run(top, {}, {Fill(nullptr), Fill(U"7"), Hit(Key::Escape)});
    ExpectPlaces(before);
    EXPECT_FALSE(project->GetUndo().CanUndo());
}

} // namespace
