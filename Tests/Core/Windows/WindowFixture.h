#pragma once

#include "Core/Process.h"
#include "Core/Types/Property.h"
#include "Core/Windows/Window.h"
#include "Core/Windows/WindowSystem.h"
#include "Platform/Windows/MemoryDisplay.h"

#include <gtest/gtest.h>

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace Core::Windows {

/// Closes a window as soon as a value is set.
struct ClosingHandler : Types::PropertyHandler {
    explicit ClosingHandler(const WindowHandle& window) : window(window) {}
    void PropertyChanged(Types::Property&) override { window.Destroy(); }
    WindowHandle window;
};

/// A desktop in memory of 1920 x 1080 pixels.
class WindowFixture : public testing::Test {
protected:
    WindowFixture() { Begin(96); }

    void Begin(int dpi) {
        system.reset();
        auto made = std::make_unique<Platform::Windows::MemoryDisplay>(dpi);
        display = made.get();
        system = std::make_unique<WindowSystem>(std::move(made));
    }

    /// Messages may lead to further ones.
    static void Settle() {
        for (int i = 0; i < 3; ++i)
            RunMainLoopStep();
    }

    void Press(Platform::Windows::Key key, uint32_t modifiers = 0, std::u32string characters = {}) {
        display->Press(key, modifiers, std::move(characters));
        display->Release(key, modifiers);
        Settle();
    }
    void Type(std::u32string_view text) {
        display->Type(text);
        Settle();
    }
    /// Of what the field with the focus holds.
    void TypeInstead(std::u32string_view text) const {
        display->Press(static_cast<Platform::Windows::Key>('A'), Platform::Windows::ModifierCtrl, U"\x01");
        display->Type(text);
    }

    /// While a dialog runs, the frame handler plays the user: each step has a frame of its own.
    void Play(std::vector<std::function<void()>> steps) {
        script = std::move(steps);
        frames = 0;
        process.SetFrameHandler([this] {
            if (frames < script.size())
                script[frames++]();
        });
    }

    /// The dialog that was opened last.
    static Platform::Windows::Handle GetLast() { return Platform::Windows::GetTopLevels().back(); }

    template <typename T = Window>
    T* Open(uint32_t flags = 0, const WindowHandle& parent = {}, Vector2i size = {300, 200}) {
        T* const window = Window::Create(std::make_unique<T>(), parent, U"Window", flags, Window::Default,
                                         Window::Default, size.x, size.y);
        if (window)
            window->Show();
        return window;
    }

    static Platform::Drawing::Rect PlaceOf(const WindowHandle& window) {
        return Platform::Windows::GetPlaceOnScreen(window.GetHandle());
    }

    Process process;
    Platform::Windows::MemoryDisplay* display = nullptr;
    std::unique_ptr<WindowSystem> system;
    std::vector<std::function<void()>> script;
    size_t frames = 0;
};

} // namespace Core::Windows
