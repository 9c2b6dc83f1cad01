/*
 * Turns images and raw pictures into textures and makes them again only when their version
 * changes. There are two stores with the same way of renewal. textures_ keeps its entries itself
 * and drops them through EvictIdle once they go unused, while shared_ only watches entries that
 * live as long as a caller holds them. Both look up an entry by key and pass it to Renew, which
 * updates the texture in place or goes through CreateTexture.
 */
#include "UI/Gx/Device/TextureCache.h"

#include "Core/Imaging/Resample.h"
#include "Core/Imaging/TransparentPixels.h"
#include "Core/Windows/Direct3D11/Adapter.h"

#include <algorithm>
#include <vector>

namespace UI::Gx {

using Core::Imaging::PixelFormat;

namespace {

// In milliseconds, as lastUse is.
constexpr uint32_t IdleTime = 20000;

// Half-float images can't be stored in an 8-bit format, so they override the one that is asked
// for.
TextureFormat GetFormat(const Core::Imaging::Image& image, TextureFormat format = TextureFormat::Bgra8Srgb) {
    return image.GetFormat() == PixelFormat::RgbaHalf ? TextureFormat::Rgba16F : format;
}

// False without a texture, so a new entry is never updated in place.
bool HasSize(const Ref<TextureHandle>& texture, const Core::Imaging::Image& image) {
    return texture && texture->GetDescriptor().width == image.GetWidth() &&
           texture->GetDescriptor().height == image.GetHeight();
}

/// False for a format that can't be scaled.
bool Scale(const TextureCache::Picture& picture, uint32_t width, uint32_t height,
           std::vector<uint32_t>& texels) {
    auto* const bytes = reinterpret_cast<uint8_t*>(texels.data());
    switch (picture.format) {
    case TextureFormat::Bgra8Srgb:
        // Colours in sRGB have a resampler of their own; the formats below go through the one that
        // works channel by channel.
        Core::Imaging::ResampleBgra(reinterpret_cast<const uint32_t*>(picture.texels.data()), picture.width,
                                    picture.height, texels.data(), width, height);
        return true;
    case TextureFormat::Rgba8:
    case TextureFormat::Bgra8:
    case TextureFormat::R8:
        // These formats have one byte per channel, so the texel size is also the number of
        // channels: 1 for R8 and 4 for the others.
        Core::Imaging::ResampleChannels(picture.texels.data(), picture.width, picture.height, bytes, width,
                                        height, GetTexelSize(picture.format));
        return true;
    default:
        return false;
    }
}

} // namespace

// Returns null for a picture without a size, with too few bytes, or too large in a format that
// Scale doesn't know, such as Rgba16F.
Ref<TextureHandle> TextureCache::CreateTexture(RenderCommandEncoder& encoder, const Picture& picture,
                                               std::string_view name) {
    // 64 bits, so that the products of a side and the limit below can't overflow.
    const uint64_t limit = renderer_.GetAdapter().maxTextureSize;
    const uint64_t side = std::max(picture.width, picture.height);
    const size_t texelSize = GetTexelSize(picture.format);
    // A picture of 100 x 50 in a format of 4 bytes needs 20000 bytes; having more is allowed.
    if (side == 0 || picture.texels.size() < texelSize * picture.width * picture.height)
        return nullptr;
    TextureDescriptor descriptor{.format = picture.format,
                                 .width = picture.width,
                                 .height = picture.height,
                                 .name = std::string(name.empty() ? name_ : name)};
    // Only level 0 comes from the picture. The encoder fills the others once the texture is there.
    if (picture.mipmaps) {
        descriptor.flags |= TextureFlags::GeneratedMipmaps;
        descriptor.levels = 0;
    }
    std::span<const uint8_t> texels = picture.texels;
    std::vector<uint32_t> scaled;
    if (side > limit) {
        // Shrinks both sides by the same factor. With a limit of 16384, 40000 x 10000 becomes
        // 16384 x 4096. The minimum of 1 is for thin pictures: 40000 x 1 would otherwise get a
        // height of 0.
        descriptor.width = std::max(static_cast<uint32_t>(picture.width * limit / side), 1U);
        descriptor.height = std::max(static_cast<uint32_t>(picture.height * limit / side), 1U);
        const size_t size = texelSize * descriptor.width * descriptor.height;
        // Rounds up to whole 32-bit words, which the sRGB resampler writes: 5 bytes need 2 words.
        // The span below leaves out the padding again.
        scaled.resize((size + 3) / 4);
        if (!Scale(picture, descriptor.width, descriptor.height, scaled))
            return nullptr;
        texels = {reinterpret_cast<const uint8_t*>(scaled.data()), size};
    }
    Ref<TextureHandle> texture = renderer_.CreateTexture(descriptor, texels);
    if (picture.mipmaps)
        encoder.GenerateMipmaps(texture, 0);
    return texture;
}

void TextureCache::Renew(RenderCommandEncoder& encoder, TextureCacheEntry& entry, const Picture& picture,
                         std::string_view name) {
    if (entry.version == picture.version)
        return;
    // Set before the texture is made, so a picture that fails isn't tried again until its version
    // changes.
    entry.version = picture.version;
    entry.texture = CreateTexture(encoder, picture, name);
}

/// Video frames, and pages that glyphs are added to, go into the texture that is there.
void TextureCache::Renew(RenderCommandEncoder& encoder, TextureCacheEntry& entry, uint32_t version,
                         const Image& image, TextureFormat format, bool mipmaps, std::string_view name,
                         ClearPixels clear) {
    if (entry.version == version)
        return;
    entry.version = version;
    // Filling applies to what is uploaded. Size, format and version still come from the image
    // itself.
    const Ref<const Image> filled =
        clear == ClearPixels::Filled ? Core::Imaging::FillTransparentPixels(&image) : &image;
    // The handle stays the same here, so those who hold it see the new texels. Another size or
    // pixel format gets a new texture, and holders must fetch it from the entry.
    if (image.GetFormat() == PixelFormat::Bgra8 && HasSize(entry.texture, image)) {
        encoder.SetTextureData(entry.texture, filled);
        return;
    }
    entry.texture = CreateTexture(encoder,
                                  {.width = image.GetWidth(),
                                   .height = image.GetHeight(),
                                   .texels = filled->GetBytes(),
                                   .format = GetFormat(image, format),
                                   .mipmaps = mipmaps},
                                  name);
}

// Adds an empty entry for a new key. Each request renews the time, even when the texture itself is
// up to date, and that is what keeps it from EvictIdle.
TextureCache::TimedEntry& TextureCache::Use(const Key& key) {
    TimedEntry& entry = textures_[key];
    entry.lastUse = Core::GetMilliseconds();
    return entry;
}

Ref<TextureHandle> TextureCache::CreateTextureFromImageData(RenderCommandEncoder& encoder, const Image& image,
                                                            bool mipmaps, std::string_view name) {
    TimedEntry& entry = Use({image.GetId(), GetFormat(image)});
    // Whether there are mipmaps isn't part of the key: with an unchanged image, the texture that
    // an earlier call made is returned as it is.
    Renew(encoder, entry, image.GetChangeCounter(), image, GetFormat(image), mipmaps, name);
    return entry.texture;
}

Ref<TextureHandle> TextureCache::GetImageTexture(RenderCommandEncoder& encoder, const Picture& picture,
                                                 std::string_view name) {
    TimedEntry& entry = Use({picture.id, picture.format});
    Renew(encoder, entry, picture, name);
    return entry.texture;
}

Ref<TextureHandle> TextureCache::GetStreamingImageTexture(RenderCommandEncoder& encoder,
                                                          const Core::Types::Uuid& id, uint32_t version,
                                                          const Image& image, std::string_view name) {
    // The key names one format even if the frames are half-float, so a stream keeps its entry when
    // the pixel format changes. Renew picks the real format.
    TimedEntry& entry = Use({id, TextureFormat::Bgra8Srgb});
    Renew(encoder, entry, version, image, TextureFormat::Bgra8Srgb, true, name);
    return entry.texture;
}

// Drops one entry at most, so it has to be called regularly to clear many. An entry unused for
// exactly 20000 ms still stays. The time passed in must come from the same clock as lastUse.
void TextureCache::EvictIdle(uint32_t now) {
    const auto idle = std::ranges::find_if(
        textures_, [now](const auto& item) { return now - item.second.lastUse > IdleTime; });
    if (idle != textures_.end())
        textures_.erase(idle);
}

TextureCache::Entry TextureCache::Find(const Core::Types::Uuid& id, TextureFormat format, ClearPixels clear) {
    const auto entry = shared_.find({id, format, clear});
    // An entry that nobody holds any more may still be listed; lock then gives null, as if it
    // weren't there.
    return entry != shared_.end() ? entry->second.lock() : nullptr;
}

/// The one that others hold, or a new one without a texture.
TextureCache::Entry TextureCache::Share(const Key& key) {
    if (Entry entry = Find(key.id, key.format, key.clear))
        return entry;
    // Dead entries are cleared out only when a new one is about to be added, so finding a live one
    // costs no sweep.
    std::erase_if(shared_, [](const auto& item) { return item.second.expired(); });
    auto entry = std::make_shared<TextureCacheEntry>();
    shared_[key] = entry;
    return entry;
}

TextureCache::Entry TextureCache::CreateTextureFromImage(RenderCommandEncoder& encoder, const Image& image,
                                                         TextureFormat format, std::string_view name,
                                                         ClearPixels clear) {
    // The caller has to keep what is returned. shared_ doesn't own it, and once the last holder
    // lets go the next call makes the texture anew.
    Entry entry = Share({image.GetId(), format, clear});
    Renew(encoder, *entry, image.GetChangeCounter(), image, format, true, name, clear);
    return entry;
}

TextureCache::Entry TextureCache::GetOrCreateTexture(RenderCommandEncoder& encoder, const Picture& picture,
                                                     std::string_view name) {
    Entry entry = Share({picture.id, picture.format});
    // Renews the entry for everyone who holds it, so all of them see the new texture at once.
    Renew(encoder, *entry, picture, name);
    return entry;
}

TextureCache::Entry TextureCache::GetOrCreateStreamingTexture(RenderCommandEncoder& encoder,
                                                              const Core::Types::Uuid& id, uint32_t version,
                                                              const Image& image, bool mipmaps,
                                                              std::string_view name) {
    // The id is that of the stream and not of the image, so successive frames share one entry and
    // the version tells them apart.
    Entry entry = Share({id, TextureFormat::Bgra8Srgb});
    Renew(encoder, *entry, version, image, TextureFormat::Bgra8Srgb, mipmaps, name);
    return entry;
}

} // namespace UI::Gx
