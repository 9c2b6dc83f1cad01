/*
 * Holds the lists of a project together: it walks them for visitors, numbers layers and universes,
 * and gathers notices of change. PropertyChanged handles the project's own lists and values,
 * ChildItemPropertyChanged those of its items; both do their own work first, then pass the notice
 * to Document. While the project is silent both return at once, so EndLoading has to make up for
 * what was left out. A changed drawing only sets geometryChanged_, which the end of the
 * transaction or of a deferral turns into one notice.
 */
#include "Model/Base/Project/Project.h"

#include "Model/Base/Bodies/BodyModelStore.h"
#include "Model/Base/Cameras/CameraPositionCatalog.h"
#include "Model/Base/Cameras/RenderingSettings.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Document/DocumentReadLock.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Fixtures/FixtureGroup.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Optics/LuminosityImageCache.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Resources/Filter.h"
#include "Model/Base/Resources/FrameList.h"
#include "Model/Base/Resources/Gobo.h"
#include "Model/Base/Resources/ImageStore.h"
#include "Model/Base/Resources/MappingRegion.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Resources/PlotSymbol.h"
#include "Model/Base/Resources/TextureGenerator.h"
#include "Model/Base/Resources/VideoCapture.h"
#include "Model/Base/Selection/ObjectVisitor.h"
#include "Model/Base/Universes/DmxUniverse.h"
#include "Model/Base/Universes/MediaPlayer.h"
#include "Model/Base/Universes/Snapshot.h"
#include "Model/Plots/Plot.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/Reports/Report.h"
#include "Model/Wizards/PanelMaskTextureCache.h"

namespace Model::Base {

// Materials are among the resources, so the walk for this one mustn't skip them.
class Project::RecreateVideoStreamsVisitor : public ProjectVisitor {
public:
    void VisitFixture(Fixture& fixture) override { fixture.RecreateVideoStreams(); }
    void VisitMaterial(Material& material) override { material.videoBroker.Connect(); }
};

class Project::ReconnectMotionVisitor : public ProjectVisitor {
public:
    void VisitMotionFixture(MotionFixture& fixture) override { fixture.Reconnect(); }
};

Project::Project()
    : Document(TypeValue::Project), imageStore(Core::Types::MakeRef<ImageStore>()),
      bodyModelStore(Core::Types::MakeRef<BodyModelStore>()),
      luminosityImageCache(Core::Types::MakeRef<LuminosityImageCache>()),
      panelMaskTextureCache(Core::Types::MakeRef<Wizards::PanelMaskTextureCache>()) {
    renderingSettings.Store(std::make_unique<RenderingSettings>(this));
    Attach(nullptr, false, false);
}

std::unique_ptr<Project> Project::Create() {
    // The constructor is private, so std::make_unique couldn't call it.
    return std::unique_ptr<Project>(new Project);
}

Project::~Project() {
    Close();
    // Must come before the lists are cleared: otherwise their notices would renumber layers and
    // rebind universes in the middle of the destruction.
    SetSilent(true);
    // Views and objects go first, while materials, gobos, scenes and layers still exist.
    views.Clear();
    objects.Clear();
    frameLists.Clear();
    plots.Clear();
    reports.Clear();
    materials.Clear();
    textureGenerators.Clear();
    mediaPlayers.Clear();
    universes.Clear();
    snapshots.Clear();
    filters.Clear();
    gobos.Clear();
    scenes.Clear();
    filterSets.Clear();
    layers.Clear();
    plotSymbols.Clear();
    plotStyles.Clear();
    videoCaptures.Clear();
    drawingLogo.Store(nullptr);
}

namespace {

/// The objects of a large project are in no cache, and a walk would wait for each. So it sends for what
/// nearly every visitor looks at, well before it gets there. (Unless it is inlined early, the compiler takes
/// it for a function that does nothing.)
[[gnu::always_inline]] inline void Prefetch(const Object* object) {
    // Four prefetches, at 0, 64, 128 and 192. They may reach past a smaller object, as a prefetch
    // is a hint and doesn't fault.
    constexpr size_t Wanted = 256; // with flags and layer
    const auto* const bytes = reinterpret_cast<const char*>(object);
    for (size_t i = 0; object && i < Wanted; i += 64)
        __builtin_prefetch(bytes + i);
}

} // namespace

// Objects are visited in any case, views unless the scope is Nothing, and resources only when the
// scope is Everything and the caller doesn't skip them.
void Project::Accept(ProjectVisitor& visitor, bool skipResources) {
    // With object 0 it sends for number 8, with object 1 for number 9. Towards the end the index
    // passes the count, and Prefetch accepts null.
    uint32_t ahead = 8;
    objects.ForEach([&](Object& object) {
        Prefetch(objects.At(ahead++));
        object.Accept(visitor);
    });
    if (visitor.scope != ProjectVisitor::Scope::Nothing) {
        views.ForEach([&visitor](SimulatorView& view) {
            visitor.VisitSimulatorView(view);
            view.camera->Accept(visitor);
        });
    }
    if (!skipResources && visitor.scope == ProjectVisitor::Scope::Everything)
        AcceptResources(visitor);
}

void Project::AcceptResources(ProjectVisitor& visitor) {
    // In other filter modes captures and players are left out, but the resources below are still
    // visited.
    if (visitor.filterMode == FilterMode::All) {
        videoCaptures.ForEach([&visitor](VideoCapture& capture) { visitor.VisitVideoCapture(capture); });
        mediaPlayers.ForEach([&visitor](MediaPlayer& player) { visitor.VisitMediaPlayer(player); });
    }
    textureGenerators.ForEach(
        [&visitor](TextureGenerator& generator) { visitor.VisitTextureGenerator(generator); });
    materials.ForEach([&visitor](Material& material) { visitor.VisitMaterial(material); });
    frameLists.ForEach([&visitor](FrameList& list) { list.Accept(visitor); });
    gobos.ForEach([&visitor](Gobo& gobo) { visitor.VisitGobo(gobo); });
    plotSymbols.ForEach([&visitor](PlotSymbol& symbol) { visitor.VisitPlotSymbol(symbol); });
    reports.ForEach([&visitor](Reports::Report& report) { visitor.VisitReport(report); });
    plots.ForEach([&visitor](Plots::Plot& plot) { plot.Accept(visitor); });
}

void Project::CreateDefaultViews() {
    // Views 1 to 3 look from 20 units up the y axis, 20 along z, and 20 along negative x.
    constexpr Core::Types::Composite::Vector3f Eyes[] = {{0, 20, 0}, {0, 0, 20}, {-20, 0, 0}};
    uint32_t number = 0;
    for (const auto& eye : Eyes)
        views.AppendWithoutUndo(SimulatorView::Create(this, ++number, eye, {}));
}

void Project::ReconnectUniverses() {
    const DocumentReadLock lock(this);
    for (DmxUniverse* const universe : universes)
        universe->UpdateBinding();
}

void Project::RecreateVideoStreams() {
    const DocumentReadLock lock(this);
    RecreateVideoStreamsVisitor visitor;
    Accept(visitor);
}

void Project::ReconnectMotionFixtures() {
    const DocumentReadLock lock(this);
    ReconnectMotionVisitor visitor;
    Accept(visitor);
}

void Project::StartMediaPlayers() {
    mediaPlayers.ForEach([](MediaPlayer& player) {
        // A player that has an entry already is left alone, and an empty playlist has no entry 0
        // to select.
        if (!player.HasEntry() && !player.playlist.IsEmpty())
            player.SelectEntry(0);
    });
}

void Project::TakeReceivedLevels() {
    universes.ForEach([](DmxUniverse& universe) { universe.TakeReceivedLevels(); });
}

void Project::EndLoading() {
    // Has to come first, since PropertyChanged returns at once while silent. The two calls then
    // number the layers and universes and update the bindings.
    SetSilent(false);
    PropertyChanged(LayersId, {});
    PropertyChanged(UniversesId, {});
}

void Project::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    if (IsSilent())
        return;
    // The whole list is numbered afresh: when the second of three layers goes, the third changes
    // from 2 to 1.
    if (propertyId == LayersId) {
        for (uint32_t i = 0; i < layers.GetCount(); ++i)
            layers.At(i)->orderIndex = i;
    } else if (propertyId == UniversesId) {
        for (uint32_t i = 0; i < universes.GetCount(); ++i)
            universes.At(i)->index = i;
        // Follows the loop, so that UpdateBinding runs with the new indexes in place.
        ReconnectUniverses();
    } else if (propertyId == CurrentSceneId) {
        AnnounceSceneStates(flags);
    }
    Document::PropertyChanged(propertyId, flags);
}

void Project::AnnounceSceneStates(ChangeFlags flags) {
    Selection::ObjectVisitor([flags](Object& object) {
        if (!object.GetIncludeInScenes())
            return;
        object.sceneStates.HasCurrentChanged(); // This says it.
        // Both are announced without a comparison, so objects that are the same in the two scenes
        // send notices too.
        object.PropertyChanged(Object::HiddenId, flags);
        object.PropertyChanged(Object::TransformationId, flags);
    }).VisitProject(*this);
}

void Project::ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) {
    if (IsSilent())
        return;
    if (propertyId == DmxUniverse::OutputMixed || propertyId == DmxUniverse::OutputReceived) {
        ++levelChanges;
    } else if (propertyId == Selectable::SelectedId) {
        // A changed selection clears this, so whoever sets it must do so after the notice.
        isSelectedByConsole = false;
    } else if (propertyId == Object::DrawingChanged) {
        // For the kinds listed, a changed drawing isn't geometry: Document still hears of it, but
        // no GeometryChanged follows. A new kind falls under default and counts.
        switch (child.GetTypeValue()) {
        case TypeValue::Camera:
        case TypeValue::Smoke:
        case TypeValue::FocusPlane:
        case TypeValue::ReflectionPlane:
        case TypeValue::EnvironmentImage:
            break;
        default:
            geometryChanged_ = true;
        }
    }
    Document::ChildItemPropertyChanged(child, propertyId, flags);
}

// Whether the transaction was committed makes no difference: after an abort the notice goes out
// too if a drawing has changed.
void Project::TransactionEnded(bool, uint8_t) {
    if (geometryChanged_ && !geometryNoticeDeferred_)
        AnnounceGeometry();
}

void Project::SetGeometryNoticeDeferred(bool deferred) {
    const DocumentWriteTransactionLock transaction(this);
    geometryNoticeDeferred_ = deferred;
    // AnnounceGeometry clears the flag, so the end of this transaction doesn't announce the same
    // changes again.
    if (!deferred && geometryChanged_)
        AnnounceGeometry();
}

void Project::AnnounceGeometry() {
    // Cleared before the notice, so that a change made in answer to it sets the flag anew and
    // isn't lost.
    geometryChanged_ = false;
    PropertyChanged(GeometryChanged, {});
}

} // namespace Model::Base
