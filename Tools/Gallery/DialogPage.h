#pragma once

#include "Core/Windows/BoxLayout.h"
#include "Core/Windows/Window.h"
#include "Gallery/Page.h"

namespace Gallery {

/// A page made of the program's own classes. What its buttons want is for the window around it.
class DialogPage : public Core::Windows::Window {
public:
    void OnSize(Event&, uint32_t, uint32_t) override { layout_.Place(*this, {}, GetContentSize()); }
    intptr_t DefaultProcedure(const Core::Windows::Message& message) override {
        return message.code == Platform::Windows::Code::Command
                   ? Platform::Windows::Send(GetParent().GetHandle(), message)
                   : Window::DefaultProcedure(message);
    }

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
