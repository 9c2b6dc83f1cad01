/*
 * Shows a warning with a check box and reports whether the user ticked it. Confirm writes the
 * answer through a reference to a local variable of Run, so the form must be done before Run
 * returns. Remembering the answer is left to the caller.
 */
#include "UI/Dialogs/SuppressableWarningDialog.h"

#include "Core/Phrases.h"

namespace UI::Dialogs {

using Core::GetPhrase;

namespace {

constexpr uint32_t SuppressId = 123;

} // namespace

bool SuppressableWarningDialog::Run(const String& title, const String& message) {
    // Stays false unless Confirm runs with the box ticked.
    bool isSuppressed = false;
    Form::Run(std::make_unique<SuppressableWarningDialog>(message, isSuppressed), {}, title,
              WindowFlags::TopMost | WindowFlags::CentreOnCursor | WindowFlags::NoMinMaxBoxes, {});
    return isSuppressed;
}

void SuppressableWarningDialog::Build(FormGroup& column) {
    FormGroup row = column.AddRow(18);
    row.AddPicture("Images/Warning.png");
    FormGroup text = row.AddColumn();
    text.AddWrappedText(message_, 2.0f / 3, 2);
    FormGroup last = text.AddLastRow();
    checkBox_ =
        last.AddCheckBox(GetPhrase(U"SuppressableDialog", U"DontShowWarningAgain"), SuppressId, false);
    last.AddFiller();
    last.AddButton(GetPhrase(U"Common", U"Ok"), ConfirmId);
}

} // namespace UI::Dialogs
