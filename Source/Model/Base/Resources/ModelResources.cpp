/*
 * Loads the built-in pictures, symbols, meshes, actor parts and materials that come with the
 * program. Create runs the constructor, which loads everything in its initialiser list and body,
 * and then asks IsComplete whether the set can be used. The loaders for textures and symbols
 * report a missing item as null instead of stopping, so the decision is made in one place at the
 * end.
 */
#include "Model/Base/Resources/ModelResources.h"

#include "Core/Resource.h"
#include "Interoperability/WaveFront/LaserImageImporter.h"
#include "Interoperability/WaveFront/MeshImporter.h"
#include "Interoperability/WaveFront/PlotSymbolImporter.h"

#include <algorithm>

namespace Model::Base {

using Core::Imaging::Alpha;
using Core::Imaging::Image;
using Core::Imaging::ImageData;
using Core::Types::Color;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;
using namespace Interoperability::WaveFront;

namespace {

/// In the order of `ActorPart`.
const String ActorPartNames[] = {
    U"Models/ActorHeadBase.tvr",           U"Models/ActorHeadEyes.tvr",
    U"Models/ActorHeadLips.tvr",           U"Models/ActorHeadHairShort.tvr",
    U"Models/ActorHeadHairLong.tvr",       U"Models/ActorHeadMoustache.tvr",
    U"Models/ActorHeadBeard.tvr",          U"Models/ActorHandOpenRight.tvr",
    U"Models/ActorHandClosedLeft.tvr",     U"Models/ActorShoePlainRight.tvr",
    U"Models/ActorShoePlainRightFoot.tvr", U"Models/ActorShoePlainRightHeel.tvr",
    U"Models/ActorShoeHighHeelRight.tvr",  U"Models/ActorShoeHighHeelRightFoot.tvr",
    U"Models/ActorHeadFeatures.tvr",
};

Material::Texture LoadTexture(const char* name) {
    const Core::Resource::Item* const item = Core::Resource::Find(name);
    // A missing texture leaves the material without that picture and doesn't make Create fail.
    if (!item)
        return nullptr;
    return ImageStoredImageData::Create(ImageData::Create(ImageData::Bytes(item->Bytes()), Alpha::Opaque),
                                        nullptr);
}

std::unique_ptr<PlotSymbol> LoadSymbol(const String& path, const String& name) {
    const auto imported = PlotSymbolImporter::ImportShapes(path);
    // For the power bolt this null makes Create fail; for the pump it is passed on by LoadPump.
    if (!imported)
        return nullptr;
    std::vector<PlotSymbol::Shape> shapes;
    // The importer has a shape type of its own, so type and points are carried over one by one.
    for (const PlotSymbolImporter::Shape& shape : *imported)
        shapes.push_back({shape.type, shape.points});
    auto symbol = std::make_unique<PlotSymbol>(nullptr);
    symbol->SetShapes(std::move(shapes));
    symbol->name.Store(name);
    return symbol;
}

std::unique_ptr<PlotSymbol> LoadPump() {
    auto symbol = LoadSymbol(U"Models/CentrifugalPump.obj", U"Centrifugal Pump");
    // The load may have failed, so the flag is set only on a symbol that exists.
    if (symbol)
        symbol->fixtureShowInstrumentNumber.Store(true);
    return symbol;
}

// Projects store these identities: the materials keep them for ever.

std::unique_ptr<Material> CreateTrussMaterial() {
    // Made for no project: these are patterns outside any document.
    auto material = std::make_unique<Material>(nullptr);
    // Replaces the identity that the new material would otherwise have, so that it is the same in
    // each run.
    material->SetIdentity(Uuid("25210b0d-2990-41ed-a94d-f56c780186b8"));
    material->baseColor.Store(Color(0xFFFFFFFF));
    material->image.Store(LoadTexture("Textures/AluTruss_Metal009_1K_Color.jpg"));
    material->metallic.Store(1);
    material->metallicTexture.Store(LoadTexture("Textures/AluTruss_Metal009_1K_Metalness.jpg"));
    // This value and the forwardise flag below equal the defaults of Material; stated here, they
    // hold even if those defaults change.
    material->roughness.Store(0.8f);
    material->roughnessTexture.Store(LoadTexture("Textures/AluTruss_Metal009_1K_Roughness.jpg"));
    material->normalTexture.Store(LoadTexture("Textures/AluTruss_Metal009_1K_NormalGL.jpg"));
    // Half the default strength of the relief.
    material->normalScale.Store(0.5f);
    material->forwardise.Store(true);
    return material;
}

std::unique_ptr<Material> CreateDarkMaterial() {
    auto material = std::make_unique<Material>(nullptr);
    material->SetIdentity(Uuid("09393e47-c3ba-40ef-bc3a-1265521911c4"));
    // Each byte is 0x32, or 50, so the colour holds 50000 in all three components. With no texture
    // stored, this and the two numbers below set the look.
    material->baseColor.Store(Color(0xFF323232));
    material->metallic.Store(0);
    material->roughness.Store(0.1f);
    return material;
}

} // namespace

std::unique_ptr<const ModelResources> ModelResources::Create() {
    std::unique_ptr<const ModelResources> resources(new ModelResources);
    // The move is needed because a unique_ptr can't be copied out of a conditional expression.
    // When the set is incomplete, everything loaded so far is freed on return.
    return resources->IsComplete() ? std::move(resources) : nullptr;
}

ModelResources::ModelResources()
    : videoTestCard_(Image::LoadFromPack("Images/VideoTestCard.png", Alpha::Opaque)),
      laserTestCard_(LaserImageImporter::ImportLaserImage(U"Models/LaserTestCard.obj", 0xFFFFFFFF)),
      powerBolt_(LoadSymbol(U"Models/PowerBolt.obj", U"")), centrifugalPump_(LoadPump()),
      sphere_(MeshImporter::ImportMesh(U"Models/Sphere.obj")),
      simpleSphere_(MeshImporter::ImportMesh(U"Models/SimpleSphereIco.obj")),
      trussMaterial_(CreateTrussMaterial()), darkMaterial_(CreateDarkMaterial()) {
    // Part by part in the order of the names, so a part's position matches its place in
    // `ActorPart`. Nothing is appended: actorParts_ must already have room for one element per
    // name.
    std::ranges::transform(ActorPartNames, actorParts_.begin(), Wizards::BodyResource::Load);
}

bool ModelResources::IsComplete() const {
    // These are the required items: both test cards, the bolt and every actor part. The pump, the
    // spheres and the materials have no say in the result.
    return videoTestCard_ && laserTestCard_ && powerBolt_ &&
           std::ranges::all_of(actorParts_, [](const auto& part) { return bool{part}; });
}

} // namespace Model::Base
