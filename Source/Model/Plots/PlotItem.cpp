/*
 * Turns page items into records and back, copies them, announces their changes and works out their
 * geometry. A table links kinds to classes: loading and cloning create an empty item from it, fill
 * in the shared fields, then hand over to the class for its own content. The shared field lists
 * serve writing, reading and copying alike, so a change to their order changes the record.
 * Positions and sizes are in metres but borders in points, so geometry converts the border with
 * Point.
 */
#include "Model/Plots/PlotItem.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Plots/OldTitleBlock.h"
#include "Model/Plots/Plot.h"
#include "Model/Plots/PlotFrame.h"
#include "Model/Plots/PlotImage.h"
#include "Model/Plots/PlotLayerKey.h"
#include "Model/Plots/PlotReferenceGrid.h"
#include "Model/Plots/PlotReport.h"
#include "Model/Plots/PlotSymbolKey.h"
#include "Model/Plots/PlotText.h"
#include "Model/Plots/PlotView.h"

#include <algorithm>
#include <iterator>

namespace Model::Plots {

using Core::Types::String;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;

namespace {

template <typename T>
std::unique_ptr<PlotItem> Create(Base::Project* project) {
    return std::make_unique<T>(project);
}

struct ItemClass {
    PlotItem::Kind kind;
    std::unique_ptr<PlotItem> (*create)(Base::Project* project);
    String blockName = {}; ///< Old projects have only some.
};

// A new class needs a row here: without one its records fail to load, and Clone gets no item to
// fill. OldTitleBlock has none because it is caught before the search.
const ItemClass Classes[] = {
    {PlotItem::Kind::View, Create<PlotView>, U"PlotView"},
    {PlotItem::Kind::Image, Create<PlotImage>, U"PlotImage"},
    {PlotItem::Kind::Text, Create<PlotText>, U"PlotText"},
    {PlotItem::Kind::LayerKey, Create<PlotLayerKey>, U"PlotLayerKey"},
    {PlotItem::Kind::SymbolKey, Create<PlotSymbolKey>, U"PlotSymbolKey"},
    {PlotItem::Kind::Frame, Create<PlotFrame>},
    {PlotItem::Kind::Report, Create<PlotReport>},
    {PlotItem::Kind::ReferenceGrid, Create<PlotReferenceGrid>},
};

/// Null when there is none.
template <typename Predicate>
std::unique_ptr<PlotItem> CreateIf(Base::Project* project, Predicate predicate) {
    const auto found = std::ranges::find_if(Classes, predicate);
    return found == std::end(Classes) ? nullptr : found->create(project);
}

// Records

namespace Since {
constexpr uint32_t BorderWidth = 2021000003;
constexpr uint32_t CornerRadius = 2021000005;
constexpr uint32_t BorderColor = 2021000028;
} // namespace Since

// The z order comes next in the record but isn't listed, since a clone must get a new one instead
// of a copy.
void ListPlace(const auto& fields) {
    fields(&PlotItem::position, &PlotItem::size);
}

void ListLook(const auto& fields) {
    fields.Since(Since::BorderWidth, &PlotItem::border);
    fields.Since(Since::CornerRadius, &PlotItem::cornerRadius);
    fields(&PlotItem::foregroundColor, &PlotItem::backgroundColor);
    fields.Since(Since::BorderColor, &PlotItem::borderColor);
}

} // namespace

// The order of these steps is the layout of the record; Deserialize and DeserializeBase have to
// follow it exactly.
void PlotItem::Serialize(Writing& context, StreamWriter& writer) const {
    writer.Write<Kind>(kind_);
    const auto fields = Base::WriteFields(context, writer, *this);
    ListPlace(fields);
    writer.Write<uint32_t>(zOrder.Get());
    // An older target gets only a flag: a border of 3 points is written as true and reads back as
    // 1 point.
    if (context.version < Since::BorderWidth)
        writer.Write<bool>(border.Get() > 0);
    ListLook(fields);
    SerializeContent(context, writer);
}

void PlotItem::DeserializeBase(Reading& context, StreamReader& reader) {
    const auto fields = Base::ReadFields(context, reader, *this);
    ListPlace(fields);
    zOrder.Store(reader.Read<uint32_t>());
    if (context.version < Since::BorderWidth)
        border.Store(reader.Read<bool>());
    ListLook(fields);
    // Without a colour of its own the border takes the foreground's, which ListLook has just read.
    if (context.version < Since::BorderColor)
        borderColor.Store(foregroundColor.Get());
}

std::unique_ptr<PlotItem> PlotItem::Deserialize(Reading& context, StreamReader& reader, Plot& plot) {
    const auto kind = reader.Read<Kind>();
    if (kind == Kind::OldTitleBlock) {
        OldTitleBlock::Read(context, reader, plot);
        return nullptr;
    }
    std::unique_ptr<PlotItem> item =
        CreateIf(plot.GetProject(), [kind](const ItemClass& one) { return one.kind == kind; });
    if (item) {
        // The shared part has to come first, both for the layout and because classes lean on it,
        // as old images do on the border.
        item->DeserializeBase(context, reader);
        item->DeserializeContent(context, reader);
    } else {
        // The record states no length, so the reader can't skip an unknown kind to reach what
        // follows.
        context.SetFailure({});
    }
    return Base::CompleteRecord(context, reader, std::move(item));
}

void PlotItem::DeserializeBase(Reading& context, const BlockTree& block) {
    Base::ReadProperty(context, block, U"Position", position);
    Base::ReadProperty(context, block, U"Size", size);
    Base::ReadProperty(context, block, U"ZOrder", zOrder);
    bool hasBorder = true;
    block.GetBool(context, U"Border", hasBorder);
    border.Store(hasBorder);
    Base::ReadProperty(context, block, U"ForegroundColor", foregroundColor);
    Base::ReadProperty(context, block, U"BackgroundColor", backgroundColor);
    borderColor.Store(foregroundColor.Get());
}

std::unique_ptr<PlotItem> PlotItem::DeserializeBlockTree(Reading& context, const BlockTree& block,
                                                         Plot& plot) {
    if (OldTitleBlock::Read(context, block, plot))
        return nullptr;
    std::unique_ptr<PlotItem> item = CreateIf(
        plot.GetProject(), [&block](const ItemClass& one) { return one.blockName == block.GetName(); });
    if (!item)
        return nullptr;
    // Goes in first so that a ZOrder in the block can still replace it.
    item->zOrder.Store(plot.GetNextZOrder());
    item->DeserializeBase(context, block);
    item->DeserializeContent(context, block);
    return context.IsFailed() ? nullptr : std::move(item);
}

// Builds the copy in the target page's project, which may be another one. CopyContent casts its
// source to its own class, which holds because both items have the same kind.
std::unique_ptr<PlotItem> PlotItem::Clone(Plot& plot) const {
    std::unique_ptr<PlotItem> clone =
        CreateIf(plot.GetProject(), [this](const ItemClass& one) { return one.kind == kind_; });
    const auto fields = Base::CopyFields(*this, *clone);
    ListPlace(fields);
    ListLook(fields);
    clone->zOrder.Store(plot.GetNextZOrder());
    clone->CopyContent(*this);
    return clone;
}

// Notifications

void PlotItem::Accept(Base::ProjectVisitor& visitor) {
    visitor.VisitPlotItem(*this);
}

// Deselects before the item is detached, and without a step of undo, so undo has no selection to
// restore.
void PlotItem::Detach(bool byUndo) {
    selected.Set(false, false);
    ProjectItem::Detach(byUndo);
}

// Follows a visible change with ItemChanged by calling itself again. That second call goes no
// further, because 0x17F001 lies beyond the appearance ids and its upper half, 0x170000, must not
// be the type value of a class. A change of attachment is passed on even when the item is no
// longer attached.
void PlotItem::PropertyChanged(uint32_t propertyId, Base::ChangeFlags flags) {
    ProjectItem::PropertyChanged(propertyId, flags);
    if (propertyId == AttachmentChanged || (IsAttached() && IsSeen(propertyId)))
        PropertyChanged(ItemChanged, flags);
}

// The upper half of an id stands for the class: 0x190003, the padding of an image, gives 0x190000.
// SelectedId lies below the appearance range and doesn't count.
bool PlotItem::IsSeen(uint32_t propertyId) const {
    return IsAppearanceId(propertyId) || (propertyId & 0xFFFF0000) == GetTypeValue();
}

// Geometry

bool PlotItem::Area::Overlaps(const Area& other) const {
    return minimum.x < other.maximum.x && maximum.x > other.minimum.x && minimum.y < other.maximum.y &&
           maximum.y > other.minimum.y;
}

PlotItem::Area PlotItem::Area::Grow(float length) const {
    return {{minimum.x - length, minimum.y - length}, {maximum.x + length, maximum.y + length}};
}

// A size of (-2, 4) at (-1, 1) gives x from -3 to -1 and y from 1 to 5.
PlotItem::Area PlotItem::GetArea() const {
    const Vector2f start = position.Get();
    const Vector2f end = start + size.Get();
    return {{std::min(start.x, end.x), std::min(start.y, end.y)},
            {std::max(start.x, end.x), std::max(start.y, end.y)}};
}

float PlotItem::GetMaximumCornerRadius() const {
    return 0.499f * std::min(size.Get().x, size.Get().y);
}

// Moves the position by the translation but not the size, which is a way and not a place. A
// quarter turn can make a size of (4, 2) into (-2, 4); the sign stays, and GetArea sorts the
// corners.
void PlotItem::ApplyTransformation(const Matrix4f& matrix, bool undo) {
    const auto& m = matrix.m;
    const auto turn = [&m](const Vector2f& way) -> Vector2f {
        return {m[0] * way.x + m[4] * way.y, m[1] * way.x + m[5] * way.y};
    };
    const Vector2f start = turn(position.Get()) + Vector2f{m[8] + m[12], m[9] + m[13]}; // The page has z = 1.
    const Vector2f extent = turn(size.Get());
    if (start != position.Get())
        position.Set(start, undo);
    if (extent != size.Get())
        size.Set(extent, undo);
}

bool PlotItem::HitTest(const Area& query, bool contained) const {
    const float width = border.Get() * Point;
    const Vector2f start = position.Get();
    const Vector2f end = start + size.Get();
    // The border is drawn half outside; to the right and below, users get a little more to hit.
    const Area area{{start.x - width / 2, start.y - width / 2}, {end.x + width, end.y + width}};
    if (!contained)
        return area.Overlaps(query);
    return area.minimum.x > query.minimum.x && area.minimum.y > query.minimum.y &&
           area.maximum.x < query.maximum.x && area.maximum.y < query.maximum.y;
}

// Hits from the outer edge of the border to the inner edge of the band; a query wholly within the
// middle misses. When the item is too narrow for a middle, the inner area is inverted and can
// contain no query, so all of the item can be hit.
bool PlotItem::IsEdgeHit(const Area& query, float bandWidth) const {
    const float halfBorder = border.Get() * Point / 2;
    const Area inner = GetArea().Grow(-(halfBorder + bandWidth));
    const bool isInside = query.minimum.x >= inner.minimum.x && query.minimum.y >= inner.minimum.y &&
                          query.maximum.x <= inner.maximum.x && query.maximum.y <= inner.maximum.y;
    return !isInside && GetArea().Grow(halfBorder).Overlaps(query);
}

} // namespace Model::Plots
