/*
 * Shows the keys of an action in a table cell and records new ones. `BeginEdit` lays a `Recorder`
 * over the cell; function keys are taken in `OnKey`, characters in `OnCharacter`. A usable key
 * goes to `Record`, which closes the editor and then has `SetValue` bind the key and tell the
 * handlers. Escape and the loss of the focus close the editor with nothing bound. The conflicts
 * are shared with other rows and only read here.
 */
#include "UI/Windows/KeyBindingProperty.h"

#include "Core/Windows/Controls/EditableList.h"
#include "Core/Windows/Window.h"

#include <algorithm>

namespace UI::Windows {

using namespace Core::Windows;

namespace {

constexpr int MarkMargin = 2; ///< beside the edge of the cell

} // namespace

/// Lies over the cell. It takes every key, so that the dialog around it gets none.
class KeyBindingProperty::Recorder : public Window {
public:
    explicit Recorder(KeyBindingProperty& property) : property_(property) {}

    bool OnCreate(Event&) override;
    void OnKey(Event& event, uint32_t keyCode, bool isPressed, uint32_t modifiers) override;
    void OnCharacter(Event& event, char32_t character, uint32_t modifiers) override;
    void OnFocusChanged(Event& event) override;
    void OnTimer(Event& event, uint32_t id) override;
    void OnPaint(Event& event, PaintContext& context) override;

private:
    static constexpr uint32_t BlinkPeriod = 700;

    void Record(const KeyBinding& binding);

    KeyBindingProperty& property_;
    bool isHintShown_ = false;
};

bool KeyBindingProperty::Recorder::OnCreate(Event&) {
    StartTimer(1, BlinkPeriod);
    return true;
}

/// Keys without a code come to `OnCharacter`.
void KeyBindingProperty::Recorder::OnKey(Event& event, uint32_t keyCode, bool isPressed, uint32_t modifiers) {
    // Releases count as handled too, and so do keys that do nothing here, so that Tab or Enter
    // can't act on the dialog.
    event.handled = keyCode != KeyCode::None;
    if (!isPressed)
        return;
    // `EndEdit` and `Record` both end this window, so nothing after them may use a member.
    if (keyCode == KeyCode::Escape)
        property_.EndEdit();
    else if (keyCode >= KeyCode::F1 && keyCode <= KeyCode::F19)
        Record(KeyBinding::FromKey(keyCode, modifiers));
}

void KeyBindingProperty::Recorder::OnCharacter(Event&, char32_t character, uint32_t modifiers) {
    // The first range holds plus, comma, minus and full stop; the slash comes right after it and
    // is left out. Ctrl+S is recorded, while S alone leaves the editor open and waiting.
    const bool isBindable =
        (character >= U'+' && character <= U'.') || (character >= U'0' && character <= U'9') ||
        (character >= U'A' && character <= U'Z') || (character >= U'a' && character <= U'z');
    if (isBindable && modifiers & Platform::Windows::ModifierCtrl)
        Record(KeyBinding::FromCharacter(character, modifiers));
}

/// The editor is gone afterwards.
void KeyBindingProperty::Recorder::Record(const KeyBinding& binding) {
    // Closing the editor ends the recorder, and `property_` with it, so the reference is copied
    // first. For the same reason `binding` must not be stored in the recorder; both callers pass a
    // temporary.
    KeyBindingProperty& property = property_;
    property.editor_.Close();
    property.SetValue(binding);
}

void KeyBindingProperty::Recorder::OnFocusChanged(Event&) {
    if (!HasFocus())
        property_.EndEdit();
}

void KeyBindingProperty::Recorder::OnTimer(Event&, uint32_t) {
    isHintShown_ = !isHintShown_;
    Repaint();
}

/// Reminds from time to time that a letter needs Ctrl.
void KeyBindingProperty::Recorder::OnPaint(Event&, PaintContext& context) {
    const Vector2i size = GetContentSize();
    const int line = 2 * Theme::LineWidth(context.canvas.Dpi());
    context.canvas.Fill({0, 0, size.x, size.y}, Theme::Highlight);
    context.canvas.Fill({line, line, size.x - line, size.y - line}, Theme::Window);
    context.canvas.SetTextColor(Theme::Text);
    if (isHintShown_)
        context.DrawText(U"Ctrl", Controls::GetValuePlace({0, 0, size.x, size.y}, context.canvas.Dpi()),
                         TextAlignment::Right);
}

bool KeyBindingProperty::BeginEdit(InlineEditingHost& host, const Rectangle& cell) {
    auto* const recorder = Window::Create(std::make_unique<Recorder>(*this), host.GetEditorParent(), U"",
                                          WindowFlags::Child | WindowFlags::Plain | WindowFlags::WantAllKeys);
    if (!recorder)
        return false;
    editor_.Open(host, *recorder, cell);
    return true;
}

/// Told also when it is the old one: the user has chosen it.
void KeyBindingProperty::SetValue(const KeyBinding& binding) {
    // The action is bound first, because a handler may look at its binding as soon as it is told.
    // `Clear` and `Reset` come this way as well.
    action_.Bind(binding);
    TellChanged();
}

// Looks

int32_t KeyBindingProperty::MeasureValue(PaintContext& context) const {
    return MeasureText(context.canvas, action_.binding.GetText()).x;
}

void KeyBindingProperty::DrawValue(PaintContext& context, const Rectangle& cell) const {
    if (action_.binding.kind == KeyBinding::Kind::None)
        return;
    Rectangle place = cell;
    // The list is looked up at each drawing, so a repaint is enough to show a new mark or drop an
    // old one.
    if (std::ranges::find(conflicts_.bindings, action_.binding) != conflicts_.bindings.end())
        place.left += DrawMark(context, cell);
    context.DrawText(action_.binding.GetText(), place, TextAlignment::Right);
}

int32_t KeyBindingProperty::DrawMark(PaintContext& context, const Rectangle& cell) const {
    const int dpi = context.canvas.Dpi();
    const int margin = Theme::Scale(MarkMargin, dpi);
    const int left = cell.left - Theme::Scale(Controls::ValueMargin, dpi) + margin;
    // At 96 DPI the margin is 2, so a cell 18 high gets a mark of 18 + 2 - 4 = 16 each way.
    const int side = cell.GetHeight() + 2 - 2 * margin; // the cell has a line above and below its value
    const auto image = conflicts_.mark ? conflicts_.mark->GetImage(static_cast<uint32_t>(side),
                                                                   static_cast<uint32_t>(side), false)
                                       : nullptr;
    if (image)
        context.DrawImage(std::as_const(*image).GetPixels().data(), true, {side, side},
                          Rectangle::FromSize({left, cell.top - 1 + margin}, {side, side}));
    // The width counts from the left edge of the cell. It is the same without an image, so the
    // text keeps its place either way.
    return left + side - cell.left + margin;
}

} // namespace UI::Windows
