#pragma once

#include "Core/Types/Color.h"
#include "Core/Types/Ref.h"
#include "UI/Gx/Device/Handles.h"

#include <cstdint>
#include <memory>

namespace Core::Imaging {
class Image;
}
namespace Model::Base {
class ImageStoredImageData;
class Material;
class MaterialProperty;
} // namespace Model::Base

namespace UI::Gx {

class RenderCommandEncoder;
class Renderer;
class TextureCache;

/// What a surface looks like, on the graphics device. All bodies of equal looks share one.
struct CachedMaterial {
    /// None until the pictures are there. It changes when a live picture changes its size.
    Ref<MaterialHandle> material;

    bool isSeeThrough = false; ///< Drawn after everything else, from far to near.
    bool isShining = false;
    bool isDoubleSided = true;
    float transparency = 0;
};

/// Makes materials for the graphics device, and gives each out as long as somebody holds it. Holders may let
/// go on any thread; everything else belongs to the main thread.
class MaterialCache {
public:
    using Entry = std::shared_ptr<const CachedMaterial>;

    /// The textures are shared with others.
    MaterialCache(Renderer& renderer, TextureCache& textures);
    ~MaterialCache();

    // What has pictures that the textures lack gets its material at the next `Flush`.

    /// With the way in which the material lies on the object. The entry stays the same as long as all of that
    /// does. None for a property without a material.
    Entry GetMaterial(const Model::Base::MaterialProperty& property);
    Entry GetMaterial(const Model::Base::Material& material);
    /// A picture as it is, as drawings are shown.
    Entry GetImageMaterial(const Core::Types::Ref<Model::Base::ImageStoredImageData>& image);

    Entry GetColorMaterial(Core::Types::Color color, float roughness, float metallic);

    // Of particles

    Entry GetWaterMaterial();
    Entry GetFlameMaterial();
    Entry GetGasMaterial();

    /// Decodes what was asked for since, on all processors, and completes its materials. Live pictures get
    /// their current frame. Once a frame, before anything is drawn.
    void Flush(RenderCommandEncoder& encoder);

private:
    class Store;

    const std::unique_ptr<Store> store_;
};

} // namespace UI::Gx
