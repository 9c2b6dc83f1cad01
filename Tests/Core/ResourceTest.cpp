/*
 * Checks that files packed from folders come back under their paths and that a damaged pack is
 * refused. Packs come from MakePack or are put together by hand, and Resource reads them in place
 * from memory. One pack can be active at a time, so the fixture shuts the resources down after a
 * test, and a test that loads several does so in between.
 */
#include "Core/Resource.h"

#include "AsBytes.h"
#include "Assets/Pack.h"
#include "Packer/Pack.h"
#include "TemporaryFolder.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <iterator>
#include <string>

using namespace Core;

namespace {

std::string Content(const Resource::Item* item) {
    return item ? std::string(reinterpret_cast<const char*>(item->data), item->size) : "missing";
}

// Four bytes with the lowest first, so 10 becomes 0A 00 00 00.
std::string Number(uint32_t value) {
    return {static_cast<char>(value), static_cast<char>(value >> 8), static_cast<char>(value >> 16),
            static_cast<char>(value >> 24)};
}

/// Two bytes of content, and a directory written by hand.
std::string HandMadePack(const std::string& directory, uint32_t directorySize, uint32_t magic = 0x1CEDB10B) {
    // The trailer is the last 12 bytes: size of the directory, magic number and four more. The
    // directory ends where the trailer begins.
    return "ab" + directory + Number(directorySize) + Number(magic) + "free";
}

class ResourceTest : public testing::Test {
protected:
    ~ResourceTest() override { Resource::Shutdown(); }
};

} // namespace

TEST_F(ResourceTest, GivesBackEveryFileOfAPackedFolder) {
    const TemporaryFolder folder;
    for (const char* path : {"a/Texts", "b/Texts", "b/Fonts/deep"})
        std::filesystem::create_directories(folder / path);
    // The length is given because the content has zero bytes, at which a plain literal would stop.
    const std::string binary("\0\xFF\r\n\0", 5);
    folder.Write("a/Texts/Letter.txt", "a letter");
    folder.Write("a/Texts/Empty", "");
    folder.Write("b/Fonts/deep/Face.ttf", binary);
    // Paths are relative to each folder, so both Texts folders merge into one.
    const std::string pack = MakePack({folder / "a", folder / "b"});
    ASSERT_TRUE(Resource::Initialize(AsBytes(pack)));

    EXPECT_EQ(Content(Resource::Find("Texts/Letter.txt")), "a letter");
    EXPECT_EQ(Content(Resource::Find("Texts/Empty")), "");
    EXPECT_EQ(Content(Resource::Find("Fonts/deep/Face.ttf")), binary);
    // Content starts at a multiple of 16 from the start of the pack.
    EXPECT_EQ((Resource::Find("Texts/Letter.txt")->data - AsBytes(pack).data()) % 16, 0);
    EXPECT_EQ(Resource::Find("texts/letter.txt"), nullptr);

    // Now both folders hold Texts/Letter.txt, and packing refuses the duplicate.
    folder.Write("b/Texts/Letter.txt", "another letter");
    EXPECT_THROW(MakePack({folder / "a", folder / "b"}), std::runtime_error);
}

TEST_F(ResourceTest, RefusesADamagedPack) {
    // An entry is a name with its zero, then offset and size: 2 + 4 + 4 = 10 bytes. This one
    // covers the "ab" in front.
    const std::string item = std::string("x\0", 2) + Number(0) + Number(2);
    // With this entry the pack has 2 + 10 + 12 = 24 bytes. A directory of 13 would begin before
    // the pack, as 12 bytes precede the trailer. One of 8 starts at the offset's bytes, takes the
    // first zero for an empty name and has 7 bytes left for two numbers. A size of 25 exceeds the
    // pack, and 4 + 0xFFFFFFFD wraps around to 1, which a plain sum would take for valid.
    const struct {
        const char* what;
        std::string pack;
        bool good;
    } cases[] = {
        {"a whole pack", HandMadePack(item, 10), true},
        {"nothing but a trailer", HandMadePack("", 0).substr(2), true},
        {"too short", HandMadePack("", 0).substr(3), false},
        {"wrong magic", HandMadePack(item, 10, 0x1CEDB10C), false},
        {"directory before the pack", HandMadePack(item, 13), false},
        {"cut entry", HandMadePack(item, 8), false},
        {"name without an end", HandMadePack("xxxxxxxxxx", 10), false},
        {"item behind the pack", HandMadePack(std::string("x\0", 2) + Number(0) + Number(25), 10), false},
        {"item that wraps around", HandMadePack(std::string("x\0", 2) + Number(4) + Number(~2u), 10), false},
    };
    for (const auto& test : cases) {
        EXPECT_EQ(Resource::Initialize(AsBytes(test.pack)), test.good) << test.what;
        Resource::Shutdown();
    }
    const std::string twice = HandMadePack(item + item, 20);
    // The death happens in a child process, so this one keeps no half-loaded pack.
    EXPECT_DEATH(Resource::Initialize(AsBytes(twice)), R"(map.count\(nameString\) == 0)");
}

TEST_F(ResourceTest, ThePackOfTheProgramHoldsTheFonts) {
    ASSERT_TRUE(Resource::Initialize(Assets::Pack()));
    std::ifstream file("/usr/share/fonts/truetype/noto/NotoSans-Regular.ttf", std::ios::binary);
    const std::string font(std::istreambuf_iterator<char>(file), {});
    // Comparing inside EXPECT_TRUE keeps a failure from printing two whole fonts.
    EXPECT_TRUE(Content(Resource::Find("Fonts/NotoSans-Regular.ttf")) == font);
    EXPECT_DEATH(Resource::Initialize(Assets::Pack()), "!rawResources");
}
