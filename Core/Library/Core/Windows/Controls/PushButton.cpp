/*
 * Wraps a native push button and works out the size that its caption needs.
 */
#include "Core/Windows/Controls/PushButton.h"

#include "Core/Windows/Controls/ControlText.h"
#include "Platform/Controls/PushButton.h"

#include <algorithm>

namespace Core::Windows::Controls {

PushButton* PushButton::Create(const WindowHandle& parent, const Types::String& caption, uint32_t id) {
    return Wrap(std::make_unique<PushButton>(),
                Platform::Controls::PushButton::Create(parent.GetHandle(), caption.ToStdString(), id));
}

Vector2i PushButton::GetPreferredSize() const {
    static constexpr Vector2i Padding{28, 8};
    static constexpr int32_t Narrowest = 75;
    const Types::String caption = GetText();
    const Vector2i text = MeasureControlText(caption);
    // The wider of the two measurements counts; the height comes from the first alone.
    const int32_t width = std::max(text.x, MeasureInOwnFont(*this, caption).x);
    // A caption 40 wide gives 68, which is raised to 75; one 60 wide gives 88.
    return {std::max(width + Padding.x, Narrowest), text.y + Padding.y};
}

} // namespace Core::Windows::Controls
