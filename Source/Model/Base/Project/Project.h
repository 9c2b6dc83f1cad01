#pragma once

#include "Core/IO/File.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/Ref.h"
#include "Model/Base/Document/Document.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Project/UISettings.h"
#include "Model/Base/Resources/ImageStoredImage.h"
#include "Model/Base/Scenery/Object.h"
#include "Model/Base/Scenery/Scene.h"
#include "Model/Base/Universes/UniversePatchProperty.h"

#include <atomic>
#include <memory>

namespace Model::Plots {
class Plot;
}

namespace Model::Reports {
class Report;
}

namespace Model::Wizards {
class PanelMaskTextureCache;
}

namespace Model::Base {

class BodyModelStore;
class CameraPosition;
class CameraPositionCatalog;
class DmxUniverse;
class Filter;
class FixtureGroup;
class FrameList;
class Gobo;
class LuminosityImageCache;
class MappingRegion;
class Material;
class MediaPlayer;
class PlotSymbol;
class RenderingSettings;
class SimulatorView;
class Snapshot;
class TextureGenerator;
class VideoCapture;

/// The document of one venue, with everything in it. `ProjectFile` opens one, and `ProjectStream` says how it
/// is stored.
class Project : public Document {
public:
    enum PropertyId : uint32_t {
        ProjectNameId = 0x60001,
        ProjectLocationId = 0x60002,
        ProjectDateId = 0x60003,
        ClientNameId = 0x60004,
        DrawingLogoId = 0x60005,
        AuthorNameId = 0x60006,
        VersionNameId = 0x60007,
        FiltersId = 0x60011,
        FrameListsId = 0x60012,
        GobosId = 0x60013,
        LayersId = 0x60014,
        FilterSetsId = 0x60015,
        MaterialsId = 0x60016,
        PlotStylesId = 0x60017,
        PlotsId = 0x60018,
        ReportsId = 0x60019,
        ScenesId = 0x6001A,
        ObjectsId = 0x6001B,
        ViewsId = 0x6001C,
        SnapshotsId = 0x6001D,
        UniversesId = 0x6001E,
        MediaPlayersId = 0x6001F,
        CurrentSceneId = 0x60020,
        CurrentDrawingLayerId = 0x60021,
        RenderingSettingsId = 0x60022,
        InsertionPointOffsetId = 0x60030,
        TransformOffsetId = 0x60033,
        TransformAngleId = 0x60036,
        CloneOffsetId = 0x60039,
        CloneAngleId = 0x6003A,
        CloneCountId = 0x6003B,
        PatchStartAddressId = 0x60040,
        PatchFixtureOverlapId = 0x60041,
        PatchChannelOffsetId = 0x60042,
        SequentialUnitPrefixId = 0x60043,
        SequentialUnitPostfixId = 0x60044,
        SequentialUnitStartId = 0x60044, // Some of the settings share an id.
        SequentialUnitOverlapId = 0x60046,
        SequentialUnitGapId = 0x60046,
        SequentialCircuitPrefixId = 0x60048,
        SequentialCircuitPostfixId = 0x60049,
        SequentialCircuitStartId = 0x6004A,
        SequentialCircuitOverlapId = 0x6004B,
        SequentialCircuitGapId = 0x6004C,
        SequentialChannelId = 0x6004D,
        CameraPositionsId = 0x60051,
        VideoCapturesId = 0x60052,
        TextureGeneratorsId = 0x60053,
        MediaWidthId = 0x60054,
        MediaHeightId = 0x60055,
        FixtureGroupsId = 0x60056,
        MappingRegionsId = 0x60057,
        PlotSymbolsId = 0x60058,
        Text1Id = 0x60061,
        Text2Id = 0x60062,
        Text3Id = 0x60063,
        Text4Id = 0x60064,
        Text5Id = 0x60065,
        MirrorsSidewaysId = 0x60066,
        MirrorsCopyId = 0x60067,
        CameraPositionCatalogsId = 0x60068,

        /// Announced once at the end of a transaction in which any object's drawing has changed.
        GeometryChanged = 0x6F001,
    };

    /// Null when a part of it can't be made.
    static std::unique_ptr<Project> Create();
    ~Project() override;

    /// Without the resources: only objects and saved views.
    void Accept(ProjectVisitor& visitor, bool skipResources = false);

    /// From the top, the front and the side, each at the origin. For projects without views, which show
    /// nothing.
    void CreateDefaultViews();

    /// While a user drags things, the notice of changed geometry can wait. What has waited is announced at
    /// the release.
    void SetGeometryNoticeDeferred(bool deferred);

    // The live sources that the project names, on the main thread. Without live links there are none.

    /// Call these when universes, media streams, or motion constructs have come or gone.
    void ReconnectUniverses();
    void RecreateVideoStreams();
    void ReconnectMotionFixtures();
    /// Once the project is open. Levels that come later may choose something else.
    void StartMediaPlayers();
    /// In every frame, before anything else is done in it. Hold no lock: who follows the levels may write.
    void TakeReceivedLevels();

    uint32_t GetNextSelectionStamp() { return ++selectionCounter_; }

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) override;

    // Nobody can know a project that is still being loaded. So it says nothing of its changes, and does at
    // the end what follows from them.

    void BeginLoading() { SetSilent(true); }
    void EndLoading();
    bool IsLoading() const { return IsSilent(); }

    /// Grows whenever the output of any universe may have changed.
    std::atomic<uint32_t> levelChanges = 0;
    /// Grows whenever a fixture has come or gone.
    uint32_t fixtureChanges = 0;
    uint32_t fixtureChangeTime = 0; ///< Of the last one, in `Core::GetMilliseconds`.
    /// A console has made the selection, and nobody has changed it since.
    bool isSelectedByConsole = false;

    /// Where it was loaded from; null for a new one.
    Core::Types::Ref<Core::IO::File> file;
    /// Of the stream or tree that it was read from; 0 for a new one.
    uint32_t storedVersion = 0;

    const Core::Types::Ref<ImageStore> imageStore;
    const Core::Types::Ref<BodyModelStore> bodyModelStore;
    const Core::Types::Ref<LuminosityImageCache> luminosityImageCache;
    const Core::Types::Ref<Wizards::PanelMaskTextureCache> panelMaskTextureCache;

    // For items that may belong to no project; then there is no store either.

    static ImageStore* GetImageStore(const Project* project) {
        return project ? project->imageStore.Get() : nullptr;
    }
    static BodyModelStore* GetBodyModelStore(const Project* project) {
        return project ? project->bodyModelStore.Get() : nullptr;
    }

    // What title blocks and reports show

    DocumentProperty<Core::Types::String> projectName{this, ProjectNameId};
    DocumentProperty<Core::Types::String> projectLocation{this, ProjectLocationId};
    DocumentProperty<Core::Types::String> projectDate{this, ProjectDateId};
    DocumentProperty<Core::Types::String> text1{this, Text1Id};
    DocumentProperty<Core::Types::String> text2{this, Text2Id};
    DocumentProperty<Core::Types::String> text3{this, Text3Id};
    DocumentProperty<Core::Types::String> text4{this, Text4Id};
    DocumentProperty<Core::Types::String> text5{this, Text5Id};
    DocumentProperty<Core::Types::String> clientName{this, ClientNameId};
    DocumentProperty<ImageStoredImage::Handle> drawingLogo{this, DrawingLogoId};
    DocumentProperty<Core::Types::String> authorName{this, AuthorNameId};
    DocumentProperty<Core::Types::String> versionName{this, VersionNameId};

    // The last input of dialogs

    DocumentProperty<Core::Types::Composite::Vector3f> insertionPointOffset{this, InsertionPointOffsetId};
    DocumentProperty<Core::Types::Composite::Vector3f> transformOffset{this, TransformOffsetId};
    DocumentProperty<Core::Types::Composite::Vector3f> transformAngle{this, TransformAngleId};
    DocumentProperty<Core::Types::Composite::Vector3f> cloneOffset{this, CloneOffsetId};
    DocumentProperty<Core::Types::Composite::Vector3f> cloneAngle{this, CloneAngleId};
    DocumentProperty<int32_t> cloneCount{this, CloneCountId, 1};
    UniversePatchProperty patchStartAddress{this, PatchStartAddressId};
    DocumentProperty<int32_t> patchFixtureOverlap{this, PatchFixtureOverlapId, 1};
    /// From one fixture to the next; 0: each takes what it needs.
    DocumentProperty<uint32_t> patchChannelOffset{this, PatchChannelOffsetId};
    DocumentProperty<Core::Types::String> sequentialUnitPrefix{this, SequentialUnitPrefixId};
    DocumentProperty<Core::Types::String> sequentialUnitPostfix{this, SequentialUnitPostfixId};
    DocumentProperty<int32_t> sequentialUnitStart{this, SequentialUnitStartId, 1};
    DocumentProperty<int32_t> sequentialUnitOverlap{this, SequentialUnitOverlapId, 1};
    DocumentProperty<int32_t> sequentialUnitGap{this, SequentialUnitGapId};
    DocumentProperty<Core::Types::String> sequentialCircuitPrefix{this, SequentialCircuitPrefixId};
    DocumentProperty<Core::Types::String> sequentialCircuitPostfix{this, SequentialCircuitPostfixId};
    DocumentProperty<int32_t> sequentialCircuitStart{this, SequentialCircuitStartId, 1};
    DocumentProperty<int32_t> sequentialCircuitOverlap{this, SequentialCircuitOverlapId, 1};
    DocumentProperty<int32_t> sequentialCircuitGap{this, SequentialCircuitGapId};
    DocumentProperty<int32_t> sequentialChannelStart{this, SequentialChannelId, 1};
    DocumentProperty<int32_t> sequentialChannelOverlap{this, SequentialChannelId, 1};
    DocumentProperty<int32_t> sequentialChannelGap{this, SequentialChannelId};

    /// Of the media segment of the control pane.
    DocumentProperty<int32_t> mediaWidth{this, MediaWidthId, 1920};
    DocumentProperty<int32_t> mediaHeight{this, MediaHeightId, 1080};

    DocumentProperty<bool> mirrorsSideways{this, MirrorsSidewaysId, true};
    DocumentProperty<bool> mirrorsCopy{this, MirrorsCopyId};

    DocumentNodeProperty<RenderingSettings> renderingSettings{this, RenderingSettingsId};
    /// What windows and dialogs keep in the project.
    UISettings uiSettings;

    DocumentNodeList<Filter> filters{this, FiltersId};
    DocumentNodeList<FrameList> frameLists{this, FrameListsId};
    DocumentNodeList<Gobo> gobos{this, GobosId};
    DocumentNodeList<Layer> layers{this, LayersId};
    DocumentNodeList<FilterSet> filterSets{this, FilterSetsId};
    DocumentNodeList<TextureGenerator> textureGenerators{this, TextureGeneratorsId};
    DocumentNodeList<Material> materials{this, MaterialsId};
    DocumentNodeList<FixtureGroup> fixtureGroups{this, FixtureGroupsId};
    DocumentNodeList<PlotSymbol> plotSymbols{this, PlotSymbolsId};
    DocumentNodeList<Plots::PlotStyle> plotStyles{this, PlotStylesId};
    DocumentNodeList<Plots::Plot> plots{this, PlotsId};
    DocumentNodeList<Reports::Report> reports{this, ReportsId};
    DocumentNodeList<Scene> scenes{this, ScenesId};
    DocumentNodeList<Object> objects{this, ObjectsId};
    DocumentNodeList<DmxUniverse> universes{this, UniversesId};
    DocumentNodeList<Snapshot> snapshots{this, SnapshotsId};
    DocumentNodeList<MappingRegion> mappingRegions{this, MappingRegionsId};
    DocumentNodeList<VideoCapture> videoCaptures{this, VideoCapturesId};
    DocumentNodeList<MediaPlayer> mediaPlayers{this, MediaPlayersId};
    DocumentNodeList<SimulatorView> views{this, ViewsId};
    DocumentNodeList<CameraPosition> cameraPositions{this, CameraPositionsId};
    DocumentNodeList<CameraPositionCatalog> cameraPositionCatalogs{this, CameraPositionCatalogsId};
    DocumentNodeReferenceProperty<Scene> currentScene{this, CurrentSceneId};
    DocumentNodeReferenceProperty<Layer> currentDrawingLayer{this, CurrentDrawingLayerId};

protected:
    void TransactionEnded(bool committed, uint8_t value) override;

private:
    class RecreateVideoStreamsVisitor;
    class ReconnectMotionVisitor;

    Project();

    void AcceptResources(ProjectVisitor& visitor);
    void AnnounceGeometry();
    void AnnounceSceneStates(ChangeFlags flags);

    bool geometryChanged_ = false;
    bool geometryNoticeDeferred_ = false;
    uint32_t selectionCounter_ = 0;
};

} // namespace Model::Base
