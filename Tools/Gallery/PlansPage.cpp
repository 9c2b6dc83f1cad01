// The demo project on paper: from above, from the front and from the side, and four times as large around one
// lamp.
#include "DefaultConfiguration.h"
#include "DemoProject/DemoProjects.h"
#include "Gallery/DrawnPage.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/Base/Resources/Services.h"
#include "UI/Gx/Frame/ViewportRenderer.h"
#include "UI/Gx/View/CameraViewParameters.h"
#include "UI/Gx/View/ViewState.h"

namespace Gallery {
namespace {

using Core::Types::Composite::Vector3f;

constexpr int Width = 1500;
constexpr int Height = 1100;

void DrawPlans(const DrawnPage& page) {
    using namespace UI::Gx;
    // Three plans use 40 degrees, which spans about 10.9 metres at that distance (2 * 15 * tan
    // 20°). The fourth uses a quarter of it, 10 degrees or about 2.6 metres, so what it shows
    // comes out roughly four times as large.
    constexpr float Overview = 40; // degrees from a distance of 15 metres
    const auto width = static_cast<uint32_t>(page.size.width / 2);
    const auto height = static_cast<uint32_t>(page.size.height / 2);
    const struct {
        uint32_t view; ///< of the project
        Vector3f middle;
        float fieldOfView;
    } plans[] = {{1, {0, 0, 0.5f}, Overview},
                 {2, {0, 3, 0}, Overview},
                 {3, {0, 3, 0}, Overview},
                 {1, {-1.6f, 0, 3}, Overview / 4}};
    const auto models = Model::Base::ModelResources::Create();
    // The services get a bare pointer, so models must stay the owner. It is declared before the
    // project and is therefore destroyed after it.
    Model::Base::GetServices().modelResources = models.get();
    const std::unique_ptr<Model::Base::Project> project = DemoProjects::CreateDemo();
    const DefaultConfiguration configuration;
    ViewportRenderer viewport(*project, page.resources);
    for (uint32_t i = 0; i < std::size(plans); ++i) {
        const auto& [index, middle, fieldOfView] = plans[i];
        ViewState view(configuration, {0, 0, Width, Height}, page.scale);
        GetViewSettings(*project->views.At(index), view);
        view.style = RenderStyle::Plot;
        // Views count from 1 and directions from 0, so view 2 becomes direction 1. This has to
        // follow GetViewSettings, as do the other assignments here, so that they have the last
        // word over the project's own settings.
        view.direction = static_cast<Model::Base::ViewDirection>(index - 1);
        view.live = view.isWireframe = view.grid = view.widgets = false;
        const Ref<TextureHandle> picture = page.resources.GetRenderer().CreateTexture(
            {.flags = TextureFlags::ShaderReadable | TextureFlags::Target,
             .format = TextureFormat::Bgra8Srgb,
             .width = width,
             .height = height},
            {});
        viewport.Render(picture, view,
                        {.eye = middle + Vector3f{0, 0, 15}, .target = middle, .fieldOfView = fieldOfView});
        // Fills the page row by row: i = 1 goes to the top right quarter, i = 2 to the bottom left
        // and i = 3 to the bottom right.
        page.commands.Add(CopyTextureRegionCommand{
            picture, page.target, {0, 0, width, height}, i % 2 * width, i / 2 * height});
    }
}

const AddPage plans{{.name = "plans", .size = {2 * Width, 2 * Height}, .draw = DrawPlans}};

} // namespace
} // namespace Gallery
