/*
 * Checks how a BlockTree is parsed from bytes and how typed values are fetched from its named
 * children. Most tests build a tree with BlockTreeWriter, turn it into bytes with Write and parse
 * them again with Parse, so that writer and parser have to agree; the layout and the nesting are
 * checked with bytes written by hand. A failed parse gives a null tree, while a getter returns
 * false and reports a child of the wrong size to the StreamingContext.
 */
#include "Core/IO/BlockTree.h"

#include "BlockTreeWriter.h"
#include "Core/IO/MemoryStreamReader.h"
#include "StreamFixtures.h"

#include <gtest/gtest.h>

using namespace Core;
using namespace Core::IO;
using namespace Core::Types;
using Core::Types::Composite::Vector3f;

namespace {

Ref<BlockTree> Parse(const std::string& data) {
    MemoryStreamReader reader(data.data(), static_cast<uint32_t>(data.size()));
    return BlockTree::Deserialize(reader);
}

std::string Write(const BlockTreeWriter& tree) {
    LimitedWriter writer;
    tree.Write(writer);
    writer.Finish();
    return writer.GetData();
}

BlockTreeWriter MakeFixture() {
    BlockTreeWriter fixture("Fixture");
    // The lowest byte of 256 is zero, so a GetBool that looked at one byte would give false.
    fixture.Add<uint32_t>("On", 256);
    fixture.Add("Colour", "\x10\x20\x30\xFF", 4);
    fixture.Add<Vector3f>("Position", {1, 2, 3});
    fixture.AddText("Name", U"hi\u00E9");
    fixture.Add("Half", "abc", 3);
    fixture.Add("Seven", "1234567", 7);
    fixture.Add("Empty");
    // Two children share a name on purpose: a search by name has to give the first, with -5.
    fixture.Add("Lamp").Add<int32_t>("Power", -5);
    fixture.Add("Lamp").Add<int32_t>("Power", 7);
    return fixture;
}

} // namespace

TEST(BlockTree, ReadsItsDocumentedLayout) {
    // A block is its name with a zero byte, four bytes for the length of its data and four for the
    // number of its children, which follow. Here R has no data and one child, A, which has
    // neither.
    const auto root = Parse(Bytes("R\0\0\0\0\0\1\0\0\0A\0\0\0\0\0\0\0\0\0"));
    ASSERT_TRUE(root);
    EXPECT_EQ(root->GetName(), U"R");
    EXPECT_EQ(root->GetChildren().GetCount(), 1);
    EXPECT_TRUE(root->FindChild(U"A")->GetBytes().IsEmpty());
}

TEST(BlockTree, GetsValuesByName) {
    const auto root = Parse(Write(MakeFixture()));
    ASSERT_TRUE(root);
    StreamingContext context;

    bool on = false;
    EXPECT_TRUE(root->GetBool(context, U"On", on) && on);
    uint32_t color = 0;
    EXPECT_TRUE(root->GetUInt32(context, U"Colour", color));
    // The stored bytes are 10 20 30 FF. Read as a plain little-endian number they would be
    // 0xFF302010, so the first and the third byte change places.
    EXPECT_EQ(color, 0xFF102030);
    Vector3f position;
    EXPECT_TRUE(root->GetVector3f(context, U"Position", position));
    EXPECT_EQ(position, (Vector3f{1, 2, 3}));
    String name;
    EXPECT_TRUE(root->GetString(context, U"Name", name));
    EXPECT_EQ(name, U"hi\u00E9");
    int32_t power = 0;
    EXPECT_TRUE(root->FindChild(U"Lamp")->GetInt32(context, U"Power", power));
    EXPECT_EQ(power, -5);
    // The three old elements show that GetArray replaces the contents and doesn't append to them.
    Collections::ValBuffer<uint32_t> numbers{1, 2, 3};
    EXPECT_TRUE(root->GetArray(context, U"Seven", numbers));
    // Seven bytes hold one whole uint32_t, "1234" in little-endian order. The rest, "567", is
    // dropped.
    EXPECT_EQ(numbers, (Collections::ValBuffer<uint32_t>{0x34333231}));

    // What is missing leaves the value alone and is no failure.
    EXPECT_FALSE(root->GetVector3f(context, U"Missing", position));
    EXPECT_FALSE(root->GetString(context, U"Missing", name));
    EXPECT_FALSE(root->GetArray(context, U"Missing", numbers));
    EXPECT_EQ(position.y, 2);
    EXPECT_EQ(name, U"hi\u00E9");
    EXPECT_EQ(numbers.GetCount(), 1);
    EXPECT_FALSE(context.IsFailed());
}

TEST(BlockTree, TheContextKeepsTheFirstChildOfTheWrongSize) {
    const auto root = Parse(Write(MakeFixture()));
    StreamingContext context;
    String text = U"before";
    EXPECT_FALSE(root->GetString(context, U"Half", text));
    // Unlike a missing child, one of the wrong size does change the target: "before" is gone.
    EXPECT_TRUE(text.IsNull());
    EXPECT_EQ(context.GetMessage(), U"Half");
    Vector3f vector;
    EXPECT_FALSE(root->GetVector3f(context, U"Colour", vector));
    // Colour has 4 bytes where a vector needs 12, but the context already has its message and
    // keeps it.
    EXPECT_EQ(context.GetMessage(), U"Half");

    StreamingContext other;
    // Even a request for zero bytes fails when the child has no data.
    EXPECT_FALSE(root->GetData(other, U"Empty", nullptr, 0));
    EXPECT_TRUE(other.IsFailed());
}

TEST(BlockTree, ATargetReadsItsOwnBlock) {
    struct Lamp : BlockTree::Unstreamable {
        bool ReadFromBlock(StreamingContext& context, const BlockTree& block) override {
            return block.GetInt32(context, U"Power", power);
        }
        int32_t power = 0;
    };
    const auto root = Parse(Write(MakeFixture()));
    StreamingContext context;
    Lamp lamp;
    EXPECT_TRUE(root->ReadChildren(context, U"Lamp", lamp));
    EXPECT_EQ(lamp.power, -5);
    EXPECT_FALSE(root->ReadChildren(context, U"Missing", lamp));
    EXPECT_FALSE(context.IsFailed());
    EXPECT_FALSE(root->ReadChildren(context, U"Half", lamp));
    // The message names the child that was handed to the target, not the Power that the target
    // missed in it.
    EXPECT_EQ(context.GetMessage(), U"Half");
}

TEST(BlockTree, IsNullWhereverItIsCut) {
    const std::string whole = Write(MakeFixture());
    // Without this check the loop would also pass if the whole tree were unreadable.
    ASSERT_TRUE(Parse(whole));
    for (size_t size = 0; size < whole.size(); ++size) {
        EXPECT_FALSE(Parse(whole.substr(0, size))) << size;
        // The second reader doesn't know how much is left, so the cut shows only when the data
        // ends.
        SmallReader reader(whole.substr(0, size), false);
        EXPECT_FALSE(BlockTree::Deserialize(reader)) << size;
    }
}

TEST(BlockTree, RefusesWhatNestsTooDeep) {
    // Makes a chain of blocks with one child each, ended by a block without children: nest(3) is
    // two parents and a leaf. The root counts as a level, so 1000 is the greatest depth that is
    // accepted.
    const auto nest = [](int levels) {
        std::string data;
        for (int i = 1; i < levels; ++i)
            data += Bytes("a\0\0\0\0\0\1\0\0\0");
        return data + Bytes("a\0\0\0\0\0\0\0\0\0");
    };
    EXPECT_TRUE(Parse(nest(1000)));
    EXPECT_FALSE(Parse(nest(1001)));
    EXPECT_FALSE(Parse(nest(100'000)));
}
