#pragma once

#include "Model/Base/Fixtures/Fixture.h"
#include "Model/RealTime/ParticleSystem.h"

#include <memory>

namespace Model::Base {

/// A jet of water, fire or gas. Pan and tilt aim its nozzle, and two channels open it: a valve, and a pump
/// that stops it at full. Its record, after the kinds of object and fixture:
///
///   u32 effect kind | fixture | f32 vertical height | f32 diameter | f32 floor offset
///                   | f32 pan range | f32 tilt range
///
/// The kind came with 2021000020, for water was all there was; the floor offset with 230000018.
class EffectFixture : public Fixture {
public:
    using EffectKind = RealTime::ParticleSystem::Kind;

    enum PropertyId : uint32_t {
        VerticalHeightId = 0x90001,
        DiameterId = 0x90002,
        FloorOffsetId = 0x90003,
        PanRangeId = 0x90004,
        TiltRangeId = 0x90005,
    };
    static constexpr bool IsJetId(uint32_t id) { return VerticalHeightId <= id && id <= TiltRangeId; }

    EffectFixture(Project* project, EffectKind kind)
        : Fixture(FixtureKind::Effect, OnPlots::Fixed, project, TypeValue::EffectFixture), effectKind(kind) {}

    /// Null while the fixture isn't attached.
    const RealTime::ParticleSystem* GetParticles() const { return particles_.get(); }

    std::optional<float> GetFeatureValue(uint32_t feature, uint32_t index) const override;
    bool RequestFeature(uint32_t feature, uint32_t index, float value, bool isTemporary,
                        DmxUniverseFeedbackBuffer* sink) override;
    void ResetMechanics() override;
    void Update() override { UpdateJet(); }

    std::unique_ptr<Object> Clone(Project& project) const override;
    void CopyFrom(const Object& source, uint32_t flags) override;
    /// Where it stands, or its symbol on plots.
    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;

    void Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) override;
    void Detach(bool byUndo) override;
    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;

    bool CanSerialize(const ProjectSerializationContext& context) const override;
    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);
    /// Null for a block of another name.
    static std::unique_ptr<Object> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                        const Core::IO::BlockTree& block, Project& project);

    const EffectKind effectKind;
    DocumentProperty<float> verticalHeight{this, VerticalHeightId,
                                           5};                 ///< Of the jet when it points up, in metres.
    DocumentProperty<float> diameter{this, DiameterId, 0.02f}; ///< Of the nozzle, in metres.
    DocumentProperty<float> floorOffset{this, FloorOffsetId};  ///< Water ends so far below the nozzle.
    DocumentProperty<float> panRange{this, PanRangeId, 360};   ///< In degrees, as below.
    DocumentProperty<float> tiltRange{this, TiltRangeId, 110};

protected:
    void VisitSelf(ProjectVisitor& visitor) override;

private:
    void UpdateDefinition();
    void UpdateJet();

    std::unique_ptr<RealTime::ParticleSystem> particles_;
};

} // namespace Model::Base
