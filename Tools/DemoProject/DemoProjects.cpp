/*
 * Makes whole projects, each with a fresh Builder that Finish empties at the end. The demo and the
 * collection first take in the resources of all themes and then their objects, as these look
 * resources up in the project. The collection measures the objects of a row, sets them out on the
 * floor and points a camera at them, and each row starts behind the one before. The large project
 * needs no theme and draws its places from a random generator. As identities are numbered, moving
 * a call changes those of the nodes after it.
 */
#include "DemoProject/DemoProjects.h"

#include "Core/RandomGenerator.h"
#include "Core/Types/StringFormatter.h"
#include "DemoProject/Builder.h"
#include "DemoProject/SampleFixtures.h"
#include "Model/Base/Bodies/BodyModelBuilder.h"
#include "Model/Base/Cameras/CameraPosition.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/SceneState.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Selection/ObjectVisitor.h"

#include <algorithm>
#include <cmath>
#include <functional>

using namespace Model::Base;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;

std::unique_ptr<Project> DemoProjects::CreateSmallest() {
    Builder builder;
    builder.project->projectName.Store(U"Demo");
    SimulatorView& view = builder.AddView({0, 0, 20}, {});
    view.camera->transformation.Store(Matrix4f::CreateTranslation(0, 0, 20)); // Without zeros below zero.
    // Replaces the number that AddView has given to the camera.
    view.camera->SetIdentity(Uuid("00112233-4455-6677-8899-aabbccddeeff"));
    return builder.Finish();
}

namespace {

// Runs through all themes before the first object is made, so that an object can use what another
// theme brings. A theme without resources is passed over.
void AddResources(Builder& builder) {
    for (const Theme* const theme : Themes) {
        if (theme->addResources)
            theme->addResources(builder);
    }
}

// The universes are missing here: Builder::Finish adds them to all sets.
FilterSet& AddFilterSet(Builder& builder, const String& name, std::initializer_list<const Layer*> layers) {
    FilterSet& set = builder.AddNamed(builder.project->filterSets, name);
    for (const Layer* const layer : layers)
        set.AddLayer(*layer, false);
    return set;
}

// Reaches just the objects that are there by now, so CreateDemo calls it after the themes have
// added theirs.
void LetSceneryCastShadows(Project& project) {
    Selection::ObjectVisitor([](Object& object) {
        const Object::Kind kind = object.GetKind();
        if (kind == Object::Kind::Static || kind == Object::Kind::Truss || kind == Object::Kind::Wizard)
            object.affectsLight.Set(true, false);
    }).VisitProject(project);
}

} // namespace

std::unique_ptr<Project> DemoProjects::CreateDemo() {
    Builder builder;
    Project& project = *builder.project;
    project.projectName.Set(U"Demo", false);
    project.projectLocation.Set(U"Town hall", false);
    project.clientName.Set(U"Everybody", false);

    Layer& stage = builder.AddNamed(project.layers, U"Stage");
    Layer& house = builder.AddNamed(project.layers, U"House");
    house.screenColor.Set(Core::Types::Color(0xFF8080FF), false);
    Layer& room = builder.AddNamed(project.layers, U"Room");
    room.lockedSecond.Set(true, false); // A click into the dark selects nothing.
    project.currentDrawingLayer.Set(&stage, false);
    FilterSet& everything = AddFilterSet(builder, U"Everything", {&stage, &house, &room});
    AddResources(builder);

    // The program opens this one: the stage fills it, and a blackout shows the room. No icon stands in the
    // light. It looks level, so on plans it is an elevation.
    SimulatorView& show = builder.AddView({0, 2.5f, 10}, {0, 2.5f, 0});
    show.camera->ambientLighting.Store(0.2f);
    show.widgets.Store(false);
    // From above, from the front and from the left, each 20 m from the origin.
    builder.AddView({0, 20, 0}, {});
    builder.AddView({0, 0, 20}, {});
    builder.AddView({-20, 0, 0}, {});
    // The four views share one filter set and one plot style. A view that a theme adds further
    // down has to set its own.
    for (SimulatorView* const view : project.views) {
        view->layerSet.Set(&everything, false);
        view->plotStyle.Set(project.plotStyles.At(0), false);
    }
    for (const Theme* const theme : Themes) {
        if (theme->addToDemo)
            theme->addToDemo(builder);
    }
    LetSceneryCastShadows(project);
    auto& start = builder.AddNamed(project.cameraPositions, U"Start"); // "Position 1", which leads back.
    // A copy of the first view's camera, taken after the themes have run, so that both agree in
    // the finished project.
    start.transformation.Store(show.camera->GetTransformation());
    start.focalDistance.Store(show.camera->focalDistance);
    return builder.Finish();
}

// The collection

namespace {

constexpr float Gap = 0.5f; ///< Between objects.

/// With the object itself.
void ForEachPart(Object& object, std::function<void(Object&)> function) {
    Selection::ObjectVisitor(std::move(function)).VisitObject(object);
}

// Groups and annotations don't count themselves, so they can't push the neighbours in a row apart.
// The members of a group are parts of their own, and it is they who give it its size.
Extent GetBounds(Object& object) {
    Extent bounds;
    ForEachPart(object, [&bounds](Object& part) {
        if (part.GetKind() != Object::Kind::Group && part.GetKind() != Object::Kind::Annotation)
            bounds.Include(part.GetBounds({}));
    });
    return bounds;
}

/// In all scenes.
void Move(Object& object, const Vector3f& offset) {
    // Group and members get the same offset, as a member's place isn't relative to its group.
    const Matrix4f matrix = Matrix4f::CreateTranslation(offset);
    ForEachPart(object, [&matrix](Object& part) {
        // The offset stands on the right and so acts after the object's own turn: it goes along
        // the axes of the venue, not of the object.
        part.transformation.Store(part.transformation.Get() * matrix);
        for (SceneState* const state : part.sceneStates)
            state->transformation.Store(state->transformation.Get() * matrix);
    });
}

/// To sixteenths of a metre. So sums of places have no rounding errors, and groups stay between their
/// members.
float Snap(float length) {
    // A sixteenth has an exact binary form, which a tenth has not. 1.03 becomes 16.48 sixteenths,
    // then 16, and so 1.0; the shift is at most 1/32.
    return std::round(length * 16) / 16;
}

/// Puts the objects on the floor, one to the right of the other and in lines behind each other: so many rows
/// fit a view.
Extent Arrange(std::span<Object* const> objects, float front) {
    // Twice as many objects in a line as there are lines: 8 objects make two lines of 4, and 9
    // make one of 5 and one of 4.
    const auto lineLength =
        static_cast<size_t>(std::ceil(std::sqrt(2.0 * static_cast<double>(objects.size()))));
    Extent row;
    while (!objects.empty()) {
        const auto line = objects.first(std::min(lineLength, objects.size()));
        float left = 0;
        float depth = 0;
        float height = 0;
        for (Object* const object : line) {
            const Extent bounds = GetBounds(*object);
            // The left side goes to the running edge, the lowest point to the floor and the
            // foremost one to the front. Two neighbours are each shifted by at most 1/32 through
            // snapping, so at least 7/16 of the gap of 1/2 remains.
            Move(*object, {Snap(left - bounds.minimum.x), -bounds.minimum.y, Snap(front - bounds.maximum.z)});
            const Vector3f size = bounds.maximum - bounds.minimum;
            left += size.x + Gap;
            depth = std::max(depth, size.z);
            height = std::max(height, size.y);
            // Measured again, since the bounds above are those from before the move.
            row.Include(GetBounds(*object));
        }
        // With objects 2 m high and 1 m deep, the next line starts 4 m further back. For flat
        // ones, the gap is the least distance.
        front -= depth + std::max(1.5f * height, Gap); // The next line is seen above this one.
        objects = objects.subspan(line.size());
    }
    return row;
}

/// From the front or from the right, and a little from above.
SimulatorView& AddViewOf(Builder& builder, const Extent& bounds, bool fromSide = false) {
    // Seen from the right, the row's depth fills the width of the picture, so x and z change
    // places.
    const Vector3f size = bounds.maximum - bounds.minimum;
    const Vector3f centre = (bounds.maximum + bounds.minimum) * 0.5f;
    const float width = fromSide ? size.z : size.x;
    const float depth = fromSide ? size.x : size.z;
    // Far enough for the width or for height and depth, whichever needs more, and never below 1 m.
    // Half the depth comes on top, as the distance counts from the centre and the front is nearer.
    // A row 10 wide, 2 high and 4 deep needs 7, or 2.6 + 3.2 = 5.8; so it is 7 + 2 = 9.
    const float distance = std::max({0.7f * width, 1.3f * size.y + 0.8f * depth, 1.0f}) + depth / 2;
    // Its length is about 0.985, so the distance nearly holds.
    const Vector3f direction = fromSide ? Vector3f{0.9f, 0.4f, 0} : Vector3f{0, 0.4f, 0.9f};
    SimulatorView& view = builder.AddView(centre + direction * distance, centre);
    view.camera->ambientLighting.Store(0.5f); // No lamp shines there.
    return view;
}

} // namespace

std::unique_ptr<Project> DemoProjects::CreateCollection(std::span<const CollectionRow> rows) {
    Builder builder;
    Project& project = *builder.project;
    project.projectName.Set(U"Collection", false);
    AddResources(builder);
    float front = 0;
    // Kept until all rows are done: side views come last and don't shift the numbers of the front
    // views.
    std::vector<std::pair<Extent, FilterSet*>> sideViews;
    for (const CollectionRow& row : rows) {
        // New objects go to the end of the list, so those from this index on are the row's.
        const uint32_t first = project.objects.GetCount();
        row.add(builder);
        std::vector<Object*> objects;
        for (uint32_t i = first; i < project.objects.GetCount(); ++i)
            objects.push_back(project.objects.At(i));
        const Extent bounds = Arrange(objects, front);
        front = bounds.minimum.z - 2 * Gap;

        const String name = String::FromLatin1(row.name);
        Layer& layer = builder.AddNamed(project.layers, name);
        // Members of groups, too: this replaces a layer the row may have set, and the view's
        // filter set names just this one.
        for (Object* const object : objects)
            ForEachPart(*object, [&layer](Object& part) { part.layer.Set(&layer, false); });
        FilterSet& set = AddFilterSet(builder, name, {&layer});
        AddViewOf(builder, bounds).layerSet.Set(&set, false);
        if (row.hasSideView)
            sideViews.emplace_back(bounds, &set);
    }
    for (const auto& [bounds, set] : sideViews)
        AddViewOf(builder, bounds, true).layerSet.Set(set, false);
    return builder.Finish();
}

// The order of the themes is that of the rows, and so decides places and identities in the
// collection.
std::vector<CollectionRow> DemoProjects::GetRows() {
    std::vector<CollectionRow> rows;
    for (const Theme* const theme : Themes)
        rows.insert(rows.end(), theme->rows.begin(), theme->rows.end());
    return rows;
}

// The large one

namespace {

/// All of one width share their mesh.
Static& AddBox(Builder& builder, DocumentNodeList<Object>& list, float width) {
    BodyModelBuilder box;
    box.AddBox({width, 1, 1});
    auto& item = builder.Add<Object, Static>(list);
    item.body->model.Store(StoredBodyModel::Share(box.Finish(), builder.project->bodyModelStore.Get()));
    return item;
}

} // namespace

std::unique_ptr<Project> DemoProjects::CreateLarge(uint32_t objects, uint32_t heads) {
    constexpr uint32_t Layers = 20;
    constexpr uint32_t GroupSize = 9;
    Builder builder;
    Project& project = *builder.project;
    // Held until the function returns, Finish included. The project outlives it in the returned
    // pointer.
    const DocumentWriteTransactionLock transaction(&project);
    builder.AddView({0, 2, 14}, {0, 2.5f, 0});
    for (uint32_t i = 0; i < Layers; ++i)
        builder.AddNamed(project.layers, Core::Types::Format(U"Layer {0}", i + 1));
    for (const auto* const name : {U"Morning", U"Noon", U"Evening"})
        builder.AddNamed(project.scenes, String::FromUtf32(name));
    project.currentScene.Set(project.scenes.At(0), false);

    // A fixed seed, so that each run draws the same series.
    Core::RandomGenerator random(1);
    const auto getNumber = [&random](float limit) {
        // From 0 to just below the limit, in 100,000 steps: of 50 m, each is half a millimetre.
        return static_cast<float>(random.Next() % 100'000) / 100'000 * limit;
    };
    // The last group takes what is left: 20 objects make groups of 9, 9 and 2.
    for (uint32_t i = 0; i < objects; i += GroupSize) {
        auto group = std::make_unique<Group>(&project);
        builder.Identify(*group);
        for (uint32_t object = i; object < std::min(i + GroupSize, objects); ++object) {
            // Ten widths from 1 to 10, so many boxes can share few meshes.
            const auto width = static_cast<float>(1 + object % 10);
            // Each group starts at a multiple of nine, so a full one has three boxes and six
            // planes.
            Object& added = object % 3 == 0 ? static_cast<Object&>(AddBox(builder, group->members, width))
                                            : builder.AddPlane(group->members, {}, width, 1);
            // Neighbours lie on successive layers, so a group spreads over as many layers as it
            // has members.
            added.layer.Set(project.layers.At(object % Layers), false);
            // Anywhere in the venue, and turned.
            const Vector3f position{getNumber(50), getNumber(10), getNumber(50)};
            const Vector3f angles{getNumber(3), getNumber(3), getNumber(3)};
            // Turned about its own origin first and then moved. The other way round, the turn
            // would swing it about the venue's origin.
            added.transformation.Store(Matrix4f::CreateFromEulerAngles(angles) *
                                       Matrix4f::CreateTranslation(position));
        }
        // Groups 0, 4, 8 and so on, which are objects 0 to 8, 36 to 44 and 72 to 80.
        group->includeInScenes.Store(i / GroupSize % 4 == 0);
        project.objects.AppendWithoutUndo(std::move(group));
    }
    for (uint32_t i = 0; i < heads; ++i) {
        std::unique_ptr<LightingFixture> head = SampleFixtures::CreateMovingHead(builder);
        head->transformation.Store(Matrix4f::CreateTranslation(getNumber(50), getNumber(10), getNumber(50)));
        head->layer.Store(project.layers.At(i % Layers));
        project.objects.AppendWithoutUndo(std::move(head));
    }
    return builder.Finish();
}
