// What the tree of widgets costs over the texts that it draws.
#include "UI/Gx/ProductRenderer.h"
#include "UI/Support/Widgets/GxUiLabel.h"

#include <benchmark/benchmark.h>

using namespace UI::Support;
using Core::Types::MakeRef;
using Core::Types::String;

namespace {

constexpr int32_t Columns = 10;
constexpr int32_t Rows = 100;
constexpr Vector2i Cell{120, 16};

// A thousand labels with the same text in a grid of 1200 by 1600 pixels. The members are made in
// the order of their declaration: the space needs the resources of the base, the window needs the
// space, and the constructor then fills the window.
struct Labels : ProductRenderer {
    Labels() {
        parent->SetBounds(Rectangle::FromSize({0, 0}, {Columns * Cell.x, Rows * Cell.y}));
        for (int32_t i = 0; i < Columns * Rows; ++i) {
            labels.push_back(MakeRef<GxUiLabel>(*parent, Text));
            labels.back()->SetBounds(Rectangle::FromSize(GetPlace(i), Cell));
        }
    }
    // Row by row: index 23 is column 3 of row 2, at (360, 32).
    static Vector2i GetPlace(int32_t index) { return {index % Columns * Cell.x, index / Columns * Cell.y}; }

    const String Text = U"Moving head 12";
    const Ref<GxUiSpace> space = MakeRef<GxUiSpace>(Core::Windows::WindowHandle(), *resources, nullptr);
    const Ref<GxUiWindow> parent = MakeRef<GxUiWindow>(*space);
    std::vector<Ref<GxUiLabel>> labels;
    PrimitiveBuffer buffer{false};
};

void DrawLabels(benchmark::State& state) {
    Labels labels;
    for ([[maybe_unused]] auto _ : state) {
        // Without this the buffer would grow from pass to pass.
        labels.buffer.Clear();
        labels.space->RenderWindows(labels.buffer, {Columns * Cell.x, Rows * Cell.y});
    }
}

// The baseline: the same text at the same places, but past the widgets. The labels are built
// before the loop, so their making isn't timed.
void DrawTextsAlone(benchmark::State& state) {
    Labels labels;
    const auto font = labels.resources->GetUiFont(64, false);
    const DrawingState drawing;
    for ([[maybe_unused]] auto _ : state) {
        labels.buffer.Clear();
        for (int32_t i = 0; i < Columns * Rows; ++i) {
            const Vector2i place = Labels::GetPlace(i);
            font->DrawTruncatedText(labels.buffer, drawing, labels.Text,
                                    {static_cast<float>(place.x), static_cast<float>(place.y)}, 0.25f,
                                    Cell.x);
        }
    }
}

BENCHMARK(DrawLabels)->Unit(benchmark::kMicrosecond);
BENCHMARK(DrawTextsAlone)->Unit(benchmark::kMicrosecond);

} // namespace
