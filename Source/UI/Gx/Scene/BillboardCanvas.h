#pragma once

#include "UI/Gx/View/ViewState.h"
#include "UI/Support/Primitives/PrimitiveBuffer.h"

#include <optional>

namespace Core::Imaging {
class Image;
}

namespace UI::Gx {

class RenderResources;

/// Where billboards draw, one object after the other. Everything that is the same for all of them stands
/// here.
///
/// `screen` takes pixels from the upper left corner, with a depth, as `Project` gives them; `world` takes
/// places in the world. Each has a state to start from.
class BillboardCanvas {
public:
    using Color = Core::Types::Color;
    using DrawingState = Support::DrawingState;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using PrimitiveBuffer = Support::PrimitiveBuffer;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    BillboardCanvas(const ViewState& view, RenderResources& resources, PrimitiveBuffer& world,
                    PrimitiveBuffer& screen);

    /// What follows belongs to this object, or to this handle of it: it has its colours, and can be picked.
    /// False when the view doesn't show it.
    bool Begin(Model::Base::Object& object);

    // Of the object

    /// False in views that don't show what is selected.
    bool IsSelected() const { return appearance_.selected; }
    /// Of its layer, unless it stands out.
    Color GetColor() const { return label_.hasTint ? label_.tint : label_.frame; }
    /// In which the program marks what has no colour of its own.
    Color GetMarkingColor() const;
    /// Of lines, which get lost in a lit picture when they have the colours of layers.
    Color GetDiagramColor() const { return IsLit() ? GetMarkingColor() : GetColor(); }
    DrawingState GetScreenState(Color color) const;
    /// Pixels around this point, which has been projected.
    DrawingState GetScreenState(Color color, const Vector3f& middle) const;
    DrawingState GetWorldState(Color color) const;

    // Of the view

    /// Where the object stands there, or where the user is dragging it.
    Matrix4f GetFrame(const Model::Base::Object& object) const;
    bool IsPicking() const;
    bool IsLit() const { return view.style == RenderStyle::Live && view.live; }
    /// Some kinds of objects aren't seen as parts of a group.
    bool IsHiddenInGroup(const Model::Base::Object& object) const;
    /// Nothing behind the eye.
    std::optional<Vector3f> Project(const Vector3f& point) const;
    /// How many pixels a metre takes there. Nothing behind the eye.
    std::optional<float> GetPixelsPerMetre(const Vector3f& point) const;

    // Of the same size at any distance. What has no picture or is behind the eye is left out.

    void DrawIcon(const Core::Imaging::Image* image, const Vector3f& place) const;
    /// A dot that things in front of it don't hide.
    void DrawHandle(const Vector3f& place) const;
    /// For what has to be read over the scene. That is drawn in the layer above.
    void DrawGround(DrawingState state, const Vector2f& corner, const Vector2f& size) const;
    /// In one line around a point that lies so many pixels to the right and below.
    void DrawText(const Core::Types::String& text, const Vector3f& place, const Vector2f& offset,
                  Color color) const;

    const ViewState& view;
    RenderResources& resources;
    PrimitiveBuffer& world;
    PrimitiveBuffer& screen;

private:
    /// The size counts for a screen with 96 DPI, in parts of the picture.
    void DrawPicture(const Core::Imaging::Image* image, float scale, const std::optional<Vector3f>& middle,
                     Color color) const;
    DrawingState GetState(Color color) const;

    const Matrix4f viewProjection_;
    Matrix4f toTarget_; ///< from pixels
    ObjectAppearance appearance_;
    LabelStyle label_;
    Model::Base::Object* object_ = nullptr;
};

} // namespace UI::Gx
