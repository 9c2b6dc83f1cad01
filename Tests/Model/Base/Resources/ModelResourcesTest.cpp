/*
 * Feeds the model resources with packs of tiny made-up files and checks what comes out.
 * MakeRequiredItems lists the files without which ModelResources::Create returns nothing; the
 * tests add, drop or spoil entries of that list and hand it to a TestPack. Create takes no
 * argument, so the pack has to exist before the call. Differing sizes and contents show which file
 * ended up behind which getter.
 */
#include "Model/Base/Resources/ModelResources.h"

#include "BlockTreeWriter.h"
#include "Core/IO/MemoryStreamWriter.h"
#include "Model/Base/Project/Project.h"
#include "TestPack.h"

#include <gtest/gtest.h>

using namespace Model::Base;
using Core::Types::Uuid;

namespace {

using Items = std::map<std::string, std::string>;
using Bytes = Core::Types::Collections::ValBuffer<uint8_t>;

std::string ToText(const Bytes& bytes) {
    // The count is passed along because binary content may hold zero bytes, at which a plain C
    // string would end.
    return {reinterpret_cast<const char*>(bytes.GetData()), bytes.GetCount()};
}

std::string MakePicture() {
    using namespace Core::Imaging;
    return ToText(
        Image::Create(Uuid::Create(), 2, 1, Alpha::Opaque, PixelFormat::Bgra8)->GetImageData()->GetBytes());
}

/// A triangle as wide as the number says.
std::string MakeBody(float width, const char* root = "BodyResource", uint32_t faces = 1) {
    // With the defaults the body can be loaded. Another root name, or a face count that differs
    // from the one polygon stored below, makes a body that is refused.
    BlockTreeWriter tree(root);
    BlockTreeWriter& model = tree.Add("BodyModel");
    const BodyModel::TexturedTriangle triangle{{{{0, 0, 0}, {width, 0, 0}, {0, 1, 0}}, {}}, {}, 7};
    model.Add<uint32_t>("VNTEPolygonCount", 1);
    // The triangle goes in as raw memory, so the block has the exact layout of the struct.
    model.Add("VNTEPolygons", &triangle, sizeof(triangle));
    BlockTreeWriter& block = model.Add("PB");
    block.Add<uint32_t>("P", faces);
    block.Add<uint32_t>("C", 0xFFC8C8C8);
    Bytes bytes;
    Core::IO::MemoryStreamWriter writer(bytes);
    tree.Write(writer);
    return ToText(bytes);
}

/// What the program can't do without. The actor's parts are 1, 2, 3 ... wide.
Items MakeRequiredItems() {
    Items items = {
        {"Images/VideoTestCard.png", MakePicture()},
        {"Models/LaserTestCard.obj", "v 0 0 0\nv 1 0 -1\nl 1 2"},
        {"Models/PowerBolt.obj", "v 0 0 0\nv 1 0 2\nl 1 2\nf 1 2 1"},
    };
    // The names must stand in the order of ModelResources::ActorPart. The width is raised before
    // use, so HeadBase, part 0, becomes 1 wide and HeadFeatures, part 14, becomes 15 wide.
    float width = 0;
    for (const char* part :
         {"HeadBase", "HeadEyes", "HeadLips", "HeadHairShort", "HeadHairLong", "HeadMoustache", "HeadBeard",
          "HandOpenRight", "HandClosedLeft", "ShoePlainRight", "ShoePlainRightFoot", "ShoePlainRightHeel",
          "ShoeHighHeelRight", "ShoeHighHeelRightFoot", "HeadFeatures"})
        items[std::string("Models/Actor") + part + ".tvr"] = MakeBody(++width);
    return items;
}

} // namespace

TEST(ModelResources, HoldWhatThePackHolds) {
    Items items = MakeRequiredItems();
    items["Models/Sphere.obj"] = "v 0 0 0\nv 1 0 0\nv 1 1 0\nf 1 2 3";
    items["Models/CentrifugalPump.obj"] = "v 0 0 0\nv 1 0 0\nl 1 2";
    items["Textures/AluTruss_Metal009_1K_Color.jpg"] = "color";
    items["Textures/AluTruss_Metal009_1K_NormalGL.jpg"] = "normal";
    const TestPack pack(items);
    const auto resources = ModelResources::Create();
    ASSERT_TRUE(resources);

    EXPECT_EQ(resources->GetVideoTestCard()->GetWidth(), 2u);
    EXPECT_EQ(resources->GetLaserTestCard()->GetPoints().back().blue, 255);
    const PlotSymbol& bolt = resources->GetPowerBolt();
    ASSERT_EQ(bolt.GetShapes().size(), 2u);
    EXPECT_EQ(bolt.GetShapes()[0].type, 1u);
    // The z of 2 in the file comes out as -2 on the y axis of the symbol.
    EXPECT_EQ(bolt.GetExtents().minimum.y, -2);
    EXPECT_EQ(resources->GetCentrifugalPump()->name.Get(), U"Centrifugal Pump");
    EXPECT_EQ(resources->GetSphere()->triangles.GetCount(), 1u);
    // The pack has no file for this one. Create succeeds all the same and the getter gives null.
    EXPECT_FALSE(resources->GetSimpleSphere());
    for (int part = 0; part < static_cast<int>(ModelResources::ActorPart::Count); ++part)
        EXPECT_EQ(resources->GetActorPart(ModelResources::ActorPart{part}).positions[1].x, part + 1);

    const Material& truss = resources->GetTrussMaterial();
    EXPECT_EQ(ToText(truss.image.Get()->GetData()->GetBytes()), "color");
    EXPECT_EQ(ToText(truss.normalTexture.Get()->GetData()->GetBytes()), "normal");
    EXPECT_FALSE(truss.roughnessTexture.Get());
    const auto project = Project::Create();
    // The identity is a constant that a clone keeps, even in a fresh project.
    EXPECT_EQ(truss.Clone(project.get())->GetIdentity(), Uuid("25210b0d-2990-41ed-a94d-f56c780186b8"));
}

TEST(ModelResources, AreNoneWithoutWhatIsNeeded) {
    const Items items = MakeRequiredItems();
    {
        const TestPack pack(items);
        EXPECT_TRUE(ModelResources::Create());
    }
    // Leaves out one required file at a time, so a single gap has to be enough to fail.
    for (const auto& [name, content] : items) {
        Items others = items;
        others.erase(name);
        const TestPack pack(others);
        EXPECT_FALSE(ModelResources::Create()) << name;
    }
    // Content that is no block tree, a wrong root name, and 2 faces for a single triangle.
    for (const std::string& damaged :
         {std::string("x"), MakeBody(1, "Body"), MakeBody(1, "BodyResource", 2)}) {
        Items others = items;
        others["Models/ActorHeadLips.tvr"] = damaged;
        const TestPack pack(others);
        EXPECT_FALSE(ModelResources::Create());
    }
}
