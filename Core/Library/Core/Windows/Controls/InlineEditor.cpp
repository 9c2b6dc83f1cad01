#include "Core/Windows/Controls/InlineEditor.h"

#include <utility>

namespace Core::Windows::Controls {

void InlineEditor::Open(Host& host, const WindowHandle& control, const Rectangle& cell) {
    host_ = &host;
    control_ = control;
    control_.Move({cell.left, cell.top}, {cell.GetWidth(), cell.GetHeight()});
    control_.BringToTop();
    control_.SetFocus();
}

void InlineEditor::Close(bool isConfirmed) {
    Host* const host = std::exchange(host_, nullptr);
    if (!host)
        return;
    std::exchange(control_, {}).Destroy();
    host->EditingEnded(property_, isConfirmed);
}

} // namespace Core::Windows::Controls
