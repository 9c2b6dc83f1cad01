#include "DemoProject/DemoProjects.h"

#include "Core/Imaging/Image.h"
#include "Core/RandomGenerator.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Resources/Filter.h"
#include "Model/Base/Resources/FrameList.h"
#include "Model/Base/Resources/Gobo.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/PlotSymbol.h"
#include "Model/Base/Resources/TextureGenerator.h"
#include "Model/Base/Resources/VideoCapture.h"
#include "Model/Base/Scenery/CameraPosition.h"
#include "Model/Base/Scenery/CameraPositionCatalog.h"
#include "Model/Base/Scenery/EnvironmentImage.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/SceneState.h"
#include "Model/Base/Scenery/SimulatorView.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/Plots/PlotStyle.h"

#include <algorithm>
#include <utility>

using namespace Model::Base;
using Core::Types::Ref;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

namespace {

/// Numbers the identities, so that each run gives the same.
class Builder {
public:
    const std::unique_ptr<Project> project = Project::Create();

    template <typename T>
    T& Identify(T& node) {
        constexpr Uuid Space("5d0c5d53-6a2f-4c6e-8d0b-1f2a4e8c7b90");
        node.SetIdentity(Uuid::CreateNameBased(Space, ++count_));
        return node;
    }

    template <typename T, typename Item = T, typename... Arguments>
    Item& Add(DocumentNodeList<T>& list, Arguments... arguments) {
        auto item = std::make_unique<Item>(project.get(), arguments...);
        Item& added = Identify(*item);
        list.AppendWithoutUndo(std::move(item));
        return added;
    }
    /// For the many classes with a name. It is stored without a notice, for an edit would change the identity
    /// of materials and the like.
    template <typename T>
    T& AddNamed(DocumentNodeList<T>& list, const String& name) {
        T& item = Add(list);
        item.name.Store(name);
        return item;
    }

    SimulatorView& AddView(uint32_t number, const Vector3f& eye, const Vector3f& target) {
        std::unique_ptr<SimulatorView> view = SimulatorView::Create(project.get(), number, eye, target);
        Identify(*view->camera.Get());
        view->type.Store(SimulatorView::Types::Live);
        return *project->views.AppendWithoutUndo(std::move(view));
    }

    FocusPlane& AddPlane(DocumentNodeList<Object>& list, Layer& layer, const Vector3f& position, float width,
                         float height) {
        auto& plane = Add<Object, FocusPlane>(list);
        plane.width.Set(width, false);
        plane.height.Set(height, false);
        plane.layer.Set(&layer, false);
        plane.SetTransformation(Matrix4f::CreateTranslation(position), false);
        return plane;
    }

    /// Nothing can be undone, and what nodes have made by themselves gets its number, too.
    std::unique_ptr<Project> Finish() {
        Selection::ObjectVisitor([this](Object& object) {
            for (Object::SceneState* const state : object.sceneStates)
                Identify(*state);
        }).VisitProject(*project);
        project->GetUndo().Clear();
        return std::move(const_cast<std::unique_ptr<Project>&>(project));
    }

private:
    uint32_t count_ = 0;
};

/// With its members, in the current scene.
void Move(Group& group, const Vector3f& offset) {
    const Matrix4f matrix = Matrix4f::CreateTranslation(offset);
    group.Transform(PlotSpace::World, matrix, Object::TransformMode::AboutOrigin, false);
    for (Object* const member : group.members)
        member->Transform(PlotSpace::World, matrix, Object::TransformMode::AboutOrigin, false);
}

/// A dusk that is darker at the top.
ImageStoredImageData::Handle CreateSky(Project& project) {
    constexpr uint32_t Width = 64;
    constexpr uint32_t Height = 32;
    constexpr Uuid Id("c0b2d9a4-0a35-4a4f-9a52-7b1f5c1e6d11");
    const auto image = Core::Imaging::Image::Create(Id, Width, Height, Core::Imaging::Alpha::Opaque,
                                                    Core::Imaging::PixelFormat::Bgra8);
    for (uint32_t i = 0; i < Width * Height; ++i) {
        const uint32_t light = i / Width * 4;
        image->GetPixels()[i] = 0xFF000000 | light << 16 | light / 2 << 8 | (64 + light);
    }
    return ImageStoredImageData::Create(image->GetImageData(), project.imageStore.Get());
}

void AddResources(Builder& builder) {
    Project& project = *builder.project;
    const ImageStoredImageData::Handle sky = CreateSky(project);
    project.drawingLogo.Set(ImageStoredImage::Find(sky->GetId(), project.imageStore.Get()), false);
    auto& environment = builder.Add<Object, EnvironmentImage>(project.objects);
    environment.image.Set(sky, false);

    DmxUniverse& universe = builder.AddNamed(project.universes, U"Stage");
    universe.patchBase.Set(1, false);
    builder.AddNamed(project.universes, U"House").patchBase.Set(2, false);
    project.patchStartAddress.universe.Set(&universe, false);
    project.patchStartAddress.channel.Set(100, false);
    builder.AddNamed(project.videoCaptures, U"Camera in the pit");

    auto& wall = builder.Add(project.textureGenerators, TextureGenerator::Kind::Matrix);
    wall.columns.Set(16, false);
    wall.rows.Set(9, false);
    wall.patch.universe.Set(&universe, false);
    builder.AddNamed(project.materials, U"Black cloth").baseColor.Set(Core::Types::Color(0xFF101010), false);
    builder.AddNamed(project.materials, U"LED wall").textureGenerator.Set(&wall, false);
    builder.AddNamed(project.materials, U"Sky").image.Set(sky, false);
    builder.Identify(wall); // Edits have given these a fresh identity.
    for (Material* const material : project.materials)
        builder.Identify(*material);
}

/// What fixtures are made of, from the library.
void AddLibraryItems(Builder& builder) {
    Project& project = *builder.project;
    Filter& filter = builder.AddNamed(project.filters, U"Straw");
    filter.color.Store(FilterColor::FromSrgb(0xFFFFE0A0));
    Gobo& gobo = builder.AddNamed(project.gobos, U"Horizon");
    gobo.image.Store(project.drawingLogo.Get());

    FrameList& magazine = builder.AddNamed(project.frameLists, U"Magazine");
    builder.Add(magazine.frames);
    builder.Add(magazine.frames).filter.Store(filter.Clone(&project));
    builder.Add(magazine.frames).gobo.Store(gobo.Clone(&project));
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
        position.number.Set(catalogue.positions.GetCount(), false);
        position.transformation.Set(Matrix4f::CreateTranslation(eye), false);
    }
}

} // namespace

std::unique_ptr<Project> DemoProjects::CreateSmallest() {
    Builder builder;
    builder.project->projectName.Store(U"Demo");
    SimulatorView& view = builder.AddView(1, {0, 0, 20}, {});
    view.camera->transformation.Store(Matrix4f::CreateTranslation(0, 0, 20)); // Without zeros below zero.
    view.camera->SetIdentity(Uuid("00112233-4455-6677-8899-aabbccddeeff"));
    return builder.Finish();
}

std::unique_ptr<Project> DemoProjects::CreateDemo() {
    Builder builder;
    Project& project = *builder.project;
    project.projectName.Set(U"Demo", false);
    project.projectLocation.Set(U"Town hall", false);
    project.clientName.Set(U"Everybody", false);

    Layer& stage = builder.AddNamed(project.layers, U"Stage");
    Layer& house = builder.AddNamed(project.layers, U"House");
    house.screenColor.Set(Core::Types::Color(0xFF8080FF), false);
    FilterSet& everything = builder.AddNamed(project.filterSets, U"Everything");
    everything.AddLayer(stage, false);
    everything.AddLayer(house, false);
    project.currentDrawingLayer.Set(&stage, false);
    Model::Plots::PlotStyle& style = builder.AddNamed(project.plotStyles, U"Plain");

    // The program opens the first one.
    builder.AddView(1, {0, 2, 14}, {0, 2.5f, 0});
    builder.AddView(2, {0, 20, 0}, {});
    builder.AddView(3, {0, 0, 20}, {});
    builder.AddView(4, {-20, 0, 0}, {});
    for (SimulatorView* const view : project.views) {
        view->layerSet.Set(&everything, false);
        view->plotStyle.Set(&style, false);
    }

    AddResources(builder);
    AddLibraryItems(builder);
    builder.AddNamed(project.fixtureGroups, U"All").number.Set(1, false);
    const uint8_t state[] = {1, 2, 3};
    project.uiSettings.SetData(U"TransformDialog", state);
    for (const DmxUniverse* const universe : project.universes)
        everything.AddLayer(*universe, false);
    AddCameraPositions(builder);

    Scene& day = builder.AddNamed(project.scenes, U"Day");
    Scene& night = builder.AddNamed(project.scenes, U"Night");
    project.currentScene.Set(&day, false);
    builder.AddPlane(project.objects, stage, {}, 12, 8);
    builder.AddPlane(project.objects, house, {0, 0, 12}, 16, 12);
    auto& risers = builder.Add<Object, Group>(project.objects);
    for (int i = 0; i < 3; ++i) {
        const auto step = static_cast<float>(i);
        builder.AddPlane(risers.members, stage, {0, 0.5f * (step + 1), -2 - step}, 4, 1);
    }
    risers.CenterOnMembers();
    risers.unit.Set(U"1", false);
    risers.includeInScenes.Set(true, false);
    project.currentScene.Set(&night, false);
    Move(risers, {4, 0, 0});
    project.currentScene.Set(&day, false);
    return builder.Finish();
}

std::unique_ptr<Project> DemoProjects::CreateLarge(uint32_t planes) {
    constexpr uint32_t Layers = 20;
    constexpr uint32_t GroupSize = 9;
    Builder builder;
    Project& project = *builder.project;
    const DocumentWriteTransactionLock transaction(&project);
    builder.AddView(1, {0, 2, 14}, {0, 2.5f, 0});
    for (uint32_t i = 0; i < Layers; ++i)
        builder.AddNamed(project.layers, Core::Types::Format(U"Layer {0}", i + 1));
    for (const auto* const name : {U"Morning", U"Noon", U"Evening"})
        builder.AddNamed(project.scenes, String::FromUtf32(name));
    project.currentScene.Set(project.scenes.At(0), false);

    Core::RandomGenerator random(1);
    const auto getNumber = [&random](float limit) {
        return static_cast<float>(random.Next() % 100'000) / 100'000 * limit;
    };
    for (uint32_t i = 0; i < planes; i += GroupSize) {
        auto group = std::make_unique<Group>(&project);
        builder.Identify(*group);
        for (uint32_t plane = i; plane < std::min(i + GroupSize, planes); ++plane) {
            FocusPlane& added = builder.AddPlane(group->members, *project.layers.At(plane % Layers), {},
                                                 static_cast<float>(1 + plane % 10), 1);
            // Anywhere in the venue, and turned.
            const Vector3f position{getNumber(50), getNumber(10), getNumber(50)};
            const Vector3f angles{getNumber(3), getNumber(3), getNumber(3)};
            added.transformation.Store(Matrix4f::CreateFromEulerAngles(angles) *
                                       Matrix4f::CreateTranslation(position));
        }
        group->includeInScenes.Store(i / GroupSize % 4 == 0);
        project.objects.AppendWithoutUndo(std::move(group));
    }
    return builder.Finish();
}
