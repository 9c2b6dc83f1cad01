/*
 * Creates the shared stock of a project: images, universes, materials, library items, seats and
 * scenes. AddResources runs the helpers in turn, and other themes later pick up the results by
 * index or name, such as the first universe or the material Sky, so names and order matter to
 * them. The two pictures are computed pixel by pixel and kept in the project's image store under
 * fixed identifiers. Where an edit changes an object's identity, the builder identifies it again
 * afterwards.
 */
#include "Core/Imaging/Image.h"
#include "Core/Imaging/Resample.h"
#include "DemoProject/Builder.h"
#include "DemoProject/Theme.h"
#include "Model/Base/Cameras/CameraPosition.h"
#include "Model/Base/Cameras/CameraPositionCatalog.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Resources/Filter.h"
#include "Model/Base/Resources/FrameList.h"
#include "Model/Base/Resources/Gobo.h"
#include "Model/Base/Resources/MappingRegion.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/PlotSymbol.h"
#include "Model/Base/Resources/TextureGenerator.h"
#include "Model/Base/Resources/VideoCapture.h"
#include "Model/Base/Scenery/EnvironmentImage.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/Plots/PlotStyle.h"

#include <cmath>

using namespace Model::Base;
using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// A dusk that is darker at the top.
ImageStoredImageData::Handle CreateSky(Project& project) {
    constexpr uint32_t Width = 64;
    constexpr uint32_t Height = 32;
    // The identifier is fixed, so a second call creates the same image under the same identifier.
    // AddLibraryItems looks it up that way.
    constexpr Core::Types::Uuid Id("c0b2d9a4-0a35-4a4f-9a52-7b1f5c1e6d11");
    const auto image = Core::Imaging::Image::Create(Id, Width, Height, Core::Imaging::Alpha::Opaque,
                                                    Core::Imaging::PixelFormat::Bgra8);
    for (uint32_t i = 0; i < Width * Height; ++i) {
        // The integer division gives the row, 0 to 31, so light runs from 0 to 124. The top row
        // becomes 0xFF000040 and the bottom row 0xFF7C3EBC; no channel exceeds 255, so none spills
        // into its neighbour.
        const uint32_t light = i / Width * 4;
        image->GetPixels()[i] = 0xFF000000 | light << 16 | light / 2 << 8 | (64 + light);
    }
    return ImageStoredImageData::Create(image->GetImageData(), project.imageStore.Get());
}

/// The town hall's: a beam that falls on a stage, on a round badge of radius 1. Clear beside it.
uint32_t GetLogoColor(float x, float y) {
    constexpr float Lamp = -0.62f;
    constexpr float Stage = 0.5f;
    const float radius = std::hypot(x, y);
    // Grows in a straight line from 0.1 at the lamp to 0.52 at the stage, which is the half width
    // of the ellipse below, so beam and stage meet at their edges. Here y points down.
    const float beam = 0.1f + 0.42f * (y - Lamp) / (Stage - Lamp); // Half its width.
    // Outside the badge the colour is that of the rim with an alpha of 0, so that scaling down
    // does not blend a foreign colour into the edge.
    if (radius > 0.93f)
        return radius > 1 ? 0xE8B04A : 0xFFE8B04A;
    // Tested ahead of the beam, because the ellipse reaches up to y = 0.36 and has to cover the
    // beam's lower end.
    if (std::hypot(x / 0.52f, (y - Stage) / 0.14f) < 1)
        return 0xFFFFF3D0;
    if (y > Lamp && y < Stage && std::abs(x) < beam)
        return 0xFFE8B04A;
    return y > Stage ? 0xFF3A2A5E : 0xFF1C1733;
}

ImageStoredImage::Handle CreateLogo(Project& project) {
    constexpr uint32_t Size = 192;
    // With 4 times the size, 16 drawn pixels go into each pixel of the result.
    constexpr uint32_t DrawnSize = 4 * Size; ///< For smooth edges.
    constexpr Core::Types::Uuid Id("c0b2d9a4-0a35-4a4f-9a52-7b1f5c1e6d13");
    std::vector<uint32_t> drawn;
    for (uint32_t i = 0; i < DrawnSize * DrawnSize; ++i) {
        const auto scale = [](uint32_t pixel) {
            // Takes the centre of a pixel and maps it to -1 to 1: pixel 0 gives about -0.9987 and
            // pixel 767 about 0.9987, so the picture is symmetrical.
            return (static_cast<float>(pixel) + 0.5f) * 2 / DrawnSize - 1;
        };
        drawn.push_back(GetLogoColor(scale(i % DrawnSize), scale(i / DrawnSize)));
    }
    const auto image = Core::Imaging::Image::Create(Id, Size, Size, Core::Imaging::Alpha::Present,
                                                    Core::Imaging::PixelFormat::Bgra8);
    Core::Imaging::ResampleBgra(drawn.data(), DrawnSize, DrawnSize, image->GetPixels().data(), Size, Size);
    return ImageStoredImage::Create(image, project.imageStore.Get());
}

void AddUniversesAndMaterials(Builder& builder) {
    Project& project = *builder.project;
    project.drawingLogo.Set(CreateLogo(project), false);
    const ImageStoredImageData::Handle sky = CreateSky(project);

    // Stage goes in before House, which matters to the themes that ask for universe 0.
    DmxUniverse& universe = builder.AddNamed(project.universes, U"Stage");
    universe.patchBase.Set(1, false);
    builder.AddNamed(project.universes, U"House").patchBase.Set(2, false);
    project.patchStartAddress.universe.Set(&universe, false);
    project.patchStartAddress.channel.Set(100, false);
    builder.AddNamed(project.videoCaptures, U"Camera in the pit");
    builder.AddNamed(project.mappingRegions, U"Left half").width.Set(960, false);

    auto& wall = builder.Add(project.textureGenerators, TextureGenerator::Kind::Matrix);
    // At three levels for each of the 8 by 4 pixels the wall takes 96 channels, 120 to 215.
    wall.columns.Set(8, false);
    wall.rows.Set(4, false);
    wall.patchMode.Set(TextureGenerator::PatchMode::Rgb, false);
    wall.patch.universe.Set(&universe, false);
    wall.patch.channel.Set(120, false);
    builder.AddNamed(project.materials, U"Black cloth").baseColor.Set(Core::Types::Color(0xFF101010), false);
    Material& pixels = builder.AddNamed(project.materials, U"LED wall");
    pixels.textureGenerator.Set(&wall, false);
    pixels.width.Set(0.4f, false); // Each panel shows the whole picture.
    pixels.height.Set(0.4f, false);
    builder.AddNamed(project.materials, U"Sky").image.Set(sky, false);
    builder.Identify(wall); // Edits have given these a fresh identity.
    // Has to stay behind the last edit of a material, or that edit would replace the identity
    // again. The loop covers all materials of the project, including any from before.
    for (Material* const material : project.materials)
        builder.Identify(*material);
}

/// What fixtures are made of, from the library.
void AddLibraryItems(Builder& builder) {
    Project& project = *builder.project;
    Filter& filter = builder.AddNamed(project.filters, U"Straw");
    filter.color.Store(FilterColor::FromSrgb(0xFFFFE0A0));
    Gobo& gobo = builder.AddNamed(project.gobos, U"Horizon");
    // The handle that CreateSky returns lives until the end of this statement, so the image data
    // is still held while Find looks for it.
    gobo.image.Store(ImageStoredImage::Find(CreateSky(project)->GetId(), project.imageStore.Get()));

    FrameList& magazine = builder.AddNamed(project.frameLists, U"Magazine");
    // The first frame stays empty, which puts the filter at index 1 and the gobo at index 2.
    builder.Add(magazine.frames);
    builder.Add(magazine.frames).filter.Store(filter.Clone(&project));
    builder.Add(magazine.frames).gobo.Store(gobo.Clone(&project));
    // The frame holds a clone and not the filter from the project, so the clone needs an identity
    // of its own.
    builder.Identify(*magazine.frames.At(1)->filter.Get());
    magazine.originalIdentity = builder.Identify(magazine).GetIdentity(); // Its frames were edits.

    PlotSymbol& symbol = builder.AddNamed(project.plotSymbols, U"Triangle");
    symbol.SetShapes({{0, {{0, 0.2f}, {0.1f, -0.1f}, {-0.1f, -0.1f}}}});
    symbol.libraryIdentity = builder.Identify(symbol).GetIdentity(); // The shapes were an edit, too.
}

void AddCameraPositions(Builder& builder) {
    auto& catalogue = builder.AddNamed(builder.project->cameraPositionCatalogs, U"Seats");
    catalogue.number.Set(1, false);
    const std::pair<String, Vector3f> seats[] = {
        {U"Stalls", {0, 1.5f, 10}}, {U"Balcony", {0, 6, 16}}, {U"Box", {-7, 4, 5}}};
    for (const auto& [name, eye] : seats) {
        CameraPosition& position = builder.AddNamed(catalogue.positions, name);
        // The position is already in the list when it is counted, so the numbers run 1, 2, 3.
        position.number.Set(catalogue.positions.GetCount(), false);
        position.transformation.Set(Matrix4f::CreateTranslation(eye), false);
    }
}

void AddResources(Builder& builder) {
    Project& project = *builder.project;
    AddUniversesAndMaterials(builder);
    AddLibraryItems(builder);
    AddCameraPositions(builder);
    builder.AddNamed(project.plotStyles, U"Plain");
    builder.AddNamed(project.fixtureGroups, U"All").number.Set(1, false);
    const uint8_t state[] = {1, 2, 3};
    project.uiSettings.SetData(U"TransformDialog", state);
    // Day becomes the current scene; Night is only added.
    project.currentScene.Set(&builder.AddNamed(project.scenes, U"Day"), false);
    builder.AddNamed(project.scenes, U"Night");
}

void AddEnvironment(Builder& builder) {
    // Needs the material Sky, so AddResources must have run on this project.
    builder.AddObject<EnvironmentImage>().image.Set(builder.FindMaterial(U"Sky").image.Get(), false);
}

} // namespace

const Theme Resources{
    .addResources = AddResources,
    .rows = {{"environment", {2023000011, 2024000004, 2024000018}, AddEnvironment}},
};
