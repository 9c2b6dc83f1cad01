#pragma once

#include "Core/Windows/SubClassWindow.h"

namespace Core::Windows::Controls {

/// A label. Its text wraps at its width.
class Static : public SubClassWindow {
public:
    enum Flags : uint32_t { WindowBackground = 1, Bold = 2, AlignRight = 4 };

    /// Its ground is that of its window.
    static Static* Create(const WindowHandle& parent, const Types::String& text, uint32_t flags = 0);

    explicit Static(uint32_t flags) : flags_(flags) {}

    uint32_t GetFlags() const { return flags_; }
    void SetTextColor(Platform::Drawing::Color color);
    void SetFontScale(float scale); ///< of the system font
    /// Of the text on one line, for 96 DPI.
    Vector2i GetPreferredSize() const;

    void ChooseColors(Canvas& canvas) const override;

protected:
    intptr_t HandleMessage(const Message& message) override;

private:
    void SetSystemFont();

    uint32_t flags_;
    Platform::Drawing::Color textColor_ = Theme::Text;
    float fontScale_ = 1;
};

} // namespace Core::Windows::Controls
