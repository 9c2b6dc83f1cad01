#pragma once

#include "Core/Types/Color.h"
#include "Core/Types/String.h"
#include "Core/Types/Uuid.h"
#include "Model/Base/Resources/ImageStoredImageData.h"
#include "UI/Gx/Device/TextureCache.h"

#include <algorithm>
#include <array>
#include <cstdint>
#include <cstring>
#include <map>
#include <memory>
#include <utility>
#include <vector>

namespace Model::Base {
class Material;
class MaterialProperty;
} // namespace Model::Base

namespace UI::Gx {

/// What a surface looks like, on the graphics device. All bodies of equal looks share one.
struct CachedMaterial {
    /// None until its pictures are there.
    Ref<MaterialHandle> material;

    bool isSeeThrough = false; ///< It is drawn after everything else, from far to near.
    bool isShining = false;
    bool hasHoles = false;      ///< Its picture has clear parts, and one looks through them.
    bool needsTangents = false; ///< It has a normal map.
    /// Pictures lie where the material places them on the object, whatever texture coordinates its mesh has.
    bool isPlaced = false;
    /// Where the picture of its light comes from, when it changes by itself; else nil.
    Core::Types::Uuid liveSource;

    bool IsDoubleSided() const { return descriptor.doubleSided != 0; }
    bool HasPictures() const {
        return std::ranges::any_of(material->textures, [](const auto& texture) { return bool(texture); });
    }

    // The cache's own, but for others to look at

    MaterialDescriptor descriptor;
    std::array<TextureCache::Entry, MaterialDescriptor::TextureSlots> textures;
};

/// Makes materials for the graphics device, and gives each out as long as somebody holds it. Holders may let
/// go on any thread; everything else belongs to the main thread.
class MaterialCache {
public:
    using Color = Core::Types::Color;
    using Entry = std::shared_ptr<CachedMaterial>;
    using Picture = Model::Base::ImageStoredImageData::Handle;

    /// The textures are shared with others.
    MaterialCache(Renderer& renderer, TextureCache& textures);

    TextureCache& GetTextures() { return textures_; }

    // Materials with pictures can be used after the next `Flush`.

    Entry GetMaterial(const Model::Base::Material& material);
    /// As it lies on an object whose mesh has this scale. The property must have a material.
    Entry GetMaterial(const Model::Base::MaterialProperty& property, float scale);
    /// A picture by itself, as drawings are shown: on white paper.
    Entry GetImageMaterial(const Picture& picture);
    Entry GetColorMaterial(Color color, float roughness, float metallic);

    // Of particles

    Entry GetWaterMaterial() { return GetParticleMaterial("Textures/WaterParticle.png", 0xFFC8C8C8); }
    Entry GetFlameMaterial() { return GetParticleMaterial("Textures/FireParticle.png", 0xFFFFFFFF); }
    Entry GetGasMaterial() { return GetParticleMaterial("Textures/GasParticle.png", 0xFFFFFFFF); }

    /// Decodes the pictures that materials wait for, on all processors.
    void Flush(RenderCommandEncoder& encoder);
    /// For a material with a live source: shows its present picture.
    void UpdateLivePicture(RenderCommandEncoder& encoder, CachedMaterial& entry,
                           const Model::Base::Material& source);

private:
    using Uuid = Core::Types::Uuid;

    /// What a material is made of.
    struct Recipe {
        Core::Types::String name; ///< for the log
        MaterialDescriptor descriptor;
        std::array<Picture, MaterialDescriptor::TextureSlots> pictures;
        Uuid liveSource;
        bool isSeeThrough = false;
        bool isPlaced = false;
    };
    /// Materials are one when this is the same, byte by byte.
    struct Key {
        MaterialBlock block;
        uint32_t flags;
        std::array<Uuid, MaterialDescriptor::TextureSlots> pictures;
        Uuid liveSource;

        friend bool operator<(const Key& a, const Key& b) { return std::memcmp(&a, &b, sizeof(Key)) < 0; }
    };
    static_assert(sizeof(Key) == 176 + 4 + 8 * 16, "no gaps");

    /// A picture that is still to be decoded, and who waits for it.
    struct Order {
        Picture picture;
        Core::Types::String name;                         ///< of the first material that asked
        std::vector<std::pair<Entry, uint32_t>> textures; ///< materials with the slot
    };
    struct DecodedPicture;

    static Recipe Describe(const Model::Base::Material& material);
    Entry GetParticleMaterial(const char* picture, Color color);
    Entry Share(Recipe recipe);
    /// False when the texture isn't there yet.
    bool FindTexture(CachedMaterial& material, uint32_t slot,
                     const Model::Base::ImageStoredImageData& picture);
    void CreateTextures(RenderCommandEncoder& encoder, const Order& order, const DecodedPicture& decoded);
    void Complete(CachedMaterial& material);

    Renderer& renderer_;
    TextureCache& textures_;
    std::map<Key, std::weak_ptr<CachedMaterial>> materials_;
    std::map<Uuid, Order> orders_;
    const Ref<Core::Imaging::Image> white_;
};

} // namespace UI::Gx
