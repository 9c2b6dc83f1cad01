/*
 * Draws a square with a caption beside it and flips its state on a click. The functions at the end
 * look up the Box behind a window handle and run one of its operations. A click goes through
 * Clicked(), which changes the state first and then tells the parent, while a change by program
 * goes straight to SetChecked() and stays silent.
 */
#include "Platform/Controls/CheckBox.h"

#include "Platform/Controls/Button.h"
#include "Platform/Drawing/Theme.h"

#include <algorithm>

namespace Platform::Controls::CheckBox {

namespace {

namespace Theme = Drawing::Theme;

constexpr int Side = 15;
constexpr int Gap = 6;
constexpr int FrameGap = 2; ///< from the text to the frame that shows the focus

class Box : public Button {
public:
    void SetChecked(bool checked) {
        checked_ = checked;
        Repaint();
    }
    bool IsChecked() const { return checked_; }
    Size IdealSize() const;

protected:
    void Paint(Canvas& canvas) override;
    void Clicked() override {
        SetChecked(!checked_);
        Notify();
    }

private:
    void PaintBox(Canvas& canvas, const Rect& box) const;

    bool checked_ = false;
};

Size Box::IdealSize() const {
    // This canvas serves only to measure, and it needs the window's font before it measures the
    // text.
    Canvas canvas(Windows::GetDpi(Window()));
    canvas.SetFont(Windows::GetFont(Window()));
    const Size text = canvas.Measure(Windows::GetText(Window()));
    const int side = Scale(Side);
    // With a text 40 wide at 96 DPI the width is 15 + 6 + 40 + 2 = 63; without text only the
    // square counts. The extra pixel of height matches the one in LineTop().
    return {text.width ? side + Scale(Gap) + text.width + Scale(FrameGap) : side,
            std::max(side, canvas.LineHeight() + 1)};
}

void Box::Paint(Canvas& canvas) {
    // The parent sets the text colour in this call as well, so the grey of a disabled box has to
    // come afterwards.
    FillFromParent(canvas, Code::LabelColors);
    if (!IsEnabled())
        canvas.SetTextColor(Theme::DisabledText);
    const Rect client = Client();
    const int side = Scale(Side);
    PaintBox(canvas, Rect::At({0, (client.Height() - side) / 2}, {side, side}));

    const std::string caption = Windows::GetText(Window());
    const int left = side + Scale(Gap);
    PaintLine(canvas, caption, {left, 0, client.right, client.bottom});
    if (HasFocus()) {
        const int gap = Scale(FrameGap);
        const int right = std::min(left + canvas.Measure(caption).width + gap, client.right);
        const int top = LineTop(canvas);
        canvas.FocusRectangle(
            {left - gap, std::max(top, 0), right, std::min(top + canvas.LineHeight() + 1, client.bottom)});
    }
}

void Box::PaintBox(Canvas& canvas, const Rect& box) const {
    // A box that is checked but disabled isn't filled with the highlight; it keeps its tick, in
    // grey.
    const bool isFilled = checked_ && IsEnabled();
    Color face = FaceColor();
    Color edge = Theme::Border;
    if (!IsEnabled()) {
        face = Theme::DisabledFace;
        edge = Theme::Line;
    } else if (isFilled) {
        face = edge = Theme::Highlight;
    }
    const int radius = Scale(Theme::ButtonRadius);
    canvas.FillRound(box, radius, face);
    canvas.FrameRound(box, radius, Theme::LineWidth(canvas.Dpi()), edge);
    if (checked_) {
        canvas.Draw(Drawing::Mark::Tick, box.Shrunk(Scale(1)),
                    isFilled ? Theme::HighlightText : Theme::DisabledText);
    }
}

} // namespace

Handle Create(Handle parent, std::string caption, uint32_t id) {
    Windows::WindowRequest request;
    request.text = std::move(caption);
    return Control::Create(std::make_shared<Box>(), parent, id, std::move(request));
}

void SetChecked(Handle box, bool checked) {
    Do<Box>(box, &Box::SetChecked, checked);
}

bool IsChecked(Handle box) {
    return With<Box>(box, false, &Box::IsChecked);
}

Size GetIdealSize(Handle box) {
    return With<Box>(box, Size{}, &Box::IdealSize);
}

} // namespace Platform::Controls::CheckBox
