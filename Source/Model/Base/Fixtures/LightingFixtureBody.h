#pragma once

#include "Core/Types/Color.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Model/Base/Bodies/Body.h"

#include <memory>

namespace Model::Base {

/// One rigid piece of a lighting fixture: its base, its yoke, its head. In its own space x runs across, z up,
/// and light leaves towards -y. Its mesh is stored with it, or else generated from a few sizes. The record:
///
///   u32 kind | u8 red, green, blue, alpha | f width | f height | f length | f aperture width
///            | u8 0, or u8 1 and the mesh
class LightingFixtureBody : public Body {
public:
    /// What is generated. Any other value is a box, too.
    enum class Kind : uint32_t {
        Box = 0,
        Can = 1,
        ParCan = 2,          ///< Narrow at the back.
        UprightProfile = 20, ///< A lens tube before a lamp house that stands up.
        AxialProfile = 21,   ///< Lamp house, cone and lens tube in one line.
        BarrelHead = 100,    ///< Of moving heads: alike on both sides,
        SpotHead = 101,      ///< with a narrow front,
        WashHead = 102,      ///< with a wide front.
        Base = 200,          ///< May have a power connector.
        Yoke = 220,
        BoxAccessory = 250, ///< What is carried before a fixture.
        RoundAccessory = 251,
        Scroller = 252,
        MirrorScanner = 300,
        Tube = 320,
        Batten = 321,
        FlatBatten = 322,
    };

    /// What the mesh is generated from.
    struct Shape {
        Core::Types::Composite::Vector3f position{}; ///< In the fixture.
        uint32_t powerConnectorLocation = 0;         ///< 0 none, then below, +x, above, -x.
        Kind kind = Kind::Box;
        Core::Types::Color color = 0x00303030;
        float width = 0.3f;  ///< Along x.
        float height = 0.3f; ///< Along z.
        float length = 0.5f; ///< Along y.
        float apertureWidth = 0.25f;
    };

    /// Without a stored mesh, one is generated.
    static std::unique_ptr<LightingFixtureBody> Create(Project* project, const Shape& shape,
                                                       StoredBodyModel::Handle storedModel = nullptr);
    std::unique_ptr<LightingFixtureBody> Clone(Project* project) const;

    const Shape& GetShape() const { return shape_; }
    /// The centre of the light opening, and the opposite end. In the fixture.
    const Core::Types::Composite::Vector3f& GetAperturePoint() const { return aperturePoint_; }
    const Core::Types::Composite::Vector3f& GetRearPoint() const { return rearPoint_; }

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Position and power connector are the owner's. Null when the context has failed, and for a block of
    // another name.
    static std::unique_ptr<LightingFixtureBody> Deserialize(ProjectDeserializationContext& context,
                                                            Core::IO::StreamReader& reader, Project* project,
                                                            const Core::Types::Composite::Vector3f& position,
                                                            uint32_t powerConnectorLocation);
    static std::unique_ptr<LightingFixtureBody>
    DeserializeBlockTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& block,
                         const Core::Types::String& blockName, Project* project,
                         const Core::Types::Composite::Vector3f& position, uint32_t powerConnectorLocation);

private:
    LightingFixtureBody(Project* project, const Shape& shape, bool hasStoredModel)
        : Body(project), shape_(shape), hasStoredModel_(hasStoredModel) {}

    void UpdateReferencePoints();

    const Shape shape_;
    const bool hasStoredModel_;
    Core::Types::Composite::Vector3f aperturePoint_;
    Core::Types::Composite::Vector3f rearPoint_;
};

} // namespace Model::Base
