/*
 * Puts the questions of a patch operation to the user as dialogs over the owner window, and gives
 * the outcome back to the operation as return values.
 */
#include "UI/PromptHandlers/PatchPromptHandler.h"

#include "Core/Phrases.h"
#include "UI/Dialogs/PatchDialog.h"
#include "UI/Dialogs/PatchOverflowDialog.h"

namespace UI::PromptHandlers {

using Core::GetPhrase;
using Core::Windows::WindowFlags;
using Dialogs::Form;

bool PatchPromptHandler::AskPatchParameters(PatchOperation& operation) {
    return Form::Run(std::make_unique<Dialogs::PatchDialog>(operation), owner_, GetPhrase(U"Patch", U"Title"),
                     WindowFlags::CentreOnParent);
}

PatchPromptHandler::Answer PatchPromptHandler::AskOverflow(const PatchOperation&, const DmxUniverse& full,
                                                           const DmxUniverse* next) {
    // This stands unless the dialog sets another answer. The result of `Run` isn't looked at, so a
    // dialog left without a choice cancels.
    Answer answer = Answer::Cancel;
    Form::Run(std::make_unique<Dialogs::PatchOverflowDialog>(full, next, answer), owner_,
              GetPhrase(U"Patch", U"Title"), WindowFlags::CentreOnCursor, {220, 100});
    return answer;
}

} // namespace UI::PromptHandlers
