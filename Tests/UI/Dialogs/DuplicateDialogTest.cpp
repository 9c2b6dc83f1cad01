/*
 * Duplicates a box with values that are cancelled, refused and confirmed, and then runs the dialog
 * from the front to see which values it offers again.
 */
#include "UI/Dialogs/DuplicateDialog.h"

#include "UI/Dialogs/EditingFixture.h"

namespace {

using DuplicateDialogs = EditingFixture;

TEST_F(DuplicateDialogs, OfferTheLastConfirmedValues) {
    AddBox({1, 0, 0});
    const auto run = [this](const SimulatorView& view, std::vector<std::function<void()>> steps) {
        Play(std::move(steps));
        UI::Dialogs::DuplicateDialog::Run({}, view, {});
    };
    run(top, {Fill(U"3"), Fill(U"7"), Hit(Key::Escape)});
    ExpectPlaces({{1, 0, 0}});
    EXPECT_FALSE(project->GetUndo().CanUndo());

    run(top, {Fill(U"10001"), [this] {
                  EXPECT_FALSE(FindButton(1).IsEnabled());
                  display->Press(Key::Escape);
              }});
    run(top, {Fill(U"2"), Fill(U"-10"), Fill(U"2"), Fill(nullptr), Fill(U"90"), Hit(Key::Enter)});
    // Copy n is the box turned by n times 90 degrees about the origin, then moved by n times (-10,
    // 2, 0). Turned twice, (1, 0, 0) is (-1, 0, 0), which gives (-21, 4, 0).
    ExpectPlaces({{1, 0, 0}, {-10, 2, 1}, {-21, 4, 0}});

    // The copies are selected now. From the front, nothing can be turned about Y.
    run(front, {Fill(U"1"), Hit(Key::Enter)});
    // Just the count was typed. The offset (-10, 2, 0) comes from the run before and is added to
    // both selected copies, without the turn.
    ExpectPlaces({{1, 0, 0}, {-10, 2, 1}, {-21, 4, 0}, {-20, 4, 1}, {-31, 6, 0}});
    project->GetUndo().Undo();
    ExpectPlaces({{1, 0, 0}, {-10, 2, 1}, {-21, 4, 0}});
    ExpectUndoTo({{1, 0, 0}});
}

} // namespace
