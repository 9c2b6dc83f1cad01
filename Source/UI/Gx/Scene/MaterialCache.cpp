/*
 * Turns model materials, single pictures, plain colours and particle pictures into materials for
 * the graphics device. Each way of asking for a material fills a recipe and passes it to Share,
 * which gives out the living material with the same key or makes a new one. Textures that the
 * texture cache has are taken at once; for the others Share leaves an order, and the material has
 * no handle until Flush has decoded the pictures and completed it. Pictures that change by
 * themselves come in through UpdateLivePicture. The map holds materials weakly, whereas orders
 * hold them strongly until Flush ends.
 */
#include "UI/Gx/Scene/MaterialCache.h"

#include "Core/Concurrency/WorkerPool.h"
#include "Core/Log.h"
#include "Core/Resource.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Resources/MaterialProperty.h"
#include "Model/Base/Resources/TextureGenerator.h"

#include <algorithm>
#include <optional>
#include <string>

namespace UI::Gx {

using Core::Imaging::Alpha;
using Core::Imaging::Image;
using Core::Imaging::ImageData;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using Model::Base::ImageStoredImageData;
using Model::Base::Material;
using Model::Base::MaterialColor;
using Model::Base::MaterialProperty;

namespace {

constexpr char32_t LogSource[] = U"UI::Gx::MaterialCache::Flush";

constexpr float MatteRoughness = 0.8f;
constexpr float CutsNothing = 1; ///< in place of an alpha cut-off

/// What a texture takes of a picture.
struct SlotKind {
    const char* name; ///< for whoever debugs
    TextureFormat format;
    int channel = -1; ///< the byte of a pixel: blue, green or red; else the whole picture
};
// Indexed by slot, so the order must match that of the slots in MaterialDescriptor and of the
// pictures in Describe.
constexpr std::array<SlotKind, MaterialDescriptor::TextureSlots> SlotKinds{{
    {"BaseColor", TextureFormat::Bgra8Srgb},
    {"Metallic", TextureFormat::R8, 0},
    {"Roughness", TextureFormat::R8, 1},
    {"Normal", TextureFormat::Bgra8},
    {"Occlusion", TextureFormat::R8, 2},
    {"Luminance", TextureFormat::Bgra8Srgb},
    {"Fluorescence", TextureFormat::R8, 2},
}};

/// One channel of a picture is a texture with an identity of its own.
Uuid GetTextureId(const ImageStoredImageData& picture, const SlotKind& kind) {
    Uuid id = picture.GetId();
    // A whole picture has channel -1, and XOR with 0 keeps its identity; channels 0 to 2 change
    // the first byte by 1, 2 and 3. Occlusion and fluorescence both read channel 2, so one picture
    // in both slots needs one texture only.
    id.bytes[0] ^= static_cast<uint8_t>(kind.channel + 1);
    return id;
}

/// Texture coordinates are in metres and grow upwards; the first row of a picture is its top.
Matrix4f GetTextureMatrix(float width, float height) {
    // A picture 2 m wide and 0.5 m high gets the factors 0.5 and -2. If either side is 0, both
    // count as one metre, which also avoids a division by zero.
    const bool hasSize = width != 0 && height != 0;
    Matrix4f matrix;
    matrix.m[0] = hasSize ? 1 / width : 1;
    matrix.m[5] = hasSize ? -1 / height : -1;
    return matrix;
}

Matrix4f CreateScale(float scale) {
    Matrix4f matrix;
    matrix.m[0] = matrix.m[5] = matrix.m[10] = scale;
    return matrix;
}

/// For live materials whose source shows nothing yet.
Ref<Image> CreateWhite() {
    Ref<Image> image = Image::Create(Uuid::Create(), 1, 1, Alpha::Opaque, Core::Imaging::PixelFormat::Bgra8);
    image->GetPixels()[0] = 0xFFFFFFFF;
    return image;
}

/// A stream that was never there has no identity yet, but may come at any time.
const Uuid& GetStreamSource(const Material& material) {
    const Uuid& stream = material.videoBroker.GetBinding().identity;
    // The material's own identity is used meanwhile, because a nil source would mean that the
    // material isn't live at all.
    return stream.IsNil() ? material.GetIdentity() : stream;
}

MaterialDescriptor DescribeColor(Core::Types::Color color, float roughness, float metallic) {
    return {.baseColor = MaterialColor(color).ToAcesCg(),
            .tint = {1, 1, 1},
            .metallic = metallic,
            .roughness = roughness,
            .occlusionStrength = 1,
            .normalScale = 1,
            .alphaCutoff = CutsNothing,
            .doubleSided = 1,
            .matrix = GetTextureMatrix(0, 0)};
}

/// Whether the alpha of its picture counts.
bool HasAlpha(const CachedMaterial& material) {
    return material.isSeeThrough || material.descriptor.alphaCutoff < CutsNothing;
}

/// Textures of a single channel are the same for all.
ClearPixels GetClearPixels(const CachedMaterial& material, const SlotKind& kind) {
    // The answer depends on the material and not on the picture alone, so it has to go into the
    // lookup of a texture as well as into its creation.
    return HasAlpha(material) || kind.channel >= 0 ? ClearPixels::Filled : ClearPixels::Kept;
}

Vector3f Mix(const Vector3f& a, const Vector3f& b, float weight) {
    return a * (1 - weight) + b * weight;
}

} // namespace

MaterialCache::MaterialCache(Renderer& renderer, TextureCache& textures)
    : renderer_(renderer), textures_(textures), white_(CreateWhite()) {}

// Looks

MaterialCache::Recipe MaterialCache::Describe(const Material& material) {
    const Vector3f baseColor = material.baseColor.Get().ToAcesCg();
    const bool isMasked = material.alphaMode.Get() == Material::AlphaMode::Mask;
    Recipe recipe;
    recipe.name = material.name.Get();
    // The tint goes from white at 0 to the base colour at 1: a base colour of 0.2 with a tint of
    // 0.5 gives 0.6. A mask with a cut-off of 1 is lowered to 0.999, since HasAlpha would take 1
    // for CutsNothing and ignore the mask.
    recipe.descriptor = {
        .baseColor = baseColor,
        .luminance = material.luminanceColor.Get().ToAcesCg() * material.luminance.Get(),
        .tint = Mix({1, 1, 1}, baseColor, material.tint.Get()),
        .transparency = material.transparency.Get(),
        .metallic = material.metallic.Get(),
        .roughness = material.roughness.Get(),
        .fluorescence = material.fluorescence.Get(),
        .occlusionStrength = material.occlusionStrength.Get(),
        .normalScale = material.normalScale.Get(),
        .frost = material.frost.Get(),
        .alphaCutoff = isMasked ? std::min(material.alphaCutoff.Get(), 0.999f) : CutsNothing,
        .backprojection = material.backprojection.Get(),
        .flipsNormalMap = material.normalYFlip.Get(),
        .doubleSided = material.doubleSided.Get(),
        .matrix = GetTextureMatrix(material.width.Get(), material.height.Get()),
    };
    recipe.pictures = {material.image.Get(),
                       material.metallicTexture.Get(),
                       material.roughnessTexture.Get(),
                       material.normalTexture.Get(),
                       material.occlusionTexture.Get(),
                       material.luminanceTexture.Get(),
                       material.fluorescenceTexture.Get()};
    // A generator wins over a video stream when there are both; UpdateLivePicture must choose in
    // the same order.
    if (const Model::Base::TextureGenerator* const generator = material.textureGenerator.Get())
        recipe.liveSource = generator->GetIdentity();
    else if (!material.videoStream.Get().pathKey.IsNullOrEmpty())
        recipe.liveSource = GetStreamSource(material);
    // The live picture goes into the luminance slot later, so still pictures of base colour and
    // luminance are dropped before Share can order them.
    if (!recipe.liveSource.IsNil())
        recipe.pictures[MaterialDescriptor::BaseColor] = recipe.pictures[MaterialDescriptor::Luminance] =
            nullptr;
    recipe.isSeeThrough = material.transparency.Get() > 0 || material.backprojection.Get() > 0 ||
                          material.alphaMode.Get() == Material::AlphaMode::Blend;
    return recipe;
}

MaterialCache::Entry MaterialCache::GetMaterial(const Material& material) {
    return Share(Describe(material));
}

MaterialCache::Entry MaterialCache::GetMaterial(const MaterialProperty& property, float scale) {
    Recipe recipe = Describe(*property.material.Get());
    Matrix4f fromObject = property.mappingTransformation.Get();
    // Invert changes the matrix in place, and is reached only for the transformed style. Without
    // an inverse, the material stays unplaced and follows the texture coordinates of the mesh.
    if (property.mappingStyle.Get() == MaterialProperty::MappingStyle::Transformed && fromObject.Invert()) {
        recipe.isPlaced = true;
        // Read from left to right: the mesh is scaled, taken into the space of the mapping, and
        // then divided by the size of the picture.
        recipe.descriptor.matrix = CreateScale(scale) * fromObject * recipe.descriptor.matrix;
    }
    return Share(std::move(recipe));
}

MaterialCache::Entry MaterialCache::GetImageMaterial(const Picture& picture) {
    Recipe recipe;
    recipe.name = U"Image";
    recipe.descriptor = DescribeColor(0xFFFFFFFF, MatteRoughness, 0);
    // No picture at all ends in the else branch too, and gives a plain white material.
    if (picture && picture->GetData()->GetAlpha() == Alpha::Present) // Without alpha, it is decoded on white.
        recipe.pictures[MaterialDescriptor::BaseColor] = ImageStoredImageData::Create(
            ImageData::Create(picture->GetData()->GetBytes(), Alpha::Opaque), nullptr);
    else
        recipe.pictures[MaterialDescriptor::BaseColor] = picture;
    return Share(std::move(recipe));
}

MaterialCache::Entry MaterialCache::GetColorMaterial(Color color, float roughness, float metallic) {
    Recipe recipe;
    recipe.descriptor = DescribeColor(color, roughness, metallic);
    return Share(std::move(recipe));
}

MaterialCache::Entry MaterialCache::GetParticleMaterial(const char* picture, Color color) {
    Recipe recipe;
    recipe.name = String::FromUtf8(picture);
    recipe.descriptor = DescribeColor(color, MatteRoughness, 0);
    recipe.isSeeThrough = true;
    // If the resource isn't found, the slot stays empty, and the particles have their plain colour
    // but are still see-through.
    if (const Core::Resource::Item* const item = Core::Resource::Find(picture))
        recipe.pictures[MaterialDescriptor::BaseColor] = ImageStoredImageData::Create(
            ImageData::Create(ImageData::Bytes(item->Bytes()), Alpha::Present), nullptr);
    return Share(std::move(recipe));
}

MaterialCache::Entry MaterialCache::Share(Recipe recipe) {
    const auto isThere = [](const Picture& picture) { return static_cast<bool>(picture); };
    // Without any picture, its size and place change nothing. They are reset before the key is
    // made, so that two materials which differ only in width share one entry.
    if (recipe.liveSource.IsNil() && std::ranges::none_of(recipe.pictures, isThere)) {
        recipe.isPlaced = false;
        recipe.descriptor.matrix = {};
    }
    // This material without textures is made only for its block, so looks are compared as the
    // device gets them. In the flags, isPlaced counts 1 and isSeeThrough 2, so both give 3. The
    // name isn't part of the key.
    Key key{.block = renderer_.CreateMaterial(recipe.descriptor)->block,
            .flags = recipe.isPlaced + 2u * recipe.isSeeThrough,
            .pictures = {},
            .liveSource = recipe.liveSource};
    for (uint32_t slot = 0; slot < MaterialDescriptor::TextureSlots; ++slot) {
        if (recipe.pictures[slot])
            key.pictures[slot] = recipe.pictures[slot]->GetId();
    }
    // A new key gets an empty entry, and an expired one may remain until the next Flush. Both fail
    // to lock, and the new material then takes that place through the reference.
    std::weak_ptr<CachedMaterial>& known = materials_[key];
    if (Entry material = known.lock())
        return material;

    const auto material = std::make_shared<CachedMaterial>();
    known = material;
    material->isSeeThrough = recipe.isSeeThrough;
    material->isShining = recipe.descriptor.luminance != Vector3f();
    material->needsTangents = recipe.pictures[MaterialDescriptor::Normal] && !recipe.isPlaced;
    material->isPlaced = recipe.isPlaced;
    material->liveSource = recipe.liveSource;
    material->descriptor = recipe.descriptor;
    const Picture& surface = recipe.pictures[MaterialDescriptor::BaseColor];
    // HasAlpha reads isSeeThrough and the descriptor, so both must be set by now; FindTexture
    // below needs them as well.
    material->hasHoles = surface && surface->GetData()->GetAlpha() == Alpha::Present && HasAlpha(*material);
    bool isComplete = true;
    for (uint32_t slot = 0; slot < MaterialDescriptor::TextureSlots; ++slot) {
        const Picture& picture = recipe.pictures[slot];
        if (!picture || FindTexture(*material, slot, *picture))
            continue;
        // There is one order for each picture, however many slots want it, so it is decoded once.
        // The order also keeps the material alive until Flush, even if the caller lets go of it.
        Order& order = orders_[picture->GetId()];
        if (!order.picture)
            order = {picture, recipe.name, {}};
        order.textures.emplace_back(material, slot);
        isComplete = false;
    }
    // With no pictures, or with all textures found, the material can be used at once. Otherwise
    // its handle stays empty, which tells Flush to complete it.
    if (isComplete)
        Complete(*material);
    return material;
}

// Textures

bool MaterialCache::FindTexture(CachedMaterial& material, uint32_t slot,
                                const ImageStoredImageData& picture) {
    const SlotKind& kind = SlotKinds[slot];
    material.textures[slot] =
        textures_.Find(GetTextureId(picture, kind), kind.format, GetClearPixels(material, kind));
    return static_cast<bool>(material.textures[slot]);
}

void MaterialCache::Complete(CachedMaterial& material) {
    // A copy takes the textures, so the descriptor kept in the material stays free of them and
    // this can run again when a texture is replaced. Slots without a texture are left empty.
    MaterialDescriptor descriptor = material.descriptor;
    for (uint32_t slot = 0; slot < MaterialDescriptor::TextureSlots; ++slot) {
        if (material.textures[slot])
            descriptor.textures[slot] = material.textures[slot]->texture;
    }
    material.material = renderer_.CreateMaterial(descriptor);
}

/// As a worker hands it over.
struct MaterialCache::DecodedPicture {
    explicit DecodedPicture(const Order& order);

    Ref<Image> image;                             ///< none when the bytes are no picture
    std::array<std::vector<uint8_t>, 3> channels; ///< those that a texture is made of
};

// Runs on a worker, so it reads the order and writes nothing but its own members.
MaterialCache::DecodedPicture::DecodedPicture(const Order& order) : image(order.picture->GetImage()) {
    if (!image)
        return;
    const std::span<const uint32_t> pixels = std::as_const(*image).GetPixels();
    for (const auto& [material, slot] : order.textures) {
        const int channel = SlotKinds[slot].channel;
        // Several slots may want the same channel; it is extracted for the first of them.
        if (channel < 0 || !channels[channel].empty())
            continue;
        channels[channel].reserve(pixels.size());
        // For the pixel 0xFF102030, channel 1 shifts by 8 bits and the cast keeps 0x20, the green
        // byte.
        for (const uint32_t pixel : pixels)
            channels[channel].push_back(static_cast<uint8_t>(pixel >> 8 * channel));
    }
}

void MaterialCache::Flush(RenderCommandEncoder& encoder) {
    // Materials that still wait in an order are held by it, so they can't be expired here.
    std::erase_if(materials_, [](const auto& entry) { return entry.second.expired(); });
    std::vector<const Order*> orders;
    // These pointers stay valid because the map of orders isn't changed until the end of this
    // method.
    for (const auto& [id, order] : orders_)
        orders.push_back(&order);
    // A few at a time: decoded pictures are large.
    const size_t batch = 2 * Core::Concurrency::GetPhysicalCoreCount();
    // With 8 cores and 40 orders, the batches have 16, 16 and 8 pictures, and each is freed before
    // the next is decoded.
    for (size_t first = 0; first < orders.size(); first += batch) {
        std::vector<std::optional<DecodedPicture>> decoded(std::min(batch, orders.size() - first));
        // Each call fills a place of its own, so no lock is needed. The encoder is used
        // afterwards, on the calling thread.
        Core::Concurrency::ParallelFor(static_cast<uint32_t>(decoded.size()),
                                       [&](uint32_t i) { decoded[i].emplace(*orders[first + i]); });
        for (size_t i = 0; i < decoded.size(); ++i)
            CreateTextures(encoder, *orders[first + i], *decoded[i]);
    }
    // This waits for all batches, as a material may need pictures from several orders. It can turn
    // up here more than once, and the check keeps it from being built again.
    for (const Order* const order : orders) {
        for (const auto& [material, slot] : order->textures) {
            if (!material->material)
                Complete(*material);
        }
    }
    orders_.clear();
}

void MaterialCache::CreateTextures(RenderCommandEncoder& encoder, const Order& order,
                                   const DecodedPicture& decoded) {
    const auto warn = [&order](const String& text) {
        Core::Log(Core::LogLevel::Warning, LogSource, Core::Types::Format(text, order.name));
    };
    // The slots stay empty, but Flush completes the materials all the same, without this picture.
    if (!decoded.image)
        return warn(U"Could not decode image for {0}.");
    const Image& image = *decoded.image;
    for (const auto& [material, slot] : order.textures) {
        const SlotKind& kind = SlotKinds[slot];
        TextureCache::Entry& texture = material->textures[slot];
        if (kind.channel < 0)
            texture = textures_.CreateTextureFromImage(encoder, image, kind.format, kind.name,
                                                       GetClearPixels(*material, kind));
        else if (decoded.channels[kind.channel].empty())
            warn(U"Could not extract image channel for {0}.");
        else
            texture = textures_.GetOrCreateTexture(encoder,
                                                   {.id = GetTextureId(*order.picture, kind),
                                                    .version = image.GetChangeCounter(),
                                                    .width = image.GetWidth(),
                                                    .height = image.GetHeight(),
                                                    .texels = decoded.channels[kind.channel],
                                                    .format = kind.format},
                                                   kind.name);
    }
}

void MaterialCache::UpdateLivePicture(RenderCommandEncoder& encoder, CachedMaterial& material,
                                      const Material& source) {
    const Model::Base::TextureGenerator* const generator = source.textureGenerator.Get();
    Ref<Image> picture = generator ? generator->GetImage() : source.videoBroker.GetImage();
    if (!picture)
        picture = white_;
    uint32_t version = picture->GetChangeCounter();
    // Two pictures may have the same change counter, such as the white one and the first real one.
    // Mixing in the identity tells them apart.
    picture->GetId().UpdateHash(version);
    TextureCache::Entry& entry = material.textures[MaterialDescriptor::Luminance];
    // The reference keeps the old texture alive, so a new one can't get its address and pass for
    // it in the comparison below.
    const Ref<TextureHandle> old = entry ? entry->texture : nullptr;
    entry = textures_.GetOrCreateStreamingTexture(encoder, material.liveSource, version, *picture, true,
                                                  "Luminance (Streaming)");
    // While the cache gives back the same texture, the material that refers to it needn't be built
    // again.
    if (entry->texture != old)
        Complete(material);
}

} // namespace UI::Gx
