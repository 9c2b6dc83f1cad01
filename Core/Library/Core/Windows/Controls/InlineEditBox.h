#pragma once

#include "Core/Windows/Controls/EditBox.h"
#include "Core/Windows/Controls/InlineEditor.h"

namespace Core::Windows::Controls {

/// Edits a property in an edit box: Enter and the loss of the focus take what was typed, Escape drops it.
class InlineEditBox : private EditBoxHandler {
public:
    /// Sets the property's value. False: it isn't one. The box stays after Enter, and closes without the
    /// focus.
    using Take = std::function<bool(const EditBox& box)>;
    /// Such as `EditBox::CreateInteger`.
    using Create =
        std::function<EditBox*(const WindowHandle& parent, EditBoxHandler* handler, uint32_t flags)>;

    InlineEditBox(Types::Property& property, Take take) : editor_(property), take_(std::move(take)) {}

    /// The box, which is empty yet, or null.
    EditBox* Open(InlineEditor::Host& host, const Rectangle& cell, const Create& create);
    bool IsOpen() const { return editor_.IsOpen(); }
    void Close() { editor_.Close(); }

private:
    void OnCancel(EditBox& box) override;
    void OnTextChanged(EditBox&) override { isEdited_ = true; }
    bool OnCommit(EditBox& box, bool byEnter) override;
    void OnReject(EditBox& box) override;

    InlineEditor editor_;
    Take take_;
    bool isEdited_ = false;
};

} // namespace Core::Windows::Controls
