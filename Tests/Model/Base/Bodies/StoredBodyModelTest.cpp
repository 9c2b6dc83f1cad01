/*
 * Checks the handles through which bodies share meshes by key: sharing and releasing them in a
 * project's store, generating them on demand, writing and reading them, and taking them to another
 * project. Once handles hold a stored mesh, its entry goes with the last of them, so the tests
 * watch the store's count and compare the addresses of meshes. Where a key is taken by a different
 * mesh, the handle keeps its own outside the store.
 */
#include "Model/Base/Bodies/StoredBodyModel.h"

#include "MakeBlock.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"
#include "Model/Base/Records/ProjectSerializationContext.h"

#include <gtest/gtest.h>

#include <cmath>

namespace Model::Base {
namespace {

using Core::IO::MemoryStreamReader;
using Core::IO::MemoryStreamWriter;
using Core::Types::MakeRef;
using Core::Types::Ref;
using Core::Types::Collections::ValBuffer;

Ref<const BodyModel> MakeBox(float size) {
    BodyModelBuilder builder;
    builder.AddBox({size, size, size});
    return builder.Finish();
}

class StoredBodyModelTest : public testing::Test {
protected:
    uint32_t Write(const Ref<StoredBodyModel>& handle) {
        const uint32_t start = bytes.GetCount();
        MemoryStreamWriter writer(bytes);
        handle->Serialize(writing, writer);
        return bytes.GetCount() - start;
    }

    const std::unique_ptr<Project> project = Project::Create();
    // Borrowed from the project, so it has to be declared after it.
    BodyModelStore* const store = project->bodyModelStore.Get();
    ProjectSerializationContext writing{2024000024};
    ProjectDeserializationContext reading;
    ValBuffer<uint8_t> bytes;
};

TEST_F(StoredBodyModelTest, SharesEqualMeshes) {
    const Ref<const BodyModel> box = MakeBox(1);
    auto first = StoredBodyModel::Share(box, store);
    auto second = StoredBodyModel::Share(MakeBox(1), store);
    // Equal content from two separate builds ends up as one object in memory.
    EXPECT_EQ(&first->GetModel(), &second->GetModel());
    EXPECT_EQ(store->GetCount(), 1);
    // Within the same project the handle itself comes back, not a new one.
    EXPECT_EQ(StoredBodyModel::MoveToProject(first, project.get()), first);

    // Another mesh under a key that is taken stays outside.
    const auto stranger = StoredBodyModel::Store(box->hash, MakeBox(2), store);
    EXPECT_EQ(stranger->GetModel().boundingSphere.radius, 2 * box->boundingSphere.radius);
    const auto disguised = MakeBox(2)->Clone(nullptr);
    // With a forged hash, Share has to compare the content too, or the box of size 1 would take
    // the place of this one.
    disguised->hash = box->hash;
    EXPECT_EQ(&StoredBodyModel::Share(disguised, store)->GetModel(), disguised.Get());

    // The count falls to 0 although box still refers to the mesh: handles keep an entry, other
    // references don't.
    first = nullptr;
    EXPECT_EQ(store->GetCount(), 1);
    second = nullptr;
    EXPECT_EQ(store->GetCount(), 0);
    EXPECT_FALSE(StoredBodyModel::Create(box->hash, store));
}

TEST_F(StoredBodyModelTest, GeneratesWhatIsMissing) {
    int builds = 0;
    const auto generate = [&](float width, float height, float depth) {
        MeshKey key(0xEBA5ED50);
        key.Add(width, height, depth);
        return StoredBodyModel::Generate(key, store, [&] {
            ++builds;
            return MakeBox(width);
        });
    };
    const auto box = generate(2, 2, 2);
    // A fixed number, so a change in the way a key is mixed shows up here.
    EXPECT_EQ(box->GetHash(), 0x52EC66BA);
    // The handle in box keeps the entry alive, so the second request finds it and nothing is
    // built.
    EXPECT_EQ(&generate(2, 2, 2)->GetModel(), &box->GetModel());
    EXPECT_EQ(builds, 1);
    // A size of -10,000 still passes, while 10,001 below doesn't.
    EXPECT_EQ(generate(-10'000, 1, 1)->GetModel().GetFaceCount(), 12);
    EXPECT_EQ(builds, 2);

    for (const float broken : {10'001.0f, -1e30f, INFINITY, NAN}) {
        // Sizes out of range or not finite give a handle with an empty mesh rather than null. The
        // function that builds isn't even called, as the count stays at 2.
        const auto nothing = generate(1, broken, 1);
        EXPECT_EQ(nothing->GetModel().GetFaceCount(), 0) << broken;
        EXPECT_EQ(nothing->GetModel().boundingSphere.radius, 0) << broken;
    }
    EXPECT_EQ(builds, 2);
}

TEST_F(StoredBodyModelTest, WritesEachMeshOnce) {
    const auto first = StoredBodyModel::Share(MakeBox(1), store);
    // The same content under a second key, to show that a mesh is written once even if its keys
    // differ.
    const auto second = StoredBodyModel::Store(0xABCD, first->GetModel().Clone(nullptr), store);
    const auto free = StoredBodyModel::Share(MakeBox(1), nullptr);
    for (const uint32_t version : {2020000000u, 2024000024u}) {
        // Each version gets a new context and an empty buffer, so the first handle is written in
        // full again and its size can serve as the measure.
        ProjectSerializationContext context(version);
        bytes.Clear();
        MemoryStreamWriter writer(bytes);
        first->Serialize(context, writer);
        const uint32_t size = bytes.GetCount();
        second->Serialize(context, writer);
        // Five bytes refer to the mesh that is already in the stream.
        EXPECT_EQ(bytes.GetCount(), size + 5);
        free->Serialize(context, writer);
        // The handle without a store is written in full despite its equal content: size + 5 +
        // size.
        EXPECT_EQ(bytes.GetCount(), 2 * size + 5);

        const auto target = Project::Create();
        reading.version = version;
        MemoryStreamReader reader(bytes);
        // Reading has to follow the order of writing, for the second handle is a mere reference to
        // what came before. The third brings its own mesh but ends up on the same one, since the
        // target's store shares equal content.
        const auto firstCopy = StoredBodyModel::Deserialize(reading, reader, target.get());
        const auto secondCopy = StoredBodyModel::Deserialize(reading, reader, target.get());
        const auto freeCopy = StoredBodyModel::Deserialize(reading, reader, target.get());
        ASSERT_TRUE(firstCopy && secondCopy && freeCopy) << version;
        EXPECT_EQ(&firstCopy->GetModel(), &secondCopy->GetModel());
        EXPECT_EQ(&firstCopy->GetModel(), &freeCopy->GetModel());
        EXPECT_EQ(firstCopy->GetModel().positions, first->GetModel().positions);
    }

    // A reference to what was never read.
    MemoryStreamReader reader("\1\2\3\4\5", 5);
    // There is no handle, yet the context isn't marked as failed, so a missing mesh alone doesn't
    // make the project unreadable.
    EXPECT_FALSE(StoredBodyModel::Deserialize(reading, reader, project.get()));
    EXPECT_FALSE(reading.IsFailed());
}

TEST_F(StoredBodyModelTest, TakesItsImagesToAnotherProject) {
    const auto image = Core::Imaging::Image::Create(
        Core::Types::Uuid::Create(), 1, 1, Core::Imaging::Alpha::Present, Core::Imaging::PixelFormat::Bgra8);
    // MakeBox returns a const mesh, so the builder gets a copy that it may change.
    BodyModelBuilder builder(MakeBox(1)->Clone(nullptr));
    builder.GetModel().polygonBlocks[0].image =
        ImageStoredImageData::Create(image->GetImageData(), project->imageStore.Get());
    builder.GetModel().polygonBlocks[0].valueB = 9;
    auto handle = StoredBodyModel::Share(builder.Finish(), store);

    // Handles may outlive their project.
    auto target = Project::Create();
    auto moved = StoredBodyModel::MoveToProject(handle, target.get());
    handle = nullptr;
    // The moved mesh has its own entry in the target's image store, so the old one goes with the
    // last handle to it.
    EXPECT_EQ(project->imageStore->GetCount(), 0);
    EXPECT_EQ(target->imageStore->GetCount(), 1);
    EXPECT_EQ(target->bodyModelStore->GetCount(), 1);
    // This value isn't carried over to another project: the 9 has become 0.
    EXPECT_EQ(moved->GetModel().polygonBlocks[0].valueB, 0);
    target = nullptr;
    EXPECT_EQ(moved->GetModel().polygonBlocks[0].image->GetId(), image->GetId());
}

TEST_F(StoredBodyModelTest, ReadsOldProjects) {
    const Core::Types::Composite::Triangle triangle{{{0, 0, 0}, {1, 0, 0}, {0, 1, 0}}, {}};
    const auto addModel = [&triangle](BlockTreeWriter& parent, const std::string& name) {
        BlockTreeWriter& model = parent.Add(name);
        const BodyModel::TexturedTriangle record{triangle, {}, 7};
        model.Add<uint32_t>("VNTEPolygonCount", 1);
        // Written as raw bytes, so reading the old format depends on the memory layout of
        // TexturedTriangle.
        model.Add("VNTEPolygons", &record, sizeof(record));
        BlockTreeWriter& block = model.Add("PB");
        block.Add<uint32_t>("P", 1);
        block.Add<uint32_t>("C", 0xFFC8C8C8);
    };
    BlockTreeWriter tree("BodyModelStore");
    BlockTreeWriter& entry = tree.Add("BodyModelReference");
    entry.Add<uint32_t>("BodyModelHash", 0x1234);
    addModel(entry, "BodyModel");
    EXPECT_TRUE(store->DeserializeBlockTree(reading, *MakeBlock(tree), nullptr));
    // An entry that was read stays in the store without a handle until an object asks for it.
    EXPECT_EQ(store->GetCount(), 1);

    BlockTreeWriter object("Static");
    object.Add<uint32_t>("BodyModelHash", 0x1234);
    addModel(object, "Body");
    const auto read = [&](const Core::Types::String& hashName) {
        return StoredBodyModel::DeserializeBlockTree(reading, *MakeBlock(object), project.get(), U"Body",
                                                     hashName);
    };
    EXPECT_EQ(read(U"BodyModelHash")->GetHash(), 0x1234);
    // The handle above was a temporary. It took over the waiting entry, which then went with it.
    EXPECT_EQ(store->GetCount(), 0);
    // The object has no field of this name, so the mesh's own hash becomes the key.
    const auto fresh = read(U"Hash");
    EXPECT_EQ(fresh->GetHash(), fresh->GetModel().hash);
    EXPECT_EQ(store->GetCount(), 1);
}

} // namespace
} // namespace Model::Base
