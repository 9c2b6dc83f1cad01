#include "Core/Windows/Controls/InlineEditBox.h"

namespace Core::Windows::Controls {

EditBox* InlineEditBox::Open(InlineEditor::Host& host, const Rectangle& cell, const Create& create) {
    EditBox* const box = create(host.GetEditorParent(), this, EditBox::WantsEnterAndEscape);
    isEdited_ = false;
    if (box)
        editor_.Open(host, *box, cell);
    return box;
}

void InlineEditBox::OnCancel(EditBox&) {
    editor_.Close();
}

void InlineEditBox::OnReject(EditBox&) {
    editor_.Close();
}

/// Without Enter, an unchanged text sets nothing. Whoever is told of the new value may end the editing, and
/// delete the property.
bool InlineEditBox::OnCommit(EditBox& box, bool byEnter) {
    if (!editor_.IsOpen())
        return true;
    if (!byEnter && !isEdited_) {
        editor_.Close();
        return true;
    }
    const WindowHandle opened = box;
    const Take take = take_;
    if (!take(box))
        return false;
    if (opened.Exists())
        editor_.Close(true);
    return true;
}

} // namespace Core::Windows::Controls
