#pragma once

#include "Core/Types/Ref.h"
#include "Model/Base/Document.h"
#include "Model/Base/DocumentNodeList.h"
#include "Model/Base/DocumentNodeReferenceProperty.h"
#include "Model/Base/FilterSet.h"
#include "Model/Base/Layer.h"
#include "Model/Base/Object.h"
#include "Model/Base/Scene.h"

#include <memory>

namespace Model::Base {

class BodyModelStore;
class Filter;
class FrameList;
class Gobo;
class ImageStore;
class PlotSymbol;

/// The document of one venue, with everything in it.
class Project : public Document {
public:
    enum PropertyId : uint32_t {
        FiltersId = 0x60011,
        FrameListsId = 0x60012,
        GobosId = 0x60013,
        LayersId = 0x60014,
        FilterSetsId = 0x60015,
        ScenesId = 0x6001A,
        ObjectsId = 0x6001B,
        CurrentSceneId = 0x60020,
        CurrentDrawingLayerId = 0x60021,
        PlotSymbolsId = 0x60058,

        /// Announced once at the end of a transaction in which any object's drawing has changed.
        GeometryChanged = 0x6F001,
    };

    /// Null when a part of it can't be made.
    static std::unique_ptr<Project> Create();
    ~Project() override;

    /// Without the resources: only objects and saved views.
    void Accept(ProjectVisitor& visitor, bool skipResources = false);

    /// While a user drags things, the notice of changed geometry can wait. What has waited is announced at
    /// the release.
    void SetGeometryNoticeDeferred(bool deferred);

    uint32_t GetNextSelectionStamp() { return ++selectionCounter_; }

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) override;

    const Core::Types::Ref<ImageStore> imageStore;
    const Core::Types::Ref<BodyModelStore> bodyModelStore;

    DocumentNodeList<Filter> filters{this, FiltersId};
    DocumentNodeList<FrameList> frameLists{this, FrameListsId};
    DocumentNodeList<Gobo> gobos{this, GobosId};
    DocumentNodeList<Layer> layers{this, LayersId};
    DocumentNodeList<FilterSet> filterSets{this, FilterSetsId};
    DocumentNodeList<PlotSymbol> plotSymbols{this, PlotSymbolsId};
    DocumentNodeList<Scene> scenes{this, ScenesId};
    DocumentNodeList<Object> objects{this, ObjectsId};
    DocumentNodeReferenceProperty<Scene> currentScene{this, CurrentSceneId};
    DocumentNodeReferenceProperty<Layer> currentDrawingLayer{this, CurrentDrawingLayerId};

protected:
    void TransactionEnded(bool committed, uint8_t value) override;

private:
    Project();

    void AcceptResources(ProjectVisitor& visitor);
    void AnnounceGeometry();
    void AnnounceSceneStates(ChangeFlags flags);

    bool geometryChanged_ = false;
    bool geometryNoticeDeferred_ = false;
    uint32_t selectionCounter_ = 0;
};

} // namespace Model::Base
