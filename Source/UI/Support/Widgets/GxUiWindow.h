#pragma once

#include "Core/ReferenceCounted.h"
#include "Core/Types/Composite/Rectangle.h"
#include "Core/Windows/Window.h"
#include "UI/Support/Widgets/GxUiSpace.h"

#include <cstdint>
#include <vector>

namespace UI::Support {

class GxUiLayout;

/// Who clicks fast presses twice.
constexpr bool IsLeftPress(MouseKind kind) {
    return kind == MouseKind::LeftDown || kind == MouseKind::LeftDoubleClick;
}

/// A widget that lies in a graphics view: a rectangle in its parent, with children of its own.
///
/// Whoever makes a widget holds it by a `Ref`, never as a member: parents and spaces only know their
/// children. It may be dropped at any time, also in one of its own operations. Coordinates are pixels from
/// its left top corner.
class GxUiWindow : public Core::ReferenceCounted {
public:
    enum Style : uint32_t {
        Plain = 0,
        Clip = 1,       ///< the widget and its children end at its edges
        HoverEvents = 2, ///< it gets moves while no button is held
        OnlyChildren = 4 ///< beside its children, the mouse reaches what lies below
    };

    /// Above all others that the space has.
    explicit GxUiWindow(GxUiSpace& space, uint32_t style = Plain);
    /// Below the children that the parent has already.
    GxUiWindow(GxUiWindow& parent, uint32_t style);
    GxUiWindow(const GxUiWindow&) = delete;
    ~GxUiWindow() override;

    // What widgets are made of. True: the event is taken.

    /// That of the layout.
    virtual Vector2i GetPreferredSize() const;
    /// In the parent. Places the children, if there is a layout.
    virtual void SetBounds(const Rectangle& bounds);
    virtual bool OnMouse(MouseKind, Vector2i /*point*/, Vector2f /*wheel*/, uint32_t /*modifiers*/) {
        return false;
    }
    /// In place of a release that something else gets: what the press has begun ends, and nothing comes of it.
    virtual void OnMouseLost() {}
    virtual bool OnKey(uint32_t /*keyCode*/, bool /*pressed*/, uint32_t /*modifiers*/) { return false; }
    virtual bool OnCharacter(char32_t /*character*/, uint32_t /*modifiers*/) { return false; }
    virtual void OnFocusGained() {}
    virtual void OnFocusLost() {} ///< not when the widget dies
    /// Children come after it, in higher layers.
    virtual void Draw(const GxUiRenderContext&, const DrawingState&) {}

    /// Null: none. It places the children from the next `SetBounds` on.
    void SetLayout(Ref<GxUiLayout> layout);
    void SetVisible(bool visible) { isVisible_ = visible; }
    bool IsVisible() const { return isVisible_; }

    const Rectangle& GetBounds() const { return bounds_; } ///< not valid until it is set
    int32_t GetWidth() const { return bounds_.GetWidth(); }
    int32_t GetHeight() const { return bounds_.GetHeight(); }
    Rectangle GetScreenRect() const; ///< in the space
    Rectangle GetLocalRect() const { return Rectangle::FromSize({0, 0}, {GetWidth(), GetHeight()}); }

    // Where the pointer is, or where a button was pressed that is still held.

    Vector2i GetMousePosition() const;
    bool IsMouseInside() const { return GetLocalRect().Contains(GetMousePosition()); }
    bool IsMouseNear(Vector2i point, float radius) const;
    /// Moves the user's pointer.
    void SetMousePosition(Vector2i point) const;

    /// The deepest visible widget at this point of the parent, or null.
    GxUiWindow* FindAt(Vector2i point);
    /// With the children, but nothing that is clipped away.
    void RenderTree(const GxUiRenderContext& context, DrawingState state);

    GxUiSpace& GetSpace() const { return *space_; }
    /// Null for those that lie in the space itself, and when the parent is gone.
    GxUiWindow* GetParent() const { return parent_; }

    int32_t layerOffset = 0; ///< lifts the widget above its siblings

protected:
    /// In one colour. What is drawn next lies above it.
    static void DrawRectangle(const GxUiRenderContext& context, DrawingState& state,
                              const Rectangle& rectangle, Core::Types::Color color);
    /// Its edges, as wide as lines are.
    void DrawOutline(const GxUiRenderContext& context, DrawingState& state, const Rectangle& rectangle,
                     Core::Types::Color color) const;

private:
    const Ref<GxUiSpace> space_;
    GxUiWindow* parent_ = nullptr;
    const uint32_t style_;
    Ref<GxUiLayout> layout_;
    Rectangle bounds_;
    bool isVisible_ = true;
    std::vector<GxUiWindow*> children_;

    friend class GxUiSpace;
};

} // namespace UI::Support
