/*
 * Runs a dialog from its creation to its answer. `OnCreate` has `Build` add the controls, and from
 * then on each change leads to `Check`, which enables or disables the confirming button. A click
 * on that button goes to `Finish`, which may still refuse, and otherwise confirms, reports to
 * `Run` and closes.
 */
#include "UI/Dialogs/Form.h"

#include "Platform/Windows/Window.h"

#include <algorithm>

namespace UI::Dialogs {

namespace {

/// Combo boxes always have a value.
bool IsValid(const WindowHandle& input) {
    // The cast gives null for whatever isn't an edit box, and that counts as valid.
    const auto* const field = dynamic_cast<const EditBox*>(Core::Windows::GetControlObject(input));
    return !field || !field->IsEnabled() || field->IsValid();
}

} // namespace

bool Form::Run(std::unique_ptr<Form> form, const WindowHandle& owner, const String& title, uint32_t flags,
               Vector2i size) {
    // Kept outside the form, which is gone by the time the answer is read.
    bool isConfirmed = false;
    form->isConfirmed_ = &isConfirmed;
    RunModal(std::move(form), owner, title, flags, size.x, size.y);
    return isConfirmed;
}

bool Form::OnCreate(Event&) {
    FormGroup column(controls_, layout_);
    Build(column);
    SetMinimumSizeProvider([this] { return GetLeastSize(); });
    Check();
    if (!HasFocus())
        FocusFirstInput();
    return true;
}

void Form::FocusFirstInput() {
    const auto first = std::ranges::find_if(controls_.inputs, &WindowHandle::IsEnabled);
    if (first != controls_.inputs.end())
        first->SetFocus();
    else if (controls_.confirmButton)
        controls_.confirmButton->SetFocus();
}

void Form::OnSize(Event&, uint32_t, uint32_t) {
    layout_.Place(*this, {}, GetContentSize());
}

bool Form::Check() {
    // `AcceptValues` is asked last, so it can rely on valid fields.
    const bool isValid = std::ranges::all_of(controls_.inputs, IsValid) && AcceptValues();
    if (controls_.confirmButton)
        controls_.confirmButton->Enable(isValid);
    return isValid;
}

void Form::FitContent() {
    ApplyMinimumSize();
    layout_.Place(*this, {}, GetContentSize());
}

bool Form::Work(const String& what, const std::function<bool()>& work) {
    const WindowHandle focus = Platform::Windows::GetFocus();
    std::vector<Platform::Windows::Handle> controls = Platform::Windows::GetChildren(GetHandle());
    // What was disabled before is left out, or the end of the work would enable it.
    std::erase_if(controls, [](auto control) { return !Platform::Windows::IsEnabledItself(control); });
    const String caption = controls_.confirmButton->GetText();
    const auto show = [&](const String& text, bool isWorking) {
        controls_.confirmButton->SetText(text);
        FitContent();
        for (const Platform::Windows::Handle control : controls)
            Platform::Windows::Enable(control, !isWorking);
    };
    show(what, true);
    // `work` blocks this call, so the new text must be painted before it starts.
    Platform::Windows::PaintNow();
    const bool isDone = work();
    show(caption, false);
    // Disabled controls can't hold the focus, so it is given back after they are enabled.
    focus.SetFocus();
    return isDone;
}

/// Enter and Escape come here also without a button for them; then there is no sender.
void Form::OnCommand(Event&, const WindowHandle& sender, uint32_t, uint32_t id) {
    if (sender.IsNull() || id == 0)
        return;
    if (id == ConfirmId)
        return Finish();
    if (id == CancelId)
        return EndModal();
    OnClicked(id);
    // The handler may have closed the form, and then there are no controls left to check.
    if (Exists())
        Check();
}

/// What was typed last may not have been looked at yet.
void Form::Finish() {
    if (!Check() || !PrepareConfirmation())
        return;
    Confirm();
    // Null when the form wasn't started by `Run`.
    if (isConfirmed_)
        *isConfirmed_ = true;
    EndModal();
}

} // namespace UI::Dialogs
