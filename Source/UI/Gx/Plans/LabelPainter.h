#pragma once

#include "Model/Base/Scenery/LabelDrawing.h"
#include "UI/Gx/View/PrimitiveRenderer.h"
#include "UI/Gx/View/ViewState.h"
#include "UI/Support/Primitives/PrimitiveFontTextMetrics.h"

namespace UI::Gx {

/// Draws texts with their frames into the picture of a plot.
class LabelPainter {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using LabelDrawing = Model::Base::LabelDrawing;

    explicit LabelPainter(RenderResources& resources);

    /// Null without fonts.
    const Model::Base::TextMetrics* GetMetrics() const { return metrics_.Get(); }

    /// What follows has these colours, and can be picked by this id.
    void Begin(const ViewState& view, const LabelStyle& label, uint32_t pickId);
    /// Each text with its frame, or on its ground. The matrix leads from the plane of the drawing into the
    /// world. To be picked, the whole boxes are filled.
    void AddBoxes(const ViewState& view, const LabelDrawing& drawing, const Matrix4f& plane);
    /// From or to one of the boxes that were added last.
    void AddLine(const Vector3f& a, const Vector3f& b);

    /// The encoder has the view.
    void Draw(RenderCommandEncoder& encoder, const ViewState& view);

private:
    void AddGround(const Vector2f& size, const Matrix4f& matrix);
    void AddFrame(const LabelDrawing::Box& box, const Matrix4f& matrix);
    void AddTexts(const LabelDrawing::Box& box, float textHeight, const Matrix4f& matrix);

    const Ref<Support::PrimitiveFont> font_;
    const Ref<Support::PrimitiveFontTextMetrics> metrics_;
    PrimitiveRenderer renderer_;

    // Neighbours in a buffer share a draw, so texts have one of their own.

    Support::PrimitiveBuffer frames_{true};
    Support::PrimitiveBuffer texts_{false};

    bool isPicking_ = false;
    Support::DrawingState fill_;
    Support::DrawingState line_;
    Support::DrawingState text_;
    float widestLine_ = 1; ///< in pixels
    Vector3f nearer_;      ///< Towards the eye: what lies over something else is a little nearer.
};

} // namespace UI::Gx
