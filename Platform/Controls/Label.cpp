/*
 * Paints a wrapped text on its parent's background. Create gives the text to the window and Paint
 * reads it from there each time, so the label holds no copy that could differ from the window's
 * text.
 */
#include "Platform/Controls/Label.h"

#include "Platform/Drawing/Theme.h"

namespace Platform::Controls {

Handle Label::Create(Handle parent, std::string text, bool alignRight) {
    Windows::WindowRequest request;
    request.parent = parent;
    request.text = std::move(text);
    request.transparent = true;
    return Control::Create(std::make_shared<Label>(alignRight), std::move(request));
}

void Label::Paint(Canvas& canvas) {
    FillFromParent(canvas, Code::LabelColors);
    if (!IsEnabled())
        canvas.SetTextColor(Drawing::Theme::DisabledText);
    canvas.Text(Windows::GetText(Window()), Client(),
                Drawing::TextWordWrap | (alignRight_ ? Drawing::TextRight : Drawing::TextLeft));
}

} // namespace Platform::Controls
