/*
 * Checks how box and table layouts work out the size they ask for and how they share the room they
 * get. A test opens child windows, hands them to a layout with a size and a stretch, calls Place
 * and reads back where the windows went. The expected figures build on margins of 12 pixels and
 * gaps of 6 across a horizontal box and 7 elsewhere, at 96 DPI.
 */
#include "Core/Windows/Controls/PushButton.h"
#include "Core/Windows/TableLayout.h"
#include "Core/Windows/WindowFixture.h"

namespace Core::Windows {

using Platform::Drawing::Rect;

class Layouts : public WindowFixture {
protected:
    WindowHandle AddChild() { return *Open(WindowFlags::Child | WindowFlags::Plain, *window); }
    // Begin destroys the old window system and its windows, so the pointer from the member
    // initialiser has to be replaced before children are added.
    void OpenAt(int dpi) {
        Begin(dpi);
        window = Open();
    }
    static Rect PlaceOf(const WindowHandle& child) { return Platform::Windows::GetPlace(child.GetHandle()); }

    Window* window = Open();
};

TEST_F(Layouts, GiveWhatIsLeftByStretchAndShrinkAlikeWhereRoomIsShort) {
    const WindowHandle a = AddChild();
    const WindowHandle b = AddChild();
    BoxLayout box(Orientation::Vertical);
    box.AddWindow(a, {10, 20}, {1, 1});
    LayoutWindowItem* const second = box.AddWindow(b, {10, 30}, {1, 1});
    EXPECT_EQ(box.GetPreferredSize(*window), (Vector2i{34, 81}));

    // Margins and gap leave 69 of the 100. Equal stretch means equal heights, not equal additions:
    // 34.5 each, rounded to 35, although the items ask for 20 and 30.
    box.Place(*window, {}, {100, 100});
    EXPECT_EQ(PlaceOf(a), (Rect{12, 12, 88, 47}));
    EXPECT_EQ(PlaceOf(b), (Rect{12, 54, 88, 89}));
    // Just 29 pixels are left for the 50 asked for, so both are cut in proportion: 20 * 29 / 50 =
    // 11.6 gives 12, and 30 * 29 / 50 = 17.4 gives 17.
    box.Place(*window, {}, {100, 60});
    EXPECT_EQ(PlaceOf(a).Height(), 12);
    EXPECT_EQ(PlaceOf(b).Height(), 17);

    // An item that needs more than its share is paid for by the others.
    second->preferredSize.y = 50;
    // Even shares of 80 would be 40 each; the second needs 50, which leaves 30.
    box.Place(*window, {}, {100, 31 + 80});
    EXPECT_EQ(PlaceOf(a).Height(), 30);
    EXPECT_EQ(PlaceOf(b).Height(), 50);
}

TEST_F(Layouts, HiddenItemsTakeNeitherRoomNorSpacing) {
    const WindowHandle a = AddChild();
    const WindowHandle b = AddChild();
    BoxLayout box(Orientation::Horizontal);
    box.AddWindow(a, {20, 10}, {0, 0});
    BoxLayout* const inner = box.AddBoxLayout(Orientation::Horizontal);
    inner->stretch = {0, 0};
    LayoutItem* const item = inner->AddWindow(b, {30, 10}, {0, 0});
    EXPECT_EQ(box.GetPreferredSize(*window).x, 24 + 20 + 6 + 30);
    inner->SetHidden(true);
    EXPECT_FALSE(b.IsShown());
    EXPECT_EQ(box.GetPreferredSize(*window).x, 24 + 20);
    inner->SetHidden(false);
    EXPECT_TRUE(b.IsShown());
    item->SetHidden(true); // the box around it stays, and cancels its gap
    EXPECT_EQ(box.GetPreferredSize(*window).x, 24 + 20);
}

TEST_F(Layouts, SpacersPushButtonsApart) {
    auto* const first = Controls::PushButton::Create(*window, U"First", 1);
    auto* const second = Controls::PushButton::Create(*window, U"A longer caption than the other", 2);
    const Vector2i sizes[] = {first->GetPreferredSize(), second->GetPreferredSize()};
    EXPECT_EQ(sizes[0].x, 75);
    EXPECT_GT(sizes[1].x, 150);
    BoxLayout box(Orientation::Horizontal);
    box.AddWindow(*first, sizes[0], {0, 0});
    box.AddSpacer({}, {1, 1});
    // LayoutLimitHeight keeps the second button at its own height, centred in the 51 pixels
    // between the margins; the first, without it, fills them.
    box.AddWindow(*second, sizes[1], {0, 0}, LayoutLimitHeight);
    box.Place(*window, {}, {500, 24 + 51});
    EXPECT_EQ(PlaceOf(*first), (Rect{12, 12, 12 + 75, 12 + 51}));
    EXPECT_EQ(PlaceOf(*second).left, 500 - 12 - sizes[1].x);
    EXPECT_EQ(PlaceOf(*second).top, 12 + (51 - sizes[1].y) / 2);
    EXPECT_EQ(PlaceOf(*second).Height(), sizes[1].y);
}

/// What a layout asks for is what its items need, so nothing is cut.
TEST_F(Layouts, AskForEnoughAtEveryScale) {
    for (const int dpi : {96, 120, 144, 192}) {
        OpenAt(dpi);
        std::vector<WindowHandle> children;
        BoxLayout box(Orientation::Vertical);
        TableLayout* const table = box.AddTableLayout(2, 10);
        for (uint32_t row = 0; row < 10; ++row) {
            children.push_back(AddChild());
            // One window per row, in alternating columns, so the list of children runs from top to
            // bottom.
            table->SetWindow(children.back(), {80, 24}, {0, 0}, row % 2, row);
        }
        for (int row = 0; row < 10; ++row) {
            children.push_back(AddChild());
            box.AddWindow(children.back(), {80, 24}, {1, 0});
        }
        box.Place(*window, {}, box.GetPreferredSize(*window));
        int bottom = 0;
        for (const WindowHandle& child : children) {
            EXPECT_EQ(PlaceOf(child).Height(), 24 * dpi / 96);
            // Integer division rounds the expected gap down: at 120 DPI, 7 * 120 / 96 is 8. The
            // first child is measured from 0 and passes through the margin above it.
            EXPECT_GE(PlaceOf(child).top, bottom + 7 * dpi / 96);
            bottom = PlaceOf(child).bottom;
        }
    }
}

TEST_F(Layouts, TableColumnsLineUpAndWidenForWideCells) {
    const WindowHandle label = AddChild();
    const WindowHandle field = AddChild();
    const WindowHandle wide = AddChild();
    TableLayout table(2, 2);
    table.SetWindow(label, {40, 10}, {0, 0}, 0, 0);
    table.SetWindow(field, {50, 20}, {1, 0}, 1, 0);
    // The columns alone must cover the 200 of the spanning cell, and the gap comes on top, so it
    // is placed 207 wide. The first column keeps its 40; the second, which may stretch, grows from
    // 50 to 160.
    table.SetWindow(wide, {200, 10}, {1, 1}, 0, 1)->columnSpan = 2;
    EXPECT_EQ(table.GetPreferredSize(*window), (Vector2i{24 + 7 + 200, 24 + 7 + 30}));

    table.Place(*window, {}, {24 + 7 + 200, 24 + 7 + 30 + 5});
    EXPECT_EQ(PlaceOf(label), (Rect{12, 12, 52, 32}));
    EXPECT_EQ(PlaceOf(field), (Rect{59, 12, 59 + 160, 32}));
    EXPECT_EQ(PlaceOf(wide), (Rect{12, 39, 12 + 207, 39 + 15}));

    table.Place(*window, {}, {115, 30}); // half of what it needs: the margins stay, the rest shrinks
    EXPECT_EQ(PlaceOf(label).Width(), 19);
    EXPECT_EQ(PlaceOf(label).left, 12);
}

} // namespace Core::Windows
