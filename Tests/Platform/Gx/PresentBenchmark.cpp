// How long a large window takes to the screen, waited for.
#include "Platform/Gx/Device.h"
#include "Platform/Gx/WindowSurface.h"
#include "VirtualScreen.h"

#include <benchmark/benchmark.h>

#include <X11/Xlib.h> // last: its macros have common names

namespace {

void Present(benchmark::State& state) {
    const auto width = static_cast<unsigned>(state.range(0));
    const auto height = static_cast<unsigned>(state.range(1));
    const VirtualScreen screen;
    Display* display = XOpenDisplay(screen.GetName().c_str());
    {
        // The device and the surface live in a block of their own, so that both are gone before
        // XCloseDisplay ends the connection that they use.
        const auto device = Platform::Gx::Device::Create({.display = display});
        const Window window =
            XCreateSimpleWindow(display, DefaultRootWindow(display), 0, 0, width, height, 0, 0, 0);
        XMapWindow(display, window);
        Platform::Gx::WindowSurface surface(*device, window, false);
        surface.Resize(width, height);
        for ([[maybe_unused]] auto _ : state) {
            if (!surface.Present())
                state.SkipWithError("the display refused");
            // Waits until the server has handled the requests. Without it a round would measure
            // little more than how fast they are queued.
            XSync(display, False);
        }
    }
    XCloseDisplay(display);
}

} // namespace

// Real time counts here, since work that the X server does in its own process doesn't appear in
// this program's processor time.
BENCHMARK(Present)->Args({1920, 1080})->Args({320, 240})->Unit(benchmark::kMillisecond)->UseRealTime();
