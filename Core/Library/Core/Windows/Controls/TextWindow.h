#pragma once

#include "Core/Windows/Controls/TextField.h"

namespace Core::Windows::Controls {

class TextWindow;

class TextWindowHandler {
public:
    virtual void OnTextChanged(TextWindow& window) = 0; ///< by the user

protected:
    ~TextWindowHandler() = default;
};

/// A text of several lines. Enter makes a new one; Tab leaves the field.
class TextWindow : public TextField {
public:
    static TextWindow* Create(const WindowHandle& parent, uint32_t flags);

    void SetHandler(TextWindowHandler* handler) { handler_ = handler; }

protected:
    intptr_t HandleMessage(const Message& message) override;
    void OnTextEdited() override;

private:
    TextWindowHandler* handler_ = nullptr;
};

} // namespace Core::Windows::Controls
