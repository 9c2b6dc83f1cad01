// What the tree of widgets costs over the texts that it draws.
#include "Assets/Pack.h"
#include "Core/Resource.h"
#include "UI/Gx/Device/D3D11Renderer.h"
#include "UI/Support/Widgets/GxUiLabel.h"

#include <benchmark/benchmark.h>

using namespace UI::Support;
using Core::Types::MakeRef;
using Core::Types::String;

namespace {

constexpr int32_t Columns = 10;
constexpr int32_t Rows = 100;
constexpr Vector2i Cell{120, 16};

struct Labels {
    Labels() {
        Core::FreeTypeFace::StartLibrary();
        Core::Resource::Initialize(Assets::Pack());
        renderer = std::make_unique<UI::Gx::D3D11Renderer>(Core::Windows::Direct3D11::Adapter::Create({}));
        resources = UI::Gx::RenderResources::Create(
            *renderer, {Core::FontList::CreatePackList(false), Core::FontList::CreatePackList(true)});
        space = MakeRef<GxUiSpace>(Core::Windows::WindowHandle(), *resources, nullptr);
        parent = MakeRef<GxUiWindow>(*space);
        parent->SetBounds(Rectangle::FromSize({0, 0}, {Columns * Cell.x, Rows * Cell.y}));
        for (int32_t i = 0; i < Columns * Rows; ++i) {
            labels.push_back(MakeRef<GxUiLabel>(*parent, Text));
            labels.back()->SetBounds(Rectangle::FromSize(GetPlace(i), Cell));
        }
    }
    ~Labels() {
        labels.clear();
        parent = nullptr;
        space = nullptr;
        resources = nullptr;
        renderer = nullptr;
        Core::Resource::Shutdown();
        Core::FreeTypeFace::StopLibrary();
    }
    static Vector2i GetPlace(int32_t index) { return {index % Columns * Cell.x, index / Columns * Cell.y}; }

    const String Text = U"Moving head 12";
    std::unique_ptr<UI::Gx::D3D11Renderer> renderer;
    std::unique_ptr<UI::Gx::RenderResources> resources;
    Ref<GxUiSpace> space;
    Ref<GxUiWindow> parent;
    std::vector<Ref<GxUiLabel>> labels;
    PrimitiveBuffer buffer{false};
};

void DrawLabels(benchmark::State& state) {
    Labels labels;
    for ([[maybe_unused]] auto _ : state) {
        labels.buffer.Clear();
        labels.space->RenderWindows(labels.buffer, {Columns * Cell.x, Rows * Cell.y});
    }
}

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
