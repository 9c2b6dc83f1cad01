#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/LibraryOrigin.h"
#include "Model/Base/Records/SynchronizedItem.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Resources/ImageStoredImageData.h"
#include "Model/Base/Resources/MaterialColor.h"
#include "Model/Base/Resources/MediaStreamBroker.h"

#include <memory>

namespace Model::Base {

class TextureGenerator;

/// What a surface looks like. The project keeps a list of them; objects have copies, which stay in step. An
/// edited material is no longer that of the library it came from.
///
/// The record, with an image as u8 has image | image data:
///
///   item | library origin | str name | base color | image | uuid texture generator | str video stream
///        | u32 alpha mode | f alpha cutoff | f width | f height
///        | f roughness | image | f metallic | image
///        | image normal | f scale | u8 y flip | image occlusion | f strength
///        | f luminance | color | image | f fluorescence | image
///        | f transparency | f backprojection | f tint | f frost | u8 double-sided | u8 forwardise
class Material : public SynchronizedItem {
public:
    enum PropertyId : uint32_t {
        NameId = 0x2E0001,
        WidthId = 0x2E0002,
        HeightId = 0x2E0003,
        BaseColorId = 0x2E0004,
        ImageId = 0x2E0005,
        AlphaModeId = 0x2E0006,
        AlphaCutoffId = 0x2E0007,
        MetallicId = 0x2E0008,
        MetallicTextureId = 0x2E0009,
        RoughnessId = 0x2E000A,
        RoughnessTextureId = 0x2E000B,
        NormalTextureId = 0x2E000C,
        NormalScaleId = 0x2E000D,
        NormalYFlipId = 0x2E000E,
        OcclusionTextureId = 0x2E000F,
        OcclusionStrengthId = 0x2E0010,
        LuminanceId = 0x2E0011,
        LuminanceColorId = 0x2E0012,
        LuminanceTextureId = 0x2E0013,
        TextureGeneratorId = 0x2E0014,
        VideoStreamId = 0x2E0015,
        FluorescenceId = 0x2E0016,
        FluorescenceTextureId = 0x2E0017,
        TransparencyId = 0x2E0018,
        BackprojectionId = 0x2E0019,
        TintId = 0x2E001A,
        FrostId = 0x2E001B,
        DoubleSidedId = 0x2E001C,
        ForwardiseId = 0x2E001D,

        /// Announced after a change of any property but the name.
        AppearanceChanged = 0x2EF001,
    };
    static constexpr bool IsAppearanceId(uint32_t id) { return WidthId <= id && id <= ForwardiseId; }

    enum class AlphaMode : uint32_t {
        Opaque,
        Blend,
        Mask, ///< Only this one uses the cutoff.
    };

    explicit Material(Project* project) : SynchronizedItem(project, TypeValue::Material) {}

    /// A copy that stays in step with this one, or a material of its own with a fresh identity. In another
    /// project, it is painted by the generator of the same identity there.
    std::unique_ptr<Material> Clone(Project* target, bool freshIdentity = false) const;

    /// Or a generated one, or a video.
    bool HasPicture() const;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, and for a block of another name.
    static std::unique_ptr<Material> Deserialize(ProjectDeserializationContext& context,
                                                 Core::IO::StreamReader& reader, Project* project);
    static std::unique_ptr<Material> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                          const Core::IO::BlockTree& block, Project* project);

    void Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) override;
    void Detach(bool byUndo) override;
    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                       ChangeFlags flags) override;

    using Texture = ImageStoredImageData::Handle;

    DocumentProperty<Core::Types::String> name{this, NameId, U""};
    /// What the textures cover before they repeat.
    DocumentProperty<float> width{this, WidthId, 1.0f};
    DocumentProperty<float> height{this, HeightId, 1.0f};
    DocumentProperty<MaterialColor> baseColor{this, BaseColorId, Core::Types::Color(0xFFC8C8C8)};
    DocumentProperty<Texture> image{this, ImageId}; ///< Of the base colour.
    DocumentProperty<AlphaMode> alphaMode{this, AlphaModeId};
    DocumentProperty<float> alphaCutoff{this, AlphaCutoffId, 0.5f};
    DocumentProperty<float> metallic{this, MetallicId};
    DocumentProperty<Texture> metallicTexture{this, MetallicTextureId};
    DocumentProperty<float> roughness{this, RoughnessId, 0.8f};
    DocumentProperty<Texture> roughnessTexture{this, RoughnessTextureId};
    DocumentProperty<Texture> normalTexture{this, NormalTextureId};
    DocumentProperty<float> normalScale{this, NormalScaleId, 1.0f};
    DocumentProperty<bool> normalYFlip{this, NormalYFlipId};
    DocumentProperty<Texture> occlusionTexture{this, OcclusionTextureId};
    DocumentProperty<float> occlusionStrength{this, OcclusionStrengthId, 1.0f};
    DocumentProperty<float> luminance{this, LuminanceId};
    DocumentProperty<MaterialColor> luminanceColor{this, LuminanceColorId, Core::Types::Color(0xFFFFFFFF)};
    DocumentProperty<Texture> luminanceTexture{this, LuminanceTextureId};
    DocumentNodeReferenceProperty<TextureGenerator> textureGenerator{this, TextureGeneratorId};
    DocumentProperty<MediaStreamBinding> videoStream{this, VideoStreamId};
    DocumentProperty<float> fluorescence{this, FluorescenceId};
    DocumentProperty<Texture> fluorescenceTexture{this, FluorescenceTextureId};
    DocumentProperty<float> transparency{this, TransparencyId};
    DocumentProperty<float> backprojection{this, BackprojectionId};
    DocumentProperty<float> tint{this, TintId};
    DocumentProperty<float> frost{this, FrostId};
    DocumentProperty<bool> doubleSided{this, DoubleSidedId, true};
    DocumentProperty<bool> forwardise{this, ForwardiseId, true};

    LibraryOrigin libraryOrigin;
    /// Bound to the video stream while the material is attached.
    MediaStreamBroker videoBroker;

protected:
    void ChangeIdentity(const Core::Types::Uuid& identity, bool undo) override;

private:
    friend class SynchronizedItem;

    class OriginStep;

    template <typename Function>
    static void ForEachSharedProperty(Function function);

    /// For materials of older versions: they shine as their base colour does.
    void TakeLuminanceTextureFromImage();
};

} // namespace Model::Base
