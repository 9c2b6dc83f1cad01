/*
 * Checks how a TextureGenerator turns the levels of a DMX universe into pixels, for a matrix,
 * whose cells are blocks of 2 by 2 pixels, and for a star cloth, whose lit LEDs show up as single
 * white pixels. The test class holds a project with one universe; Add patches a generator to it,
 * SetLevels changes the levels, and GetImage then shows the result without any call in between.
 * The last tests cover notices to the universes and the reading of patches from old blocks.
 */
#include "Model/Base/Resources/TextureGenerator.h"

#include "MakeBlock.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"

#include <gtest/gtest.h>

#include <numeric>

namespace Model::Base {
namespace {

using Core::Imaging::Image;
using Core::Types::Uuid;
using Kind = TextureGenerator::Kind;
using PatchMode = TextureGenerator::PatchMode;

// Pixels are 0xAARRGGBB, so black still has full alpha and can serve as the base to which colours
// are added.
constexpr uint32_t Black = 0xFF000000;
constexpr uint32_t White = 0xFFFFFFFF;

class TextureGeneratorTest : public testing::Test {
protected:
    // The project owns the generator, so the reference holds until the generator is removed.
    // Channels count from 0. No undo step is made, which leaves the history to the steps of the
    // test itself.
    TextureGenerator& Add(Kind kind, uint16_t channel = 0) {
        auto generator = std::make_unique<TextureGenerator>(project.get(), kind);
        generator->patch.channel.Store(channel);
        generator->patch.universe.Set(&universe, false);
        return *project->textureGenerators.AppendWithoutUndo(std::move(generator));
    }
    /// From the channel on; all others become 0.
    void SetLevels(size_t channel, std::initializer_list<uint8_t> values) {
        // Starting from zeros is what clears the other channels. The values must fit: channel plus
        // their number may not exceed 512, as the copy doesn't check it.
        DmxUniverse::Levels levels{};
        std::ranges::copy(values, levels.begin() + channel);
        universe.SetLevels(levels, std::bitset<512>().set());
    }

    // Must be declared before the universe, which is created in this project and owned by it.
    const std::unique_ptr<Project> project = Project::Create();
    DmxUniverse& universe =
        *project->universes.AppendWithoutUndo(std::make_unique<DmxUniverse>(project.get()));
};

// Rows follow one another without gaps: in a matrix 6 pixels wide, (2, 1) is index 1 * 6 + 2 = 8.
// The generator must have an image and the place must lie inside it, as neither is checked.
uint32_t GetPixel(const TextureGenerator& generator, uint32_t x, uint32_t y) {
    const Image& image = *generator.GetImage();
    return image.GetPixels()[y * image.GetWidth() + x];
}

TEST_F(TextureGeneratorTest, AMatrixPaintsItsLevels) {
    TextureGenerator& matrix = Add(Kind::Matrix, 10);
    // Three cells of three channels: (128, 0, 0), (0, 255, 0) and (0, 0, 1). The tenth value lies
    // behind the last cell.
    SetLevels(10, {128, 0, 0, 0, 255, 0, 0, 0, 1, 255});
    const Image& image = *matrix.GetImage();
    ASSERT_EQ(image.GetWidth(), 6);
    ASSERT_EQ(image.GetHeight(), 2);
    constexpr uint32_t Expected[] = {0xFFBC0000, 0xFF00FF00, 0xFF00000D}; // 128 of 255 is 188 in sRGB.
    for (uint32_t x = 0; x < 6; ++x) {
        EXPECT_EQ(GetPixel(matrix, x, 0), Expected[x / 2]);
        EXPECT_EQ(GetPixel(matrix, x, 1), Expected[x / 2]);
    }
    // Equal levels paint nothing.
    const uint32_t changes = image.GetChangeCounter();
    // Only the tenth value differs, which no cell uses, so the image must stay untouched. The next
    // call raises the blue of the last cell from 1 to 2 and has to repaint.
    SetLevels(10, {128, 0, 0, 0, 255, 0, 0, 0, 1, 254});
    EXPECT_EQ(image.GetChangeCounter(), changes);
    SetLevels(10, {128, 0, 0, 0, 255, 0, 0, 0, 2});
    EXPECT_GT(image.GetChangeCounter(), changes);
}

TEST_F(TextureGeneratorTest, MixesWhatTheChannelsOfACellGive) {
    // The levels are 200, 100, 50, 128 and 60 in each mode, only their roles change. White and
    // colour are halved before they are added: Wrgb gives red 200 / 2 + 100 / 2 = 150. Intensity
    // scales by 256: Irgb gives red 100 * 200 / 256 = 78, rounded down.
    const struct {
        PatchMode mode;
        std::vector<uint8_t> light; ///< Red, green, blue, before sRGB.
    } cases[] = {
        {PatchMode::Dimmer, {200, 200, 200}},
        {PatchMode::Rgb, {200, 100, 50}},
        {PatchMode::Wrgb, {100 + 50, 100 + 25, 100 + 64}},
        {PatchMode::Rgbw, {64 + 100, 64 + 50, 64 + 25}},
        {PatchMode::Irgb, {78, 39, 100}},
        {PatchMode::Irgbw, {(30 + 50) * 200 / 256, (30 + 25) * 200 / 256, (30 + 64) * 200 / 256}},
    };
    TextureGenerator& matrix = Add(Kind::Matrix);
    SetLevels(0, {200, 100, 50, 128, 60});
    for (const auto& [mode, light] : cases) {
        SCOPED_TRACE(static_cast<uint32_t>(mode));
        matrix.patchMode.Set(mode, true);
        // Does the conversion on its own for one colour part: scaled to 0..1, made sRGB, and
        // rounded to the nearest of 255 steps.
        const auto encode = [](uint8_t level) {
            const float value = static_cast<float>(level) / 255;
            return static_cast<uint32_t>(Core::Types::ConvertLinearToSrgb({value, 0, 0}).x * 255 + 0.5f);
        };
        EXPECT_EQ(GetPixel(matrix, 0, 0),
                  Black | encode(light[0]) << 16 | encode(light[1]) << 8 | encode(light[2]));
    }
    // The loop has left the matrix in Irgbw mode: 3 cells of 5 channels. Channel 5 is thus the
    // first of the second cell and channel 14 the last of the third.
    EXPECT_EQ(matrix.GetChannelCount(), 15);
    const std::vector<UniversePatchable::Channel> channels = matrix.GetChannels();
    EXPECT_EQ(channels[5].name, U"Intensity 2");
    EXPECT_EQ(channels[14].name, U"White 3");
    EXPECT_EQ(channels[14].feature, 3);
    EXPECT_EQ(matrix.GetModeIdentifier(), Uuid("b688d275-8be2-4737-8909-0f2f2c0344ee"));
}

TEST_F(TextureGeneratorTest, ReadsNoFurtherThanTheUniverse) {
    DmxUniverse::Levels full;
    full.fill(255);
    universe.SetLevels(full, std::bitset<512>().set());
    // Cell 0 takes channels 505 to 507 and cell 1 takes 508 to 510. Cell 2 finds only channel 511,
    // its red, and the rest counts as 0.
    TextureGenerator& late = Add(Kind::Matrix, 505);
    EXPECT_EQ(GetPixel(late, 2, 0), White);
    EXPECT_EQ(GetPixel(late, 4, 0), 0xFFFF0000);

    // 200 cells would need 600 channels, but the count stops at 512. Cell 169 uses 507 to 509 and
    // is the last one lit; cell 170 would need 510 to 512 and stays black altogether. With 20
    // columns, cell 169 is in column 9 of row 8, at pixel (18, 16).
    TextureGenerator& large = Add(Kind::Matrix);
    large.columns.Set(20, false);
    large.rows.Set(10, false);
    EXPECT_EQ(large.GetChannelCount(), 512);
    EXPECT_EQ(GetPixel(large, 2 * (169 % 20), 2 * (169 / 20)), White);
    EXPECT_EQ(GetPixel(large, 2 * (170 % 20), 2 * (170 / 20)), Black);

    // A patch that starts far behind the universe still gives an image, but a black one.
    EXPECT_EQ(GetPixel(Add(Kind::Matrix, 0xFFFF), 0, 0), Black);
}

TEST_F(TextureGeneratorTest, AStarClothKeepsItsLedsInPlace) {
    SetLevels(0, {255});
    TextureGenerator& cloth = Add(Kind::StarCloth);
    ASSERT_EQ(cloth.GetImage()->GetWidth(), 524);
    ASSERT_EQ(cloth.GetImage()->GetHeight(), 785);
    // Also makes sure that no pixel has a colour other than black or white, so counting the white
    // ones misses no half-lit LED.
    const auto countLit = [&] {
        const std::span<const uint32_t> pixels = std::as_const(*cloth.GetImage()).GetPixels();
        EXPECT_EQ(std::ranges::count(pixels, Black) + std::ranges::count(pixels, White), pixels.size());
        return std::ranges::count(pixels, White);
    };
    EXPECT_EQ(countLit(), 144);
    // The LEDs in their order. A higher count adds the next place and must not move the earlier
    // ones, which is why each count checks all places up to it.
    constexpr uint32_t Places[][2] = {{150, 64}, {452, 624}, {242, 684}, {251, 284}};
    for (int32_t count = 1; count <= 4; ++count) {
        cloth.ledCount.Set(count, false);
        EXPECT_EQ(countLit(), count);
        for (int32_t i = 0; i < count; ++i)
            EXPECT_EQ(GetPixel(cloth, Places[i][0], Places[i][1]), White);
    }
    SetLevels(0, {0});
    EXPECT_EQ(countLit(), 0);
    SetLevels(0, {255});
    EXPECT_EQ(countLit(), 4);
    // The second cell reads channel 1, which is 0, so the second and fourth LED go dark.
    cloth.cellCount.Set(2, false); // Only every other one now.
    EXPECT_EQ(countLit(), 2);
    EXPECT_EQ(GetPixel(cloth, 452, 624), Black);
}

TEST_F(TextureGeneratorTest, WithstandsSizesThatMakeNoPicture) {
    TextureGenerator& cloth = Add(Kind::StarCloth);
    SetLevels(0, {255});
    // Without cells there is still a picture of the cloth, only no channels and no light.
    for (const int32_t cells : {0, -1}) {
        cloth.cellCount.Set(cells, false);
        EXPECT_EQ(GetPixel(cloth, 150, 64), Black);
        EXPECT_EQ(cloth.GetChannelCount(), 0);
    }
    for (const int32_t diameter : {0, -6, 0x7FFFFFFF}) {
        cloth.ledDiameter.Set(diameter, false);
        EXPECT_FALSE(cloth.GetImage());
    }
    // A usable diameter brings the picture back, so a bad value does no lasting harm.
    cloth.ledDiameter.Set(6, false);
    EXPECT_TRUE(cloth.GetImage());
    cloth.width.Set(std::numeric_limits<float>::quiet_NaN(), false);
    EXPECT_FALSE(cloth.GetImage());

    TextureGenerator& matrix = Add(Kind::Matrix);
    // The limit is 16384 pixels a side: 8192 columns of 2 pixels just fit, 8193 don't. 65536 *
    // 65536 would wrap to 0 in 32 bits, and -1 * -1 is a harmless looking 1, so the product alone
    // can't decide.
    const struct {
        int32_t columns;
        int32_t rows;
        bool hasImage;
    } cases[] = {{8192, 1, true}, {8193, 1, false}, {65536, 65536, false}, {0, 1, false}, {-1, -1, false}};
    for (const auto& [columns, rows, hasImage] : cases) {
        matrix.columns.Set(columns, false);
        matrix.rows.Set(rows, false);
        EXPECT_EQ(!!matrix.GetImage(), hasImage) << columns;
    }
    matrix.patchMode.Set(PatchMode(6), false);
    EXPECT_EQ(matrix.GetChannelCount(), 0);
}

TEST_F(TextureGeneratorTest, UniversesHearWhatIsPatchedToThem) {
    // Refers to a universe and so hears of its changes; only notices about its patch users are
    // counted.
    struct Watcher : DocumentNode {
        explicit Watcher(Project* project, DmxUniverse& universe) : DocumentNode(project, 0x7D0000) {
            target.Set(&universe, false);
        }
        void ReferencedItemPropertyChanged(DocumentNode&, uint32_t propertyId, ChangeFlags) override {
            count += propertyId == DmxUniverse::PatchUsersChanged;
        }
        DocumentNodeReferenceProperty<DmxUniverse> target{this, 0x7D0001};
        int count = 0;
    };
    DmxUniverse& other = *project->universes.Append(std::make_unique<DmxUniverse>(project.get()));
    Watcher watcher(project.get(), universe);
    Watcher otherWatcher(project.get(), other);
    TextureGenerator& matrix = Add(Kind::Matrix);
    EXPECT_EQ(watcher.count, 1);
    // A move between universes has to reach both, the one left and the one joined.
    matrix.patch.universe.Set(&other, true);
    EXPECT_EQ(watcher.count, 2);
    EXPECT_EQ(otherWatcher.count, 1);
    project->textureGenerators.RemoveAt(0);
    EXPECT_EQ(otherWatcher.count, 2);
    // Undo puts the generator back together with its patch, which is news for the universe once
    // more.
    project->GetUndo().Undo();
    EXPECT_EQ(otherWatcher.count, 3);
}

// A patch has two old forms: a block of its own, or fields with longer names in the block of its
// owner. The channels 24 and 25 differ to show which form was read.
TEST_F(TextureGeneratorTest, PatchesOfOldProjectsAreFound) {
    BlockTreeWriter own("Patch");
    own.Add<uint16_t>("Channel", 24);
    own.Add("Universe", universe.GetIdentity().bytes.data(), 16);
    BlockTreeWriter owner("Camera");
    owner.Add<uint16_t>("DMXPatchChannel", 25);
    owner.Add("DMXPatchUniverse", universe.GetIdentity().bytes.data(), 16);
    TextureGenerator generator(project.get(), Kind::Matrix);
    UniversePatchProperty& patch = generator.patch;
    ProjectDeserializationContext context;
    EXPECT_TRUE(patch.ReadFromBlock(context, *MakeBlock(own)));
    EXPECT_EQ(patch.channel.Get(), 24);
    EXPECT_EQ(patch.universe.Get(), &universe);
    patch.ReadFromOwnerBlock(context, *MakeBlock(owner));
    EXPECT_EQ(patch.channel.Get(), 25);
    // Blocks of other objects change nothing.
    patch.ReadFromOwnerBlock(context, *MakeBlock(own));
    EXPECT_EQ(patch.channel.Get(), 25);
    EXPECT_EQ(patch.universe.Get(), &universe);

    BlockTreeWriter tree("DMXUniverse");
    tree.AddText("Name", U"Front");
    tree.Add<uint32_t>("PatchBase", 2);
    tree.AddText("EDCUniverseRecreationData", U"ArtNet/1");
    // The first level is 7 and all others are 0.
    const DmxUniverse::Levels levels{7};
    tree.Add("LiveLevels", levels.data(), levels.size());
    const auto read = DmxUniverse::DeserializeBlockTree(context, *MakeBlock(tree), project.get());
    ASSERT_TRUE(read);
    EXPECT_EQ(read->name.Get(), U"Front");
    EXPECT_EQ(read->patchStyle.Get(), DmxUniverse::PatchStyle::Contiguous);
    EXPECT_EQ(read->externalUniverseKey, U"ArtNet/1");
    EXPECT_EQ(read->GetOutput(), levels);
}

} // namespace
} // namespace Model::Base
