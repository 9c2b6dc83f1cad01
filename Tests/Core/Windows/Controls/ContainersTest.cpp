/*
 * Puts a container or picture control into a 400 by 400 window, acts on it as a user or as calling
 * code would, and checks what it reports or draws. Input goes to the fixture's display, and Settle
 * follows it before a test looks at the results. Places inside a control pass through ToScreen,
 * since the display takes screen coordinates. The test pictures have one flat colour, so a single
 * pixel tells which of them is drawn at a place.
 */
#include "Core/Windows/Controls/ImageBox.h"
#include "Core/Windows/Controls/ImageButton.h"
#include "Core/Windows/Controls/ScrollWindow.h"
#include "Core/Windows/Controls/TabWindow.h"
#include "Core/Windows/Controls/WebBrowser.h"
#include "Core/Windows/WindowFixture.h"

#include <string>

namespace Core::Windows::Controls {

using Imaging::Image;
using Platform::Drawing::Rect;
using Platform::Windows::Key;
using Types::Ref;

namespace {

class Containers : public WindowFixture {
protected:
    // Replaces the window that the member initialiser opened: Begin comes first, so that the new
    // window is made at the given scale, and the member then points to the new one.
    void OpenAt(int dpi) {
        Begin(dpi);
        window = Open(0, {}, {400, 400});
        Settle();
    }
    uint32_t PixelAt(const WindowHandle& in, Vector2i place) const {
        const Vector2i screen = in.ToScreen(place);
        return display->PixelAt({screen.x, screen.y});
    }

    static Ref<Image> MakeImage(uint32_t width, uint32_t height, uint32_t color) {
        Ref<Image> image =
            Image::Create({}, width, height, Imaging::Alpha::Opaque, Imaging::PixelFormat::Bgra8);
        // Callers give a colour without alpha, so 0x112233 is stored as 0xFF112233. Pixels read
        // back from the display are compared without alpha.
        std::ranges::fill(image->GetPixels(), 0xFF000000 | color);
        return image;
    }

    Window* window = Open(0, {}, {400, 400});
};

// Keeps the last values it was told. The position starts at -1, which is outside the range of a
// scroll window, so it can't be mistaken for a reported one.
struct Content : ScrollWindow::Content {
    void OnViewResized(const Rectangle& rectangle) override { view = rectangle; }
    void OnScrolled(int32_t scrolled) override { position = scrolled; }
    Rectangle view;
    int32_t position = -1;
};

} // namespace

TEST_F(Containers, ScrollWindowKeepsItsPositionInTheRange) {
    ScrollWindow* const scroll = ScrollWindow::Create(*window, Orientation::Vertical, false);
    Content content;
    scroll->Move({}, {100, 80});
    scroll->SetContent(&content);
    // Right and bottom name the last pixel inside: 100 by 80 gives 99 and 79.
    EXPECT_EQ(content.view, (Rectangle{0, 0, 99, 79, true}));
    // The range ends at 99 and a page has 20, so the last position is 99 - 20 + 1 = 80.
    scroll->SetRange(99, 20, ScrollPosition::Reset);
    EXPECT_LT(content.view.right, 99); // the bar has come
    const auto scrollBy = [&](int32_t delta) {
        scroll->ScrollBy(delta);
        return content.position;
    };
    EXPECT_EQ(scrollBy(1000), 80);
    // The position is 80 already, and a plain 32-bit sum with this step would overflow.
    EXPECT_EQ(scrollBy(INT32_MAX), 80);
    EXPECT_EQ(scrollBy(-1000), 0);
    EXPECT_EQ(scrollBy(50), 50);
    // The last position is now 180, so 50 can stay. With the range up to 59 it is 40, and 50 is
    // drawn back to it.
    scroll->SetRange(199, 20, ScrollPosition::Keep);
    EXPECT_EQ(content.position, 50);
    scroll->SetRange(59, 20, ScrollPosition::Keep);
    EXPECT_EQ(content.position, 40);
    // The page is larger than the range, so there is nothing to scroll: the position stays at 0,
    // and the bar goes and gives its width back to the view.
    scroll->SetRange(10, 20, ScrollPosition::Keep);
    EXPECT_EQ(scrollBy(5), 0);
    EXPECT_EQ(content.view.right, 99);

    scroll->SetRange(99, 20, ScrollPosition::Reset);
    display->Click({PlaceOf(*scroll).right - 5, PlaceOf(*scroll).bottom - 5}); // a page on
    Settle();
    EXPECT_EQ(content.position, 20);
    // The content lives in this function and the window lives longer, so the link must be cut
    // before the function ends.
    scroll->SetContent(nullptr);
}

TEST_F(Containers, TabWindowShowsOnePage) {
    TabWindow* const tabs = TabWindow::Create(*window);
    tabs->Move({}, {300, 200});
    const WindowHandle pages[] = {*Open(WindowFlags::Child, *tabs), *Open(WindowFlags::Child, *tabs)};
    EXPECT_TRUE(tabs->AddTab(pages[0], U"General"));
    EXPECT_TRUE(tabs->AddTab(pages[1], U"Connectivity"));
    // The first page added is shown without being selected by the test, and the second waits
    // hidden.
    EXPECT_TRUE(pages[0].IsShown());
    EXPECT_FALSE(pages[1].IsShown());
    // A hidden page has its place already: below the strip of tabs and down to the lower edge of
    // the tab window at 200.
    const Rect place = Platform::Windows::GetPlace(pages[1].GetHandle());
    EXPECT_GT(place.top, 20);
    EXPECT_EQ(place.bottom, 200);

    window->SetFocus();
    tabs->SetFocus();
    display->Press(Key::Right);
    Settle();
    EXPECT_EQ(tabs->GetSelectedTab(), 1);
    EXPECT_FALSE(pages[0].IsShown());
    EXPECT_TRUE(pages[1].IsShown());
    tabs->SelectTab(0);
    EXPECT_TRUE(pages[0].IsShown());
}

TEST_F(Containers, ImageBoxCentresItsPictureAndIsClicked) {
    OpenAt(144);
    ImageBox* const box =
        ImageBox::Create(*window, MakeImage(100, 50, 0x112233), MakeImage(100, 50, 0x445566));
    struct Handler : ImageBoxHandler {
        void OnClicked(ImageBox&) override { ++clicks; }
        int clicks = 0;
    } handler;
    box->SetClickHandler(&handler);
    box->Move({}, {300, 300});
    Settle();
    // At 144 dpi the 100 by 50 picture takes 150 by 75 pixels. In a box of 300 by 300 it begins at
    // (300 - 150) / 2 = 75 and, rounded down, at 112, so its last pixel is at 224, 186. The outer
    // two places lie just beside it.
    for (const auto& [place, color] : {std::pair<Vector2i, uint32_t>{{74, 112}, Theme::Face},
                                       {{75, 112}, 0x112233},
                                       {{224, 186}, 0x112233},
                                       {{224, 187}, Theme::Face}})
        EXPECT_EQ(PixelAt(*box, place), color);

    const Vector2i inside = box->ToScreen({150, 150});
    display->PointAt({inside.x, inside.y});
    display->Press();
    Settle();
    // The second picture is drawn while the button is down.
    EXPECT_EQ(PixelAt(*box, {150, 150}), 0x445566u);
    display->Release();
    Settle();
    EXPECT_EQ(handler.clicks, 1);
    display->Press();
    // Releasing 500 pixels further right is outside the box, so this press doesn't count as a
    // click.
    display->PointAt({inside.x + 500, inside.y});
    display->Release();
    Settle();
    EXPECT_EQ(handler.clicks, 1);
}

TEST_F(Containers, ImageButtonAsksForPictureAndCaptionAtEveryScale) {
    for (const int dpi : {96, 144, 192}) {
        OpenAt(dpi);
        const auto* const plain = ImageButton::Create(*window, U"", MakeImage(32, 32, 0x112233), 1);
        // The preferred size doesn't depend on the scale, so the same numbers hold in each round.
        // ScaleSize makes pixels of it below.
        EXPECT_EQ(plain->GetPreferredSize(), (Vector2i{34, 34}));
        auto* const button = ImageButton::Create(*window, U"Left", MakeImage(32, 32, 0x112233), 1);
        const Vector2i size = button->GetPreferredSize();
        // The width of the caption depends on the font, so there are only lower bounds.
        EXPECT_GE(size.x, 16 + 17 + 20);
        EXPECT_GE(size.y, 32 + 12);
        const Vector2i pixels = ScaleSize(size, *window);
        button->Move({}, pixels);
        Settle();
        // A third of the way down is still in the picture, as the caption stands below it.
        EXPECT_EQ(PixelAt(*button, {pixels.x / 2, pixels.y / 3}), 0x112233u);
    }
}

TEST_F(Containers, BrowserShowsAndScrollsAPage) {
    auto* const browser =
        Window::Create(std::make_unique<WebBrowser>(), *window, U"", WindowFlags::Child | WindowFlags::Plain);
    struct Handler : WebBrowserHandler {
        void OnContextMenuRequested(WebBrowser&) override { ++requests; }
        int requests = 0;
    } handler;
    browser->SetHandler(&handler);
    browser->Move({}, {300, 200});
    EXPECT_FALSE(browser->ShowHtml(nullptr));
    // The blocks are 150, 150 and 100 high, 400 in all. A view of 200 can thus scroll by 200 at
    // most.
    EXPECT_TRUE(
        browser->ShowHtml(UR"(<body style="margin:0"><div style="height:150px;background:#102030"></div>
        <div style="height:150px;background:#405060"></div><div style="height:100px;background:#708090"></div>)"));
    browser->SetFocus();
    Settle();
    EXPECT_EQ(PixelAt(*browser, {5, 100}), 0x102030u);
    EXPECT_EQ(PixelAt(*browser, {5, 190}), 0x405060u);
    // At the end, row 60 of the view shows row 260 of the page, which is in the second block. A
    // page up brings the first block back there.
    for (const auto& [key, color] : {std::pair{Key::End, 0x405060u},
                                     {Key::PageUp, 0x102030u},
                                     {Key::PageDown, 0x405060u},
                                     {Key::Home, 0x102030u}}) {
        display->Press(key);
        Settle();
        EXPECT_EQ(PixelAt(*browser, {5, 60}), color);
    }
    const Vector2i inside = browser->ToScreen({50, 50});
    display->PointAt({inside.x, inside.y});
    // Two notches of the wheel towards the user. Row 60 shows the second block once the page has
    // moved by at least 90.
    display->Turn(-240);
    display->Press(Platform::Windows::Button::Right);
    display->Release(Platform::Windows::Button::Right);
    Settle();
    EXPECT_EQ(PixelAt(*browser, {5, 60}), 0x405060u);
    EXPECT_EQ(handler.requests, 1);
    // Text without tags and markup that breaks off are shown as well as they can be, not refused
    // like null.
    for (const char32_t* const odd :
         {U"", U"no tags", U"<table><td>cut <b", U"<img src='http://localhost/x.png'>"})
        EXPECT_TRUE(browser->ShowHtml(Types::String::FromUtf32(odd)));
    Settle();
    EXPECT_EQ(PixelAt(*browser, {5, 60}), Theme::Window);
}

} // namespace Core::Windows::Controls
