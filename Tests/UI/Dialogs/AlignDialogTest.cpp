/*
 * Clicks the buttons of the dialogs for aligning and spreading in a plot from above, from the
 * front and from the side, and compares where the boxes end up. The click is queued before the
 * dialog runs, the places are checked once it has returned, and undoing that one step gives the
 * next case the same start.
 */
#include "UI/Dialogs/AlignDialog.h"

#include "UI/Dialogs/EditingFixture.h"
#include "UI/Dialogs/SpreadEvenDialog.h"

namespace {

class ArrangingDialogs : public EditingFixture {
protected:
    template <typename Dialog>
    void Click(SimulatorView& view, uint32_t id) {
        Play({[this, id] {
            const auto place = FindButton(id).ToScreen({1, 1}); // Without caption and picture it is small.
            display->Click({place.x, place.y});
        }});
        Dialog::Run({}, {view, {}});
    }
};

TEST_F(ArrangingDialogs, AlignAsTheViewShowsIt) {
    AddBox({1, 2, 3});
    AddBox({4, 5, 6}, {3, 3, 3});
    const std::vector<Vector3f> before = GetPlaces();
    enum : uint32_t { Left = 100, Centre, Right, Top, Middle, Bottom };
    // In x the boxes reach from 0.5 to 1.5 and from 2.5 to 5.5. Left therefore puts the big one at
    // 0.5 + 1.5 = 2, and Centre puts both in the middle of the whole, (0.5 + 5.5) / 2 = 3. Seen
    // from above, Top is the side of the lower z.
    const struct {
        SimulatorView& view;
        uint32_t button;
        std::vector<Vector3f> after;
    } cases[] = {
        {top, Left, {{1, 2, 3}, {2, 5, 6}}},     {top, Top, {{1, 2, 3}, {4, 5, 4}}},
        {top, Bottom, {{1, 2, 7}, {4, 5, 6}}},   {front, Right, {{5, 2, 3}, {4, 5, 6}}},
        {front, Centre, {{3, 2, 3}, {3, 5, 6}}}, {front, Top, {{1, 6, 3}, {4, 5, 6}}},
        {front, Bottom, {{1, 2, 3}, {4, 3, 6}}}, {side, Left, {{1, 2, 3}, {4, 5, 4}}},
        {side, Middle, {{1, 4, 3}, {4, 4, 6}}},  {side, Top, {{1, 6, 3}, {4, 5, 6}}},
    };
    for (const auto& [view, button, after] : cases) {
        SCOPED_TRACE(button);
        Click<UI::Dialogs::AlignDialog>(view, button);
        ExpectPlaces(after);
        ExpectUndoTo(before);
    }
    Click<UI::Dialogs::AlignDialog>(side, 2); // Cancel
    EXPECT_FALSE(project->GetUndo().CanUndo());
}

TEST_F(ArrangingDialogs, SpreadAsTheViewShowsIt) {
    AddBox({0, 0, 0});
    AddBox({1, 1, 1});
    AddBox({4, 4, 4});
    const std::vector<Vector3f> before = GetPlaces();
    // The gaps between the boxes are 0 and 2. With the middle one at 2 instead of 1 both are 1,
    // and the outer boxes stay.
    const struct {
        SimulatorView& view;
        Vector3f vertical;
        Vector3f horizontal;
    } cases[] = {{top, {1, 1, 2}, {2, 1, 1}}, {front, {1, 2, 1}, {2, 1, 1}}, {side, {1, 2, 1}, {1, 1, 2}}};
    for (const auto& [view, vertical, horizontal] : cases) {
        Click<UI::Dialogs::SpreadEvenDialog>(view, 100);
        ExpectPlaces({before[0], vertical, before[2]});
        ExpectUndoTo(before);
        Click<UI::Dialogs::SpreadEvenDialog>(view, 103);
        ExpectPlaces({before[0], horizontal, before[2]});
        ExpectUndoTo(before);
    }
}

} // namespace
