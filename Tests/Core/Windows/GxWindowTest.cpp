/*
 * Child windows are rendered through a graphics device, and their pixels are compared with the
 * expected colours. One test opens two views on a virtual X screen and reads the result through a
 * second connection; the other uses a MemoryDisplay and reads the texture back. Begin has to come
 * first in a test, as it makes the window system, the adapter and the top window that Open needs.
 * TearDown undoes this in reverse and expects the device to have recorded no faults.
 */
#include "Core/Windows/GxWindow.h"

#include "Core/Process.h"
#include "Core/Windows/WindowSystem.h"
#include "Platform/Clock.h"
#include "Platform/Windows/MemoryDisplay.h"
#include "Platform/Windows/X11Display.h"
#include "VirtualScreen.h"

#include <gtest/gtest.h>

#include <optional>

#include <X11/Xlib.h> // last: its macros have common names
#include <X11/Xutil.h>

namespace Core::Windows {

using Platform::Gx::Pass;

namespace {

/// One colour, with a white strip of two rows along the top.
struct View : GxWindow {
    View(Direct3D11::Adapter& adapter, std::array<float, 4> color)
        : GxWindow(adapter, WithDepth), color_(color) {}

    void Render(bool) override {
        // Counted before the target is looked at, so the number tells whether Render was called at
        // all.
        ++frames;
        Platform::Gx::Device& device = adapter_.GetDevice();
        Platform::Gx::Texture* target = GetSurface()->GetColor();
        if (!target)
            return;
        Pass pass;
        pass.colors[0] = {.texture = target, .clear = true, .clearColor = color_};
        pass.depth = {.texture = GetSurface()->GetDepth(), .clear = true};
        device.BeginPass(pass);
        const uint32_t width = target->GetDescriptor().width;
        // A single row of white, four bytes of 255 for each pixel, is copied to row 0. Row 1 and
        // those below keep the colour the pass cleared them to.
        const auto strip =
            device.CreateTexture({.format = Platform::Gx::Format::Bgra8Srgb, .width = width, .height = 1},
                                 std::vector<uint8_t>(width * 4, 255));
        device.GetTransfers().CopyRegion(*strip, {0, 0, width, 1}, *target, 0, 0);
        EXPECT_TRUE(GetSurface()->Present());
    }

    int frames = 0;

private:
    const std::array<float, 4> color_;
};

class GxWindowTest : public testing::Test {
protected:
    void Begin(std::unique_ptr<Platform::Windows::Display> display) {
        // Fetched before the display is moved into the window system, since the pointer is null
        // afterwards.
        const auto connection = reinterpret_cast<_XDisplay*>(display->Native(0).connection);
        system = std::make_unique<WindowSystem>(std::move(display));
        adapter = Direct3D11::Adapter::Create({.display = connection, .debug = true});
        ASSERT_TRUE(adapter);
        top = Window::Create(std::make_unique<Window>(), {}, U"Views", 0, 0, 0, 640, 480);
        ASSERT_TRUE(top);
        top->Show();
    }

    View* Open(std::array<float, 4> color, int32_t x, int32_t width, int32_t height) {
        return Window::Create(std::make_unique<View>(*adapter, color), *top, U"", WindowFlags::Child, x, 0,
                              width, height);
    }

    void TearDown() override {
        if (!adapter)
            return;
        // The windows use the adapter, so they go first. The faults are read while the device
        // still exists, and the window system goes last, because the adapter was made with its
        // display's connection.
        top->Destroy();
        EXPECT_EQ(adapter->GetDevice().GetFaults(), std::vector<std::string>());
        adapter = nullptr;
        system = nullptr;
    }

    // Declared first and so destroyed last, when nothing is connected to it any more. It stays
    // empty in the test without a display.
    std::optional<VirtualScreen> screen;
    Core::Process process;
    std::unique_ptr<WindowSystem> system;
    std::unique_ptr<Direct3D11::Adapter> adapter;
    Window* top = nullptr;
};

/// What an onlooker sees, through a connection of his own.
class Onlooker {
public:
    explicit Onlooker(const std::string& name) : display_(XOpenDisplay(name.c_str())) {}
    ~Onlooker() { XCloseDisplay(display_); }

    unsigned long GetPixel(Core::Windows::Vector2i place) {
        XImage* image =
            XGetImage(display_, DefaultRootWindow(display_), place.x, place.y, 1, 1, AllPlanes, ZPixmap);
        // The mask keeps the 24 bits of red, green and blue, as the bits above them may hold
        // anything.
        const unsigned long pixel = XGetPixel(image, 0, 0) & 0xFFFFFF;
        XDestroyImage(image);
        return pixel;
    }

private:
    ::Display* display_;
};

} // namespace

TEST_F(GxWindowTest, TwoViewsShareATopLevel) {
    screen.emplace();
    Begin(Platform::Windows::OpenX11Display([](const std::string& problem) { ADD_FAILURE() << problem; },
                                            screen->GetName()));
    View* views[] = {Open({0.5, 0, 0, 1}, 0, 320, 240), Open({0, 0.5, 0, 1}, 320, 320, 240)};
    ASSERT_TRUE(views[0] && views[1]);
    // Lets the events of the new windows be handled before the time is taken.
    for (int i = 0; i < 5; ++i)
        RunMainLoopStep();
    const uint64_t start = Platform::Milliseconds();
    for (int i = 0; i < 60; ++i) {
        RunMainLoopStep();
        for (View* view : views)
            view->RenderFrame(false);
    }
    RecordProperty("MillisecondsFor60Frames", static_cast<int>(Platform::Milliseconds() - start));
    // The server keeps no order between two connections, so it must have finished with this one's
    // requests before the onlooker reads.
    XSync(adapter->GetDevice().GetDisplay(), False);

    Onlooker onlooker(screen->GetName());
    for (const View* view : views) {
        // A linear 0.5 becomes 188 in sRGB, which is 0xBC.
        const unsigned long color = view == views[0] ? 0xBC0000 : 0x00BC00;
        EXPECT_EQ(onlooker.GetPixel(view->ToScreen({0, 0})), 0xFFFFFFU);
        EXPECT_EQ(onlooker.GetPixel(view->ToScreen({0, 1})), color);
        EXPECT_EQ(onlooker.GetPixel(view->ToScreen({319, 239})), color);
    }

    // Random sizes, also none. The corner is filled after each growth.
    View* view = views[0];
    // The first view grows beyond 320 pixels from here on, and its sibling would be in the way.
    views[1]->Destroy();
    uint32_t random = 7;
    for (int i = 0; i < 200; ++i) {
        // The fixed seed gives the same sizes in every run; the unsigned product simply wraps.
        random = random * 1664525 + 1013904223;
        // Every tenth width is 0, the others lie between 1 and 640. Heights lie between 2 and 471:
        // with a single row the corner would be in the white strip.
        const Vector2i size{i % 10 == 9 ? 0 : static_cast<int>(1 + (random >> 8) % 640),
                            static_cast<int>(2 + (random >> 20) % 470)};
        view->Move({0, 0}, size);
        const int frames = view->frames;
        view->RenderFrame(false);
        const Platform::Gx::Texture* depth = view->GetSurface()->GetDepth();
        if (size.x == 0) {
            // Without an area there are no buffers, and RenderFrame doesn't get as far as Render.
            EXPECT_TRUE(!depth && view->frames == frames);
            continue;
        }
        ASSERT_TRUE(depth);
        EXPECT_EQ(static_cast<int>(depth->GetDescriptor().width), size.x);
        EXPECT_EQ(static_cast<int>(depth->GetDescriptor().height), size.y);
        XSync(adapter->GetDevice().GetDisplay(), False);
        EXPECT_EQ(onlooker.GetPixel(view->ToScreen({size.x - 1, size.y - 1})), 0xBC0000U) << i;
    }
}

TEST_F(GxWindowTest, WorksWithoutADisplay) {
    Begin(std::make_unique<Platform::Windows::MemoryDisplay>(96));
    View* view = Open({1, 0, 0, 1}, 0, 32, 24);
    ASSERT_TRUE(view);
    view->RenderFrame(false);
    std::array<uint8_t, 4> pixel{};
    ASSERT_TRUE(
        adapter->GetDevice().GetTransfers().Read(*view->GetSurface()->GetColor(), {31, 23, 1, 1}, pixel));
    // The bytes are in the order blue, green, red, alpha, so this is opaque red. The pixel read is
    // the last of the 32 by 24.
    EXPECT_EQ(pixel, (std::array<uint8_t, 4>{0, 0, 255, 255}));

    // After a failure of the device a resize makes no buffers.
    const auto surface = view->GetSurface();
    adapter->HandleError(0x887A0005);
    view->Move({0, 0}, {16, 16});
    EXPECT_FALSE(surface->GetColor() || surface->GetDepth());
    view->Destroy();
    EXPECT_TRUE(surface->Present()); // whoever still holds it does no harm
}

} // namespace Core::Windows
