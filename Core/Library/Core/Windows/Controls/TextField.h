#pragma once

#include "Core/Windows/SubClassWindow.h"
#include "Platform/Controls/EditBox.h"

namespace Core::Windows::Controls {

/// What edit boxes and text windows share: they notice every change that the user makes, soon after it was
/// made.
class TextField : public SubClassWindow {
public:
    enum Flags : uint32_t {
        HasEdge = Platform::Controls::EditBox::HasEdge,
        IsReadOnly = Platform::Controls::EditBox::IsReadOnly
    };

protected:
    intptr_t HandleMessage(const Message& message) override;
    /// Also after typed characters that a field which can't be written in refuses.
    virtual void OnTextEdited() = 0;

private:
    void PostEdited();

    bool isTyping_ = false;
};

} // namespace Core::Windows::Controls
