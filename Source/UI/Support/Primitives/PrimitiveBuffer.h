#pragma once

#include "Core/Imaging/Image.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Color.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Rectangle.h"
#include "Core/Types/Composite/Vector2f.h"
#include "UI/Support/Primitives/PixelArea.h"

#include <cstdint>
#include <span>

namespace UI::Support {

using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

enum class PrimitiveDepth : int32_t { Ignored = 0, LessOrEqual = 1, Greater = 2 };
enum class PrimitiveBlending : int32_t { None = 0, Alpha = 1, Additive = 2, Multiplied = 3 };
/// What the colour does with the texture.
enum class ColorMode : int32_t {
    Picture = 0, ///< tints it
    Text = 1,    ///< fills its letters, equally strong in every colour
};

/// How primitives are drawn. Neighbours with equal settings are one draw.
struct DrawingSettings {
    PixelArea scissor;   ///< of the target; none without a width and a height
    Matrix4f projection; ///< from transformed positions to the target, done while drawing
    bool depthWrite = true;
    PrimitiveDepth depthTest = PrimitiveDepth::Ignored;
    bool stipple = false; ///< dotted lines; not for wide ones
    float lineWidth = 1;  ///< pixels, of wide lines
    Core::Types::Color color = 0xFFFFFFFF;
    uint32_t pickId = 0; ///< what picking finds here
    /// Not held: it lives until the buffer is drawn.
    const Core::Imaging::Image* texture = nullptr;
    ColorMode colorMode = ColorMode::Picture;
    uint32_t layer = 0; ///< higher ones lie over lower ones
    PrimitiveBlending blending = PrimitiveBlending::None;

    friend constexpr bool operator==(const DrawingSettings&, const DrawingSettings&) = default;
};

/// What callers set up, change between calls, and give to each.
struct DrawingState : DrawingSettings {
    Matrix4f transform;        ///< of positions, done while adding
    Matrix4f textureTransform; ///< of texture coordinates: both the third and the fourth row are added
};

/// Triangles and lines that lie over a view: texts, icons, widgets, markings. They are added in every frame;
/// drawing empties the buffer and leaves it its memory.
class PrimitiveBuffer : public Core::ReferenceCounted {
public:
    struct Batch : DrawingSettings {
        uint32_t first = 0; ///< its first triangle or line in the records
        uint32_t count = 0; ///< of triangles or lines
    };

    /// One line: its ends, each with the other one beside it. A wide line takes `WideLineRecords` of them,
    /// which make two triangles: a b b, b a a.
    struct LineRecord {
        struct Vertex {
            Vector3f position;
            Vector3f otherEnd;
        };
        Vertex vertices[2];
    };
    static_assert(sizeof(LineRecord) == 48);
    static constexpr uint32_t WideLineRecords = 3;

    struct TriangleRecord {
        struct Vertex {
            Vector3f position;
            Vector3f unused;
            Vector2f coordinate; ///< in the texture
        };
        Vertex vertices[3];
    };
    static_assert(sizeof(TriangleRecord) == 96);

    template <typename Record>
    struct List {
        Core::Types::Collections::ValBuffer<Batch> batches;
        Core::Types::Collections::ValBuffer<Record> records;
    };

    explicit PrimitiveBuffer(bool wideLines) : wideLines_(wideLines) {}

    // Triangles

    /// Corners in turn.
    void AddQuad(const DrawingState& state, const Vector2f (&corners)[4]);
    void AddTriangleFan(const DrawingState& state, std::span<const Vector3f> points);
    /// A texture coordinate for each point, used as it is.
    void AddTexturedTriangleFan(const DrawingState& state, std::span<const Vector3f> points,
                                std::span<const Vector2f> coordinates);
    void AddCenteredSquare(const DrawingState& state, const Vector3f& centre, float side);
    /// The whole texture covers it.
    void AddRectangle(const DrawingState& state, float x, float y, float width, float height);
    /// A part of the texture, which must be there.
    void AddTexturedRectangle(const DrawingState& state, const PixelArea& destination,
                              const PixelArea& source);
    /// Three points for each triangle, with a texture coordinate for each or without any.
    void AddTexturedTriangles(const DrawingState& state, std::span<const Vector3f> points,
                              std::span<const Vector2f> coordinates = {});
    /// A line of this width in the plane of the positions.
    void AddThickLine(const DrawingState& state, Vector2f a, Vector2f b, float width);

    // Lines

    void AddLine(const DrawingState& state, const Vector3f& a, const Vector3f& b);
    void AddLineStrip(const DrawingState& state, std::span<const Vector3f> points);
    /// Two points for each line.
    void AddLines(const DrawingState& state, std::span<const Vector3f> points);
    void AddRectangleOutline(const DrawingState& state, const Core::Types::Composite::Rectangle& rectangle);
    /// One whole line when the lengths give no sensible number of dashes.
    void AddDashedLine(const DrawingState& state, const Vector3f& a, const Vector3f& b, float dash,
                       float gap);

    /// For those who draw over everything that is here: they take the next layer.
    uint32_t GetHighestLayer() const { return highestLayer_; }

    // For the renderer

    bool HasWideLines() const { return wideLines_; }
    List<TriangleRecord>& GetTriangles() { return triangles_; }
    List<LineRecord>& GetLines() { return lines_; }
    /// Keeps the memory.
    void Clear();

private:
    void AddRectangle(const DrawingState& state, float x, float y, float width, float height,
                      Vector2f leftTop, Vector2f rightBottom);
    template <typename Record>
    Batch& FindOrAddBatch(List<Record>& list, const DrawingSettings& settings);
    void AppendLine(const Vector3f& a, const Vector3f& b);

    const bool wideLines_;
    List<TriangleRecord> triangles_;
    List<LineRecord> lines_;
    uint32_t highestLayer_ = 0;
};

} // namespace UI::Support
