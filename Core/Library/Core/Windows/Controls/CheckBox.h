#pragma once

#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

/// Its parent gets `OnCommand` with its id after each click, when it has changed already.
class CheckBox : public SubClassWindow {
public:
    /// Its ground is that of its window.
    static CheckBox* Create(const WindowHandle& parent, const Types::String& caption, uint32_t id);

    explicit CheckBox(bool hasWindowBackground) : hasWindowBackground_(hasWindowBackground) {}

    void SetChecked(bool checked); ///< tells nobody
    bool IsChecked() const;
    Vector2i GetPreferredSize() const; ///< for 96 DPI

    void ChooseColors(Canvas& canvas) const override;

private:
    bool hasWindowBackground_;
};

} // namespace Core::Windows::Controls
