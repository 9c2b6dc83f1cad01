#pragma once

#include "Application/Options/Configuration.h"
#include "UI/Gx/View/ViewState.h"
#include "UI/Support/View/NavigatorDragButton.h"
#include "UI/Support/View/NavigatorHandler.h"
#include "UI/Support/View/NavigatorOptionsButton.h"
#include "UI/Support/View/NavigatorStrip.h"
#include "UI/Support/View/SelectionDrag.h"
#include "UI/Support/View/ViewCube.h"
#include "UI/Support/Widgets/PointerHold.h"

#include <optional>

namespace UI::Support {

/// Lies over a whole view. It turns what the mouse does into moves of the camera or of the selection, a new
/// selection, or a point at which lamps look, and shows what is going on: the selection, which keys do
/// something else now, from where one looks. What comes of it is up to its handler.
class Navigator : public GxUiWindow,
                  public GxUiButtonHandler,
                  public NavigatorDragButtonHandler,
                  public NavigatorOptionsButtonHandler {
public:
    using Extent = Core::Types::Composite::Extent;

    /// The handlers live longer: a drag ends with the navigator at the latest. Without the second one, nobody
    /// can take hold of the selection.
    Navigator(GxUiSpace& space, NavigatorHandler& handler, const Application::Configuration& configuration,
              SelectionDragHandler* dragHandler = nullptr);
    ~Navigator() override;

    void SetViewportSize(Vector2i size);
    /// What a drag does by itself, and with Shift. With Ctrl the camera looks around.
    void SetNavigationMode(NavigationType plain, NavigationType withShift);
    /// Before each frame.
    void UpdateFromView(const SelectionBox::Camera& camera);

    struct SelectionTools {
        // Which buttons stand beside the selection

        bool hasMenu = false;
        bool hasEditing = false;
        bool hasControl = false;
        bool hasDragOut = false; ///< It can be taken to other windows.
        bool hasInformation = false;
        bool hasPlotAdjustment = false;
        bool hasFocusPlanes = false;
        bool hasExit = false;
        bool hasInsertionPoint = false;

        // By hand. All but moving needs a view without depth.

        bool canMove = false;
        bool canRotate = false;
        bool canRotateEach = false;
        bool canScale = false;
        bool canSnap = false;
        bool canPoint = false; ///< A click points the selected lamps.
    };
    void SetSelection(const Extent& extent, const SelectionTools& tools);
    void ClearSelection();
    /// For another selection. A drag of the old one ends.
    void SetPivot(const Vector3f& pivot);
    /// For this one, as if by hand.
    void PlacePivot(const Vector3f& pivot);
    /// As if the hand let go of it now.
    void ReleaseSelection();
    const Vector3f& GetPivot() const { return frame_.pivot; }
    /// Whether the user has put it elsewhere for this selection.
    bool IsPivotPlaced() const { return isPivotPlaced_; }
    /// While the selection is dragged near something: what would take it there, else null.
    const Matrix4f* GetSnapCorrection() const;
    /// What a drag of the selection has come to, to be read beside it.
    void SetStatusText(Core::Types::String text) { statusText_ = std::move(text); }
    const Core::Types::String& GetStatusText() const { return statusText_; }
    /// Texts and buttons keep clear of what lies in the lower left corner; none without a width.
    void SetReserve(const Rectangle& place) { reserve_ = place; }
    /// The buttons of the selection keep clear of this one, too.
    void SetCaption(const Rectangle& place) { caption_ = place; }
    /// The buttons of the view, and the cube.
    void SetViewToolsVisible(bool areVisible);

    Gx::FocusPlaneDisplay GetFocusPlaneDisplay() const;
    /// Whether edits in plots change what is drawn there, and leave the objects where they are.
    bool IsAdjustingPlots() const { return plotAdjustment_->chosen == 1; }
    void SetAdjustingPlots(bool isAdjusting);

    bool OnMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    void OnMouseLost() override { EndDrag(); }
    bool OnKey(uint32_t keyCode, bool isPressed, uint32_t modifiers) override;
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

    bool isSelectionFlat = false; ///< The view shows no depth.
    SelectionBox::Faces selectionFaces = SelectionBox::Faces::Filled;
    /// Of something else that is dragged over the view; null for nothing. It lives until the next frame.
    const SnapOrchestrator::Snap* droppedSnap = nullptr;

private:
    /// With the colours of its icons.
    Navigator(GxUiSpace& space, NavigatorHandler& handler, const Application::Configuration& configuration,
              SelectionDragHandler* dragHandler, Core::Types::Color viewTint,
              Core::Types::Color selectionTint, const Gx::RenderImages& images);

    enum class Mode { Idle, Navigate, Zoom, Select, SelectDeeper, Drag, Point };

    void OnButtonClicked(GxUiButton& button) override;
    void OnDragBegun(NavigatorDragButton& button, uint32_t modifiers) override;
    void OnDragged(NavigatorDragButton& button, Vector2i way, uint32_t modifiers) override;
    void OnDragEnded(NavigatorDragButton& button) override;
    void OnOptionChosen(NavigatorOptionsButton& button) override;

    /// Ends what is going on. The pointer is held while the camera moves.
    void SetMode(Mode mode);
    void EndDrag();
    void Press(MouseKind kind, Vector2i point, uint32_t modifiers);
    void Move(Vector2i way, uint32_t modifiers);
    void TurnWheel(Vector2i point, float amount, uint32_t modifiers);
    void SelectInRectangle(uint32_t modifiers);
    /// None where nothing of the selection can be taken.
    std::optional<SelectionDrag::Grip> FindGrip(Vector2i point) const;

    NavigationType GetNavigationType(uint32_t modifiers) const;
    /// Who drags up or turns the wheel forwards comes nearer, unless the options say otherwise.
    int32_t GetZoom(float amount) const;
    /// The hand isn't always still when it clicks.
    bool IsClick() const;

    void ShowStrips();
    void PlaceStrips();
    Rectangle GetCubePlace() const;
    bool HasRing() const { return isSelectionFlat && tools_.canMove && tools_.canRotate; }
    PivotRing::Shape GetRingShape(const Vector3f& pivot) const;

    void DrawSelection(const GxUiRenderContext& context, const DrawingState& state) const;
    void DrawStatusText(const GxUiRenderContext& context, DrawingState state) const;
    void DrawHints(const GxUiRenderContext& context, const DrawingState& state) const;
    int32_t DrawHint(const GxUiRenderContext& context, DrawingState state, int32_t top,
                     const Core::Types::String& key, const Core::Types::String& text, bool isHeld) const;
    void DrawRubberBand(PrimitiveBuffer& buffer, DrawingState state) const;

    NavigatorHandler& handler_;
    const Application::Configuration& configuration_;
    SelectionDragHandler* const dragHandler_;

    Mode mode_ = Mode::Idle;
    std::optional<PointerHold> pointer_;
    Vector2i start_;
    Vector2i current_;
    uint32_t modifiers_ = 0;
    bool isTabHeld_ = false;
    NavigationType plainType_ = NavigationType::Orbit;
    NavigationType shiftType_ = NavigationType::FreeFlight;

    SelectionBox::Camera camera_;
    Rectangle reserve_;
    Rectangle caption_;
    ViewCube cube_;

    bool hasSelection_ = false;
    SelectionTools tools_;
    SelectionFrame frame_;
    bool isPivotPlaced_ = false;
    SelectionBox selectionBox_;
    PivotRing ring_;
    std::optional<SelectionDrag> selectionDrag_;
    Vector2i dragOutWay_; ///< so far, on the button for that
    Core::Types::String statusText_;

    const Ref<NavigatorStrip> viewStrip_;
    const Ref<NavigatorDragButton> navigate_;
    const Ref<NavigatorDragButton> zoom_;
    const Ref<NavigatorButton> viewOptions_;
    const Ref<NavigatorStrip> selectionStrip_;
    const Ref<NavigatorButton> selectionMenu_;
    const Ref<NavigatorButton> selectionEditing_;
    const Ref<NavigatorButton> selectionControl_;
    const Ref<NavigatorDragButton> selectionDragOut_;
    const Ref<NavigatorButton> selectionInformation_;
    const Ref<NavigatorButton> selectionExit_;
    const Ref<NavigatorButton> insertionPoint_;
    const Ref<NavigatorStrip> optionStrip_;
    const Ref<NavigatorOptionsButton> plotAdjustment_;
    const Ref<NavigatorOptionsButton> focusPlanes_;
};

} // namespace UI::Support
