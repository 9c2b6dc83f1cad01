/*
 * Checks when the texture cache shares, renews, drops or scales textures, by reading them back and
 * by counting references. Ask records a request in a command buffer of its own and commits it, so
 * that the upload has been handed over before a test reads texels. Textures made from image data
 * stay in the cache until EvictIdle drops them, whereas shared entries last only as long as
 * somebody holds them.
 */
#include "UI/Gx/Device/TextureCache.h"

#include "UI/Gx/ProductFixture.h"

#include <numeric>

using namespace UI::Gx;
using Core::Imaging::Alpha;
using Core::Imaging::Image;
using Core::Imaging::PixelFormat;
using Core::Types::Uuid;

namespace {

class GxTextureCache : public ProductFixture {
protected:
    /// Each pixel is its number.
    static Ref<Image> MakeImage(uint32_t width, uint32_t height, uint32_t first = 0) {
        const auto image = Image::Create(Uuid::Create(), width, height, Alpha::Opaque, PixelFormat::Bgra8);
        std::iota(image->GetPixels().begin(), image->GetPixels().end(), 0xFF000000 + first);
        return image;
    }

    /// Asks for a texture in a frame of its own.
    template <typename Function>
    auto Ask(Function ask) {
        CommandBuffer& buffer = renderer->AcquireCommandBuffer();
        RenderCommandEncoder encoder(buffer, {});
        const auto answer = ask(encoder);
        buffer.Commit();
        return answer;
    }
    Ref<TextureHandle> Get(const Ref<Image>& image) {
        return Ask([&](auto& encoder) { return cache->CreateTextureFromImageData(encoder, *image, true); });
    }

    void ExpectPicture(const Ref<TextureHandle>& texture, const Ref<Image>& image) {
        // A failed assertion leaves only this helper; the test that called it goes on.
        ASSERT_TRUE(texture);
        EXPECT_EQ(texture->GetDescriptor().width, image->GetWidth());
        EXPECT_EQ(texture->GetDescriptor().height, image->GetHeight());
        EXPECT_TRUE(std::ranges::equal(Read<uint32_t>(texture), image->GetPixels()));
    }

    // Made after the base class, whose renderer it needs, and destroyed before the members of that
    // class.
    const std::unique_ptr<TextureCache> cache = std::make_unique<TextureCache>(*renderer);
};

} // namespace

// The sixth pixel starts as 0xFF000005. The cache goes by MarkChanged and not by the contents, so
// the white pixel arrives only after that call, and the old handle then shows it.
TEST_F(GxTextureCache, FollowsItsPictures) {
    const auto image = MakeImage(16, 8);
    const auto texture = Get(image);
    ExpectPicture(texture, image);
    image->GetPixels()[5] = 0xFFFFFFFF;
    EXPECT_NE(Read<uint32_t>(Get(image))[5], 0xFFFFFFFF) << "nobody said that it has changed";
    image->MarkChanged();
    EXPECT_EQ(Get(image), texture) << "written into the same texture";
    ExpectPicture(texture, image);
}

// 64 by 64 and 128 by 32 both have 4096 pixels, so a comparison of pixel counts alone would miss
// the new size. The third frame keeps the size and changes the contents, as its numbers start one
// higher.
TEST_F(GxTextureCache, ShowsVideosThatChangeTheirSize) {
    const Uuid video = Uuid::Create();
    TextureCache::Entry shared;
    uint32_t frame = 0;
    for (const auto& [width, height] : {std::pair{64, 64}, {128, 32}, {128, 32}}) {
        const auto image = MakeImage(width, height, ++frame);
        ExpectPicture(Ask([&](auto& encoder) {
                          return cache->GetStreamingImageTexture(encoder, video, frame, *image);
                      }),
                      image);
        shared = Ask([&](auto& encoder) {
            return cache->GetOrCreateStreamingTexture(encoder, video, frame, *image, true);
        });
        ExpectPicture(shared->texture, image);
    }
}

// A count of 1 means that only the test still holds the texture. Both are idle after 30 seconds,
// but each call drops just one.
TEST_F(GxTextureCache, DropsOneIdleTextureInAFrame) {
    const auto first = Get(MakeImage(1, 1));
    const auto second = Get(MakeImage(1, 1));
    const auto countDropped = [&] {
        return (first->GetReferenceCount() == 1) + (second->GetReferenceCount() == 1);
    };
    const uint32_t now = Core::GetMilliseconds();
    cache->EvictIdle(now + 19'000);
    EXPECT_EQ(countDropped(), 0);
    cache->EvictIdle(now + 30'000);
    EXPECT_EQ(countDropped(), 1);
    cache->EvictIdle(now + 30'000);
    EXPECT_EQ(countDropped(), 2);
}

TEST_F(GxTextureCache, SharesTexturesWhileSomebodyHoldsThem) {
    const auto image = MakeImage(4, 4);
    const auto get = [&](auto& encoder) {
        return cache->CreateTextureFromImage(encoder, *image, TextureFormat::Bgra8);
    };
    EXPECT_FALSE(cache->Find(image->GetId(), TextureFormat::Bgra8));
    auto first = Ask(get);
    auto second = cache->Find(image->GetId(), TextureFormat::Bgra8);
    EXPECT_EQ(first, second);
    EXPECT_EQ(first->texture->GetDescriptor().format, TextureFormat::Bgra8);
    EXPECT_FALSE(cache->Find(image->GetId(), TextureFormat::Bgra8Srgb)) << "another format, another texture";
    first = nullptr;
    // Holding the texture alone doesn't keep the entry: once second is gone, Find fails although
    // the texture still exists.
    const Ref<TextureHandle> texture = second->texture;
    EXPECT_EQ(Ask(get)->texture, texture);
    second = nullptr;
    EXPECT_EQ(texture->GetReferenceCount(), 1);
    EXPECT_FALSE(cache->Find(image->GetId(), TextureFormat::Bgra8));
}

TEST_F(GxTextureCache, FillsClearPixelsOnlyForThoseWhoSmoothThem) {
    const auto image = Image::Create(Uuid::Create(), 2, 1, Alpha::Present, PixelFormat::Bgra8);
    image->GetPixels()[0] = 0x0000FF00;
    image->GetPixels()[1] = 0xFFFF0000;
    // Keeps the first entry alive in the second round, so Find has to tell the two apart by their
    // clear pixels.
    std::vector<TextureCache::Entry> held;
    for (const auto& [clear, color] :
         {std::pair(ClearPixels::Filled, 0x00FF0000u), {ClearPixels::Kept, 0x0000FF00u}}) {
        held.push_back(Ask([&](auto& encoder) {
            return cache->CreateTextureFromImage(encoder, *image, TextureFormat::Bgra8, {}, clear);
        }));
        EXPECT_EQ(Read<uint32_t>(held.back()->texture)[0], color);
        EXPECT_EQ(cache->Find(image->GetId(), TextureFormat::Bgra8, clear), held.back());
    }
}

// 16500 by 2 shrinks to 16384 wide, and the height of 2 * 16384 / 16500 = 1.98 becomes 1. The
// 132000 bytes are exactly enough for R32F at 4 bytes a texel, but Rgba32F would need 528000.
TEST_F(GxTextureCache, ScalesWhatIsTooLarge) {
    const std::vector<uint8_t> texels(16500 * 8, 100);
    const auto create = [&](TextureFormat format, uint32_t width) {
        return Ask([&](auto& encoder) {
            return cache->CreateTexture(encoder,
                                        {.width = width, .height = 2, .texels = texels, .format = format});
        });
    };
    const auto scaled = create(TextureFormat::R8, 16500);
    ASSERT_TRUE(scaled);
    EXPECT_EQ(scaled->GetDescriptor().width, 16384);
    EXPECT_EQ(scaled->GetDescriptor().height, 1);
    EXPECT_EQ(Read<uint8_t>(scaled)[9000], 100);
    EXPECT_FALSE(create(TextureFormat::R32F, 16500)) << "can't be scaled";
    EXPECT_FALSE(create(TextureFormat::Rgba32F, 16500)) << "not as many texels as announced";
}
