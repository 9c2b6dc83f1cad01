/*
 * Collects the boxes, texts and joining lines of labels as primitives, and then draws them in two
 * passes. Begin derives a state each for fills, lines and texts from the style of one label, and
 * the calls after it use these until the next Begin. AddBoxes also sets the line width, so AddLine
 * has to follow it. Draw sends frames and lines first and texts second.
 */
#include "UI/Gx/Plans/LabelPainter.h"

#include "Model/Base/Scenery/Annotation.h"
#include "UI/Gx/Device/RenderResources.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

namespace UI::Gx {

using Frame = Model::Base::LabelDrawing::Frame;

// font_ has to be declared before metrics_, which reads it. Like AddTexts, the metrics divide by
// the pixel size of the font, so that what they measure fits what is drawn.
LabelPainter::LabelPainter(RenderResources& resources)
    : font_(resources.regularFont), metrics_(font_ ? new Support::PrimitiveFontTextMetrics(
                                                         font_, 1 / static_cast<float>(font_->GetPixelSize()))
                                                   : nullptr),
      renderer_(resources, PrimitiveRenderer::DepthRange::Positive) {}

void LabelPainter::Begin(const ViewState& view, const LabelStyle& label, uint32_t pickId) {
    isPicking_ = pickId != 0;
    fill_ = {};
    fill_.depthTest = Support::PrimitiveDepth::LessOrEqual;
    fill_.pickId = pickId;
    // Copied before the colours are set, so that lines and texts share the depth test and the id.
    line_ = text_ = fill_;
    fill_.color = label.fill;
    line_.color = label.hasTint ? label.tint : label.frame;
    widestLine_ = view.GetLineWidth(label);
    text_.color = label.hasTint ? label.tint : label.text;
    text_.depthWrite = false;
    nearer_ = view.forward * -0.01f;
}

void LabelPainter::AddBoxes(const ViewState& view, const LabelDrawing& drawing, const Matrix4f& plane) {
    // Where lines are wide, they would cover small texts.
    const float pixelsPerMetre = view.projection.m[5] * static_cast<float>(view.pixels.height) / 2;
    const float textHeight = plane.TransformDirection({0, drawing.textHeight, 0}).GetLength();
    // A tenth of the text height, but not under 1.5 pixels, and the label's own width is the upper
    // limit. If that is 3, a text of 8 pixels gets 1.5, one of 20 gets 2 and one of 50 gets 3.
    line_.lineWidth = std::min(widestLine_, std::max(textHeight * pixelsPerMetre / 10, 1.5f));
    for (const LabelDrawing::Box& box : drawing.boxes) {
        const Matrix4f matrix =
            Model::Base::Annotation::GetLabelMatrix(view.GetPlotView(), plane, box.middle);
        if (isPicking_) {
            AddGround(box.size, matrix);
            continue;
        }
        // Lines of scenery would strike a bare text out. The one that it stands at stays whole.
        if (box.frame == Frame::None)
            AddGround({box.size.x, box.size.y - drawing.textHeight / 5}, matrix);
        else
            AddFrame(box, matrix);
        if (font_)
            AddTexts(box, drawing.textHeight, matrix);
    }
}

void LabelPainter::AddGround(const Vector2f& size, const Matrix4f& matrix) {
    fill_.transform = matrix;
    frames_.AddRectangle(fill_, -size.x / 2, -size.y / 2, size.x, size.y);
}

void LabelPainter::AddFrame(const LabelDrawing::Box& box, const Matrix4f& matrix) {
    constexpr size_t CircleCorners = 24;
    std::array<Vector3f, CircleCorners + 1> corners; // The last one is the first again.
    size_t count = 0;
    const float x = box.size.x / 2;
    const float y = box.size.y / 2;
    const auto add = [&](float cornerX, float cornerY) { corners[count++] = {cornerX, cornerY, 0}; };
    switch (box.frame) {
    case Frame::Circle:
        for (size_t i = 0; i < CircleCorners; ++i) {
            const float angle = static_cast<float>(i) * 2 * std::numbers::pi_v<float> / CircleCorners;
            add(x * std::cos(angle), y * std::sin(angle));
        }
        break;
    case Frame::Hexagon: {
        const float flat = x - 0.4f * box.size.y;
        // Each turn adds a tip and the long edge after it, so the corners run round in order. A
        // box of 2 by 1 has flat = 0.6: (-1, 0), (-0.6, -0.5), (0.6, -0.5), then (1, 0), (0.6,
        // 0.5), (-0.6, 0.5).
        for (const float side : {-1.0f, 1.0f}) {
            add(side * x, 0);
            add(side * flat, side * y);
            add(-side * flat, side * y);
        }
        break;
    }
    default:
        for (const auto& [cornerX, cornerY] : {std::pair{-x, -y}, {x, -y}, {x, y}, {-x, y}})
            add(cornerX, cornerY);
        break;
    }
    corners[count] = corners[0];
    fill_.transform = matrix;
    frames_.AddTriangleFan(fill_, {corners.data(), count});
    line_.transform = matrix * Matrix4f::CreateTranslation(nearer_);
    frames_.AddLineStrip(line_, {corners.data(), count + 1});
}

void LabelPainter::AddTexts(const LabelDrawing::Box& box, float textHeight, const Matrix4f& matrix) {
    text_.transform = matrix * Matrix4f::CreateTranslation(nearer_ * 2);
    // The block of lines is centred on the box: three lines of 0.2 start at -0.3, -0.1 and 0.1.
    float top = -static_cast<float>(box.lines.size()) * textHeight / 2;
    for (const LabelDrawing::String& line : box.lines) {
        font_->DrawCenteredText(texts_, text_, line, {0, top},
                                textHeight / static_cast<float>(font_->GetPixelSize()));
        top += textHeight;
    }
}

void LabelPainter::AddLine(const Vector3f& a, const Vector3f& b) {
    // There is no matrix of a plane here, so both ends have to be places in the world.
    line_.transform = Matrix4f::CreateTranslation(nearer_ * -5); // behind the boxes of neighbours, too
    frames_.AddLine(line_, a, b);
}

void LabelPainter::Draw(RenderCommandEncoder& encoder, const ViewState& view) {
    renderer_.Draw(encoder, frames_, view);
    // Texts write no depth, so frames that were drawn after them could cover them.
    renderer_.Draw(encoder, texts_, view);
}

} // namespace UI::Gx
