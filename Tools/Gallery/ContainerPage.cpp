/*
 * Shows windows that hold other content: a scroll window, text windows, a browser and tabs, in a
 * table of two by two. ContainerPage creates them as it is created itself, and the layout
 * inherited from DialogPage places them whenever the size changes. Lines is the content of the
 * scroll window: it is told of a new view or position, and paints itself to match.
 */
#include "Core/Types/StringFormatter.h"
#include "Core/Windows/Controls/ScrollWindow.h"
#include "Core/Windows/Controls/TabWindow.h"
#include "Core/Windows/Controls/TextWindow.h"
#include "Core/Windows/Controls/WebBrowser.h"
#include "Core/Windows/TableLayout.h"
#include "Gallery/DialogPage.h"

namespace Gallery {

using namespace Core::Windows;
using namespace Core::Windows::Controls;
using Core::Types::Format;

namespace {

constexpr const char32_t Html[] = UR"(<html><head><title>About</title>
<link rel="stylesheet" href="https://example.org/page.css">
<style>td { border-bottom: 1px solid #343A41 }</style></head><body>
<h2>About this page</h2>
<p>A page shows <b>bold</b> words, <u>lines</u> and <a href="https://example.org">links</a>, which do nothing.
Long paragraphs wrap at the width of the window.</p>
<table width="100%" cellspacing="0">
<tr><th>Library</th><th>Version</th><th>Licence</th></tr>
<tr><td>Fonts</td><td>2.12</td><td>Free</td></tr>
<tr><td>Pictures</td><td>1.6</td><td>Free, with the notice</td></tr>
</table>
<h3>What it needs</h3>
<ul><li>A text</li><li>A window</li></ul>
<ol><li>First this</li><li>then that</li></ol>
<img src="https://example.org/picture.png">
<p><small>Small print at the end.</small></p>
</body></html>)";

constexpr const char32_t Note[] =
    U"Cue 12\n\nThe blackout comes with the last beat, not after it. Wait for the "
    U"call, then take the follow spots out by hand.\n\nCue 13\nHouse to half.";

/// Numbered lines in a scroll window.
class Lines : public Window, private ScrollWindow::Content {
public:
    explicit Lines(ScrollWindow& scroll) : scroll_(scroll) {}

    bool OnCreate(Event&) override {
        // The scroll window now knows this object by pointer, so OnDestroy has to take it back
        // before the object is gone.
        scroll_.SetContent(this);
        return true;
    }
    void OnDestroy(Event&) override { scroll_.SetContent(nullptr); }
    void OnPaint(Event&, PaintContext& context) override {
        const int step = GetStep();
        const int width = GetContentSize().x;
        context.canvas.Fill({0, 0, width, GetContentSize().y}, Theme::Window);
        for (int line = 0; line < Count; ++line) {
            // The position is subtracted by hand: with a step of 21 and a position of 42, the
            // third line starts at 0. Lines outside the view are drawn too, at places beyond its
            // edges.
            const int top = line * step - position_;
            context.DrawText(Format(U"Line {0}", line + 1), {step / 3, top, width, top + step - 1, true});
        }
    }

private:
    static constexpr int Count = 30;

    int GetStep() const { return static_cast<int>(ScaleValue(21, *this)); }
    void OnViewResized(const Rectangle& view) override {
        // The window is only as large as the view, not as all the lines; the rest is reached
        // through position_.
        Move({view.left, view.top}, {view.GetWidth(), view.GetHeight()});
        // With a step of 21 the range ends at 30 * 21 - 1 = 629, the last row of pixels. It is set
        // anew here because both the step and the height of the view may have changed.
        scroll_.SetRange(Count * GetStep() - 1, static_cast<uint32_t>(view.GetHeight()),
                         ScrollPosition::Keep);
    }
    void OnScrolled(int32_t position) override {
        position_ = position;
        Repaint();
    }

    ScrollWindow& scroll_;
    int position_ = 0;
};

class ContainerPage : public DialogPage {
public:
    bool OnCreate(Event&) override {
        TableLayout* const table = layout_.AddTableLayout(2, 2);
        auto* const scroll = ScrollWindow::Create(*this, Orientation::Vertical, true);
        // The parent is the scroll window, not the page, so the lines lie within its view.
        Create(std::make_unique<Lines>(*scroll), *scroll, U"", WindowFlags::Child | WindowFlags::Plain);
        table->SetWindow(*scroll, {200, 150}, {1, 1}, 0, 0);
        auto* const text = TextWindow::Create(*this, TextWindow::HasEdge);
        text->SetText(Note);
        table->SetWindow(*text, {200, 150}, {1, 1}, 1, 0);
        auto* const browser = Create(std::make_unique<WebBrowser>(), *this, U"", WindowFlags::Child);
        browser->ShowHtml(Html);
        table->SetWindow(*browser, {200, 200}, {1, 2}, 0, 1);
        table->SetWindow(*AddTabs(), {200, 200}, {1, 2}, 1, 1);
        return true;
    }

private:
    TabWindow* AddTabs() {
        auto* const tabs = TabWindow::Create(*this);
        // The pages of the tabs are created as children of the tab window before they are added to
        // it.
        auto* const text = TextWindow::Create(*tabs, TextWindow::HasEdge | TextWindow::IsReadOnly);
        text->SetText(U"This can be read, but not changed.");
        tabs->AddTab(*text, U"General");
        auto* const note = TextWindow::Create(*tabs, TextWindow::HasEdge);
        tabs->AddTab(*note, U"Connectivity");
        return tabs;
    }
};

// Does not use FillWith, since that passes no flag for a status bar.
void Fill(Handle page) {
    const Vector2i size = WindowHandle(page).GetClientSize();
    Window::Create(std::make_unique<ContainerPage>(), page, U"",
                   WindowFlags::Child | WindowFlags::Plain | WindowFlags::StatusBar, 0, 0, size.x, size.y);
}

const AddPage containers{{"containers", {640, 480}, Fill}};

} // namespace

} // namespace Gallery
