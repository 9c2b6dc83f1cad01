#pragma once

#include "Core/IO/BlockTree.h"
#include "Core/IO/StreamReader.h"
#include "Core/IO/StreamWriter.h"
#include "Core/ReferenceCounted.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Color.h"
#include "Core/Types/Composite/Sphere.h"
#include "Core/Types/Composite/Triangle.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Bodies/BodyAnimation.h"
#include "Model/Base/Bodies/BodyRig.h"
#include "Model/Base/Resources/ImageStoredImageData.h"

#include <cstdint>
#include <optional>
#include <vector>

namespace Model::Base {

class ImageStore;
class ProjectDeserializationContext;
class ProjectSerializationContext;

/// The one kind of mesh: triangles with all that their corners carry, and free-standing lines. Three corners
/// make a triangle, counter-clockwise as seen from its visible side.
///
/// Who builds one holds a `Ref<BodyModel>`, mostly through a `BodyModelBuilder`. Once it is finished it is
/// shared as `Ref<const BodyModel>` by any number of threads, and never changes again.
class BodyModel : public Core::ReferenceCounted {
public:
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;
    template <typename T>
    using ValBuffer = Core::Types::Collections::ValBuffer<T>;

    static constexpr Core::Types::Color DefaultColor = 0xFFC8C8C8;

    /// Triangles that follow each other and look alike. The blocks cover all triangles in order.
    struct PolygonBlock {
        uint32_t faceCount = 0;
        Core::Types::Color color = DefaultColor;
        Core::Types::Ref<ImageStoredImageData> image{}; ///< May be null.
        // For those who draw the model; the key doesn't include them.
        float valueA = 0.8f;
        float valueB = 0;
    };

    struct Tangent {
        Vector3f direction;
        float handedness = 1;
    };

    struct Line {
        Vector3f start;
        Vector3f end;
        uint32_t value = 0; ///< Only kept.
    };

    struct Segment {
        Vector3f start;
        Vector3f end;
    };

    /// Which edges of a triangle are drawn as outlines.
    using EdgeBits = uint8_t;
    static constexpr EdgeBits Edge01 = 1; ///< from corner 0 to 1, and so on
    static constexpr EdgeBits Edge12 = 2;
    static constexpr EdgeBits Edge20 = 4;

    struct TexturedTriangle {
        Core::Types::Composite::Triangle triangle;
        Vector2f textureCoordinates[3];
        EdgeBits edges = 0;
    };

    // Building. Both extend the last block where they can, whatever its colour, or else begin a grey one.

    /// Only for models whose triangles all have tangents, or all have none; so with weights.
    void AddTriangle(const Core::Types::Composite::Triangle& triangle,
                     const Vector2f (&textureCoordinates)[3], EdgeBits edges,
                     const Tangent* tangents = nullptr, const SkinWeights* weights = nullptr);
    void AddTexturedTriangle(const TexturedTriangle& triangle,
                             const Core::Types::Ref<ImageStoredImageData>& image = nullptr);

    /// Finds the outlines: edges where two faces meet at more than this angle in degrees, and edges that
    /// don't have exactly two faces. With `keepExisting`, edges that were no outlines stay none. Finish the
    /// model afterwards.
    void RefineEdges(float angle, bool keepExisting);

    /// The last step: the keys, then everything that is derived from the triangles.
    void Finish();

    // Copies, with their images in the given store. Both block values get their defaults.

    Core::Types::Ref<BodyModel> Clone(ImageStore* images) const;
    /// To go on building with: no lines, rig or animations, and not finished.
    Core::Types::Ref<BodyModel> CopyGeometry(ImageStore* images) const;
    /// The triangles of one block in plain grey, finished. Null when there is no such block.
    Core::Types::Ref<const BodyModel> ExtractPolygonBlock(uint32_t index) const;

    // Records

    /// Field for field as the target version reads it. A buffer is u32 size, data.
    ///
    ///   u32 count, blocks ...
    ///   buffers: positions | normals | [tangents] | [weights] | texture coordinates | edges | lines
    ///   [u8 0 or u8 1, rig] | [u32 count, animations ...]
    ///
    /// A block is red, green, blue, alpha | u8 0 or u8 1, image | f32 1 - valueA | f32 valueB | u32 faces.
    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    /// Finished; null when the record is damaged or makes no sense.
    static Core::Types::Ref<const BodyModel> Deserialize(ProjectDeserializationContext& context,
                                                         Core::IO::StreamReader& reader, ImageStore* images);
    /// From older projects and the built-in models.
    static Core::Types::Ref<const BodyModel> DeserializeBlockTree(Core::IO::StreamingContext& context,
                                                                  const Core::IO::BlockTree& block,
                                                                  ImageStore* images);

    /// Whether the version knows all that the model has.
    bool FitsVersion(uint32_t version) const;
    /// The key that readers of this version get for the model, for they may know less of it.
    uint32_t GetStoredHash(uint32_t version) const;

    uint32_t GetFaceCount() const { return positions.GetCount() / 3; }
    /// The model may have a rig, but only one with weights for every corner can be moved.
    bool HasSkin() const { return rig && skinWeights.GetCount() == positions.GetCount(); }

    /// The key of the model as it was built: equal models are shared under it.
    uint32_t hash = 0;
    /// The same after blocks that look alike were merged: what readers of the model get as its key.
    uint32_t mergedHash = 0;

    ValBuffer<PolygonBlock> polygonBlocks;

    // Three for each triangle. Tangents and weights may be missing altogether.

    ValBuffer<Vector3f> positions;
    ValBuffer<Vector3f> normals;
    ValBuffer<Tangent> tangents;
    ValBuffer<SkinWeights> skinWeights;
    ValBuffer<Vector2f> textureCoordinates;
    /// 1 where the edge from this corner to the triangle's next one is an outline.
    ValBuffer<uint8_t> edgeFlags;

    ValBuffer<uint32_t> edgeIndices; ///< Derived: two corners for each outline.
    ValBuffer<Line> lines;

    std::optional<BodyRig> rig;
    std::vector<BodyAnimation> animations;

    Core::Types::Composite::Sphere boundingSphere; ///< Derived: holds every pose of every animation.

    // Of trusses: where things are attached.

    Vector3f centrePoint;
    ValBuffer<Segment> guideLines;
    ValBuffer<Segment> chordSegments;

private:
    void ExtendLastBlock(const Core::Types::Ref<ImageStoredImageData>& image);
    void ForEachCornerBuffer(BodyModel& other, auto&& function);
    void AppendCorners(const BodyModel& source, uint32_t firstFace, uint32_t faceCount);

    /// The last step of reading. Null, and a failed context, when the parts of the model don't fit together.
    static Core::Types::Ref<const BodyModel> Complete(Core::IO::StreamingContext& context,
                                                      const Core::Types::Ref<BodyModel>& model);
    void AddMissingCornerData();
    bool IsConsistent() const;
    bool HasMatrixForEachWeight() const;

    uint32_t ComputeHash(uint32_t version = 0xFFFFFFFF) const;
    void MergePolygonBlocks();
    void ComputeBoundingSphere();
    float GetReach(const BodyAnimation& animation, const Vector3f& centre) const;
    void BuildEdgeIndices();
};

static_assert(sizeof(BodyModel::Vector2f) == 8 && sizeof(BodyModel::Vector3f) == 12 &&
                  sizeof(BodyModel::Tangent) == 16 && sizeof(BodyModel::Line) == 28,
              "corners are hashed and stored as they stand in memory");

} // namespace Model::Base
