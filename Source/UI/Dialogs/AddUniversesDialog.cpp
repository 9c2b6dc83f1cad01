/*
 * Asks for two whole numbers and hands them back through the caller's request. Build fills the
 * fields from it, OnTextChanged corrects them while the user types, and Confirm writes both back.
 */
#include "UI/Dialogs/AddUniversesDialog.h"

#include "Core/Phrases.h"
#include "Core/Types/StringFormatter.h"

#include <limits>

namespace UI::Dialogs {

using Core::GetPhrase;

namespace {

constexpr int32_t HighestCount = 8192;
// Leaves room for the highest count, so that first number plus count stays within int32_t:
// 2147475455 + 8192 = 2147483647.
constexpr int32_t HighestNumber = std::numeric_limits<int32_t>::max() - HighestCount;

} // namespace

bool AddUniversesDialog::Run(const WindowHandle& owner, Request& request) {
    return Form::Run(std::make_unique<AddUniversesDialog>(request), owner,
                     GetPhrase(U"AddUniversesDialog", U"Title"));
}

void AddUniversesDialog::Build(FormGroup& column) {
    FormGroup table = column.AddTable(2, 2);
    table.AddLabel(GetPhrase(U"AddUniversesDialog", U"NumberOfUniverses"));
    count_ = table.AddInteger(request_.count, 1, HighestCount);
    table.AddLabel(GetPhrase(U"AddUniversesDialog", U"FirstUniverseName"));
    firstNumber_ = table.AddInteger(request_.firstNumber, 1, HighestNumber);
    column.AddButtons(GetPhrase(U"Common", U"Add"));
}

/// A number that is out of range becomes the nearest one. An empty field waits for one.
void AddUniversesDialog::OnTextChanged(EditBox& box) {
    if (!box.IsValid() && !box.GetText().IsNullOrEmpty()) {
        // Both fields begin at 1, so only the upper end differs: 9000 becomes 8192 as a count, but
        // is valid as a first number.
        const int32_t highest = &box == count_ ? HighestCount : HighestNumber;
        box.SetText(Core::Types::Format(U"{0}", box.GetIntValue() < 1 ? 1 : highest));
    }
    Form::OnTextChanged(box);
}

void AddUniversesDialog::Confirm() {
    request_ = {count_->GetIntValue(), firstNumber_->GetIntValue()};
}

} // namespace UI::Dialogs
