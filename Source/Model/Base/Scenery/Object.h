#pragma once

#include "Core/Types/Composite/Extent.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Document/DocumentWriteTransactionLock.h"
#include "Model/Base/Scenery/SceneStates.h"
#include "Model/Base/Scenery/Selectable.h"
#include "Model/Base/Scenery/Views.h"

#include <map>
#include <memory>
#include <vector>

namespace Model::Plots {
class PlotStyle;
}

namespace Model::Base {

class FilterSet;
class GeometrySink;
class Layer;
class MappingRegion;
class ProjectVisitor;
class Scene;
class TextMetrics;
class Visitor;

/// What stands in the venue: cameras, fixtures, scenery, measures, labels, groups.
///
/// An object stands where its transformation says. But when it takes part in scenes, it has a state of its
/// own in each scene, and the state of the current scene counts. Whether it takes part is decided by its
/// carrier: the outermost group, measure, snapper or fixture that it is a part of. Use `GetTransformation`,
/// `SetTransformation`, `GetHidden` and `SetHidden`, which know about scenes; the properties of the same
/// names are for readers and writers.
class Object : public Selectable {
public:
    /// As projects store it.
    enum class Kind : uint32_t {
        Camera = 0,
        Fixture = 1,
        Measure = 2,
        Annotation = 3,
        Static = 4,
        Symbol = 5,
        Truss = 6,
        Wizard = 7,
        Smoke = 8,
        ReportItem = 9,
        FocusPlane = 10,
        Snapper = 11,
        ReflectionPlane = 12,
        Group = 13,
        MeasureHandle = 14,
        SnapperHandle = 15,
        EnvironmentImage = 16,
        RasterImage = 17,
    };

    /// Whether plots can show objects of a class beside their place in the world.
    enum class OnPlots : bool { Fixed, Movable };

    enum PropertyId : uint32_t {
        LayerId = 0x40001,
        MotionFixtureId = 0x40002,
        IncludeInScenesId = 0x40003,
        HiddenId = 0x40004,
        AffectsLightId = 0x40005,
        UnitId = 0x40006,
        NoteId = 0x40007,
        LocationId = 0x40008,
        TransformationId = 0x40009,
        RelativeTransformationId = 0x4000A,
        PlotTopTransformationId = 0x4000B,
        PlotFrontTransformationId = 0x4000C,
        PlotSectionTransformationId = 0x4000D,
        SceneStatesId = 0x4000E,

        // Announcements without a property.

        CarrierChanged = 0x4F001,         ///< Another motion fixture, or none.
        SceneMembershipChanged = 0x4F002, ///< It may take part in scenes now, or no longer.
        VisibilityChanged = 0x4F003,
        DrawingChanged = 0x4F004,
        LightModelChanged = 0x4F005,
        PlotAppearanceChanged = 0x4F006,
        /// Of motion fixtures: what `GetMotion` gives.
        MotionChanged = 0x3CF001,
    };

    /// How `Transform` applies a matrix.
    enum class TransformMode : uint32_t {
        AboutOrigin = 0,
        AboutObject = 1,
        PositionOnly = 2, ///< The object moves as its position does, and doesn't turn.
    };

    /// What `CopyFrom` takes.
    enum CopyFlags : uint32_t { CopyIdentity = 1, CopyContent = 2, CopyState = 4 };

    // What measures and labels store of their looks.

    enum class LineStyles : uint32_t {
        Solid = 0,
        ShortDashes = 10,
        MediumDashes = 11,
        LongDashes = 12,
        MixedDashes = 13,
    };
    enum class Alignments : uint32_t { Left = 1, Centre = 2, Right = 3 };

    /// What `GetBounds` is asked for.
    struct BoundsRequest {
        PlotView view = PlotView::None;
        BoundsMode mode = BoundsMode::World;
        Core::Types::Composite::Matrix4f matrix{}; ///< Applied last.
        /// Handles count as points; otherwise as what is drawn of them.
        bool handlesAsPoints = false;
        const Plots::PlotStyle* style = nullptr; ///< Sizes and what is shown; null for the defaults.
        const TextMetrics* metrics = nullptr;
    };

    Object(Kind kind, OnPlots onPlots, Project* project, uint32_t typeValue);
    ~Object() override;

    Kind GetKind() const { return kind_; }
    bool IsMovableOnPlots() const { return onPlots_ == OnPlots::Movable; }
    /// Cameras, smoke, report items, planes and environment images: selecting "all" leaves them out.
    bool IsOfSpecialKind() const;
    /// They follow their owner, and commands for objects leave them out.
    bool IsLabelOrHandle() const;

    // Place and visibility. A null scene means the project's current one.

    /// The lamp that this one is an accessory of; null for everything else. An accessory stands where its
    /// host does, in plots and in all scenes, and moves with it.
    Object* GetHost() const;
    const Core::Types::Composite::Matrix4f& GetTransformation(const Scene* scene = nullptr) const;
    /// In the current scene. What is part of a group, measure or snapper keeps its place there in all other
    /// scenes, too.
    void SetTransformation(const Core::Types::Composite::Matrix4f& matrix, bool undo);
    bool GetHidden(const Scene* scene = nullptr) const;
    void SetHidden(bool state, bool undo);
    /// By itself, or with a group around it.
    bool IsHidden(const Scene* scene = nullptr) const;

    /// Whether the object has a state in each scene. Labels have none: they stand where their object does.
    bool GetIncludeInScenes() const;

    /// Of the object itself, or of its host, or of the nearest group around it that has one.
    Object* FindMotionFixture() const;
    /// Motion fixtures may carry each other in a ring by mistake. Who rides on one doesn't move.
    bool IsInMotionFixtureCycle() const;
    /// Where the object is said to hang: a text to see and select by. Groups give theirs to their members.
    Core::Types::String GetLocation() const;

    /// Where a plot draws the object. With its offsets there, if asked, and in the mode `Plot` only.
    Core::Types::Composite::Matrix4f GetPlotTransformation(PlotView view, BoundsMode mode,
                                                           bool usePlotOffsets,
                                                           const Scene* scene = nullptr) const;

    /// In this view of a plot; what else the object has isn't drawn there.
    virtual bool IsDrawnAsSymbol(PlotView) const { return false; }

    /// The object's offset there. Not for `None`.
    const Core::Types::Composite::Matrix4f& GetPlotOffset(PlotView view) const;
    /// The offsets in one view of a plot; null in the world.
    DocumentProperty<Core::Types::Composite::Matrix4f>* FindPlotTransformation(PlotSpace space);

    virtual void Transform(PlotSpace space, const Core::Types::Composite::Matrix4f& matrix,
                           TransformMode mode, bool undo);
    virtual void ResetPlotTransformation(PlotSpace space, bool undo);
    void ResetPlotTransformations(bool undo);

    // Selection

    /// No step is recorded. With `cascade`, labels and handles follow.
    virtual void SetSelected(const DocumentWriteTransactionLock& context, bool state, bool cascade);
    virtual bool IsInFilterSet(const FilterSet& filterSet) const;

    // Copies

    /// Null for what can't be copied.
    virtual std::unique_ptr<Object> Clone(Project& project) const;
    virtual void CopyFrom(const Object& source, uint32_t flags);
    /// The identity of the object that this one was last copied from, or nil.
    const Core::Types::Uuid& GetOrigin() const { return origin_; }

    // For commands that act on everything alike. The base has none of it.

    /// Objects that were made as the same type share it. Nil for what has no types.
    virtual Core::Types::Uuid GetTypeIdentifier() const { return {}; }
    virtual Core::Types::String GetDrawingBlockName() const { return {}; }
    /// Whether it hangs or lies somewhere and is found there: lamps, panels.
    virtual bool IsFoundByLocation() const { return false; }
    virtual float GetWeight() const { return 0; } ///< In kilograms.
    virtual float GetRating() const { return 0; } ///< In watts.

    // Visitors

    void Accept(ProjectVisitor& visitor);
    /// Hands the labels, handles and other parts to the visitor.
    virtual void VisitParts(Visitor& visitor);

    // Geometry. The base has none: empty extents, and nothing to emit or map.

    virtual Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const;
    virtual void EmitGeometry(GeometrySink& sink) const;
    virtual void TransformMaterialMapping(const Core::Types::Composite::Matrix4f& matrix, bool undo);
    virtual void SetMaterialMappingTransformation(const Core::Types::Composite::Matrix4f& matrix, bool fit,
                                                  bool undo);
    virtual void ResetMaterialMappingTransformation(bool undo);
    /// Where one picture lies on each surface that has any, or a region of it: from the unit square to the
    /// world. Null means the whole.
    virtual std::vector<Core::Types::Composite::Matrix4f> GetPicturePlaces(const MappingRegion* region) const;
    /// How a motion fixture moves what it carries; null for everything else.
    virtual const Core::Types::Composite::Matrix4f* GetMotion() const { return nullptr; }

    // Records

    using Reader = std::unique_ptr<Object> (*)(ProjectDeserializationContext&, Core::IO::StreamReader&,
                                               Project&);
    using BlockReader = std::unique_ptr<Object> (*)(ProjectDeserializationContext&,
                                                    const Core::IO::BlockTree&, Project&);

    // The readers of all classes stand in `ObjectReaders.cpp`.

    /// What reads the rest of a record, once its kind is known. Labels and handles have none: their owners
    /// read them.
    static std::map<Kind, Reader>& GetReaders();
    /// The same for the blocks of old projects. They get the block in turn, and give null when its name isn't
    /// theirs.
    static std::vector<BlockReader>& GetBlockReaders();

    /// Reads an object of any kind. Null means that the context has failed.
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);
    /// From an old project that is one tree of blocks: null without a failure when the block is no object.
    static std::unique_ptr<Object> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                        const Core::IO::BlockTree& block, Project& project);
    /// From the oldest projects: parts of the object that follow its own block in the holder.
    virtual void DeserializeNeighbours(ProjectDeserializationContext&, const Core::IO::BlockTree&) {}
    /// Resets a matrix that can't place anything, and tells whether it did.
    static bool RepairTransformation(Core::Types::Composite::Matrix4f& matrix);
    /// False when the target version has no such object.
    virtual bool CanSerialize(const ProjectSerializationContext& context) const;
    /// Kind, common fields, then those of the class.
    virtual void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;

    // Notifications

    void Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) override;
    void Detach(bool byUndo) override;
    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) override;
    void ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                       ChangeFlags flags) override;

    // Properties

    DocumentNodeReferenceProperty<Layer> layer{this, LayerId};
    /// A motion fixture. The object moves with it.
    DocumentNodeReferenceProperty<Object> motionFixture{this, MotionFixtureId};
    DocumentProperty<bool> includeInScenes{this, IncludeInScenesId};
    DocumentProperty<bool> hidden{this, HiddenId};
    DocumentProperty<bool> affectsLight{this, AffectsLightId}; ///< It casts shadows.
    DocumentProperty<Core::Types::String> unit{this, UnitId};  ///< The number on plots and reports.
    DocumentProperty<Core::Types::String> note{this, NoteId};
    DocumentProperty<Core::Types::String> location{this, LocationId};
    DocumentProperty<Core::Types::Composite::Matrix4f> transformation{this, TransformationId};
    DocumentProperty<Core::Types::Composite::Matrix4f> plotTopTransformation{this, PlotTopTransformationId};
    DocumentProperty<Core::Types::Composite::Matrix4f> plotFrontTransformation{this,
                                                                               PlotFrontTransformationId};
    DocumentProperty<Core::Types::Composite::Matrix4f> plotSectionTransformation{this,
                                                                                 PlotSectionTransformationId};
    SceneStates sceneStates{*this};

    /// What the motion fixture does to the object. Derived, never stored.
    const Core::Types::Composite::Matrix4f& GetRelativeTransformation() const {
        return relativeTransformation_;
    }
    /// False when it has this value already. Handlers and owners hear of it, triggers don't.
    bool SetRelativeTransformation(const Core::Types::Composite::Matrix4f& matrix);

    /// The motion fixture as read from a project, until all objects are there to look it up.
    Core::Types::Uuid pendingMotionFixture;
    void WaitForMotionFixture(ProjectDeserializationContext& context, const Core::Types::Uuid& identity);

protected:
    // For `Accept`. The visitor's filter has let the object pass when `VisitSelf` is called.

    virtual void BeginAccept(ProjectVisitor& visitor);
    virtual void VisitSelf(ProjectVisitor& visitor);
    virtual void AcceptParts(ProjectVisitor& visitor);
    virtual void EndAccept(ProjectVisitor& visitor);

    // For the records of classes

    void SerializeKind(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    static Kind DeserializeKind(const ProjectDeserializationContext& context, Core::IO::StreamReader& reader);
    void SerializeFields(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    /// Of a new object, which nobody knows yet. `repaired` tells whether the transformation was broken.
    void DeserializeFields(ProjectDeserializationContext& context, Core::IO::StreamReader& reader,
                           const IdentityFilter& filter = nullptr, bool* repaired = nullptr);
    void DeserializeFields(ProjectDeserializationContext& context, const Core::IO::BlockTree& block,
                           const IdentityFilter& filter = nullptr, bool* repaired = nullptr);

    /// For types that the user may edit: equal texts make the same type.
    static Core::Types::Uuid DeriveTypeIdentifier(const Core::Types::Uuid& space,
                                                  const Core::Types::String& first,
                                                  const Core::Types::String& second);

    /// From the object's own space to where the request asks for it.
    Core::Types::Composite::Matrix4f GetBoundsMatrix(const BoundsRequest& request) const;
    /// The object looks different, and so does its shadow.
    void AnnounceNewShape(ChangeFlags flags);

private:
    void SetStoredTransformation(Core::Types::Composite::Matrix4f matrix, bool* repaired);

    /// The owner, when it decides whether this object takes part in scenes.
    const Object* GetCarrier() const;

    void UpdateRelativeTransformation();
    void UpdateRiders();
    void AnnounceDerivedChanges(uint32_t propertyId, ChangeFlags flags);

    void CopyReferences(const Object& source);

    Core::Types::Composite::Matrix4f relativeTransformation_;
    Core::Types::Uuid origin_;
    const Kind kind_;
    const OnPlots onPlots_;
    bool hasAnnouncedLight_ = false;
};

} // namespace Model::Base
