/*
 * Draws the navigator and its selection box for pictures, without a real scene behind them. Draw
 * paints the ground, builds a Navigator in a GxUiSpace with handlers that do nothing, lets a pose
 * function bring it into a state by calls and mouse input, and then renders the space into a
 * buffer for the page. PoseNavigation stops in the middle of a camera drag, PoseTurn at the start
 * of a turn, and the registered pages combine these with different grounds.
 */
#include "DefaultConfiguration.h"
#include "Gallery/DrawnPage.h"
#include "Model/Base/Cameras/CameraPose.h"
#include "UI/Support/View/Navigator.h"

namespace Gallery {
namespace {

using namespace UI::Support;
using Core::Types::MakeRef;
using Core::Types::String;
using Platform::Windows::ModifierCtrl;

constexpr int Width = 640;
constexpr int Height = 400;

// Mouse input from the poses ends here without effect, so the picture shows only the state that
// the navigator keeps itself.
struct Handler : NavigatorHandler {
    void BeginNavigation() override {}
    void Navigate(NavigationType, Vector2i) override {}
    void EndNavigation() override {}
    void BeginZoom() override {}
    void ZoomAt(NavigationType, Vector2i, int32_t) override {}
    void Zoom(NavigationType, int32_t) override {}
    void EndZoom() override {}
    bool SelectInRectangle(Vector2i, Vector2i, SelectionMode, SelectionShape, bool) override { return true; }
    bool BeginPoint() override { return true; }
    void Point(Vector2i) override {}
    void EndPoint() override {}
    void Invalidate() override {}
    void ChangeSelection(GxUiButton&) override {}
    void ShowSelectionInformation(GxUiButton&) override {}
    void ShowViewOptions(GxUiButton&) override {}
};

/// A view from the upper left, with 45 degrees of height.
SelectionBox::Camera MakeCamera(Vector2i size) {
    const auto pose = Model::Base::CameraPose::LookAt({-4, 5, 12}, {0, 1, 0});
    SelectionBox::Camera camera{
        .view = pose.transformation, .projection = {}, .eye = pose.GetEye(), .size = size};
    // The pose places the camera in the world, while a view matrix takes the world to the camera,
    // hence the inverse.
    camera.view.Invert();
    // This is 1 / tan(22.5°), for half of the 45 degrees.
    constexpr float Cotangent = 2.4142137f;
    constexpr float Near = 0.1f;
    constexpr float Far = 100;
    // A perspective matrix that takes the near plane to a depth of -1 and the far plane to 1. The
    // first element is narrowed by the shape of the picture: at 640 x 400 it is 2.414 * 0.625 =
    // 1.509.
    camera.projection = {{Cotangent * static_cast<float>(size.y) / static_cast<float>(size.x), 0, 0, 0, 0,
                          Cotangent, 0, 0, 0, 0, (Near + Far) / (Near - Far), -1, 0, 0,
                          2 * Near * Far / (Near - Far), 0}};
    return camera;
}

// Leaves each SelectionFrame as it was given, so a drag here never moves or turns the selection.
struct DragHandler : SelectionDragHandler {
    void BeginDrag() override {}
    void EndDrag() override {}
    bool MoveSelectionOnPlane(Vector2i, Vector2i, const Core::Types::Composite::Plane&,
                              SelectionFrame&) override {
        return true;
    }
    void MoveSelectionInView(Vector2i, SelectionFrame&) override {}
    void MovePivot(Vector2i, SelectionFrame&) override {}
    void Rotate(float, bool, SelectionFrame&) override {}
    void Scale(SelectionBox::Corner, Vector2f, SelectionFrame&) override {}
    void SlideView(Vector2i) override {}
};

/// What `pose` makes of it, on a ground of this colour.
void Draw(const DrawnPage& page, Core::Types::Color ground, bool isPaper,
          void (*pose)(Navigator& navigator, Vector2i size)) {
    const Vector2i size{page.size.width, page.size.height};
    PrimitiveBuffer buffer(false);
    DrawingState state = page.GetState();
    state.color = ground;
    buffer.AddRectangle(state, 0, 0, Width, Height);

    // The configuration and the handlers are declared before the navigator that is given them.
    // Locals are destroyed in reverse order, so they are still there when it goes.
    const DefaultConfiguration configuration;
    Handler handler;
    DragHandler dragHandler;
    const auto space = MakeRef<GxUiSpace>(Core::Windows::WindowHandle(), page.resources, nullptr);
    // Chosen before the navigator is made, so that its constructor already meets the right style.
    if (isPaper)
        space->style = GxUiStyle::CreateLight();
    const auto navigator = MakeRef<Navigator>(*space, handler, configuration, &dragHandler);
    navigator->SetViewportSize(size);
    navigator->selectionFaces = isPaper ? SelectionBox::Faces::Filled : SelectionBox::Faces::Frames;
    pose(*navigator, size);
    space->RenderWindows(buffer, size);
    page.Draw(buffer);
}

/// With Ctrl held in a drag, and a button under the pointer.
void PoseNavigation(Navigator& navigator, Vector2i size) {
    GxUiSpace& space = navigator.GetSpace();
    navigator.UpdateFromView(MakeCamera(size));
    // The middle of this box is (0, 1, 0), the point that MakeCamera looks at, so the selection is
    // in the middle of the picture.
    navigator.SetSelection(
        {{-2, 0, -1}, {2, 2, 1}, true},
        {.hasMenu = true, .hasInformation = true, .hasFocusPlanes = true, .canMove = true});
    // There is no matching button release, so the drag is still going on when the picture is
    // drawn.
    navigator.OnMouse(MouseKind::MiddleDown, {1, 1}, {}, ModifierCtrl);
    // Counted from the lower right corner and scaled, so that the pointer meets the same button at
    // another DPI.
    space.HandleMouse(MouseKind::Move, {size.x - space.Scale(30), size.y - space.Scale(25)}, {},
                      ModifierCtrl);
}

/// From the front, with several objects selected that are about to be turned.
void PoseTurn(Navigator& navigator, Vector2i size) {
    const GxUiSpace& space = navigator.GetSpace();
    navigator.isSelectionFlat = true;
    // Without perspective: x from -320 to 320 and y from -200 to 200 fill the picture, and the
    // eye's distance doesn't change any size.
    SelectionBox::Camera camera{.view = {}, .projection = {}, .eye = {0, 0, 10}, .size = size};
    camera.projection.m[0] = 2.0f / Width; // A metre is a pixel at 96 DPI.
    camera.projection.m[5] = 2.0f / Height;
    camera.projection.m[10] = 0.01f;
    navigator.UpdateFromView(camera);
    navigator.SetSelection(
        {{-150, -60, 0}, {50, 60, 0}, true},
        {.canMove = true, .canRotate = true, .canRotateEach = true, .canScale = true, .canSnap = true});
    // The middle of the selected box: (-150 + 50) / 2 = -50.
    navigator.SetPivot({-50, 0, 0});
    // Repeated now that the selection and the pivot are set, before the press below has to meet
    // them.
    navigator.UpdateFromView(camera);
    // At 96 DPI this is the point (120, 10). The box ends at x = 50, so the press is 70 pixels to
    // the right of it, where it takes hold for a turn and not for a move.
    navigator.OnMouse(MouseKind::LeftDown, {size.x / 2 + space.Scale(120), size.y / 2 - space.Scale(10)}, {},
                      0);
    // Set by hand, because the mouse doesn't move after the press and so there is no angle to
    // show.
    navigator.SetStatusText(U"40\u00B0");
}

const AddPage turnedDark{{.name = "selection-dark",
                          .size = {Width, Height},
                          .draw = [](const DrawnPage& page) { Draw(page, 0xFF101418, false, PoseTurn); }}};
const AddPage turnedPaper{{.name = "selection-paper",
                           .size = {Width, Height},
                           .draw = [](const DrawnPage& page) { Draw(page, 0xFFFFFFFF, true, PoseTurn); }}};

const AddPage dark{{.name = "navigator-dark", .size = {Width, Height}, .draw = [](const DrawnPage& page) {
                        Draw(page, 0xFF101418, false, PoseNavigation);
                    }}};
// A bright ground, but not as paper: the default style and the framed faces have to stand out on
// it as well.
const AddPage lit{{.name = "navigator-lit", .size = {Width, Height}, .draw = [](const DrawnPage& page) {
                       Draw(page, 0xFFE8D8B0, false, PoseNavigation);
                   }}};
const AddPage paper{{.name = "navigator-paper", .size = {Width, Height}, .draw = [](const DrawnPage& page) {
                         Draw(page, 0xFFFFFFFF, true, PoseNavigation);
                     }}};

} // namespace
} // namespace Gallery
