/*
 * Tells which universe is full, names the next one if there is one, and writes the user's choice
 * to the caller's answer. Continue goes through AcceptValues and Confirm; the two buttons with
 * their own ids go through OnClicked, which closes the dialog itself.
 */
#include "UI/Dialogs/PatchOverflowDialog.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Universes/DmxUniverse.h"

namespace UI::Dialogs {

using Core::GetPhrase;
using Core::Types::Format;

namespace {

enum ButtonId : uint32_t { ContinueUntilCompleteId = 101, StopId };

} // namespace

void PatchOverflowDialog::Build(FormGroup& column) {
    const String message =
        next_ ? Format(GetPhrase(U"Patch", U"OverflowWithContinue"), full_.name.Get(), next_->name.Get())
              : Format(GetPhrase(U"Patch", U"OverflowWithoutContinue"), full_.name.Get());
    column.AddWrappedText(message, 0.5f, 3);
    FormGroup last = column.AddLastRow();
    last.AddFiller();
    last.AddButton(GetPhrase(U"Common", U"Continue"), ConfirmId);
    last.AddButton(GetPhrase(U"Patch", U"ContinueUntilComplete"), ContinueUntilCompleteId);
    last.AddButton(GetPhrase(U"Common", U"Stop"), StopId);
    last.AddButton(GetPhrase(U"Common", U"Abort"), CancelId);
}

void PatchOverflowDialog::OnClicked(uint32_t id) {
    // Any id but StopId counts as ContinueUntilComplete, so another button would need its own
    // case.
    answer_ = id == StopId ? Answer::Stop : Answer::ContinueUntilComplete;
    EndModal();
}

} // namespace UI::Dialogs
