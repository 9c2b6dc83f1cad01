#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Fixtures/FixtureAnnotation.h"
#include "Model/Base/Fixtures/LightingFixtureAccessoryBody.h"
#include "Model/Base/Fixtures/LightingFixtureDefinition.h"
#include "Model/Base/Fixtures/LightingFixtureFeatures.h"
#include "Model/Base/Fixtures/LightingFixturePart.h"
#include "Model/Base/Fixtures/LightingFixtureWheel.h"
#include "Model/Base/Optics/LightingFixtureBeams.h"
#include "Model/Base/Optics/LightingFixtureLightSource.h"
#include "Model/Base/Resources/FrameList.h"
#include "Model/Base/Resources/MediaStreamBroker.h"
#include "Model/Base/Resources/PlotSymbol.h"

#include <array>
#include <memory>

namespace Model::Base {

/// A lamp: its parts that move, its light sources, wheels and accessories, and how the user has set it up.
///
/// It may carry two others, one before its lens and one as a motorised yoke. They are parts of it and refer
/// to it as their host. In its record (`LightingFixtureRecord`), the type stands before the part of all
/// fixtures.
class LightingFixture : public Fixture {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;

    enum PropertyId : uint32_t {
        PartsId = 0x50001,
        AccessoryBodyId = 0x50002,
        YokeTransformationId = 0x50003,
        HostId = 0x50004,
        FrontMountId = 0x50005,
        YokeId = 0x50006,
        LightSourcesId = 0x50007,
        SlotFramesId = 0x50008,
        WheelsId = 0x50009,
        VideoStreamId = 0x5000A,
        DisplayTestCardId = 0x5000B,
        InvertPanId = 0x5000C,
        LimitPanStartId = 0x5000D,
        LimitPanEndId = 0x5000E,
        InvertTiltId = 0x5000F,
        LimitTiltStartId = 0x50010,
        LimitTiltEndId = 0x50011,
        InvertPitchId = 0x50012,
        IntensityScaleId = 0x50013,
        InvertZoomId = 0x50014,
        InvertIrisId = 0x50015,
        InvertColorMixId = 0x50016,
        SimulateFocusId = 0x50017,
        ThrowsLightId = 0x50018,
        SpillLightingId = 0x50019,
        InternalAccessoryId = 0x5001A,
        ExternalAccessoryId = 0x5001B,
        PlotSymbolUseId = 0x5001C,
        PlotSymbolColorByFilterId = 0x5001D,
        PlotSymbolFocusId = 0x5001E,
        PlotSymbolSnapId = 0x5001F,
        PlotSymbolShowOpticsId = 0x50020,
        PlotSymbolShowWattageId = 0x50021,
        AnnotationsId = 0x50032, ///< And the two that follow.

        // Announced for labels

        SymbolLabelsChanged = 0x5F001, ///< The symbol of an accessory.
        HostSymbolChanged = 0x5F002,
        SlotFramesChanged = 0x5F003, ///< Which frames there are, or what they are called.
    };
    static constexpr bool IsLightId(uint32_t id) { return DisplayTestCardId <= id && id <= SpillLightingId; }

    enum class FixtureTypes : uint32_t {
        Generic = 0,
        Conventional = 10,
        MovingMirror = 20,
        MovingHead = 30,
        FrontMountMirror = 40, ///< An accessory before the lens of another one.
        MovingYoke = 50,       ///< An accessory that carries another one as its head.
    };

    enum class AccessoryTypes : uint32_t {
        None = 0,
        Iris = 100, ///< The only one inside.
        TopHat = 200,
        HalfTopHat = 201,
        Snoot = 202,
        BarnDoors = 203,
        FlaredHood = 205,
        ColorExtender = 206, ///< Since 240000012. It has no body.
    };

    /// In which steps the symbol turns on the plan, in degrees. The shifted ones begin half-way.
    enum class PlotSymbolSnaps : uint32_t {
        None = 0,
        By30 = 1,
        By45 = 2,
        By90 = 3,
        By90Shifted = 4,
        By180 = 5,
        By180Shifted = 6,
    };

    /// All fixtures are made here.
    static std::unique_ptr<LightingFixture> Create(Project* project, FixtureTypes type);

    /// The last step of everybody who puts one together: what follows from its parts and light sources.
    void CompleteParts();

    /// Those hang on another lamp, which is their host.
    static bool IsAccessory(FixtureTypes type) {
        return type == FixtureTypes::FrontMountMirror || type == FixtureTypes::MovingYoke;
    }
    /// Where an accessory of this type hangs; null when the lamp can't carry one.
    DocumentNodeProperty<LightingFixture>* FindMount(FixtureTypes accessory);
    const DocumentNodeProperty<LightingFixture>* FindMount(FixtureTypes accessory) const {
        return const_cast<LightingFixture*>(this)->FindMount(accessory);
    }

    FixtureTypes GetType() const { return type_; }
    /// Null without a light source.
    LightingFixtureLightSource* GetMainLightSource() const { return lightSources.At(0); }
    /// Of the main light source; null without.
    LightingFixtureOptics* GetActiveOptics() const;
    /// The part that carries what is mounted in front; null when nothing can be mounted.
    LightingFixturePart* FindMountPart() const;

    // Where an axis is, in degrees, for a value from -1 to 1. The user's settings and the trim count.

    float MapPanControl(float value, float range) const;
    float MapTiltControl(float value, float range) const;

    // What it shows. The renderer may keep the beams: before they go, the fixture lets go of its extension of
    // the kind `LightSources`.

    const LightingFixtureBeams& GetBeams() const { return beams_; }
    LightingFixtureBeams& GetBeams() { return beams_; }

    void Update() override;
    /// For the frames: what stands before the lens turns with the fixture.
    void MoveAccessoryBody(const Matrix4f& matrix);
    void ResetMechanics() override;

    // Features

    uint32_t GetFeatureMaxIndex(uint32_t feature) const override;
    std::optional<Core::Types::Color> GetFeatureColor(uint32_t feature) const override;
    std::optional<float> GetFeatureValue(uint32_t feature, uint32_t index) const override;
    float Orient(uint32_t feature, uint8_t group, uint32_t index, float value) const override;
    bool RequestFeature(uint32_t feature, uint32_t index, float value, bool isTemporary,
                        DmxUniverseFeedbackBuffer* sink) override;
    bool RequestFeatureInGroup(uint32_t feature, uint8_t group, uint32_t index, float value, bool isTemporary,
                               DmxUniverseFeedbackBuffer* sink) override;
    /// Asks for all that the user has set by hand, where no DMX mode drives it.
    void ApplyStoredFeatures();
    /// Turns the beam to a point of the world. Lamps without a motor turn as a whole.
    void AimAtPoint(const Core::Types::Composite::Vector3f& point, bool isTemporary,
                    DmxUniverseFeedbackBuffer* sink);

    float GetCommandValue(const FixtureControllerParameter::Command& command, uint32_t level) const override;
    RealTime::ControlResult ApplyControl(RealTime::MechanicalHandlerLock& lock,
                                         const RealTime::ControlRequest& request, float value) override;
    void ReapplyDmx() override;
    void RecreateVideoStreams() override;
    MediaStreamBroker& GetMediaStreamBroker() { return mediaStreamBroker_; }

    void Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) override;
    void Detach(bool byUndo) override;
    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) override;
    void ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                       ChangeFlags flags) override;

    std::unique_ptr<Object> Clone(Project& project) const override;
    void CopyFrom(const Object& source, uint32_t flags) override;
    void SetSelected(const DocumentWriteTransactionLock& context, bool state, bool cascade) override;
    // Accessories stay with their host.

    void Transform(PlotSpace space, const Matrix4f& matrix, TransformMode mode, bool undo) override;
    void ResetPlotTransformation(PlotSpace space, bool undo) override;
    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;
    Core::Types::Composite::Extent GetBodyBounds(const Matrix4f& matrix) const override;
    void EmitGeometry(GeometrySink& sink) const override;

    void VisitParts(Visitor& visitor) override;
    /// With its lamps.
    float GetRating() const override;

    // Of its labels and its symbol on plans

    bool IsDrawnAsSymbol(PlotView view) const override;
    LabelDrawing GetSymbolTexts(const BoundsRequest& request) const override;
    AnnotationData GetAnnotationData() const override;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);
    /// From an old project. Null without a failure for a block of another name.
    static std::unique_ptr<Object> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                        const Core::IO::BlockTree& block, Project& project);
    void DeserializeNeighbours(ProjectDeserializationContext& context,
                               const Core::IO::BlockTree& holder) override;

    DocumentNodeList<LightingFixturePart> parts{this, PartsId};
    DocumentNodeProperty<LightingFixtureAccessoryBody> accessoryBody{this, AccessoryBodyId};
    /// How a yoke has turned the accessory body.
    DocumentProperty<Matrix4f> yokeTransformation{this, YokeTransformationId};
    DocumentNodeReferenceProperty<LightingFixture> host{this, HostId};
    DocumentNodeProperty<LightingFixture> frontMount{this, FrontMountId};
    DocumentNodeProperty<LightingFixture> yoke{this, YokeId};
    DocumentNodeList<LightingFixtureLightSource> lightSources{this, LightSourcesId};
    /// What the user has put into its slot: filters and gobos.
    DocumentNodeProperty<FrameList> slotFrames{this, SlotFramesId};
    DocumentNodeList<LightingFixtureWheel> wheels{this, WheelsId};
    DocumentProperty<MediaStreamBinding> videoStream{this, VideoStreamId};
    DocumentProperty<bool> displayTestCard{this, DisplayTestCardId, true};

    // How the user has mounted it. The limits cut degrees off the ends of the range.

    DocumentProperty<bool> invertPan{this, InvertPanId};
    DocumentProperty<float> limitPanStart{this, LimitPanStartId};
    DocumentProperty<float> limitPanEnd{this, LimitPanEndId};
    DocumentProperty<bool> invertTilt{this, InvertTiltId};
    DocumentProperty<float> limitTiltStart{this, LimitTiltStartId};
    DocumentProperty<float> limitTiltEnd{this, LimitTiltEndId};
    DocumentProperty<bool> invertPitch{this, InvertPitchId};
    DocumentProperty<float> intensityScale{this, IntensityScaleId, 1};
    DocumentProperty<bool> invertZoom{this, InvertZoomId};
    DocumentProperty<bool> invertIris{this, InvertIrisId};
    DocumentProperty<bool> invertColorMix{this, InvertColorMixId};
    DocumentProperty<bool> simulateFocus{this, SimulateFocusId, true};
    DocumentProperty<bool> throwsLight{this, ThrowsLightId, true};
    DocumentProperty<bool> spillLighting{this, SpillLightingId, true};
    DocumentProperty<AccessoryTypes> internalAccessory{this, InternalAccessoryId};
    DocumentProperty<AccessoryTypes> externalAccessory{this, ExternalAccessoryId};

    DocumentProperty<PlotSymbol::ProjectionUsages> plotSymbolUse{this, PlotSymbolUseId,
                                                                 PlotSymbol::ProjectionUsages::TopView};
    DocumentProperty<bool> plotSymbolColorByFilter{this, PlotSymbolColorByFilterId};
    DocumentProperty<Core::Types::String> plotSymbolFocus{this, PlotSymbolFocusId, U""};
    DocumentProperty<PlotSymbolSnaps> plotSymbolSnap{this, PlotSymbolSnapId, PlotSymbolSnaps::By30};
    DocumentProperty<bool> plotSymbolShowOptics{this, PlotSymbolShowOpticsId, true};
    DocumentProperty<bool> plotSymbolShowWattage{this, PlotSymbolShowWattageId};

    std::array<DocumentNodeProperty<FixtureAnnotation>, 3> annotations{
        {{this, AnnotationsId}, {this, AnnotationsId + 1}, {this, AnnotationsId + 2}}};

    LightingFixtureDefinition definition;
    LightingFixtureFeatures features;

protected:
    float SnapPlotAngle(float angle) const override;
    void VisitSelf(ProjectVisitor& visitor) override;
    void AcceptParts(ProjectVisitor& visitor) override;

private:
    friend class LightingFixtureRecord;
    friend class OldLightingFixtureReader;

    static constexpr char32_t SlotFramesName[] = U"Slot frames";

    LightingFixture(Project* project, FixtureTypes type);

    void UpdatePartRestTransforms();
    template <typename Function>
    void ForEachAccessory(Function function) {
        for (LightingFixture* const accessory : {frontMount.Get(), yoke.Get()}) {
            if (accessory)
                function(*accessory);
        }
    }

    /// Of an accessory: hangs where its host has room for it.
    void FollowHost();
    void HangOn(const LightingFixturePart& mount);
    void ReleaseFromYoke();

    /// What follows from the definition, the filters and the gobos.
    void UpdateMechanics();
    /// The next frame shows the change. Accessories move with their host.
    void ShowChange(uint32_t propertyId);
    void FollowPart(uint32_t propertyId);
    void TakeOutBlades();
    void UpdateAccessoryBody();
    void AdjustBarnDoors(const LightingFixtureBody::Shape& form,
                         LightingFixtureAccessoryBody::Shape& shape) const;
    void UpdateLensBodies();
    /// Takes the iris out of fixtures that can't have one.
    void ValidateIrisAccessory();
    void MountAccessory(DocumentNodeProperty<LightingFixture>& place,
                        std::unique_ptr<LightingFixture> accessory);

    /// For consoles that take positions by channel.
    void NotePosition(float pan, float tilt, DmxUniverseFeedbackBuffer& sink) const;

    void AnnounceDerivedChanges(uint32_t propertyId, ChangeFlags flags);

    void CopyDefinition(const LightingFixture& source);
    void CopySettings(const LightingFixture& source);
    void CopyFrames(const LightingFixture& source, uint32_t flags);
    void CopyAccessoryTypes(const LightingFixture& source);

    void SetSlotFrames(std::unique_ptr<FrameList> frames);
    void TakeAccessory(ProjectDeserializationContext& context, DocumentNodeProperty<LightingFixture>& place,
                       std::unique_ptr<Object> object);
    static std::unique_ptr<Object> Complete(ProjectDeserializationContext& context,
                                            std::unique_ptr<LightingFixture> fixture);

    const FixtureTypes type_;
    MediaStreamBroker mediaStreamBroker_;
    LightingFixtureBeams beams_{*this, mediaStreamBroker_};
};

} // namespace Model::Base
