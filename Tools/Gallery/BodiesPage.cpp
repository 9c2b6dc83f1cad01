// The bodies of the sample projects, as drawings and as they stand in the G-buffer.
#include "DefaultConfiguration.h"
#include "DemoProject/DemoProjects.h"
#include "GBuffer.h"
#include "Gallery/DrawnPage.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/Base/Resources/Services.h"
#include "UI/Gx/Scene/ProjectRenderer.h"
#include "UI/Gx/View/CameraViewParameters.h"

#include <algorithm>

namespace Gallery {
namespace {

using Core::Imaging::Image;
using Core::Types::Color;
using Core::Types::Composite::Vector3f;
using Model::Base::Project;
using Model::Base::SimulatorView;
using UI::Gx::DrawPhase;
using UI::Gx::Ref;
using UI::Gx::RenderCommandEncoder;
using UI::Gx::RenderStyle;
using UI::Gx::ViewState;

/// For each view: wireframe, plot, base colour, normal, metallic with roughness and occlusion, light.
constexpr int Pictures = 6;

/// As a screen shows what is linear in ACEScg.
Vector3f ToScreen(const Vector3f& light) {
    // Each of the three rows below sums to 1, so light of (0.9775, 1.0028, 1.0792) becomes c = (1,
    // 1, 1) and leaves as plain white. Strong hues can come out below 0 or above 1; Paint clamps
    // them.
    const Vector3f c{light.x / 0.9775f, light.y / 1.0028f, light.z / 1.0792f};
    return {1.7051f * c.x - 0.6218f * c.y - 0.0833f * c.z, -0.1303f * c.x + 1.1408f * c.y - 0.0105f * c.z,
            -0.0240f * c.x - 0.1290f * c.y + 1.1530f * c.z};
}

/// Paints the views of a project into a canvas.
class Stage {
public:
    // The renderer and the project's objects are held by reference, so the page's resources and
    // the project must outlive the stage.
    Stage(const DrawnPage& page, const Ref<Image>& canvas, Project& project)
        : renderer_(page.resources.GetRenderer()),
          objects_(UI::Gx::ProjectRenderer::Get(project, page.resources)), canvas_(canvas) {}

    /// The pictures of a view, side by side.
    void DrawRow(const SimulatorView& saved, uint32_t top, uint32_t width, uint32_t height) {
        // The value of the style serves as the column, so these two must stay 0 and 1: the
        // surfaces start at column 2.
        for (const RenderStyle style : {RenderStyle::Wireframe, RenderStyle::Plot})
            DrawDrawing(saved, style, {static_cast<uint32_t>(style) * width, top, width, height});
        DrawSurfaces(saved, {2 * width, top, width, height});
    }

private:
    struct Area {
        uint32_t left, top, width, height;
    };

    // The saved settings go in first, so that the style and the focus planes set after them win.
    // The view must have a camera, as the pointer to it is followed without a test.
    ViewState Open(const SimulatorView& saved, RenderStyle style, uint32_t width, uint32_t height) const {
        ViewState view(configuration_, {0, 0, static_cast<int32_t>(width), static_cast<int32_t>(height)});
        UI::Gx::GetViewSettings(saved, view);
        view.style = style;
        view.focusPlanes = UI::Gx::FocusPlaneDisplay::Solid;
        view.SetUpView(UI::Gx::GetCameraViewParameters(*saved.camera.Get()));
        return view;
    }

    // Runs the phases in the order given, all within one pass, and leaves the last of them in the
    // view.
    void Draw(const UI::Gx::RenderPassDescriptor& pass, ViewState& view,
              std::initializer_list<DrawPhase> phases) {
        objects_.BeginRealTimeFrame(true);
        UI::Gx::CommandBuffer& commands = renderer_.AcquireCommandBuffer();
        objects_.Prepare(&commands, {.hasLight = true});
        {
            // The braces end the encoder's life before the buffer that it writes to is committed.
            RenderCommandEncoder encoder(commands, pass);
            const RenderCommandEncoder::View eye{view.view, view.projection};
            encoder.SetViews({&eye, 1});
            for (const DrawPhase phase : phases) {
                view.phase = phase;
                objects_.Draw(encoder, view);
            }
        }
        commands.Commit();
    }

    /// With four samples for each pixel.
    void DrawDrawing(const SimulatorView& saved, RenderStyle style, const Area& area) {
        // An area of 320 by 180 is drawn at 640 by 360, and each block of two by two texels
        // becomes one pixel.
        const uint32_t width = 2 * area.width;
        ViewState view = Open(saved, style, width, 2 * area.height);
        view.lineScale = 2 / 0.75f; // lines of the usual weight fill a pixel
        const GBuffer targets(renderer_, width, 2 * area.height);
        UI::Gx::RenderPassDescriptor pass;
        // Only one colour target and the depth are borrowed from the G-buffer; the other targets
        // stay unbound in this pass.
        pass.colors[0].texture = targets.pass.colors[3].texture;
        if (style == RenderStyle::Plot)
            pass.colors[0].clearColor = {1, 1, 1, 1};
        pass.depth = targets.pass.depth;
        Draw(pass, view, {DrawPhase::Opaque, DrawPhase::Transparent});
        const auto texels = ReadTexels(renderer_, pass.colors[0].texture);
        Paint(area, [&](uint32_t x, uint32_t y) {
            Vector3f sum;
            // These are steps to the four texels of a block, where width is already the doubled
            // one. With 640 texels in a row, pixel (3, 2) starts at 2 * 2 * 640 + 6 = 2566 and
            // takes 2566, 2567, 3206 and 3207. The mean is taken before Paint converts to sRGB, so
            // edges blend in linear light.
            for (const uint32_t i : {0u, 1u, width, width + 1}) {
                const auto& texel = texels[2 * y * width + 2 * x + i];
                sum += Vector3f{texel[0], texel[1], texel[2]} * 0.25f;
            }
            return sum;
        });
    }

    // The area comes by value because it moves along: with pictures 320 wide, the four calls of
    // paint land at 640, 960, 1280 and 1600. Their order is therefore the order of the columns.
    void DrawSurfaces(const SimulatorView& saved, Area area) {
        ViewState view = Open(saved, RenderStyle::Live, area.width, area.height);
        const GBuffer targets(renderer_, area.width, area.height);
        Draw(targets.pass, view, {DrawPhase::GBuffer, DrawPhase::ShiningGBuffer});
        const std::vector<Surface> surfaces = targets.Read();
        const auto paint = [&](auto getColor) {
            Paint(area, [&](uint32_t x, uint32_t y) {
                const Surface& surface = surfaces[y * area.width + x];
                return surface.isThere ? getColor(surface) : Vector3f();
            });
            area.left += area.width;
        };
        paint([](const Surface& surface) { return ToScreen(surface.baseColor); });
        // Brings components from -1 to 1 into 0 to 1, so (0, 0, 1) gives (0.5, 0.5, 1). Paint
        // still encodes this as sRGB, which turns 0.5 into a byte of about 187, not 127.
        paint([](const Surface& surface) { return (surface.normal + Vector3f{1, 1, 1}) * 0.5f; });
        paint([](const Surface& surface) {
            return Vector3f{surface.factors[0], surface.factors[1], surface.factors[2]};
        });
        // A light of 100 reaches full brightness; what lies above is cut off by the clamp in
        // Paint.
        paint([](const Surface& surface) { return ToScreen(surface.light) * 0.01f; });
    }

    // Asks getColor for linear colours, with x and y counted from the corner of the area, which
    // must lie inside the canvas. The clamp keeps the casts to bytes within 0 to 255; they round
    // down, so only a full 1 gives 255.
    template <typename Function>
    void Paint(const Area& area, Function getColor) {
        for (uint32_t y = 0; y < area.height; ++y) {
            for (uint32_t x = 0; x < area.width; ++x) {
                const Vector3f color =
                    Core::Types::ConvertLinearToSrgb(Core::Types::ClampToUnit(getColor(x, y))) * 255;
                canvas_->GetPixels()[(area.top + y) * canvas_->GetWidth() + area.left + x] =
                    Color::FromBytes(static_cast<uint8_t>(color.x), static_cast<uint8_t>(color.y),
                                     static_cast<uint8_t>(color.z))
                        .value;
            }
        }
    }

    const DefaultConfiguration configuration_;
    UI::Gx::Renderer& renderer_;
    UI::Gx::ProjectRenderer& objects_;
    const Ref<Image> canvas_;
};

/// The first views of a project, one in each row.
void DrawViews(const DrawnPage& page, std::unique_ptr<Project> (*create)(), uint32_t rows) {
    const auto models = Model::Base::ModelResources::Create(); // or actors would have no heads
    // This is a bare pointer, and models stays the owner. It must be set before create() runs, and
    // is taken back at the end, while models is still alive.
    Model::Base::GetServices().modelResources = models.get();
    const std::unique_ptr<Project> project = create();
    const auto width = static_cast<uint32_t>(page.size.width);
    const auto height = static_cast<uint32_t>(page.size.height);
    const Ref<Image> canvas = Image::Create(Core::Types::Uuid::Create(), width, height,
                                            Core::Imaging::Alpha::Opaque, Core::Imaging::PixelFormat::Bgra8);
    Stage stage(page, canvas, *project);
    // Stops at the shorter of the two counts, so rows without a view stay unpainted. A page of 720
    // pixels with 4 rows gives each one 180. With no rows the test fails before anything is
    // divided by zero.
    for (uint32_t row = 0; row < rows && row < project->views.GetCount(); ++row)
        stage.DrawRow(*project->views.At(row), row * (height / rows), width / Pictures, height / rows);

    UI::Support::PrimitiveBuffer buffer(false);
    UI::Support::DrawingState state = page.GetState();
    state.texture = canvas.Get();
    // The canvas already has the page's size in pixels. Keeping the scale from GetState would
    // enlarge it again, by 1.5 at 144 dpi.
    state.transform = {};
    buffer.AddRectangle(state, 0, 0, static_cast<float>(width), static_cast<float>(height));
    page.Draw(buffer);
    Model::Base::GetServices().modelResources = nullptr;
}

void DrawDemo(const DrawnPage& page) {
    DrawViews(page, DemoProjects::CreateDemo, 4);
}

// The lambda must not capture anything, since DrawViews takes a plain function pointer. The canvas
// is split into as many rows as the collection has.
void DrawCollection(const DrawnPage& page) {
    DrawViews(
        page, [] { return DemoProjects::CreateCollection(DemoProjects::GetRows()); },
        static_cast<uint32_t>(DemoProjects::GetRows().size()));
}

const AddPage demo{{.name = "bodies", .size = {1920, 720}, .draw = DrawDemo}};
const AddPage collection{{.name = "bodies of the collection", .size = {1920, 1440}, .draw = DrawCollection}};

} // namespace
} // namespace Gallery
