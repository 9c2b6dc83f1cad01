#pragma once

#include "Core/CriticalSection.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Resources/MotionConstructBroker.h"
#include "Model/RealTime/RealTimeRenderer.h"

#include <array>
#include <optional>

namespace Model::Base {

/// Moves what rides on it: a hoist, a revolve, or something that a live link tracks. Its record, after the
/// kinds of object and fixture:
///
///   u32 motion type | fixture | str motion construct | f32 range x, y, z | f32 origin x, y, z
///                   | f32 rotation range, origin
class MotionFixture : public Fixture,
                      private MotionConstructBrokerHandler,
                      private RealTime::RealTimeRenderer {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;

    /// As projects store it.
    enum class MotionType : uint32_t {
        Travel,    ///< Along the three axes of the fixture.
        Rotation,  ///< About its y axis.
        Construct, ///< As the bound construct says.
    };

    enum PropertyId : uint32_t {
        ConstructId = 0x3C0001,
        XRangeId = 0x3C0002,
        YRangeId = 0x3C0003,
        ZRangeId = 0x3C0004,
        XOriginId = 0x3C0005,
        YOriginId = 0x3C0006,
        ZOriginId = 0x3C0007,
        RotationRangeId = 0x3C0008,
        RotationOriginId = 0x3C0009,
    };
    static constexpr bool IsRangeId(uint32_t id) { return XRangeId <= id && id <= RotationOriginId; }

    explicit MotionFixture(Project* project);

    /// Takes the riders to where the fixture is now. Every frame begins with it.
    void PublishMotion();
    const Matrix4f* GetMotion() const override { return &motion_; }
    /// Looks for the construct again, unless the fixture follows it already.
    void Reconnect() { broker_.Connect(); }

    /// What it is now, in metres and degrees.
    std::optional<float> GetFeatureValue(uint32_t feature, uint32_t index) const override;
    bool RequestFeature(uint32_t feature, uint32_t index, float value, bool isTemporary,
                        DmxUniverseFeedbackBuffer* sink) override;
    /// On the way to what was requested.
    bool IsMoving() const;
    void ResetMechanics() override;
    void Update() override {}

    std::unique_ptr<Object> Clone(Project& project) const override;
    void CopyFrom(const Object& source, uint32_t flags) override;
    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;

    void Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) override;
    void Detach(bool byUndo) override;
    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);
    /// Null for a block of another name.
    static std::unique_ptr<Object> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                        const Core::IO::BlockTree& block, Project& project);

    /// Projects store only the key of the construct.
    DocumentProperty<MotionConstructBinding> construct{this, ConstructId};
    DocumentProperty<float> xRange{this, XRangeId, 1}; ///< The way at full, in metres.
    DocumentProperty<float> yRange{this, YRangeId, 1};
    DocumentProperty<float> zRange{this, ZRangeId, 1};
    DocumentProperty<float> xOrigin{this, XOriginId}; ///< Where the construct's zero lies, in metres.
    DocumentProperty<float> yOrigin{this, YOriginId};
    DocumentProperty<float> zOrigin{this, ZOriginId};
    DocumentProperty<float> rotationRange{this, RotationRangeId, 360}; ///< In degrees.
    DocumentProperty<float> rotationOrigin{this, RotationOriginId};

    /// Change it only while nobody knows the fixture.
    MotionType motionType = MotionType::Travel;

protected:
    void VisitSelf(ProjectVisitor& visitor) override;

private:
    /// Of a construct.
    struct Placement {
        Matrix4f matrix;
        bool isAbsolute;
    };

    // On the thread of the live link.

    void HandleMotion(MotionConstructBroker& broker, const Matrix4f& transformation, bool absolute) override;
    void HandleMotionLost(MotionConstructBroker& broker) override;

    void BeginRealTimeFrame(bool isAdvancing) override;

    void UpdateDefinition();
    const DocumentProperty<float>& GetRange(uint32_t feature) const;
    /// Under a lock of the mechanics. Null for what this type doesn't move.
    const RealTime::MechanicalChannel* FindChannel(uint32_t feature) const;
    /// Where the mechanics stand, from 0 to 1. Nothing for what this type doesn't move.
    std::optional<float> GetPosition(uint32_t feature) const;
    Matrix4f ComputeMotion() const;
    Matrix4f FollowConstruct(const Matrix4f& toOrigin, const Matrix4f& fromOrigin) const;
    static std::unique_ptr<Object> Complete(ProjectDeserializationContext& context,
                                            std::unique_ptr<MotionFixture> fixture);

    Matrix4f motion_;

    mutable Core::CriticalSection lock_; ///< Guards what follows. Nobody else is called under it.
    std::optional<Placement> placement_;

    MotionConstructBroker broker_{*this}; ///< It goes first.
};

} // namespace Model::Base
