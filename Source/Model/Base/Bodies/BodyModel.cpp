/*
 * Builds, finishes, copies, stores and loads triangle meshes whose corner data lies in parallel
 * buffers, with blocks that give runs of triangles a colour and an image. Building appends to
 * these buffers. Finishing then computes the key, merges blocks that look alike, finds a bounding
 * sphere and lists the outline edges; the list must follow the merge, which moves the corners it
 * refers to. Loading fills in absent corner data, checks that the buffers fit together and only
 * then finishes. Fields that an older version doesn't know are left out of both its stream and its
 * key.
 */
#include "Model/Base/Bodies/BodyModel.h"

#include "Core/SuperFastHash.h"
#include "Core/Types/Composite/Angles.h"
#include "Model/Base/Bodies/BodyRigPose.h"
#include "Model/Base/Bodies/EdgeTable.h"
#include "Model/Base/Bodies/OldBodyModelReader.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>
#include <compare>
#include <numbers>
#include <numeric>

namespace Model::Base {

using Core::Types::Color;
using Core::Types::MakeRef;
using Core::Types::Ref;
using Core::Types::Uuid;
using Core::Types::Composite::Sphere;
using Core::Types::Composite::StoredDegree;
using Core::Types::Composite::Triangle;

namespace {

/// The first versions whose streams have these fields.
namespace Since {
constexpr uint32_t Tangents = 2021000010;
constexpr uint32_t Rig = 2024000012;
} // namespace Since

// A block without an image gets a default id, so that comparing and hashing need no null check.
Uuid GetImageId(const BodyModel::PolygonBlock& block) {
    return block.image ? block.image->GetId() : Uuid();
}

/// Blue first: the order of keys and blocks depends on it.
uint32_t GetColorKey(Color color) {
    // Opaque red, with 255 for red and alpha, gives 0x0000FFFF and so sorts before opaque blue,
    // 0xFF0000FF.
    return static_cast<uint32_t>(color.GetBlue()) << 24 | color.GetGreen() << 16 | color.GetRed() << 8 |
           color.GetAlpha();
}

} // namespace

// Counts one face and adds no corners: the caller must append exactly three for each call, or the
// blocks no longer cover the triangles.
void BodyModel::ExtendLastBlock(const Ref<ImageStoredImageData>& image) {
    // The negations compare only whether each image is missing. This comes first, so the ids are
    // read only when both images exist.
    const bool fits = !polygonBlocks.IsEmpty() && !polygonBlocks.GetLast().image == !image &&
                      (!image || polygonBlocks.GetLast().image->GetId() == image->GetId());
    if (!fits)
        polygonBlocks.Add({.image = image});
    ++polygonBlocks.GetLast().faceCount;
}

void BodyModel::AddTriangle(const Triangle& triangle, const Vector2f (&coordinates)[3], EdgeBits edges,
                            const Tangent* newTangents, const SkinWeights* weights) {
    ExtendLastBlock(nullptr);
    positions.Append(triangle.positions, 3);
    normals.Append(triangle.normals, 3);
    // Leaving these out for one triangle of a model that has them would shift the entries of all
    // later triangles.
    if (newTangents)
        tangents.Append(newTangents, 3);
    if (weights)
        skinWeights.Append(weights, 3);
    textureCoordinates.Append(coordinates, 3);
    // Spreads the bits over the corners: edges of 5, which is Edge01 and Edge20, gives the flags
    // 1, 0, 1.
    for (int corner = 0; corner < 3; ++corner)
        edgeFlags.Add(edges >> corner & 1);
}

// Appends no tangents or weights, so in a model that has them those buffers would fall behind the
// positions.
void BodyModel::AddTexturedTriangle(const TexturedTriangle& triangle,
                                    const Ref<ImageStoredImageData>& image) {
    ExtendLastBlock(image);
    positions.Append(triangle.triangle.positions, 3);
    normals.Append(triangle.triangle.normals, 3);
    textureCoordinates.Append(triangle.textureCoordinates, 3);
    for (int corner = 0; corner < 3; ++corner)
        edgeFlags.Add(triangle.edges >> corner & 1);
}

// Outlines

namespace {

/// In a fold of two faces, whether the edge between them is drawn.
bool IsOutline(const BodyModel::Vector3f& first, BodyModel::Vector3f second, float threshold) {
    constexpr float Pi = std::numbers::pi_v<float>;
    const float angle = first.AngleTo(second);
    // Nearly opposite normals count as flat too, since two faces of opposite winding can lie in
    // one plane. With a threshold of 20 degrees, an angle of 30 is a fold, but 10 and 170 are not.
    const auto isFolded = [angle](float least) { return angle > least && std::abs(Pi - angle) > least; };
    if (isFolded(threshold))
        return true;
    // Along a smooth curve, the edges are drawn where it turns into another octant.
    if (angle >= Pi / 2)
        second.Negate();
    // A number from 0 to 7 made of the three signs: (1, -2, 3) gives 1 + 0 + 4 = 5. The flip above
    // lets faces of opposite winding be compared as if they looked the same way.
    const auto getOctant = [](const BodyModel::Vector3f& v) {
        return (v.x >= 0) + 2 * (v.y >= 0) + 4 * (v.z >= 0);
    };
    // The least angle of 0.005 radians, about 0.3 degrees, keeps flat surfaces free of lines where
    // rounding alone puts two normals into different octants.
    return isFolded(0.005f) && getOctant(first) != getOctant(second);
}

} // namespace

// Works in three passes: collect edges and face normals, decide for each edge whether it is an
// outline, then write the flags corner by corner. The edge table gets the positions because
// neighbouring triangles share no corner index.
void BodyModel::RefineEdges(float angle, bool keepExisting) {
    const float threshold = angle * StoredDegree;
    const uint32_t faceCount = GetFaceCount();
    EdgeTable edges(positions);
    ValBuffer<Vector3f> faceNormals;
    faceNormals.SetCount(faceCount);
    std::vector<uint32_t> edgesOfCorners(positions.GetCount(), EdgeTable::None);
    for (uint32_t face = 0; face < faceCount; ++face) {
        const uint32_t first = 3 * face;
        const Vector3f* const corners = &positions[first];
        // A triangle with two equal corners has no usable normal. It stays out of the table, so it
        // doesn't count as a face of its neighbours' edges, and its own corners keep None and end
        // without an outline.
        if (corners[0] == corners[1] || corners[1] == corners[2] || corners[2] == corners[0])
            continue;
        faceNormals[face] = (corners[1] - corners[0]).Cross(corners[2] - corners[0]).GetNormalized();
        for (uint32_t corner = 0; corner < 3; ++corner)
            edgesOfCorners[first + corner] = edges.Add(first + corner, first + (corner + 1) % 3, face);
    }

    std::vector<bool> isOutline(edges.GetCount());
    // The count is tested first, so two normals are compared only for an edge that has exactly two
    // faces.
    for (uint32_t i = 0; i < edges.GetCount(); ++i)
        isOutline[i] = edges[i].faceCount != 2 ||
                       IsOutline(faceNormals[edges[i].faces[0]], faceNormals[edges[i].faces[1]], threshold);

    edgeFlags.SetCount(positions.GetCount());
    for (uint32_t corner = 0; corner < 3 * faceCount; ++corner) {
        const uint32_t edge = edgesOfCorners[corner];
        const bool marked = edge != EdgeTable::None && isOutline[edge];
        // With keepExisting, a marked corner is left as it was and an unmarked one is cleared, so
        // this pass takes outlines away but adds none.
        if (!marked || !keepExisting)
            edgeFlags[corner] = marked;
        if (marked)
            isOutline[edge] = false; // The first face draws it for all.
    }
}

// Finishing

void BodyModel::Finish() {
    // The key is taken before merging, which may reorder the corners. mergedHash starts with the
    // same value because merging returns early, without a new hash, when no two blocks look alike.
    hash = ComputeHash();
    mergedHash = hash;
    MergePolygonBlocks();
    ComputeBoundingSphere();
    BuildEdgeIndices();
}

// Only what the model really holds counts: one with tangents but no rig, weights or animations
// fits every version from Since::Tangents on.
bool BodyModel::FitsVersion(uint32_t version) const {
    return (version >= Since::Tangents || tangents.IsEmpty()) &&
           (version >= Since::Rig || (!rig && skinWeights.IsEmpty() && animations.empty()));
}

// Meant for finished models, since mergedHash is 0 before. When the version lacks something the
// model has, each call hashes the buffers anew.
uint32_t BodyModel::GetStoredHash(uint32_t version) const {
    return FitsVersion(version) ? mergedHash : ComputeHash(version);
}

// Each step continues from the result so far, so another order of fields would give models other
// keys. The default version lies above both limits and thus includes everything.
uint32_t BodyModel::ComputeHash(uint32_t version) const {
    uint32_t result = 0xDDE5BD23;
    const auto addWord = [&result](uint32_t word) { Core::UpdateSuperFastHash(result, &word, sizeof(word)); };
    const auto addBuffer = [&result]<typename T>(const ValBuffer<T>& buffer) {
        // The product is taken in 64 bits so that it can't wrap, then capped because the length is
        // passed as int32_t. Bytes beyond the first 2147483647 of a buffer don't enter the key.
        const uint64_t size = uint64_t{sizeof(T)} * buffer.GetCount();
        Core::UpdateSuperFastHash(result, buffer.GetData(),
                                  static_cast<int32_t>(std::min<uint64_t>(size, INT32_MAX)));
    };
    for (const PolygonBlock& block : polygonBlocks) {
        addWord(GetColorKey(block.color));
        GetImageId(block).UpdateHash(result);
        addWord(block.faceCount);
    }
    addBuffer(positions);
    addBuffer(normals);
    if (version >= Since::Tangents)
        addBuffer(tangents);
    if (version >= Since::Rig)
        addBuffer(skinWeights);
    addBuffer(textureCoordinates);
    addBuffer(edgeFlags);
    addBuffer(lines);
    if (version < Since::Rig)
        return result;
    if (rig)
        addWord(rig->ComputeHash());
    // Only the identifier stands for an animation here: its name, channels and keys don't change
    // the hash.
    for (const BodyAnimation& animation : animations)
        addWord(animation.identifier);
    return result;
}

namespace {

/// By image, colour and values. Blocks without an image come first.
std::weak_ordering CompareBlocks(const BodyModel::PolygonBlock& a, const BodyModel::PolygonBlock& b) {
    if (!a.image != !b.image)
        return a.image ? std::weak_ordering::greater : std::weak_ordering::less;
    if (const auto order = GetImageId(a) <=> GetImageId(b); order != 0)
        return order;
    if (const auto order = GetColorKey(a.color) <=> GetColorKey(b.color); order != 0)
        return order;
    // Sorting needs a consistent order, which plain comparison of floats doesn't give once a NaN
    // is among them; std::weak_order does.
    if (const auto order = std::weak_order(a.valueA, b.valueA); order != 0)
        return order;
    return std::weak_order(a.valueB, b.valueB);
}

// Remembers where the triangles of a block begin, which can't be summed up any more once the
// blocks are sorted. The pointer leads into polygonBlocks, which must stay unchanged while this is
// in use.
struct BlockFaces {
    const BodyModel::PolygonBlock* block;
    uint32_t firstFace;
};

} // namespace

// The one list of buffers with an entry for each corner. One that is missing here would be left
// behind by merging and copying, and no longer match its triangles.
void BodyModel::ForEachCornerBuffer(BodyModel& other, auto&& function) {
    function(positions, other.positions);
    function(normals, other.normals);
    function(tangents, other.tangents);
    function(skinWeights, other.skinWeights);
    function(textureCoordinates, other.textureCoordinates);
    function(edgeFlags, other.edgeFlags);
}

// Blocks of 2, 3 and 4 triangles begin at triangles 0, 2 and 5. If the first and third look alike
// and sort ahead, triangles are copied from 0, 5 and 2, and blocks of 6 and 3 remain.
void BodyModel::MergePolygonBlocks() {
    std::vector<BlockFaces> sorted;
    uint32_t faceCount = 0;
    for (const PolygonBlock& block : polygonBlocks) {
        sorted.push_back({&block, faceCount});
        faceCount += block.faceCount;
    }
    // Stable, so that triangles of like blocks keep their order and the merged key doesn't depend
    // on how a sort places equals.
    std::ranges::stable_sort(sorted, [](const BlockFaces& a, const BlockFaces& b) {
        return CompareBlocks(*a.block, *b.block) < 0;
    });
    const auto isEqual = [](const BlockFaces& a, const BlockFaces& b) {
        return CompareBlocks(*a.block, *b.block) == 0;
    };
    // After sorting, equal blocks are neighbours. If there are none, the model keeps its blocks in
    // the order they were built, sorted or not.
    if (std::adjacent_find(sorted.begin(), sorted.end(), isEqual) == sorted.end())
        return;

    BodyModel merged;
    merged.ForEachCornerBuffer(*this,
                               [](auto& target, auto& corners) { target.Reserve(corners.GetCount()); });
    for (size_t i = 0; i < sorted.size(); ++i) {
        const PolygonBlock& block = *sorted[i].block;
        if (i > 0 && isEqual(sorted[i - 1], sorted[i]))
            merged.polygonBlocks.GetLast().faceCount += block.faceCount;
        else
            merged.polygonBlocks.Add(block);
        merged.AppendCorners(*this, sorted[i].firstFace, block.faceCount);
    }
    // The sorted entries point into the old blocks, so the swap has to wait until the last one is
    // copied.
    polygonBlocks.Swap(merged.polygonBlocks);
    ForEachCornerBuffer(merged, [](auto& corners, auto& sortedCorners) { corners.Swap(sortedCorners); });
    mergedHash = ComputeHash();
}

void BodyModel::AppendCorners(const BodyModel& source, uint32_t firstFace, uint32_t faceCount) {
    // The cast only satisfies the shared signature: the function takes the source's corners as
    // const. An empty buffer is passed over, so absent tangents or weights stay absent. From face
    // 5, four faces are corners 15 to 26.
    ForEachCornerBuffer(const_cast<BodyModel&>(source), [&](auto& target, const auto& corners) {
        if (!corners.IsEmpty())
            target.Append(corners.GetData() + 3 * firstFace, 3 * faceCount);
    });
}

void BodyModel::ComputeBoundingSphere() {
    ValBuffer<Vector3f> points;
    points.Reserve(positions.GetCount() + 2 * lines.GetCount());
    points.Append(positions);
    for (const Line& line : lines) {
        points.Add(line.start);
        points.Add(line.end);
    }
    boundingSphere = Sphere::FromPointsMinimal(std::move(points));
    // GetReach reads the rig and a weight for each corner, so models without both stop here. For
    // the others, animations only widen the radius; the centre stays that of the resting model.
    if (!HasSkin())
        return;
    float radius = boundingSphere.radius;
    for (const BodyAnimation& animation : animations)
        radius = std::max(radius, GetReach(animation, boundingSphere.centre));
    boundingSphere.radius = radius;
}

namespace {

/// Ascending, each once.
std::vector<float> GetKeyTimes(const BodyAnimation& animation) {
    std::vector<float> times;
    for (const BodyAnimationSampler& sampler : animation.samplers)
        times.insert(times.end(), sampler.times.begin(), sampler.times.end());
    // NaN has no place in an ascending order, and sorting with it would be undefined, so it has to
    // go first.
    std::erase_if(times, [](float time) { return std::isnan(time); });
    std::ranges::sort(times);
    times.erase(std::ranges::unique(times).begin(), times.end());
    return times;
}

// Compares the same points in two poses, index by index, so both buffers need the same length.
float GetLongestWay(const BodyModel::ValBuffer<BodyModel::Vector3f>& from,
                    const BodyModel::ValBuffer<BodyModel::Vector3f>& to) {
    float longest = 0;
    for (uint32_t i = 0; i < from.GetCount(); ++i)
        longest = std::max(longest, (to[i] - from[i]).GetLength());
    return longest;
}

} // namespace

// Samples the animation at its key times, and between keys that lie far apart, and returns how far
// the points get from the given centre. Without key times the result is 0, which leaves the
// resting radius as it is.
float BodyModel::GetReach(const BodyAnimation& animation, const Vector3f& centre) const {
    const std::vector<float> times = GetKeyTimes(animation);
    if (times.empty())
        return 0;
    BodyRigPose pose(*rig, animation);
    ValBuffer<Vector3f> points = positions;
    float reach = 0;
    const auto moveTo = [&](float time) {
        pose.Evaluate(time);
        // Each pose starts from the resting positions, not from the previous pose, so movements
        // don't add up.
        for (uint32_t i = 0; i < points.GetCount(); ++i)
            points[i] = pose.TransformPoint(skinWeights[i], positions[i]);
        const Sphere sphere = Sphere::FromPointsBox(points);
        // Distance plus radius bounds all points of the pose: a sphere of radius 2 whose centre
        // lies 3 away reaches 5.
        reach = std::max(reach, (sphere.centre - centre).GetLength() + sphere.radius);
    };
    moveTo(times[0]);
    for (size_t i = 1; i < times.size(); ++i) {
        const ValBuffer<Vector3f> previous = points;
        moveTo(times[i]);
        // With a reach of 8 so far, the poses in between are skipped if no point moved by 2 or
        // more.
        if (GetLongestWay(previous, points) < reach / 4)
            continue;
        // From one key to a distant one, things may swing out.
        const ValBuffer<Vector3f> current = points;
        // Keys at 1 and 3 add poses at 1.5, 2 and 2.5.
        for (const float part : {0.25f, 0.5f, 0.75f})
            moveTo(std::lerp(times[i - 1], times[i], part));
        // The poses in between have overwritten the points, but the next round must measure from
        // this key.
        points = current;
    }
    return reach;
}

void BodyModel::BuildEdgeIndices() {
    if (edgeFlags.GetCount() != positions.GetCount())
        return;
    const auto edgeCount = std::ranges::count_if(edgeFlags, [](uint8_t flag) { return flag != 0; });
    edgeIndices.Release();
    edgeIndices.Reserve(2 * static_cast<uint32_t>(edgeCount));
    for (uint32_t corner = 0; corner < edgeFlags.GetCount(); ++corner) {
        if (!edgeFlags[corner])
            continue;
        edgeIndices.Add(corner);
        // The last corner closes the triangle: corner 4 pairs with 5, and corner 5 with 3.
        edgeIndices.Add(corner % 3 == 2 ? corner - 2 : corner + 1);
    }
}

// Copies

Ref<BodyModel> BodyModel::Clone(ImageStore* images) const {
    // Takes keys and derived data along, unlike CopyGeometry, which starts from an empty model.
    const auto copy = MakeRef<BodyModel>(*this);
    for (PolygonBlock& block : copy->polygonBlocks)
        block = {block.faceCount, block.color, ImageStoredImageData::MoveToStore(block.image, images)};
    return copy;
}

Ref<BodyModel> BodyModel::CopyGeometry(ImageStore* images) const {
    const auto copy = MakeRef<BodyModel>();
    for (const PolygonBlock& block : polygonBlocks)
        copy->polygonBlocks.Add(
            {block.faceCount, block.color, ImageStoredImageData::MoveToStore(block.image, images)});
    copy->AppendCorners(*this, 0, GetFaceCount());
    return copy;
}

Ref<const BodyModel> BodyModel::ExtractPolygonBlock(uint32_t index) const {
    if (index >= polygonBlocks.GetCount())
        return nullptr;
    uint32_t firstFace = 0;
    for (uint32_t i = 0; i < index; ++i)
        firstFace += polygonBlocks[i].faceCount;
    const uint32_t faceCount = polygonBlocks[index].faceCount;
    const auto model = MakeRef<BodyModel>();
    model->polygonBlocks.Add({.faceCount = faceCount});
    // Weights come along but the rig doesn't, so the sphere is that of the resting triangles.
    model->AppendCorners(*this, firstFace, faceCount);
    model->Finish();
    return model;
}

// Records

namespace {

BodyModel::PolygonBlock ReadBlock(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                                  ImageStore* images) {
    BodyModel::PolygonBlock block;
    block.color = ReadColor(reader);
    block.image = ReadPicture<ImageStoredImageData>(context, reader, images);
    // Undoes the subtraction in Serialize: a stored 0.2 becomes 0.8.
    block.valueA = 1 - reader.Read<float>();
    block.valueB = reader.Read<float>();
    block.faceCount = reader.Read<uint32_t>();
    return block;
}

} // namespace

void BodyModel::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    writer.Write<uint32_t>(polygonBlocks.GetCount());
    for (const PolygonBlock& block : polygonBlocks) {
        WriteColor(writer, block.color);
        WritePicture(context, writer, block.image);
        writer.Write<float>(1 - block.valueA);
        writer.Write<float>(block.valueB);
        writer.Write<uint32_t>(block.faceCount);
    }
    writer.WriteBuffer(positions);
    writer.WriteBuffer(normals);
    // Nothing in the stream tells that a field was left out, so Deserialize must make the same
    // version checks in the same places.
    if (context.version >= Since::Tangents)
        writer.WriteBuffer(tangents);
    if (context.version >= Since::Rig)
        writer.WriteBuffer(skinWeights);
    writer.WriteBuffer(textureCoordinates);
    writer.WriteBuffer(edgeFlags);
    writer.WriteBuffer(lines);
    if (context.version < Since::Rig)
        return;
    writer.Write<bool>(rig.has_value());
    if (rig)
        rig->Serialize(writer);
    writer.Write<uint32_t>(static_cast<uint32_t>(animations.size()));
    for (const BodyAnimation& animation : animations)
        animation.Serialize(writer);
}

Ref<const BodyModel> BodyModel::Deserialize(ProjectDeserializationContext& context,
                                            Core::IO::StreamReader& reader, ImageStore* images) {
    const auto isFailed = [&] { return context.IsFailed() || reader.IsFailed(); };
    const auto model = MakeRef<BodyModel>();
    for (auto count = reader.Read<uint32_t>(); count > 0 && !isFailed(); --count)
        model->polygonBlocks.Add(ReadBlock(context, reader, images));
    context.ReadBuffer(reader, model->positions);
    context.ReadBuffer(reader, model->normals);
    if (context.version >= Since::Tangents)
        context.ReadBuffer(reader, model->tangents);
    if (context.version >= Since::Rig)
        context.ReadBuffer(reader, model->skinWeights);
    context.ReadBuffer(reader, model->textureCoordinates);
    context.ReadBuffer(reader, model->edgeFlags);
    context.ReadBuffer(reader, model->lines);
    if (context.version >= Since::Rig) {
        if (reader.Read<bool>())
            model->rig = BodyRig::Deserialize(context, reader);
        for (auto count = reader.Read<uint32_t>(); count > 0 && !isFailed(); --count)
            if (std::optional<BodyAnimation> animation = BodyAnimation::Deserialize(context, reader))
                model->animations.push_back(std::move(*animation));
    }
    // Failure is checked first, so nothing is derived from half-read buffers.
    return isFailed() ? nullptr : Complete(context, model);
}

Ref<const BodyModel> BodyModel::DeserializeBlockTree(Core::IO::StreamingContext& context,
                                                     const Core::IO::BlockTree& block, ImageStore* images) {
    const Ref<BodyModel> model = OldBodyModelReader(context, block, images).Read();
    return context.IsFailed() ? nullptr : Complete(context, model);
}

Ref<const BodyModel> BodyModel::Complete(Core::IO::StreamingContext& context, const Ref<BodyModel>& model) {
    // Filling in must precede the check, which demands coordinates and flags for each corner.
    // Finishing must follow it: with blocks that claim more triangles than there are, merging
    // would copy past the end of the buffers.
    model->AddMissingCornerData();
    if (!model->IsConsistent()) {
        context.SetFailure({});
        return nullptr;
    }
    model->Finish();
    return model;
}

void BodyModel::AddMissingCornerData() {
    // Only an empty buffer counts as missing. One of the wrong length is left for IsConsistent to
    // reject.
    if (textureCoordinates.IsEmpty())
        textureCoordinates.SetCount(positions.GetCount());
    if (edgeFlags.IsEmpty())
        RefineEdges(20, false);
}

bool BodyModel::IsConsistent() const {
    const auto fits = [this](const auto& corners) { return corners.GetCount() == positions.GetCount(); };
    // Summed in 64 bits because damaged counts could wrap: in 32 bits, 4294967295 and 3 would make
    // 2 and pass for a model with 6 corners.
    const uint64_t faceCount =
        std::accumulate(polygonBlocks.begin(), polygonBlocks.end(), uint64_t{0},
                        [](uint64_t sum, const PolygonBlock& block) { return sum + block.faceCount; });
    return 3 * faceCount == positions.GetCount() && fits(normals) && fits(textureCoordinates) &&
           fits(edgeFlags) && (tangents.IsEmpty() || fits(tangents)) &&
           (skinWeights.IsEmpty() || fits(skinWeights)) && HasMatrixForEachWeight();
}

bool BodyModel::HasMatrixForEachWeight() const {
    if (!rig)
        return true; // The weights belong to a skeleton that the model has been taken from.
    const uint32_t maxIndex = rig->root.GetMaxJointIndex();
    return std::ranges::all_of(skinWeights, [maxIndex](const SkinWeights& weights) {
        // An index beyond the rig's highest joint is accepted where its weight is 0, so unused
        // slots may hold any number.
        for (int i = 0; i < 4; ++i)
            if (weights.joints[i] > maxIndex && weights.weights[i] != 0)
                return false;
        return true;
    });
}

} // namespace Model::Base
