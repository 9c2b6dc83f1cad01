#pragma once

#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Fixtures/FixtureController.h"
#include "Model/Base/Resources/PlotSymbol.h"
#include "Model/Base/Scenery/LabelDrawing.h"
#include "Model/Base/Scenery/Object.h"
#include "Model/RealTime/MechanicalHandler.h"

#include <functional>
#include <map>
#include <memory>
#include <span>
#include <vector>

namespace Model::Base {

/// What consoles drive: lighting fixtures, glowing spheres, motion and effect fixtures. Its part of their
/// records, after the kinds of object and fixture:
///
///   object | uuid library | u32 revision | u32 scheme | u32 known scheme | str make | str name | f32 rating
///          | f32 weight | u32 channel | str circuit | str auxiliary text | u8 1, symbol; or u8 0
///          | f32 plot scale | i32 console identifier | str identity text | u32 count, controllers ...
///
/// The plot scale came with 240000009, the circuit with 2019000002, the identity text with 2019000005, the
/// auxiliary text with 2019000006, the rating with 2022000019.
///
/// Levels reach it on the main thread.
class Fixture : public Object, public RealTime::MechanicalHandler {
public:
    /// As projects store it.
    enum class FixtureKind : uint8_t { Lighting, Motion, Effect, LightingShape };

    enum PropertyId : uint32_t {
        MakeId = 0xD0001,
        NameId = 0xD0002,
        LibraryRevisionId = 0xD0003,
        RatingId = 0xD0004,
        WeightId = 0xD0005,
        ChannelId = 0xD0006,
        CircuitId = 0xD0007,
        AuxiliaryTextId = 0xD0008,
        PlotSymbolId = 0xD0009,
        PlotScaleId = 0xD000A,
        ConsoleIdentifierId = 0xD000B,
        ConsoleStatus1Id = 0xD000C,
        ConsoleStatus2Id = 0xD000D,
        IdentityTextId = 0xD000E,
        ControllersId = 0xD000F,

        PatchTextChanged = 0xDF001, ///< Announced when the patch may read differently.
    };

    /// What can be set and read. Those that a fixture has several times are counted from 0: by cell, light
    /// source (zoom), blade, wheel, frost filter, or head.
    enum Feature : uint32_t {
        BlinderFeature = 0,
        ShutterFeature = 1, ///< Hz; -1 closed, -2 open.
        CellLevelFeature = 2,
        IntensityFeature = 3, ///< Of a group.
        DimmerFeature = 4,    ///< Of the base emitter.
        Emitter1Feature = 5,  ///< Red, green, blue, and then the auxiliary colours.
        FirstAuxiliaryFeature = 8,
        Emitter8Feature = 12,
        ColorTemperatureFeature = 13, ///< K
        RedFeature = 14,
        GreenFeature = 15,
        BlueFeature = 16,
        HueFeature = 17,
        SaturationFeature = 18,
        HsiIntensityFeature = 19,
        XFractionFeature = 20, ///< Within the range of the light source.
        YFractionFeature = 21,
        XyBrightnessFeature = 22,
        PanFeature = 23, ///< Set from -1 to 1, read from 0 to 1.
        TiltFeature = 24,
        PitchFeature = 25,
        ZoomAngleFeature = 26, ///< Degrees.
        ZoomFeature = 27,      ///< 0 wide to 1 narrow.
        MediaOffsetXFeature = 28,
        MediaOffsetYFeature = 29,
        MediaScaleXFeature = 30,
        MediaScaleYFeature = 31,
        MediaKeystoneXFeature = 32,
        MediaKeystoneYFeature = 33,
        MediaShiftXFeature = 34,
        MediaShiftYFeature = 35,
        IrisFeature = 36,           ///< 0 open to 1 closed.
        FilamentAngleFeature = 37,  ///< Degrees.
        BladeInsertionFeature = 38, ///< 0 to 2.
        BladeAngleFeature = 39,     ///< Degrees.
        BladeEndBFeature = 40,
        BladeEndAFeature = 41,
        FramingRotationFeature = 42,
        SlotFramesAngleFeature = 43,
        FocusFeature = 44,
        FrostFeature = 45,
        CyanFlagFeature = 46,
        MagentaFlagFeature = 47,
        YellowFlagFeature = 48,
        WarmFlagFeature = 49,
        ColdFlagFeature = 50,
        WheelInsertionFeature = 51, ///< 1 is in the beam.
        WheelFrameFeature = 52,     ///< From 0.
        MotionXFeature = 53,        ///< Of a motion fixture, like the next ones.
        MotionYFeature = 54,
        MotionZFeature = 55,
        MotionRotationFeature = 56,
        EffectOutputFeature = 57,
    };

    /// What the labels on a plot say.
    struct AnnotationData {
        Core::Types::String unit;
        Core::Types::String patch;
        Core::Types::String channel;
        Core::Types::String circuit;

        // Of lighting fixtures

        Core::Types::String focus{}; ///< What the fixture is for.
        std::vector<Core::Types::String> filters{};
        std::vector<Core::Types::String> gobos{};
        Core::Types::String optics{};
        Core::Types::String wattage{};
        PlotSymbol::ProjectionUsages plotSymbolUse = PlotSymbol::ProjectionUsages::None;
    };

    /// The class flag is that of `Object`. The project may be null; then nothing moves the fixture.
    Fixture(FixtureKind kind, OnPlots onPlots, Project* project, uint32_t typeValue);

    FixtureKind GetFixtureKind() const { return fixtureKind_; }
    Core::Types::String GetTypeText() const; ///< "Maker Model", or the model alone

    // Patch

    /// Of all controllers. Without `withUnpatched`, only of those that have one.
    Core::Types::String FormatPatches(bool withUnpatched) const;
    bool IsPatched() const; ///< At least one controller.
    /// False when the fixture is patched, but to no universe that passes.
    bool TestPatchedUniverses(const std::function<bool(const DmxUniverse&)>& predicate) const;
    /// What a cell's colour is driven by, in the active modes or in all: bit 0 the base emitter, bits 1 to 8
    /// the emitters 1 to 8. Ways to ask for any colour count as red, green and blue, with white where there
    /// is a colour temperature, too.
    uint16_t GetCellColorControls(uint16_t cell, bool inAllModes) const;

    // Features. `group` is 0 or 1: the emitters of a cell come in two groups. What a fixture doesn't have is
    // neither read nor set.

    virtual uint32_t GetFeatureMaxIndex(uint32_t /*feature*/) const { return 0; }
    /// Of an emitter.
    virtual std::optional<Core::Types::Color> GetFeatureColor(uint32_t /*feature*/) const { return {}; }
    /// What was set last. The fixture may still be on its way there; only the shutter says what it does.
    virtual std::optional<float> GetFeatureValue(uint32_t feature, uint32_t index) const;
    std::optional<float> GetFeatureValueInGroup(uint32_t feature, uint8_t group, uint32_t index) const;
    /// From the value of a feature to that of its mechanics, and back: some are inverted.
    virtual float Orient(uint32_t /*feature*/, uint8_t /*group*/, uint32_t /*index*/, float value) const {
        return value;
    }
    /// What asks for a feature; of type 0 where no single request does.
    static RealTime::ControlRequest MakeFeatureRequest(uint32_t feature, uint8_t group, uint32_t index);
    /// As the user sets it: through the levels that a console would send, into the sink, or at once where no
    /// controller can express it. With `isTemporary` the fixture doesn't keep the value.
    virtual bool RequestFeature(uint32_t /*feature*/, uint32_t /*index*/, float /*value*/,
                                bool /*isTemporary*/, DmxUniverseFeedbackBuffer* /*sink*/) {
        return false;
    }
    virtual bool RequestFeatureInGroup(uint32_t /*feature*/, uint8_t /*group*/, uint32_t /*index*/,
                                       float /*value*/, bool /*isTemporary*/,
                                       DmxUniverseFeedbackBuffer* /*sink*/) {
        return false;
    }

    // Mechanics

    /// Everything to where it is before the first level.
    virtual void ResetMechanics();
    /// What the fixture makes of a level that the command contains.
    virtual float GetCommandValue(const FixtureControllerParameter::Command& command, uint32_t level) const {
        return command.GetValue(level);
    }
    /// Classes may bend the value before the mechanics get it.
    virtual RealTime::ControlResult ApplyControl(RealTime::MechanicalHandlerLock& lock,
                                                 const RealTime::ControlRequest& request, float value);
    /// Does again what the universes say, as if they had just said it.
    virtual void ReapplyDmx();
    /// Its layer no longer lets the fixture move. A hook that no fixture uses.
    virtual void OnSimulationStopped() {}
    /// Streams have come or gone.
    virtual void RecreateVideoStreams() {}

    // Plots

    bool IsDrawnAsSymbol(PlotView view) const override;
    float GetSymbolScale(const Plots::PlotStyle* style) const;
    /// From the plane of its symbol into the world.
    Core::Types::Composite::Matrix4f GetSymbolMatrix(PlotView view, const Plots::PlotStyle* style,
                                                     const Scene* scene = nullptr,
                                                     bool usePlotOffsets = true) const;
    /// Texts in the symbol, in its plane.
    virtual LabelDrawing GetSymbolTexts(const BoundsRequest&) const { return {}; }

    virtual AnnotationData GetAnnotationData() const;
    /// How the symbol and its labels are turned.
    virtual Core::Types::Composite::Matrix4f GetPlotViewRotation(PlotView view, const Scene* scene) const;
    // Where its labels begin. The matrix leads from the world into their plane.

    /// Before the side where it shines.
    Core::Types::Composite::Vector3f GetLabelAnchor(PlotView view,
                                                    const Core::Types::Composite::Matrix4f& matrix) const;
    /// On the other side, or where the symbol wants it.
    Core::Types::Composite::Vector3f
    GetSymbolLabelAnchor(PlotView view, const Core::Types::Composite::Matrix4f& matrix) const;

    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;
    /// Of the body alone.
    virtual Core::Types::Composite::Extent
    GetBodyBounds(const Core::Types::Composite::Matrix4f& matrix) const;

    Core::Types::Uuid GetTypeIdentifier() const override { return libraryIdentifier; }
    bool IsFoundByLocation() const override;
    float GetWeight() const override { return weight.Get(); }
    float GetRating() const override { return rating.Get(); }

    bool IsInFilterSet(const FilterSet& filterSet) const override;
    void CopyFrom(const Object& source, uint32_t flags) override;

    void Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) override;
    void Detach(bool byUndo) override;
    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) override;
    void ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                       ChangeFlags flags) override;

    // Records

    /// What reads the rest of a record, once both kinds are known. Each class has its line in there.
    static std::map<FixtureKind, Reader>& GetReaders();
    /// The same for the blocks of old projects, as `Object` has it.
    static std::vector<BlockReader>& GetBlockReaders();
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);
    static std::unique_ptr<Object> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                        const Core::IO::BlockTree& block, Project& project);

    // Properties

    DocumentProperty<Core::Types::String> make{this, MakeId};
    DocumentProperty<Core::Types::String> name{this, NameId}; ///< Of the type: the model.
    DocumentProperty<uint32_t> libraryRevision{this, LibraryRevisionId};
    DocumentProperty<float> rating{this, RatingId};      ///< W
    DocumentProperty<float> weight{this, WeightId};      ///< kg
    DocumentProperty<uint32_t> channel{this, ChannelId}; ///< On the console; 0 for none.
    DocumentProperty<Core::Types::String> circuit{this, CircuitId};
    DocumentProperty<Core::Types::String> auxiliaryText{this, AuxiliaryTextId};
    DocumentNodeProperty<PlotSymbol> plotSymbol{this, PlotSymbolId}; ///< May be null.
    DocumentProperty<float> plotScale{this, PlotScaleId, 1.0f};
    DocumentProperty<int32_t> consoleIdentifier{this, ConsoleIdentifierId, -1}; ///< -1 for none.
    DocumentProperty<uint8_t> consoleStatus1{this, ConsoleStatus1Id}; ///< Not stored, like the next one.
    DocumentProperty<uint8_t> consoleStatus2{this, ConsoleStatus2Id};
    DocumentProperty<Core::Types::String> identityText{this, IdentityTextId};
    DocumentNodeList<FixtureController> controllers{this, ControllersId};

    /// The type in the library. Fixtures of one type share it.
    Core::Types::Uuid libraryIdentifier = Core::Types::Uuid::Create();
    uint32_t librarySchemeRevision = 0;

protected:
    static std::optional<Core::Types::Color>
    GetEmitterColor(uint32_t feature, std::span<const Core::Types::XyyColor> auxiliaryColors);

    /// On plans, fixtures may turn in steps only.
    virtual float SnapPlotAngle(float angle) const { return angle; }

    /// For `RequestFeature`: through the first controller that can express the request; where none can, the
    /// mechanics do it at once, and then the function keeps the value. It may be null.
    void ApplyControlRequest(const RealTime::ControlRequest& request, float value,
                             DmxUniverseFeedbackBuffer* sink, const std::function<void()>& keepValue);

    void VisitSelf(ProjectVisitor& visitor) override;
    void AcceptParts(ProjectVisitor& visitor) override;

    // For the records of classes

    void SerializeKind(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    void SerializeFields(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    /// Of a new fixture, which nobody knows yet.
    void DeserializeFields(ProjectDeserializationContext& context, Core::IO::StreamReader& reader);
    void DeserializeFields(ProjectDeserializationContext& context, const Core::IO::BlockTree& block);
    /// The last step of a reader: the fixture does what its universes say, and the context knows it. Null for
    /// null, and when the context has failed.
    static std::unique_ptr<Object> CompleteFixture(ProjectDeserializationContext& context,
                                                   std::unique_ptr<Fixture> fixture);

private:
    void Start() override;
    /// False when the fixture has to do it by itself.
    bool ExpressRequest(const RealTime::ControlRequest& request, float value,
                        DmxUniverseFeedbackBuffer& sink) const;
    std::optional<float> FindTarget(uint32_t feature, uint8_t group, uint32_t index) const;
    std::optional<float> GetShutterValue() const;
    /// The frames move the fixture while it is attached and its layer allows it.
    bool IsToBeSimulated() const; ///< Its layer says so.
    void UpdateSimulation();
    void NoteFixtureChange();

    void CopyType(const Fixture& source);
    void CopyUserData(const Fixture& source, bool isSameFixture);
    void CopyPlotSymbol(const Fixture& source);
    template <typename... Property>
    void CopyProperties(const Fixture& source, Property... properties);

    const FixtureKind fixtureKind_;
    bool isSimulated_ = false;
};

} // namespace Model::Base
