#pragma once

#include "UI/Support/Widgets/GxUiLabel.h"
#include "UI/Support/Widgets/GxUiTextBlock.h"

namespace UI::Support {

class GxUiEditBox;

/// Any of these may drop the box.
class GxUiEditBoxHandler {
public:
    virtual void OnEditBoxFocusGained(GxUiEditBox& /*box*/) {}
    virtual bool IsEditBoxTextValid(GxUiEditBox& /*box*/) { return true; }
    virtual void OnEditBoxTab(GxUiEditBox& /*box*/, uint32_t /*modifiers*/) {}
    virtual void OnEditBoxCommitted(GxUiEditBox& /*box*/) {} ///< by Enter, with a valid text
    virtual void OnEditBoxCancelled(GxUiEditBox& /*box*/) {} ///< the old text is back
    virtual void OnEditBoxFocusLost(GxUiEditBox& /*box*/) {} ///< afterwards the old text comes back

protected:
    ~GxUiEditBoxHandler() = default;
};

/// One line of text that can be edited. A press selects all of it, Enter commits it, Escape brings the old
/// one back.
class GxUiEditBox : public GxUiWindow {
public:
    using String = Core::Types::String;
    using Alignment = GxUiLabel::Alignment;

    GxUiEditBox(GxUiWindow& parent, GxUiEditBoxHandler& handler)
        : GxUiWindow(parent, Plain), handler_(handler), block_(GetSpace()) {}

    void SetText(const String& text);
    const String& GetText() const { return text_; }

    Vector2i GetPreferredSize() const override;
    bool OnMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    bool OnKey(uint32_t keyCode, bool pressed, uint32_t modifiers) override;
    bool OnCharacter(char32_t character, uint32_t modifiers) override;
    void OnFocusGained() override;
    void OnFocusLost() override;
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

    Alignment alignment = Alignment::Right;
    bool hasBackground = true;
    bool isEnabled = true;    ///< Else it takes no press.
    String allowedCharacters; ///< null: all

private:
    bool HasFocus() const { return GetSpace().GetFocus() == this; }
    bool Press(uint32_t keyCode, uint32_t modifiers);
    void MoveCaret(uint32_t target, bool extend);
    void DeleteSelection();
    void EraseSelection();
    void Commit();
    void Cancel();
    void Restore();
    void OnEdited();
    Rectangle GetTextRect() const;
    int32_t PlaceText();

    GxUiEditBoxHandler& handler_;
    GxUiTextBlock block_;
    String text_;
    String savedText_; ///< when the focus came, or when it was committed last
    bool isValid_ = true;
    bool isShaped_ = false;
    float shapedScale_ = 0;
    uint32_t caret_ = 0;
    int32_t selection_ = 0; ///< from the caret on; negative: before it
    uint32_t caretTime_ = 0;
    int32_t scroll_ = 0;
    bool isEscapePressed_ = false;
};

} // namespace UI::Support
