/*
 * Edits one line of text through a caret and a signed selection, and asks a handler to judge and
 * receive the result. Keys and characters change text_, then OnEdited marks the shaped block stale
 * and has the text validated; Draw shapes it again when needed. savedText_ holds the text to go
 * back to: Commit renews it, while Escape and the loss of focus restore it.
 */
#include "UI/Support/Widgets/GxUiEditBox.h"

#include "Core/Clock.h"
#include "Core/TextBoundaries.h"
#include "Core/Windows/KeyBinding.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace UI::Support {

using Core::Windows::KeyCode;

void GxUiEditBox::SetText(const String& text) {
    text_ = text;
    isShaped_ = false;
    // Without focus the caret is only kept within the new text: at 7, with a new length of 4, it
    // becomes 4.
    caret_ = HasFocus() ? text_.GetLength() : std::min(caret_, text_.GetLength());
    selection_ = 0;
}

Vector2i GxUiEditBox::GetPreferredSize() const {
    return {0, GetSpace().Scale(GetSpace().style.textSize)};
}

bool GxUiEditBox::OnMouse(MouseKind kind, Vector2i, Vector2f, uint32_t) {
    if (IsLeftPress(kind) && isEnabled)
        GetSpace().SetFocus(this);
    return IsLeftPress(kind) || kind == MouseKind::LeftUp;
}

void GxUiEditBox::OnFocusGained() {
    // Saved before the handler is called, so a text that it sets for editing is undone again
    // unless it gets committed.
    savedText_ = text_;
    handler_.OnEditBoxFocusGained(*this);
    isValid_ = true;
    caret_ = text_.GetLength();
    // The caret stands at the end and the selection reaches back to the start: for a length of 5
    // they are 5 and -5.
    selection_ = -static_cast<int32_t>(caret_);
    scroll_ = 0;
    caretTime_ = Core::GetMilliseconds();
}

void GxUiEditBox::OnFocusLost() {
    handler_.OnEditBoxFocusLost(*this);
    Restore();
}

void GxUiEditBox::Restore() {
    isValid_ = true;
    isEscapePressed_ = false;
    SetText(savedText_);
    // SetText takes the caret to the end only with the focus; here it goes there either way.
    caret_ = text_.GetLength();
}

/// Escape acts when it is released: were it let through before, the view would end what is being edited.
bool GxUiEditBox::OnKey(uint32_t keyCode, bool pressed, uint32_t modifiers) {
    if (keyCode != KeyCode::Escape)
        return pressed && Press(keyCode, modifiers);
    // Acts only on a release whose press came here too; a release alone finds the flag false and
    // does nothing.
    if (std::exchange(isEscapePressed_, pressed) && !pressed)
        Cancel();
    return true;
}

bool GxUiEditBox::Press(uint32_t keyCode, uint32_t modifiers) {
    const Core::TextBoundaries boundaries(GetSpace().GetLanguage(), text_);
    const uint32_t previous = boundaries.GetPrevious(caret_);
    const uint32_t next = boundaries.GetNext(caret_);
    // The other end of the selection: caret 5 with selection -3 gives 2.
    const auto end = static_cast<uint32_t>(static_cast<int32_t>(caret_) + selection_);
    const bool extend = modifiers & Platform::Windows::ModifierShift;
    // Without Shift, an arrow key just collapses a selection to its nearer end: with caret 5 and
    // selection -3, Left goes to 2 and Right stays at 5.
    const bool moves = extend || selection_ == 0;
    caretTime_ = Core::GetMilliseconds();
    switch (keyCode) {
    case KeyCode::Backspace:
        // With nothing selected, the step before the caret is selected first, so one deletion
        // serves both cases. If that selects nothing either, DeleteSelection leaves the text alone
        // and the handler isn't asked.
        if (selection_ == 0)
            MoveCaret(previous, true);
        DeleteSelection();
        return true;
    case KeyCode::Delete:
        if (selection_ == 0)
            MoveCaret(next, true);
        DeleteSelection();
        return true;
    case KeyCode::Left:
        MoveCaret(moves ? previous : std::min(caret_, end), extend);
        return true;
    case KeyCode::Right:
        MoveCaret(moves ? next : std::max(caret_, end), extend);
        return true;
    case KeyCode::Home:
        MoveCaret(0, extend);
        return true;
    case KeyCode::End:
        MoveCaret(text_.GetLength(), extend);
        return true;
    case KeyCode::Tab:
        handler_.OnEditBoxTab(*this, modifiers);
        return true;
    case KeyCode::Enter:
        Commit();
        return true;
    default:
        return false;
    }
}

bool GxUiEditBox::OnCharacter(char32_t character, uint32_t modifiers) {
    if (modifiers & (Platform::Windows::ModifierCtrl | Platform::Windows::ModifierAlt)) // a command
        return false;
    const bool isAllowed = allowedCharacters.IsNull() ||
                           allowedCharacters.GetView().find(character) != std::u32string_view::npos;
    // A character that isn't allowed still counts as handled, though the text stays as it is.
    if (!isAllowed)
        return true;
    // Not DeleteSelection, which would have the handler judge the text between the removal and the
    // insertion.
    EraseSelection();
    text_.Insert(caret_++, String::FromUtf32(&character, 1));
    caretTime_ = Core::GetMilliseconds();
    OnEdited();
    return true;
}

/// Extended, the selection keeps its other end.
void GxUiEditBox::MoveCaret(uint32_t target, bool extend) {
    // With caret 5 and selection -3 the fixed end is 2. Extended to 4, the selection becomes -3 +
    // 5 - 4 = -2, which again ends at 2. It has to be computed before caret_ changes.
    selection_ = extend ? selection_ + static_cast<int32_t>(caret_) - static_cast<int32_t>(target) : 0;
    caret_ = target;
}

void GxUiEditBox::DeleteSelection() {
    if (selection_ == 0)
        return;
    EraseSelection();
    OnEdited();
}

void GxUiEditBox::EraseSelection() {
    // Goes to the lower end first, where the removal starts: caret 5 with selection -3 becomes 2,
    // and 3 are removed from there. A positive selection leaves the caret in place.
    caret_ = static_cast<uint32_t>(static_cast<int32_t>(caret_) + std::min(selection_, 0));
    text_.Remove(caret_, static_cast<uint32_t>(std::abs(selection_)));
    selection_ = 0;
}

void GxUiEditBox::OnEdited() {
    isShaped_ = false;
    isValid_ = handler_.IsEditBoxTextValid(*this);
}

void GxUiEditBox::Commit() {
    isValid_ = handler_.IsEditBoxTextValid(*this);
    if (!isValid_)
        return;
    // Renewed before the handler is told, so if that call ends the focus, Restore brings back the
    // committed text and not the one before it.
    savedText_ = text_;
    handler_.OnEditBoxCommitted(*this);
}

void GxUiEditBox::Cancel() {
    Restore();
    if (HasFocus())
        GetSpace().SetFocus(nullptr);
    handler_.OnEditBoxCancelled(*this);
}

/// Leaves room for the caret beside the frame.
Rectangle GxUiEditBox::GetTextRect() const {
    const int32_t gap = GetSpace().Scale(2);
    return Rectangle::FromSize({gap, 0}, {GetWidth() - 2 * gap, GetHeight()});
}

/// Gives the offset of the text. While a long one is edited, its caret stays in sight.
int32_t GxUiEditBox::PlaceText() {
    const int32_t width = GetTextRect().GetWidth();
    const int32_t rest = width - block_.GetWidth();
    if (rest >= 0) {
        scroll_ = 0;
        return alignment == Alignment::Left ? 0 : alignment == Alignment::Right ? rest : rest / 2;
    }
    const int32_t caret = HasFocus() ? block_.GetCaretPosition(caret_) : 0;
    // Keeps the caret's position plus the scroll between 0 and width - 1. With a width of 100 and
    // the caret at 150 the limits are -150 and -51, so a scroll of 0 becomes -51 and the caret
    // shows at 99. Without focus the caret counts as 0, which brings the start of the text back
    // into view.
    scroll_ = std::clamp(scroll_, -caret, std::max(width - 1, 0) - caret);
    return scroll_;
}

void GxUiEditBox::Draw(const GxUiRenderContext& context, const DrawingState& state) {
    const GxUiSpace& space = GetSpace();
    const GxUiStyle& style = space.style;
    // The scale is compared as well, since it can change while the text stays the same.
    if (!isShaped_ || shapedScale_ != space.GetScale()) {
        block_.SetText(text_, style.textSize);
        isShaped_ = true;
        shapedScale_ = space.GetScale();
    }
    DrawingState content = state;
    if (hasBackground)
        DrawRectangle(context, content, GetLocalRect(), style.backgroundColor);
    if (HasFocus()) // Around the widget.
        DrawOutline(context, content, GetLocalRect().GetInner(-space.GetLineWidth()),
                    style.Dim(style.foregroundColor, style.activeIntensity));
    else if (isEnabled && IsMouseInside())
        DrawRectangle(context, content, GetLocalRect(), style.hoverColor);

    const int32_t offset = PlaceText();
    const Rectangle place = GetTextRect();
    if (HasFocus() && selection_ != 0) {
        content.color = style.selectionColor;
        block_.DrawSelection(context.buffer, content, place, offset, caret_, selection_);
        ++content.layer;
    }
    content.color = !isEnabled ? style.Dim(style.foregroundColor, style.disabledIntensity)
                    : isValid_ ? style.foregroundColor
                               : style.invalidTextColor;
    block_.Draw(context.buffer, content, place, offset);
    // On for the first 500 of every 1000 ms since caretTime_. Focus, key presses and typing renew
    // that time, so the caret shows right after them.
    const bool isCaretOn = (Core::GetMilliseconds() - caretTime_) % 1000 < 500;
    content.color = style.foregroundColor;
    if (HasFocus() && isCaretOn)
        block_.DrawCaret(context.buffer, content, place, offset, caret_);
}

} // namespace UI::Support
