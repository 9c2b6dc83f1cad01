#pragma once

#include "Core/Windows/Window.h"

namespace Core::Windows::Controls {

/// A window of the program around one native control that fills it: it passes on focus and enabling.
class ControlHost : public Window {
public:
    bool OnCreate(Event& event) override;
    void OnFocusChanged(Event& event) override;
    void OnSize(Event& event, uint32_t width, uint32_t height) override;
    intptr_t DefaultProcedure(const Message& message) override;

protected:
    virtual WindowHandle MakeControl() = 0;
    const WindowHandle& GetControl() const { return control_; }

private:
    WindowHandle control_;
};

} // namespace Core::Windows::Controls
