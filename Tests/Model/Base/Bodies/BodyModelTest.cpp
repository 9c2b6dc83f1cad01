/*
 * Checks what a BodyModel does with its triangles and how it is stored. Finish merges blocks and
 * sets the hashes, RefineEdges chooses the outlines, and BodyRigPose moves the skin of the arm
 * from MakeArm. Write and Read below carry a model through the binary format of a chosen version.
 * OldBodyModelTest builds the block tree format entry by entry instead and reads it with
 * DeserializeBlockTree. The hash runs through many tests, because stored projects refer to models
 * by it.
 */
#include "Model/Base/Bodies/BodyModel.h"

#include "MakeBlock.h"
#include "Model/Base/Bodies/BodyRigPose.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/TestArm.h"

#include <gtest/gtest.h>

#include <numbers>

namespace Model::Base {
namespace {

using Core::IO::MemoryStreamReader;
using Core::IO::MemoryStreamWriter;
using Core::Types::Color;
using Core::Types::MakeRef;
using Core::Types::Ref;
using Core::Types::Collections::ValBuffer;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Triangle;
using Core::Types::Composite::Vector3f;

// What Write and Read use unless a test names another version.
constexpr uint32_t LatestVersion = 2024000024;

Triangle MakeTriangle(const Vector3f& a, const Vector3f& b, const Vector3f& c) {
    Triangle triangle{{a, b, c}, {}};
    triangle.SetFaceNormal();
    return triangle;
}

/// At this height, and with the default block.
void AddTriangleAt(BodyModel& model, float height) {
    // The last argument has a bit for each edge: bit 0 is the edge from the first corner to the
    // second, bit 1 the next, bit 2 the one back to the first. 7 marks all three.
    model.AddTriangle(MakeTriangle({0, 0, height}, {1, 0, height}, {0, 1, height}), {}, 7);
}

// Stores the model as it stands and does not finish it first, so a test can also store one whose
// arrays do not fit together.
ValBuffer<uint8_t> Write(const BodyModel& model, uint32_t version = LatestVersion) {
    ProjectSerializationContext context(version);
    ValBuffer<uint8_t> bytes;
    MemoryStreamWriter writer(bytes);
    model.Serialize(context, writer);
    return bytes;
}

// Returns null for a record that is refused. One that is accepted must have been read to its last
// byte, whatever the calling test looks at.
Ref<const BodyModel> Read(std::span<const uint8_t> bytes, uint32_t version = LatestVersion) {
    ProjectDeserializationContext context;
    context.version = version;
    MemoryStreamReader reader(bytes);
    const Ref<const BodyModel> model = BodyModel::Deserialize(context, reader, nullptr);
    EXPECT_TRUE(!model || reader.GetRemaining() == 0);
    return model;
}

TEST(BodyModel, HasTheKeyThatProjectsStore) {
    BodyModel model;
    AddTriangleAt(model, 0);
    model.Finish();
    // A fixed value on purpose: if the way of hashing changes, projects stored earlier no longer
    // find their models.
    EXPECT_EQ(model.hash, 0x4ECB6E6Au);
    // With a single block there is nothing to merge.
    EXPECT_EQ(model.mergedHash, model.hash);
}

TEST(BodyModel, MergesBlocksThatLookAlike) {
    constexpr Color Grey = BodyModel::DefaultColor;
    constexpr Color Red = Color::FromBytes(255, 0, 0);
    BodyModel model;
    for (int i = 0; i < 6; ++i)
        AddTriangleAt(model, static_cast<float>(i));
    // By height, the first grey block has the triangles 0 and 1, the red one has 2, and the second
    // grey one has 3, 4 and 5.
    model.polygonBlocks = {{2, Grey, nullptr}, {1, Red, nullptr}, {3, Grey, nullptr}};
    model.Finish();

    ASSERT_EQ(model.polygonBlocks.GetCount(), 2);
    EXPECT_EQ(model.polygonBlocks[0].color, Red);
    EXPECT_EQ(model.polygonBlocks[0].faceCount, 1);
    EXPECT_EQ(model.polygonBlocks[1].faceCount, 5);
    ValBuffer<float> heights;
    for (uint32_t i = 0; i < 18; i += 3)
        heights.Add(model.positions[i].z);
    // The triangles have moved along with their blocks: first the red one, then all grey ones in
    // their former order.
    EXPECT_EQ(heights, (ValBuffer<float>{2, 0, 1, 3, 4, 5}));
    EXPECT_NE(model.mergedHash, model.hash);
    EXPECT_EQ(Read(Write(model))->hash, model.mergedHash); // References in projects rely on it.

    // The part has the one triangle of the red block, at height 2, but in the default colour. Only
    // two blocks are left, so index 2 gives null.
    const Ref<const BodyModel> part = model.ExtractPolygonBlock(0);
    ASSERT_EQ(part->positions.GetCount(), 3);
    EXPECT_EQ(part->positions[0].z, 2);
    EXPECT_EQ(part->polygonBlocks[0].color, Grey);
    EXPECT_FALSE(model.ExtractPolygonBlock(2));

    // A difference in one value keeps blocks apart.
    model.polygonBlocks = {{3, Red, nullptr, 0.5f}, {3, Red, nullptr}};
    model.Finish();
    EXPECT_EQ(model.polygonBlocks.GetCount(), 2);
    // Nothing was merged this time, so both hashes are the same again.
    EXPECT_EQ(model.mergedHash, model.hash);
}

TEST(BodyModel, FindsOutlines) {
    // Two triangles that share the diagonal; the second one is folded up by this angle.
    const auto getFlags = [](float degrees, float threshold) {
        const float angle = degrees * std::numbers::pi_v<float> / 180;
        BodyModel model;
        model.AddTriangle(MakeTriangle({0, 0, 0}, {1, 0, 0}, {0, 0, -1}), {}, 0);
        // The far end of the shared edge is at -1.0005 here and at -1 in the first triangle:
        // corners that nearly coincide still count as the same.
        model.AddTriangle(MakeTriangle({0, 0, 0}, {0, 0, -1.0005f}, {-std::cos(angle), std::sin(angle), 0}),
                          {}, 0);
        model.RefineEdges(threshold, false);
        return model.edgeFlags;
    };
    // The shared edge is the third one of the first triangle and the first one of the second, so
    // places 2 and 3 are 0 when it is no outline.
    EXPECT_EQ(getFlags(0, 20), (ValBuffer<uint8_t>{1, 1, 0, 0, 1, 1}));
    EXPECT_EQ(getFlags(90, 20), (ValBuffer<uint8_t>{1, 1, 1, 0, 1, 1})); // Once only.
    EXPECT_EQ(getFlags(30, 40), (ValBuffer<uint8_t>{1, 1, 0, 0, 1, 1}));
    // The angle is below 40 as in the line before, but the second normal is now {-0.5, 0.87, 0}.
    // Its negative x keeps the outline.
    EXPECT_EQ(getFlags(-30, 40), (ValBuffer<uint8_t>{1, 1, 1, 0, 1, 1})) << "turns into another octant";

    // An existing choice can only lose outlines.
    BodyModel model;
    AddTriangleAt(model, 0);
    model.edgeFlags = {1, 0, 1};
    // With true, flags are only taken away. The second edge has no neighbour and would be an
    // outline if found anew, but it stays 0.
    model.RefineEdges(20, true);
    EXPECT_EQ(model.edgeFlags, (ValBuffer<uint8_t>{1, 0, 1}));
    model.positions[1] = model.positions[0]; // No triangle any more.
    model.RefineEdges(20, true);
    EXPECT_EQ(model.edgeFlags, (ValBuffer<uint8_t>{0, 0, 0}));
    // What is no number equals nothing.
    model.positions[1].x = std::numeric_limits<float>::quiet_NaN();
    // So the triangle does not count as collapsed, and its edges match no others: all three are
    // outlines.
    model.RefineEdges(20, false);
    EXPECT_EQ(model.edgeFlags, (ValBuffer<uint8_t>{1, 1, 1}));
}

TEST(BodyModel, BendsAnArm) {
    const Ref<const BodyModel> arm = MakeArm();
    ASSERT_TRUE(arm->HasSkin());
    BodyRigPose pose(*arm->rig, arm->animations[0]);
    EXPECT_EQ(pose.GetMatrices().GetCount(), 10);
    // Evaluate tells whether the pose has changed. At 2 it is the same as at 1.
    ASSERT_TRUE(pose.Evaluate(1));
    EXPECT_FALSE(pose.Evaluate(2)) << "the last key holds";

    // Up to the elbow, and from there to the left.
    const auto expectNear = [](const Vector3f& point, const Vector3f& expected) {
        EXPECT_LT((point - expected).GetLength(), 1e-5f) << point.x << " " << point.y << " " << point.z;
    };
    // At rest the arm lies along x with the elbow at 1 and the hand at 2. Joint 2 turns by 90
    // degrees, which brings the elbow to {0, 1, 0}. Joint 4 turns by as much again, so the hand
    // points to -x from there.
    expectNear(pose.TransformPoint({{4}, {1}}, {2, 0, 0}), {-1, 1, 0});
    expectNear(pose.TransformPoint({{2}, {1}}, {1, 0, 0}), {0, 1, 0});
    // Both joints take a point at the elbow to the same place, so a mixture of the two does as
    // well.
    expectNear(pose.TransformPoint({{2, 4}, {0.5f, 0.5f}}, {1, 0, 0.1f}), {0, 1, 0.1f});
    expectNear(pose.TransformNormal({{4}, {1}}, {0, 1, 0}), {0, -1, 0});

    // On the way, the skin keeps its normals and stays in the sphere.
    for (float time = 0; time <= 1; time += 0.125f) {
        // Eighths are exact in binary, so the last step is exactly 1.
        pose.Evaluate(time);
        for (uint32_t i = 0; i < arm->positions.GetCount(); ++i) {
            const SkinWeights& weights = arm->skinWeights[i];
            const Vector3f point = pose.TransformPoint(weights, arm->positions[i]);
            // The sphere has to hold the skin in every pose of the animation, not only at rest.
            EXPECT_LE((point - arm->boundingSphere.centre).GetLength(), arm->boundingSphere.radius + 1e-5f);
            // The next corner of the same triangle: after 3 and 4 comes 5, and after 5 comes 3
            // again.
            const uint32_t next = i % 3 == 2 ? i - 2 : i + 1;
            // An edge between two joints is stretched when the arm bends, so its angle to the
            // normal does not stay the same.
            if (arm->skinWeights[next].joints[0] != weights.joints[0])
                continue;
            const Vector3f edge = pose.TransformPoint(weights, arm->positions[next]) - point;
            const Vector3f normal = pose.TransformNormal(weights, arm->normals[i]);
            // Both ends were moved with the weights of corner i. A rigid motion leaves the product
            // of edge and normal as it was at rest.
            EXPECT_NEAR(edge.Dot(normal), (arm->positions[next] - arm->positions[i]).Dot(arm->normals[i]),
                        1e-5f);
        }
    }
}

TEST(BodyModel, KnowsHowFarItSwingsOutBetweenKeys) {
    // The hand passes the side opposite to where it rests, and no key is there.
    const Ref<BodyModel> arm = MakeArm();
    const float half = std::numbers::sqrt3_v<float> / 2;
    // These are turns by 120 and 240 degrees about z. Halfway between them w is 0, which is a turn
    // by 180 degrees and brings the hand from 2 to -2.
    arm->animations[0].samplers[0].values = {{0, 0, half, 0.5f}, {0, 0, half, -0.5f}};
    // The only channel left, so the elbow stays straight and the hand keeps its full reach.
    arm->animations[0].channels = {{5, 11, BodyAnimation::Rotation}};
    // Finished again so that the sphere takes the new animation into account.
    arm->Finish();
    BodyRigPose pose(*arm->rig, arm->animations[0]);
    pose.Evaluate(0.5f);
    const Vector3f hand = pose.TransformPoint({{4}, {1}}, {2, 0, 0});
    EXPECT_NEAR(hand.x, -2, 1e-5f);
    EXPECT_LE((hand - arm->boundingSphere.centre).GetLength(), arm->boundingSphere.radius);
}

TEST(BodyRigPose, SamplesKeys) {
    // The root is the only joint, so the point at the origin shows the sampled translation
    // directly, scaled by 2 in x.
    BodyRig rig{
        .root = {.id = 1, .rotation = {0, 0, 0, 1}, .scale = {1, 1, 1}, .joint = BodyRigNode::Joint{}},
        .scale = {2, 0, 1}};
    BodyAnimation animation;
    animation.samplers.push_back(
        {.id = 1, .times = {1, 2, 4}, .values = {{1, 0, 0, 0}, {3, 0, 0, 0}, {7, 5, 0, 0}}});
    animation.channels = {{1, 1, BodyAnimation::Translation}};
    const auto getX = [&](float time) {
        BodyRigPose pose(rig, animation);
        pose.Evaluate(time);
        return pose.TransformPoint({{0}, {1}}, {}).x / 2; // The rig's unit.
    };
    // Each row has a time and the x expected with linear and with stepped interpolation. Before
    // the first key and after the last one, the nearest key holds. At 3, halfway between the keys
    // at 2 and 4, linear gives (3 + 7) / 2 = 5, while stepped keeps the 3.
    for (const auto& [time, linear, step] : {std::array{0.0f, 1.0f, 1.0f},
                                             {1, 1, 1},
                                             {1.5f, 2, 1},
                                             {2, 3, 3},
                                             {3, 5, 3},
                                             {4, 7, 7},
                                             {9, 7, 7}}) {
        animation.samplers[0].interpolation = BodyAnimationSampler::Linear;
        EXPECT_FLOAT_EQ(getX(time), linear) << time;
        animation.samplers[0].interpolation = BodyAnimationSampler::Step;
        EXPECT_FLOAT_EQ(getX(time), step) << time;
    }
    // Neither of the two known kinds, so the translation is not applied.
    animation.samplers[0].interpolation = 2;
    EXPECT_EQ(getX(4), 0);
    animation.samplers[0] = {.id = 1, .times = {1, 2, 4}, .values = {{5, 0, 0, 0}}};
    EXPECT_EQ(getX(4), 5) << "keys without a value";

    // From a rotation to the same one with the other sign, nothing turns.
    animation.samplers[0] = {.id = 1, .times = {0, 1}, .values = {{0, 0, 0.6f, 0.8f}, {0, 0, -0.6f, -0.8f}}};
    animation.channels[0].path = BodyAnimation::Rotation;
    // The former scale has 0 for y and would hide part of a rotation.
    rig.scale = {1, 1, 1};
    BodyRigPose pose(rig, animation);
    EXPECT_TRUE(pose.Evaluate(0));
    const Vector3f start = pose.TransformPoint({{0}, {1}}, {1, 0, 0});
    // Both keys mean the same rotation, but their plain average is zero and no rotation at all.
    // The sign of one has to be turned before they are mixed.
    pose.Evaluate(0.5f);
    EXPECT_LT((pose.TransformPoint({{0}, {1}}, {1, 0, 0}) - start).GetLength(), 1e-5f);
}

TEST(BodyModel, StoresWhatEachVersionKnows) {
    const Ref<BodyModel> arm = MakeArm();
    arm->lines.Add({{1, 2, 3}, {4, 5, 6}, 7});
    arm->Finish();
    // From version 2021000010 on, tangents are stored: 4 bytes for their count and 16 for each.
    EXPECT_EQ(Write(*arm, 2021000010).GetCount() - Write(*arm, 2021000009).GetCount(),
              4 + 16 * arm->tangents.GetCount());
    // The versions stand on both sides of each change: tangents come with 2021000010, the rig and
    // the animations with 2024000012.
    for (const uint32_t version :
         {220000000u, 2021000009u, 2021000010u, 2024000011u, 2024000012u, LatestVersion}) {
        const Ref<const BodyModel> copy = Read(Write(*arm, version), version);
        ASSERT_TRUE(copy) << version;
        EXPECT_EQ(copy->positions, arm->positions);
        EXPECT_EQ(copy->normals, arm->normals);
        EXPECT_EQ(copy->textureCoordinates, arm->textureCoordinates);
        EXPECT_EQ(copy->edgeFlags, arm->edgeFlags);
        EXPECT_EQ(copy->edgeIndices, arm->edgeIndices);
        EXPECT_EQ(copy->lines.GetCount(), 1);
        EXPECT_EQ(copy->polygonBlocks[0].valueA, 0.8f);
        EXPECT_EQ(copy->tangents.GetCount(), version > 2021000009 ? arm->tangents.GetCount() : 0);
        EXPECT_EQ(copy->rig.has_value(), version > 2024000011);
        // The comparison counts as 1 or 0, and the arm has one animation.
        EXPECT_EQ(copy->animations.size(), version > 2024000011);
        // A version that leaves parts out gives the copy another hash. GetStoredHash has to
        // foresee it without writing anything.
        EXPECT_EQ(copy->hash, arm->GetStoredHash(version)) << version;
    }
    EXPECT_EQ(Read(Write(*arm))->boundingSphere.radius, arm->boundingSphere.radius);

    BodyModel plain;
    AddTriangleAt(plain, 0);
    const ValBuffer<uint8_t> bytes = Write(plain);
    // The record starts with the face count in four bytes, lowest first, and then the colour.
    const std::vector<uint8_t> head(bytes.begin(), bytes.begin() + 9);
    EXPECT_EQ(head, (std::vector<uint8_t>{1, 0, 0, 0, 0xC8, 0xC8, 0xC8, 0xFF, 0}));
    // Grey has three equal bytes and cannot show their order. Red shows that its byte comes first
    // and blue third.
    plain.polygonBlocks[0].color = Color::FromBytes(255, 0, 0);
    EXPECT_EQ(Write(plain)[4], 255);
    EXPECT_EQ(Write(plain)[6], 0);
}

TEST(BodyModel, FillsInMissingCornerData) {
    BodyModel model;
    AddTriangleAt(model, 0);
    // Empty arrays are filled in when read, with all edges marked. Arrays of a wrong length are
    // refused, as the next test shows.
    model.textureCoordinates.Clear();
    model.edgeFlags.Clear();
    for (const uint32_t version : {2020000012u, LatestVersion}) {
        const Ref<const BodyModel> copy = Read(Write(model, version), version);
        ASSERT_TRUE(copy);
        EXPECT_EQ(copy->textureCoordinates.GetCount(), 3);
        EXPECT_EQ(copy->edgeFlags, (ValBuffer<uint8_t>{1, 1, 1}));
    }
}

TEST(BodyModel, RefusesDamagedRecords) {
    const Ref<BodyModel> arm = MakeArm();
    const ValBuffer<uint8_t> bytes = Write(*arm);
    // A record that ends early must be refused wherever it is cut, the empty one included.
    for (uint32_t size = 0; size < bytes.GetCount(); ++size)
        ASSERT_FALSE(Read({bytes.GetData(), size})) << size;
    // Announce as much as possible, at any place.
    for (uint32_t place = 0; place + 4 <= 64; ++place) {
        ValBuffer<uint8_t> lying = bytes;
        std::fill_n(lying.GetData() + place, 4, 255);
        // The result is not checked, since some places, such as the colour, may hold any value.
        // What matters is that reading comes to an end however large a count claims to be.
        Read(lying);
    }
    const std::vector<uint8_t> counts(64, 255);
    EXPECT_FALSE(Read(counts));

    // Each entry spoils one thing. Three times the added 0x55555556 is 2^32 + 2, so in 32 bits the
    // number of corners would wrap round to a small one. The joint index 65536 is the first that
    // does not fit into 16 bits.
    const std::pair<const char*, void (*)(BodyModel&)> faults[] = {
        {"faces", [](BodyModel& model) { model.polygonBlocks[0].faceCount += 0x55555556; }},
        {"positions", [](BodyModel& model) { model.positions.Add({}); }},
        {"normals", [](BodyModel& model) { model.normals.SetCount(1); }},
        {"texture coordinates", [](BodyModel& model) { model.textureCoordinates.SetCount(1); }},
        {"edges", [](BodyModel& model) { model.edgeFlags.SetCount(1); }},
        {"tangents", [](BodyModel& model) { model.tangents.SetCount(1); }},
        {"weights", [](BodyModel& model) { model.skinWeights.SetCount(1); }},
        {"weight without a joint", [](BodyModel& model) { model.skinWeights[0].joints[0] = 5; }},
        {"joint index", [](BodyModel& model) { model.rig->root.joint->index = 65536; }},
        {"nesting", [](BodyModel& model) {
             // Each round puts the tree so far under a new root, which makes it 300 levels deeper.
             for (int level = 0; level < 300; ++level)
                 model.rig->root = BodyRigNode{.children = {model.rig->root}};
         }}};
    for (const auto& [name, damage] : faults) {
        // A fresh copy each time, so that the faults do not add up.
        BodyModel damaged = *arm;
        damage(damaged);
        // Read keeps its context to itself. Here the context is asked afterwards whether it has
        // noted the failure.
        ProjectDeserializationContext context;
        context.version = LatestVersion;
        const ValBuffer<uint8_t> record = Write(damaged);
        MemoryStreamReader reader(record);
        EXPECT_FALSE(BodyModel::Deserialize(context, reader, nullptr)) << name;
        EXPECT_TRUE(context.IsFailed()) << name;
    }
}

// Fills a block tree with the entries of the older format and reads it back. Each test adds its
// entries to the tree first and then calls Read, which hides the function of that name above. The
// context is a member, so a test can look at the failure afterwards.
class OldBodyModelTest : public testing::Test {
protected:
    // AddRecords stores the bytes of this struct as they lie in memory, so its size and the order
    // of its fields are part of the format.
    struct SmoothPolygon {
        Triangle triangle;
        uint32_t unused = 0;
    };

    void AddBlock(uint32_t faceCount) {
        BlockTreeWriter& block = tree.Add("PB");
        block.Add<uint32_t>("P", faceCount);
        block.Add<uint32_t>("C", 0xFF0000FF); // Red comes first.
    }
    template <typename T>
    void AddRecords(const std::string& name, std::vector<T> records, uint32_t count) {
        // The name "Line" gives the entries "LineCount" and "Lines". The count is passed
        // separately so that a test can announce another number than it stores.
        tree.Add<uint32_t>(name + "Count", count);
        tree.Add(name + "s", records.data(), records.size() * sizeof(T));
    }
    Ref<const BodyModel> Read() {
        return BodyModel::DeserializeBlockTree(context, *MakeBlock(tree), store.Get());
    }

    const Triangle triangle = MakeTriangle({0, 0, 0}, {1, 0, 0}, {0, 1, 0});
    // Lies in the same plane as the first triangle and shares the edge from {1, 0, 0} to {0, 1, 0}
    // with it.
    const Triangle neighbour = MakeTriangle({1, 0, 0}, {1, 1, 0}, {0, 1, 0});
    const Ref<ImageStore> store = MakeRef<ImageStore>();
    BlockTreeWriter tree{"BodyModel"};
    Core::IO::StreamingContext context;
};

TEST_F(OldBodyModelTest, ReadsEachKindOfTriangle) {
    AddBlock(1);
    AddRecords<BodyModel::TexturedTriangle>("VNTEPolygon", {{triangle, {{1, 2}}, 5}}, 1);
    AddRecords<SmoothPolygon>("VNCPolygon", {{triangle}, {neighbour}}, 2);
    AddRecords<BodyModel::Line>("Line", {{{0, 0, 0}, {0, 0, 9}, 3}}, 1);
    const Ref<const BodyModel> model = Read();
    ASSERT_TRUE(model);
    EXPECT_EQ(model->GetFaceCount(), 3);
    EXPECT_EQ(model->polygonBlocks[0].color, Color::FromBytes(255, 0, 0));
    // The two triangles without stored edges come first, with outlines found from their shape. The
    // edge they share is missing: it is the second of the one and the third of the other. The
    // textured triangle comes last and keeps its stored 5, the first and third edges.
    EXPECT_EQ(model->edgeFlags, (ValBuffer<uint8_t>{1, 0, 1, 1, 1, 0, 1, 0, 1}));
    EXPECT_EQ(model->textureCoordinates[6].y, 2);
    EXPECT_EQ(model->lines.GetCount(), 1);
}

TEST_F(OldBodyModelTest, ReadsPackedTriangles) {
    // 44 bytes: positions, and the edges at 40. 124 bytes: textured, with the image at 100 and the edges at
    // 120.
    const auto image = Core::Imaging::Image::Create(
        Core::Types::Uuid::Create(), 1, 1, Core::Imaging::Alpha::Present, Core::Imaging::PixelFormat::Bgra8);
    // The record holds only the id of the image, so its data has to be in the store before the
    // tree is read.
    const auto stored = ImageStoredImageData::Create(image->GetImageData(), store.Get());
    std::vector<uint8_t> plain(44);
    std::memcpy(plain.data(), triangle.positions, 36);
    // 3 marks the first two edges. The 4 in the textured record marks the third.
    plain[40] = 3;
    std::vector<uint8_t> textured(124);
    std::memcpy(textured.data(), &triangle, 72);
    std::memcpy(&textured[100], stored->GetId().bytes.data(), 16);
    textured[120] = 4;
    tree.Add<uint32_t>("PolygonCount", 1);
    tree.Add("Polygons", plain.data(), plain.size());
    tree.Add<uint32_t>("VNTMCPolygonCount", 1);
    tree.Add("VNTMCPolygons", textured.data(), textured.size());
    const Ref<const BodyModel> model = Read();
    ASSERT_TRUE(model);
    // The plain record has no normals, so this one was worked out from the corners.
    EXPECT_EQ(model->normals[0], (Vector3f{0, 0, 1}));
    EXPECT_EQ(model->edgeFlags, (ValBuffer<uint8_t>{1, 1, 0, 0, 0, 1}));
    // The tree has no entry for blocks. The triangle with an image still gets one of its own.
    ASSERT_EQ(model->polygonBlocks.GetCount(), 2);
    EXPECT_EQ(model->polygonBlocks[1].image->GetData(), stored->GetData());
}

TEST_F(OldBodyModelTest, RefusesWhatDoesNotFitTogether) {
    // The block announces two faces, but only one triangle follows.
    AddBlock(2);
    AddRecords<BodyModel::TexturedTriangle>("VNTEPolygon", {{triangle, {}, 7}}, 1);
    EXPECT_FALSE(Read());
    EXPECT_TRUE(context.IsFailed());
}

TEST_F(OldBodyModelTest, RefusesWrongCounts) {
    // At 76 bytes a record, this count makes 38 * 2^32 + 76 bytes. In 32 bits that is 76, exactly
    // the size of the one record stored, so a product that wraps round would let the count pass.
    AddRecords<SmoothPolygon>("VNCPolygon", {{triangle}}, 0x80000001);
    EXPECT_FALSE(Read());
    // The failure names the entry whose size does not fit its count.
    EXPECT_EQ(context.GetMessage(), U"VNCPolygons");
}

} // namespace
} // namespace Model::Base
