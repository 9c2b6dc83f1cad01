/*
 * Stores, loads and copies materials, and keeps their video binding and library origin in step
 * with changes. Two field lists serve streams, clones and searches alike; the texture generator
 * and the video stream stand between them and are handled by each caller. Older versions are
 * converted in both directions: Serialize writes values as those versions understood them, and
 * Deserialize translates them once all fields are read. Old block trees get the same translation
 * without a version check.
 */
#include "Model/Base/Resources/Material.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Base/Resources/TextureGenerator.h"

#include <utility>

namespace Model::Base {

using Core::IO::BlockTree;
using Core::Types::Color;
using Core::Types::String;
using Core::Types::Uuid;

namespace {

constexpr uint32_t SchemeRevision = 1;

/// The first versions with these fields.
namespace Since {
// Versions are compared as plain integers, so the ten-digit numbers rank above the nine-digit
// ones: 230000014 is less than 2021000010.
constexpr uint32_t LibraryOrigin = 220000021;
constexpr uint32_t TextureGenerator = 230000014;
constexpr uint32_t PhysicalTextures = 2021000010; ///< With roughness in place of smoothness.
constexpr uint32_t AlphaMode = 2021000011;        ///< And most other factors.
constexpr uint32_t RoughnessTexture = 2021000017; ///< Until then it was that of the metallic factor.
constexpr uint32_t NormalYFlip = 2021000018;
/// Until then, a material that shines without a texture for it took the base colour's.
constexpr uint32_t PlainLuminance = 2024000019;
} // namespace Since

// What stands before and behind the sources of moving pictures

void ListColors(const auto& fields) {
    fields(&Material::name, &Material::baseColor, &Material::image);
}

// The order is that of the record, whichever version brought a field. A new field needs a Since
// with its version, or older records would be read out of step.
void ListSurface(const auto& fields) {
    using M = Material;
    fields.Since(Since::AlphaMode, &M::alphaMode, &M::alphaCutoff);
    fields(&M::width, &M::height, &M::roughness);
    fields.Since(Since::RoughnessTexture, &M::roughnessTexture);
    fields(&M::metallic);
    fields.Since(Since::PhysicalTextures, &M::metallicTexture, &M::normalTexture);
    fields.Since(Since::AlphaMode, &M::normalScale);
    fields.Since(Since::NormalYFlip, &M::normalYFlip);
    fields.Since(Since::PhysicalTextures, &M::occlusionTexture);
    fields.Since(Since::AlphaMode, &M::occlusionStrength);
    fields(&M::luminance);
    fields.Since(Since::PhysicalTextures, &M::luminanceColor, &M::luminanceTexture);
    fields.Since(Since::AlphaMode, &M::fluorescence, &M::fluorescenceTexture);
    fields(&M::transparency);
    fields.Since(Since::AlphaMode, &M::backprojection);
    fields(&M::tint, &M::frost);
    fields.Since(Since::AlphaMode, &M::doubleSided, &M::forwardise);
}

} // namespace

// Hands over pointers to members instead of values, so the function can pick the object itself and
// tell the property types apart at compile time.
template <typename Function>
void Material::ForEachSharedProperty(Function function) {
    const auto fields = EachField(function);
    ListColors(fields);
    fields(&Material::textureGenerator, &Material::videoStream);
    ListSurface(fields);
}

bool Material::HasPicture() const {
    bool hasPicture = textureGenerator.Get() || !videoStream.Get().pathKey.IsNullOrEmpty();
    ForEachSharedProperty([&](auto property) {
        // Any texture counts, so a material with nothing but a normal texture has a picture too.
        // The body is compiled only for texture properties.
        if constexpr (std::is_same_v<decltype(property), DocumentProperty<Texture> Material::*>)
            hasPicture = hasPicture || (this->*property).Get();
    });
    return hasPicture;
}

std::unique_ptr<Material> Material::Clone(Project* target, bool freshIdentity) const {
    auto clone = std::make_unique<Material>(target);
    // With a fresh identity, the clone keeps the one it was constructed with, and its library
    // origin stays empty.
    if (!freshIdentity) {
        clone->SetIdentity(GetIdentity());
        clone->libraryOrigin = libraryOrigin;
    }
    const auto fields = CopyFields(*this, *clone);
    ListColors(fields);
    fields(&Material::videoStream);
    ListSurface(fields);
    TextureGenerator* generator = textureGenerator.Get();
    // The generator is a reference into a project, so it is left out without a target, and also
    // for a fresh identity.
    if (!generator || !target || freshIdentity)
        return clone;
    // Another project has its own generators; the one with the same identity takes the place of
    // this project's.
    if (target != GetProject())
        generator = target->textureGenerators.Find(generator->GetIdentity());
    clone->textureGenerator.Set(generator, false);
    return clone;
}

// Notifications

/// Holds the other origin: undo and redo are the same exchange.
class Material::OriginStep : public DocumentUndo::Step {
public:
    OriginStep(Material& material) : material_(&material), origin_(material.libraryOrigin) {}

    // After Undo the step holds the cleared origin, and Redo swaps it back in. The pointer isn't
    // checked here, so IsAlive has to be asked first.
    void Undo() override { std::swap(static_cast<Material*>(material_.Get())->libraryOrigin, origin_); }
    void Redo() override { Undo(); }
    bool IsAlive() const override { return material_.Get(); }

private:
    const DocumentNodePointer material_;
    LibraryOrigin origin_;
};

void Material::ChangeIdentity(const Uuid& identity, bool undo) {
    SynchronizedItem::ChangeIdentity(identity, undo);
    LibraryOrigin none;
    // This one field survives the change of identity. A material whose origin holds nothing else
    // is left as it is, without an undo step.
    none.schemeRevisionRecognizedAtSave = libraryOrigin.schemeRevisionRecognizedAtSave;
    if (libraryOrigin == none)
        return;
    // The step copies the origin when it is constructed, so it must be made before the origin is
    // cleared. With undo set, the material has to be in a project.
    if (undo)
        GetProject()->GetUndo().AddStep(std::make_unique<OriginStep>(*this));
    libraryOrigin = none;
}

void Material::Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) {
    SynchronizedItem::Attach(owner, byUndo, reparentOnly);
    // A mere change of owner leaves the binding as it stands.
    if (!reparentOnly)
        videoBroker.SetBinding(videoStream.Get());
}

void Material::Detach(bool byUndo) {
    SynchronizedItem::Detach(byUndo);
    // A material that isn't attached has an empty binding. Attach sets it again from the property,
    // which may have changed in between.
    videoBroker.SetBinding({});
}

void Material::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    UpdateCopies<Material>(propertyId, flags);
    if (propertyId == VideoStreamId && IsAttached())
        videoBroker.SetBinding(videoStream.Get());
    SynchronizedItem::PropertyChanged(propertyId, flags);
    // Many properties are summed up in one further notification, sent after their own.
    // IsAppearanceId must be false for AppearanceChanged itself, or this call would never end.
    if (IsAppearanceId(propertyId))
        PropertyChanged(AppearanceChanged, flags);
}

void Material::ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                             ChangeFlags flags) {
    switch (propertyId) {
    case TextureGenerator::ColumnsId:
    case TextureGenerator::RowsId:
    case TextureGenerator::PatchModeId: // Another picture, but the copies have the same generator already.
        UpdateCopies<Material>(flags, [](Material&) {});
    }
    SynchronizedItem::ReferencedItemPropertyChanged(referencedNode, propertyId, flags);
}

// Records

void Material::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    const uint32_t version = context.version;
    // Versions before PlainLuminance give a shining material without a luminance texture the base
    // colour's. One that has only a luminance texture is therefore written the other way round:
    // that texture goes into the image's place, and its own place stays empty. With luminance 100,
    // no image and texture T, the record holds T as the image, and readers of that version shine
    // with T.
    const bool shinesAsPicture =
        version < Since::PlainLuminance && luminance.Get() > 0 && !image.Get() && luminanceTexture.Get();
    const auto fields = WriteFields(context, writer, *this);
    const StoredFields storedFields(version, [&](auto field) {
        // Pointers to members can be compared only when their types match, so the type is tested
        // at compile time before the field.
        if constexpr (std::is_same_v<decltype(field), DocumentProperty<Texture> Material::*>) {
            if (shinesAsPicture && field == &Material::image)
                return fields(&Material::luminanceTexture);
            if (shinesAsPicture && field == &Material::luminanceTexture)
                return WritePicture(context, writer, Texture());
        } else if constexpr (std::is_same_v<decltype(field), DocumentProperty<float> Material::*>) {
            // The older record holds smoothness in this place: a roughness of 0.75 is written as
            // 0.25, and Deserialize turns it back.
            if (version < Since::PhysicalTextures && field == &Material::roughness)
                return writer.Write<float>(1 - roughness.Get());
        }
        fields(field);
    });
    SerializeItem(writer);
    if (version >= Since::LibraryOrigin)
        libraryOrigin.Serialize(writer, SchemeRevision);
    ListColors(storedFields);
    // The version checks here and in Deserialize must agree, or everything behind the field would
    // be read from the wrong place.
    if (version >= Since::TextureGenerator)
        WriteReference(writer, textureGenerator.Get());
    const String& stream = videoStream.Get().pathKey;
    writer.WriteString(stream.IsNull() ? String(U"") : stream);
    ListSurface(storedFields);
}

std::unique_ptr<Material> Material::Deserialize(ProjectDeserializationContext& context,
                                                Core::IO::StreamReader& reader, Project* project) {
    const uint32_t version = context.version;
    auto material = std::make_unique<Material>(project);
    const auto fields = ReadFields(context, reader, *material);
    material->DeserializeItem(context, reader);
    if (version >= Since::LibraryOrigin)
        material->libraryOrigin.Deserialize(reader);
    ListColors(fields);
    if (version >= Since::TextureGenerator) {
        // The id is read even without a project, to stay in step with the record. The generators
        // of a project have to be loaded before its materials, since the reference is resolved
        // right here.
        const Uuid generator = reader.ReadUuid();
        if (project && !generator.IsNil())
            material->textureGenerator.Set(project->textureGenerators.Find(generator), false);
    }
    material->videoStream.Store({{}, reader.ReadString(), {}});
    ListSurface(fields);

    // These conversions need the complete record, as they take one field from another. Before
    // PhysicalTextures, a stored smoothness of 0.25 becomes roughness 0.75, and the missing
    // luminance colour is taken from the base colour. There was no metallic texture yet, so only
    // versions from 2021000010 to 2021000016 pass theirs on to the roughness.
    if (version < Since::PhysicalTextures) {
        material->roughness.Store(1 - material->roughness.Get());
        material->luminanceColor.Store(material->baseColor.Get());
    } else if (version < Since::RoughnessTexture) {
        material->roughnessTexture.Store(material->metallicTexture.Get());
    }
    if (version < Since::PlainLuminance)
        material->TakeLuminanceTextureFromImage();
    return CompleteRecord(context, reader, std::move(material));
}

void Material::TakeLuminanceTextureFromImage() {
    // A luminance texture of its own is kept, and a material that doesn't shine gets none. The
    // image stays in place as well, so both properties then share one handle.
    if (luminance.Get() > 0 && !luminanceTexture.Get())
        luminanceTexture.Store(image.Get());
}

std::unique_ptr<Material> Material::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                         const BlockTree& block, Project* project) {
    // Null means here that the block is of another kind; the context isn't marked as failed.
    if (block.GetName() != U"Material")
        return nullptr;
    auto material = std::make_unique<Material>(project);
    material->DeserializeItem(context, block);
    material->libraryOrigin.DeserializeBlockTree(context, block);
    bool selfIlluminated = false;
    // This has to come before Luminance is read, so that an explicit value in the block wins over
    // the flag.
    if (block.GetBool(context, U"SelfIlluminated", selfIlluminated) && selfIlluminated)
        material->luminance.Store(3000);
    ReadProperty(context, block, U"Name", material->name);
    Color color;
    if (block.GetUInt32(context, U"BaseColor", color.value))
        material->baseColor.Store(color);
    if (const BlockTree* const picture = block.FindChild(U"Image"))
        material->image.Store(
            ImageStoredImageData::DeserializeBlockTree(context, *picture, Project::GetImageStore(project)));
    MediaStreamBinding stream;
    if (block.GetString(context, U"VideoStream", stream.pathKey))
        material->videoStream.Store(stream);
    ReadProperty(context, block, U"Width", material->width);
    ReadProperty(context, block, U"Height", material->height);
    ReadProperty(context, block, U"Metallic", material->metallic);
    // Blocks hold smoothness, not roughness. One without it counts as 0.2, which makes the
    // roughness 0.8.
    float smoothness = 0.2f;
    block.GetValue(context, U"Smoothness", smoothness);
    material->roughness.Store(1 - smoothness);
    ReadProperty(context, block, U"Luminance", material->luminance);
    ReadProperty(context, block, U"Transparency", material->transparency);
    // Blocks are treated like the oldest records: the luminance takes colour and texture from the
    // base. Base colour, image and luminance must have been read by now.
    material->luminanceColor.Store(material->baseColor.Get());
    material->TakeLuminanceTextureFromImage();
    // Failures on the way only mark the context, so the material is given up here, at the end.
    return context.IsFailed() ? nullptr : std::move(material);
}

} // namespace Model::Base
