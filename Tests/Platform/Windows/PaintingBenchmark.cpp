/*
 * Measures a full repaint of a window with fifty labels and fifty buttons, drawn to a display in
 * memory. Setting up and the first paint stay outside the timed loop.
 */
#include "Platform/Controls/Label.h"
#include "Platform/Controls/PushButton.h"
#include "Platform/Windows/MemoryDisplay.h"
#include "Platform/Windows/Window.h"

#include <benchmark/benchmark.h>

namespace Platform::Windows {

namespace {

/// A window of 1000 x 700 at 192 DPI with 100 controls; a frame takes 16 ms.
void PaintWholeWindow(benchmark::State& state) {
    Start(std::make_unique<MemoryDisplay>(192, Size{3840, 2160}));
    WindowRequest request;
    request.size = {2000, 1400};
    request.shown = true;
    const Handle window = Create(request);
    for (int i = 0; i < 50; ++i) {
        // Five columns and ten rows: i = 7 is in column 2 of row 1, at 800, 150, with its button
        // 56 lower.
        const Point place{20 + i % 5 * 390, 20 + i / 5 * 130};
        SetPlace(Controls::Label::Create(window, "Label number " + std::to_string(i)),
                 Rect::At(place, {370, 50}));
        SetPlace(Controls::PushButton::Create(window, "Button", 0),
                 Rect::At(place + Point{0, 56}, {370, 50}));
    }
    PaintNow();
    for (auto _ : state) {
        Invalidate(window);
        PaintNow();
    }
    Stop();
}

BENCHMARK(PaintWholeWindow)->Unit(benchmark::kMillisecond);

} // namespace

} // namespace Platform::Windows
