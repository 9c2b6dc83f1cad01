#pragma once

#include "Model/Base/Bodies/Body.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/PatchedObject.h"

namespace Model::Base {

/// A box of haze, in which beams of light are seen. A console drives it like a haze machine. Its record:
///
///   u32 8 | object | u8 automatic size | f32 width, height, depth | f32 density, variation
///         | f32 edge softness | patch
///
/// The softness came with 230000022.
class Smoke : public PatchedObject {
public:
    enum PropertyId : uint32_t {
        AutoSizeId = 0x420001,
        WidthId = 0x420002,
        HeightId = 0x420003,
        DepthId = 0x420004,
        DensityId = 0x420005,
        VariationId = 0x420006,
        PatchId = 0x420007,
        BodyId = 0x420008,
        EdgeSoftnessId = 0x420009,
        VenueId = 0x421000,
    };

    explicit Smoke(Project* project);

    /// Around all fixtures, trusses and scenery, with some air.
    void FitToProject(bool undo);

    Core::Types::String GetModel() const override { return U"Smoke"; }
    Core::Types::Uuid GetModeIdentifier() const override;
    uint16_t GetChannelCount() const override { return 4; }
    std::vector<Channel> GetChannels() const override;

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                       ChangeFlags flags) override;
    /// Unpatched, and with the default softness.
    std::unique_ptr<Object> Clone(Project& project) const override;
    /// The same in all views.
    Core::Types::Composite::Extent GetBounds(const BoundsRequest& request) const override;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const override;
    static std::unique_ptr<Object> Deserialize(ProjectDeserializationContext& context,
                                               Core::IO::StreamReader& reader, Project& project);

    DocumentProperty<bool> autoSize{this, AutoSizeId}; ///< It stays around what stands in the project.
    DocumentProperty<float> width{this, WidthId, 10};  ///< In metres, as below.
    DocumentProperty<float> height{this, HeightId, 10};
    DocumentProperty<float> depth{this, DepthId, 10};
    DocumentProperty<float> density{this, DensityId, 0.15f};     ///< From 0 to 1, as below.
    DocumentProperty<float> variation{this, VariationId, 0.75f}; ///< How much the haze is broken up.
    DocumentProperty<float> edgeSoftness{this, EdgeSoftnessId, 0.5f};
    /// Volumes of one size share their mesh.
    DocumentNodeProperty<Body> body{this, BodyId};

protected:
    void VisitSelf(ProjectVisitor& visitor) override;
    void ApplyLevels(const DmxUniverse::Levels& levels) override;

private:
    void UpdateMesh();

    DocumentNodeReferenceProperty<Project> venue_{this, VenueId}; ///< Tells when its geometry has changed.

    // What the levels have said last. Until they say something else, the user may change it.

    float levelDensity_ = -1;
    float levelVariation_ = -1;
};

} // namespace Model::Base
