/*
 * Checks how far a scroll view lets its content move, when its bars appear and how its thumb drags
 * the content. The view shows 200 by 100 pixels. Tests resize the content, turn the wheel or drag,
 * then read the content's top, which is 0 at the start and negative once scrolled.
 */
#include "UI/Support/Widgets/GxUiScrollView.h"

#include "UI/Support/WidgetFixture.h"

#include <cmath>

using namespace UI::Support;
using Core::Types::MakeRef;

namespace {

class GxScrollView : public WidgetFixture {
protected:
    GxScrollView() : parent(MakeRef<GxUiWindow>(*space)), view(MakeRef<GxUiScrollView>(*parent)) {
        parent->SetBounds(Place(0, 0, 400, 300));
        view->SetBounds(Place(0, 0, 200, 100));
    }

    // Keeps the scrolled position, so any correction after a change of size has to come from the
    // view.
    void Resize(int width, int height) {
        const Rectangle& old = view->GetContent().GetBounds();
        view->GetContent().SetBounds(Place(old.left, old.top, width, height));
    }
    void Turn(float notches) {
        // The view takes the wheel even when its content fits and nothing can move.
        EXPECT_TRUE(space->HandleMouse(MouseKind::Wheel, {5, 5}, {2 * notches, 2 * notches}, 0));
    }
    int GetTop() const { return view->GetContent().GetBounds().top; }
    int GetViewportWidth() const { return view->GetContent().GetParent()->GetWidth(); }
    int GetViewportHeight() const { return view->GetContent().GetParent()->GetHeight(); }

    Ref<GxUiWindow> parent;
    Ref<GxUiScrollView> view;
};

TEST_F(GxScrollView, StaysWithinItsContent) {
    for (const int height : {50, 100, 100, 150, 400, 50, 400}) {
        Resize(100, height);
        // Content of 150 pixels in a view of 100 can go up to -50; content that fits stays at 0.
        const int lowest = std::min(100 - height, 0);
        for (const float notches : {-1.0f, 1.0f, 1.0f, -100.0f, -1.0f, 100.0f, -2.0f}) {
            Turn(notches);
            EXPECT_LE(GetTop(), 0);
            EXPECT_GE(GetTop(), lowest);
        }
        // The last turn starts from 0 and goes two notches of 20 pixels each, unless the end comes
        // sooner.
        EXPECT_EQ(GetTop(), std::max(lowest, -40));
    }
    Turn(-100);
    // At -300 the shorter content would leave the view empty, so it is pulled back to 100 - 200.
    Resize(100, 200);
    EXPECT_EQ(GetTop(), -100); // still at its end
}

TEST_F(GxScrollView, ShowsBarsThatAreNeeded) {
    struct Case {
        int width, height;
        int viewportWidth, viewportHeight;
    };
    constexpr int Bar = 14;
    // The cases share one view, so bars from the case before must also go away again. In the
    // fourth, 101 rows need a vertical bar, which leaves 186 columns for 187.
    for (const auto& [width, height, viewportWidth, viewportHeight] : {
             Case{200, 100, 200, 100},
             Case{186, 101, 200 - Bar, 100},
             Case{201, 86, 200, 100 - Bar},
             Case{187, 101, 200 - Bar, 100 - Bar}, // the first bar makes the second one necessary
             Case{201, 87, 200 - Bar, 100 - Bar},
         }) {
        Resize(width, height);
        EXPECT_EQ(GetViewportWidth(), viewportWidth) << width << " " << height;
        EXPECT_EQ(GetViewportHeight(), viewportHeight) << width << " " << height;
    }
    // The content is still 201 by 87. A height of 50 is too low for it and adds the width of a
    // vertical bar; 87 is just enough.
    EXPECT_EQ(view->GetRequiredWidth(50), 201 + Bar);
    EXPECT_EQ(view->GetRequiredWidth(87), 201);
}

TEST_F(GxScrollView, FollowsItsThumb) {
    Resize(100, 400); // the thumb has a quarter of 100 pixels
    PressAt({193, 10});
    // The thumb can travel 75 pixels while the content travels 300, so 25 pixels of the mouse are
    // 100 of the content.
    PointAt({193, 10 + 25});
    EXPECT_EQ(GetTop(), -100);
    PointAt({193, 10 + 500});
    Release();
    EXPECT_EQ(GetTop(), -300);
    // The thumb now lies at the bottom, from 75 to 100.
    PressAt({193, 10}); // beside the thumb
    PointAt({193, 30});
    Release();
    EXPECT_EQ(GetTop(), -300);
}

} // namespace
