#pragma once

#include "Core/IO/BlockTree.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Records/ProjectDeserializationContext.h"

#include <memory>

namespace Model::Base {

/// Reads the lighting fixtures of projects that are one tree of blocks. Their parts, light sources and
/// symbols were stored in several ways over the years.
class OldLightingFixtureReader {
public:
    OldLightingFixtureReader(ProjectDeserializationContext& context, const Core::IO::BlockTree& block,
                             Project& project);

    /// Null when the context has failed.
    std::unique_ptr<Object> Read();

    /// What the oldest projects store beside the fixture: its accessories.
    static void ReadNeighbours(ProjectDeserializationContext& context, const Core::IO::BlockTree& holder,
                               LightingFixture& fixture);

private:
    using FixtureTypes = LightingFixture::FixtureTypes;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector3f = Core::Types::Composite::Vector3f;

    void ReadChildren();
    void AddOptics(std::unique_ptr<LightingFixtureOptics> optics);
    /// For fixtures that were stored with optics alone.
    void AddLightSource();

    /// Before there were parts, a fixture had up to three bodies.
    void AddPartsFromBodies();
    /// False without the body.
    bool AddPart(const Core::Types::String& bodyName, const LightingFixturePart::Joint& joint);
    const LightingFixtureBody::Shape& GetShape(uint32_t part) const;
    void MoveOrigin(const Vector3f& offset);

    void ReadSettings();
    void ReadPlotSymbol();
    void ReadSnap();
    void ReadFeatures();
    void ReadAccessory(const Core::Types::String& name, DocumentNodeProperty<LightingFixture>& place);

    ProjectDeserializationContext& context_;
    const Core::IO::BlockTree& block_;
    Project& project_;
    uint32_t storedType_ = 0;
    std::unique_ptr<LightingFixture> fixture_;
    LightingFixtureDefinition::Colors colors_; ///< Of emitters without their own.
};

} // namespace Model::Base
