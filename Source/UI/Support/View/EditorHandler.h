#pragma once

namespace UI::Support {

class GxUiButton;

/// The view on which a tool lies in place of the navigator.
class EditorHandler {
public:
    /// The tool's own menu, beside the button.
    virtual void ShowEditorOptions(GxUiButton& button) = 0;
    /// The tool has ended, and may be dropped.
    virtual void EditorClosed() = 0;

protected:
    ~EditorHandler() = default;
};

} // namespace UI::Support
