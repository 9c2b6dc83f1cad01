#include "Gallery/DrawnPage.h"
#include "UI/Windows/UniverseViewChannels.h"

namespace Gallery {
namespace {

using namespace UI::Support;
using UI::Windows::UniverseView;
using UI::Windows::UniverseViewMetrics;
using UI::Windows::UniverseViewState;

constexpr Platform::Drawing::Size Size{760, 442};

struct Sample {
    Sample() {
        using Model::Base::DmxUniverse;
        DmxUniverse& universe =
            *project->universes.AppendWithoutUndo(std::make_unique<DmxUniverse>(project.get()));
        for (uint32_t channel = 0; channel < 40; ++channel)
            universe.SetChannelLevel(channel, static_cast<uint8_t>(channel * 37));
        state.universe = &universe;
    }

    const std::unique_ptr<Model::Base::Project> project = Model::Base::Project::Create();
    UniverseViewState state{*project};
};

void Draw(const DrawnPage& page) {
    PrimitiveBuffer buffer(false);
    DrawingState ground = page.GetState();
    ground.color = UniverseViewMetrics::BackgroundColor;
    buffer.AddRectangle(ground, 0, 0, Size.width, Size.height);

    Sample sample;
    sample.state.metrics = UniverseViewMetrics(static_cast<uint32_t>(page.scale * 96));
    sample.state.viewHeight = page.size.height;
    const auto space =
        Core::Types::MakeRef<GxUiSpace>(Core::Windows::WindowHandle(), page.resources, nullptr);
    const auto channels = Core::Types::MakeRef<UniverseView::ChannelsWindow>(*space, sample.state);
    channels->SetBounds(Rectangle::FromSize({}, {page.size.width, channels->Arrange(page.size.width)}));
    space->RenderWindows(buffer, {page.size.width, page.size.height});
    page.Draw(buffer);
}

const AddPage channels{{.name = "universe channels", .size = Size, .draw = Draw}};

} // namespace
} // namespace Gallery
