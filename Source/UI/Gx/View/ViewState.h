#pragma once

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Color.h"
#include "Core/Types/Composite/Extent.h"
#include "Core/Types/Composite/Frustum.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Scenery/Views.h"
#include "UI/Support/Primitives/PixelArea.h"

#include <cstdint>
#include <optional>
#include <span>

namespace Application {
class Configuration;
}
namespace Model::Base {
class Camera;
class DmxUniverse;
class FilterSet;
class Layer;
class Object;
class RenderingSettings;
class Scene;
class SimulatorView;
} // namespace Model::Base
namespace Model::Plots {
class PlotStyle;
}
namespace UI::Support {
class PickResult;
}

namespace UI::Gx {

struct CameraViewParameters;
struct Mirror;

struct RenderOptions {
    static constexpr int StillQuality = 5;
    static constexpr int Untiled = 2;

    int quality = 2;         ///< from 0, the frame rate, to 4, detail; or `StillQuality`
    bool adaptive = true;    ///< the resolution follows the frame rate
    int resolutionLimit = 0; ///< lines; 0 is none
    bool simpleApertures = false;

    // Of stills

    int stillSamples = 128;
    int stillTiling = 0; ///< or `Untiled`: all at once

    bool IsStill() const { return quality == StillQuality; }
    bool IsTiled() const { return IsStill() && stillTiling != Untiled; }
};

enum class RenderStyle : uint32_t { Wireframe = 0, Plot = 1, Live = 2 };

enum class PassKind : uint32_t {
    Normal = 0,
    Linear = 1,     ///< the light as it is, for files that can hold it
    Reflection = 2, ///< what a mirror shows
};

/// What renderers are asked to draw.
enum class DrawPhase : uint32_t {
    GBuffer = 0,        ///< surfaces,
    ShiningGBuffer = 1, ///< and those that shine
    Silhouettes = 2,    ///< the depth of both
    PointPick = 3,
    RectanglePick = 4,
    DepthPick = 5,
    PlotShadow = 6, ///< of a plot: pale, where selected objects stand without their offsets
    Opaque = 7,
    Transparent = 8,
    Overlay = 9, ///< what stands out over a lit picture, or over the lines of others
    Emissive = 11,
    TransparentDepth = 15,
    Billboards = 17,
    Heatmap = 18,
};

enum class FocusPlaneDisplay : uint32_t { Off, Grid, Solid, Heatmap };

/// In which colours an object is drawn.
struct LabelStyle {
    Core::Types::Color frame = 0xFF000000;
    Core::Types::Color fill = 0xFF000000;
    Core::Types::Color text = 0xFF000000;
    float scale = 0.75f;         ///< of line widths
    bool hasTint = false;        ///< The object is selected or highlighted:
    Core::Types::Color tint = 0; ///< this takes the place of the other colours.
};

/// What decides whether an object is drawn.
struct ObjectAppearance {
    const Model::Base::Object* object = nullptr;
    const Model::Base::Layer* layer = nullptr;
    bool hidden = false; ///< by itself, or with what it is a part of
    bool marked = false;
    bool selected = false;
    bool highlighted = false;
};

/// One 3-D view while it is drawn. Whoever opens a view fills it, the frame completes it, and every renderer
/// reads it.
struct ViewState {
    using Color = Core::Types::Color;
    using PixelArea = Support::PixelArea;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;
    template <typename T>
    using ValBuffer = Core::Types::Collections::ValBuffer<T>;

    /// What the picture is for. Shaders are told the number.
    enum Output : int32_t {
        Display = 0,
        HighRangeDisplay = 2,
        HighRangeStill = 3,
    };

    /// The configuration has the colours, and must live as long.
    ViewState(const Application::Configuration& configuration, const PixelArea& unscaled,
              float pixelScale = 1);

    // Setting up

    /// Only what the set has is shown.
    void SetFilterMasks(const Model::Base::FilterSet& set);
    /// Everything that follows from the camera, the size and the direction.
    void SetUpView(const CameraViewParameters& parameters);

    // Places

    /// In unscaled pixels from the upper left corner, and the depth; nothing behind the eye. The matrix is
    /// view * projection.
    std::optional<Vector3f> WorldToScreen(const Matrix4f& matrix, const Vector3f& point) const;
    /// How large things at this point are on the screen; nothing behind the eye.
    std::optional<float> GetScreenScale(const Matrix4f& matrix, const Vector3f& point, float factor) const;

    /// Or near it.
    bool IsInPicture(const Core::Types::Composite::Extent& bounds) const;

    // Objects

    bool IsObjectVisible(const Model::Base::Object& object, bool selected) const;
    /// The same for those who know already what there is to know.
    bool IsVisible(const ObjectAppearance& appearance) const;
    /// The user drags it. Plots show the shadow where it stood, unless that comes along.
    bool IsDragged(const ObjectAppearance& appearance) const;
    bool IsUniverseVisible(const Model::Base::DmxUniverse& universe) const;
    /// Whether the view draws its faces. Wireframes have those of fixtures, people and underlays only, so one
    /// sees through walls.
    bool HasFaces(const Model::Base::Object& object) const;
    LabelStyle GetLabelStyle(const ObjectAppearance& appearance) const;
    /// In pixels.
    float GetLineWidth(const LabelStyle& label) const;
    /// How many metres nearer to the eye than it stands a plot draws the object. So some layers lie over all
    /// others and some below, and in each the lamps over the scenery.
    float GetPlotLift(const Model::Base::Object& object) const;
    /// How much nearer than its object a label lies: over everything in its layer, but before the eye. Layers
    /// lie four times as far apart.
    float GetLabelLift() const { return farDistance / 12; }
    /// From where an object stands to where the view draws it, also while the user is dragging it.
    Matrix4f GetMove(const ObjectAppearance& appearance) const;

    /// One of the three views that a plot has, else `None`.
    Model::Base::PlotView GetPlotView() const {
        return direction <= Model::Base::ViewDirection::Side ? static_cast<Model::Base::PlotView>(direction)
                                                             : Model::Base::PlotView::None;
    }

    const Application::Configuration* configuration;

    // Size

    PixelArea pixels; ///< unscaled * pixelScale
    PixelArea unscaled;
    float pixelScale = 1;
    float lineScale = 1;    ///< Lines, and signs and numbers beside objects: DPI / 96 in a window.
    float overlayScale = 1; ///< Logo and texts over the picture.

    // Output

    Output output = Display;
    PassKind pass = PassKind::Normal;
    bool hdr = false;
    float middleLuminance = 7.5f;
    float peakLuminance = 100;
    float brightness = 1;
    RenderOptions options;

    // From the saved view

    Model::Base::ViewDirection direction = Model::Base::ViewDirection::Perspective;
    RenderStyle style = RenderStyle::Wireframe;
    bool live = false;        ///< With light, as far as the style has any.
    bool isWireframe = false; ///< Lines, whatever the style.
    const Model::Base::Camera* camera = nullptr;
    const Model::Plots::PlotStyle* plotStyle = nullptr;
    const Model::Base::Scene* scene = nullptr; ///< Null for the current one.
    bool grid = false;
    Vector2f gridSpacing{1, 1};
    bool widgets = false;
    bool hiddenObjects = false;
    bool projectInformation = false;
    bool fixtureInformation = false;
    bool laserFlicker = false;
    Core::Types::Uuid filterSet;
    /// 1 for what is shown, in the order of the project's lists. Empty: everything.
    ValBuffer<uint8_t> layerMask;
    ValBuffer<uint8_t> universeMask;

    // From the window

    bool selection = true; ///< Selected and highlighted objects stand out.
    FocusPlaneDisplay focusPlanes = FocusPlaneDisplay::Off;
    bool hideMarked = false;
    bool pickLocked = false; ///< Objects on locked layers can be picked, too.
    bool dragSelected = false;
    bool dragMarked = false;
    bool dragInPlotPass = false; ///< What is dragged takes its shadow along.
    Matrix4f dragTransformation;
    bool showPerformance = false;
    bool showFrameRate = false;
    bool showWarnings = true;
    uint32_t startTime; ///< In milliseconds of the program's clock.

    // Computed by `SetUpView`

    Matrix4f view;
    Matrix4f projection;
    Core::Types::Composite::Frustum frustum;
    Vector3f eye;
    Vector3f forward;
    Vector3f up;
    // Where the rays through the middle and the corners of the picture end, in the space of the view
    Vector3f centreRay;
    Vector3f cornerRays[4]; ///< Upper left, upper right, lower left, lower right.
    float farDistance = 60000;
    Vector2f extent;     ///< Of an orthographic view, in metres.
    Vector2f gridOrigin; ///< Where the world's origin lies, from the middle of the view, in metres.

    // Set by the frame as it goes

    DrawPhase phase = DrawPhase::Opaque;
    float resolutionScale = 1;
    uint32_t lines = 0;              ///< Of a live picture. 0: every detail is wanted.
    bool mainLit = true;             ///< It is the main picture, and no reflection.
    bool hasPanes = false;           ///< There are bodies to be seen through.
    std::span<const Mirror> mirrors; ///< What they show is in the target `Reflections`.
    const Mirror* mirror = nullptr;  ///< Only what it shows is drawn.
    Support::PickResult* picks = nullptr;
    uint32_t pickRowWidth = 0;
    bool picksOnlySeen = false; ///< No faces that the view doesn't draw.
};

/// What the user has chosen for the project.
RenderOptions GetRenderOptions(const Model::Base::RenderingSettings& settings);

/// What the saved view says.
void GetViewSettings(const Model::Base::SimulatorView& view, ViewState& state);

} // namespace UI::Gx
