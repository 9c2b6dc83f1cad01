/*
 * Ends the editing in place when the list scrolls, marks wrong texts in its editors, and keeps
 * Enter from the dialog.
 */
#include "Core/Windows/Controls/EditableList.h"

#include "Core/Windows/Controls/EditBox.h"

namespace Core::Windows::Controls {

using Platform::Windows::Code;

intptr_t EditableList::HandleMessage(const Message& message) {
    // The function must not be empty, as it is called unchecked.
    if (message.code == Code::Scrolled)
        finishEdit_();
    const intptr_t answer = SubClassWindow::HandleMessage(message);
    // After the base class, whose usual text colour would otherwise replace the red.
    if (message.code == Code::FieldColors)
        EditBox::MarkInvalid(message);
    // In a dialog, Enter would go to the default button.
    return message.code == Code::KeysWanted ? answer | Platform::Windows::NeedsEnter : answer;
}

Rectangle GetValuePlace(const Platform::Drawing::Rect& cell, int dpi) {
    const int side = Theme::Scale(ValueMargin, dpi);
    return ToRectangle({cell.left + side, cell.top + 1, cell.right - side, cell.bottom - 1});
}

} // namespace Core::Windows::Controls
