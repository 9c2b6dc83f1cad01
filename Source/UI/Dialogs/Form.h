#pragma once

#include "Core/Windows/Window.h"
#include "UI/Dialogs/FormGroup.h"

#include <functional>

namespace UI::Dialogs {

using Core::Windows::WindowFlags;

/// A dialog of labelled fields, with one check of everything typed.
///
///     class CountDialog : public Form {
///     public:
///         explicit CountDialog(int32_t& count) : answer_(count) {}
///
///     private:
///         void Build(FormGroup& column) override {
///             FormGroup row = column.AddRow();
///             row.AddLabel(GetPhrase(U"CountDialog", U"Count"));
///             count_ = row.AddInteger(answer_, 1, 100);
///             column.AddButtons(GetPhrase(U"Common", U"Apply"));
///         }
///         void Confirm() override { answer_ = count_->GetIntValue(); }
///         ...
///     };
///
///     int32_t count = 1; // The dialog is gone when it has run.
///     if (Form::Run(std::make_unique<CountDialog>(count), owner, GetPhrase(U"CountDialog", U"Title")))
///
/// The confirming button works while every enabled field is valid and `AcceptValues` agrees. Disabled fields
/// aren't checked: `EvaluateMeasure` and `GetIntValue` give their value, and 0 for none.
class Form : public Core::Windows::Window,
             protected Core::Windows::Controls::EditBoxHandler,
             protected Core::Windows::Controls::ComboBoxHandler {
public:
    /// True when the user has confirmed. The size is for 96 DPI; it grows to what the controls need.
    static bool Run(std::unique_ptr<Form> form, const WindowHandle& owner, const String& title,
                    uint32_t flags = WindowFlags::CentreOnCursor, Vector2i size = {40, 40});

    bool OnCreate(Event& event) override;
    void OnCommand(Event& event, const WindowHandle& sender, uint32_t notification, uint32_t id) override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;

protected:
    virtual void Build(FormGroup& column) = 0;
    /// Asked after each change, when every enabled field is valid. False: the values don't go together.
    virtual bool AcceptValues() { return true; }
    /// What may fail comes before the rest. False: the user knows why, and the form stays open.
    virtual bool PrepareConfirmation() { return true; }
    /// The form closes afterwards.
    virtual void Confirm() {}
    /// One of the form's own buttons or check boxes.
    virtual void OnClicked(uint32_t /*id*/) {}
    /// In pixels.
    virtual Vector2i GetLeastSize() const { return layout_.GetPreferredSize(*this); }

    /// After changes that the user hasn't made in a field. False: the form can't be confirmed.
    bool Check();
    void FitContent(); ///< after a label has got another text
    /// For what takes long: meanwhile no control works, and the confirming button has this text.
    bool Work(const String& what, const std::function<bool()>& work);

    void OnTextChanged(EditBox&) override { Check(); }
    void OnSelectionChanged(ComboBox&) override { Check(); }

private:
    void FocusFirstInput();
    void Finish();

    BoxLayout layout_{Core::Windows::Orientation::Vertical};
    FormControls controls_{*this, this, this};
    bool* isConfirmed_ = nullptr; ///< the answer of `Run`
};

} // namespace UI::Dialogs
