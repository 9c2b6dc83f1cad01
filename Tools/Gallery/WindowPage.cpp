/*
 * Opens a window for each of seven variants of a window request, and shows a scrolling child
 * beside the buttons. Samples builds the requests, Fill makes a button for each, and Open
 * completes a request with owner, size and program. Windows with scroll bars run RunScrolled,
 * which paints numbered squares from the current scroll positions. The others get a label and two
 * buttons from FillSample, one of which calls Open again with the new window as owner.
 */
#include "Gallery/Page.h"
#include "Platform/Controls/Label.h"
#include "Platform/Drawing/Theme.h"

namespace Gallery {

using namespace Platform;
using Drawing::Theme::Scale;
using Windows::Code;
using Windows::Message;
using Windows::WindowRequest;

namespace {

struct Sample {
    const char* title;
    WindowRequest request;
};

std::vector<Sample> Samples() {
    std::vector<Sample> samples = {{"Sizable", {}},       {"Fixed size", {}},      {"No minimise box", {}},
                                   {"Always on top", {}}, {"Plain with edge", {}}, {"Scroll bars", {}},
                                   {"Modal", {}}};
    // The indices follow the order of the list above, so a new entry in the middle shifts them.
    samples[1].request.sizable = false;
    samples[2].request.minMaxBoxes = false;
    samples[3].request.topMost = true;
    samples[4].request.captioned = false;
    samples[4].request.border = true;
    samples[5].request.scrollLevel = true;
    samples[5].request.scrollUpright = true;
    samples[6].request.modal = true;
    return samples;
}

/// Squares that scroll with the window's own bars.
intptr_t RunScrolled(Handle window, const Message& message) {
    const int side = Scale(40, Windows::GetDpi(window));
    const int whole = 20 * side;
    switch (message.code) {
    case Code::SizeChanged:
        // At 96 DPI the 20 squares of 40 give a range of 0 to 799, and the page is the client size
        // in that direction. The position is read back and passed on, so a change of size does not
        // reset it.
        for (const bool upright : {false, true}) {
            const Drawing::Size size = Windows::GetClientSize(window);
            const int page = upright ? size.height : size.width;
            Windows::SetScroll(window, upright,
                               {0, whole - 1, page, Windows::GetScroll(window, upright).position});
        }
        break;
    case Code::Scrolled:
        // Painting reads the positions afresh, so a redraw is enough here.
        Windows::Invalidate(window);
        return 0;
    case Code::Wheel: {
        auto range = Windows::GetScroll(window, true);
        // A wheel value of 120 lowers the position by 60, one and a half squares at 96 DPI.
        range.position -= message.wheel / 2;
        Windows::SetScroll(window, true, range);
        Windows::Invalidate(window);
        return 0;
    }
    case Code::Paint:
        for (int y = 0; y < 20; ++y) {
            for (int x = 0; x < 20; ++x) {
                // With a side of 40 and a position of 100, column 3 starts at 120 - 100 = 20. All
                // 400 squares are drawn each time, with negative corners for those scrolled out.
                const Drawing::Point corner{x * side - Windows::GetScroll(window, false).position,
                                            y * side - Windows::GetScroll(window, true).position};
                const auto tile = Drawing::Rect::At(corner, {side, side});
                message.canvas->Fill(tile, (x + y) % 2 ? Drawing::Theme::Window : Drawing::Theme::Face);
                message.canvas->Text(std::to_string(y * 20 + x), tile,
                                     Drawing::TextCentred | Drawing::TextMiddle | Drawing::TextOneLine);
            }
        }
        return 0;
    default:
        break;
    }
    return RunButtons(window, message);
}

// Declared ahead because FillSample and Open call each other.
void Open(const Sample& sample, Handle owner);

void FillSample(const Sample& sample, Handle window) {
    const int dpi = Windows::GetDpi(window);
    const Handle label = Controls::Label::Create(
        window, sample.title + std::string("\nIt closes by its close box or by the button."));
    Windows::SetPlace(label, {Scale(12, dpi), Scale(12, dpi), Scale(310, dpi), Scale(50, dpi)});
    AddButton(window, "Close", {12, 60, 92, 85}, [window] { Windows::Destroy(window); });
    // The capture copies the sample itself, although the parameter is a reference, so the button
    // does not depend on the caller's object.
    AddButton(window, "Another", {100, 60, 180, 85}, [=] { Open(sample, window); });
}

void Open(const Sample& sample, Handle owner) {
    const int dpi = Windows::GetDpi(0);
    WindowRequest request = sample.request;
    // A modal window or one without a caption belongs to the window that opened it; the rest stand
    // on their own.
    request.parent = request.modal || !request.captioned ? owner : 0;
    request.text = sample.title;
    request.size = {Scale(320, dpi), Scale(200, dpi)};
    request.program = request.scrollUpright ? RunScrolled : RunButtons;
    const Handle window = Windows::Create(request);
    // A scrolling window paints its whole area with squares, so it gets no label or buttons.
    if (!request.scrollUpright)
        FillSample(sample, window);
    if (request.modal)
        RunModal(window);
    else
        Windows::Show(window, true);
}

void Fill(Handle page) {
    const int dpi = Windows::GetDpi(page);
    int top = 12;
    for (const Sample& sample : Samples()) {
        // Samples() returns a temporary that is gone after the loop. The button works later
        // because the capture holds a copy of the sample.
        AddButton(page, sample.title, {12, top, 152, top + 25}, [=] { Open(sample, page); });
        top += 33;
    }
    WindowRequest request;
    request.kind = WindowRequest::Kind::Child;
    request.parent = page;
    // Lines up with the buttons: the last one starts at 12 + 6 * 33 = 210 and ends at 235, as does
    // this child with 12 + 223. That leaves 12 below in a page of 247.
    request.position = {Scale(172, dpi), Scale(12, dpi)};
    request.size = {Scale(316, dpi), Scale(223, dpi)};
    request.border = true;
    request.scrollLevel = true;
    request.scrollUpright = true;
    request.shown = true;
    request.program = RunScrolled;
    Windows::Create(request);
}

const AddPage windows{{"windows", {500, 247}, Fill}};

} // namespace

} // namespace Gallery
