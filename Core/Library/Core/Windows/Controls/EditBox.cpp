/*
 * Wraps a native edit field and checks what is typed, the text as a whole, and what Enter and the
 * loss of focus do. The mode, chosen by the Create functions, decides which characters pass and
 * how the text is judged. SetText and edits by the user both end in CheckText, which keeps
 * isMarked_ up to date; MarkInvalid reads it when the parent is asked for colours. Handler calls
 * may destroy the box, so code that goes on after one asks Exists first.
 */
#include "Core/Windows/Controls/EditBox.h"

#include "Core/Windows/Controls/IntEditBoxFormatter.h"
#include "Platform/Controls/EditBox.h"

namespace Core::Windows::Controls {

namespace Expression = Types::Expression;
namespace Native = Platform::Controls::EditBox;
using Platform::Windows::Code;
using Platform::Windows::Key;
using Types::String;

namespace {

constexpr char32_t Backspace = 8;

bool Contains(const String& characters, char32_t character) {
    return characters.GetView().find(character) != std::u32string_view::npos;
}

} // namespace

// Creation

EditBox* EditBox::Create(const WindowHandle& parent, EditBoxHandler* handler, uint32_t flags) {
    return Make(parent, std::make_unique<EditBox>(), handler, flags);
}

EditBox* EditBox::CreateInteger(const WindowHandle& parent, EditBoxHandler* handler, uint32_t flags) {
    auto box = std::make_unique<EditBox>();
    box->mode_ = Mode::Integer;
    return Make(parent, std::move(box), handler, flags);
}

EditBox* EditBox::CreateMeasure(const WindowHandle& parent, EditBoxHandler* handler, Expression::Kind kind,
                                uint32_t flags) {
    auto box = std::make_unique<EditBox>();
    box->mode_ = Mode::Measure;
    box->kind_ = kind;
    return Make(parent, std::move(box), handler, flags);
}

EditBox* EditBox::CreateFormatted(const WindowHandle& parent, EditBoxHandler* handler,
                                  Types::Ref<EditBoxFormatter> formatter, uint32_t flags) {
    auto box = std::make_unique<EditBox>();
    // Without a formatter the box is a plain one, so CanType can use formatter_ unchecked in
    // Formatted mode.
    box->mode_ = formatter ? Mode::Formatted : Mode::Plain;
    box->formatter_ = std::move(formatter);
    return Make(parent, std::move(box), handler, flags);
}

EditBox* EditBox::Make(const WindowHandle& parent, std::unique_ptr<EditBox> box, EditBoxHandler* handler,
                       uint32_t flags) {
    box->handler_ = handler;
    box->flags_ = flags;
    // WantsEnterAndEscape isn't for the native control: HandleMessage reads it from flags_.
    return Wrap(std::move(box), Native::Create(parent.GetHandle(), flags & (HasEdge | IsReadOnly)));
}

// Text and values

void EditBox::SetText(const String& text) {
    SubClassWindow::SetText(text);
    Native::SelectAll(handle_);
    CheckText();
}

void EditBox::SetMeasureValue(float value) {
    // Text and value are stored before SetText, whose check already compares the two texts in
    // Evaluate.
    measureText_ = Expression::FormatValue(value, kind_, false, true);
    measureValue_ = value;
    SetText(measureText_);
}

bool EditBox::IsValid() const {
    float value = 0;
    // Without a formatter, Plain and Integer boxes accept any text, even an empty one or a lone
    // minus sign.
    return mode_ == Mode::Measure ? Evaluate(value) : !formatter_ || formatter_->Validate(GetText());
}

bool EditBox::Evaluate(float& value) const {
    // As long as the text is the one that was set, the exact value comes back instead of the one
    // parsed from rounded digits. Before SetMeasureValue the stored text is null, and the text is
    // parsed.
    if (!measureText_.IsNull() && GetText() == measureText_) {
        value = measureValue_;
        return true;
    }
    Expression::Error error = Expression::Error::None;
    value = Expression::Evaluate(GetText(), kind_, Expression::GetDefaultUnit(), error);
    return error == Expression::Error::None;
}

bool EditBox::GetMeasureValue(float& value) const {
    // Evaluate writes its result even when it fails, so the caller's value is touched only after
    // success.
    float found = 0;
    if (!Evaluate(found))
        return false;
    value = found;
    return true;
}

float EditBox::EvaluateMeasure() const {
    float value = 0;
    return Evaluate(value) ? value : 0;
}

int32_t EditBox::GetIntValue() const {
    return LeadingInteger(GetText()).value;
}

void EditBox::CheckText() {
    const bool isWrong = !IsValid();
    // Repaints only when the state changes, not at each key.
    if (isWrong == isMarked_)
        return;
    isMarked_ = isWrong;
    Repaint();
}

void EditBox::MarkInvalid(const Message& fieldColors) {
    // Null when the sender is another kind of control.
    const auto* const box = dynamic_cast<const EditBox*>(GetControlObject(fieldColors.sender));
    if (box && box->isMarked_)
        fieldColors.canvas->SetTextColor(Theme::InvalidText);
}

// Input

intptr_t EditBox::HandleMessage(const Message& message) {
    switch (message.code) {
    case Code::KeysWanted: {
        const bool isOurs = flags_ & WantsEnterAndEscape;
        return TextField::HandleMessage(message) |
               (isOurs ? Platform::Windows::NeedsEnter | Platform::Windows::NeedsEscape : 0);
    }
    case Code::KeyDown:
        if (message.key != Key::Enter && message.key != Key::Escape)
            break;
        // Comes before the handler is called, as that may destroy the box. The base class doesn't
        // get these two keys.
        Platform::Windows::DropCharacters();
        if (message.key == Key::Enter)
            PressEnter();
        else if (handler_)
            handler_->OnCancel(*this);
        return 0;
    case Code::Character:
        // With Ctrl held, characters pass unchecked, as shortcuts such as Ctrl+C arrive as control
        // characters.
        if (!(message.modifiers & Platform::Windows::ModifierCtrl) && !CanType(message.character))
            return 0;
        break;
    case Code::FocusLost:
        LoseFocus();
        // The handler may have destroyed the box in LoseFocus; the base class must not go on with
        // it then.
        if (!Exists())
            return 0;
        break;
    default:
        break;
    }
    return TextField::HandleMessage(message);
}

bool EditBox::CanType(char32_t character) const {
    switch (mode_) {
    case Mode::Plain:
        return true;
    case Mode::Integer:
        return character == Backspace || Contains(U"-0123456789", character);
    case Mode::Measure:
        return Contains(Expression::GetValidCharacters(kind_), character);
    case Mode::Formatted: {
        const String allowed = formatter_->GetAllowedCharacters();
        return character == Backspace || allowed.IsNull() || Contains(allowed, character);
    }
    }
    return false;
}

void EditBox::OnTextEdited() {
    CheckText();
    if (handler_)
        handler_->OnTextChanged(*this);
}

void EditBox::PressEnter() {
    // With a text that isn't valid, Enter does nothing. The answer of OnCommit isn't used here: a
    // refused text just stays, without OnReject.
    if (handler_ && IsValid())
        handler_->OnCommit(*this, true);
}

void EditBox::LoseFocus() {
    if (isClosing_ || !handler_)
        return;
    // OnCommit is asked only about a valid text. OnReject follows for one that is invalid or
    // refused, unless OnCommit has destroyed the box.
    const bool isTaken = IsValid() && handler_->OnCommit(*this, false);
    if (!isTaken && Exists())
        handler_->OnReject(*this);
}

} // namespace Core::Windows::Controls
