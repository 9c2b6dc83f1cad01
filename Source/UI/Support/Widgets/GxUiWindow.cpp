/*
 * Keeps a tree of widgets linked by raw pointers, which the constructors enter and the destructor
 * takes out again. Bounds count from the parent, so GetScreenRect adds up offsets on the way to
 * the root, while FindAt subtracts them on the way down. RenderTree goes down the same tree with
 * its own copy of the drawing state, which gathers translation, scissor and layer for each level.
 */
#include "UI/Support/Widgets/GxUiWindow.h"

#include "UI/Support/Widgets/GxUiLayout.h"

#include <algorithm>
#include <cmath>

namespace UI::Support {
namespace {

/// Without a clip, everything is.
bool IsInSight(const PixelArea& place, const PixelArea& clip) {
    // A clip of width 0 stands for none. Areas that merely touch don't overlap: a place from 0
    // with width 10 is out of a clip that begins at 10, for 10 < 10 fails.
    return clip.width == 0 || (place.x < clip.x + clip.width && clip.x < place.x + place.width &&
                               place.y < clip.y + clip.height && clip.y < place.y + place.height);
}

} // namespace

GxUiWindow::GxUiWindow(GxUiSpace& space, uint32_t style) : space_(&space), style_(style) {
    space.windows_.push_back(this);
}

GxUiWindow::GxUiWindow(GxUiWindow& parent, uint32_t style)
    : space_(parent.space_), parent_(&parent), style_(style) {
    parent.children_.push_back(this);
}

GxUiWindow::~GxUiWindow() {
    space_->Forget(*this);
    if (parent_) {
        std::erase(parent_->children_, this);
        if (parent_->layout_)
            parent_->layout_->RemoveWindowItem(*this);
    }
    // Children are held by others and may live on. Without this, GetScreenRect would follow a
    // pointer to a dead parent; now their bounds count from the space.
    for (GxUiWindow* const child : children_)
        child->parent_ = nullptr;
}

Vector2i GxUiWindow::GetPreferredSize() const {
    return layout_ ? layout_->GetPreferredSize() : Vector2i();
}

void GxUiWindow::SetBounds(const Rectangle& bounds) {
    bounds_ = bounds;
    // The local reference keeps the layout alive until Arrange returns, even if SetLayout replaces
    // the member meanwhile.
    if (const Ref<GxUiLayout> layout = layout_) // children may ask for another one
        layout->Arrange(GetLocalRect());
}

void GxUiWindow::SetLayout(Ref<GxUiLayout> layout) {
    layout_ = std::move(layout);
}

Rectangle GxUiWindow::GetScreenRect() const {
    if (!parent_)
        return bounds_;
    const Rectangle parent = parent_->GetScreenRect();
    return Rectangle::FromSize({parent.left + bounds_.left, parent.top + bounds_.top},
                               {GetWidth(), GetHeight()});
}

Vector2i GxUiWindow::GetMousePosition() const {
    const Rectangle place = GetScreenRect();
    return {space_->mousePosition_.x - place.left, space_->mousePosition_.y - place.top};
}

bool GxUiWindow::IsMouseNear(Vector2i point, float radius) const {
    const Vector2i mouse = GetMousePosition();
    return std::hypot(static_cast<float>(mouse.x - point.x), static_cast<float>(mouse.y - point.y)) <= radius;
}

void GxUiWindow::SetMousePosition(Vector2i point) const {
    const Rectangle place = GetScreenRect();
    space_->mousePosition_ = {place.left + point.x, place.top + point.y};
    const Vector2i screen = space_->GetWindow().ToScreen(space_->mousePosition_);
    Platform::Windows::MovePointer({screen.x, screen.y});
}

// The point counts from the parent's corner: 30 with a left edge of 20 becomes 10 for the
// children. Of siblings that overlap, the first in the list wins, whatever their layerOffset.
// Children that reach beyond these bounds aren't found there.
GxUiWindow* GxUiWindow::FindAt(Vector2i point) {
    if (!isVisible_ || !bounds_.Contains(point))
        return nullptr;
    for (GxUiWindow* const child : children_)
        if (GxUiWindow* const found = child->FindAt({point.x - bounds_.left, point.y - bounds_.top}))
            return found;
    // Null lets the loop of the parent go on to the next sibling.
    return style_ & OnlyChildren ? nullptr : this;
}

void GxUiWindow::RenderTree(const GxUiRenderContext& context, DrawingState state) {
    // An empty clipping widget must end here: as a scissor, its width of 0 would mean no clip at
    // all for the children.
    const bool isClippedAway = style_ & Clip && (GetWidth() <= 0 || GetHeight() <= 0);
    if (!bounds_.valid || !isVisible_ || isClippedAway)
        return;
    state.transform.PreMultiply(
        Matrix4f::CreateTranslation(static_cast<float>(bounds_.left), static_cast<float>(bounds_.top), 0));
    const Vector3f origin = state.transform.GetTranslation();
    const PixelArea place{static_cast<int32_t>(origin.x), static_cast<int32_t>(origin.y), GetWidth(),
                          GetHeight()};
    if (!IsInSight(place, state.scissor))
        return;
    if (style_ & Clip)
        state.scissor = place;
    Draw(context, state);
    const uint32_t layer = state.layer + 1;
    // An index survives when the vector grows, where an iterator wouldn't. Each child starts from
    // the same base, so offsets of siblings don't add up: from layer 7, an offset of 3 gives 11,
    // and the next child without one gets 8.
    for (size_t i = 0; i < children_.size(); ++i) { // drawing may add and remove some
        state.layer = layer + static_cast<uint32_t>(children_[i]->layerOffset);
        children_[i]->RenderTree(context, state);
    }
}

void GxUiWindow::DrawRectangle(const GxUiRenderContext& context, DrawingState& state,
                               const Rectangle& rectangle, Core::Types::Color color) {
    DrawingState plain = state;
    plain.color = color;
    plain.blending = PrimitiveBlending::Alpha;
    context.buffer.AddRectangle(plain, static_cast<float>(rectangle.left), static_cast<float>(rectangle.top),
                                static_cast<float>(rectangle.GetWidth()),
                                static_cast<float>(rectangle.GetHeight()));
    // Colour and blending change in the copy alone, but the layer rises in the caller's state.
    ++state.layer;
}

void GxUiWindow::DrawOutline(const GxUiRenderContext& context, DrawingState& state,
                             const Rectangle& rectangle, Core::Types::Color color) const {
    const int32_t line = space_->GetLineWidth();
    // Top and bottom take the full width and the sides just the height between them, so that a
    // translucent colour doesn't cover the corners twice.
    const Rectangle inside = rectangle.GetInner(line);
    const Rectangle sides[] = {
        Rectangle::FromSize({rectangle.left, rectangle.top}, {rectangle.GetWidth(), line}),
        Rectangle::FromSize({rectangle.left, inside.bottom + 1}, {rectangle.GetWidth(), line}),
        Rectangle::FromSize({rectangle.left, inside.top}, {line, inside.GetHeight()}),
        Rectangle::FromSize({inside.right + 1, inside.top}, {line, inside.GetHeight()}),
    };
    for (const Rectangle& side : sides)
        DrawRectangle(context, state, side, color);
}

} // namespace UI::Support
