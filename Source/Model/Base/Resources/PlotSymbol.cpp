/*
 * Keeps the outlines and label settings of a plot symbol, works out where they lie on the plan,
 * and reads and writes its records. Both readers hand their shapes to SetShapes, which derives the
 * extents and the hash, so neither is stored. Spans, lengths and label anchors come from those
 * extents, with scale and offset applied at each call, while GetBounds goes through the points
 * themselves. One list of fields serves copying, reading and writing, so its order is that of the
 * record.
 */
#include "Model/Base/Resources/PlotSymbol.h"

#include "Core/SuperFastHash.h"
#include "Library/Table.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Base/Resources/Services.h"

#include <algorithm>
#include <cstring>
#include <utility>

namespace Model::Base {

using Core::IO::BlockTree;
using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

namespace {

namespace Since {
constexpr uint32_t NumberedRiggingPoints = 240000005;
constexpr uint32_t Identity = 2022000003;
} // namespace Since

/// Of how the symbol is drawn.
void ListLook(const auto& fields) {
    fields.Since(Since::Identity, &PlotSymbol::scale, &PlotSymbol::offset);
    fields(&PlotSymbol::fixtureApertureWidth, &PlotSymbol::fixtureShowOptics,
           &PlotSymbol::fixtureShowInstrumentNumber, &PlotSymbol::fixtureInstrumentNumberY,
           &PlotSymbol::fixtureShowWattage, &PlotSymbol::fixtureWattageY, &PlotSymbol::fixtureTailPosition);
}

std::vector<PlotSymbol::Shape> ReadShapes(ProjectDeserializationContext& context,
                                          Core::IO::StreamReader& reader) {
    std::vector<PlotSymbol::Shape> shapes;
    const auto count = reader.Read<uint32_t>();
    // A broken count ends at the first failed read, and no memory is reserved for it beforehand.
    for (uint32_t i = 0; i < count && !reader.IsFailed() && !context.IsFailed(); ++i) {
        PlotSymbol::Shape& shape = shapes.emplace_back();
        shape.type = reader.Read<uint32_t>();
        context.ReadBuffer(reader, shape.outline);
    }
    return shapes;
}

std::vector<PlotSymbol::Shape> ReadShapes(ProjectDeserializationContext& context, const BlockTree& block) {
    std::vector<PlotSymbol::Shape> shapes;
    for (const BlockTree* const child : block.GetChildren()) {
        if (child->GetName() != U"Shape")
            continue;
        PlotSymbol::Shape& shape = shapes.emplace_back();
        child->GetValue(context, U"Type", shape.type);
        const BlockTree* const points = child->FindChild(U"Vectors");
        // A shape without points stays in the list, with an empty outline.
        if (!points)
            continue;
        // A point takes two floats of 4 bytes, and a remainder is dropped: 20 bytes give 2 points.
        shape.outline.SetCount(points->GetBytes().GetCount() / sizeof(Vector2f));
        if (!shape.outline.IsEmpty())
            std::memcpy(shape.outline.GetData(), points->GetBytes().GetData(),
                        shape.outline.GetCount() * sizeof(Vector2f));
    }
    return shapes;
}

} // namespace

// Covers the name and the look. Number, library identity and shapes are not among them, so Clone
// carries those over itself.
template <typename Function>
void PlotSymbol::ForEachSharedProperty(Function function) {
    function(&PlotSymbol::name);
    ListLook(EachField(function));
}

namespace {

/// Some were drawn anew under other numbers.
uint32_t GetPresentNumber(uint32_t number) {
    switch (number) {
    case 21003:
    case 22003:
        return 4500;
    case 22001:
        return 8003;
    case 22002:
        return 10004;
    case 23000:
        return 23002;
    case 25001:
        return 25000;
    default:
        return number;
    }
}

} // namespace

const PlotSymbol* PlotSymbol::GetLibrarySymbol(uint32_t number) {
    using Library::TableEntry;
    const Library::Table* const library = GetServices().library;
    // Only the number asked for is translated: 21003 and 22003 both find the entry numbered 4500.
    TableEntry* const entry = !library ? nullptr : library->FindIf([&](const TableEntry& candidate) {
        return candidate.kind == TableEntry::Kind::PlotSymbol &&
               candidate.symbolNumber == GetPresentNumber(number);
    });
    return entry ? entry->LoadPlotSymbol() : nullptr;
}

std::unique_ptr<PlotSymbol> PlotSymbol::Clone(Project* target) const {
    auto clone = std::make_unique<PlotSymbol>(target, number);
    clone->SetIdentity(GetIdentity());
    clone->libraryIdentity = libraryIdentity;
    ForEachSharedProperty(CopyFields(*this, *clone));
    clone->shapes_ = shapes_;
    clone->extents_ = extents_;
    clone->shapesHash_ = shapesHash_;
    return clone;
}

void PlotSymbol::SetShapes(std::vector<Shape> shapes) {
    shapes_ = std::move(shapes);
    extents_ = {};
    // Started afresh, so that the hash depends on the new shapes alone.
    shapesHash_ = Core::SuperFastHashSeed;
    for (const Shape& shape : shapes_) {
        Core::UpdateSuperFastHash(shapesHash_, &shape.type, sizeof(shape.type));
        Core::UpdateSuperFastHash(shapesHash_, shape.outline.GetData(),
                                  static_cast<int32_t>(shape.outline.GetCount() * sizeof(Vector2f)));
        // The extents have y turned round: a point at y = 0.3 counts as -0.3. GetSpan relies on
        // that.
        for (const Vector2f& point : shape.outline)
            extents_.Include(point.x, -point.y, 0);
    }
}

PlotSymbol::Span PlotSymbol::GetSpan() const {
    // Without points there are no extents, and the span is 0 to 0.
    if (!extents_.valid)
        return {};
    // A negative scale swaps the two ends, hence the minmax. With scale 2, offset 0.1 and points
    // from y = -0.1 to 0.3, the extents run from -0.3 to 0.1 and the span from -0.7 to 0.1.
    const auto [begin, end] =
        std::minmax({scale.Get() * extents_.minimum.y, scale.Get() * extents_.maximum.y});
    return {begin - offset.Get(), end - offset.Get()};
}

float PlotSymbol::GetExtentLength(float apertureWidth) const {
    constexpr float Margin = 0.02f;
    const float length = GetSpan().end - GetSpan().begin;
    const float drawnWidth = fixtureApertureWidth.Get();
    // Also keeps the division below from a 0. A symbol 0.5 long and drawn for 0.3 gets 0.5 * 0.6 /
    // 0.3 + 0.02 = 1.02 for an aperture of 0.6; the margin itself is not scaled.
    if (apertureWidth == 0 || drawnWidth == 0)
        return length + Margin;
    return length * apertureWidth / drawnWidth + Margin;
}

Vector3f PlotSymbol::GetLabelGap(AnnotationPosition position) {
    switch (position) {
    case AnnotationPosition::Above:
        return {0, 0.09f, 0};
    case AnnotationPosition::Right:
        return {0.2f, 0, 0};
    case AnnotationPosition::Left:
        return {-0.2f, 0, 0};
    }
    return {};
}

// The sign of the gap picks the edge, so GetLabelGap alone decides the side. With Right, the
// anchor is 0.2 beyond the right edge, at y = 0.
Vector3f PlotSymbol::GetLabelAnchor() const {
    const auto [left, right] =
        std::minmax({scale.Get() * extents_.minimum.x, scale.Get() * extents_.maximum.x});
    const Vector3f gap = GetLabelGap(fixtureTailPosition.Get());
    const Vector3f edge{gap.x > 0 ? right : gap.x < 0 ? left : 0, gap.y > 0 ? GetSpan().end : 0, 0};
    return edge + gap;
}

// Turns y into -(scale * y + offset), as GetBounds does by hand, so the two have to change
// together. With scale 2 and offset 0.1, the point (0.1, 0.3) lands at (0.2, -0.7).
Matrix4f PlotSymbol::GetShapeMatrix() const {
    return {{scale.Get(), 0, 0, 0, 0, -scale.Get(), 0, 0, 0, 0, 1, 0, 0, -offset.Get(), 0, 1}};
}

Extent PlotSymbol::GetBounds(float tail, const Matrix4f& matrix) const {
    // With a span that begins at -0.7 and a tail of 0.5, everything moves by -1.2.
    const float shift = tail == 0 ? 0 : GetSpan().begin - tail;
    Extent bounds;
    for (const Shape& shape : shapes_) {
        // The points are transformed one by one, as the corners of the extents could give too
        // large a box once the matrix turns the symbol.
        for (const Vector2f& point : shape.outline) {
            Vector3f drawn{scale.Get() * point.x, shift - (scale.Get() * point.y + offset.Get()), 0};
            drawn.Transform(matrix);
            bounds.Include(drawn);
        }
    }
    return bounds;
}

// LayoutChanged is no layout id itself, so the call at the end goes one level deep and stops
// there. It comes last, after the property's own change has been dealt with.
void PlotSymbol::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    UpdateCopies<PlotSymbol>(propertyId, flags);
    SynchronizedItem::PropertyChanged(propertyId, flags);
    if (IsAttached() && IsLayoutId(propertyId))
        PropertyChanged(LayoutChanged, flags);
}

void PlotSymbol::NumberRiggingPoint() {
    // A number that is already there stays. The name has to be read before this is called.
    if (number == 0 && name.Get().StartsWith(U"Rigging Point"))
        number = RiggingPointNumber;
}

void PlotSymbol::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    writer.Write<uint32_t>(number);
    if (context.version >= Since::Identity)
        writer.WriteUuid(GetIdentity());
    writer.WriteString(name.Get());
    writer.WriteUuid(libraryIdentity);
    writer.Write<uint32_t>(static_cast<uint32_t>(shapes_.size()));
    for (const Shape& shape : shapes_) {
        writer.Write<uint32_t>(shape.type);
        writer.WriteBuffer(shape.outline);
    }
    ListLook(WriteFields(context, writer, *this));
}

std::unique_ptr<PlotSymbol> PlotSymbol::Deserialize(ProjectDeserializationContext& context,
                                                    Core::IO::StreamReader& reader, Project* project) {
    const bool hasIdentity = context.version >= Since::Identity;
    auto symbol = std::make_unique<PlotSymbol>(project, reader.Read<uint32_t>());
    if (hasIdentity)
        symbol->TakeIdentity(reader.ReadUuid());
    symbol->name.Store(reader.ReadString());
    if (context.version < Since::NumberedRiggingPoints)
        symbol->NumberRiggingPoint();
    symbol->libraryIdentity = reader.ReadUuid();
    // Older records have only the library identity, which then serves as the symbol's own; so this
    // waits until that one is read.
    if (!hasIdentity)
        symbol->TakeIdentity(symbol->libraryIdentity);
    symbol->SetShapes(ReadShapes(context, reader));
    ListLook(ReadFields(context, reader, *symbol));
    return CompleteRecord(context, reader, std::move(symbol));
}

std::unique_ptr<PlotSymbol> PlotSymbol::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                             const BlockTree& block, Project* project,
                                                             const String& blockName) {
    if (block.GetName() != blockName)
        return nullptr;
    auto symbol = std::make_unique<PlotSymbol>(project);
    block.GetValue(context, U"Type", symbol->number);
    ReadProperty(context, block, U"Name", symbol->name);
    symbol->NumberRiggingPoint();
    block.GetUuid(context, U"LibraryIdentifier", symbol->libraryIdentity);
    symbol->TakeIdentity(symbol->libraryIdentity);
    symbol->SetShapes(ReadShapes(context, block));
    ReadFlag(context, block, U"FixtureShowInstrumentNumber", symbol->fixtureShowInstrumentNumber);
    ReadFlag(context, block, U"FixtureShowWattage", symbol->fixtureShowWattage);
    ReadProperty(context, block, U"FixtureApertureWidth", symbol->fixtureApertureWidth);
    ReadProperty(context, block, U"FixtureShowOptics", symbol->fixtureShowOptics);
    // This and the next line fill the same properties as the two flags above. Coming later, they
    // win where a block has both.
    ReadProperty(context, block, U"FixtureShowInstrumentNumber_v2", symbol->fixtureShowInstrumentNumber);
    ReadProperty(context, block, U"FixtureShowWattage_v2", symbol->fixtureShowWattage);
    ReadProperty(context, block, U"FixtureInstrumentNumberY", symbol->fixtureInstrumentNumberY);
    ReadProperty(context, block, U"FixtureWattageY", symbol->fixtureWattageY);
    ReadProperty(context, block, U"FixtureTailPosition", symbol->fixtureTailPosition);
    return context.IsFailed() ? nullptr : std::move(symbol);
}

} // namespace Model::Base
