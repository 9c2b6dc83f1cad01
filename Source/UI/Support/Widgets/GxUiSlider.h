#pragma once

#include "UI/Support/Widgets/GxUiWindow.h"
#include "UI/Support/Widgets/PointerHold.h"

#include <optional>

namespace UI::Support {

class GxUiSlider;

struct SliderRange {
    float low = 0;
    float high = 0;

    friend bool operator==(const SliderRange&, const SliderRange&) = default;
};

/// Any of these may drop the slider. `isFirst`: the first change since the button was pressed.
class GxUiSliderHandler {
public:
    virtual void OnSliderValueChanged(GxUiSlider& slider, float value, bool isFirst) = 0;
    /// The user pulls the value apart. True: it becomes this range.
    virtual bool OnSliderRangeRequested(GxUiSlider& /*slider*/, const SliderRange& /*range*/,
                                        bool /*isDecreasing*/, bool /*isFirst*/) {
        return false;
    }
    virtual void OnSliderRangeChanged(GxUiSlider& /*slider*/, const SliderRange& /*range*/,
                                      bool /*isFirst*/) {}

protected:
    ~GxUiSliderHandler() = default;
};

/// Sets a value from 0 to 1, a range of two, or begins with neither, as for fixtures that differ.
///
/// While a thumb is dragged the pointer is hidden and runs on freely, at half the speed and, with Shift, at a
/// twentieth. Ctrl pulls a value apart or the ends of a range to both sides; Alt moves the whole range.
class GxUiSlider : public GxUiWindow {
public:
    using Color = Core::Types::Color;

    enum class Look : uint8_t {
        Filled,   ///< up to the value
        Custom,   ///< by the operations below
        Gradient, ///< from `backgroundColor` to `gradientColor`
        Hue       ///< all colours
    };

    GxUiSlider(GxUiWindow& parent, GxUiSliderHandler& handler, Look look = Look::Filled)
        : GxUiWindow(parent, Plain), handler_(handler), look_(look) {}

    void SetValue(float value);
    void SetRange(const SliderRange& range);
    void Clear(); ///< neither value nor range
    bool HasValue() const { return content_ == Content::Value; }
    bool HasRange() const { return content_ == Content::Range; }
    /// Both ends are the value, if there is one.
    const SliderRange& GetRange() const { return range_; }

    Vector2i GetPreferredSize() const override;
    bool OnMouse(MouseKind kind, Vector2i point, Vector2f wheel, uint32_t modifiers) override;
    void OnMouseLost() override { EndDrag(); }
    void Draw(const GxUiRenderContext& context, const DrawingState& state) override;

    bool isEnabled = true;
    Color backgroundColor;
    Color gradientColor;

protected:
    // For `Look::Custom`. What each draws lies below what the next one does.

    virtual void DrawTrack(const GxUiRenderContext&, const DrawingState&, const Rectangle& /*track*/,
                           bool /*isHovered*/) {}
    virtual void DrawFill(const GxUiRenderContext&, const DrawingState&, const Rectangle& /*track*/) {}
    virtual void DrawThumb(const GxUiRenderContext&, const DrawingState&, const Rectangle& /*thumb*/) {}

    Rectangle GetTrackRect() const;
    Rectangle GetThumbRect(float value) const;

private:
    enum class Content : uint8_t { None, Value, Range };
    enum class Thumb : uint8_t { None, Low, High }; ///< a value has the low one

    void Press(Vector2i point);
    void Drag(float step, uint32_t modifiers);
    void DragValue(float step, uint32_t modifiers);
    void DragRange(float step, uint32_t modifiers);
    void EndDrag();
    Thumb FindThumb(Vector2i point) const;
    void DrawBar(const GxUiRenderContext& context, DrawingState& state, const Rectangle& bar,
                 Color fill) const;

    GxUiSliderHandler& handler_;
    const Look look_;
    Content content_ = Content::None;
    SliderRange range_;
    Thumb dragged_ = Thumb::None;
    std::optional<PointerHold> pointer_; ///< in a drag
    bool isFirst_ = false;
    Vector2i grip_;     ///< where the thumb is held, from its left top corner
    int32_t lastX_ = 0; ///< of the pointer
};

} // namespace UI::Support
