#pragma once

#include "Application/Options/Configuration.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "UI/Support/View/DrafterHandler.h"
#include "UI/Support/View/EditorHandler.h"
#include "UI/Support/View/NavigatorDragButton.h"
#include "UI/Support/View/NavigatorHandler.h"
#include "UI/Support/View/NavigatorStrip.h"
#include "UI/Support/Widgets/PointerHold.h"

#include <optional>
#include <vector>

namespace UI::Support {

/// Lies over an orthographic view, and makes the pointer a measuring tip: it snaps to the scenery, says where
/// it stands, and draws lines from click to click. With Shift a line goes on, with Ctrl nothing snaps.
class Drafter : public GxUiWindow, public GxUiButtonHandler, public NavigatorDragButtonHandler {
public:
    /// They live longer.
    struct Handlers {
        DrafterHandler& drafter;
        EditorHandler& editor;
        NavigatorHandler& navigator; ///< moves the camera
    };

    Drafter(GxUiSpace& space, const Handlers& handlers, Model::Base::SimulatorView& view,
            const Application::Configuration& configuration);
    ~Drafter() override;

    void SetViewportSize(Vector2i size);
    /// Remembers the settings for the view, and tells the handler, who may drop the drafter.
    void Close();

    const std::vector<Vector3f>& GetPoints() const { return points_; }
    /// Where the tip is, along the two axes that one sees. Nothing where the view isn't aligned with any.
    std::vector<Core::Types::String> GetReadout() const;

    bool OnMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    void OnMouseLost() override;
    bool OnKey(uint32_t keyCode, bool isPressed, uint32_t modifiers) override;
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

    bool isBackgroundDim = true;

private:
    enum class Drag { None, Pan, Zoom };

    template <typename Button>
    Ref<Button> AddButton(const Ref<Core::Imaging::Image>& icon);
    void OnButtonClicked(GxUiButton& button) override;
    void OnDragBegun(NavigatorDragButton& button, uint32_t modifiers) override;
    void OnDragged(NavigatorDragButton& button, Vector2i way, uint32_t modifiers) override;
    void OnDragEnded(NavigatorDragButton& button) override;

    void BeginDrag(Drag drag);
    void EndDrag();
    void AddPoint(bool goesOn);
    void TurnWheel(float amount);
    int32_t GetZoom(float amount) const;
    /// The pointer, the view or the keys have changed.
    void UpdateTip();

    Core::Types::String GetSettingsName() const;
    bool IsPointerHere() const;
    Vector2f ToScreen(const Vector3f& point) const;

    void DrawPoints(const GxUiRenderContext& context, const DrawingState& state) const;
    void DrawReadout(const GxUiRenderContext& context, DrawingState state) const;
    Rectangle PlaceReadout(Vector2i size) const;

    const Handlers handlers_;
    Model::Base::SimulatorView& view_;
    const Application::Configuration& configuration_;

    std::vector<Vector3f> points_; ///< of the line, in the world
    bool isDrawing_ = false;       ///< The line goes on to the tip.
    bool isEscapePressed_ = false; ///< here, and not in a menu that it has closed
    Vector2i pointer_;
    uint32_t modifiers_ = 0;
    Vector3f tip_; ///< the pointer in the world, or what it has snapped to
    SnapOrchestrator::Snap snap_;
    Drag drag_ = Drag::None;
    std::optional<PointerHold> hold_;

    const Ref<NavigatorStrip> strip_;
    const Ref<NavigatorDragButton> pan_;
    const Ref<NavigatorDragButton> zoom_;
    const Ref<NavigatorButton> options_;
    const Ref<NavigatorButton> exit_;
};

} // namespace UI::Support
