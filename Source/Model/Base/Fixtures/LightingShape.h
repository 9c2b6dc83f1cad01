#pragma once

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/XyColor.h"
#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Fixtures/Fixture.h"
#include "Model/Base/Fixtures/FixtureAnnotation.h"
#include "Model/Base/Optics/LightSphere.h"

#include <array>
#include <memory>

namespace Model::Base {

/// A ball that glows, and lights everything around it. Consoles drive its brightness and its colours. Its
/// record, after that of all fixtures:
///
///   u8 user editable | f * 3 red, green, blue | u32 size, f * 3 auxiliary colour ... | f diameter
///                    | u8 throws light | f flux | f colour temperature | label * 2
///
/// Before 230000009 the colours were those of the screen, without red, green and blue. The first label came
/// with 2021000016. From 2020000002 until 2022000020 its location stood before the colours.
class LightingShape : public Fixture {
public:
    using XyyColor = Core::Types::XyyColor;
    using Colors = Core::Types::Collections::ValBuffer<XyyColor>;

    enum PropertyId : uint32_t {
        DiameterId = 0x440001,
        ThrowsLightId = 0x440002,
        LumenId = 0x440003,
        ColorTemperatureId = 0x440004,
        SphereBodyId = 0x440005,
        SimpleSphereBodyId = 0x440006,
        AnnotationsId = 0x440008, ///< And the one that follows.
    };
    static constexpr bool IsLightId(uint32_t id) { return DiameterId <= id && id <= ColorTemperatureId; }

    explicit LightingShape(Project* project);

    /// What the renderer takes. It is the same one as long as the shape lives.
    const Core::Types::Ref<LightSphere>& GetLightSphere() const { return lightSphere_; }

    void Update() override;
    void ResetMechanics() override;
    std::optional<Core::Types::Color> GetFeatureColor(uint32_t feature) const override;
    bool RequestFeature(uint32_t feature, uint32_t index, float value, bool isTemporary,
                        DmxUniverseFeedbackBuffer* sink) override;
    bool RequestFeatureInGroup(uint32_t feature, uint8_t group, uint32_t index, float value, bool isTemporary,
                               DmxUniverseFeedbackBuffer* sink) override;

    void Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) override;
    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    std::unique_ptr<Object> Clone(Project& project) const override;
    void CopyFrom(const Object& source, uint32_t flags) override;
    Core::Types::Uuid GetTypeIdentifier() const override;
    void SetSelected(const DocumentWriteTransactionLock& context, bool state, bool cascade) override;
    void VisitParts(Visitor& visitor) override;
    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;
    Core::Types::Composite::Extent
    GetBodyBounds(const Core::Types::Composite::Matrix4f& matrix) const override;
    void EmitGeometry(GeometrySink& sink) const override;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);
    static std::unique_ptr<Object> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                        const Core::IO::BlockTree& block, Project& project);

    DocumentProperty<float> diameter{this, DiameterId, 0.1f};
    DocumentProperty<bool> throwsLight{this, ThrowsLightId, true};
    DocumentProperty<float> lumen{this, LumenId, 500};                        ///< At full.
    DocumentProperty<float> colorTemperature{this, ColorTemperatureId, 3200}; ///< K; 0 means 6600.
    DocumentNodeProperty<Body> sphereBody{this, SphereBodyId};
    DocumentNodeProperty<Body> simpleSphereBody{this, SimpleSphereBodyId}; ///< For bounds and exports.
    std::array<DocumentNodeProperty<FixtureAnnotation>, 2> annotations{
        {{this, AnnotationsId}, {this, AnnotationsId + 1}}};

    bool isUserEditable = false; ///< Copies onto others take its light along.
    XyyColor red{0.64007455f, 0.3299705f, 0.2126f};
    XyyColor green{0.29999998f, 0.59999996f, 0.7152f};
    XyyColor blue{0.15001662f, 0.06000665f, 0.0722f};
    Colors auxiliaryColors; ///< Of further emitters; the first five count.

protected:
    void VisitSelf(ProjectVisitor& visitor) override;
    void AcceptParts(ProjectVisitor& visitor) override;

private:
    void UpdateBodies();
    void UpdateMechanics();

    const Core::Types::Ref<LightSphere> lightSphere_{new LightSphere()};
    RealTime::MechanicalState outputs_; ///< Kept, so that frames allocate nothing.
};

} // namespace Model::Base
