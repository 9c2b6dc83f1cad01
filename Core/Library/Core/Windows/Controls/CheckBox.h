#pragma once

#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

/// Its parent gets `OnCommand` with its id after each click, when it has changed already.
class CheckBox : public SubClassWindow {
public:
    /// In a white window the check box is white, too.
    static CheckBox* Create(const WindowHandle& parent, const Types::String& caption, uint32_t id);

    explicit CheckBox(bool hasWhiteBackground) : hasWhiteBackground_(hasWhiteBackground) {}

    void SetChecked(bool checked); ///< tells nobody
    bool IsChecked() const;
    Vector2i GetPreferredSize() const; ///< for 96 DPI

    void ChooseColors(Canvas& canvas) const override;

private:
    bool hasWhiteBackground_;
};

} // namespace Core::Windows::Controls
