#pragma once

#include "Gallery/Page.h"

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Window.h"

namespace Gallery {

/// A page made of the program's own classes. It fills the page, and can be opened as a modal dialog.
class DialogPage : public Core::Windows::Window {
public:
    void OnSize(Event&, uint32_t, uint32_t) override { layout_.Place(*this, {}, GetContentSize()); }

protected:
    Core::Windows::BoxLayout layout_{Core::Windows::Orientation::Vertical};
};

template <typename T>
void FillWith(Handle page) {
    using Core::Windows::WindowFlags;
    const auto size = Core::Windows::WindowHandle(page).GetClientSize();
    Core::Windows::Window::Create(std::make_unique<T>(), page, U"", WindowFlags::Child | WindowFlags::Plain,
                                  0, 0, size.x, size.y);
}

} // namespace Gallery
