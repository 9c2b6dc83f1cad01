/*
 * Holds what one view shows and how: its cameras and rays, which objects are visible, and the
 * colours, widths and shifts they are drawn with. GetViewSettings copies the options of a view,
 * among them the direction, which SetUpView needs to build the projection, the view matrix and the
 * frustum. The questions about objects then read these fields together with the current phase, so
 * the same object can get different answers when it is drawn, picked or drawn as a shadow. Layer
 * and universe filters are kept as masks, filled once and looked up by index.
 */
#include "UI/Gx/View/ViewState.h"

#include "Application/Options/Configuration.h"
#include "Core/Clock.h"
#include "Core/Types/ColorMatrix.h"
#include "Core/Types/Composite/Angles.h"
#include "Core/Types/PackedColor.h"
#include "Model/Base/Cameras/RenderingSettings.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Scenery/Annotation.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/Wizards/Actor.h"
#include "UI/Gx/View/CameraViewParameters.h"

#include <algorithm>
#include <cmath>

namespace UI::Gx {

using Core::Types::Color;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::FilterSet;
using Model::Base::Object;
using Model::Base::PlotView;
using Model::Base::SimulatorView;
using Model::Base::ViewDirection;

namespace {

// Turns a full angle in degrees into half of it in radians, as the tangents below want it: 90
// becomes about 0.785.
constexpr float HalfDegree = Core::Types::Composite::StoredDegree / 2;

struct LookAt {
    Vector3f eye;
    Vector3f target;
    Vector3f up;
};

/// Orthographic views stand so far back that nothing is behind them.
LookAt GetOrthographicPlace(ViewDirection direction, const CameraViewParameters& camera) {
    // With a far distance of 2000, the eye stands 3000 away from the plane through the origin.
    // SetUpView makes the depth range 6000, so that plane lies in its middle, with as much room
    // before it as behind. From above, the view looks along the y axis, which therefore can't be
    // up; -z takes its place.
    const Vector3f& target = camera.target;
    const float distance = 1.5f * camera.farDistance;
    switch (direction) {
    case ViewDirection::Top:
        return {{target.x, distance, target.z}, {target.x, 0, target.z}, {0, 0, -1}};
    case ViewDirection::Front:
        return {{target.x, target.y, distance}, {target.x, target.y, 0}, {0, 1, 0}};
    case ViewDirection::Side:
        return {{-distance, target.y, target.z}, {0, target.y, target.z}, {0, 1, 0}};
    default:
        break;
    }
    // Depth is counted from a plane through the origin, so it doesn't change when the camera comes nearer.
    const Vector3f backwards = (camera.eye - target).GetNormalized();
    // Takes away the part of the eye's position that lies along the view. An eye at (3, 4, 10)
    // that looks along -z gives (3, 4, 0), and so does one at (3, 4, 5).
    const Vector3f middle = camera.eye - backwards * camera.eye.Dot(backwards);
    return {middle + backwards * distance, middle, camera.up};
}

// For a view along -z. Depth is 0 at the near plane and 1 at the far one, and w is the distance
// along the view. With 90 degrees the scale is 1; an aspect of 2 then halves x.
Matrix4f CreatePerspective(float fieldOfView, float aspect, float near, float far) {
    const auto scale = static_cast<float>(1 / std::tan(static_cast<double>(fieldOfView) * HalfDegree));
    Matrix4f projection;
    projection.m[0] = scale / aspect;
    projection.m[5] = scale;
    projection.m[10] = far / (near - far);
    projection.m[11] = -1;
    projection.m[14] = near * far / (near - far);
    // A new matrix is the identity, whose 1 here would be added to the distance in w.
    projection.m[15] = 0;
    return projection;
}

template <typename T>
void FillMask(ViewState::ValBuffer<uint8_t>& mask, const Model::Base::DocumentNodeList<T>& items,
              const FilterSet& set) {
    // One byte for each item in the order of the list, so an index used for the lookup must be the
    // position in that list.
    mask.SetCount(0);
    items.ForEach([&](const T& item) { mask.Add(set.Contains(item)); });
}

// An empty mask stands for no filter and lets everything through. In a filled one, an index past
// the end counts as filtered out: with three entries, index 3 isn't shown.
bool IsInMask(const ViewState::ValBuffer<uint8_t>& mask, uint32_t index) {
    return mask.IsEmpty() || (index < mask.GetCount() && mask[index] != 0);
}

/// Towards white; 1 leaves the colour as it is.
Color Fade(Color color, float strength) {
    // Scales the distance to white and rounds: 55 at strength 0.5 gives 255 - 100 + 0.5, cut to
    // 155. The strength has to lie between 0 and 1 for the result to fit in a byte.
    const auto fade = [strength](uint8_t channel) {
        return static_cast<uint8_t>(255 - static_cast<float>(255 - channel) * strength + 0.5f);
    };
    return Color::FromBytes(fade(color.GetRed()), fade(color.GetGreen()), fade(color.GetBlue()));
}

/// Of what is in front of a lamp, if it wants to be seen on plans in this colour.
std::optional<Color> GetFilterColor(const Object* object) {
    // The type must be checked before the cast below.
    if (!object || object->GetTypeValue() != Model::Base::TypeValue::LightingFixture)
        return std::nullopt;
    const auto& lamp = static_cast<const Model::Base::LightingFixture&>(*object);
    if (!lamp.plotSymbolColorByFilter.Get() || !lamp.slotFrames.Get())
        return std::nullopt;
    return Core::Types::ConvertXyzToColor(
        Core::Types::ConvertAp1ToXyz(lamp.slotFrames->GetCombinedFilterColor()));
}

/// What may cover all that hangs below it.
bool IsScenery(const Object& object) {
    switch (object.GetKind()) {
    case Object::Kind::Static:
    case Object::Kind::Wizard:
    case Object::Kind::FocusPlane:
    case Object::Kind::ReflectionPlane:
    case Object::Kind::RasterImage:
        return true;
    default:
        return false;
    }
}

} // namespace

ViewState::ViewState(const Application::Configuration& configuration, const PixelArea& unscaled,
                     float pixelScale)
    : configuration(&configuration), unscaled(unscaled), pixelScale(pixelScale),
      startTime(Core::GetMilliseconds()) {
    // Fractions are cut off, and each number is scaled for itself: a width of 101 at a scale of
    // 1.5 becomes 151.
    const auto scale = [pixelScale](int32_t value) {
        return static_cast<int32_t>(static_cast<float>(value) * pixelScale);
    };
    pixels = {scale(unscaled.x), scale(unscaled.y), scale(unscaled.width), scale(unscaled.height)};
}

// The masks are a snapshot of the set: later changes to it, or to the layers and universes, count
// after another call. The set must belong to a project.
void ViewState::SetFilterMasks(const FilterSet& set) {
    filterSet = set.GetIdentity();
    const Model::Base::Project& project = *set.GetProject();
    FillMask(layerMask, project.layers, set);
    FillMask(universeMask, project.universes, set);
}

void ViewState::SetUpView(const CameraViewParameters& parameters) {
    // A view without width or height would otherwise divide by zero.
    const auto width = static_cast<float>(std::max(unscaled.width, 1));
    const auto height = static_cast<float>(std::max(unscaled.height, 1));
    if (direction == ViewDirection::Perspective) {
        constexpr float Near = 0.1f;
        projection = CreatePerspective(parameters.fieldOfView, width / height, Near, parameters.farDistance);
        farDistance = parameters.farDistance - Near;
        up = parameters.up;
        view = Matrix4f::CreateLookAt(parameters.eye, parameters.target, up);
        eye = parameters.eye;
        // Here its length is the distance to the target, while the other views get a direction of
        // length 1, which GetMove relies on for its shifts.
        forward = parameters.target - parameters.eye;
        extent = {};
    } else {
        const float distance = std::max((parameters.eye - parameters.target).GetLength(), 1e-3f);
        // As high as what a perspective camera sees at its target, so things there keep their size
        // when the direction changes. A distance of 10 and a field of view of 90 degrees give 20.
        // The lower limit of the distance keeps the extent from becoming 0, by which the
        // projection divides.
        extent.y = 2 * distance * std::tan(parameters.fieldOfView * HalfDegree);
        extent.x = extent.y * width / height;
        farDistance = 3 * parameters.farDistance;
        projection = {};
        // The rest stays the identity, so w remains 1 and depth falls evenly from the eye: 0
        // there, 1 at the far distance.
        projection.m[0] = 2 / extent.x;
        projection.m[5] = 2 / extent.y;
        projection.m[10] = -1 / farDistance;
        LookAt place = GetOrthographicPlace(direction, parameters);
        view = Matrix4f::CreateLookAt(place.eye, place.target, place.up);
        // The fixed directions don't look from the camera, so its target stands in for the eye.
        eye = direction == ViewDirection::Orthographic ? parameters.eye : parameters.target;
        forward = (place.target - place.eye).GetNormalized();
        up = place.up;
    }
    // The inverse leads from the picture back into the space of the view. Depth 1 puts the points
    // on the far plane, and the corners come as upper left, upper right, lower left, lower right.
    Matrix4f toView = projection;
    toView.Invert();
    centreRay = toView.ProjectPoint({0, 0, 1});
    for (int i = 0; i < 4; ++i)
        cornerRays[i] = toView.ProjectPoint({i % 2 == 0 ? -1.0f : 1.0f, i < 2 ? 1.0f : -1.0f, 1});

    // Where the origin of the world lies as seen by the view.
    const Vector3f origin = view.GetTranslation();
    gridOrigin = {origin.x, origin.y};
    // Must follow both matrices, as IsInPicture tests against these planes.
    frustum = Core::Types::Composite::Frustum::FromMatrix(view * projection);
}

std::optional<Vector3f> ViewState::WorldToScreen(const Matrix4f& matrix, const Vector3f& point) const {
    const float w = point.x * matrix.m[3] + point.y * matrix.m[7] + point.z * matrix.m[11] + matrix.m[15];
    // Written this way round, the test turns away NaN as well as points at or behind the eye.
    if (!(w > 0))
        return std::nullopt;
    const Vector3f projected = matrix.TransformPoint(point) / w;
    const auto width = static_cast<float>(unscaled.width);
    const auto height = static_cast<float>(unscaled.height);
    // The picture counts y downwards: in a view of 800 by 600, (0, 0.5) becomes (400, 150). These
    // are unscaled pixels, not those of the device.
    return Vector3f{(projected.x + 1) * 0.5f * width, height - (projected.y + 1) * 0.5f * height,
                    projected.z};
}

std::optional<float> ViewState::GetScreenScale(const Matrix4f& matrix, const Vector3f& point,
                                               float factor) const {
    // The two points are 0.07 apart on each axis. Seen along an axis, that is about 0.099 across,
    // so times 10 the result is close to the pixels of one unit: at 100 pixels per unit, 7 by 7
    // pixels make 9.9, and 99 in the end.
    constexpr Vector3f offset{0.035f, 0.035f, 0.035f};
    const std::optional<Vector3f> a = WorldToScreen(matrix, point + offset);
    const std::optional<Vector3f> b = WorldToScreen(matrix, point - offset);
    if (!a || !b)
        return std::nullopt;
    return (*a - *b).GetLength() * factor * 10;
}

bool ViewState::IsInPicture(const Core::Types::Composite::Extent& bounds) const {
    // Tests the sphere around the box, so a box just outside can still count as inside, but none
    // that is in the picture gets lost.
    const Vector3f middle = (bounds.minimum + bounds.maximum) * 0.5f;
    return TestSphereAgainstPlanes(frustum.planes, middle, (bounds.maximum - middle).GetLength()) !=
           Core::Types::Composite::PlaneTest::Outside;
}

// Objects

bool ViewState::IsObjectVisible(const Object& object, bool selected) const {
    return IsVisible({.object = &object,
                      .layer = object.layer.Get(),
                      .hidden = object.IsHidden(scene),
                      .marked = object.marked.Get(),
                      .selected = selected});
}

bool ViewState::IsVisible(const ObjectAppearance& appearance) const {
    if ((appearance.hidden && !hiddenObjects) || (appearance.marked && hideMarked))
        return false;
    const Model::Base::Layer* const layer = appearance.layer;
    // Objects without a layer pass the layer filter.
    if (layer && !IsInMask(layerMask, layer->orderIndex))
        return false;
    // For the universe filter, a label goes with the object it describes. Its layer and hidden
    // state are still those of the appearance.
    const bool isLabel = appearance.object->GetKind() == Object::Kind::Annotation;
    const Object& object =
        isLabel ? static_cast<const Model::Base::Annotation&>(*appearance.object).GetAnnotated()
                : *appearance.object;
    if (!universeMask.IsEmpty() && object.GetKind() == Object::Kind::Fixture) {
        const auto& fixture = static_cast<const Model::Base::Fixture&>(object);
        if (!fixture.TestPatchedUniverses(
                [this](const auto& universe) { return IsUniverseVisible(universe); }))
            return false;
    }
    const bool standsOut = selection && (appearance.selected || appearance.highlighted);
    switch (phase) {
    case DrawPhase::PointPick:
    case DrawPhase::RectanglePick:
        // Objects in locked layers are drawn but can't be picked, unless the view allows it.
        return pickLocked || !layer || !layer->lockedSecond.Get();
    case DrawPhase::Overlay:
        return standsOut;
    case DrawPhase::PlotShadow:
        // Without an offset on the plot, the shadow would lie exactly where the object is.
        return standsOut && GetPlotView() != PlotView::None &&
               appearance.object->GetPlotOffset(GetPlotView()) != Matrix4f();
    default:
        return true;
    }
}

bool ViewState::IsUniverseVisible(const Model::Base::DmxUniverse& universe) const {
    return IsInMask(universeMask, universe.index);
}

LabelStyle ViewState::GetLabelStyle(const ObjectAppearance& appearance) const {
    LabelStyle label;
    const Model::Base::Layer* const layer = appearance.layer;
    // Without a layer, views other than plots use white throughout; a plot sets white just for the
    // fill and leaves the rest at its defaults.
    if (style != RenderStyle::Plot)
        label.frame = label.fill = label.text = layer ? layer->screenColor.Get() : Color(0xFFFFFF);
    else if (layer)
        label = {.frame = layer->paperColor.Get(),
                 .fill = layer->paperSolidColor.Get(),
                 .text = layer->paperSecondColor.Get(),
                 .scale = layer->paperWeight.Get()};
    else
        label.fill = 0xFFFFFF;

    // A shadow fades and gets no tint, even if its object is selected. Otherwise selection goes
    // before highlighting.
    if (phase == DrawPhase::PlotShadow) {
        const auto strength = static_cast<float>(configuration->plotTransformationShadowStrength.GetValue());
        for (Color* color : {&label.frame, &label.fill, &label.text})
            *color = Fade(*color, strength);
    } else if (selection && (appearance.selected || appearance.highlighted)) {
        label.hasTint = true;
        label.tint = MakeOpaque(
            (appearance.selected ? configuration->selectionColor : configuration->highlightColor).GetValue());
    }
    // After the fading, which builds new colours.
    for (Color* color : {&label.frame, &label.fill, &label.text})
        *color = MakeOpaque(*color);
    // Comes last to replace the layer's fill. Shadows are left out, as they would lose their faded
    // colour.
    if (style == RenderStyle::Plot && phase != DrawPhase::PlotShadow)
        if (const std::optional<Color> color = GetFilterColor(appearance.object))
            label.fill = *color;
    return label;
}

/// Pixels are mixed in linear light, where the rims of dark lines on white get lost: they are made up for.
float ViewState::GetLineWidth(const LabelStyle& label) const {
    // No line gets thinner than 1, or 1.5 on a plot.
    const float width = std::max(label.scale * lineScale, 1.0f);
    return style == RenderStyle::Plot ? width + 0.5f : width;
}

bool ViewState::HasFaces(const Object& object) const {
    // Fixtures, images and actors keep their faces even in a wireframe.
    return !isWireframe || object.GetKind() == Object::Kind::Fixture ||
           object.GetKind() == Object::Kind::RasterImage ||
           object.GetTypeValue() == Model::Wizards::Actor::Description.typeValue;
}

bool ViewState::IsDragged(const ObjectAppearance& appearance) const {
    // A plot shadow stays behind during a drag unless the drag belongs to that pass.
    return ((dragSelected && appearance.selected) || (dragMarked && appearance.marked)) &&
           (phase != DrawPhase::PlotShadow || dragInPlotPass);
}

float ViewState::GetPlotLift(const Object& object) const {
    // A label lies one unit above its object, so it moves along with every lift below.
    if (object.GetKind() == Object::Kind::Annotation)
        return GetPlotLift(static_cast<const Model::Base::Annotation&>(object).GetAnnotated()) + 1;
    using Priority = Model::Base::Layer::Priority;
    const Model::Base::Layer* const layer = object.layer.Get();
    const Priority priority = layer ? layer->paperPriority.Get() : Priority::Default;
    // In orthographic views a third of the range is the camera's far distance, by default 2000.
    // That is far more than the steps within a layer, so the priority of the layer decides first.
    const float layerLift = priority == Priority::Front  ? farDistance / 3
                            : priority == Priority::Back ? -farDistance / 3
                                                         : 0;
    const bool isSymbol = object.IsDrawnAsSymbol(GetPlotView());
    if (GetPlotView() != PlotView::Top)
        return layerLift + (isSymbol ? 2 : 0); // over what hangs about as near
    // Ceilings would cover all that hangs below them, and trusses their lamps.
    const bool isLamp = object.GetTypeValue() == Model::Base::TypeValue::LightingFixture;
    // From above, a ceiling gets 0, a truss 50 and a lamp 100. In a front layer with the default
    // distance, the lamp comes to 2100 and its label to 2101, still below the 3000 at which the
    // eye stands.
    return layerLift + (isSymbol || isLamp ? 100 : IsScenery(object) ? 0 : 50);
}

Matrix4f ViewState::GetMove(const ObjectAppearance& appearance) const {
    Matrix4f move;
    // Who asks for depths wants to know where things really are.
    if (style == RenderStyle::Plot && GetPlotView() != PlotView::None && phase != DrawPhase::DepthPick)
        move = Matrix4f::CreateTranslation(forward * -GetPlotLift(*appearance.object));
    // The drag comes first, so a rotation in it doesn't turn the lift.
    return IsDragged(appearance) ? dragTransformation * move : move;
}

RenderOptions GetRenderOptions(const Model::Base::RenderingSettings& settings) {
    constexpr int Finest = 4;
    // The setting counts the other way round: 0 gives quality 4, 1 gives 3, and 4 or more gives 0.
    // It is limited before the cast, so the result can't be negative.
    return {.quality = Finest - static_cast<int>(std::min<uint32_t>(settings.prioritise.Get(), Finest)),
            .adaptive = settings.adaptiveQuality.Get(),
            .resolutionLimit = static_cast<int>(settings.resolutionLimit.Get())};
}

void GetViewSettings(const SimulatorView& view, ViewState& state) {
    state.direction = view.GetViewDirectionClass();
    // The numbers of the shown types must match those of RenderStyle.
    state.style = static_cast<RenderStyle>(view.GetShownType());
    state.live = view.IsSolid();
    state.isWireframe = !state.live && view.type.Get() != SimulatorView::Types::Plot;
    state.camera = view.camera.Get();
    state.plotStyle = view.plotStyle.Get();
    state.grid = view.grid.Get();
    state.gridSpacing = {view.gridWidth.Get(), view.gridHeight.Get()};
    state.widgets = view.widgets.Get();
    state.hiddenObjects = view.hiddenObjects.Get();
    state.projectInformation = view.projectInformation.Get();
    state.fixtureInformation = state.style != RenderStyle::Plot && view.fixtureInformation.Get();
    state.showPerformance = view.GetProject()->renderingSettings->showPerformanceInformation.Get();
    state.laserFlicker = view.camera->laserFlickerEffect.Get();
    // Without a set the masks stay as they are; in a new state they are empty, and nothing is
    // filtered.
    if (const FilterSet* const set = view.layerSet.Get())
        state.SetFilterMasks(*set);
}

} // namespace UI::Gx
