/*
 * Shows a modal box with an icon, a wrapped text and buttons, and returns the button chosen.
 * ShowMessageBox tidies the request, and Box::Run opens the window, keeps a loop going until there
 * is an answer or the window is gone, then destroys it and gives the focus back. Open creates the
 * controls before LayOut measures them, because the size of the box follows from their fonts and
 * texts. Buttons, keys and closing all end in Answer, which sets the value that the loop watches.
 */
#include "Platform/Windows/MessageBox.h"

#include "Platform/Controls/Label.h"
#include "Platform/Controls/PushButton.h"
#include "Platform/Drawing/Theme.h"
#include "Platform/Windows/DisabledWindows.h"

#include <algorithm>
#include <cstdio>

namespace Platform::Windows {

namespace {

namespace Theme = Drawing::Theme;
using Drawing::Canvas;
using Theme::Scale;

// For 96 DPI
constexpr int TitleButtons = 120; ///< what a title bar has beside its text
constexpr int Margin = 20;
constexpr int Gap = 8;
constexpr int IconSide = 32;
constexpr int WidestText = 480;
constexpr int NarrowestBox = 240;
constexpr Size ButtonSize{80, 25};
constexpr int ButtonPadding = 28;

std::function<std::string(Answer)> answerCaptions;

std::string CaptionOf(Answer answer) {
    // Where the program gives no caption, or an empty one, the English word below is used.
    std::string caption = answerCaptions ? answerCaptions(answer) : std::string();
    if (!caption.empty())
        return caption;
    switch (answer) {
    case AnswerCancel:
        return "Cancel";
    case AnswerYes:
        return "Yes";
    case AnswerNo:
        return "No";
    default:
        return "OK";
    }
}

class Box {
public:
    explicit Box(const MessageBoxRequest& request) : request_(request) {}

    uint32_t Run();

private:
    bool Open();
    void AddButtons();
    Size LayOut();
    int MeasureCaption() const;
    int LayOutButtons(Size size);
    intptr_t OnMessage(Handle window, const Message& message);
    void Paint(Canvas& canvas) const;
    void PaintIcon(Canvas& canvas) const;
    void Answer(uint32_t id);
    bool Has(uint32_t answer) const { return request_.buttons & answer; }
    bool HasIcon() const { return request_.icon != MessageIcon::None; }

    // A reference: the request has to outlive the box, as the local copy in ShowMessageBox does.
    const MessageBoxRequest& request_;
    Handle box_ = 0;
    Handle text_ = 0;
    std::vector<Handle> buttons_;
    int stripTop_ = 0; ///< where the strip with the buttons begins
    uint32_t answer_ = AnswerNone;
};

uint32_t Box::Run() {
    const Handle focus = GetFocus();
    {
        // The inner block ends the life of `others` before the box is destroyed and the focus set
        // back.
        const DisabledWindows others(
            [this](Handle window) { return request_.forAllWindows || window == GetRoot(request_.owner); });
        if (!Open())
            return AnswerNone;
        // The box can also be destroyed from elsewhere; the loop then ends and the answer stays
        // AnswerNone.
        RunLoop([this] { return answer_ != AnswerNone || !Exists(box_); },
                [this](const Message& message) { return TranslateDialogKey(box_, message); });
    }
    Destroy(box_);
    SetFocus(focus);
    return answer_;
}

bool Box::Open() {
    WindowRequest request;
    request.parent = request_.owner;
    request.text = request_.caption;
    // A placeholder: LayOut needs the window's DPI and the finished controls before it can tell
    // the real size.
    request.size = {1, 1};
    request.sizable = false;
    request.minMaxBoxes = false;
    request.modal = true;
    request.topMost = request_.topMost;
    // The handler holds `this`, so the window must not outlive the Box; Run destroys it before
    // returning.
    request.program = [this](Handle window, const Message& message) { return OnMessage(window, message); };
    box_ = Create(std::move(request));
    if (!box_)
        return false;
    text_ = Controls::Label::Create(box_, request_.text);
    AddButtons();
    const Size size = LayOut();
    const Handle owner = GetRoot(request_.owner);
    // An owner that isn't shown has no useful centre, so the box stays around the place where it
    // was created.
    const Point centre = IsShown(owner) ? GetPlace(owner).Centre() : GetPlace(box_).Centre();
    const Point corner{centre.x - size.width / 2, centre.y - size.height / 2};
    SetPlace(box_, KeepOnMonitor(Rect::At(corner, size), true));
    // Whatever was being dragged ends here.
    SetCapture(box_);
    ReleaseCapture();
    Show(box_, true);
    return true;
}

void Box::AddButtons() {
    // This order is the order on the screen from left to right, whatever the bits of the request
    // are.
    for (const auto answer : {AnswerOk, AnswerYes, AnswerNo, AnswerCancel})
        if (Has(answer))
            buttons_.push_back(Controls::PushButton::Create(box_, CaptionOf(answer), answer));
    const Handle wanted = FindChild(box_, request_.defaultAnswer);
    // front() needs at least one button; ShowMessageBox sees to that by putting in OK when none is
    // asked for.
    SetFocus(request_.defaultAnswer && wanted ? wanted : buttons_.front());
}

/// Places the controls and gives the size of the box.
Size Box::LayOut() {
    const int dpi = GetDpi(box_);
    Canvas canvas(dpi);
    canvas.SetFont(GetFont(text_));
    const int margin = Scale(Margin, dpi);
    const int side = HasIcon() ? Scale(IconSide, dpi) : 0;
    const int left = margin + (HasIcon() ? side + margin * 3 / 4 : 0);
    Size text = canvas.MeasureWrapped(request_.text, Scale(WidestText, dpi));
    // The buttons stay on the screen, whatever a text has to say.
    const int strip = 2 * Scale(Gap + 2, dpi) + Scale(ButtonSize.height, dpi);
    const int most = GetMonitorAt(GetPlace(box_).Centre()).room.Height() - strip;
    // A text that is too long is cut at the bottom. At 96 DPI the strip takes 2 * 10 + 25 = 45, so
    // a room 1040 high leaves 995, and 955 for the text between its margins.
    text.height = std::min(text.height, most - 2 * margin);
    const int height = std::max(text.height, side);
    // Centres a text lower than the icon beside it: 16 high next to an icon of 32 begins at 20 + 8
    // = 28.
    const int top = margin + (height - text.height) / 2;
    SetPlace(text_, {left, top, left + text.width, top + text.height});
    // Has to be set before LayOutButtons, which places the buttons below it.
    stripTop_ = margin + height + margin;
    Size size{std::max({left + text.width + margin, Scale(NarrowestBox, dpi), MeasureCaption()}), 0};
    // The first call finds the width that the buttons need; the second places them again, because
    // they are aligned to the right edge, which may have moved.
    size.width = std::max(size.width, LayOutButtons(size));
    LayOutButtons(size);
    size.height = stripTop_ + 2 * Scale(Gap + 2, dpi) + Scale(ButtonSize.height, dpi);
    return size;
}

int Box::MeasureCaption() const {
    const int dpi = GetDpi(box_);
    Canvas canvas(dpi);
    canvas.SetFont(Drawing::Font::System(dpi, true));
    const int widest = GetMonitorAt(GetPlace(box_).Centre()).room.Width();
    // A long caption widens the box, but not beyond the room of the monitor.
    return std::min(canvas.Measure(request_.caption).width + Scale(TitleButtons, dpi), widest);
}

/// From the right; the result is the width that they need.
int Box::LayOutButtons(Size size) {
    const int dpi = GetDpi(box_);
    Canvas canvas(dpi);
    int width = Scale(ButtonSize.width, dpi);
    for (const Handle button : buttons_) {
        canvas.SetFont(GetFont(button));
        width = std::max(width, canvas.Measure(GetText(button)).width + Scale(ButtonPadding, dpi));
    }
    const int step = width + Scale(Gap, dpi);
    const int count = static_cast<int>(buttons_.size());
    const int top = stripTop_ + Scale(Gap + 2, dpi);
    // All buttons share the width of the widest, and the last has no gap behind it. In a box 300
    // wide, two buttons of 80 have a step of 88 and begin at 300 - 20 + 8 - 176 = 112; the second
    // ends at 280, a margin from the edge.
    int left = size.width - Scale(Margin, dpi) + Scale(Gap, dpi) - count * step;
    for (const Handle button : buttons_) {
        SetPlace(button, Rect::At({left, top}, {width, Scale(ButtonSize.height, dpi)}));
        left += step;
    }
    return count * step - Scale(Gap, dpi) + 2 * Scale(Margin, dpi);
}

intptr_t Box::OnMessage(Handle window, const Message& message) {
    switch (message.code) {
    case Code::Erase:
        // Paint covers the whole client area, so the default fill would be wasted.
        return 0;
    case Code::Paint:
        Paint(*message.canvas);
        return 0;
    case Code::LabelColors:
        // The default sets the text colour and the Face background; for the text, which stands on
        // the upper part, the background is then replaced.
        CallDefault(window, message);
        if (message.sender == text_)
            message.canvas->SetBackground(Theme::Window);
        return 0;
    case Code::Command:
        Answer(message.id);
        return 0;
    case Code::Close:
        Answer(AnswerCancel);
        return 0;
    case Code::DpiChanged:
        // Only the corner of the proposed place is used. The size is measured afresh, since
        // wrapped text and fonts don't scale exactly, and LayOut moves the controls along.
        SetPlace(window, KeepOnMonitor(Rect::At(message.rect.Corner(), LayOut()), true));
        return 0;
    default:
        return CallDefault(window, message);
    }
}

void Box::Answer(uint32_t id) {
    // Escape or closing may ask for Cancel where there is no such button. A box with OK alone then
    // answers OK, and one whose default is No answers No. With Yes as the default nothing is set,
    // and the box stays open until a button is chosen.
    if (Has(id))
        answer_ = id;
    else if (id == AnswerCancel && request_.buttons == AnswerOk)
        answer_ = AnswerOk;
    else if (id == AnswerCancel && Has(AnswerNo) && request_.defaultAnswer == AnswerNo)
        answer_ = AnswerNo;
}

void Box::Paint(Canvas& canvas) const {
    const Size size = GetClientSize(box_);
    canvas.Fill({0, 0, size.width, stripTop_}, Theme::Window);
    canvas.Fill({0, stripTop_, size.width, size.height}, Theme::Face);
    canvas.Line({0, stripTop_}, {size.width, stripTop_}, Theme::Line);
    if (HasIcon())
        PaintIcon(canvas);
}

void Box::PaintIcon(Canvas& canvas) const {
    const int dpi = canvas.Dpi();
    const int side = Scale(IconSide, dpi);
    const int margin = Scale(Margin, dpi);
    // stripTop_ less both margins is the height of the upper part's content, so the icon is
    // centred in it: for a text 100 high, 20 + 68 / 2 = 54.
    const int top = margin + std::max(stripTop_ - 2 * margin - side, 0) / 2;
    const Rect rect = Rect::At({margin, top}, {side, side});
    const bool isError = request_.icon == MessageIcon::Error;
    const bool isWarning = request_.icon == MessageIcon::Warning;
    canvas.FillRound(rect, side / 2, isError ? Theme::Red : isWarning ? Theme::Amber : Theme::Highlight);
    if (isError) {
        canvas.Draw(Drawing::Mark::Cross, rect.Shrunk(side / 4), Theme::HighlightText);
        return;
    }
    const char* sign = isWarning ? "!" : request_.icon == MessageIcon::Question ? "?" : "i";
    canvas.SetFont({side * 5 / 8, true});
    canvas.SetTextColor(Theme::HighlightText);
    canvas.Text(sign, rect, Drawing::TextCentred | Drawing::TextMiddle | Drawing::TextOneLine);
}

} // namespace

uint32_t ShowMessageBox(const MessageBoxRequest& request) {
    // Without a display the text goes to stderr and nobody is asked, so callers have to expect
    // AnswerNone.
    if (!GetDisplay()) {
        std::fprintf(stderr, "%s\n%s\n", request.caption.c_str(), request.text.c_str());
        return AnswerNone;
    }
    MessageBoxRequest known = request;
    // Unknown bits go, and an empty set becomes OK, so the box has a button that can end it.
    known.buttons &= AnswerOk | AnswerCancel | AnswerYes | AnswerNo;
    known.buttons = known.buttons ? known.buttons : static_cast<uint32_t>(AnswerOk);
    return Box(known).Run();
}

void SetAnswerCaptions(std::function<std::string(Answer answer)> captions) {
    answerCaptions = std::move(captions);
}

} // namespace Platform::Windows
