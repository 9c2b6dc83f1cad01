/*
 * Opens a top window with a widget window inside it and turns calls such as ClickAt into input
 * from the display. The constructor hands its own RealTimeManager to the global services before
 * the windows open, and the destructor withdraws it after they are gone. The input helpers settle
 * before they return, while frames are run separately with RunFrames, so a test can look at the
 * state between the input and the drawing that follows it.
 */
#pragma once

#include "Core/Windows/WindowFixture.h"
#include "Model/Base/Resources/Services.h"
#include "Model/RealTime/RealTimeManager.h"
#include "UI/Gx/ProductRenderer.h"
#include "UI/Windows/GxUiSpaceWindow.h"

#include <memory>

/// A window of 400 x 300 pixels at (0, 0) that is made of widgets, with a mouse and a keyboard. Frames run
/// when the test wants them.
class WidgetFixture : public Core::Windows::WindowFixture, protected ProductRenderer {
protected:
    using Point = Platform::Drawing::Point;
    using Key = Platform::Windows::Key;
    template <typename T>
    using Ref = Core::Types::Ref<T>;

    WidgetFixture() : ProductRenderer(true) {
        Model::Base::GetServices().realTimeManager = &manager;
        OpenWindow();
    }

    // The windows go first, then the reference to the space, so that the device's list of faults
    // also covers their release. The global pointer must be cleared here because the manager is a
    // member and dies right after this body.
    ~WidgetFixture() override {
        top.Destroy();
        space = nullptr;
        EXPECT_EQ(renderer->GetAdapter().GetDevice().GetFaults(), std::vector<std::string>());
        Model::Base::GetServices().realTimeManager = nullptr;
    }

    void OpenWindow() {
        using namespace Core::Windows;
        top = *Window::Create(std::make_unique<Window>(), {}, U"", WindowFlags::NoDpiScaling, 0, 0, 400, 300);
        window = Window::Create(std::make_unique<OpenedWindow>(*resources, 0), top, U"",
                                UI::Windows::GxUiSpaceWindow::Flags, 0, 0, 400, 300);
        space = window->GetSpace();
        top.Show();
        window->SetFocus();
        Settle();
    }

    // What a user does. Places are in the window.

    void PointAt(Point place, uint32_t modifiers = 0) {
        // The display expects places on the screen, so the place is converted from the window's
        // own coordinates.
        const auto screen = window->ToScreen({place.x, place.y});
        display->PointAt({screen.x, screen.y}, modifiers);
        Settle();
    }
    void PressAt(Point place, uint32_t modifiers = 0) {
        // The move is handled before the button goes down, so a widget learns of the pointer
        // first.
        PointAt(place, modifiers);
        display->Press(Platform::Windows::Button::Left, modifiers);
        Settle();
    }
    void Release(uint32_t modifiers = 0) {
        display->Release(Platform::Windows::Button::Left, modifiers);
        Settle();
    }
    void ClickAt(Point place) {
        PressAt(place);
        Release();
    }
    void RunFrames(int count = 1) {
        while (count-- > 0)
            manager.RunFrame();
    }

    static Core::Types::Composite::Rectangle Place(int x, int y, int width, int height) {
        return Core::Types::Composite::Rectangle::FromSize({x, y}, {width, height});
    }

    // Opens up GetSpace for the fixture and counts the calls of Render, from which tests tell
    // whether running frames led to a drawing.
    struct OpenedWindow : UI::Windows::GxUiSpaceWindow {
        using GxUiSpaceWindow::GetSpace;
        using GxUiSpaceWindow::GxUiSpaceWindow;
        void Render(bool waitForScreen) override {
            ++frames;
            GxUiSpaceWindow::Render(waitForScreen);
        }
        int frames = 0;
    };

    Model::RealTime::RealTimeManager manager;
    Core::Windows::WindowHandle top;
    OpenedWindow* window = nullptr;
    Ref<UI::Support::GxUiSpace> space;
};
