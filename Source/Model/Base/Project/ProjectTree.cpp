/*
 * Builds a project from a tree of named blocks, in several passes over the children of its root.
 * `ProjectTree::Deserialize` checks the root and the version, then fills a new project within one
 * write transaction: images first, next single values, then items, and at last what refers to
 * items or completes them. Items go through a table of readers that are tried in turn, each of
 * which answers whether the block was its own. The context goes along through the steps with the
 * version and any failure, which becomes an error at the end.
 */
#include "Model/Base/Project/ProjectTree.h"

#include "Model/Base/Bodies/BodyModelStore.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Project/ConvertedMaterials.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectCompletion.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Resources/Filter.h"
#include "Model/Base/Resources/FrameList.h"
#include "Model/Base/Resources/Gobo.h"
#include "Model/Base/Resources/ImageStore.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Universes/MediaPlayer.h"
#include "Model/Base/Universes/Snapshot.h"
#include "Model/Plots/Plot.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/Reports/Report.h"

namespace Model::Base {

using Core::IO::BlockTree;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Vector3f;
using Reading = ProjectDeserializationContext;
using Code = ProjectError::Code;

namespace {

namespace Since {
// Blocks of frame lists count from this version on: 1080004 reads them, 1080003 does not.
constexpr uint32_t FrameLists = 1080004;
// The first version that is refused here: 219999999 is still read as a tree, 220000000 gives
// `TooNew`.
constexpr uint32_t Stream = 220000000;
} // namespace Since

// Values

/// Its coordinates are children of their own.
void ReadVector(Reading& context, const BlockTree& tree, const String& name,
                DocumentProperty<Vector3f>& property) {
    // Starts from the value that the property has, and stores once after all three coordinates.
    // The name is a prefix: `CloneAngle` reads `CloneAngleX`, `CloneAngleY` and `CloneAngleZ`.
    Vector3f value = property.Get();
    tree.GetValue(context, name + U"X", value.x);
    tree.GetValue(context, name + U"Y", value.y);
    tree.GetValue(context, name + U"Z", value.z);
    property.Store(value);
}

void ReadTexts(Reading& context, const BlockTree& tree, Project& project) {
    ReadProperty(context, tree, U"ProjectName", project.projectName);
    ReadProperty(context, tree, U"ProjectLocation", project.projectLocation);
    ReadProperty(context, tree, U"ProjectDate", project.projectDate);
    ReadProperty(context, tree, U"ClientName", project.clientName);
    // Needs the image store filled, which `Deserialize` does before it calls this. Without the
    // block the property stays untouched.
    if (const BlockTree* const logo = tree.FindChild(U"DrawingLogo"))
        project.drawingLogo.Store(
            ImageStoredImage::DeserializeBlockTree(context, *logo, project.imageStore.Get()));
    ReadProperty(context, tree, U"AuthorName", project.authorName);
    // A second name for the same property, as is `DrawingVersion` below. It is read after
    // `AuthorName`, so the order matters if a tree holds both.
    ReadProperty(context, tree, U"DrawingAuthor", project.authorName);
    ReadProperty(context, tree, U"VersionName", project.versionName);
    ReadProperty(context, tree, U"DrawingVersion", project.versionName);
}

void ReadSettings(Reading& context, const BlockTree& tree, Project& project) {
    ReadVector(context, tree, U"InsertionPointOffset", project.insertionPointOffset);
    ReadVector(context, tree, U"TransformOffset", project.transformOffset);
    ReadVector(context, tree, U"TransformAngle", project.transformAngle);
    ReadVector(context, tree, U"CloneOffset", project.cloneOffset);
    ReadVector(context, tree, U"CloneAngle", project.cloneAngle);
    ReadProperty(context, tree, U"CloneCount", project.cloneCount);
    ReadProperty(context, tree, U"SequentialUnitPrefix", project.sequentialUnitPrefix);
    ReadProperty(context, tree, U"SequentialUnitPostfix", project.sequentialUnitPostfix);
    ReadProperty(context, tree, U"SequentialUnitStart", project.sequentialUnitStart);
    ReadProperty(context, tree, U"SequentialUnitOverlap", project.sequentialUnitOverlap);
    ReadProperty(context, tree, U"SequentialUnitGap", project.sequentialUnitGap);
    ReadProperty(context, tree, U"SequentialCircuitPrefix", project.sequentialCircuitPrefix);
    ReadProperty(context, tree, U"SequentialCircuitPostfix", project.sequentialCircuitPostfix);
    ReadProperty(context, tree, U"SequentialCircuitStart", project.sequentialCircuitStart);
    ReadProperty(context, tree, U"SequentialCircuitOverlap", project.sequentialCircuitOverlap);
    ReadProperty(context, tree, U"SequentialCircuitGap", project.sequentialCircuitGap);
    ReadProperty(context, tree, U"SequentialChannelStart", project.sequentialChannelStart);
    ReadProperty(context, tree, U"SequentialChannelOverlap", project.sequentialChannelOverlap);
    ReadProperty(context, tree, U"SequentialChannelGap", project.sequentialChannelGap);
}

// Looks the item up by its identity in a list of the same project, so it has to run after
// `ReadItems` has filled that list. A missing or nil identity leaves the reference as it is.
template <auto Reference, auto List>
void ReadCurrent(Reading& context, const BlockTree& tree, const String& name, Project& project) {
    Uuid identity;
    if (tree.GetUuid(context, name, identity) && !identity.IsNil())
        (project.*Reference).Set((project.*List).Find(identity), false);
}

// Items

/// False for a block of another class.
using ItemReader = bool (*)(Reading&, const BlockTree&, Project&);

// The last parameter has no name because only its type counts: it lets the compiler deduce `T`
// from the list. `Object` has a branch of its own since it takes the project by reference, the
// others by pointer.
template <typename T>
std::unique_ptr<T> ReadItem(Reading& context, const BlockTree& block, Project& project,
                            const DocumentNodeList<T>&) {
    if constexpr (std::is_same_v<T, Object>)
        return Object::DeserializeBlockTree(context, block, project);
    else
        return T::DeserializeBlockTree(context, block, &project);
}

// Makes one plain function for each list, which is what the table of readers can hold. A null item
// leaves the list untouched and lets the next reader try; otherwise the list takes ownership.
template <auto List>
bool ReadInto(Reading& context, const BlockTree& block, Project& project) {
    auto item = ReadItem(context, block, project, project.*List);
    if (!item)
        return false;
    (project.*List).AppendWithoutUndo(std::move(item));
    return true;
}

bool ReadBodyModels(Reading& context, const BlockTree& block, Project& project) {
    return project.bodyModelStore->DeserializeBlockTree(context, block, project.imageStore.Get());
}

/// Filter sets that were read before hold it from now on.
bool ReadUniverse(Reading& context, const BlockTree& block, Project& project) {
    if (!ReadInto<&Project::universes>(context, block, project))
        return false;
    // `GetLast` is the universe that `ReadInto` has just appended. With blocks in the order set A,
    // universe, set B, only A gets its layer here.
    for (FilterSet* const set : project.filterSets)
        set->AddLayer(*project.universes.GetLast(), false);
    return true;
}

// The version is tested first, so that an older project's block is not even parsed. No reader
// comes after this one in the table, so such a block is passed over without an error.
bool ReadFrameList(Reading& context, const BlockTree& block, Project& project) {
    return context.version >= Since::FrameLists && ReadInto<&Project::frameLists>(context, block, project);
}

/// Each block goes to the first one that knows it.
constexpr ItemReader ItemReaders[] = {
    ReadBodyModels,
    ReadInto<&Project::views>,
    ReadInto<&Project::layers>,
    ReadInto<&Project::filterSets>,
    ReadUniverse,
    ReadInto<&Project::snapshots>,
    ReadInto<&Project::mediaPlayers>,
    ReadInto<&Project::scenes>,
    ReadInto<&Project::objects>,
    ReadInto<&Project::materials>,
    ReadInto<&Project::filters>,
    ReadInto<&Project::gobos>,
    ReadInto<&Project::plotStyles>,
    ReadInto<&Project::plots>,
    ReadInto<&Project::reports>,
    ReadFrameList,
};

// Keeps the order of the blocks in the tree, on which `ReadUniverse` depends. Failure is checked
// after each block, not after each reader: when one fails and returns false, the later ones still
// see the same block.
void ReadItems(Reading& context, const BlockTree& tree, Project& project) {
    for (const BlockTree* const block : tree.GetChildren()) {
        for (const ItemReader read : ItemReaders)
            if (read(context, *block, project))
                break;
        if (context.IsFailed())
            return;
    }
}

/// Old projects had haze everywhere. It follows the venue from its next change on.
void AddHaze(Project& project) {
    // The list returns its item by a more general type; the cast holds because the item was made
    // as `Smoke` in the same line.
    auto& haze = static_cast<Smoke&>(*project.objects.AppendWithoutUndo(std::make_unique<Smoke>(&project)));
    haze.width.Set(40, false);
    haze.height.Set(20, false);
    haze.depth.Set(30, false);
    haze.SetTransformation(Core::Types::Composite::Matrix4f::CreateTranslation(0, 10, 0), false);
    haze.autoSize.Store(true);
}

} // namespace

std::unique_ptr<Project> ProjectTree::Deserialize(Reading& context, const BlockTree& tree, bool isTvo,
                                                  ProjectError& error) {
    if (tree.GetName() != U"Project")
        return error.Set(Code::NoProject);
    // Goes into the context because later steps, such as `ReadFrameList`, look for it there.
    tree.GetValue(context, U"SoftwareVersion", context.version);
    if (context.version >= Since::Stream)
        return error.Set(Code::TooNew);

    std::unique_ptr<Project> project = Project::Create();
    project->storedVersion = context.version;
    {
        // The lock works on the raw pointer. The inner braces end it before the project is handed
        // out or, after a failure, destroyed.
        const DocumentWriteTransactionLock transaction(project.get());
        project->BeginLoading();
        // A pass of its own ahead of the others: the logo and the body models are given this store
        // while they are read, wherever their blocks stand in the tree.
        for (const BlockTree* const block : tree.GetChildren())
            project->imageStore->DeserializeBlockTree(context, *block);
        ReadTexts(context, tree, *project);
        ReadSettings(context, tree, *project);
        tree.ReadChildren(context, U"UISettings", project->uiSettings);
        ReadItems(context, tree, *project);
        ProjectCompletion::NumberUniverses(*project);
        // Has to wait for the texts and items, since before them nothing read from the tree could
        // have claimed an image.
        project->imageStore->RemoveUnused();
        tree.ReadChildren(context, U"PatchStartAddress", project->patchStartAddress);
        ReadProperty(context, tree, U"PatchFixtureOverlap", project->patchFixtureOverlap);
        ReadCurrent<&Project::currentScene, &Project::scenes>(context, tree, U"CurrentSceneIdentifier",
                                                              *project);
        ReadCurrent<&Project::currentDrawingLayer, &Project::layers>(
            context, tree, U"CurrentDrawingLayerIdentifier", *project);
        // Skipped after a failure, when items may be missing. The steps below run in either case.
        if (!context.IsFailed())
            ProjectCompletion::Complete(context, *project);
        context.convertedMaterials->RemoveSources(*project);
        // A ".tvo" project without views gets the default ones and no haze. Any other project,
        // also a ".tvo" one with views, gets haze.
        if (isTvo && project->views.IsEmpty())
            project->CreateDefaultViews();
        else
            AddHaze(*project);
        // Nothing returns between `BeginLoading` and here, so the two stay paired after a failure,
        // too.
        project->EndLoading();
    }
    if (context.IsFailed())
        return error.Set(Code::Unreadable, context.GetMessage());
    return project;
}

} // namespace Model::Base
