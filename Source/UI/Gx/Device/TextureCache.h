#pragma once

#include "Core/Clock.h"
#include "Core/Imaging/Image.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/Renderer.h"

#include <cstdint>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>

namespace UI::Gx {

/// A texture of a picture as the cache last saw it. None where it can't be made.
struct TextureCacheEntry {
    Ref<TextureHandle> texture;
    std::optional<uint32_t> version;
};

/// The colour of pixels that are wholly transparent. Smoothing mixes it into the rim of what is seen, so they
/// get that of their neighbours. Where nobody asks for alpha, they show what the picture has there.
enum class ClearPixels : uint8_t { Filled, Kept };

/// Makes textures of pictures, each picture once, and again when it has changed.
///
/// Names are for whoever debugs; without one, a texture has that of the cache. Textures may be made on any
/// thread, one at a time.
class TextureCache {
public:
    using Image = Core::Imaging::Image;
    /// Holds a shared texture. When the last one goes, the texture does, too.
    using Entry = std::shared_ptr<TextureCacheEntry>;

    /// Texels from elsewhere, rows without gaps.
    struct Picture {
        Core::Types::Uuid id = {};
        uint32_t version = 0;
        uint32_t width = 0;
        uint32_t height = 0;
        std::span<const uint8_t> texels;
        TextureFormat format = TextureFormat::Bgra8Srgb;
        bool mipmaps = true;
    };

    explicit TextureCache(Renderer& renderer, std::string_view name = "Texture cache data")
        : renderer_(renderer), name_(name) {}

    // Textures that the cache holds until nobody has asked for them for 20 seconds.

    /// In the format of the image.
    Ref<TextureHandle> CreateTextureFromImageData(RenderCommandEncoder& encoder, const Image& image,
                                                  bool mipmaps, std::string_view name = {});
    Ref<TextureHandle> GetImageTexture(RenderCommandEncoder& encoder, const Picture& picture,
                                       std::string_view name = {});
    /// Of a video: its identity, and the number and the picture of the current frame. The size may change.
    Ref<TextureHandle> GetStreamingImageTexture(RenderCommandEncoder& encoder, const Core::Types::Uuid& id,
                                                uint32_t version, const Image& image,
                                                std::string_view name = {});
    /// Drops one of those that are too old, so that no frame has to drop many. Owners call it once a frame.
    void EvictIdle(uint32_t now = Core::GetMilliseconds());
    void Clear() { textures_.clear(); }

    // Textures that live as long as somebody holds them. The cache only knows them.

    /// None when nobody holds it.
    Entry Find(const Core::Types::Uuid& id, TextureFormat format, ClearPixels clear = ClearPixels::Filled);
    /// Half floats stay what they are, whatever the format.
    Entry CreateTextureFromImage(RenderCommandEncoder& encoder, const Image& image, TextureFormat format,
                                 std::string_view name = {}, ClearPixels clear = ClearPixels::Filled);
    Entry GetOrCreateTexture(RenderCommandEncoder& encoder, const Picture& picture,
                             std::string_view name = {});
    Entry GetOrCreateStreamingTexture(RenderCommandEncoder& encoder, const Core::Types::Uuid& id,
                                      uint32_t version, const Image& image, bool mipmaps,
                                      std::string_view name = {});

    /// One that the cache doesn't know. Pictures that are too large for the device are scaled down.
    Ref<TextureHandle> CreateTexture(RenderCommandEncoder& encoder, const Picture& picture,
                                     std::string_view name = {});

private:
    struct Key {
        Core::Types::Uuid id;
        TextureFormat format;
        ClearPixels clear = ClearPixels::Filled;

        friend auto operator<=>(const Key&, const Key&) = default;
    };

    struct TimedEntry : TextureCacheEntry {
        uint32_t lastUse = 0; ///< milliseconds of the program's clock
    };

    TimedEntry& Use(const Key& key);
    Entry Share(const Key& key);
    void Renew(RenderCommandEncoder& encoder, TextureCacheEntry& entry, const Picture& picture,
               std::string_view name);
    void Renew(RenderCommandEncoder& encoder, TextureCacheEntry& entry, uint32_t version, const Image& image,
               TextureFormat format, bool mipmaps, std::string_view name,
               ClearPixels clear = ClearPixels::Filled);

    Renderer& renderer_;
    const std::string name_;
    std::map<Key, TimedEntry> textures_;
    std::map<Key, std::weak_ptr<TextureCacheEntry>> shared_;
};

} // namespace UI::Gx
