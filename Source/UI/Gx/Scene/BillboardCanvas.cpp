/*
 * Gives the drawing functions of billboards their colours, states and places, and turns pictures
 * and text into rectangles of a fixed size on the screen. Begin sets the current object, its
 * appearance and its label style, and the states and colours that follow are taken from these.
 * Points in the world go through Project first; the result becomes the origin of a screen state,
 * around which sizes are given in pixels. While picking, the states also carry the id of the
 * object.
 */
#include "UI/Gx/Scene/BillboardCanvas.h"

#include "Application/Options/Configuration.h"
#include "Core/Imaging/Image.h"
#include "Core/Types/PackedColor.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/Object.h"
#include "UI/Gx/Device/PixelProjection.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Support/Primitives/PickResult.h"

#include <algorithm>

namespace UI::Gx {

using Core::Types::Color;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Support::DrawingState;

// A target without width or height counts as one pixel, so the projection doesn't get a size of
// zero.
BillboardCanvas::BillboardCanvas(const ViewState& view, RenderResources& resources, PrimitiveBuffer& world,
                                 PrimitiveBuffer& screen)
    : view(view), resources(resources), world(world), screen(screen),
      viewProjection_(view.view * view.projection),
      toTarget_(CreatePixelProjection(static_cast<float>(std::max(view.unscaled.width, 1)),
                                      static_cast<float>(std::max(view.unscaled.height, 1)))) {}

// Nothing may be drawn after false: the appearance is then that of the new object, while the
// object and the label style can still be those of the one before. A full pick list also gives
// false, as there is no room for another id.
bool BillboardCanvas::Begin(Model::Base::Object& object) {
    appearance_ = {.object = &object,
                   .layer = object.layer.Get(),
                   .hidden = object.IsHidden(view.scene),
                   .marked = object.marked.Get(),
                   .selected = view.selection && object.selected.Get(),
                   .highlighted = view.selection && object.highlighted.Get()};
    if (!view.IsVisible(appearance_))
        return false;
    object_ = &object;
    label_ = view.GetLabelStyle(appearance_);
    return !IsPicking() || !view.picks->IsFull();
}

// The move comes last, so it acts on the finished place in the world. Selection is read from the
// object and not from the current appearance, which drops it in views without selection and may
// belong to another object.
Matrix4f BillboardCanvas::GetFrame(const Model::Base::Object& object) const {
    using Model::Base::BoundsMode;
    const bool isPlot = view.style == RenderStyle::Plot;
    Matrix4f frame = object.GetPlotTransformation(
        view.GetPlotView(), isPlot ? BoundsMode::Plot : BoundsMode::World, true, view.scene);
    if (view.style == RenderStyle::Live)
        frame.Multiply(object.GetRelativeTransformation());
    return frame * view.GetMove(
                       {.object = &object, .marked = object.marked.Get(), .selected = object.selected.Get()});
}

Color BillboardCanvas::GetMarkingColor() const {
    return MakeOpaque(view.configuration->labelColor.GetValue());
}

// Needs an object from Begin when picking, because the id is asked for here.
DrawingState BillboardCanvas::GetState(Color color) const {
    DrawingState state;
    state.depthTest = Support::PrimitiveDepth::LessOrEqual;
    state.lineWidth = view.GetLineWidth(label_);
    state.color = color;
    if (IsPicking())
        state.pickId = view.picks->AddDrawnObject(*object_);
    state.blending = Support::PrimitiveBlending::Alpha;
    return state;
}

// The projection is part of the state, so pixels reach the target without the camera of the view.
DrawingState BillboardCanvas::GetScreenState(Color color) const {
    DrawingState state = GetState(color);
    state.projection = toTarget_;
    return state;
}

// Element 14 is the depth of the translation. Halving it turns depths of 0.8 and 0.6 into 0.4 and
// 0.3: both come nearer, and their order stays.
DrawingState BillboardCanvas::GetScreenState(Color color, const Vector3f& middle) const {
    DrawingState state = GetScreenState(color);
    state.transform = Matrix4f::CreateTranslation(middle);
    // The lines of a lamp would strike out its number. All come forward alike, so the nearest stays in front.
    if (view.isWireframe && view.direction != Model::Base::ViewDirection::Perspective)
        state.transform.m[14] /= 2;
    return state;
}

DrawingState BillboardCanvas::GetWorldState(Color color) const {
    return GetState(color);
}

bool BillboardCanvas::IsPicking() const {
    return view.phase == DrawPhase::PointPick || view.phase == DrawPhase::RectanglePick;
}

// The object must have an owner, which is read without a check.
bool BillboardCanvas::IsHiddenInGroup(const Model::Base::Object& object) const {
    return object.GetOwner()->GetTypeValue() == Model::Base::TypeValue::Group && !view.hiddenObjects;
}

std::optional<Vector3f> BillboardCanvas::Project(const Vector3f& point) const {
    return view.WorldToScreen(viewProjection_, point);
}

std::optional<float> BillboardCanvas::GetPixelsPerMetre(const Vector3f& point) const {
    return view.GetScreenScale(viewProjection_, point, 1);
}

void BillboardCanvas::DrawIcon(const Core::Imaging::Image* image, const Vector3f& place) const {
    // It stands on a dark tile of its own, where the colours for paper can't be seen.
    const Model::Base::Layer* const layer = appearance_.layer;
    // White stands in for a missing layer. Its top byte is empty, so it has to be made opaque
    // below, but a tint is used as it is.
    const Color color = layer ? layer->screenColor.Get() : Color(0xFFFFFF);
    DrawPicture(image, 0.5f, Project(place), label_.hasTint ? label_.tint : MakeOpaque(color));
}

void BillboardCanvas::DrawHandle(const Vector3f& place) const {
    constexpr float Nearer = 0.005f; // of all depth
    std::optional<Vector3f> middle = Project(place);
    // A depth of 0.503 becomes 0.498, while 0.003 stops at 0 and so isn't cut off at the near end.
    if (middle)
        middle->z = std::max(middle->z - Nearer, 0.0f);
    DrawPicture(resources.images.dot.Get(), 0.4f, middle, GetColor());
}

// A picture 64 pixels wide, with a scale of 0.5 and a line scale of 1.5, is 48 pixels wide and
// reaches from -24 to 24 around the point.
void BillboardCanvas::DrawPicture(const Core::Imaging::Image* image, float scale,
                                  const std::optional<Vector3f>& middle, Color color) const {
    if (!image || !middle)
        return;
    DrawingState state = GetScreenState(color, *middle);
    state.texture = image;
    const float width = static_cast<float>(image->GetWidth()) * scale * view.lineScale;
    const float height = static_cast<float>(image->GetHeight()) * scale * view.lineScale;
    screen.AddRectangle(state, -width / 2, -height / 2, width, height);
}

void BillboardCanvas::DrawText(const Core::Types::String& text, const Vector3f& place, const Vector2f& offset,
                               Color color) const {
    const std::optional<Vector3f> middle = Project(place);
    if (!middle || !resources.regularFont)
        return;
    const float scale = RenderResources::DefaultTextScale * view.lineScale;
    const float height = static_cast<float>(resources.regularFont->GetPixelSize()) * scale;
    // The extra third of the height leaves a margin of a sixth on either side: 3 pixels for a
    // height of 18.
    const float width = resources.regularFont->MeasureText(text, scale) + height / 3;
    // The offset names the middle of the line, so half the height is taken off to get its upper
    // edge. An offset of 20 with a line scale of 1 and a height of 18 gives 11.
    const Vector2f top{offset.x * view.lineScale, offset.y * view.lineScale - height / 2};
    DrawingState state = GetScreenState(color, *middle);
    DrawGround(state, {top.x - width / 2, top.y}, {width, height});
    state.colorMode = Support::ColorMode::Text;
    // Text and ground have the same depth, so the layer has to keep the text on top.
    state.layer = 1;
    resources.regularFont->DrawCenteredText(screen, state, text, top, scale);
}

// The state is a copy, so the caller keeps its own colour for the text. The pick id stays in it,
// which lets the whole ground be picked and not just the letters.
void BillboardCanvas::DrawGround(DrawingState state, const Vector2f& corner, const Vector2f& size) const {
    state.color = view.style == RenderStyle::Plot ? 0xFFFFFFFF : 0xFF000000;
    screen.AddRectangle(state, corner.x, corner.y, size.x, size.y);
}

} // namespace UI::Gx
