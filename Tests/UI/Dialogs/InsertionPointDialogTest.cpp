/*
 * Moves the insertion point from above and from the front, and checks that the selected box
 * follows it, unless the dialog is cancelled.
 */
#include "UI/Dialogs/InsertionPointDialog.h"

#include "UI/Dialogs/EditingFixture.h"

namespace {

using UI::Dialogs::InsertionPointDialog;
using InsertionPointDialogs = EditingFixture;

TEST_F(InsertionPointDialogs, TakeTheSelectionAlong) {
    AddBox({1, 1, 1});
    Play({Fill(U"2"), Hit(Key::Enter)}); // From above, only the height can be typed.
    EXPECT_TRUE(InsertionPointDialog::Run({}, top));
    ExpectPlaces({{1, 3, 1}});
    // Confirming the 2 that is already set moves nothing, as the box follows the change and not
    // the value.
    Play({Hit(Key::Enter)});
    EXPECT_TRUE(InsertionPointDialog::Run({}, top));
    ExpectPlaces({{1, 3, 1}});

    front.type.Store(SimulatorView::Types::Live); // with perspective
    // After the space, the 4 moves the box but isn't kept as the offset. The second round
    // therefore adds 4 again, from 5 to 9.
    for (const float z : {5.0f, 9.0f}) {
        Play({Fill(U"0"), Fill(nullptr), Fill(U"4"), [this] { display->Type(U" "); }, Hit(Key::Enter)});
        EXPECT_TRUE(InsertionPointDialog::Run({}, front));
        ExpectPlaces({{1, 3, z}});
    }
    EXPECT_EQ(project->insertionPointOffset.Get(), Vector3f(0, 2, 0));

    Play({Fill(U"7"), Hit(Key::Escape)});
    EXPECT_FALSE(InsertionPointDialog::Run({}, front));
    ExpectPlaces({{1, 3, 9}});
}

} // namespace
