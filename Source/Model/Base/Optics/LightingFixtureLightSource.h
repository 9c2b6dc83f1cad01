#pragma once

#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/XyColor.h"
#include "Model/Base/Document/DocumentNodeList.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Optics/ApertureType.h"
#include "Model/Base/Optics/LightingFixtureOptics.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"

#include <array>
#include <memory>

namespace Model::Base {

/// An emitter of a lighting fixture: the shape of its opening, its colours, and the optics that it can be
/// fitted with. Its record:
///
///   u32 aperture type | u32 kind | i32 part index | u32 location | f * 3 centre | f * 3 direction
///                     | f * 3 normal | u32 * 2 video size | u32 reserved
///                     | f * 3 white, red, green, blue | u32 size, f * 3 auxiliary colour ...
///                     | u32 RGB mode model | f * 4 ranges | u32 lamp technology
///                     | u32 count, apertures ... | u32 count, optics ... | i32 active optics
///
/// Before 230000009 a colour temperature stood in place of all colours.
class LightingFixtureLightSource : public ProjectItem {
public:
    enum PropertyId : uint32_t {
        OpticsId = 0x30001,
        ActiveOpticsId = 0x30002,
    };

    template <typename T>
    using ValBuffer = Core::Types::Collections::ValBuffer<T>;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;
    using XyyColor = Core::Types::XyyColor;

    /// What comes out of it.
    enum class Kind : uint32_t {
        Glow = 0, ///< The opening is lit and no more.
        Light = 1,
        Video = 2, ///< A projector.
        Laser = 3,
        Panel = 4, ///< Shows video on itself.
    };

    enum class Location : uint32_t {
        Front = 0, ///< At the aperture point of its part's body.
        Rear = 1,
        Custom = 2,
    };

    /// One opening, in metres. Those of one cell shine alike.
    struct Aperture {
        uint32_t cell = 0; ///< From 1 on.
        Vector2f centre{};
        float dimensionA = 0;
        float dimensionB = 0;
        float dimensionC = 0;
        float dimensionD = 0;

        /// Of what lies around the centre of the light source, with the opening at its edge.
        Vector2f GetExtent(ApertureType::OpeningShape shape) const;
        /// In square metres; of tubes, the diameter stands for it.
        float GetArea(ApertureType::OpeningShape shape) const;

        friend bool operator==(const Aperture&, const Aperture&) = default;
    };

    explicit LightingFixtureLightSource(Project* project)
        : ProjectItem(project, TypeValue::LightingFixtureLightSource) {}

    std::unique_ptr<LightingFixtureLightSource> Clone(Project* project) const;

    /// Null without one.
    LightingFixtureOptics* GetActiveOptics() const { return optics.At(activeOptics.Get()); }
    /// Tells the optics whether their names are unique here.
    void UpdateOpticsNameFlags();

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // The auxiliary colours and the part are for records without their own. Null when the context has failed,
    // and for a block of another name.
    static std::unique_ptr<LightingFixtureLightSource> Deserialize(ProjectDeserializationContext& context,
                                                                   Core::IO::StreamReader& reader,
                                                                   Project* project,
                                                                   const ValBuffer<XyyColor>& colors = {});
    static std::unique_ptr<LightingFixtureLightSource>
    DeserializeBlockTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& block,
                         Project* project, const ValBuffer<XyyColor>& colors = {}, int32_t part = 0);

    DocumentNodeList<LightingFixtureOptics> optics{this, OpticsId};
    DocumentProperty<int32_t> activeOptics{this, ActiveOpticsId, -1}; ///< In the list; -1 for none.

    uint32_t apertureType = 0; ///< The number of an `ApertureType`.
    ValBuffer<Aperture> apertures;
    Kind kind = Kind::Glow;
    int32_t partIndex = 0; ///< Of the fixture's part that carries the light source.

    Location location = Location::Front;
    Vector3f customCentre;
    Vector3f customDirection{0, -1, 0};
    Vector3f customNormal{0, 0, 1};

    uint32_t videoWidth = 1920;
    uint32_t videoHeight = 1200;

    XyyColor white = Core::Types::XyColor::FromColorTemperature(6500);
    XyyColor red{0.64007455f, 0.32997051f, 0.2126f};
    XyyColor green{0.3f, 0.6f, 0.7152f};
    XyyColor blue{0.15001662f, 0.060006648f, 0.0722f};
    ValBuffer<XyyColor> auxiliaryColors; ///< Of further emitters.
    uint32_t rgbModeModel = 0;           ///< 1: red, green and blue are those of a fixed set of emitters.
    /// The least and the largest x and y that the fixture can be asked for.
    std::array<float, 4> chromaticityRange{0, 0.85f, 0, 0.85f};
    uint32_t lampTechnology = 0; ///< 0: an incandescent lamp, or unknown.

    uint32_t reserved = 0; ///< Only kept.

private:
    /// The last step of readers.
    void CompleteOptics();
};

} // namespace Model::Base
