#pragma once

#include "Core/SuperFastHash.h"
#include "Core/Types/Collections/ValBuffer.h"
#include "Core/Types/Composite/Extent.h"
#include "Core/Types/Composite/Matrix4f.h"
#include "Core/Types/Composite/Vector2f.h"
#include "Core/Types/String.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/SynchronizedItem.h"
#include "Model/Base/Records/TypeValue.h"

#include <memory>
#include <vector>

namespace Model::Base {

/// The drawing that stands for a fixture on plans, and how the fixture is labelled there. In its shapes, y
/// runs up, to where a fixture shines. In what the functions give, y runs down, as in labels. Its record:
///
///   u32 number | uuid | str name | uuid library | u32 count of shapes
///              | { u32 type | u32 size | { f x | f y } ... } ... | f scale | f offset | f aperture width
///              | u8 optics | u8 instrument number | f its y | u8 wattage | f its y | u32 tail position
///
/// Before 2022000003 the record had neither the first uuid nor scale and offset.
class PlotSymbol : public SynchronizedItem {
public:
    enum PropertyId : uint32_t {
        NameId = 0x540001,
        ScaleId = 0x540002,
        OffsetId = 0x540003,
        FixtureApertureWidthId = 0x540004,
        FixtureShowOpticsId = 0x540005,
        FixtureShowInstrumentNumberId = 0x540006,
        FixtureInstrumentNumberYId = 0x540007,
        FixtureShowWattageId = 0x540008,
        FixtureWattageYId = 0x540009,
        FixtureTailPositionId = 0x54000A,

        /// Announced after a change of any property but the name.
        LayoutChanged = 0x54F001,
    };
    static constexpr bool IsLayoutId(uint32_t id) { return ScaleId <= id && id <= FixtureTailPositionId; }

    /// Where the label of the fixture begins.
    enum class AnnotationPosition : uint32_t { Above, Right, Left };

    /// In which views of a plot the symbol stands for its fixture.
    enum class ProjectionUsages : uint32_t { None = 0, TopView = 1, AllViews = 2 };

    static constexpr uint32_t RiggingPointNumber = 22004; ///< In the library.

    struct Shape {
        uint32_t type = 0; ///< How it is drawn; see the renderer of symbols.
        Core::Types::Collections::ValBuffer<Core::Types::Composite::Vector2f> outline;

        friend bool operator==(const Shape&, const Shape&) = default;
    };

    /// The project may be null; so with the other functions. The number is the symbol's in the fixture
    /// library.
    explicit PlotSymbol(Project* project, uint32_t libraryNumber = 0)
        : SynchronizedItem(project, TypeValue::PlotSymbol), number(libraryNumber) {}

    /// By its number; also by those that were in use once. Null without a library. Take a copy.
    static const PlotSymbol* GetLibrarySymbol(uint32_t number);

    /// A copy that stays in step with this one.
    std::unique_ptr<PlotSymbol> Clone(Project* target) const;

    const std::vector<Shape>& GetShapes() const { return shapes_; }
    void SetShapes(std::vector<Shape> shapes);
    /// Without scale and offset.
    const Core::Types::Composite::Extent& GetExtents() const { return extents_; }
    /// Symbols with equal shapes have equal hashes.
    uint32_t GetShapesHash() const { return shapesHash_; }

    /// How long the symbol is on the plan, with a margin. It grows with the aperture of its fixture; 0 stands
    /// for the aperture that it was drawn for.
    float GetExtentLength(float apertureWidth) const;
    Core::Types::Composite::Vector3f GetLabelAnchor() const;
    /// From the edge of what is labelled to there.
    static Core::Types::Composite::Vector3f GetLabelGap(AnnotationPosition position);
    /// Where a fixture shines.
    float GetLowestPoint() const { return GetSpan().begin; }
    float GetHighestPoint() const { return GetSpan().end; }
    /// From the shapes into the plane of the symbol.
    Core::Types::Composite::Matrix4f GetShapeMatrix() const;
    /// Of what is drawn, in the plane z = 0. With a tail other than 0, the symbol is moved along its axis by
    /// the begin of its span, less the tail.
    Core::Types::Composite::Extent GetBounds(float tail,
                                             const Core::Types::Composite::Matrix4f& matrix) const;

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, and for a block of another name.
    static std::unique_ptr<PlotSymbol> Deserialize(ProjectDeserializationContext& context,
                                                   Core::IO::StreamReader& reader, Project* project);
    static std::unique_ptr<PlotSymbol>
    DeserializeBlockTree(ProjectDeserializationContext& context, const Core::IO::BlockTree& block,
                         Project* project, const Core::Types::String& blockName = U"PlotSymbol");

    DocumentProperty<Core::Types::String> name{this, NameId, U""};
    DocumentProperty<float> scale{this, ScaleId, 1.0f};
    DocumentProperty<float> offset{this, OffsetId};
    DocumentProperty<float> fixtureApertureWidth{this, FixtureApertureWidthId, 0.3f};
    DocumentProperty<bool> fixtureShowOptics{this, FixtureShowOpticsId};
    DocumentProperty<bool> fixtureShowInstrumentNumber{this, FixtureShowInstrumentNumberId, true};
    DocumentProperty<float> fixtureInstrumentNumberY{this, FixtureInstrumentNumberYId};
    DocumentProperty<bool> fixtureShowWattage{this, FixtureShowWattageId};
    DocumentProperty<float> fixtureWattageY{this, FixtureWattageYId, -0.15f};
    DocumentProperty<AnnotationPosition> fixtureTailPosition{this, FixtureTailPositionId};

    uint32_t number;
    Core::Types::Uuid libraryIdentity = Core::Types::Uuid::Create();

private:
    friend class SynchronizedItem;

    template <typename Function>
    static void ForEachSharedProperty(Function function);

    struct Span {
        float begin = 0;
        float end = 0;
    };

    /// Along its axis on the plan, with scale and offset.
    Span GetSpan() const;
    /// Old projects don't number rigging points.
    void NumberRiggingPoint();

    std::vector<Shape> shapes_;
    Core::Types::Composite::Extent extents_;
    uint32_t shapesHash_ = Core::SuperFastHashSeed;
};

} // namespace Model::Base
