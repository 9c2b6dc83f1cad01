#pragma once

#include "Core/Types/Composite/Extent.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/String.h"

#include <optional>
#include <vector>

namespace Model::Base {

class TextMetrics;

/// What a plot draws of a label: boxes with texts, in the plane of the label, where y runs down. Bounds are
/// taken of the same boxes that the renderer draws.
struct LabelDrawing {
    using String = Core::Types::String;
    using Vector2f = Core::Types::Composite::Vector2f;

    enum class Frame { None, Rectangle, Circle, Hexagon };

    /// The lines of text stand in its middle, below each other.
    struct Box {
        Frame frame = Frame::None;
        std::vector<String> lines{};
        Vector2f middle{};
        Vector2f size{};
    };

    /// Adds a text without a frame. Without metrics it has no width.
    void AddText(const TextMetrics* metrics, const String& text, const Vector2f& middle);
    /// Adds a line of text below the last box, or at the foot.
    void Stack(Frame frame, const String& text, const Vector2f& size, const Vector2f& foot = {});
    /// Of all boxes.
    Core::Types::Composite::Extent GetBounds(const Core::Types::Composite::Matrix4f& matrix) const;

    float textHeight = 0;
    std::vector<Box> boxes{}; ///< A line joins each to the next one.
    /// A line leads to the first box from here, the edge of the object. It stays when the label is moved.
    std::optional<Vector2f> tail{};
};

} // namespace Model::Base
