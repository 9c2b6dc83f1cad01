/*
 * Checks when the widget window draws, how its picture follows its size, and how the pointer,
 * keys, focus and drags reach its widgets. The tests send input through the fixture and then look
 * at small widgets of their own, at the count of rendered frames or at pixels read back from the
 * device. Frames run on request, so a drawing too many or too few shows as a wrong count.
 */
#include "UI/Windows/GxUiSpaceWindow.h"

#include "Core/Windows/DragAndDrop.h"
#include "UI/Support/WidgetFixture.h"
#include "UI/Support/Widgets/GxUiButton.h"

using namespace UI::Support;
using Core::Types::MakeRef;

namespace {

class GxSpaceWindow : public WidgetFixture, public GxUiButtonHandler {
protected:
    void OnButtonClicked(GxUiButton&) override { ++clicks; }

    // The surface has blue in its first byte and red in its third, so these two change places to
    // give a value that compares with literals such as 0xFFFF0000 for red.
    uint32_t GetPixel(uint32_t x, uint32_t y) {
        std::array<uint8_t, 4> pixel{};
        EXPECT_TRUE(renderer->GetAdapter().GetDevice().GetTransfers().Read(*window->GetSurface()->GetColor(),
                                                                           {x, y, 1, 1}, pixel));
        return Core::Types::Color::FromBytes(pixel[2], pixel[1], pixel[0], pixel[3]).value;
    }

    int clicks = 0;
};

TEST_F(GxSpaceWindow, DrawsOnlyWhenThereIsAReason) {
    RunFrames(100);
    EXPECT_EQ(window->frames, 1);
    // A move of the pointer is a reason to draw, but for one frame out of the hundred.
    PointAt({30, 40});
    RunFrames(100);
    EXPECT_EQ(window->frames, 2);
    // Two requests before the next frame are met by a single drawing.
    space->Invalidate();
    space->Invalidate();
    RunFrames(100);
    EXPECT_EQ(window->frames, 3);
    window->Show(false);
    // A hidden window doesn't draw. Once it is shown again, two frames give one drawing and not
    // two.
    space->Invalidate();
    RunFrames();
    EXPECT_EQ(window->frames, 3);
    window->Show(true);
    RunFrames(2);
    EXPECT_EQ(window->frames, 4);
}

TEST_F(GxSpaceWindow, ShowsItsWidgetsAtAnySize) {
    struct Mark : GxUiWindow {
        using GxUiWindow::GxUiWindow;
        void Draw(const GxUiRenderContext& context, const DrawingState& state) override {
            DrawingState content = state;
            DrawRectangle(context, content, GetLocalRect(), 0xFFFF0000);
        }
    };
    const auto mark = MakeRef<Mark>(*space);
    // The widths shrink and then grow, so a surface that kept an earlier size would fail. At 150
    // the mark covers x 148 to 149 and y 98 to 99: pixel (149, 99) is red, while (147, 99) and
    // (149, 97) just miss it.
    for (const int32_t width : {400, 150, 300}) {
        window->Move({0, 0}, {width, 100});
        Settle();
        mark->SetBounds(Place(width - 2, 98, 2, 2));
        RunFrames();
        const auto right = static_cast<uint32_t>(width) - 1;
        EXPECT_EQ(GetPixel(right, 99), 0xFFFF0000);
        EXPECT_EQ(GetPixel(right - 2, 99), 0xFF000000);
        EXPECT_EQ(GetPixel(right, 97), 0xFF000000);
    }
}

TEST_F(GxSpaceWindow, TakesTheFocusAndTheKeys) {
    struct Taker : GxUiWindow {
        using GxUiWindow::GxUiWindow;
        bool OnMouse(MouseKind, Vector2i, Vector2f, uint32_t) override {
            // The focus has to be there by the time the widget hears of the mouse, not just after
            // the click.
            hadFocus = hadFocus || GetSpace().GetWindow().HasFocus();
            return true;
        }
        bool OnCharacter(char32_t character, uint32_t) override {
            text += character;
            return true;
        }
        bool hadFocus = false;
        std::u32string text;
    };
    const auto taker = MakeRef<Taker>(*space);
    taker->SetBounds(Place(0, 0, 100, 100));
    // The parent window takes the focus away, so that the press below has to bring it back.
    top.SetFocus();
    Settle();
    EXPECT_FALSE(window->HasFocus());
    PressAt({5, 5});
    Release();
    EXPECT_TRUE(taker->hadFocus);
    Type(U"aß");
    EXPECT_EQ(taker->text, U"aß");
}

TEST_F(GxSpaceWindow, KeepsDragsFromTheWidgets) {
    const auto parent = MakeRef<GxUiWindow>(*space);
    const auto button = MakeRef<GxUiButton>(*parent, Vector2i{}, nullptr, *this);
    parent->SetBounds(Place(0, 0, 100, 100));
    button->SetBounds(Place(0, 0, 100, 100));
    Core::Windows::DragAndDrop drag(1);
    // The hover alone puts the window in the state of a drag. Until OnDragLeave the button gets no
    // clicks, so of two equal clicks the second one counts.
    EXPECT_EQ(window->OnDragHover(drag, {5, 5}, 0), Core::Windows::DropEffect::RefuseOnce);
    ClickAt({5, 5});
    EXPECT_EQ(clicks, 0);
    window->OnDragLeave();
    ClickAt({5, 5});
    EXPECT_EQ(clicks, 1);
}

TEST_F(GxSpaceWindow, AWidgetBeginsADragOnce) {
    struct Source : GxUiWindow {
        using GxUiWindow::GxUiWindow;
        bool OnMouse(MouseKind kind, Vector2i, Vector2f, uint32_t) override {
            isHeld = isHeld || kind == MouseKind::LeftDown;
            if (isHeld && kind == MouseKind::Move) {
                ++drags;
                window->StartDrag(std::make_unique<Core::Windows::DragAndDrop>(1));
            }
            return true;
        }
        // Nothing else resets isHeld, not even the button going up. The count of drags stays at 1
        // because the window tells the widget that it has lost the mouse; otherwise the last move
        // would start another drag.
        void OnMouseLost() override { isHeld = false; }
        OpenedWindow* window = nullptr;
        bool isHeld = false;
        int drags = 0;
    };
    const auto source = MakeRef<Source>(*space, GxUiWindow::HoverEvents);
    source->SetBounds(Place(0, 0, 100, 100));
    source->window = window;
    PressAt({5, 5});
    PointAt({15, 5});
    EXPECT_TRUE(window->IsDragging());
    Release();
    EXPECT_FALSE(window->IsDragging());
    PointAt({25, 5});
    EXPECT_FALSE(window->IsDragging());
    EXPECT_EQ(source->drags, 1);
}

TEST_F(GxSpaceWindow, ForgetsAPointerThatHasLeft) {
    const auto widget = MakeRef<GxUiWindow>(*space);
    widget->SetBounds(Place(0, 0, 100, 100));
    // Column 0 still belongs to the window and the widget, while -5 is to the left of both.
    PointAt({0, 5});
    EXPECT_TRUE(widget->IsMouseInside());
    // These frames use up the drawing that the move has caused, so the one counted below comes
    // from the pointer's leaving.
    RunFrames(2);
    display->PointAt({-5, 5});
    Settle();
    EXPECT_FALSE(widget->IsMouseInside());
    const int before = window->frames;
    RunFrames();
    EXPECT_EQ(window->frames, before + 1);
}

TEST_F(GxSpaceWindow, EndsQuietlyWhenItCannotDraw) {
    struct Refused : UI::Windows::GxUiSpaceWindow {
        using GxUiSpaceWindow::GxUiSpaceWindow;
        // Create answers a refused start with null instead of a window. The frame run afterwards
        // shows that the manager can go on without it.
        bool InitializeGx() override { return false; }
    };
    EXPECT_EQ(Core::Windows::Window::Create(std::make_unique<Refused>(*resources, 0), top, U"",
                                            UI::Windows::GxUiSpaceWindow::Flags, 0, 0, 400, 300),
              nullptr);
    RunFrames();
}

} // namespace
